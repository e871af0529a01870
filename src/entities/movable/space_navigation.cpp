/*
 * Leads an entity along a path of the voxel world, found either at once or by a background search
 * that may have to wait its turn. `PollSearch` carries that search on and turns its result into a
 * navigation; `Follow` then aims at the next point and takes one step a frame. The file-wide
 * `searcher` says whose search is running. Scripts are called in between and may end or redirect
 * the navigation, so its state is checked again after them.
 */
#include "entities/movable/space_navigation.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/movable/movable_entity.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/motor/motor_view.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

namespace
{

// Squared distances: a point counts as reached within about 0.32 units, the target within 1.
constexpr float SQR_POINT_REACHED = 0.1f, SQR_TARGET_REACHED = 1;
constexpr float STEADY_ANGLE = 0.3f;                  // degrees: a smaller change of direction is ignored
constexpr float TURN_SPEED = 100, REVERT_SPEED = 50;  // degrees a second
constexpr float REVERT_TIME_LIMIT = 2;                // seconds

/// What `canSpaceNavMove` returns; anything else allows the step.
enum StepVerdict { GiveUp = -1, Wait = 0 };

/// The entity whose path the voxel world searches for in the background. It does one search at a time; other entities wait.
Ref<MovableEntity> searcher;

bool IsWorldSearching()
{
    // A searcher that the manager no longer finds under its id doesn't count, or it would block
    // the other entities for good.
    return searcher && AppFacade::entityManager->GetEntity(searcher->id).Get() == searcher.Get();
}

/// Turns the entity upright.
Routine SpaceFollowRevertRot(Ref<MovableEntity> entity)
{
    // Entity and agent are looked at again after each wait, because either may have gone since the
    // last frame.
    for (float elapsed = 0; entity && entity->positionAgent;) {
        const Ref<Transform> agent = entity->positionAgent;
        const Vector3 angles = agent->eulerAngles();
        elapsed += Time::deltaTime;
        // At 50 degrees a second a tilt of 60 takes 1.2 seconds. The time limit ends the turn
        // after about 100 degrees at the latest.
        if ((angles.x < 1 && angles.z < 1) || elapsed >= REVERT_TIME_LIMIT) break;

        const Quaternion upright = Quaternion::Euler(0, angles.y, 0);
        agent->SetRotation(Quaternion::RotateTowards(agent->rotation(), upright, REVERT_SPEED * Time::deltaTime));
        entity->RefreshArrAccess(agent->eulerAngles().y);
        co_await NextFrame{};
    }
}

}

// ---- Starting and stopping

bool SpaceNavigation::Start(Vector3 target, bool ignoreWater, float maxDistance, bool rotate)
{
    // A repeated request for the same target keeps the way, instead of searching again and
    // starting from its first point.
    if (IsHeadingFor(target)) return true;
    if (!entity.positionAgent) return false;
    EndSearch();
    path.Reset();
    const bool found =
        AppFacade::voxelManager->GetSpaceNavPath(entity.positionAgent->position(), target, maxDistance, ignoreWater, &path);
    // The state changes only once a way is found, so a failed search alone doesn't disturb what
    // the entity is doing.
    if (found && entity.ChangeState(ENTITY_STATE::NAVI_MOVE)) {
        Accept(target, rotate);
        entity.isSpaceNav = true;
        return true;
    }
    if (entity.isSpaceNav) Stop();  // its former way is gone
    if (!found) entity.actionSpaceNaviFailed(target);
    return false;
}

bool SpaceNavigation::StartSearch(Vector3 target, bool ignoreWater, float maxDistance, bool rotate)
{
    if (IsHeadingFor(target)) return true;
    if (!entity.positionAgent) return false;
    EndSearch();
    path.Reset();
    // The target is stored before there is any way, because `BeginSearch` reads it, perhaps only
    // frames later when the turn comes.
    path.des = target;
    search = Search{ignoreWater, maxDistance};
    // If the world is busy with another entity, the request just stays in `search` and counts as
    // accepted; `PollSearch` begins it later.
    if (!IsWorldSearching() && !BeginSearch()) {
        search.reset();
        if (entity.isSpaceNav) Stop();
        entity.actionSpaceNaviFailed(target);
        return false;
    }
    Accept(target, rotate);
    return true;
}

