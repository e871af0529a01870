/*
 * Turns triangles into the bytes of a Detour navigation mesh by means of Recast. The area is first
 * divided into voxels, those that can be stood on are marked, and the holes and a margin of the
 * walker's radius are taken away. What remains becomes regions, contours, polygons and at last
 * packed bytes. Each stage reads what the one before it has made, so their order is fixed, and a
 * stage that fails ends the build with an empty string. Nothing is kept between builds.
 */
#include "host/navigation/nav_build.h"

#include "host/device/log.h"

#include <recastnavigation/DetourAlloc.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace host
{

namespace
{

// Recast's objects must go back through its own functions. With the function as part of the type,
// every early return frees them and the pointer carries no extra data.
template <class T, void (*Free)(T*)>
struct Freeing {
    void operator()(T* what) const { Free(what); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freeing<T, Free>>;

// Detour's query filters go by flags, and a polygon without any would never be passed.
constexpr unsigned short Walkable = 1;

std::string Pack(const rcPolyMesh& mesh, const rcPolyMeshDetail& detail, const rcConfig& config, const NavInput& input)
{
    for (int i = 0; i < mesh.npolys; ++i) {
        mesh.flags[i] = Walkable;
        mesh.areas[i] = 0;
    }
    dtNavMeshCreateParams params{};
    params.verts = mesh.verts;
    params.vertCount = mesh.nverts;
    params.polys = mesh.polys;
    params.polyAreas = mesh.areas;
    params.polyFlags = mesh.flags;
    params.polyCount = mesh.npolys;
    params.nvp = mesh.nvp;
    params.detailMeshes = detail.meshes;
    params.detailVerts = detail.verts;
    params.detailVertsCount = detail.nverts;
    params.detailTris = detail.tris;
    params.detailTriCount = detail.ntris;
    // These three are in world units, unlike their counterparts in the config, which count voxels.
    params.walkableHeight = input.height;
    params.walkableRadius = input.radius;
    params.walkableClimb = input.step;
    rcVcopy(params.bmin, mesh.bmin);
    rcVcopy(params.bmax, mesh.bmax);
    params.cs = config.cs;
    params.ch = config.ch;
    params.buildBvTree = true;

    unsigned char* bytes = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&params, &bytes, &size)) return {};
    // The bytes come from Detour's allocator, so they are copied and then given back with dtFree.
    const std::string packed(reinterpret_cast<const char*>(bytes), static_cast<size_t>(size));
    dtFree(bytes);
    return packed;
}

}

Bounds ReachOf(const NavInput& input)
{
    if (input.volume.extents != Vector3::Zero || input.triangles.empty()) return input.volume;
    // It starts at a corner of the first triangle, not at the origin, which need not be part of
    // the area.
    Bounds bounds{input.triangles[0].a, {}};
    for (const Triangle& t : input.triangles) {
        for (const Vector3& corner : {t.a, t.b, t.c}) bounds.Include(corner);
    }
    // A flat floor has no height of its own; the margin gives it some.
    bounds.Expand(input.voxelSize * 2);
    return bounds;
}

/// How much higher the next voxel of the steepest slope is, as a number of voxels.
static int RiseOf(const NavInput& input, const rcConfig& config)
{
    // With voxels 0.2 wide and 0.1 high, a slope of 30 degrees rises 1.15 voxels from one to the
    // next, which makes 2.
    return static_cast<int>(std::ceil(config.cs * std::tan(input.slope * Mathx::DegreesToRadians) / config.ch));
}

/// None for an area that is empty or too large.
static std::optional<rcConfig> Configure(const NavInput& input)
{
    const Bounds volume = ReachOf(input);
    const Vector3 min = volume.min(), max = volume.max();
    rcConfig config{};
    config.cs = std::max(input.voxelSize, 0.01f);
    // Fine enough for a quarter of a step, but never so fine that the area is taller than a span
    // can count: 1000 units over 8191 levels need at least 0.122.
    config.ch = std::max(std::min(config.cs * 0.5f, input.step / 4), (max.y - min.y) / RC_SPAN_MAX_HEIGHT);
    config.walkableHeight = static_cast<int>(std::ceil(input.height / config.ch));
    // The step is rounded down, so nobody climbs higher than allowed: 0.4 at 0.0833 gives 4. It is
    // never less than the rise of the steepest slope, or such slopes would fall apart into ledges.
    config.walkableClimb = std::max(static_cast<int>(std::floor(input.step / config.ch)), RiseOf(input, config));
    config.walkableRadius = static_cast<int>(std::ceil(input.radius / config.cs));
    config.maxEdgeLen = static_cast<int>(12 / config.cs);
    config.maxSimplificationError = 1.3f;
    // This is in cells: with voxels of a sixth of a unit, separate patches below about 1.8 square
    // units are dropped.
    config.minRegionArea = 64;
    config.mergeRegionArea = 400;
    config.maxVertsPerPoly = DT_VERTS_PER_POLYGON;
    config.detailSampleDist = config.cs * 6;
    config.detailSampleMaxError = config.cs * 0.5f;
    rcVcopy(config.bmin, &min.x);
    rcVcopy(config.bmax, &max.x);
    constexpr float MostCells = 1.6e7f;  // they are numbered by 24 bits
    const float columns = (max.x - min.x) / config.cs + 0.5f, rows = (max.z - min.z) / config.cs + 0.5f;
    // The test is negated so that sizes that aren't numbers fail too. It is made on floats, before
    // the grid size is turned into integers that could overflow.
    if (!(columns >= 1 && rows >= 1 && columns * rows < MostCells)) {
        Log::Write(LogType::Error, "A navigation mesh can't be built: the area is empty or too large for its voxel size");
        return {};
    }
    rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);
    return config;
}

