/*
 * Leads an entity to a destination, over the navigation mesh or by handing over to flight or
 * diving navigation. NaviToPosition chooses the way and StartPath sets the mesh agent going.
 * CommonUpdate then follows the agent each frame, reports the next corner to the logic for the
 * main player, and calls StopNavigation on arrival. Calls out to states, scripts and listeners may
 * start another navigation or tear the entity down, so the code asks again after them before it
 * goes on. Mesh navigation needs InitNaviAgent to have found an agent.
 */
#include "movement/motor/motor_view.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_names.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/logic/core_dll.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Entites::ENTITY_STATE;
using Entites::EntityMainPlayer;

static constexpr float NAV_CAMERA_START_DISTANCE = 4;
static constexpr float CLIMBING = 0.01f;         // a frame: who still does so after his last step hasn't arrived
static constexpr float ARRIVAL_TOLERANCE = 2;    // the logic brings him after his agent
static constexpr float HEIGHT_FIX_LIMIT = 1.2f;  // ground further than this from the mesh is another floor
// A farther target is reported as a point 100 units along the way; the next report waits until he
// is within 10 of that point.
static constexpr float LONGEST_REPORT = 100, NEXT_REPORT_DISTANCE = 10;

void MotorView::Init(Entites::MovableEntity* owner)
{
    entity = owner;
}

// May be called repeatedly: it ends at once when the agent is known, and a call made before the
// entity has its positionAgent leaves the work to a later one.
void MotorView::InitNaviAgent()
{
    if (navAgent || !entity || !entity->positionAgent) return;
    navAgent = agent().gameObject().GetComponent<NavAgent>();
    if (!navAgent) return;
    navAgent->crossesLinks = false;
    // Passes on a speed that was set before there was an agent.
    navAgent->speed = speed_;
}

void MotorView::CommonUpdate()
{
    if (!HasEntity()) return;
    // Keeps this view alive if a call below drops the last other reference to it.
    const Held<MotorView> keep = this;
    if (entity->isFly() && IsInFlyNaving()) UpdateFlyNavi();
    HandleNavigation();
}

bool MotorView::HasEntity() const
{
    return entity && !entity->isTornDown();
}

// Needs an entity with a positionAgent; callers check for the entity first.
Transform& MotorView::agent() const
{
    return *entity->positionAgent;
}

Vector3 MotorView::position() const
{
    return agent().position();
}

EntityMainPlayer* MotorView::mainPlayer() const
{
    return entity->isMainPlayer() ? static_cast<EntityMainPlayer*>(entity.Get()) : nullptr;
}

void MotorView::SetSpeed(float speed)
{
    speed_ = speed;
    if (navAgent) navAgent->speed = speed;
}

float MotorView::GetRotate() const
{
    return agent().localEulerAngles().y;
}

// Turns by at most angularSpeed times the frame time, so 800 degrees a second gives 16 degrees in
// 0.02 s. Only the yaw is applied. A zero direction has no rotation to look along and is ignored.
void MotorView::LerpRotation(Vector3 direction)
{
    if (direction == Vector3::Zero || !entity) return;
    const Quaternion turned =
        Quaternion::RotateTowards(agent().rotation(), Quaternion::LookRotation(direction), angularSpeed * Time::deltaTime);
    entity->SetAgentEulerAngles(turned.EulerAngles().y);
}

NavHit MotorView::SamplePositionOnNavMesh(Vector3 pos, float maxDist)
{
    NavHit hit;
    NavWorld::FindNearest(pos, maxDist, hit);
    return hit;
}

bool MotorView::IsAgentActive() const
{
    return navAgent && navAgent->IsActiveAndEnabled();
}

// Starts the agent again from the mesh near the player, towards the same navDest. If he can't get
// onto the mesh from here, the navigation ends as not arrived.
void MotorView::GoOnFromHere()
{
    RestartSteeringReports();  // the logic has dropped its target
    if (!IsAgentActive()) return;
    const NavHit start = FindNavStart();
    if (!start.hit) return StopNavigation(false, false, false);
    navAgent->StartAt(start.position);
    navAgent->SetDestination(navDest);
}

void MotorView::StopNavAgent()
{
    if (!navAgent) return;
    // The path is cleared while the agent is still enabled, and only if it is on the mesh.
    if (navAgent->onMesh()) navAgent->ClearPath();
    navAgent->SetEnabled(false);
}

bool MotorView::CanStateNaviState()
{
    return entity->ChangeState(ENTITY_STATE::NAVI_MOVE);
}

