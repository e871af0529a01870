#pragma once

#include "host/scene/component.h"
#include "render/quality/frame_rate/pw_game_mode.h"
#include "render/quality/frame_rate/pw_plugin.h"

namespace Draxen
{

class PWCapture;

/// Owns the plug-in of the frame-rate converter, and keeps game and plug-in in step while conversion is switched. The rest of
/// the client goes through `FRCController`.
class PWFRCManager : public Component
{
public:
    inline static FBBlitMode uiBlendingMode = FBBlitMode::G_Off_P_Off;

    bool shouldShowFRCBtn = true;
    bool dynamicResolutionEnabled = true;  // as wished, also while the converter needs it off

    static Ref<PWFRCManager> instance();  // created on first use; null on a device without the plug-in

    const IrisSupport& support() const { return support_; }
    PWCapture& capture() const;
    bool IsSupportFRC() const { return gameMode.IsSupportFRC(support_); }
    bool separateUI() const { return gameMode.separateUI(); }
    bool isRequested() const { return isWished && loadingTime <= 0 && interruption == Interruption::None; }
    bool isInEffect() const { return isFRCOn; }

    void EnableFRCDelay(bool enabled);  // these three as in `FRCController`
    void CloseFRCTemp();
    void ResumeFRCTemp();
    void TurnSR(bool on) { SendSuperResolution(isRequested(), on); }
    void SetNotRender(SkinnedMeshRenderer* renderer);

    static void Describe(TypeBuilder<PWFRCManager>& t);

protected:
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    enum class Interruption { None, Break, FloatingWindow };

    static void InitPWFRCManager();
    void OneTimeInit();
    static void RAMEventHandler(int eventId);

    void TurnFRC();  // as requested
    void CountDelay();
    void FollowEvents();
    void StepCountdown();
    void SendSuperResolution(bool withFRC, bool on) const;
    host::Routine CallPluginAtEndOfFrames();
    void CallMVDRender() const;

    inline static bool hasPlugin = true;  // until detection has failed
    inline static Ref<PWFRCManager> instance_;

    PWPlugin plugin;
    IrisSupport support_;
    PWGameMode gameMode;
    Held<PWCapture> capture_;

    bool isWished = false;                           // by the player
    bool firstEnabled = true;                        // the next "on" is the first
    float loadingTime = 0;                           // seconds left of its delay
    Interruption interruption = Interruption::None;  // the end of a floating window doesn't end a break
    bool receivedGood = false, receivedFloating = false;

    bool isFRCOn = false;                      // in effect
    FRCStatus to_FRCStatus = FRCStatus::OVER;  // becomes the next one after this frame's step
    FRCStatus waitForFRCStatus = FRCStatus::OVER;
    std::vector<Ref<SkinnedMeshRenderer>> rendererNotRender;
};

}
