#pragma once

#include "app/base_manager.h"

#include <array>
#include <unordered_map>

namespace Draxen::Manager
{

/// An actor without a model: a place with a collider, which can be touched and locked.
struct SimpleEntity : Shared {
    Ref<GameObject> gameObject;
    uint32_t id = 0;
    int lockedEffectMask = 0;  // the marks that are suppressed for this one
};

/// Keeps the lightweight entities, and shows the marks of the one that the player has locked.
class SimpleEntityManager : public DZ::Core::BaseManager
{
public:
    /// Its number is its bit in the masks.
    enum LOCKED_EFFECT_TYPE : int { BODY_FRIEND = 1, BODY_ENEMY, FLOOR_FRIEND, FLOOR_ENEMY, LINK_FRIEND, LINK_ENEMY, END };

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override { UpdateLockedEffectLinkPosAndRot(); }

    Ref<Transform> CreateSimpleEntity(uint32_t id);
    void RemoveSimpleEntity(uint32_t id);
    void UpdateSimpleEntityPosition(uint32_t id, float x, float y, float z, float w);
    Ref<SimpleEntity> GetSimpleEntity(uint32_t id) const;
    Ref<SimpleEntity> GetEntityByInstanceId(int instanceId) const;  // of its scene object

    void SetLockedId(uint32_t newLockedId);  // 0 for none
    void SetLockedEffectMask(int mask);
    void UpdateSimpleEntityLockedEffectMask(uint32_t entityId, int mask);  // marks that are shown stay

    static void Describe(TypeBuilder<SimpleEntityManager>& t);

private:
    struct Mark {
        enum class Load { NotAsked, Running, Over } load = Load::NotAsked;
        Ref<GameObject> prefab, object;
    };

    void MakeObject(SimpleEntity& entity, uint32_t id);
    Ref<SimpleEntity> LockedEntity() const;
    int WantedMarks(const SimpleEntity& entity) const;

    void RefreshLockedEffect();
    void StopAllLockedEffect();
    void OnMarkLoaded(int type, Ref<Object> asset);
    void AttachEffectGo(const SimpleEntity& entity, int type);
    void UpdateLockedEffectLinkPosAndRot();
    void ClearLockedEffect();

    Ref<Transform> simpleEntityRoot;  // idle marks stand here too
    std::unordered_map<uint32_t, Held<SimpleEntity>> simpleEntityDict;
    std::unordered_map<int, Held<SimpleEntity>> goId2EntityDict;  // the pooled ones too
    std::vector<Held<SimpleEntity>> entPool;

    std::array<Mark, END> marks;  // by type
    uint32_t lockedId = 0;
    int lockedEffectTypeFlag = 0;  // bits of the marks that are attached
    int lockedEffectMask = 0;      // bits of the marks that are suppressed for everyone
};

}
