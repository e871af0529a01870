/*
 * Answers questions about the world camera from its scene target and its post-process layer. Each
 * query asks for the present camera first, so a switch of cameras is noticed at the next call.
 * Where the camera or the component is missing, the answers are null, one sample or no depth of
 * field.
 */
#include "character/render/drawers/world_camera.h"

#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/post_process_layer.h"

namespace Draxen::Game
{

using namespace PostProcessing;
using RenderPipeline::SceneRenderTarget;

// Each T has its own pair of statics. The search is repeated when the camera differs or nothing
// was found last time, so a component added later is still picked up.
template <class T>
static T* ComponentOfWorldCamera()
{
    static Ref<Camera> asked;
    static Ref<T> component;
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (camera != asked || !component) component = camera ? camera->gameObject().GetComponent<T>() : nullptr;
    asked = camera;
    return component.Get();
}

Ref<RenderTexture> WorldCamera::depthTarget()
{
    auto* scene = ComponentOfWorldCamera<SceneRenderTarget>();
    return scene ? scene->GetDepthTarget() : nullptr;
}

Ref<RenderTexture> WorldCamera::depthTargetForShaders()
{
    auto* scene = ComponentOfWorldCamera<SceneRenderTarget>();
    return scene ? scene->GetDepthTargetForShaders() : nullptr;
}

int WorldCamera::msaaSamples()
{
    auto* layer = ComponentOfWorldCamera<PostProcessLayer>();
    const Antialiasing mode = layer ? layer->antialiasingMode : Antialiasing::None;
    return mode == Antialiasing::MSAA_8X ? 8 : mode == Antialiasing::MSAA_4X ? 4 : 1;
}

bool WorldCamera::hasDepthOfField()
{
    auto* layer = ComponentOfWorldCamera<PostProcessLayer>();
    // The settings are dereferenced below, so the layer must have its bundles first.
    if (!layer || !layer->haveBundlesBeenInited()) return false;
    const DepthOfField& settings = *layer->GetSettings<DepthOfField>();
    return settings.active && settings.enabled;
}

}