void SpaceNavigation::PollSearch()
{
    if (!search) return;
    if (flightTarget && flightTarget != MotorFlightTarget()) {  // the flight was stopped or redirected
        entity.isSpaceNav = false;                              // its former way went when the search began
        return EndSearch();
    }
    bool success = false;
    // Our own search is waited for until it ends. Without one, we wait while another runs or begin
    // ours now and look at it next frame. If it can't begin, control falls through with `success`
    // still false and is treated as a failed search.
    if (searcher.Get() == &entity) {
        if (!AppFacade::voxelManager->HasSpaceNaviEnd(success)) return;
    } else if (IsWorldSearching() || BeginSearch()) {
        return;
    }
    EndSearch();
    if (!success) {
        Stop();
        entity.actionSpaceNaviFailed(path.des);  // may send it elsewhere
        return;
    }
    // The state may refuse the change, for example while locked; then the way found isn't fetched
    // and nothing is followed.
    entity.isSpaceNav = entity.ChangeState(ENTITY_STATE::NAVI_MOVE);
    if (entity.isSpaceNav) AppFacade::voxelManager->QueryAsyncSpaceNavPath(&path);
}

bool SpaceNavigation::BeginSearch()
{
    if (!entity.positionAgent || !AppFacade::voxelManager->AsyncGetSpaceNavPath(entity.positionAgent->position(), path.des,
                                                                                search->maxDistance, search->ignoreWater))
        return false;
    // The claim is made only after the world has accepted the search, so a refused one doesn't
    // hold up the others.
    searcher = &entity;
    return true;
}

void SpaceNavigation::EndSearch()
{
    search.reset();
    // Only the owner may stop the world's search. An entity that was still waiting merely gives up
    // its place and leaves the other's search running.
    if (searcher.Get() != &entity) return;
    searcher = nullptr;
    AppFacade::voxelManager->StopAsyncSpaceNav();
}

std::optional<Vector3> SpaceNavigation::MotorFlightTarget() const
{
    const auto motor = entity.motorView();
    // Empty without a motor or a flight, so one comparison with `flightTarget` notices both a stop
    // and a new target.
    return motor && motor->IsInFlyNaving() ? std::optional(motor->navDest) : std::nullopt;
}

void SpaceNavigation::Stop()
{
    path.Reset();
    EndSearch();
    entity.isSpaceNav = false;
    entity.spaceNavCurDir = {};
    entity.StopMoveAnim();
    StartRevertRotation();
    // Skills, locks and death end a navigation. They must not end with it.
    const bool goesIdle = entity.entityState() != ENTITY_STATE::SKILL && !entity.MoveLocked() && !entity.InDeadState();
    if (goesIdle) entity.ChangeState(ENTITY_STATE::IDLE);
}

bool SpaceNavigation::IsHeadingFor(Vector3 target) const
{
    return entity.isSpaceNav && path.isSameDes(target);
}

void SpaceNavigation::Accept(Vector3 target, bool rotate)
{
    if (entity.isNpc) entity.serverPos = {target.x, target.y, target.z, 0};
    rotates = rotate;
    // Remembered to tell later whether the motor is still on the flight for which this path was
    // asked.
    flightTarget = MotorFlightTarget();
    StopRevertRotation();
}

// ---- Following the way

