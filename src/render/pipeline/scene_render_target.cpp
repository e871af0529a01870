#include "render/pipeline/scene_render_target.h"

#include "host/object/describe.h"

namespace Draxen::RenderPipeline
{

void SceneRenderTarget::Describe(TypeBuilder<SceneRenderTarget>& t)
{
    t.Name("Draxen.RenderPipeline.SceneRenderTarget").Base<Component>();
}

static const Registered<SceneRenderTarget> registered;

}
