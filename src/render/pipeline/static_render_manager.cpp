/*
 * Each frame turns the player's idleness into a lower frame rate and, on a second clock, into a
 * still picture and then the scripts' super state. CommonUpdate checks the switches first, then
 * the idle time, and only then lets ApplyFPSState and UpdateRenderState act. The idle time from
 * the game manager picks the frame rate, while prepareStartTime picks the picture state.
 * BackToNormalState undoes the picture side and restarts that second clock.
 * ApplyFPSState(FPS_ST_NORMAL) undoes the other side, so a full return to normal needs both calls.
 */
#include "render/pipeline/static_render_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "core/frame_rate.h"
#include "core/game_log.h"
#include "cutscene/cutscene_manager.h"
#include "entities/managers/performance_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/device/acc_kit_manager.h"
#include "platform/hub_sdk_manager.h"
#include "render/owned_resources.h"
#include "render/pipeline/static_render.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "render/quality/quality_manager.h"
#include "weather/weather_context.h"

namespace Draxen::StaticScene
{

using enum StaticRenderManager::SRState;
using enum StaticRenderManager::FPSState;
using Manager::CameraManager;
using Weather::WeatherContext;

void StaticRenderManager::Init()
{
    prepareStartTime = Time::time;
    isEmulator = AppFacade::hubSdkManager && AppFacade::hubSdkManager->IsEmulator();
    ScreenInfo::changed.Add(this, &StaticRenderManager::OnScreenChanged);
}

void StaticRenderManager::Destroy()
{
    ScreenInfo::changed.Remove(this);
    // Must come before BackToNormalState, whose SetSuperRender(false) then finds nothing changed
    // and makes no script call.
    superRenderEnabled = false;  // the scripts aren't told: they end too
    BackToNormalState();
    ApplyFPSState(FPS_ST_NORMAL);

    // Only scripts set these, and the next session's scripts expect the defaults.
    enableInMobile = true;
    enableInWinPkg = false;
}

void StaticRenderManager::CommonUpdate()
{
    // While saving is off, StopSaving acts on the first such frame only, so a state set from
    // elsewhere, as by OnHideWindowInBossMode, isn't undone on the next frame.
    if (!enableInMobile || isEmulator) return StopSaving();
    if (!AppFacade::me()) {
        BackToNormalState();
        return ApplyFPSState(FPS_ST_NORMAL);
    }
    if (!AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_STATICRENDER)) return StopSaving();

    savesWhenIdle = true;
    const double idleSeconds = AppFacade::gameManager->GetIdleTimeInterval();
    // Runs every frame until two seconds have passed without input, so prepareStartTime ends up
    // about two seconds after the last input. With the defaults the still picture can come after
    // about 62 idle seconds, the super state after about 302.
    if (idleSeconds < OPERATION_THRESHOLD) {
        BackToNormalState();
        return ApplyFPSState(FPS_ST_NORMAL);
    }
    // The frame rate goes first: during a cutscene ChooseFPSState may restart prepareStartTime,
    // and UpdateRenderState then has to see the new value.
    ApplyFPSState(ChooseFPSState(idleSeconds));
    UpdateRenderState();
}

void StaticRenderManager::StopSaving()
{
    if (!std::exchange(savesWhenIdle, false)) return;
    BackToNormalState();
    ApplyFPSState(FPS_ST_NORMAL);
}

// ---- The frame rate

StaticRenderManager::FPSState StaticRenderManager::ChooseFPSState(double idleSeconds)
{
    // Both limits are exclusive: exactly 60 idle seconds is still normal, 61 is low, 301 is
    // lowest.
    if (!AppFacade::cutsceneManager || !AppFacade::cutsceneManager->IsControlCamera())
        return idleSeconds > FPS_LOWEST_TIME ? FPS_ST_LOWEST : idleSeconds > FPS_LOW_TIME ? FPS_ST_LOW : FPS_ST_NORMAL;
    // Restarts both clocks for as long as the cutscene holds the camera, so idling counts from its
    // end. With the flag off the input clock runs on, and a low rate may follow as soon as the
    // camera is released.
    if (resetTimerAfterCameraCtrl) {
        AppFacade::gameManager->ResetInputIdleTime();
        BackToNormalState();
    }
    return FPS_ST_NORMAL;
}

