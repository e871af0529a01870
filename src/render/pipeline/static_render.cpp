/*
 * Replaces the ground layer in the world camera's picture with a stored colour and depth image
 * drawn by a second camera. Awake makes the textures and requests the first image; OnPreRender
 * waits for it, hides the ground layer, and from then on copies the image into the scene targets
 * before the camera draws. Once STATIC_UPDATE_TIME has passed, a new image is requested.
 * StopRender brings back the layer and the clear flags.
 */
#include "render/pipeline/static_render.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/physics/collision_scene.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "render/pipeline/draw_color_and_depth.h"
#include "render/pipeline/scene_render_target.h"
#include "resources/resources_manager.h"

namespace Draxen::StaticScene
{

using RenderPipeline::SceneRenderTarget;

static constexpr int LayerControl = 1;  // the id under which it hides layers from the world camera

void StaticRender::Awake()
{
    mainCamera = gameObject().GetComponent<Camera>();
    // StopRender puts this value back, so it is read before anything changes it.
    oldFlag = mainCamera->clearFlags;
    try {
        CreateStaticRT();
    } catch (const std::exception& error) {
        // drawColorDepth is still unset here, and the other methods test it, so after a failure
        // the component stays idle.
        return GameLog::DevError("Draxen.StaticScene.StaticRender.CreateStaticRT error {0}", error.what());
    }
    drawColorDepth = gameObject().InChildren<DrawColorAndDepth>();
    if (!drawColorDepth) return GameLog::DevError("StaticRender: the world camera has no DrawColorAndDepth below it");

    drawColorDepth->SetRenderTexture(colorRT, depthRT, mainCamera->nearClip);
    drawColorDepth->camera()->clearFlags = CameraClear::Sky;
    // Both cameras need the same field of view, or the stored image wouldn't line up with the
    // geometry drawn over it.
    drawColorDepth->camera()->fieldOfView = mainCamera->fieldOfView;
    drawColorDepth->camera()->customShadowEnabled = true;
    RequestImage();

    material = New<Material>(Manager::ResourcesManager::LoadShader(SHADER_NAME).Get());
    material->hideFlags = HideFlags::HiddenAndNotSaved;
    material->DisableKeyword("SAVE_POWER");
}

void StaticRender::CreateStaticRT()
{
    // The scene targets must have been built already, since the size and format come from them.
    const RenderTexture& scene = *gameObject().GetComponent<SceneRenderTarget>()->GetColorTarget();
    const auto scaled = [](int side) { return std::max(Mathx::ToInt(renderRTScale * static_cast<float>(side)), 1); };
    colorRT = New<RenderTexture>(scaled(scene.width()), scaled(scene.height()), 0, scene.format());
    colorRT->name = "StaticRendererColor";
    depthRT = New<RenderTexture>(colorRT->width(), colorRT->height(), 24, RenderTextureFormat::Depth);
    depthRT->name = "StaticRendererDepth";
}

void StaticRender::RequestImage()
{
    drawColorDepth->camera()->SetEnabled(true);
    drawColorDepth->NeedUpdateTexture();
    // Until ShowImage accepts the new image, nothing is copied.
    waitingImage = true;
}

void StaticRender::OnPreRender()
{
    if (!drawColorDepth) return;
    try {
        ShowImage();
    } catch (const std::exception& error) {
        GameLog::DevError("Draxen.StaticScene.StaticRender.OnPreRender error {0}", error.what());
    }
}

void StaticRender::ShowImage()
{
    const double now = Time::realtimeSinceStartup();
    // The first ready frame only hides the ground and ends the wait; copying begins with the next
    // one. Without a camera manager the wait goes on.
    if (drawColorDepth->StaticImageReady()) {
        if (!waitingImage) {
            CopyIntoSceneTargets();
        } else if (AppFacade::cameraManager) {
            AppFacade::cameraManager->HideLayer(LayerDefine::LAYER_GROUND, LayerControl);
            waitingImage = false;
            lastUpdateTime = now;
        }
    }
    // Time counts from the last accepted image, not from the request. On the frame of acceptance
    // the difference is 0, so no request follows.
    if (now - lastUpdateTime > STATIC_UPDATE_TIME) RequestImage();
}

void StaticRender::CopyIntoSceneTargets()
{
    const SceneRenderTarget& targets = *gameObject().GetComponent<SceneRenderTarget>();
    const ActiveTargetScope depth(&*targets.GetDepthTarget());
    // Clears only the depth, and of the scene's target, which the scope above has made active.
    Graphics::Clear(true, false, Color::Clear);
    Graphics::Blit(depthRT.Get(), &*targets.GetDepthTarget(), material.Get());
    // Covers the whole colour target, so a later clear by the camera would wipe it;
    // SetClearFlagIfNotSet turns that clear off.
    Graphics::Blit(colorRT.Get(), &*targets.GetColorTarget());
}

void StaticRender::SetClearFlagIfNotSet()
{
    // The flag is set only if the drawer exists, so a call that comes too early doesn't use up the
    // one change.
    if (drawColorDepth && !std::exchange(isClearFlagReset, true)) mainCamera->clearFlags = CameraClear::Nothing;
}

void StaticRender::ShowGround()
{
    // Needs the id given to HideLayer.
    if (AppFacade::cameraManager) AppFacade::cameraManager->ShowLayer(LayerDefine::LAYER_GROUND, LayerControl);
}

void StaticRender::StopRender()
{
    ShowGround();
    if (mainCamera) mainCamera->clearFlags = oldFlag;
    SetEnabled(false);  // its destruction may come only after the next frame is drawn
}

void StaticRender::OnDestroy()
{
    // The drawer lets go of the textures before they are destroyed.
    if (drawColorDepth) drawColorDepth->ResetRenderTexture();
    DestroyOwned(colorRT);
    DestroyOwned(depthRT);
    DestroyOwned(material);
}

void StaticRender::ChangeGroundAsLayer(int layerTo)
{
    RayHit hit;
    const auto me = AppFacade::me();
    // The ray starts 1 above the player and is 2 long: at height 10 it runs from 11 down to 9.
    if (!me || !CollisionScene::CastRay({me->positionAgent->position() + Vector3::Up, Vector3::Down}, hit, 2)) return;
    // A reference, so the assignment below changes the object that was hit. Water keeps its layer.
    int& layer = hit.collider->gameObject().layer;
    if (layer != LayerDefine::LAYER_WATER && layer != LayerDefine::LAYER_OCEAN_WATER) layer = layerTo;
}

void StaticRender::Describe(TypeBuilder<StaticRender>& t)
{
    t.Name("Draxen.StaticScene.StaticRender").Base<Component>();
}

static const Registered<StaticRender> registered;

}