bool MotorView::NaviToPosition(Vector3 pos, bool forceNavi, bool useSpaceNavi)
{
    const Held<MotorView> keep = this;
    // HasEntity is asked a second time because the state change between the two can tear the
    // entity down.
    if (!HasEntity() || (!entity->NaviAgentActive() && !CanStateNaviState()) || !HasEntity()) return false;
    ++navigationCount;
    if (!forceNavi && entity->CanFlyNavi()) {
        FlyNavi(pos, useSpaceNavi);
        return true;
    }
    const Underway navigation(*this);
    // Returns false so that it can close a return expression. Both calls may lead to a new
    // navigation, hence the question before each: stopping the space navigation would otherwise
    // hit the new one.
    const auto findNoWay = [&] {
        if (!navigation.isReplaced()) NavAtInvalidPos();
        if (!navigation.isReplaced() && HasEntity()) entity->StopSpaceNavi();
        return false;
    };
    if (!forceNavi && entity->isInDiving()) {
        RestartSteeringReports();
        return DivingNavi(pos) || findNoWay();
    }
    // An agent that is already enabled is given a new destination where it is; only a disabled one
    // has to be placed first.
    if (!navAgent || (!navAgent->enabled() && !PutAgentOnMesh())) return findNoWay();

    // A forced navigation accepts mesh up to 10 units from the goal, others up to 5. The requested
    // place goes along so that StartPath can tell how far short the path ends.
    if (const NavHit end = SamplePositionOnNavMesh(pos, forceNavi ? 10 : 5); end.hit) {
        StartPath(pos, end.position);
        return true;
    }
    // There is no mesh near the goal. The state change may already have led to another navigation,
    // which must keep its agent.
    entity->ChangeState(ENTITY_STATE::IDLE);
    if (navigation.isReplaced() || !HasEntity()) return false;
    navAgent->SetEnabled(false);
    if (IsInFlyNaving())
        OnFlyNaviEnd(false, false, false);
    else
        onNaviStopped(false);
    return false;
}

/// In the corner of a room the mesh behind the wall may be nearer, where the player can't go.
NavHit MotorView::FindNavStart()
{
    const bool isPlayer = entity->isMainPlayer();
    NavHit start;
    const float reach = !isPlayer ? 3 : entity->isFly() ? 4 : 2;
    // The main player accepts a place only if it is within 0.1 units of him horizontally or the
    // voxel test lets him move there. Other entities take the nearest place.
    NavWorld::FindNearest(position(), reach, start, [&](Vector3 place) {
        return !isPlayer || (place - position()).XZ().Length() < 0.1f ||
               AppFacade::voxelManager->VoxelTestMove(entity.Get(), place, lastTestHitPos);
    });
    return start;
}

bool MotorView::PutAgentOnMesh()
{
    const NavHit hit = FindNavStart();
    if (!hit.hit) return false;
    Vector3 start = hit.position;
    const float ground = entity->GetMapHeight(start.x, start.y, start.z, 2, false);
    // With the mesh at 10, ground at 10.8 is used, but ground at 11.5 is 1.5 away and the mesh
    // height stays.
    if (std::abs(ground - start.y) < HEIGHT_FIX_LIMIT) start.y = ground;
    if (!LogicMovesPlayer()) entity->SetAgentPosition(start, false);  // else he goes there
    // The agent only works out the way; FollowAgent or the logic moves the entity.
    navAgent->movesTransform = false;
    navAgent->stopped = false;
    navAgent->SetEnabled(true);
    // The agent gets the unchanged mesh position, not the height corrected for the entity.
    navAgent->StartAt(hit.position);
    return true;
}

void MotorView::StartPath(Vector3 requested, Vector3 end)
{
    navAgent->SetDestination(end);
    // Without a path there is nothing to follow, and the navigation ends with naviEnd true.
    if (!navAgent->hasPath()) return StopNavigation(true, false, false);

    EntityMainPlayer* const player = mainPlayer();
    if (player) {
        const Underway navigation(*this);
        // The notices below run other code, so each is followed by this test. Going on after a
        // replacement would overwrite the new navigation's navDest.
        const auto isCurrent = [&] { return HasEntity() && !navigation.isReplaced() && IsAgentActive(); };
        if (Vector3::Distance(navAgent->path().corners.back(), requested) > 2 && !player->InNpcFollowState()) NaviNotArrivePos();
        if (!isCurrent()) return;
        player->SetAnimatorFloat(AnimatorNames::RUN_TYPE_HASH, 0);
        player->actionUpdateNavDest(end);
        if (!isCurrent()) return;
    }
    entity->StartMoveAnim();
    entity->OnNaviStateChanged(true);
    RestartSteeringReports();
    navDest = end;
    const Vector3 velocity = navAgent->velocity();
    if (velocity.y != 0 && velocity.x == 0 && velocity.z == 0) navAgent->ClearPath();  // it is stuck
    if (player && !player->inCombat && !player->Chasing()) CheckNaviCamera();
    CheckRideOnNaviStart();
}

