/*
 * Combines the two cameras' matrices into one that leads from the world camera's view space to the
 * interface camera's world.
 */
#include "ui/hud/world_to_ui.h"

#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/postprocess/post_process_layer.h"

namespace Draxen::Hud
{

using namespace PostProcessing;

Matrix4 ViewToUi(const Camera& worldCamera, const Camera& uiCamera)
{
    const Ref<Camera> main = Camera::Main();
    const Ref<PostProcessLayer> postProcessLayer = main ? main->gameObject().GetComponent<PostProcessLayer>() : nullptr;
    const bool isJittered = postProcessLayer && postProcessLayer->antialiasingMode == Antialiasing::TemporalAntialiasing;
    const Matrix4 projection = isJittered ? postProcessLayer->GetProjectionMatrix() : worldCamera.projectionMatrix();
    // Read from right to left: projection leads to clip space, and the inverse leads from there
    // back through the interface camera.
    return (uiCamera.projectionMatrix() * uiCamera.worldToCamera()).Inverse() * projection;
}

}
