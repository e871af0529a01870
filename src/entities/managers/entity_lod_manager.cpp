#include "entities/managers/entity_lod_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void EntityLodManager::Describe(TypeBuilder<EntityLodManager>& t)
{
    t.Name("Draxen.Manager.EntityLodManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityLodManager> registered;

}