void SpaceNavigation::Follow()
{
    if (!entity.isSpaceNav || !path.isInited() || !entity.positionAgent) return;
    // Unlike in `PollSearch`, a flight that has merely ended isn't a reason to stop here; only one
    // with another target is.
    if (const auto current = MotorFlightTarget(); flightTarget && current && current != flightTarget) {
        path.Reset();
        entity.isSpaceNav = false;  // the motor flies elsewhere
        return;
    }
    const Vector3 position = entity.positionAgent->position();
    // If the point is reached but isn't the last, the same frame goes on to aim at the following
    // one. That is why the next position is asked for again below.
    if ((path.GetNextPathPos(position) - position).SquaredLength() < SQR_POINT_REACHED && path.MoveNextIndex())
        Finish();
    else if (Aim(path.GetNextPathPos(position) - position))
        Step(position);
    else
        path.MoveNextIndex();
}

/// False for a way too short to have a direction.
bool SpaceNavigation::Aim(Vector3 way)
{
    Vector3 direction = way.Normalized();
    if (direction == Vector3::Zero) return false;
    // The comparison is with the direction last used, not last measured. Changes of 0.2 degrees
    // are held back at first, but a second one in the same sense makes 0.4 and is taken.
    if (lastDirection != Vector3::Zero && Vector3::Angle(direction, lastDirection) < STEADY_ANGLE) direction = lastDirection;
    entity.spaceNavCurDir = lastDirection = direction;
    return true;
}

void SpaceNavigation::Step(Vector3 from)
{
    const auto motor = entity.motorView();
    if (!motor || !entity.canSpaceNavMove) return Finish();

    const float wayLeft = Vector3::Distance(from, path.GetNextPathPos(from));  // in a long frame it would fly past, and back
    // With a speed of 10 and a frame of 0.5 seconds the step would be 5; if only 2 are left, it is
    // 2.
    const Vector3 to = from + entity.spaceNavCurDir * std::min(motor->GetFlyNaviSpeed() * Time::deltaTime, wayLeft);
    const int verdict = entity.canSpaceNavMove(from, to);
    if (entity.isTornDown() || !entity.isSpaceNav) return;  // the script has ended it
    if (verdict == GiveUp) return Finish();
    if (verdict == Wait) entity.StopMoveAnim();
    if (motor->LogicMovesPlayer()) {
        // When told to wait, the motor gets the current position as its target, so there is
        // nowhere to steer to.
        if (entity.CanFlyNavi()) motor->ReportSteeringTarget(verdict == Wait ? from : path.GetNextPathPos(from));
        return;  // a diver's motor reports his steps
    }
    if (verdict == Wait) return;

    entity.StartMoveAnim();
    const Quaternion rotation = entity.positionAgent->rotation(), ahead = Quaternion::LookRotation(entity.spaceNavCurDir);
    // A frame of 0.02 seconds turns it by 2 degrees at most; without `rotates` it keeps its
    // rotation.
    motor->GoTo(to, rotates ? Quaternion::RotateTowards(rotation, ahead, TURN_SPEED * Time::deltaTime) : rotation);
}

void SpaceNavigation::Finish()
{
    // Measured before the path is reset, as the target is read from it. The result tells the motor
    // whether this was an arrival or a break-off.
    const bool hasArrived = (path.des - entity.positionAgent->position()).SquaredLength() < SQR_TARGET_REACHED;
    path.Reset();  // not afterwards: the scripts may send it on at once
    if (const auto motor = entity.motorView())
        motor->StopNavigation(hasArrived, false, false);
    else
        Stop();
}

// ---- Turning upright

void SpaceNavigation::StartRevertRotation()
{
    // Two such turns at once would both rotate the agent and double its speed, so the former one
    // ends first.
    StopRevertRotation();
    if (entity.isTornDown()) return;
    revertRotation = AppFacade::coroutineManager->BeginEntityCoroutine(SpaceFollowRevertRot(&entity), entity.Id());
}

void SpaceNavigation::StopRevertRotation()
{
    // The handle is emptied before the call, so the same routine can't be ended twice.
    if (revertRotation) AppFacade::coroutineManager->EndEntityCoroutine(std::exchange(revertRotation, {}), entity.Id());
}

}