void MotorView::RestartSteeringReports()
{
    longReportCheck = false;
    lastReportTgtPos.z = -9999;  // unlike any target
}

void MotorView::CheckNaviCamera()
{
    if (entity->isMainPlayer() && Vector3::Distance(position(), navDest) > NAV_CAMERA_START_DISTANCE)
        AppFacade::cameraManager->OnNaviStart();
}

/// Nothing carries the navigation on: no way was found through the voxels or onto the mesh, the scripts have ended it, or the
/// player has left the vehicle that flew him.
bool MotorView::HasLostItsWay() const
{
    using enum FLY_NAVI_STATE;
    if (naviWay == NAVI_WAY::None || IsAgentActive() || entity->InSpaceNavi()) return false;
    // In the other flight states the flight itself carries him on, so he is lost only once he is
    // neither flying nor flown.
    return flyNaviState == NONE || flyNaviState == NAVI || !entity->IsFlyingOrFlown();
}

void MotorView::HandleNavigation()
{
    if (!HasEntity()) return;
    if (HasLostItsWay()) return CancelNavigation();
    if (!IsAgentActive()) return;
    // The agent doesn't cross links by itself, so the scripts are told, in each frame that it
    // stands on one.
    if (entity->isMainPlayer() && navAgent->onLink()) {
        const NavCrossing link = navAgent->currentLink();
        const Ref<GameObject> owner = navAgent->meshOwner();
        AppFacade::instance().CallLuaFunc("dz.cmd.onOnOffMeshLink", link.startPoint, link.endPoint, navAgent->destination(),
                                          owner ? owner->name : std::string());
        if (!HasEntity() || !IsAgentActive()) return;
    }
    // Taken before FollowAgent, so that the arrival test can see how far this frame moved him up
    // or down.
    const float height = position().y;
    FollowAgent();
    if (!HasEntity() || !IsAgentActive()) return;
    // After a stall the logic has brought him to the corner before his agent.
    const Vector3 corner = navAgent->steeringTarget();
    if (LogicMovesPlayer() && !navAgent->onLink() && (corner - position()).XZ().Length() < 0.1f) navAgent->StartAt(corner);
    if (entity->isMainPlayer()) ReportSteeringTarget(navAgent->steeringTarget());
    if (!HasArrived() || std::abs(position().y - height) > CLIMBING) return;
    // Before a wall that the mesh hasn't, the logic leaves him behind. In the air he flies on from there.
    const bool isThere =
        navAgent->hasPath() && (!LogicMovesPlayer() || IsInFlyNaving() ||
                                Vector3::Distance(position(), navAgent->nextPosition()) <= ARRIVAL_TOLERANCE + speed_ * 0.1f);
    StopNavigation(isThere, false, false);
    navAgentMoved = false;
}

void MotorView::FollowAgent()
{
    // Where the logic moves the player, the agent only shows the way.
    if (LogicMovesPlayer()) return;
    Vector3 next = navAgent->nextPosition();
    LerpRotation(Level(next - position()));
    if (EntityMainPlayer* const player = mainPlayer()) {
        const float ground = player->GetMapHeight(next.x, next.y, next.z, 3, true);
        // A flying player keeps the agent's height unless the ground is higher; on foot he takes
        // the ground's.
        next.y = player->isFly() ? std::max(ground, next.y) : ground;
        const Ref<Transform> platform = player->IsCarried() ? player->PlatformAgent() : nullptr;
        if (platform) next.y = std::max(next.y, platform->position().y);  // its deck may have no collider
    } else if (entity->isFly()) {
        next.y = entity->GetMapHeight(next.x, next.y, next.z, 2, true);
    } else if (entity->stick) {
        // With next.y at 5 the height is asked for from 5.6. An answer of 5.3 is used; 5.6 itself
        // means that nothing was measured.
        const float above = next.y + 0.6f, ground = entity->GetMapHeight(next.x, above, next.z, 2, true);
        const bool isMeasured = ground != above;  // without voxels there the height asked for comes back
        if (isMeasured && std::abs(ground - next.y) < HEIGHT_FIX_LIMIT) next.y = ground;
    }
    GoTo(next, agent().rotation());
}

/// The logic goes on from there once it moves him again.
void MotorView::GoTo(Vector3 place, const Quaternion& rotation)
{
    entity->SetAgentPositionAndRotation(place, rotation);
    EntityMainPlayer* const player = mainPlayer();
    // The rest keeps the platform, the logic and the voxels in step with the new place, which only
    // the main player needs.
    if (!player) return;
    player->RebasePlatformOffset();
    player->SetLogicWorldPos(place, agent().eulerAngles().y);
    AppFacade::voxelManager->NotifyMainPlayerMove(place);
}

