/*
 * Switches the converter and leads the display through the steps of a switch over several frames.
 * The player's wish, temporary closing and the plug-in's events all lead to `TurnFRC`, which sends
 * the request and leaves a status in `to_FRCStatus`. `LateUpdate` moves that into
 * `waitForFRCStatus` and counts it down, and the count selects `uiBlendingMode`. The routine at
 * the end of the frame hands the plug-in the textures that this mode needs. Event handling only
 * sets fields, which the following updates act on.
 */
#include "render/quality/frame_rate/pwfrc_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/routine.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/quality/frame_rate/pw_capture.h"
#include "render/quality/frame_rate/pw_sr_config.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

using Manager::CameraManager;

namespace
{

constexpr float FirstDelaySeconds = 5;

enum PluginEvent : int {
    UserStateOff = 2,
    UserStateOn = 3,
    CannotEnter = 10,
    CanEnter = 11,
    Floating = 1010,
    FloatingSecond = 131076,
    FloatingThird = 131080
};

int GetRotation(ScreenOrientation orientation)
{
    switch (orientation) {
        case ScreenOrientation::PortraitUpsideDown: return 180;
        case ScreenOrientation::LandscapeLeft: return 90;
        case ScreenOrientation::LandscapeRight: return 270;
        default: return 0;
    }
}

std::string PackageName()
{
    return JavaClass("com.draxen.qz31.Player").GetStatic<JavaObject>("currentActivity").Call<std::string>("getPackageName");
}

void RebuildSceneTargets()
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    const auto target = camera ? camera->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>() : nullptr;
    if (target) target->ApplyConverterSize();
}

}

Ref<PWFRCManager> PWFRCManager::instance()
{
    // A failed attempt clears `hasPlugin`, so detection isn't repeated on each call.
    if (hasPlugin && !instance_) InitPWFRCManager();
    return instance_;
}

PWCapture& PWFRCManager::capture() const
{
    return *capture_;
}

void PWFRCManager::InitPWFRCManager()
{
    // Done before detection, so that the shaders get their blend factors on a device without the
    // plug-in too.
    PWCapture::SetDefaultAlphaBlend();
    PWPlugin plugin;
    IrisSupport support;
    bool isOffered = true;
    try {
        support = IrisSupport::Detect(plugin);
        // An unloaded Java side would answer false, so the question goes only to a loaded one;
        // otherwise the offer stands.
        isOffered = !plugin.isLoaded() || plugin.isSupportGameFrc();
    } catch (const std::exception&) {
        hasPlugin = false;
        return Log::Write(LogType::Message, "No FRC Plugin Loaded.");
    }

    const Ref<GameObject> object = GameObject::Create("_PWFRCManager");
    Scenes::KeepAcrossLoads(object.Get());
    instance_ = object->AddComponent<PWFRCManager>();
    instance_->plugin = plugin;
    instance_->support_ = support;
    instance_->shouldShowFRCBtn = isOffered;
    instance_->capture_ = Make<PWCapture>();
    instance_->gameMode = PWGameMode::Choose(support, plugin);
    // `OneTimeInit` reads the support and the mode, so both are filled in before it.
    if (instance_->IsSupportFRC()) instance_->OneTimeInit();
}

void PWFRCManager::OneTimeInit()
{
    if (support_.isSupportRAMHandler) PWPlugin::AddRAMHandler(&RAMEventHandler);
    gameMode.MobileInit();
    // `Game0` converts the finished frame and has no textures to hand over, so it needs no
    // routine.
    if (separateUI()) StartRoutine(CallPluginAtEndOfFrames());
}

void PWFRCManager::OnDestroy()
{
    if (capture_) capture_->Release();
    plugin.Dispose();
    uiBlendingMode = FBBlitMode::G_Off_P_Off;
}

void PWFRCManager::EnableFRCDelay(bool enabled)
{
    isWished = enabled;
    // The flag is used up only by an "on"; an earlier "off" leaves the first delay in place.
    if (enabled && std::exchange(firstEnabled, false)) {
        loadingTime = FirstDelaySeconds;
        Log::Write(LogType::Message, "Test first enabled");
    }
    // A new wish of either kind ends a temporary closing and a floating window's interruption
    // alike.
    interruption = Interruption::None;
    // `CountDelay` makes the switch later. An "off" isn't held back by the delay.
    if (enabled && loadingTime > 0) return;
    TurnFRC();
}

void PWFRCManager::CloseFRCTemp()
{
    interruption = Interruption::Break;
    TurnFRC();
}

