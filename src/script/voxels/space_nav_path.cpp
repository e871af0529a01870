/*
 * Stores a path as world points with an index of the current one; AddPathNode makes it valid and
 * Reset empties it.
 */
#include "script/voxels/space_nav_path.h"

#include "script/voxel_vector3.h"

namespace Draxen
{

using VoxelRuntime::VoxelVector3;

bool SpaceNavPath::isSameDes(Vector3 point) const
{
    // Reset keeps des, so without the inited test an emptied path would still match its old goal.
    return inited && VoxelVector3(des * 100) == VoxelVector3(point * 100);
}

void SpaceNavPath::Reset()
{
    spaceNavPath.clear();
    inited = false;
    ResetIndex();
}

void SpaceNavPath::AddPathNode(Vector3 point)
{
    spaceNavPath.push_back(point);
    inited = true;
}

Vector3 SpaceNavPath::GetNextPathPos(Vector3 otherwise) const
{
    return pathIndex >= 0 && pathIndex < static_cast<int>(spaceNavPath.size()) ? spaceNavPath[pathIndex] : otherwise;
}

bool SpaceNavPath::MoveNextIndex()
{
    return ++pathIndex >= static_cast<int>(spaceNavPath.size());
}

}