void StaticRenderManager::ApplyFPSState(FPSState newState)
{
    using namespace PostProcessing;
    // Repeated on every call, even with an unchanged state; only ChangeFPS stops early. Calling
    // ChangeFPS directly leaves the resolution as it is.
    DynamicResolutionManager::Instance().EnableDynamicResolutionMode(DynamicResolutionMode::SavingPower,
                                                                     newState != FPS_ST_NORMAL);
    ChangeFPS(newState);
}

void StaticRenderManager::ChangeFPS(FPSState newState)
{
    // Keeps everything below to real changes, though CommonUpdate comes here every frame.
    if (newState == fpsState) return;
    GameLog::Debug("ChangeFPS {0}", newState);
    fpsState = newState;

    const Ref<AccKit::AccKitManager> accKit = AppFacade::accKitManager;
    if (newState == FPS_ST_NORMAL) {
        if (accKit) accKit->RevertGameScene();
        FRCController::ResumeFRCTemp();
        FrameRate::Withdraw(this);
    } else {
        // Going on from low to lowest doesn't touch this scene again; only the return to normal
        // reverts it.
        if (accKit && newState == FPS_ST_LOW) accKit->SetGameScene(AccKit::AccKitConst::GAME_POWERSAVE);
        if (FRCController::GetFRCEnabled()) FRCController::CloseFRCTemp();
        Quality::QualityManager::LimitFpsForPowerSave(newState == FPS_ST_LOW      ? FPS_VALUE_LOW
                                                      : newState == FPS_ST_LOWEST ? FPS_VALUE_LOWEST
                                                                                  : 30);
    }
    // Gets true for normal and false for both lower steps, so a change from low to lowest reports
    // false twice.
    if (AppFacade::perfManager) AppFacade::perfManager->ChangeManualFpsState(FpsState());
}

// ---- The picture

void StaticRenderManager::UpdateRenderState()
{
    const float elapsed = Time::time - prepareStartTime;
    // Tested before camera and weather, so past this time neither of them ends the super state.
    // Entering again each frame is harmless: RemoveStaticRender acts only in SR_STATIC, and
    // SetSuperRender calls the scripts only on a change.
    if (elapsed > SUPER_PREPARE_TIME) return EnterSuperState();
    const Ref<Game::CameraView> view = AppFacade::cameraManager ? AppFacade::cameraManager->GetCameraView() : nullptr;
    // Restarts the clock too, so the full STATIC_PREPARE_TIME has to pass again after the last
    // movement.
    if ((view && view->cameraMoving) || WeatherContext::weatherChanging) return BackToNormalState();
    if (state_ == SR_NORMAL && elapsed > STATIC_PREPARE_TIME) return EnterStaticState();
    if (state_ == SR_STATIC && staticRender) staticRender->SetClearFlagIfNotSet();
}

bool StaticRenderManager::StaticRenderCheck() const
{
    return !WeatherContext::isRaining() && !(AppFacade::me() && AppFacade::me()->isInDialogue);
}

void StaticRenderManager::EnterStaticState()
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    // A refusal leaves the state and the clock alone, so UpdateRenderState tries again each frame
    // and the picture starts once rain or dialogue ends.
    if (state_ != SR_NORMAL || !camera || !StaticRenderCheck()) return;
    staticRender = camera->gameObject().AddComponent<StaticRender>();
    state_ = SR_STATIC;
}

void StaticRenderManager::EnterSuperState()
{
    // Needs the old state: once state_ is no longer SR_STATIC, RemoveStaticRender returns at once
    // and the ground would stay hidden. BackToNormalState keeps the same order.
    RemoveStaticRender();
    state_ = SR_SUPER;
    SetSuperRender(true);
}

void StaticRenderManager::BackToNormalState()
{
    prepareStartTime = Time::time;
    RemoveStaticRender();
    state_ = SR_NORMAL;
    SetSuperRender(false);
}

