#pragma once

#include "app/base_manager.h"
#include "core/ordered_map.h"
#include "entities/names.h"
#include "entities/records/appearance_arrays.h"

namespace Draxen::Manager
{

/// Owns all entities by id, the main player apart.
class EntityManager : public DZ::Core::BaseManager, public Entites::AppearanceArrays
{
public:
    std::vector<const Type*> GetDeps() override;
    void CommonUpdate() override;

    void Register(uint32_t id, Entites::Entity* entity);
    void UnRegister(uint32_t id, Entites::Entity* entity);
    Ref<Entites::Entity> GetEntity(uint32_t id) const;  // null unless it is live
    Ref<Entites::MovableEntity> GetMovableEntity(uint32_t id) const;
    Ref<Entites::CombatEntity> GetCombatEntity(uint32_t id) const;
    Ref<Entites::Entity> GetEntityByInstanceId(int instanceId) const;  // of its scene object
    void RegisterMainPlayer(Entites::EntityMainPlayer* player);
    void UnRegisterMainPlayer() { mainPlayer = nullptr; }
    Ref<Entites::EntityMainPlayer> me() const { return mainPlayer; }  // none while there is none

    void UpdateActorPosition();  // after each frame of the native logic

    void AddTrigger(Game::TriggerBase* trigger);
    void AddMobilePlatformTrigger(Game::TriggerBase* trigger);
    void RemoveTriggerByEntity(Entites::Entity* entity);
    int GetTriggerCount() const { return triggerCount; }

    void ClearShellAssetCache() {}

    static void Describe(TypeBuilder<EntityManager>& t);

private:
    OrderedMap<uint32_t, Held<Entites::Entity>> entityDict;
    Ref<Entites::EntityMainPlayer> mainPlayer;
    std::vector<Held<Game::TriggerBase>> triggers, mobileTriggers;
    int triggerCount = 0;
};

}
