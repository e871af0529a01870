#pragma once

#include "host/scene/component.h"
#include "script/names.h"

#include <string_view>

namespace VoxelRuntime
{

/// Marks an object of a scene for the build of its voxels.
class VoxelBakeMarker : public Component
{
public:
    static void Describe(TypeBuilder<VoxelBakeMarker>& t);
};

/// Says under which key a field of the voxel tools is shown.
struct ShowAttribute {
    std::string_view Key;
    bool Disable = false;
};

struct SceneSetting {};

}
