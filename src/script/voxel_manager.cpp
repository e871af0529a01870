/*
 * Registers the manager for scripts with its base, without members of its own.
 */
#include "script/voxel_manager.h"

#include "host/object/describe.h"

namespace Draxen
{

void VoxelManager::Describe(TypeBuilder<VoxelManager>& t)
{
    t.Name("VoxelManager").Base<DZ::Core::BaseManager>();
}

static const Registered<VoxelManager> registered;

}
