#include "entities/entity_manager.h"

#include "app/managers.h"
#include "entities/entity_main_player.h"
#include "host/object/describe.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityManager::GetDeps()
{
    return {&typeOf<ResourcesManager>, &typeOf<EntityCacheManager>, &typeOf<EffectManager>, &typeOf<CameraManager>,
            &typeOf<LuaManager>};
}

void EntityManager::Register(uint32_t id, Entites::Entity* entity)
{
    entityDict[id] = entity;
}

void EntityManager::UnRegister(uint32_t id, Entites::Entity*)
{
    entityDict.erase(id);
}

void EntityManager::RegisterMainPlayer(Entites::EntityMainPlayer* player)
{
    mainPlayer = player;
}

void EntityManager::UpdateActorPosition()
{
    for (auto next = entityDict.begin(); next != entityDict.end();) {
        const Held<Entites::Entity> entity = (next++)->second;
        entity->UpdateClientWorldData();
    }
}

void EntityManager::Describe(TypeBuilder<EntityManager>& t)
{
    t.Name("Draxen.Manager.EntityManager").Base<DZ::Core::BaseManager>();
    DescribeAppearanceArrays(t);
}

static const Registered<EntityManager> registered;

}
