/*
 * Holds the steps that depth maps share: making and removing their camera, preparing a command
 * buffer, and drawing renderers that are switched off. Enable and Restore belong in pairs around
 * the drawing, since the first saves the state that the second puts back.
 */
#include "render/shadows/depth_caster.h"

#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen::Shadows
{

// A second call without Restore between them would save the forced state and lose the real one.
void DepthCaster::Enable()
{
    preEnable = render->enabled();
    preLeftOut = render->leftOut();
    render->SetEnabled(true);
    render->SetLeftOut(0);
}

void DepthCaster::Restore() const
{
    // The renderer may have gone since Enable.
    if (!render) return;
    render->SetEnabled(preEnable);
    render->SetLeftOut(preLeftOut);
}

bool DepthCaster::HasHoles(const Material& material, int lastOpaqueQueue)
{
    // With 2500 as the last opaque queue, a material at 3000 counts as having holes and one at
    // 2500 does not, unless it is alpha-tested.
    return material.IsKeywordEnabled("_ALPHATEST_ON") || material.renderQueue() > lastOpaqueQueue;
}

Ref<Camera> CreateDepthCamera(std::string_view name, Ref<RenderTexture> target, float halfHeight, float farClip)
{
    const Ref<Camera> camera = GameObject::Create(name)->AddComponent<Camera>();
    camera->SetEnabled(false);
    camera->clearFlags = CameraClear::Depth;
    camera->renderingPath = RenderingPath::Forward;
    camera->orthographic = true;
    camera->orthographicSize = halfHeight;
    camera->farClip = farClip;
    camera->allowHdr = camera->allowMsaa = false;
    camera->depth = -999;
    camera->SetTargetTexture(target.Get());
    return camera;
}

void DestroyDepthCamera(Ref<Camera>& camera)
{
    if (!camera) return;
    camera->SetEnabled(false);  // without its target it would draw on the screen
    camera->SetTargetTexture(nullptr);
    DestroyLater(&camera->gameObject());
    // Clears the caller's own reference, so a second call does nothing.
    camera = nullptr;
}

void BeginDepthPass(CommandBuffer& cmd, const Camera& camera)
{
    // Drops what an earlier pass recorded, which would otherwise be drawn again.
    cmd.Clear();
    cmd.SetRenderTarget(camera.targetTexture());
    cmd.SetViewport(camera.pixelRect());
    cmd.SetViewProjection(camera.worldToCamera(), camera.projectionMatrix());
}

std::vector<Ref<Renderer>> RenderersOf(const GameObject* object, bool hidden)
{
    std::vector<Ref<Renderer>> renderers;
    if (object) object->Collect(renderers, hidden);
    return renderers;
}

}
