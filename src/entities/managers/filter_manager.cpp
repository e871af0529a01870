/*
 * Moves entities smoothly between logic positions that arrive at intervals. AddFilter opens an
 * entry for an entity id, AddFilterData stores a target and its time there, and CommonUpdate lets
 * each entry advance to a time DEFAULT_LAG behind the render clock. Once that time reaches the
 * target's, the entity is put at its voxel view position and the entry rests until the next
 * target. Targets for entities without an entry are ignored.
 */
#include "entities/managers/filter_manager.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "core/math_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "script/logic/core_manager.h"

namespace Draxen::Manager
{

using Core::CoreManager;
using Entites::MovableEntity;

/// In eighths of a turn, from 0 to below 7.5; 4 is straight ahead.
static float MaskMoveType(Vector3 step, Vector3 forward)
{
    const float angle = Vector3::Angle(step, forward);
    // The sign tells the side: with forward (0,0,1), a step along +x gives -90 and thus 2, a step
    // along -x gives 90 and thus 6.
    const float signedAngle = step.z * forward.x - step.x * forward.z > 0 ? angle : -angle;
    const float eighths = (signedAngle + 180) / 45;
    // Straight back can come out as -180 or 180, that is 0 or 8, so the top half-step wraps round
    // to 0.
    return eighths >= 7.5f ? 0 : eighths;
}

/// The logic knows only the yaw. In free flight and in a dive the main player's motor leans his body.
static void Place(MovableEntity& entity, const Vector4& place)
{
    const bool dives = entity.isInDiving() && !entity.isDivingCombat(), flies = entity.InFreeFly() && !entity.isSpaceNav;
    // The cast to EntityMainPlayer relies on isMainPlayer() being tested first.
    const bool leans = entity.isMainPlayer() && (dives || (flies && !static_cast<Entites::EntityMainPlayer&>(entity).flyShow));
    if (!leans) return entity.SetAgentPositionAndRotation(place);
    // Pitch and roll are read back from the agent and kept; only the yaw comes from the logic.
    const Vector3 lean = entity.positionAgent->eulerAngles();
    entity.SetAgentPositionAndRotation(place.XYZ(), Quaternion::Euler(lean.x, place.w, lean.z));
}

// ---- One filter

MovableEntity* FilterData::FindEntity()
{
    MovableEntity* const known = knownEntity.Get();
    // The stored reference counts only while the entity is live and not torn down; otherwise the
    // id is looked up again, which may yield null.
    if (known && known->IsLive() && !known->isTornDown()) return known;
    knownEntity = AppFacade::entityManager->GetMovableEntity(entityId);
    return knownEntity.Get();
}

void FilterData::Reset()
{
    knownEntity = nullptr;
    if (MovableEntity* const entity = FindEntity()) {
        // The main player gets no start point here; OutputFilterData takes it from where he
        // actually stands at his next step.
        lastPosition = entity->isMainPlayer() ? std::nullopt : std::optional(entity->GetVoxelViewPosition());
        if (entity->inMaskSkillAnim) entity->SetMaskMoveStop();
        if (!entity->isMainPlayer() && entity->clientWorldData.doing_type == GameConst::DOING_FLY_STAND)
            entity->StopFlyMove();  // his last steps have begun it anew
    }
    move = false;
}

void FilterData::InputFilterData(MovableEntity& entity, int64_t time, Vector3 position, float dir, float yDir)
{
    knownEntity = &entity;  // a newer one may have taken the id over
    targetTime = time;
    logicCurrentPos = position;
    targetDir = dir;
    targetYDir = yDir;
    // After a rest the glide starts one lag before the target. For a target at 1000, lastTime
    // becomes 920, which is also the time CommonUpdate draws when the clock shows 1000. Later
    // targets leave lastTime alone, so a running glide goes on from where it is.
    if (!std::exchange(move, true)) lastTime = time - FilterManager::DEFAULT_LAG;
}

// Moves a pending target's time up to now and reads the direction again; the target position stays
// as it was last given.
void FilterData::RefreshTargetTimeAndPos(const MovableEntity& entity)
{
    if (!move) return;
    targetTime = CoreManager::GetRenderTickCount();
    targetDir = static_cast<float>(entity.GetLogicDir()) * Entites::ActorRenderData::DEGREES_PER_STEP;
}

void FilterData::OutputFilterData(int64_t time)
{
    if (!move) return;
    const Held<MovableEntity> held = FindEntity();
    // The target stays pending here, so the glide can resume once the entity needs its position
    // updated again.
    if (!held || !held->NeedUpdateActorPos()) return;
    MovableEntity& entity = *held;

    if (time >= targetTime) {
        lastYDir = targetYDir;
        Place(entity, entity.GetVoxelViewPosition());
        entity.AdjustSkillYDir(lastYDir);
        return Reset();
    }
    // The first step without a start point only records one; the glide begins with the next.
    if (!lastPosition) {
        lastPosition = entity.GetPositionVec4();
        lastYDir = targetYDir;
    } else {
        // The share is of the way that remains, because lastTime and lastPosition advance with
        // each step. From 920 to 1000, a step to 936 covers 16/80 = 0.2; the next, to 952, covers
        // 16/64 = 0.25 of the remaining 0.8, again 0.2 of the whole, so the speed is even.
        const float share = static_cast<float>(time - lastTime) / static_cast<float>(targetTime - lastTime);
        if (!IsAtTarget()) Glide(entity, share);
        lastYDir = Mathx::Lerp(lastYDir, targetYDir, share);
    }
    lastTime = time;
    entity.AdjustSkillYDir(lastYDir);
}

// Needs lastPosition to be set. Full turns are dropped, so yaws of 365 and 5 count as equal.
bool FilterData::IsAtTarget() const
{
    return Utility::MathUtil::Approximately(logicCurrentPos, lastPosition->XYZ(), MIN_POS_DELTA) &&
           std::abs(std::fmod(lastPosition->w - targetDir, 360.0f)) <= 0.1f;
}

void FilterData::Glide(MovableEntity& entity, float share)
{
    const Vector3 position = Vector3::LerpUnclamped(lastPosition->XYZ(), logicCurrentPos, share);
    const float yaw = Mathx::LerpAngle(lastPosition->w, targetDir, share);
    // Stored even when there is no agent to move, so the glide keeps its progress.
    lastPosition = Vector4{position.x, position.y, position.z, yaw};
    if (!entity.positionAgent) return;

    // Has to precede the placement: afterwards the agent would already stand at lastPosition and
    // the step would have no direction.
    CheckSpecialAction(entity);
    const float roll = entity.isMainPlayer() ? static_cast<Entites::EntityMainPlayer&>(entity).GetSpecialRotZ() : 0;
    if (roll != 0)
        entity.SetAgentPositionAndRotation(position, Quaternion::Euler(0, yaw, roll));
    else
        Place(entity, *lastPosition);
}

/// The animations that follow the direction of this step, which the agent has yet to take.
void FilterData::CheckSpecialAction(MovableEntity& entity) const
{
    const auto step = [&] { return lastPosition->XYZ() - entity.positionAgent->position(); };
    if (!entity.isMainPlayer() && entity.IsFlyRunDoingType()) entity.StartFlyMove(step());
    if (!entity.inMaskSkillAnim) return;

    Vector3 level = step();
    level.y = 0;
    // The limit is a squared length, so a hovering entity that moves less than 0.01 sideways keeps
    // its present animation.
    if (entity.IsHovering() && level.SquaredLength() < 0.0001f) return;
    entity.SetMaskMoveAnim(MaskMoveType(level, entity.positionAgent->forward()));
}

// ---- All of them

void FilterManager::CommonUpdate()
{
    const int64_t time = CoreManager::GetRenderTickCount() - DEFAULT_LAG;
    for (auto& [id, filter] : filters) filter.OutputFilterData(time);
}

void FilterManager::AddFilter(uint32_t entityId)
{
    // An entry that exists keeps its running glide; only a new one is reset.
    if (!filters.Contains(entityId)) filters.Add(entityId, FilterData(entityId)).Reset();
}

void FilterManager::ClearFilterData(uint32_t entityId)
{
    if (FilterData* const filter = filters.Find(entityId)) filter->Reset();
}

void FilterManager::AddFilterData(MovableEntity* entity, Vector3 currentPos, float targetDir, float targetYDir)
{
    if (!entity->NeedUpdateActorPos()) return;
    const float yaw = entity->serverPos.w;  // that of its agent, without working it out from the rotation
    // Brings the target within half a turn of the yaw: from 350 to 10 the target becomes 370, a
    // turn of 20 instead of -340.
    if (std::abs(targetDir - yaw) > 180) targetDir += targetDir < yaw ? 360.0f : -360.0f;
    AddFilterData(entity, CoreManager::GetRenderTickCount(), currentPos, targetDir, targetYDir);
}

// Takes time and direction as given, without the position check and the turn correction of the
// other overload.
void FilterManager::AddFilterData(MovableEntity* entity, int64_t targetTime, Vector3 currentPos, float dir, float yDir)
{
    if (FilterData* const filter = filters.Find(entity->id)) filter->InputFilterData(*entity, targetTime, currentPos, dir, yDir);
}

void FilterManager::RefreshTargetTimeAndPos(MovableEntity* entity)
{
    if (FilterData* const filter = filters.Find(entity->id)) filter->RefreshTargetTimeAndPos(*entity);
}

void FilterManager::Describe(TypeBuilder<FilterManager>& t)
{
    // Only the calls that take an entity id are published by name, not those that take an entity
    // pointer.
    t.Name("Draxen.Manager.FilterManager").Base<DZ::Core::BaseManager>();
    t.Method("AddFilter", &FilterManager::AddFilter);
    t.Method("RemoveFilter", &FilterManager::RemoveFilter);
    t.Method("ClearFilterData", &FilterManager::ClearFilterData);
}

static const Registered<FilterManager> registered;

}
