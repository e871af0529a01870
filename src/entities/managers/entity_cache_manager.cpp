#include "entities/managers/entity_cache_manager.h"

#include "app/app_facade.h"
#include "app/managers.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityCacheManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void EntityCacheManager::SpawnInstance(const std::string& bundlePath, std::string_view, SpawnCallback callback, bool)
{
    if (!cacheRoot) {
        cacheRoot = &GameObject::Create("EntityCache")->transform();
        cacheRoot->gameObject().SetActive(false);
    }
    const auto asset = AppFacade::resManager->LoadAsset<GameObject>(bundlePath, LoadSessionKey::Character);
    if (asset) ++instanceCount;
    callback(asset ? ResourcesManager::ResInstantiate(asset, cacheRoot.Get(), false) : nullptr);
}

bool EntityCacheManager::Despawn(const std::string&, const Ref<GameObject>& instance)
{
    --instanceCount;
    if (instance) instance->transform().SetParent(cacheRoot.Get());
    DestroyLater(instance.Get());
    return true;
}

void EntityCacheManager::Describe(TypeBuilder<EntityCacheManager>& t)
{
    t.Name("Draxen.Manager.EntityCacheManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityCacheManager> registered;

}
