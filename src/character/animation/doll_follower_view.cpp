/*
 * Keeps a doll entity near its owner: at a set offset in ball status, otherwise a short way off,
 * with small strolls while the owner stands still. CommonLateUpdate drives it. A timed move
 * between two placements goes first, and while none is running TickUpdateBall renews the target
 * and then calls Run or Rest, which hand over to each other through tickUpdateRunning. The owner's
 * position and riding state are stored at the end of an update, so the next one can tell what has
 * changed.
 */
#include "character/animation/doll_follower_view.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_names.h"
#include "character/model/model_view.h"
#include "core/math_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/movable/movable_entity.h"
#include "host/navigation/nav_agent.h"
#include "host/object/describe.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/motor_view.h"

namespace Draxen::Game
{

namespace
{

// Slots of statuesAccess, where 1 means on and any other value off.
enum StatusSlot { BallMode = 1, Navigating };

// Starting needs a larger distance than stopping, which prevents flicker: at 0.3 from its target a
// running doll goes on, while a resting one stays.
constexpr float teleportDistance = 10, stopRunningDistance = 0.1f, startRunningDistance = 0.5f;
constexpr float dollFollowerDistance = 0.5f, dollFollowerRiderDistance = 2.5f;
constexpr float randWalkRadius = 1, randomRiderWalkRidius = 2.5f;
constexpr float dollFollowerDelay = 0.2f, randomWalkCD = 5, durationBetweenBall = 0.5f;  // seconds
constexpr float ownerStillDistance = 0.01f;                                              // in one frame
constexpr float speIdlePro = 0.4f, boostRunSpeed = 7;

// Gives null for an entity without a position agent too, so callers can use PositionOf on the
// result.
Ref<Entites::Entity> PlacedEntity(uint32_t id)
{
    const Ref<Entites::Entity> entity = AppFacade::entityManager->GetEntity(id);
    return entity && entity->positionAgent ? entity : nullptr;
}

Vector3 PositionOf(const Entites::Entity& entity)
{
    return entity.positionAgent->position();
}

float NavigationSpeedOf(const Entites::Entity& entity)
{
    const auto movable = AppFacade::entityManager->GetMovableEntity(entity.id);
    const Ref<MotorView> motor = movable ? movable->motorView() : nullptr;
    if (!motor) return 0;
    return motor->navAgent ? motor->navAgent->speed : motor->speed();  // other players have no agent
}

}

void DollFollowerView::CommonLateUpdate()
{
    const Ref<Entity> owner = PlacedEntity(ownerId), doll = PlacedEntity(dollFollowerId);
    if (movingBetweenBall && owner && doll) TickForceMoveBetweenBall(*owner, *doll);
    const auto isThere = [](const Ref<Entity>& entity) { return entity && !entity->isTornDown(); };  // a script may have run
    const auto hasModel = [&] { return isThere(owner) && owner->modelView; };
    // If the move has ended just above, its flag is already cleared and following resumes in the
    // same frame.
    if (isUpdateBall && !movingBetweenBall && hasModel() && isThere(doll)) TickUpdateBall(*owner, *doll);

    // Must stay behind the calls above, which compare against the values of the previous update.
    lastRiderState = hasModel() && owner->modelView->isInRide;
    lastUpdateOwnerPos = hasModel() ? PositionOf(*owner) : Vector3::Zero;
}

void DollFollowerView::Destory()
{
    statuesAccess = nullptr;
    ownerId = dollFollowerId = 0;
}

bool DollFollowerView::isBallStatus() const
{
    return statuesAccess && statuesAccess->GetInt(BallMode) == 1;
}

bool DollFollowerView::navigating() const
{
    return statuesAccess && statuesAccess->GetInt(Navigating) == 1;
}

void DollFollowerView::StartNavigating()
{
    if (statuesAccess) statuesAccess->SetInt(Navigating, 1);
}

void DollFollowerView::ForceRunning()
{
    // In flight or in ball status Run moves the doll; otherwise only the navigating slot is set.
    if (flyMoving || isBallStatus())
        tickUpdateRunning = true;
    else
        StartNavigating();
}

bool DollFollowerView::IsNearTarget(const Entity& doll, float limit) const
{
    return Vector3::Distance(PositionOf(doll), targetPosition) < limit;
}

void DollFollowerView::UpdateTargetPosition(const Entity& owner, Entity& doll)
{
    if (!owner.modelView) return;
    const Transform& agent = *owner.positionAgent;
    const Vector3 position = agent.position();
    // A rise of 0.005 in one frame counts as movement in flight, where any change of height does,
    // but not on foot.
    const bool hasMoved =
        Vector3::Distance(position, lastUpdateOwnerPos) > ownerStillDistance || (flyMoving && position.y != lastUpdateOwnerPos.y);
    if (hasMoved) {
        randomOffset.reset();
        randomStartTime = 0;
    }
    if (isBallStatus()) {
        // The z offset counts backwards: 1 means one unit behind the owner.
        targetPosition = position - agent.forward() * ballOffset.z + agent.right() * ballOffset.x + Vector3::Up * ballOffset.y;
        return;
    }

    const bool isRiding = owner.modelView->isInRide;
    const float restingDistance = isRiding ? dollFollowerRiderDistance : dollFollowerDistance;
    Vector3 toOwner = Level(position - PositionOf(doll));
    const bool isTooClose = flyMoving && toOwner.Length() < restingDistance;
    // The owner's forward takes the place of the direction from doll to owner, which puts the
    // target behind the owner.
    if (isTooClose) toOwner = Level(agent.forward());
    if (!hasMoved) {
        // Mounting or dismounting changes the resting distance between 0.5 and 2.5, so the doll
        // has to move although the owner stands still.
        if (lastRiderState != isRiding) {
            ForceRunning();
            randomOffset.reset();
        }
        TryRandomAction(doll, isRiding ? randomRiderWalkRidius : randWalkRadius);
    }
    const float distance = hasMoved && !isTooClose ? dollFollowerDistance : restingDistance;
    // Without a random offset the target lies on the doll's side of the owner: with the owner at x
    // = 3 and the doll at x = 0, a distance of 0.5 gives x = 2.5.
    targetPosition = position + randomOffset.value_or(-toOwner.Normalized() * distance) + Vector3::Up * worldUpOffset;
}

void DollFollowerView::TryRandomAction(Entity& doll, float radius)
{
    const bool isStill = !navigating() || (flyMoving && !tickUpdateRunning);
    // The caller renews targetPosition only after this call, so the distance is to the previous
    // target. Moving or being too far off restarts the wait.
    if (!isStill || Level(PositionOf(doll) - targetPosition).Length() >= radius) {
        randomStartTime = 0;
        return;
    }
    if (randomStartTime == 0) randomStartTime = Time::time;
    if (Time::time - randomStartTime <= randomWalkCD) return;

    randomStartTime = Time::time;
    if (Random::Value() < speIdlePro) {
        doll.SetAnimatorTrigger(AnimatorNames::SPE_IDLE_HASH, true);
        // Puts the start into the future, so the wait begins after the idle animation: at time 100
        // with a speIdleTime of 3, the next action comes after 108.
        randomStartTime += speIdleTime;
    } else if (randomOffset) {
        // A doll that has strolled off goes back first; a new spot is picked only at a later turn.
        randomOffset.reset();
    } else {
        const float angle = Random::Range(0.0f, 2 * Mathx::Pi);
        randomOffset = Vector3{std::cos(angle), 0, std::sin(angle)} * radius;
        ForceRunning();
    }
}

void DollFollowerView::TickUpdateBall(const Entity& owner, Entity& doll)
{
    // Measured before the target is renewed. A doll 10 or more from its last target is put
    // straight onto the new one, without running or animation.
    const bool isLost = !IsNearTarget(doll, teleportDistance);
    UpdateTargetPosition(owner, doll);
    if (isLost) return doll.SetAgentPos(targetPosition);

    const float ownerStep = Vector3::Distance(PositionOf(owner), lastUpdateOwnerPos);
    if (tickUpdateRunning)
        Run(owner, doll, ownerStep);
    else
        Rest(doll);

    // The flag is tested again because Run may have cleared it and Rest may have set it. If the
    // owner moves while the doll is at its target or resting, neither branch applies and the
    // animator keeps its last value.
    if (tickUpdateRunning && !IsNearTarget(doll, stopRunningDistance)) {
        doll.SetAnimatorBool(AnimatorNames::RIDE_MOVING_HASH, true);
    } else if (ownerStep < ownerStillDistance) {
        doll.SetAnimatorBool(AnimatorNames::RIDE_MOVING_HASH, false);
        if (isBallStatus()) doll.SetAgentLookAt(PositionOf(doll) + owner.positionAgent->forward());
    }
}

void DollFollowerView::Run(const Entity& owner, Entity& doll, float ownerStep)
{
    const float speed = NavigationSpeedOf(owner);
    // Stays set once the speed has reached 7, even if the owner slows down, until Rest clears it.
    needStopAni |= speed >= boostRunSpeed;
    doll.SetAnimatorTrigger(AnimatorNames::BOOST_HASH, speed >= boostRunSpeed);
    doll.SetAnimatorTrigger(AnimatorNames::RIDE_STOP_ANIM_HASH, needStopAni);

    const Vector3 position = PositionOf(doll);
    if (position.x != targetPosition.x || position.z != targetPosition.z) {
        doll.SetAgentLookAt(randomOffset || isBallStatus() ? targetPosition : PositionOf(owner));
    }
    const float ownStep = speed * Time::deltaTime;
    // Except in flight outside ball status, the doll covers at least the owner's own step. If the
    // owner moved 0.3 while speed times frame time is 0.1, the step is 0.3; in flight it stays
    // 0.1.
    const float step = flyMoving && !isBallStatus() ? ownStep : std::max(ownerStep, ownStep);
    doll.SetAgentPos(Vector3::MoveTowards(position, targetPosition, step));
    if (ownerStep < ownerStillDistance && IsNearTarget(doll, stopRunningDistance)) {
        tickUpdateRunning = false;
        awayStartTime = 0;
    }
}

void DollFollowerView::Rest(const Entity& doll)
{
    needStopAni = false;
    if (IsNearTarget(doll, startRunningDistance)) {
        awayStartTime = 0;
        return;
    }
    // In ball status the doll sets off at once; otherwise it must have been away for more than 0.2
    // seconds without a break.
    if (!isBallStatus()) {
        if (awayStartTime == 0) awayStartTime = Time::time;
        if (Time::time - awayStartTime <= dollFollowerDelay) return;
    }
    tickUpdateRunning = true;
}

void DollFollowerView::StartMoveBetweenBall()
{
    const Ref<Entity> owner = PlacedEntity(ownerId), doll = PlacedEntity(dollFollowerId);
    if (!owner || !doll) return;
    const bool hasStarted = moveBetweenBallStartTime != 0 && moveBetweenBallDuration != 0;
    // A move begun at 10.0 and reversed at 10.2 gets 0.2 seconds for the way back; a call at 10.6
    // finds it over and gets the full 0.5.
    const float elapsed = Time::time - moveBetweenBallStartTime;
    if (hasStarted && elapsed <= 0) {
        // A second call within the same frame ends up here. With a duration of zero the next tick
        // takes the progress as 1 and finishes at once.
        moveBetweenBallStartTime = moveBetweenBallDuration = 0;
        return;
    }
    // A move that is reversed half-way takes as long as it had run.
    moveBetweenBallDuration = hasStarted && elapsed < moveBetweenBallDuration ? elapsed : durationBetweenBall;
    moveBetweenBallStartTime = Time::time;

    // Comes before the offsets, since the end offset is taken from the renewed target.
    UpdateTargetPosition(*owner, *doll);
    movingBetweenBall = true;
    // Both ends are relative to the owner, so the move stays with an owner who walks on meanwhile.
    moveBetweenBallOffsetStart = PositionOf(*doll) - PositionOf(*owner);
    moveBetweenBallOffsetEnd = targetPosition - PositionOf(*owner);
    updateBallEffectStatus();
}

void DollFollowerView::TickForceMoveBetweenBall(const Entity& owner, Entity& doll)
{
    const float progress = moveBetweenBallDuration > 0 ? (Time::time - moveBetweenBallStartTime) / moveBetweenBallDuration : 1;
    doll.SetAgentPos(PositionOf(owner) + Vector3::Lerp(moveBetweenBallOffsetStart, moveBetweenBallOffsetEnd, progress));
    if (progress < 1) return;
    movingBetweenBall = false;
    updateBallEffectStatus();
    // On foot the navigating slot takes over here, as Run is started by ForceRunning only in
    // flight or ball status.
    if (!isBallStatus() && !flyMoving) StartNavigating();
}

void DollFollowerView::Describe(TypeBuilder<DollFollowerView>& t)
{
    // These strings are separate from the members, so renaming a member leaves the described name
    // as it is.
    t.Name("Draxen.Game.DollFollowerView");
    t.Field("ownerId", &DollFollowerView::ownerId);
    t.Field("dollFollowerId", &DollFollowerView::dollFollowerId);
    t.Field("flyMoving", &DollFollowerView::flyMoving);
    t.Field("ballOffset", &DollFollowerView::ballOffset);
    t.Field("worldUpOffset", &DollFollowerView::worldUpOffset);
    t.Field("speIdleTime", &DollFollowerView::speIdleTime);
    t.Field<Access::Write>("updateBallEffectStatus", &DollFollowerView::updateBallEffectStatus);
    t.Method("RegStatuesAccess", &DollFollowerView::RegStatuesAccess);
    t.Method("StartUpdateBall", &DollFollowerView::StartUpdateBall);
    t.Method("StopUpdateBall", &DollFollowerView::StopUpdateBall);
    t.Method("StartMoveBetweenBall", &DollFollowerView::StartMoveBetweenBall);
}

static const Registered<DollFollowerView> registered;

}
