#pragma once

#include "host/physics/shapes.h"

#include <string>
#include <vector>

namespace host
{

/// What may not be walked on, whatever lies there.
struct NavHole {
    std::vector<Vector3> outline;  // seen from above, around a convex shape
    float bottom = 0, top = 0;

    bool operator==(const NavHole&) const = default;
};

/// All that a navigation mesh is built from: plain data for another thread.
struct NavInput {
    std::vector<Triangle> triangles;
    std::vector<NavHole> holes;
    std::vector<NavHole> carved;  // likewise, by what may come and go
    Bounds volume;                // what lies outside doesn't count; without a size it is all that the triangles take
    float voxelSize = 0.5f / 3;
    float radius = 0.5f, height = 2, step = 0.4f, slope = 45;  // of those who walk
};

/// The volume, or what the triangles take.
Bounds ReachOf(const NavInput& input);

/// The bytes of a `NavData`; empty where nobody can stand.
std::string BuildNavMesh(const NavInput& input);

}
