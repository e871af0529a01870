/*
 * Turns plain coordinates into queries on NavWorld and hands the results back as values. A missing
 * point is an empty optional and a failed path an empty list, so callers need no separate success
 * flag. The class keeps no state, and its methods can be called in any order.
 */
#include "entities/managers/nav_manager.h"

#include "host/navigation/nav_path.h"
#include "host/navigation/nav_world.h"
#include "host/object/describe.h"
#include "host/scene/random.h"

namespace Draxen::Manager
{

static std::optional<Vector3> NearestOnMesh(Vector3 point, float limit)
{
    if (NavHit hit; NavWorld::FindNearest(point, limit, hit)) return hit.position;
    return std::nullopt;
}

std::optional<Vector3> NavManager::ClosestPoint(float x, float y, float z) const
{
    return NearestOnMesh({x, y, z}, MAX_DIST);
}

std::optional<Vector3> NavManager::FindRandomPointInCircleRange(float x, float y, float z, float range) const
{
    constexpr int Tries = 30;
    // Thirty misses in a row give nothing, even where some mesh lies within the range, so callers
    // have to handle an empty answer.
    for (int i = 0; i < Tries; ++i) {
        // The draw is from a ball, so it varies in height too, and the result is moved onto the
        // mesh by up to 1 unit. With a range of 10 it can therefore lie up to 11 from the centre.
        if (const auto point = NearestOnMesh(Vector3{x, y, z} + Random::InsideUnitSphere() * range, 1)) return point;
    }
    return std::nullopt;
}

std::vector<Vector3> NavManager::FindPath(float startX, float startY, float startZ, float endX, float endY, float endZ) const
{
    NavPath path;
    if (!NavWorld::FindPath({startX, startY, startZ}, {endX, endY, endZ}, path)) return {};
    // The corners are a member, which a plain return would copy.
    return std::move(path.corners);
}

std::optional<Vector3> NavManager::Raycast(float startX, float startY, float startZ, float endX, float endY, float endZ) const
{
    if (NavHit hit; NavWorld::WalkStraight({startX, startY, startZ}, {endX, endY, endZ}, hit)) return hit.position;
    return std::nullopt;
}

void NavManager::Describe(TypeBuilder<NavManager>& t)
{
    t.Name("Draxen.Manager.NavManager").Base<DZ::Core::BaseManager>();
    t.Method("ClosestPoint", &NavManager::ClosestPoint);
    t.Method("FindPath", &NavManager::FindPath);
    t.Method("FindRandomPointInCircleRange", &NavManager::FindRandomPointInCircleRange);
    t.Method("Raycast", &NavManager::Raycast);
}

static const Registered<NavManager> registered;

}