/// Fills the voxels that the triangles touch, and marks those that one can stand on.
static bool Rasterize(const NavInput& input, const rcConfig& config, rcContext& context, rcHeightfield& solid)
{
    if (!rcCreateHeightfield(&context, solid, config.width, config.height, config.bmin, config.bmax, config.cs, config.ch))
        return false;
    const float flattest = std::cos(input.slope * Mathx::DegreesToRadians);
    for (const Triangle& t : input.triangles) {
        // Undersides have a normal that points down and so are never walkable. At 45 degrees the
        // limit is 0.707.
        const unsigned char area = t.Normal().Normalized().y > flattest ? RC_WALKABLE_AREA : RC_NULL_AREA;
        rcRasterizeTriangle(&context, &t.a.x, &t.b.x, &t.c.x, area, solid, config.walkableClimb);
    }
    // Low things such as kerbs become walkable here when they can be stepped onto from walkable
    // ground; the filters after it may still take voxels away.
    rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, solid);
    // It compares the voxels on both sides of one. On stairs these lie two steps apart: 1 more leaves room for steps of 20 cm.
    rcFilterLedgeSpans(&context, config.walkableHeight, std::max(config.walkableClimb + 1, 2 * RiseOf(input, config)), solid);
    rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, solid);
    return true;
}

std::string BuildNavMesh(const NavInput& input)
{
    if (input.triangles.empty()) return {};
    const std::optional<rcConfig> wanted = Configure(input);
    if (!wanted) return {};
    const rcConfig& config = *wanted;

    rcContext context(false);
    const Owned<rcHeightfield, rcFreeHeightField> solid(rcAllocHeightfield());
    if (!Rasterize(input, config, context, *solid)) return {};

    const Owned<rcCompactHeightfield, rcFreeCompactHeightfield> field(rcAllocCompactHeightfield());
    const Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
    const Owned<rcPolyMesh, rcFreePolyMesh> mesh(rcAllocPolyMesh());
    const Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> detail(rcAllocPolyMeshDetail());
    if (!rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *solid, *field)) return {};
    for (const auto* holes : {&input.holes, &input.carved}) {
        for (const NavHole& hole : *holes) {
            // With a bottom at 1.5, a height of 2 and voxels 0.1 high, marking starts at -0.4: a
            // floor at 0 is taken, one at -0.5 keeps enough headroom.
            const float bottom = hole.bottom - input.height + config.ch;  // nobody fits below it
            rcMarkConvexPolyArea(&context, &hole.outline[0].x, static_cast<int>(hole.outline.size()), bottom, hole.top,
                                 RC_NULL_AREA, *field);
        }
    }
    // Eroding comes after the holes are marked, so walkers keep their radius away from these as
    // well as from walls. No polygons at all counts as a failure, as there is nothing to pack.
    const bool built =
        rcErodeWalkableArea(&context, config.walkableRadius, *field) && rcBuildDistanceField(&context, *field) &&
        rcBuildRegions(&context, *field, 0, config.minRegionArea, config.mergeRegionArea) &&
        rcBuildContours(&context, *field, config.maxSimplificationError, config.maxEdgeLen, *contours) &&
        rcBuildPolyMesh(&context, *contours, config.maxVertsPerPoly, *mesh) && mesh->npolys > 0 &&
        rcBuildPolyMeshDetail(&context, *mesh, *field, config.detailSampleDist, config.detailSampleMaxError, *detail);
    return built ? Pack(*mesh, *detail, config, input) : std::string();
}

}
