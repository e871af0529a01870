/*
 * Moves a unit along timed waypoints, placing it by the clock and not by a speed. TickMoving uses
 * up the time since the last step leg by leg: WalkLeg advances on the current leg,
 * ToNextTgtPosition turns to the next. Arriving with an empty queue stops the unit and, if it is
 * chosen, clears its drawn path.
 */
#include "activities/strategy/slg_player_entity.h"

#include "activities/strategy/slg_manager.h"
#include "app/game_manager.h"
#include "character/animation/view/animator_names.h"
#include "core/math_util.h"
#include "entities/entity.h"

namespace Draxen::Slg
{

using Manager::GameManager;
using Utility::MathUtil;

bool SlgPlayerEntity::isChosen() const
{
    return map.curViewMovingPlayerId == id;
}

void SlgPlayerEntity::SetCurPosition(Vector3 position)
{
    // The target moves along so that MoveTo sees no way ahead and doesn't switch the walking
    // animation on.
    target.position = position;
    MoveTo(position);
    SetIsMoving(false);
}

void SlgPlayerEntity::AddTgtPosition(const Waypoint& waypoint)
{
    if (moving) return queued.push_back(waypoint);
    if (MathUtil::Approximately(waypoint.position, curPosition)) return;
    prevUpdateTime = GameManager::GameTime();  // however long it has rested
    HeadFor(waypoint);
    SetIsMoving(true);
}

void SlgPlayerEntity::TickMoving()
{
    if (!moving) return;
    const double now = GameManager::GameTime();
    for (double reached = prevUpdateTime; now > reached;) {
        // One step can pass several waypoints. From 10 to 12 with waypoints at 11 and 13, the
        // first leg ends at 11 and the second is walked by (12 - 11) / (13 - 11), half its length.
        reached = WalkLeg(reached, now);
        if (now <= reached) break;
        if (queued.empty()) SetIsMoving(false);
        if (!ToNextTgtPosition()) break;
    }
    if (moving && isChosen()) map.UpdateDetailMoveLineCurPosition(curPosition);
    prevUpdateTime = now;
}

double SlgPlayerEntity::WalkLeg(double start, double now)
{
    if (target.time <= now || target.time <= start) {
        MoveTo(target.position);
        return target.time;
    }
    MoveTo(Vector3::Lerp(curPosition, target.position, static_cast<float>((now - start) / (target.time - start))));
    return now;
}

bool SlgPlayerEntity::ToNextTgtPosition()
{
    if (queued.empty()) return false;
    // HeadFor copies the waypoint, so it has to run before pop_front destroys it.
    HeadFor(queued.front());
    queued.pop_front();
    if (isChosen()) map.OnDetailMoveLineMoveNextPosition();
    return true;
}

void SlgPlayerEntity::SetIsMoving(bool value)
{
    if (moving == value) return;
    moving = value;
    if (Entites::Live(entity)) entity->SetAnimatorBool(Game::AnimatorNames::ANIM_MOVE_HASH, value);
    if (!value && isChosen()) map.ClearDetailMoveLine();
}

void SlgPlayerEntity::MoveTo(Vector3 position)
{
    curPosition = position;
    if (!Entites::Live(entity)) return;
    entity->SetAgentPos(position);
    if (Level(target.position - position) != Vector3::Zero) entity->SetAnimatorBool(Game::AnimatorNames::ANIM_MOVE_HASH, true);
}

void SlgPlayerEntity::HeadFor(const Waypoint& waypoint)
{
    target = waypoint;
    if (!Entites::Live(entity)) return;
    const Vector3 way = Level(target.position - curPosition);
    if (way != Vector3::Zero) return entity->SetAgentRotation(Quaternion::LookRotation(way));
    entity->SetAnimatorBool(Game::AnimatorNames::ANIM_MOVE_HASH, false);  // it waits at a place that is given twice
}

}