void MotorView::ReportSteeringTarget(Vector3 target)
{
    if (Utility::MathUtil::Approximately(target, lastReportTgtPos, 0.1f)) return;
    const Vector3 here = position();
    if (longReportCheck && Vector3::Distance(here, lastReportTgtPos) > NEXT_REPORT_DISTANCE) return;
    longReportCheck = Vector3::Distance(here, target) > LONGEST_REPORT;
    // For a target 250 units away, this reports the point 100 units towards it.
    if (longReportCheck) target = here + (target - here).Normalized() * LONGEST_REPORT;
    const auto voxel = AppFacade::voxelManager->ChangePos2VoxelPos(target);
    if (IsAgentActive())
        Core::CoreDll::PlayerNavMove(voxel.x, voxel.y, voxel.z, 0);
    else  // through the air, as by the stick
        Core::CoreDll::setPlayerJoystickDirAndDirectlyMove(-1, -1, voxel.x, voxel.y, voxel.z, 0, 0, 1);
    lastReportTgtPos = target;
}

bool MotorView::HasArrived()
{
    // There is no arrival until the agent has had a path once; a navigation that has just begun
    // would otherwise look finished.
    if (!navAgentMoved) {
        navAgentMoved = navAgent->hasPath();
        return false;
    }
    if (entity->isInSprint) CheckSprintStopAnim();
    if (navAgent->pathPending()) return false;
    // Off the mesh the agent can't go on, so this counts as the end of the way.
    if (!navAgent->onMesh()) return true;
    return navAgent->remainingDistance() <= GetNavStopDist() &&
           (!navAgent->hasPath() || navAgent->velocity().SquaredLength() < GetNavStopSpeed());
}

float MotorView::GetNavStopDist() const
{
    return storyModeNavStopDistance > 0 ? storyModeNavStopDistance : navAgent->stopDistance;
}

// naviEnd says that the goal was reached. The flight's end is handled first, then the main
// player's camera and reports, and last the agent and the state. A navigation begun by one of
// these calls ends this method at the next isReplaced test.
void MotorView::StopNavigation(bool naviEnd, bool forceEnd, bool isFromLua)
{
    if (!entity) return;
    const Held<MotorView> keep = this;
    const Underway navigation(*this);
    const auto isReplaced = [&] { return !entity || navigation.isReplaced(); };

    sprintNaviStopAnim = false;
    entity->OnNaviStateChanged(false);
    entity->StopMoveAnim();
    // The flag is cleared before the call, so a stop from inside it doesn't end the space
    // navigation twice.
    if (std::exchange(entity->isSpaceNav, false)) {
        if (EntityMainPlayer* const player = mainPlayer())
            player->actionStopSpaceNavi(naviEnd);
        else
            entity->StopSpaceNavi();
    }
    if (!isReplaced()) OnFlyNaviEnd(naviEnd, forceEnd, isFromLua);
    if (isReplaced()) return;

    if (entity->isInSprint && naviEnd) PauseSprint();
    if (entity->isMainPlayer() && navAgent) {
        if (AppFacade::cameraManager) AppFacade::cameraManager->OnNaviStop();
        ReportGoDirection(false, true);
    }
    // Navigation through water uses no agent. Without this branch it would leave at the test below
    // and never reach the final clean-up.
    if (naviWay == NAVI_WAY::Water) {
        naviWay = NAVI_WAY::None;
        entity->StopMoveAnim();
        entity->StopSpaceNavi();
    } else if (!IsAgentActive()) {
        return;
    }

    entity->CheckRideStopAnim();
    StopNavAgent();
    if (entity->NaviAgentActive()) entity->ChangeState(ENTITY_STATE::IDLE);
    if (isReplaced()) return;
    rideNavStopAnim = false;
    // Told after the agent is off and the state changed, so a listener can start the next
    // navigation at once. Stops from the scripts aren't reported here.
    if (!isFromLua && !entity->isFly()) onNaviStopped(naviEnd);
    // NAVI_END_FLY keeps the destination, and so does a navigation that the listener has just
    // started.
    if (!isReplaced() && flyNaviState != FLY_NAVI_STATE::NAVI_END_FLY) navDest = {};
}

void MotorView::Describe(TypeBuilder<MotorView>& t)
{
    t.Name("Draxen.Game.MotorView").Base<Shared>();
    t.Constructor<>();
    // Written through SetSpeed, so that a change also reaches the agent.
    t.Property("speed", &MotorView::speed, &MotorView::SetSpeed);
}

static const Registered<MotorView> registered;

}