void StaticRenderManager::ForceBackToNormal()
{
    BackToNormalState();
    // Comes after StopRender has put the old flags back, so Sky wins whatever they were.
    if (const Ref<Camera> camera = CameraManager::worldCamera()) camera->clearFlags = CameraClear::Sky;
}

void StaticRenderManager::OnScreenChanged()
{
    if (state_ == SR_STATIC) BackToNormalState();  // the kept image has the old shape
}

void StaticRenderManager::RemoveStaticRender()
{
    if (state_ != SR_STATIC) return;
    if (staticRender)
        staticRender->StopRender();
    else
        StaticRender::ShowGround();  // it was destroyed with its camera
    DestroyOwned(staticRender);
}

void StaticRenderManager::SetSuperRender(bool enable)
{
    // The scripts hear of changes only, although BackToNormalState passes false every frame while
    // the player is active.
    if (std::exchange(superRenderEnabled, enable) != enable)
        AppFacade::instance().CallLuaFunc("dz.cmd.onEnterSuperRender", enable);
}

void StaticRenderManager::OnHideWindowInBossMode(bool hide)
{
    if (enableInWinPkg) return;
    // Jumps straight to the last step of both scales, without waiting for either clock.
    if (hide)
        EnterSuperState();
    else
        BackToNormalState();
    ApplyFPSState(hide ? FPS_ST_LOWEST : FPS_ST_NORMAL);
}

// ---- Settings

void StaticRenderManager::EnableInEditor(bool on)
{
    if (on) prepareStartTime = Time::time;
}

void StaticRenderManager::EnableInWinPackage(bool on)
{
    enableInWinPkg = on;
    if (on) prepareStartTime = Time::time;
}

void StaticRenderManager::EnableInMobile(bool on)
{
    enableInMobile = on;
    // The clock runs on while saving is off. After 400 seconds off without input it would already
    // be past 300, and the super state would come at once.
    if (on) prepareStartTime = Time::time;
}

void StaticRenderManager::ConfigDuration(float staticDuration, float superDuration, float staticUpdateDuration)
{
    // Keep superDuration above staticDuration: the super state is tested first, so otherwise the
    // still picture is never reached.
    STATIC_PREPARE_TIME = staticDuration;
    SUPER_PREPARE_TIME = superDuration;
    StaticRender::STATIC_UPDATE_TIME = staticUpdateDuration;
}

void StaticRenderManager::QuickDbg(bool on)
{
    if (on)
        ConfigDuration(10, 30, 10);
    else
        ConfigDuration(60, 300, 120);
}

void StaticRenderManager::ConfigLowFpsValue(int low, int lowest)
{
    // Doesn't alter a limit already in force: ChangeFPS reads these only when the state changes.
    FPS_VALUE_LOW = low;
    FPS_VALUE_LOWEST = lowest;
}

void StaticRenderManager::Describe(TypeBuilder<StaticRenderManager>& t)
{
    t.Name("Draxen.StaticScene.StaticRenderManager").Base<DZ::Core::BaseManager>();
    // Without a setter, so scripts can only read it.
    t.Property("FpsState", &StaticRenderManager::FpsState, nullptr);
    t.Method("EnableInWinPackage", &StaticRenderManager::EnableInWinPackage);
    t.Method("EnableInMobile", &StaticRenderManager::EnableInMobile);
    t.Method("BackToNormalState", &StaticRenderManager::BackToNormalState);
    t.Method("ConfigLowFpsValue", &StaticRenderManager::ConfigLowFpsValue);
}

void Describe(TypeBuilder<StaticRenderManager::FPSState>& t)
{
    t.Name("Draxen.StaticScene.FPSState");
    t.Constant("FPS_ST_NORMAL", FPS_ST_NORMAL);
    t.Constant("FPS_ST_LOW", FPS_ST_LOW);
    t.Constant("FPS_ST_LOWEST", FPS_ST_LOWEST);
}

static const Registered<StaticRenderManager, StaticRenderManager::FPSState> registered;

}
