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
    bool isRequested() const { return to_frcON; }
    bool isInEffect() const { return isFRCOn; }

    void TurnFRC(bool on);
    void TurnSR(bool on) { SendSuperResolution(to_frcON, on); }
    bool DelaySwitchOn();        // false once the delay of the first one is over
    void DropPendingSwitchOn();  // that of the delay, and that after a floating window
    void DropPendingResume();    // only the latter
    void SetNotRender(SkinnedMeshRenderer* renderer);

    static void Describe(TypeBuilder<PWFRCManager>& t);

protected:
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    static void InitPWFRCManager();
    void OneTimeInit();
    static void RAMEventHandler(int eventId);

    void CountDelay();
    void FollowEvents();
    void BindCameras();
    void StepCountdown();
    void SendSuperResolution(bool withFRC, bool on) const;
    host::Routine CallPluginAtEndOfFrames();
    void CallMVDRender() const;

    inline static bool hasPlugin = true;  // until detection has failed
    inline static Ref<PWFRCManager> _instance;

    PWPlugin plugin;
    IrisSupport support_;
    PWGameMode gameMode;
    Held<PWCapture> capture_;

    bool to_frcON = false, isFRCOn = false;    // as requested, and as it is
    FRCStatus to_FRCStatus = FRCStatus::OVER;  // becomes the next one after this frame's step
    FRCStatus waitForFRCStatus = FRCStatus::OVER;
    bool firstEnabled = true, isOnAfterDelay = false;
    float loadingTime = 0;  // seconds left of the delay
    bool receivedGood = false, receivedFloating = false, shouldResumeFRC = false;
    std::vector<Ref<SkinnedMeshRenderer>> rendererNotRender;
};

}
