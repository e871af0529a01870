#include "entities/entity_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityManager::GetDeps()
{
    return {&typeOf<ResourcesManager>, &typeOf<EntityCacheManager>, &typeOf<EffectManager>, &typeOf<CameraManager>, &typeOf<LuaManager>};
}

void EntityManager::Describe(TypeBuilder<EntityManager>& t)
{
    t.Name("Draxen.Manager.EntityManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityManager> registered;

}
