/*
 * Moves the centre of a flock along a path and lets it leave the path for a player. A tick either
 * advances the path and fades the speed or, during a detour, moves only the centre while the path
 * stands still. The place where the path was left thus stays the measure for the player's distance
 * and the goal of the way back. Obstacle zones are applied in both cases.
 */
#include "world/boids/boids_trace.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "world/boids/boids_group.h"
#include "world/boids/boids_manager.h"

namespace Draxen::Boids
{

// With a distance of 50 the chase begins below 50 and ends above 55. Without the gap, a player at
// the edge would flip the state from tick to tick.
static constexpr float FollowMargin = 5;  // metres by which the player has to get farther away to be let go

void BoidsTrace::OnEnable()
{
    TrajectoryPath::OnEnable();
    traceUpdated = false;  // it begins anew
    group = gameObject().InChildren<BoidsGroup>();
}

Vector3 BoidsTrace::EvaluatePosition()
{
    if (!HasLength()) return transform().position();
    // Play sets the offset to the start, so a path that has run out without looping begins again
    // when it is asked.
    if (!isPlaying()) Play();
    // A tick of no length fills in the position without moving along the path.
    if (!traceUpdated) UpdateTick(0);
    return currentPos;
}

void BoidsTrace::UpdateTick(float deltaTime)
{
    if (!HasLength()) return;
    if (!traceUpdated && !isPlaying()) Play();
    // The first tick doesn't follow the player, since that needs a valid tracePos.
    if (!traceUpdated || !UpdateFollowPlayer(deltaTime)) {
        TrajectoryPath::UpdateTick(deltaTime);
        tracePos = currentPos = TrajectoryPath::EvaluatePosition();
        traceUpdated = true;
        UpdateSpeed();
    }
    if (!group || !group->IsActiveAndEnabled()) return;
    // Every zone around the offset adds its obstacle, unlike the speed zones, of which one counts.
    for (const ObstacleModel& zone : obstacleModels) {
        if (InRangeFast(current().offset, zone.from.w, zone.to.w)) group->AddObstacleModel(zone.obstacle);
    }
}

// Fades towards the factor of the first zone that fits. Outside of all zones the last factor
// stays. The same value scales the boids' speed and, in GetMoveDelta, that of the centre.
void BoidsTrace::UpdateSpeed()
{
    for (const SpeedModel& zone : speedModels) {
        if (!InRangeFast(current().offset, zone.from.w, zone.to)) continue;
        speedFactor_ =
            Mathx::SmoothDamp(speedFactor_, zone.factor, speedFadingVelocity, zone.fade, Mathx::Infinity, Time::deltaTime);
        if (group) group->SetSpeedFactor(speedFactor_);
        return;
    }
}

bool BoidsTrace::UpdateFollowPlayer(float deltaTime)
{
    const auto me = AppFacade::me();
    if (!BoidsManager::enableInteractive || !BoidsManager::enableFollowPlayer || !followPlayer || !me || !me->positionAgent) {
        // Ends a detour at once: the tick goes on along the path and puts the centre back there in
        // one step.
        detour = Detour::None;
        return false;
    }
    const Vector3 player = me->positionAgent->position();
    const float distance = Vector3::Distance(player, tracePos);
    // Tested in every state, so a player who comes close again also turns around a centre on its
    // way back.
    if (distance < followPlayerDistance) detour = Detour::ToPlayer;
    if (detour == Detour::ToPlayer && distance > followPlayerDistance + FollowMargin) detour = Detour::Back;

    if (detour == Detour::ToPlayer) {
        // The flock chases at its normal speed. speedFactor_ keeps its value, from which the
        // fading goes on once the path resumes.
        if (group) group->SetSpeedFactor(1);
        currentPos = Vector3::MoveTowards(currentPos, player, moveSpeed * deltaTime);
    } else if (detour == Detour::Back) {
        currentPos = Vector3::MoveTowards(currentPos, tracePos, moveSpeed * deltaTime);
        // About 0.32 metres. Returning false then lets the path advance within the same tick.
        if ((currentPos - tracePos).SquaredLength() < 0.1f) detour = Detour::None;
    }
    return detour != Detour::None;
}

Vector4 BoidsTrace::RelocatePoint(Vector3 point) const
{
    const float offset = GetSectionInfo(point).offset;
    const Vector3 nearest = EvaluatePosition(offset);
    return {nearest.x, nearest.y, nearest.z, offset};
}

// Looks for the zone start that comes soonest going forwards, past the path's end if need be. With
// starts at 10, 40 and 90 on a path of 100, the zone at 90 ends at 10, as 20 is less than 50. A
// single zone gets its own start back and so covers the whole path.
float BoidsTrace::GetSpeedModelRange(int index, float from) const
{
    float end = from, shortest = Mathx::Infinity;
    for (size_t other = 0; other < speedModels.size(); ++other) {
        const float start = speedModels[other].from.w, way = GetRangeLength(from, start);
        if (std::cmp_equal(other, index) || way >= shortest) continue;
        shortest = way;
        end = start;
    }
    return end;
}

void BoidsTrace::RefreshAllSpeedModelRange()
{
    // Reads only the starts and writes only the ends, so the order of the zones doesn't matter.
    for (int index = 0; SpeedModel & zone : speedModels) zone.to = GetSpeedModelRange(index++, zone.from.w);
}

void BoidsTrace::SpeedModel::Describe(TypeBuilder<SpeedModel>& t)
{
    t.Name("Draxen.Boids.BoidsTrace.SpeedModel");
    t.Saved("from", &SpeedModel::from);
    t.Saved("to", &SpeedModel::to);
    t.Saved("factor", &SpeedModel::factor);
    t.Saved("fade", &SpeedModel::fade);
}

void BoidsTrace::ObstacleModel::Describe(TypeBuilder<ObstacleModel>& t)
{
    t.Name("Draxen.Boids.BoidsTrace.ObstacleModel");
    t.Saved("from", &ObstacleModel::from);
    t.Saved("to", &ObstacleModel::to);
    t.Saved("obstacle", &ObstacleModel::obstacle);
}

void BoidsTrace::Describe(TypeBuilder<BoidsTrace>& t)
{
    t.Name("Draxen.Boids.BoidsTrace").Base<TrajectoryPath>();
    t.Saved("followPlayer", &BoidsTrace::followPlayer);
    t.Saved("followPlayerDistance", &BoidsTrace::followPlayerDistance);
    t.Saved("speedModels", &BoidsTrace::speedModels);
    t.Saved("obstacleModels", &BoidsTrace::obstacleModels);
}

// The nested types are registered as well, since the saved lists consist of them.
static const Registered<BoidsTrace::SpeedModel, BoidsTrace::ObstacleModel, BoidsTrace> registered;

}
