/*
 * Registers the entity cache manager by name and declares which manager it depends on.
 */
#include "entities/entity_cache_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityCacheManager::GetDeps()
{
    // Names the resources manager as the sole dependency.
    return {&typeOf<ResourcesManager>};
}

void EntityCacheManager::Describe(TypeBuilder<EntityCacheManager>& t)
{
    t.Name("Draxen.Manager.EntityCacheManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityCacheManager> registered;

}