void PWFRCManager::ResumeFRCTemp()
{
    interruption = Interruption::None;
    if (isRequested()) TurnFRC();
}

void PWFRCManager::TurnFRC()
{
    if (!IsSupportFRC()) return;
    const bool on = isRequested();
    if (separateUI()) {
        PostProcessing::DynamicResolutionManager::Instance().Enable(dynamicResolutionEnabled);
        RebuildSceneTargets();  // which may follow the resolution or not
    }
    // Unbinding happens at once, while binding waits for `LateUpdate`, which knows when the
    // countdown is far enough.
    if (separateUI() && !on) {
        ShaderGlobals::SetFloat("_FRCOn", 0);
        capture_->RemoveCameraEvents();
    }
    // With events the status stays at 200, outside the countdown's range, until the handler sets
    // it to 4. Without them nothing would end that wait, so the countdown starts by itself from 5.
    to_FRCStatus = support_.isSupportRAMHandler ? FRCStatus::WAITING_FOR_CALLBACK : FRCStatus::WAITING_COUNTDOWN;
    uiBlendingMode = gameMode.GetUIBlendingModeFromFRCStatus(on, to_FRCStatus);

    if (on) {
        gameMode.TurnOnFRC(plugin);
        SendSuperResolution(true, true);
    } else {
        // The reverse of switching on: super resolution goes off before the conversion that it was
        // sent for.
        SendSuperResolution(true, false);
        gameMode.TurnOffFRC(plugin);
    }
}

void PWFRCManager::SendSuperResolution(bool withFRC, bool on) const
{
    if (!support_.isSupportSR) return;
    const Vector2Int size = capture_->size();
    // Width and height change places: a capture of 1600 x 720 is sent as `hsize` 720 and `vsize`
    // 1600.
    plugin.setSRCmd(PWSRConfig::GetSRConfig(withFRC, on, PackageName(), size.y, size.x));  // the display stands upright
    if (on)
        plugin.turnOnGameSR();
    else
        plugin.turnOffGameSR();
}

void PWFRCManager::SetNotRender(SkinnedMeshRenderer* renderer)
{
    const bool capturesMotion = separateUI();
    // Just this one mode is replaced, so the end of the frame can put the same value back without
    // storing it. It also keeps a second call in the same frame from adding the renderer twice.
    if (!capturesMotion || !renderer || renderer->motionVectorMode != MotionVectors::FrameRateConversion) return;
    renderer->motionVectorMode = MotionVectors::ForceNone;
    rendererNotRender.emplace_back(renderer);
}

void PWFRCManager::RAMEventHandler(int eventId)
{
    using enum FRCStatus;
    if (!instance_) return;
    PWFRCManager& self = *instance_;
    switch (eventId) {
        case UserStateOff:
        case UserStateOn:
            // An event that nobody waits for must not start a countdown. `to_FRCStatus` is looked
            // at too, because a request from this frame may not have been moved on by `LateUpdate`
            // yet.
            if (self.waitForFRCStatus == WAITING_FOR_CALLBACK || self.to_FRCStatus == WAITING_FOR_CALLBACK)  // or just asked
                self.to_FRCStatus = CALLBACK_RECEIVED;
            break;
        case CannotEnter: self.shouldShowFRCBtn = false; break;
        case CanEnter:
            self.receivedGood = self.shouldShowFRCBtn = true;
            self.receivedFloating = false;  // that window has gone, perhaps before the converter was on
            break;
        case Floating:
        case FloatingSecond:
        case FloatingThird:
            self.receivedFloating = true;
            self.shouldShowFRCBtn = false;
            break;
    }
}

void PWFRCManager::Update()
{
    CountDelay();
    FollowEvents();
}

void PWFRCManager::CountDelay()
{
    if (loadingTime <= 0) return;
    loadingTime -= Time::deltaTime;
    Log::Write(LogType::Message, Format("Test loading time #{0:0000}", loadingTime));
    if (isRequested()) TurnFRC();
}

void PWFRCManager::FollowEvents()
{
    if (std::exchange(receivedGood, false)) {
        // Lifts only the interruption that a window caused; a temporary closing stays until it is
        // resumed.
        if (interruption == Interruption::FloatingWindow) interruption = Interruption::None;
        if (isRequested()) TurnFRC();  // the device may have ignored an earlier request
    }
    // The order of the conditions matters: while the converter isn't on yet the flag isn't
    // consumed, so a window that appears during the switch still takes effect once it is.
    if (isFRCOn && std::exchange(receivedFloating, false) && isRequested()) {
        interruption = Interruption::FloatingWindow;
        TurnFRC();
    }
}

