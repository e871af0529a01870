/*
 * Builds the mesh bytes from a plain list of vertices and triangle corners, then drops that list,
 * so a second call has nothing to build from.
 */
#include "host/navigation/nav_data.h"

#include "host/navigation/nav_build.h"
#include "host/object/describe.h"

#include <cmath>

namespace host
{

void NavData::Build()
{
    NavInput input;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const auto at = [&](size_t corner) { return vertices.at(static_cast<size_t>(triangles[corner])); };
        input.triangles.push_back({at(i), at(i + 1), at(i + 2)});
    }
    constexpr float MostCells = 8e6f;  // the mesh can number twice as many places, those on upper storeys included
    const Vector3 reach = ReachOf(input).extents * 2;
    // Large areas get coarser voxels instead of being refused: 2000 by 2000 units over 8 million
    // cells gives voxels of 0.71.
    input.voxelSize = std::max(input.voxelSize, std::sqrt(reach.x * reach.z / MostCells));
    mesh = BuildNavMesh(input);
    vertices.clear();
    triangles.clear();
}

void NavData::Describe(TypeBuilder<NavData>& t)
{
    t.Name("Host.NavData").Base<Named>();
    t.Saved<Access::None>("mesh", &NavData::mesh);
    t.Saved<Access::None>("vertices", &NavData::vertices);
    t.Saved<Access::None>("triangles", &NavData::triangles);
}

static const Registered<NavData> registered;

}
