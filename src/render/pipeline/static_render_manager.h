#pragma once

#include "app/base_manager.h"

namespace Draxen::StaticScene
{

class StaticRender;

/// Saves power while the player is idle: by lower frame rates, then by a still picture of the ground, and at last by whatever
/// the scripts do in their "super" state.
class StaticRenderManager : public DZ::Core::BaseManager
{
public:
    enum class SRState { SR_NORMAL, SR_STATIC, SR_SUPER };
    enum class FPSState { FPS_ST_NORMAL = 1, FPS_ST_LOW, FPS_ST_LOWEST };

    // Seconds without input.
    inline static float OPERATION_THRESHOLD = 2, FPS_LOW_TIME = 60, FPS_LOWEST_TIME = 300;
    // Seconds since anything moved the picture.
    inline static float STATIC_PREPARE_TIME = 60, SUPER_PREPARE_TIME = 300;
    inline static int FPS_VALUE_LOW = 15, FPS_VALUE_LOWEST = 10;

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    SRState state() const { return state_; }
    void BackToNormalState();  // also restarts the timer
    void ForceBackToNormal();
    void EnterStaticState();
    void EnterSuperState();
    bool StaticRenderCheck() const;  // false while rain or a dialogue keeps the picture changing

    bool FpsState() const { return fpsState == FPSState::FPS_ST_NORMAL; }
    void ChangeFPS(FPSState newState);
    void OnHideWindowInBossMode(bool hide);

    // Switching one on restarts the timer.
    void EnableInEditor(bool on);
    void EnableInWinPackage(bool on);
    void EnableInMobile(bool on);  // the main switch
    void ResetTimerAfterCameraCtrl(bool on) { resetTimerAfterCameraCtrl = on; }

    void ConfigDuration(float staticDuration, float superDuration, float staticUpdateDuration);
    void QuickDbg(bool on);
    void ConfigLowFpsValue(int low, int lowest);

    static void Describe(TypeBuilder<StaticRenderManager>& t);

private:
    FPSState ChooseFPSState(double idleSeconds);
    void ApplyFPSState(FPSState newState);  // also switches the power-saving resolution
    void UpdateRenderState();
    void StopSaving();  // once, when it is switched off
    void OnScreenChanged();
    void RemoveStaticRender();
    void SetSuperRender(bool enable);

    SRState state_ = SRState::SR_NORMAL;
    double prepareStartTime = 0;
    Ref<StaticRender> staticRender;
    bool superRenderEnabled = false;
    FPSState fpsState = FPSState::FPS_ST_NORMAL;
    bool enableInWinPkg = false, enableInMobile = true, isEmulator = false;
    bool resetTimerAfterCameraCtrl = true, savesWhenIdle = false;
};

}
