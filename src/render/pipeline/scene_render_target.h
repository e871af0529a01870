#pragma once

#include "app/base_manager.h"
#include "host/object/shapes.h"

namespace Draxen::RenderPipeline
{

/// Owns the targets into which the camera on its object renders the scene.
class SceneRenderTarget : public Component
{
public:
    float scale() const { return 1; }  // TODO(render/pipeline): of the targets against the screen
    void ApplySceneRT(int width, int height, bool hdr, const Rect& viewPort) {}  // TODO(render/pipeline): rebuild the targets

    // TODO(render/pipeline): hand out the targets
    Ref<RenderTexture> GetColorTarget() const { return {}; }
    Ref<RenderTexture> GetDepthTarget() const { return {}; }
    Ref<RenderTexture> GetDepthTargetForShaders() const { return {}; }

    static void Describe(TypeBuilder<SceneRenderTarget>& t);
};

}
