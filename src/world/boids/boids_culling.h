#pragma once

#include "core/names.h"
#include "host/jobs/jobs.h"
#include "host/maths/values.h"

#include <array>
#include <optional>

namespace Draxen::Boids
{

class BoidsSimulation;

/// What is drawn of a cell.
struct BoidsConst {
    static constexpr uint8_t LOD_LEVEL0 = 0, LOD_LEVEL1 = 1, LOD_LEVEL2 = 2, LOD_CULLED = 3;
};

/// A camera as the jobs of one frame see it.
struct BoidsCamera {
    bool active = false;
    Vector3 cameraPos;
    std::array<Vector4, 6> frustumPlanes;

    void SetCamera(const Camera* camera);  // null makes it inactive
};

/// Culls a flock cell by cell, and packs the boids that are left by level of detail. The results belong to the jobs until
/// their handle has been completed.
class BoidsCulling
{
public:
    struct Levels {
        float lod1Dist, lod2Dist, cullDistance;
    };
    struct Options {
        int count;
        float boidSize;  // half the edge of a boid's box
        BoidsCamera camera;
        std::optional<Levels> levels;  // without them all that is in view has level 0
        bool needBounds;
        std::optional<Ray> boundsRay;  // only the cells within `boundsRange` of its line count for the bounds
        float boundsRange;
    };

    std::vector<Matrix4> sortedMatrices;  // level 0, then 1, then 2
    std::vector<float> sortedSeeds;
    std::array<int, 3> lodCounts{};
    Bounds visibleBounds;

    JobHandle Schedule(const BoidsSimulation& boids, const Options& options);  // once the simulation has been completed

private:
    struct Cell {
        Vector3 low, high;  // of the boids' positions
        Bounds bounds;
        uint8_t drawFlag;
    };

    void MeasureCells(const BoidsSimulation& boids, int count);
    static void Cull(Cell& cell, const Options& options);
    void Pack(const BoidsSimulation& boids, int count);
    Bounds CalcBounds(const Options& options) const;

    std::vector<Cell> cells;
};

}
