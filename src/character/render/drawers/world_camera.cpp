#include "character/render/drawers/world_camera.h"

#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"

namespace Draxen::Game
{

using RenderPipeline::SceneRenderTarget;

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
    return 1;  // TODO(render/postprocess): 4 or 8 when the camera's layer has `MSAA_4X` or `MSAA_8X`
}

bool WorldCamera::hasDepthOfField()
{
    return false;  // TODO(render/postprocess): whether the `DepthOfField` of the camera's layer is active and enabled
}

}
