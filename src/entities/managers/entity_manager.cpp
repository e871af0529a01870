/*
 * Keeps entities by id and runs the frame passes over them. Register also files an entity under
 * the instance id of its position agent's object, so a scene object can be led back to its entity;
 * additional colliders take a second route that goes through the entity id. CommonUpdate tests
 * triggers, updates the main player, starts waiting shell instantiations, and then updates the
 * other entities and the props. Destroy empties these maps together with the trigger and shell
 * state that the other passes share.
 */
#include "entities/managers/entity_manager.h"

#include "app/managers.h"
#include "entities/player/entity_main_player.h"
#include "entities/triggers.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Manager
{

using Entites::Entity;

std::vector<const Type*> EntityManager::GetDeps()
{
    return {&typeOf<ResourcesManager>, &typeOf<EntityCacheManager>, &typeOf<EffectManager>, &typeOf<CameraManager>,
            &typeOf<LuaManager>};
}

void EntityManager::Destroy()
{
    // Goes before the clear below, because it walks shellCache to stop running loads and to unload
    // the templates.
    ClearShellAssetCache();
    shellCache.clear();

    if (mainPlayer && mainPlayer->inCameraCloseShot) mainPlayer->OnExitCloseShot();  // while there are shaders
    mainPlayer = nullptr;
    weakEntityGoMap.clear();
    entityGoMap.clear();
    // Only at the end of the frame, as scripts may still tear them down. Those that they forget must not stay in the next game.
    for (const auto& [id, entity] : entityDict) DestroyLater(entity->gameObject.Get());
    entityDict.Clear();
    fishRods.Clear();
    bouquets.Clear();

    triggers.clear();
    mobileTriggers.Clear();
    // Lets an UpdateTrigger pass that is still on the stack, with a script destroying the manager
    // from a report, stop before it indexes the emptied list.
    ++triggersVersion;
    tickTriggerIndex = 0;
    triggerCount = 0;
    DestroySphereCollider();
    DropAppearanceArrays();
}

// ---- Passes. Each holds its entity: a script may register another one under that id meanwhile.

void EntityManager::CommonUpdate()
{
    UpdateTrigger();
    // The main player has his turn before the other entities. The loop below leaves him out, so he
    // is updated once a frame, and not at all while he is not live.
    if (const Held<Entites::EntityMainPlayer> player{Entites::Live(mainPlayer)}) player->CommonUpdate();
    // An instance may arrive within this call, so an entity that scripts register in answer
    // already takes part in the loop below.
    UpdateToInstantiateTasks();
    for (const auto& [id, entity] : entityDict) {
        if (!entity->isMainPlayer()) Held<Entity>(entity)->CommonUpdate();
    }
    for (const auto& [id, update] : fishRods) {
        // Removes from the map while walking it, which OrderedMap must go on allowing. The entry's
        // callback holds the rod, so its removal also lets go of that reference.
        if (!update()) fishRods.Remove(id);
    }
    for (const auto& [id, update] : bouquets) update();
}

void EntityManager::CommonLateUpdate()
{
    for (const auto& [id, entity] : entityDict) Held<Entity>(entity)->CommonLateUpdate();
}

void EntityManager::UpdateActorPosition()
{
    for (const auto& [id, entity] : entityDict) Held<Entity>(entity)->UpdateClientWorldData();
}

// ---- The registry

void EntityManager::Register(uint32_t id, Entity* entity)
{
    entityDict.Set(id, entity);
    // The position agent has to be set before registration, or the entity cannot be found by its
    // scene object.
    if (entity->positionAgent) entityGoMap[entity->positionAgent->gameObject().Id()] = entity;
}

void EntityManager::UnRegister(uint32_t id, Entity* entity)
{
    if (entity->positionAgent) entityGoMap.erase(entity->positionAgent->gameObject().Id());
    if (entityDict.Get(id) == entity) entityDict.Remove(id);  // or a newer entity has taken the id over
}

Ref<Entity> EntityManager::GetEntity(uint32_t id) const
{
    const Held<Entity>* const entity = entityDict.Find(id);
    // An entity that is no longer live gives null just as an unknown id does, though its entry
    // stays until UnRegister.
    return entity && (*entity)->IsLive() ? entity->Get() : nullptr;
}

Ref<Entites::MovableEntity> EntityManager::GetMovableEntity(uint32_t id) const
{
    return GetEntity(id).As<Entites::MovableEntity>();
}

Ref<Entites::CombatEntity> EntityManager::GetCombatEntity(uint32_t id) const
{
    return GetEntity(id).As<Entites::CombatEntity>();
}

Ref<Entity> EntityManager::GetEntityByInstanceId(int instanceId) const
{
    // Position agents take precedence: when the object is one, a dead entity gives null and the
    // additional colliders are not asked.
    if (const auto agent = entityGoMap.find(instanceId); agent != entityGoMap.end()) return Entites::Live(agent->second);
    const auto collider = weakEntityGoMap.find(instanceId);
    return collider != weakEntityGoMap.end() ? GetEntity(collider->second) : nullptr;
}

void EntityManager::RegisterAdditionalCollider(uint32_t id, GameObject* obj)
{
    // Stores the id and not the entity, so the look-up passes GetEntity's test for life. An id
    // that is not registered yet is ignored, hence Register comes first.
    if (obj && entityDict.Contains(id)) weakEntityGoMap[obj->Id()] = id;
}

void EntityManager::UnregisterAdditionalCollider(uint32_t, GameObject* obj)
{
    if (obj) weakEntityGoMap.erase(obj->Id());
}

void EntityManager::RegisterMainPlayer(Entites::EntityMainPlayer* player)
{
    // Registering the same player again keeps the flags, so he gets no second enter report for a
    // trigger he is already in.
    if (mainPlayer != player) {  // the new one still has to enter the triggers around him
        for (const auto& trigger : triggers) trigger->inRange = false;
        for (const auto& [id, trigger] : mobileTriggers) trigger->inRange = false;
    }
    mainPlayer = player;
}

void EntityManager::RemoveFishRodComp(Referable* rod)
{
    if (rod) fishRods.Remove(rod->Id());
}

void EntityManager::RemoveWeddingBouquetThrowComp(Referable* bouquet)
{
    if (bouquet) bouquets.Remove(bouquet->Id());
}

void EntityManager::Describe(TypeBuilder<EntityManager>& t)
{
    t.Name("Draxen.Manager.EntityManager").Base<DZ::Core::BaseManager>();
    t.Method("LoadEntityModelSync", &EntityManager::LoadEntityModelSync);
    t.Method("LoadEntityModelAsync", &EntityManager::LoadEntityModelAsync);
    t.Method("StopAsyncLoadById", &EntityManager::StopAsyncLoadById);
    t.Method("LoadAsset", &EntityManager::LoadAsset);
    t.Method("GetTriggerCount", &EntityManager::GetTriggerCount);
    t.Method("CreateSphereCollider", &EntityManager::CreateSphereCollider);
    t.Method("DestroySphereCollider", &EntityManager::DestroySphereCollider);
    t.Method("OnClickSpereCollier", &EntityManager::OnClickSpereCollier);
    t.Method("CheckIsClickNPCModel", &EntityManager::CheckIsClickNPCModel);
    DescribeAppearanceArrays(t);
}

static const Registered<EntityManager> registered;

}
