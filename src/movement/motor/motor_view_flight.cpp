/*
 * Flies an entity in straight legs, one step a frame, and starts and steps its dives. FlyNavi
 * tries the way down to the mesh first, then a straight flight, and leaves what remains to the
 * entity's space navigation. flyNaviState names the leg under way and UpdateFlyNavi picks the step
 * for it, while naviWay tells air from water. LeaveFlight resets both, whether the flight arrived
 * or was broken off. Calls that can reach the scripts are followed by checks that this navigation
 * is still the current one before shared state is written again.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/motor/motor_view.h"
#include "script/voxels/voxel_manager.h"

#include <algorithm>

namespace Draxen::Game
{

using Utility::MoveUtil;
using enum FLY_NAVI_STATE;

static constexpr float DIVING_SEARCH_DISTANCE = 121;
// Also how near to the destination the last stretch counts as arrived.
static constexpr float FLIGHT_TOLERANCE = 0.5f;

// The scripts' rules for a search hang on the main player, whichever entity flies.
static float SpaceNaviMaxDistance()
{
    // Without a main player the searches are given a maximum distance of 0.
    const auto me = AppFacade::me();
    return me ? me->getSpaceNaviMaxDistance() : 0;
}

static bool MayFlyRound()
{
    const auto me = AppFacade::me();
    return me && me->checkSpaceNaviExtendDirect();
}

void MotorView::FlyNavi(Vector3 pos, bool useSpaceNavi)
{
    // A script call below may tear the entity down, and this object must outlive the method.
    const Held<MotorView> keep = this;
    // Raised before Underway reads it, so the guard reacts only to later navigations, while guards
    // further up the call stack see that theirs was replaced.
    ++navigationCount;
    const Underway navigation(*this);
    const auto isCurrent = [&] { return HasEntity() && !navigation.isReplaced(); };
    RestartSteeringReports();
    if (IsAgentActive()) StopNavAgent();
    navDest = pos;  // the way down to the mesh is sought in its direction
    // With useSpaceNavi the mesh isn't even tried. Otherwise a straight flight is the fallback
    // when no start on the mesh is found.
    const bool direct = useSpaceNavi || !StartNavMeshFly();
    if (!isCurrent()) return;
    if (!useSpaceNavi && !entity->NaviAgentActive() && !CanStateNaviState()) return;  // a former flight has ended with its state

    entity->ResetFlySpeed();
    naviWay = NAVI_WAY::Air;
    // The destination is lifted to the map's height there but never lowered: y 3 over a height of
    // 7 becomes 7, and y 12 stays. Hence navDest is set a second time.
    pos.y = std::max(pos.y, entity->GetMapHeight(pos.x, pos.y, pos.z, 50, false));
    navDest = pos;
    // False from TryDirectFly asks for a search, unless a callback inside it has already begun
    // another navigation.
    if (direct && !TryDirectFly(pos) && isCurrent()) {
        flyNaviState = NONE;  // a straight flight to the former target doesn't go on meanwhile
        entity->AsyncSpaceNaviToPosition(pos, speed_, true, SpaceNaviMaxDistance(), true);
    }
    if (isCurrent()) CheckNaviCamera();
}

bool MotorView::StartNavMeshFly()
{
    if (!MoveUtil::GetFlyNaviMeshStartPos(entity.Get(), *this, entity->InNpcFollowState(), flyNaviMeshStart)) {
        // NavAtInvalidPos may begin a new navigation, which the cancel below must not stop.
        const Underway navigation(*this);
        NavAtInvalidPos();
        if (!navigation.isReplaced()) CancelNavigation();
        return false;
    }
    flyNaviState = TO_NAVI_START_DOWN;
    SetFlyNaviAnim(Level(flyNaviMeshStart - position()));
    return true;
}

bool MotorView::TryDirectFly(Vector3 pos)
{
    // A follower isn't sent straight to a place with mesh within 2 of it; the search takes over.
    if (entity->InNpcFollowState() && SamplePositionOnNavMesh(pos, 2).hit) return false;
    bool needTransit = false, desChanged = false;
    Vector3 transit, reached;
    const bool free = MoveUtil::CheckCanFlyNavi(entity.Get(), pos, MayFlyRound(), needTransit, transit, reached, desChanged);
    // The flight can end short of the wish. With the reachable point 3 away, navDest is set 0.5
    // before it, so he flies 2.5. At 0.8 away the gain is too small, and the method returns false.
    if (desChanged && Vector3::Distance(reached, position()) > 0.5f + FLIGHT_TOLERANCE) {
        const Underway navigation(*this);
        navDest = Vector3::MoveTowards(reached, position(), 0.5f);
        if (Entites::EntityMainPlayer* const player = mainPlayer()) player->actionUpdateNavDest(navDest);
        // True although nothing was started here: the callback has ended or replaced this flight,
        // and false would make the caller search.
        if (!HasEntity() || !IsInFlyNaving() || navigation.isReplaced()) return true;
    } else if (!free || desChanged) {
        return false;  // also when he has come as near as he can
    }
    if (CheckForbidHighFlyLimit(pos)) return false;
    StartDirectFly(pos, needTransit ? &transit : nullptr);
    return true;
}

// Sets off without testing the line. FlyDirect tests each step instead and cancels at the first
// one that is blocked.
void MotorView::DirectFlyTo(Vector3 pos)
{
    ++navigationCount;
    RestartSteeringReports();
    navDest = pos;
    naviWay = NAVI_WAY::Air;
    StartDirectFly(pos, nullptr);
    CheckNaviCamera();
}

void MotorView::StartDirectFly(Vector3 pos, const Vector3* transit)
{
    if (navAgent) navAgent->SetEnabled(false);
    // The transit is an offset, added to both ends. From (0,0,0) to (10,0,0) with (0,5,0), he
    // rises to (0,5,0), crosses to (10,5,0) and comes down. Zero points mean a flight without
    // transit.
    directFlyTransitPoint1 = transit ? position() + *transit : Vector3::Zero;
    directFlyTransitPoint2 = transit ? pos + *transit : Vector3::Zero;
    directFlySegment = transit ? 1 : 0;
    flyNaviState = DIRECT_FLY;
    SetFlyNaviAnim(pos - position());
}

void MotorView::SetFlyNaviAnim(Vector3 diff)
{
    entity->StartFlyMove(diff);
    // The angle is measured from straight up, and within 10 degrees of level the flat pose is
    // used. A climb at 45 degrees gives direction 1 and 0.25, a descent at 135 gives 2 and 0.75.
    const float angle = Vector3::Angle(diff, Vector3::Up);
    if (angle > 80 && angle < 100) return entity->ChangeFlyAnimDir(0, 0, 0.5f);
    const int dir = diff.y > 0 ? 1 : diff.y < 0 ? 2 : 0;
    entity->ChangeFlyAnimDir(dir, dir, angle / 180);
}

void MotorView::UpdateFlyNavi()
{
    const float flySpeed = GetFlyNaviSpeed();
    switch (flyNaviState) {
        case TO_NAVI_START_DOWN: return FlyToMesh(flySpeed * Time::deltaTime);
        case DIRECT_FLY: return FlyDirect(flySpeed);
        case NAVI_END_FLY: return FlyLastStretch(flySpeed * Time::deltaTime);
        default: return;
    }
}

/// The logic may stop a little beside the point that it is sent to.
bool MotorView::IsWithinStep(Vector3 way, float step) const
{
    return way.Length() < (LogicMovesPlayer() ? std::max(step, FLIGHT_TOLERANCE) : step);
}

/// The logic flies the player whom it controls: it only has to know the target.
void MotorView::MoveInFlight(Vector3 end, Vector3 target)
{
    if (LogicMovesPlayer())
        ReportSteeringTarget(target);
    else
        GoTo(end, agent().rotation());
}

void MotorView::FlyToMesh(float step)
{
    // A follower counts as there from 1 away, even when a frame's step is shorter.
    if (entity->InNpcFollowState()) step = std::max(step, 1.0f);
    const Vector3 way = flyNaviMeshStart - position();
    if (IsWithinStep(way, step)) {
        MoveInFlight(flyNaviMeshStart, flyNaviMeshStart);
        // Set before the call, which may stop or restart the navigation; set afterwards, it would
        // overwrite the state left by that.
        flyNaviState = NAVI;
        NaviToPosition(navDest, true, false);
        return;
    }
    LerpRotation(way.Normalized());
    MoveInFlight(position() + way.Normalized() * step, flyNaviMeshStart);
}

void MotorView::FlyDirect(float flySpeed)
{
    // Segment 3 and a flight without transit both head for navDest.
    const Vector3 target = directFlySegment == 1   ? directFlyTransitPoint1
                           : directFlySegment == 2 ? directFlyTransitPoint2
                                                   : navDest;
    const Vector3 way = target - position(), direction = way.Normalized();
    const float step = flySpeed * Time::deltaTime;
    LerpRotation(direction);
    const bool isThere = IsWithinStep(way, step);
    if (isThere) {
        MoveInFlight(target, target);
        // The counter rises only on flights with transit: reaching the points takes it from 1 to 2
        // and 3, and reaching navDest takes it to 4, which ends the flight.
        if (directFlySegment == 0 || ++directFlySegment > 3) return EndFlight();
    }

    const bool followsFrames = entity->isMainPlayer() && !entity->InNpcFollowState();
    // Others move a thirtieth of their speed per call, whatever the frame took: 0.2 at speed 6.
    // With 0.15 left, the step is cut to 0.15 and lands on the target.
    const float length = followsFrames ? step : flySpeed / 30;
    // A fixed step that is longer than the frame's would swing round the target without ever landing on it.
    const Vector3 end = position() + direction * (isThere ? length : std::min(length, way.Length()));
    if (CanFlyTo(end))
        MoveInFlight(end, target);
    else
        CancelNavigation();
}

void MotorView::FlyLastStretch(float step)
{
    const Vector3 here = position();
    const Vector3 direction = (navDest + Vector3::Up * 0.3f - here).Normalized();
    // The aim is 0.3 above navDest, but the step is capped by the distance to navDest itself.
    const Vector3 end = here + direction * std::min(step, Vector3::Distance(here, navDest));
    if (!CanFlyTo(end)) {
        // With NONE, UpdateFlyNavi stays idle while the space navigation finds a way round the
        // obstacle.
        flyNaviState = NONE;
        entity->SpaceNaviToPosition(navDest, speed_, true, SpaceNaviMaxDistance(), true);
        return;
    }
    LerpRotation(direction);
    SetFlyNaviAnim(direction);
    MoveInFlight(end, navDest);
    // Measured from the planned end, since the logic may not have moved him there yet.
    if (Vector3::Distance(end, navDest) < FLIGHT_TOLERANCE) EndFlight();
}

bool MotorView::CanFlyTo(Vector3 target)
{
    const VoxelManager& voxels = *AppFacade::voxelManager;
    // A target that InScene would shift is refused before the voxels on the line are tested.
    return voxels.InScene(target) == target && voxels.VoxelTestFly(position(), target, lastTestHitPos);
}

void MotorView::LeaveFlight()
{
    naviWay = NAVI_WAY::None;
    flyNaviState = NONE;
    // He goes idle only when neither the agent nor a space navigation still needs the state. The
    // flight's fields are cleared first, so a stop caused by this change finds no flight to end.
    if (!IsAgentActive() && !entity->isSpaceNav && entity->NaviAgentActive()) entity->ChangeState(Entites::ENTITY_STATE::IDLE);
}

void MotorView::EndFlight()
{
    LeaveFlight();
    entity->forwardFlySpeed = {};
    entity->StopFlyMove();
    if (mainPlayer() && AppFacade::cameraManager) AppFacade::cameraManager->OnNaviStop();
    // Comes last, because the listener may begin the next navigation.
    onNaviStopped(true);
}

void MotorView::OnFlyNaviEnd(bool naviEnd, bool forceEnd, bool fromLua)
{
    if (!IsInFlyNaving()) return;
    const Entites::EntityMainPlayer* const player = mainPlayer();
    // A mesh that ends 2 or more from the destination (squared, 4) leaves a last stretch to fly: 3
    // away goes on, 1.5 away ends here. A forced stop never goes on, nor does a player under
    // forbidHighFly.
    if (naviEnd && !forceEnd && !(player && player->forbidHighFly) && (position() - navDest).SquaredLength() >= 4) {
        flyNaviState = NAVI_END_FLY;
        return;
    }
    LeaveFlight();
    UpdateFlyMoveState();
    if (!player) entity->StopFlyMove();
    // Scripts that stopped the flight themselves aren't called back.
    if (!fromLua) onNaviStopped(naviEnd);
}

void MotorView::OnFlyStateChanged()
{
    if (entity->isFly()) return;
    ReportGoDirection(false, true);  // or the logic would walk on below the flight's last target
    if (IsInFlyNaving()) LeaveFlight();
}

int MotorView::GetFlyNavPath(std::span<Vector3> corners) const
{
    const auto write = [corners](std::initializer_list<Vector3> points) {
        // Tested before anything is written, so a span that is too small stays untouched.
        if (points.size() > corners.size()) throw std::out_of_range("GetFlyNavPath needs room for four corners");
        std::ranges::copy(points, corners.begin());
        return static_cast<int>(points.size());
    };
    if (flyNaviState == DIRECT_FLY && directFlyTransitPoint1 != Vector3::Zero && directFlyTransitPoint2 != Vector3::Zero)
        return write({position(), directFlyTransitPoint1, directFlyTransitPoint2, navDest});
    if (flyNaviState == DIRECT_FLY || flyNaviState == NAVI_END_FLY) return write({position(), navDest});
    return flyNaviState == TO_NAVI_START_DOWN ? write({position(), flyNaviMeshStart}) : 0;
}

bool MotorView::DivingNavi(Vector3 pos)
{
    if (IsAgentActive()) StopNavAgent();
    // The raised point is the one that is tested for water, searched for and kept as navDest.
    pos.y += 1.5f;
    const auto me = AppFacade::me();
    if (!(me && me->inUnderWaterScene) && !AppFacade::voxelManager->IsInWater(pos, false, false)) return false;
    if (entity->isMainPlayer()) AppFacade::voxelManager->SetSpaceNavMaxSearchCount(MAIN_PLAYER_SPACE_SEARCH_COUNT);
    if (!entity->AsyncSpaceNaviToPosition(pos, speed_, true, DIVING_SEARCH_DISTANCE, true)) return false;
    // Set only once the search has been accepted, so a refusal leaves the former destination and
    // way.
    navDest = pos;
    naviWay = NAVI_WAY::Water;
    return true;
}

void MotorView::UpdateDivingNavi()
{
    const float step = GetDivingNaviSpeed() * Time::deltaTime;
    const Vector3 way = navDest - position();
    // Arrival also covers a distance of 0, so the direction and rotation below are never taken
    // from an empty vector.
    if (way.Length() <= step) return StopNavigation(true, false, false);
    const Vector3 end = position() + way.Normalized() * step;
    float low = 0, high = 0;
    int customData = 0;
    if (!AppFacade::voxelManager->VoxelTestDive(position(), end, low, high, customData)) return CancelNavigation();
    entity->StartMoveAnim();
    entity->SetAgentPositionAndRotation(end, Quaternion::LookRotation(way));
}

}