void PWFRCManager::LateUpdate()
{
    if (!IsSupportFRC()) return;
    if (!separateUI()) {
        // There is no countdown in this mode, so the state follows the request directly.
        isFRCOn = isRequested();
        return;
    }
    // Runs before the new status is taken over below, so a fresh request makes its first step in
    // the next frame.
    StepCountdown();
    if (isRequested()) {  // every frame, for a scene brings a camera of its own, and a restart another one of the interface
        if (AppFacade::uiManager) capture_->AddUICameraEvent(AppFacade::uiManager->uiCamera().Get());
        // The world camera is bound only when the countdown has reached the mode that uses motion
        // and mask.
        if (uiBlendingMode == FBBlitMode::G_UI_P_Video) capture_->AddCameraEvent(CameraManager::worldCamera().Get());
    }
    // Resetting to `OVER` makes sure that a status is taken over once and doesn't restart the
    // countdown every frame.
    if (to_FRCStatus != FRCStatus::OVER) waitForFRCStatus = std::exchange(to_FRCStatus, FRCStatus::OVER);
}

void PWFRCManager::StepCountdown()
{
    const FRCStatus status = waitForFRCStatus;
    if (status < FRCStatus::FINISHED || status > FRCStatus::WAITING_COUNTDOWN) return;
    waitForFRCStatus = static_cast<FRCStatus>(static_cast<int>(status) - 1);
    // The first step just lets a frame pass. Switching on from 5, the following ones see 4, 3, 2
    // and 1 with `G_Off_P_Video`, then 0 with `G_UI_P_Video`, after which -1 ends the countdown.
    if (status == FRCStatus::WAITING_COUNTDOWN) return;

    uiBlendingMode = gameMode.GetUIBlendingModeFromFRCStatus(isRequested(), status);
    // The converter counts as off from the first steps of switching off, but as on only at the
    // last step of switching on.
    if (!isRequested() && status > FRCStatus::PASS_0) isFRCOn = false;
    if (isRequested() && status == FRCStatus::FINISHED) isFRCOn = true;
}

Routine PWFRCManager::CallPluginAtEndOfFrames()
{
    for (;;) {
        co_await EndOfFrame{};
        if (isRequested() && uiBlendingMode != FBBlitMode::G_Off_P_Off && Camera::Main()) CallMVDRender();
        if (uiBlendingMode != FBBlitMode::G_UI_P_Video && DeviceCaps::current().api == GraphicsApi::OpenGLES3)
            PWPlugin::ClearAlphaTo1();
        // The suppression lasts for one frame. A renderer may have been destroyed since it was
        // added, hence the check.
        for (const Ref<SkinnedMeshRenderer>& renderer : rendererNotRender) {
            if (renderer) renderer->motionVectorMode = MotionVectors::FrameRateConversion;
        }
        rendererNotRender.clear();
    }
}

void PWFRCManager::CallMVDRender() const
{
    // Motion and mask go along only when the plug-in composes the interface. The colour is also
    // sent in `G_Off_P_Video`, and whatever isn't wanted or doesn't exist becomes a handle of 0.
    const bool interpolates = uiBlendingMode == FBBlitMode::G_UI_P_Video;
    const bool showsVideo = interpolates || uiBlendingMode == FBBlitMode::G_Off_P_Video;
    const auto handle = [](const Ref<RenderTexture>& texture, bool isWanted) {
        return texture && isWanted ? reinterpret_cast<intptr_t>(texture->NativeHandle()) : 0;
    };
    PWPlugin::UpdateFieldOfView(CameraManager::worldCamera()->fieldOfView);
    PWPlugin::FlushGameInfo();
    PWPlugin::SetUITextureOps(0, 0);
    PWPlugin::SetGameTextures(handle(capture_->lastMotionRT, interpolates), handle(capture_->motionRT, interpolates),
                              handle(capture_->colorRT, showsVideo), 0, 0, handle(capture_->sfxRT, interpolates),
                              GetRotation(ScreenInfo::orientation()));
    // Comes last, after the calls that hand over this frame's field of view and textures.
    PWPlugin::RenderMVD();
}

void PWFRCManager::Describe(TypeBuilder<PWFRCManager>& t)
{
    t.Name("Draxen.PWFRCManager").Base<Component>();
}

static const Registered<PWFRCManager> registered;

}
