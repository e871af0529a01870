#include "render/pipeline/static_render_manager.h"

#include "host/object/describe.h"

namespace Draxen::StaticScene
{

void StaticRenderManager::Describe(TypeBuilder<StaticRenderManager>& t)
{
    t.Name("Draxen.StaticScene.StaticRenderManager").Base<DZ::Core::BaseManager>();
}

static const Registered<StaticRenderManager> registered;

}
