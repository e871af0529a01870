/*
 * Moves an entity over the navigation mesh, in flight and through space, and answers questions
 * about where it can go. Movement on the mesh and in flight is passed to the motor and doesn't
 * take place without one; space movement goes to a SpaceNavigation object made on first use. Map
 * searches probe from the top down, first straight below the point and then beside it too. They
 * return a Vector4 whose w is 0 for a point found and NO_NAV_POS for none.
 */
#include "app/app_facade.h"
#include "entities/movable/movable_entity.h"
#include "entities/movable/space_navigation.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/transform.h"
#include "movement/motor/motor_view.h"
#include "script/voxels/voxel_data.h"
#include "script/voxels/voxel_manager.h"

#include <algorithm>
#include <array>

namespace Draxen::Entites
{

using Game::MotorView;

namespace
{

constexpr float MESH_REACH = 5;  // a point this near to the mesh counts as on it

/// Probes for the mesh below a point of the map: each is one step lower than the last, and reaches one step far.
struct Sounding {
    float top, step;
    int probes;

    // FINE runs from 200 down to 200 - 24 * 10 = -40, COARSE from 500 down to 500 - 29 * 20 = -80.
    constexpr float Height(int probe) const { return top - step * static_cast<float>(probe); }
};
constexpr Sounding FINE{200, 10, 25}, COARSE{500, 20, 30};

/// First for what lies below the point itself, then also for what is nearer to a probe, such as the roof beside it.
std::array<std::function<bool(Vector3)>, 2> BelowOrBeside(float x, float z)
{
    // x and z are copied into the test, so it stays with the first point even when a search moves
    // its own x and z. The empty second entry means no test.
    return {[=](Vector3 place) { return std::hypot(place.x - x, place.z - z) < 0.01f; }, {}};
}

Vector4 Found(Vector3 point)
{
    return {point.x, point.y, point.z, 0};
}

}

// ---- Moving on the mesh

void MovableEntity::InitNaviAgent()
{
    if (const auto motor = motorView()) motor->InitNaviAgent();
}

void MovableEntity::NaviTo(Vector3 pos, bool useSpaceNavi)
{
    serverPos = {pos.x, pos.y, pos.z, 0};
    if (const auto motor = motorView()) motor->NaviToPosition(pos, false, useSpaceNavi);
}

void MovableEntity::NoStateChangeMove(Vector4 pos)
{
    serverPos = pos;
    const auto motor = motorView();
    if (!motor) return;
    if (isFly())
        motor->FlyNavi(pos.XYZ(), true);
    else
        motor->NaviToPosition(pos.XYZ(), false, false);
}

void MovableEntity::ChaseTo(Vector4 pos)
{
    ChangeState(ENTITY_STATE::CHASE);
    NoStateChangeMove(pos);
}

void MovableEntity::DirectFlyTo(Vector3 pos)
{
    const auto motor = motorView();
    if (motor && CanFlyNavi()) motor->DirectFlyTo(pos);
}

void MovableEntity::StopMove()
{
    if (const auto motor = motorView()) motor->StopNavigation(false, false, false);
}

void MovableEntity::ForceStopMove()
{
    // The qualified call runs this class's own StopMove, even where a derived class overrides it.
    MovableEntity::StopMove();
}

void MovableEntity::StopMoveOnNaviEnd()
{
    if (const auto motor = motorView()) motor->StopNavigation(true, true, true);
}

void MovableEntity::SetStoryModeStopDistance(float dist)
{
    if (const auto motor = motorView()) motor->storyModeNavStopDistance = dist;
}

bool MovableEntity::IsInFlyNaving() const
{
    const auto motor = motorView();
    return isFly() && motor && motor->IsInFlyNaving();
}

bool MovableEntity::CanFlyNavi() const
{
    return !CheckFloatingState() && IsFlyingOrFlown();
}

bool MovableEntity::SameNavTarget(Vector3 pos) const
{
    const auto motor = motorView();
    const bool isOnMesh = IsNavAgentEnabled();
    if (!motor || (!isOnMesh && !motor->IsInFlyNaving())) return false;
    const Vector3 destination = isOnMesh ? motor->navAgent->destination() : motor->navDest;
    // Height is left out: for a destination at x 10, z 10, a point at 10.9, 10.9 is the same
    // target and one at 11, 10 is not.
    return std::abs(pos.x - destination.x) < 1 && std::abs(pos.z - destination.z) < 1;
}

Ref<NavAgent> MovableEntity::MotorNavAgent() const
{
    const auto motor = motorView();
    return motor ? motor->navAgent : nullptr;
}

bool MovableEntity::IsNavAgentEnabled() const
{
    const Ref<NavAgent> agent = MotorNavAgent();
    return agent && agent->IsActiveAndEnabled();
}

// ---- Asking the mesh

bool MovableEntity::Reachable(Vector3 desPos) const
{
    const Ref<NavAgent> agent = MotorNavAgent();
    if (!agent) return false;
    // The agent is switched on just for the query and then put back, or asking would leave a
    // disabled agent enabled.
    const bool wasEnabled = agent->enabled();
    agent->SetEnabled(true);
    NavPath path;
    const bool found = agent->ComputePath(desPos, path);
    agent->SetEnabled(wasEnabled);
    return found;
}

bool MovableEntity::CheckTargetCanNaviTo(Vector3 tgtPos) const
{
    return MotorView::SamplePositionOnNavMesh(tgtPos, MESH_REACH).hit;
}

void MovableEntity::AdsorbToNavMesh()
{
    if (!positionAgent) return;
    const NavHit nearest = MotorView::SamplePositionOnNavMesh(positionAgent->position(), MESH_REACH);
    if (nearest.hit) SetAgentPosition(nearest.position, false);
}

Vector3 MovableEntity::GetClosetPointOnNavMesh(Vector3 origin, float maxDist) const
{
    return MotorView::FindClosetPointOnNavMesh(origin, maxDist).position;
}

Vector4 MovableEntity::GetMapNavPos(float x, float z) const
{
    for (const auto& accepts : BelowOrBeside(x, z)) {
        for (int probe = 0; probe < FINE.probes; ++probe) {
            // Probes go from high to low, so an upper floor wins over one well beneath it.
            if (NavHit hit; NavWorld::FindNearest({x, FINE.Height(probe), z}, FINE.step, hit, accepts))
                return Found(hit.position);
        }
    }
    // The y given here is only that of the lowest probe, -40, and says nothing about the ground.
    return {x, FINE.Height(FINE.probes - 1), z, NO_NAV_POS};
}

Vector4 MovableEntity::GetValidMapNavPos(float x, float z, NavPath* targetPath) const
{
    NavPath ownPath;
    NavPath& path = targetPath ? *targetPath : ownPath;
    const Vector3 start = GetPositionVec3();
    Vector4 highest{x, COARSE.top, z, NO_NAV_POS};

    for (const auto& accepts : BelowOrBeside(x, z)) {
        for (int probe = 0; probe < COARSE.probes; ++probe) {
            NavHit hit;
            if (!NavWorld::FindNearest({x, COARSE.Height(probe), z}, COARSE.step, hit, accepts)) continue;
            const Vector3 point = hit.position;
            x = point.x;
            z = point.z;
            // Kept in case no point has a usable path, so a result with a w of 0 lies on the mesh
            // but may not be reachable.
            if (highest.w == NO_NAV_POS) highest = Found(point);

            if (!NavWorld::FindPath(start, point, path) || path.status == NavPathStatus::Invalid || path.corners.empty())
                continue;
            const float gap = Vector3::Distance(point, path.corners.back());
            // The path must end within 20 of the point and nearer to it than the start already is.
            // An end 3 away passes for a start 50 away, but not for one 2 away.
            if (gap < COARSE.step && gap < Vector3::Distance(point, start)) return Found(point);
        }
    }
    return highest;
}

Vector4 MovableEntity::GetValidMapNavPosWithRemainDis(float x, float z, float remainDis) const
{
    NavPath path;
    const Vector4 target = GetValidMapNavPos(x, z, &path);
    if (target.w != 0 || path.status == NavPathStatus::Invalid) return {0, 0, 0, NO_NAV_POS};
    if (path.corners.empty()) return target;

    const auto isFarEnough = [&](Vector3 corner) { return Vector3::Distance(corner, target.XYZ()) > std::max(remainDis, 0.0f); };
    // Goes back from the end of the path to the first corner beyond remainDis. With corners 12, 6
    // and 2 from the target and a remainDis of 5 it gives the one at 6; if none is that far, the
    // path's first corner is used.
    const auto corner = std::find_if(path.corners.rbegin(), path.corners.rend(), isFarEnough);
    return Found(corner != path.corners.rend() ? *corner : path.corners.front());
}

// ---- Through the air and the water

SpaceNavigation& MovableEntity::spaceNavigation()
{
    // The updates below test the pointer instead of calling this, so an entity that has not used
    // space movement doesn't get one from them.
    if (!spaceNavigation_) spaceNavigation_ = std::make_unique<SpaceNavigation>(*this);
    return *spaceNavigation_;
}

bool MovableEntity::SpaceNaviToPosition(Vector3 pos, float speed, bool ignoreWater, float maxDistance, bool rotate)
{
    return spaceNavigation().Start(pos, ignoreWater, maxDistance, rotate);
}

bool MovableEntity::AsyncSpaceNaviToPosition(Vector3 pos, float speed, bool ignoreWater, float maxDistance, bool rotate)
{
    return spaceNavigation().StartSearch(pos, ignoreWater, maxDistance, rotate);
}

bool MovableEntity::StopSpaceNavi()
{
    spaceNavigation().Stop();
    return true;
}

bool MovableEntity::InSpaceNavi() const
{
    return isSpaceNav || (spaceNavigation_ && spaceNavigation_->IsSeeking());
}

void MovableEntity::OnUpdateSpaceNav()
{
    if (spaceNavigation_ && !isTornDown()) spaceNavigation_->Follow();
}

void MovableEntity::UpdateAsyncSearching()
{
    if (spaceNavigation_ && !isTornDown()) spaceNavigation_->PollSearch();
}

void MovableEntity::DoSpaceNaviRotRevert()
{
    spaceNavigation().StartRevertRotation();
}

void MovableEntity::StopSpacNaviRotRevert()
{
    if (spaceNavigation_) spaceNavigation_->StopRevertRotation();
}

bool MovableEntity::CheckSpaceNaviHasPath(Vector3 fromPos, Vector3 toPos, float maxDistance, bool ignoreWater) const
{
    return AppFacade::voxelManager->CheckSpaceNavHasPath(fromPos, toPos, maxDistance, ignoreWater);
}

int MovableEntity::GetSpaceFollowRouteType(Vector3 checkPoint, float skyTolerate, float waterTolerate) const
{
    using enum SpaceFollowRoutePointType;
    float ground = 0;
    int customData = 0;
    if (!AppFacade::voxelManager->GetVoxelHeightAndCustomData(checkPoint, ground, customData)) return static_cast<int>(Invalid);
    // Tested before the layer, so a point high over water is Sky too. With a skyTolerate of 2, a
    // point at 10 over ground at 7 is Sky.
    if (checkPoint.y - ground > skyTolerate) return static_cast<int>(Sky);
    const int layer = VoxelRuntime::VoxelCustomDataTools::DecompressDataNoGC(customData).layer;
    if (!VoxelManager::IsLayerWater(layer, false)) return static_cast<int>(Ground);
    // On a water layer ground is taken as the surface: with it at 10 and the point at 6, a
    // waterTolerate of 3 gives DeepWater, since 4 > 3.
    return static_cast<int>(ground - checkPoint.y > waterTolerate ? DeepWater : Water);
}

}
