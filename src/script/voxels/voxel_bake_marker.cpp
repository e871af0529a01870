/*
 * Registers VoxelBakeMarker with the type system as a component without fields of its own.
 */
#include "script/voxels/voxel_bake_marker.h"

#include "host/object/describe.h"

namespace VoxelRuntime
{

void VoxelBakeMarker::Describe(TypeBuilder<VoxelBakeMarker>& t)
{
    t.Name("VoxelRuntime.VoxelBakeMarker").Base<Component>();
}

static const Registered<VoxelBakeMarker> registered;

}
