/*
 * Keeps the registered cloud volumes, decides which one is active and records the commands that
 * draw it. The static calls maintain the list and the keyword, and put the component on the
 * world's camera or take it away. The component listens for its camera's pre-render event and then
 * records anew: targets, materials, history values, passes, property block, in that order. The
 * list, the active volume and the overrides are static and outlive the component, while the
 * textures, the pass copies and the history belong to it.
 */
#include "render/environment/clouds/cloud_render_pipeline.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"

namespace Draxen
{

static constexpr char CLOUD_SEA_ON[] = "CLOUD_SEA_ON";

CloudRenderPipeline::CloudRenderPipeline() : depthResolve(RenderPipeline::SceneRenderTarget::ByClouds) {}

/// Also while a panel covers the world and has switched it off.
static Ref<Camera> WorldCamera()
{
    const Ref<Camera> main = Camera::Main();
    return main ? main : Manager::CameraManager::worldCamera();
}

void CloudRenderPipeline::RegisterController(CloudController& c, bool forceActivate)
{
    // A volume may register again without getting a second entry.
    if (std::ranges::count(controllers, Ref<CloudController>(&c)) == 0) controllers.push_back(&c);
    // A newcomer stays hidden until it is activated, which keeps two renderers from showing at
    // once.
    if (activeController_.Get() != &c) c.Show(false);
    if (forceActivate) ActivateController(c);
    ShaderGlobals::EnableKeyword(CLOUD_SEA_ON);
    Ensure();
}

void CloudRenderPipeline::UnregisterController(CloudController& c)
{
    // Cleared before OnHidden, which would otherwise still find this volume active and might leave
    // the keyword on.
    if (activeController_.Get() == &c) activeController_ = nullptr;
    std::erase(controllers, Ref<CloudController>(&c));
    OnHidden();
    Ensure();
}

void CloudRenderPipeline::ActivateController(CloudController& c)
{
    // With drawing disabled, RefreshPipeline hides the active volume, so being hidden is no reason
    // to show it again here.
    if (activeController_.Get() == &c && (c.isShown() || disableDraw)) return;
    // Both must agree: with an avatar camera set only avatar volumes pass, without one only the
    // world's.
    if (static_cast<bool>(UIAvatarTargetCamera) != c.isUIAvatar) return;
    for (const Ref<CloudController>& other : controllers) {
        if (other) other->Show(false);
    }
    activeController_ = &c;
    c.Show(true);
    ShaderGlobals::EnableKeyword(CLOUD_SEA_ON);
}

void CloudRenderPipeline::DeactiveController(CloudController& c)
{
    c.Show(false);
    c.ClearTempMaterial();
    if (activeController_.Get() == &c) activeController_ = nullptr;
    OnHidden();
}

void CloudRenderPipeline::OnHidden()
{
    if (!activeController_ || !activeController_->isShown()) ShaderGlobals::DisableKeyword(CLOUD_SEA_ON);
}

void CloudRenderPipeline::Ensure()
{
    if (controllers.empty()) return DestroyLater(instance_.Get());
    if (instance_) return;
    const Ref<Camera> main = WorldCamera();
    // The lookup also finds a component that isn't enabled, which `instance_` doesn't know because
    // OnEnable sets it. Without a camera nothing is added until a later call.
    if (main && !main->gameObject().GetComponent<CloudRenderPipeline>())
        main->gameObject().AddComponent<CloudRenderPipeline>()->hideFlags = HideFlags::NotSaved;
}

bool CloudRenderPipeline::PointInCloud(Vector3 point) const
{
    return activeController_ && activeController_->Contains(point);
}

void CloudRenderPipeline::ShowUIAvatarCloud(Camera* uiavatarcam)
{
    UIAvatarTargetCamera = uiavatarcam;
    // Only the avatar's volume is dropped. No volume of the world takes its place here; that needs
    // a call of ActivateController.
    if (!uiavatarcam && activeController_ && activeController_->isUIAvatar) DeactiveController(*activeController_);
    if (instance_) instance_->SetTargetCamera(uiavatarcam ? uiavatarcam : WorldCamera().Get());
}

void CloudRenderPipeline::SetPropertyOverride(const Color& ambient, const Color& scatter)
{
    overrideAmbientColor = ambient;
    overrideScatterColor = scatter;
}

void CloudRenderPipeline::SetTargetCamera(Camera* camera)
{
    // The history shows what the old camera saw and has its size, so it can't serve another one.
    // The pass copies depend on the material alone and stay.
    if (camera != targetCamera_.Get()) CleanUp();
    targetCamera_ = camera;
    if (camera && camera == Manager::CameraManager::worldCamera().Get())
        depthResolve.Raise(camera);
    else
        depthResolve.Withdraw();
}

void CloudRenderPipeline::OnEnable()
{
    const DeviceCaps& caps = DeviceCaps::current();
    // One flag covers both textures: if either format is missing, both fall back to ARGB32. It has
    // to be set before RefreshPipeline creates them.
    hasHDR = caps.Supports(RenderTextureFormat::ARGBHalf) && caps.Supports(RenderTextureFormat::RHalf);
    instance_ = this;
    SetTargetCamera((UIAvatarTargetCamera ? UIAvatarTargetCamera : gameObject().GetComponent<Camera>()).Get());
    Camera::onPreRender.Add(this, &CloudRenderPipeline::OnCameraPreRender);
    RefreshPipeline();
}

/// A portrait shows clouds also while a panel covers the world, whose camera doesn't render then.
void CloudRenderPipeline::OnCameraPreRender(Camera& camera)
{
    // Without a target the camera on this object counts, so that RefreshPipeline can adopt it.
    // Other cameras must not get through, since each recording swaps the history.
    if (targetCamera_ ? targetCamera_.Get() == &camera : &camera.gameObject() == &gameObject()) RefreshPipeline();
}

void CloudRenderPipeline::OnDisable()
{
    Camera::onPreRender.Remove(this);
    depthResolve.Withdraw();
    CleanUp();
    DestroyPassCopies();
    instance_ = nullptr;
}

void CloudRenderPipeline::CleanUp()
{
    commands.Release();
    for (Ref<RenderTexture>& target : circularRenderTexture) DestroyOwned(target);
    DestroyOwned(coneTracingTexture);
}

void CloudRenderPipeline::RefreshPipeline()
{
    if (!targetCamera_) SetTargetCamera(gameObject().GetComponent<Camera>().Get());
    if (!targetCamera_) return;
    // Emptied before the checks below, so that a frame without clouds doesn't repeat the last
    // recording.
    commands.Detach();
    commands.Clear();
    if (!activeController_) return;
    CloudController& cloud = *activeController_;
    if (disableDraw) cloud.Show(false);
    if (!cloud.isShown()) return;

    CommandBuffer& cmd = commands.buffer();
    SetRenderTargets(cmd);
    RefreshRenderingState(cloud);
    SetTemporalValues(cmd, cloud);
    SetupPipeline(cmd, cloud);
    FillPropertyBlock(cloud);
    commands.AttachTo(targetCamera_.Get());
    // The index alternates between 0 and 1: what is drawn into target 0 now is the history while
    // target 1 is drawn.
    currentRenderTextureIndex = 1 - currentRenderTextureIndex;
}

void CloudRenderPipeline::Describe(TypeBuilder<CloudRenderPipeline>& t)
{
    t.Name("CloudRenderPipeline").Base<Component>();
    t.Saved("downScale", &CloudRenderPipeline::downScale);
    t.Saved("historicalFrames", &CloudRenderPipeline::historicalFrames);
}

static const Registered<CloudRenderPipeline> registered;

}
