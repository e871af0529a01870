/*
 * Keeps the entities in a map by id, together with the lists of their triggers and a separate
 * reference to the main player. Register and UnRegister change the map, and the lookups that
 * return an entity by id go through GetEntity, which gives out live ones only. The per-frame calls
 * walk the whole map. Triggers are matched to their owners by id, not by pointer.
 */
#include "entities/entity_manager.h"

#include "app/managers.h"
#include "entities/entity_main_player.h"
#include "entities/triggers.h"
#include "host/object/describe.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityManager::GetDeps()
{
    return {&typeOf<ResourcesManager>, &typeOf<EntityCacheManager>, &typeOf<EffectManager>, &typeOf<CameraManager>,
            &typeOf<LuaManager>};
}

void EntityManager::CommonUpdate()
{
    // TODO(entities/managers): test the triggers, update the main player first, and instantiate waiting shells
    for (const auto& [id, entity] : entityDict) entity->CommonUpdate();
}

// An id has one entry, so registering a second entity under the same id replaces the first.
void EntityManager::Register(uint32_t id, Entites::Entity* entity)
{
    entityDict[id] = entity;
}

void EntityManager::UnRegister(uint32_t id, Entites::Entity*)
{
    entityDict.Remove(id);
}

Ref<Entites::Entity> EntityManager::GetEntity(uint32_t id) const
{
    return Entites::Live<Entites::Entity>(entityDict.Get(id));
}

Ref<Entites::MovableEntity> EntityManager::GetMovableEntity(uint32_t id) const
{
    return GetEntity(id).As<Entites::MovableEntity>();
}

Ref<Entites::CombatEntity> EntityManager::GetCombatEntity(uint32_t id) const
{
    return GetEntity(id).As<Entites::CombatEntity>();
}

// TODO(entities): keep an index by instance id
Ref<Entites::Entity> EntityManager::GetEntityByInstanceId(int instanceId) const
{
    // Walks all entities, so the cost grows with their number. A match is fetched again through
    // GetEntity, so an entity that is no longer live comes out as null here too.
    for (const auto& [id, entity] : entityDict) {
        if (entity->gameObject.Id() == instanceId) return GetEntity(id);
    }
    return nullptr;
}

// Sets just the reference that me() returns. Finding the main player by id takes a call of
// Register as well.
void EntityManager::RegisterMainPlayer(Entites::EntityMainPlayer* player)
{
    mainPlayer = player;
}

void EntityManager::UpdateActorPosition()
{
    for (const auto& [id, entity] : entityDict) entity->UpdateClientWorldData();
}

void EntityManager::AddTrigger(Game::TriggerBase* trigger)
{
    ++triggerCount;
    // A trigger whose owner is not found is kept in the list like that of an ordinary entity. Only
    // an owner that is found and is the main player keeps its trigger out of it.
    const Ref<Entites::Entity> owner = GetEntity(trigger->ownerId);
    if (!owner || !owner->isMainPlayer()) triggers.emplace_back(trigger);
}

void EntityManager::AddMobilePlatformTrigger(Game::TriggerBase* trigger)
{
    mobileTriggers.emplace_back(trigger);
}

void EntityManager::RemoveTriggerByEntity(Entites::Entity* entity)
{
    if (entity->isMainPlayer()) return;
    // TODO(entities/managers): report an exit for those in range
    const auto isOwned = [entity](const Held<Game::TriggerBase>& trigger) { return trigger->ownerId == entity->id; };
    // The count falls by the number of triggers erased: an entity that owns 3 of 10 listed
    // triggers lowers it by 3. Platform triggers never entered the count, so erasing them leaves
    // it alone.
    triggerCount -= static_cast<int>(std::erase_if(triggers, isOwned));
    std::erase_if(mobileTriggers, isOwned);
}

void EntityManager::Describe(TypeBuilder<EntityManager>& t)
{
    t.Name("Draxen.Manager.EntityManager").Base<DZ::Core::BaseManager>();
    DescribeAppearanceArrays(t);
}

static const Registered<EntityManager> registered;

}
