#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"
#include "host/maths/vectors.h"

namespace Draxen::Manager
{

/// Glides one entity from where it was last drawn to its newest logic position. Times are render ticks, angles degrees.
class FilterData
{
public:
    static constexpr float MIN_POS_DELTA = 0.001f;

    explicit FilterData(uint32_t entityId) : entityId(entityId) {}

    void Reset();
    void InputFilterData(Entites::MovableEntity& entity, int64_t time, Vector3 position, float dir, float yDir);
    void RefreshTargetTimeAndPos(const Entites::MovableEntity& entity);
    void OutputFilterData(int64_t time);

private:
    Entites::MovableEntity* FindEntity();
    bool IsAtTarget() const;
    void Glide(Entites::MovableEntity& entity, float share);
    void CheckSpecialAction(Entites::MovableEntity& entity) const;

    uint32_t entityId;
    Ref<Entites::MovableEntity> knownEntity;  // saves the look-up of each frame
    bool move = false;                        // a target is pending

    Vector3 logicCurrentPos;
    float targetDir = 0, targetYDir = 0;
    int64_t targetTime = 0;

    std::optional<Vector4> lastPosition;  // w is the yaw; the main player has one from his first step on
    float lastYDir = 0;
    int64_t lastTime = 0;
};

/// Smooths the positions of the entities that the scripts name. It draws a little behind the clock, so that the next logic
/// position has normally arrived before the last one is reached.
class FilterManager : public DZ::Core::BaseManager
{
public:
    static constexpr int64_t DEFAULT_LAG = 80;  // milliseconds

    void Destroy() override { filters.Clear(); }
    void CommonUpdate() override;

    void AddFilter(uint32_t entityId);
    void RemoveFilter(uint32_t entityId) { filters.Remove(entityId); }
    void ClearFilterData(uint32_t entityId);  // after it was placed directly

    void AddFilterData(Entites::MovableEntity* entity, Vector3 currentPos, float targetDir, float targetYDir);
    void AddFilterData(Entites::MovableEntity* entity, int64_t targetTime, Vector3 currentPos, float dir, float yDir);
    void RefreshTargetTimeAndPos(Entites::MovableEntity* entity);

    static void Describe(TypeBuilder<FilterManager>& t);

private:
    OrderedMap<uint32_t, FilterData> filters;
};

}
