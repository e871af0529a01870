/*
 * Turns a simulated flock into draw lists by jobs. A box is measured around the boids of each
 * cell, the cells are then tested in parallel against view and distance, and after that the
 * matrices and seeds are packed by level while the visible bounds are merged. The stages hand
 * their results on through `cells`, so each waits for the one before. Packing and bounds only read
 * `cells` and write different members, which lets them run side by side.
 */
#include "world/boids/boids_culling.h"

#include "core/engine/frustum_planes.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"
#include "world/boids/boids_simulation.h"

namespace Draxen::Boids
{

static constexpr float SeedFactor = 0.131f;

void BoidsCamera::SetCamera(const Camera* camera)
{
    active = camera != nullptr;
    if (!active) return;
    cameraPos = camera->transform().position();
    FrustumPlanes::FromCamera(*camera, frustumPlanes);
}

JobHandle BoidsCulling::Schedule(const BoidsSimulation& boids, const Options& options)
{
    sortedMatrices.resize(boids.matrices.size());
    sortedSeeds.resize(boids.matrices.size());
    cells.reserve(boids.cells.capacity());
    // An inside-out box lets the first boid set both corners: for x = 3, min(inf, 3) and max(-inf,
    // 3) both give 3.
    cells.assign(boids.cells.size(), {.low = Vector3::One * Mathx::Infinity, .high = Vector3::One * -Mathx::Infinity});

    const JobHandle measured = Jobs::ScheduleOnce([this, &boids, count = options.count] { MeasureCells(boids, count); });
    // `options` is copied because the jobs can outlive this call, whereas `this` and `boids` are
    // only referred to and must stay in place until the handle is completed.
    const auto cull = [this, options](int cell) { Cull(cells[static_cast<size_t>(cell)], options); };
    const JobHandle culled = Jobs::Schedule(static_cast<int>(cells.size()), 64, cull, measured);
    return Jobs::Combine({Jobs::ScheduleOnce([this, &boids, count = options.count] { Pack(boids, count); }, culled),
                          Jobs::ScheduleOnce([this, options] { visibleBounds = CalcBounds(options); }, culled)});
}

void BoidsCulling::MeasureCells(const BoidsSimulation& boids, int count)
{
    for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
        Cell& cell = cells[static_cast<size_t>(boids.cellIds[i])];
        const Vector3 p = boids.pos[i], low = cell.low, high = cell.high;
        cell.low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        cell.high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
}

void BoidsCulling::Cull(Cell& cell, const Options& options)
{
    cell.bounds = Bounds::MinMax(cell.low, cell.high);
    // The corners hold only positions. Without the growth a cell just outside the view would
    // vanish while bodies of its boids still reach into it.
    cell.bounds.Expand(2 * options.boidSize);
    const bool isInView = FrustumPlanes::SimpleIntersect(options.camera.frustumPlanes, cell.bounds.center, cell.bounds.extents);
    cell.drawFlag = isInView ? BoidsConst::LOD_LEVEL0 : BoidsConst::LOD_CULLED;
    if (!isInView || !options.levels) return;

    const float distance = (cell.bounds.center - options.camera.cameraPos).Length();
    // Tested from the farthest limit inwards, so the cull distance wins even if it is set below
    // the others. With limits of 20, 50 and 200, a cell at 60 gets level 2 and one at exactly 20
    // keeps level 0.
    if (distance > options.levels->cullDistance)
        cell.drawFlag = BoidsConst::LOD_CULLED;
    else if (distance > options.levels->lod2Dist)
        cell.drawFlag = BoidsConst::LOD_LEVEL2;
    else if (distance > options.levels->lod1Dist)
        cell.drawFlag = BoidsConst::LOD_LEVEL1;
}

void BoidsCulling::Pack(const BoidsSimulation& boids, int count)
{
    lodCounts = {};
    // The sizes come from the cells' own counts, which must agree with `cellIds`, or the ranges
    // filled below would overlap.
    for (size_t c = 0; c < cells.size(); ++c) {
        if (cells[c].drawFlag != BoidsConst::LOD_CULLED) lodCounts[cells[c].drawFlag] += boids.cells[c].count;
    }
    // Each level starts where the finer one ends: counts of 5, 3 and 2 give the first slots 0, 5
    // and 8.
    std::array next{0, lodCounts[0], lodCounts[0] + lodCounts[1]};
    for (size_t i = 0; i < static_cast<size_t>(count); ++i) {
        const uint8_t level = cells[static_cast<size_t>(boids.cellIds[i])].drawFlag;
        if (level == BoidsConst::LOD_CULLED) continue;
        const size_t slot = static_cast<size_t>(next[level]++);
        sortedMatrices[slot] = boids.matrices[i];
        // The seed comes from the boid's index and not from its slot, so it stays the same when
        // the packing moves the boid. Index 10 gives 1.31 and so 0.31.
        sortedSeeds[slot] = Variety(static_cast<int>(i), SeedFactor);
    }
}

Bounds BoidsCulling::CalcBounds(const Options& options) const
{
    if (!options.needBounds) return {};
    std::optional<Bounds> all;
    for (const Cell& cell : cells) {
        if (cell.drawFlag == BoidsConst::LOD_CULLED) continue;
        // For a direction of length 1 the cross product's length is the distance from the ray's
        // line: direction (0, 0, 1) and an offset of (3, 4, 10) give 5.
        if (const auto& ray = options.boundsRay;
            ray && Vector3::Cross(ray->direction, cell.bounds.center - ray->origin).Length() >= options.boundsRange)
            continue;
        if (all)
            all->Merge(cell.bounds);
        else
            all = cell.bounds;
    }
    return all.value_or(Bounds());
}

}
