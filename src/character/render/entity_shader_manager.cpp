#include "character/render/entity_shader_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void EntityShaderManager::Describe(TypeBuilder<EntityShaderManager>& t)
{
    t.Name("Draxen.Manager.EntityShaderManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityShaderManager> registered;

}
