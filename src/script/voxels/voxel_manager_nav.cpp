/*
 * Answers path queries through air and water by turning world places into voxels, handing them to
 * the native library and turning its points back into world units. A search leaves its points in
 * the library, and one private method copies them out for the direct and the asynchronous query
 * alike. An asynchronous caller starts the search, polls for its end and then queries the path.
 */
#include "script/voxels/space_nav_path.h"
#include "script/voxels/voxel_manager.h"
#include "script/voxels/voxel_runtime.h"

namespace Draxen
{

using VoxelRuntime::VoxelVector3;
using Voxels = VoxelRuntime::VoxelRuntime;

static bool IsFarther(Vector3 from, Vector3 to, float maxDistance)
{
    // Compares squares, which saves a square root; a distance equal to the limit still passes.
    return (to - from).SquaredLength() > maxDistance * maxDistance;
}

bool VoxelManager::SetSpaceNavMaxSearchCount(int searchCount) const
{
    return CheckInterfaceValid() && Voxels::SetSpaceNavMaxSearchCount(searchCount);
}

bool VoxelManager::CheckSpaceNavHasPath(Vector3 fromPos, Vector3 toPos, float maxDistance, bool ignoreWater) const
{
    if (IsFarther(fromPos, toPos, maxDistance)) return false;
    const VoxelVector3 from = ChangePos2VoxelPos(fromPos), to = ChangePos2VoxelPos(toPos);
    return Voxels::CheckSpaceNavHasPath(from.x, from.y, from.z, to.x, to.y, to.z, ignoreWater);
}

bool VoxelManager::GetSpaceNavPath(Vector3 start, Vector3 end, float maxDistance, bool ignoreWater, SpaceNavPath* path) const
{
    if (!path || !CheckInterfaceValid() || IsFarther(start, end, maxDistance)) return false;
    // A path that reports the same destination is kept as it is, even if `start` has moved since,
    // and no search runs.
    if (path->isSameDes(end)) return true;
    const VoxelVector3 from = ChangePos2VoxelPos(start), to = ChangePos2VoxelPos(end);
    if (!Voxels::TestSpaceNavMove(from.x, from.y, from.z, to.x, to.y, to.z, ignoreWater) || !FetchSpaceNavPath(*path))
        return false;
    // Set only once the points are in, so that a failed search never marks the path as leading to
    // `end`.
    path->des = end;
    return true;
}

bool VoxelManager::AsyncGetSpaceNavPath(Vector3 start, Vector3 end, float, bool ignoreWater) const
{
    const VoxelVector3 from = ChangePos2VoxelPos(start), to = ChangePos2VoxelPos(end);
    return CheckInterfaceValid() && Voxels::AsyncTestSpaceNavMove(from.x, from.y, from.z, to.x, to.y, to.z, ignoreWater);
}

bool VoxelManager::HasSpaceNaviEnd(bool& success) const
{
    return Voxels::HasSpaceNaviEnd(success);
}

bool VoxelManager::QueryAsyncSpaceNavPath(SpaceNavPath* path) const
{
    return path && FetchSpaceNavPath(*path);
}

void VoxelManager::StopAsyncSpaceNav() const
{
    bool success = false;
    if (!HasSpaceNaviEnd(success)) Voxels::StopTestSpaceNav();
}

bool VoxelManager::FetchSpaceNavPath(SpaceNavPath& path) const
{
    int count = 0, x = 0, y = 0, z = 0;
    // Index 0 is asked for first just to learn the count. Fewer than two points make no way, and
    // `path` is still untouched then.
    if (!Voxels::QuerySpaceNavPos(0, count, x, y, z) || count < 2) return false;
    path.Reset();
    for (int i = 0; i < count; ++i) {
        Vector3 point;
        if (!Voxels::QuerySpaceNavPos(i, count, x, y, z) || !ChangeVoxelPos2Pos(x, y, z, point.x, point.y, point.z)) {
            // Drops the points added so far, so that a failure midway leaves no partial path.
            path.Reset();
            return false;
        }
        path.AddPathNode(point);
    }
    return true;
}

}
