#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Tells the scripts when the frame rate stays low, and hides the models, effects or animation of whole groups for them.
class PerformanceManager : public DZ::Core::BaseManager
{
public:
    enum class DoActTargetGroup : int { MAIN_PLAYER, PLAYER, MONSTER, CREATION };
    enum class DoActTargetType : int { MODEL, EFFECT };

    void Destroy() override;
    void CommonUpdate() override;

    // ---- The frame-rate monitor. It runs only where the server's switch allows it.
    void StartFrameCapture(float window, float threshold, Callback<void()> onLowFps);  // seconds, frames per second
    void StopFrameCapture();
    bool GetFrameCaptureState() const { return startFrameCapture && !isWaitingCaptureDelay; }

    // These switch it on even when the scripts have stopped it.
    void OnPause(bool pause) { SetFrameCapture(!pause); }
    void OnFocus(bool focus) { SetFrameCapture(focus); }
    void ChangeManualFpsState(bool isNormal);  // off while the rate is lowered to save power, and for a while after

    // ---- Hiding
    void SetHidePlayerFlag(bool flag);
    void SetHideEffectFlag(bool flag);
    void SetHideAnimFlag(bool flag) { isAnimHiding = flag; }
    bool GetPlayerFlag() const { return isPlayerHiding; }
    bool GetEffectFlag() const { return isEffectHiding; }
    bool GetAnimFlag() const { return isAnimHiding; }  // animation controllers stand still

    /// Below a group's root stand the entities, below each its body, and below that "ModelRoot" beside the effects.
    static void SetLayerOnTarget(int layer, DoActTargetGroup group, DoActTargetType targetType);
    static void SetLayerOnTargetPart(const Transform& root, int layer, bool targetIsBody);
    static void SetLayerRecursively(GameObject* object, int layer);

    static void Describe(TypeBuilder<PerformanceManager>& t);

private:
    static constexpr size_t maxFrameCount = 20;
    static constexpr double waitingForDelayDuration = 10;  // seconds

    void SetFrameCapture(bool enable);
    void Measure(double now);

    std::vector<double> frameList;  // the real times of the latest frames, oldest first
    bool startFrameCapture = false;
    bool isWaitingCaptureDelay = false;
    double startWaitingDelayTime = 0;
    float captureTime = 30, fpsThreshold = 20;
    Callback<void()> lowFpsAction;

    bool isPlayerHiding = false, isEffectHiding = false, isAnimHiding = false;
};

}
