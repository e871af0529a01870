#pragma once

#include "host/jobs/jobs.h"
#include "world/boids/boids_job_utils.h"
#include "world/boids/boids_settings.h"

#include <optional>

namespace Draxen::Boids
{

/// What the jobs of one frame know of their flock.
struct BoidsFrame {
    int count = 0;
    BoidsSettings settings;
    float speedFactor = 1, deltaTime = 0;
    bool flat = false;
    bool landspace = false;  // the boids ignore each other and all obstacles
    Vector3 center;
    Quaternion rotation;
    std::optional<TraceStretch> trace;  // in place of those two
    float cellOffset = 0;               // slides the grid, so that no pair of boids stays apart
};

/// The boids of a flock, and the jobs that move them. The arrays belong to the jobs until their handle has been completed.
class BoidsSimulation
{
public:
    /// The boids in one cell of the grid. It stands for each one's neighbours.
    struct Cell {
        uint32_t key;
        int count;
        Vector3 alignment, separation;  // sums of headings and of positions
        Vector3 dodge;                  // out of the obstacles; zero without any
    };

    // By boid.
    std::vector<Vector3> pos, heading, targets;
    std::vector<Vector4> randoms;  // where its target lies in the swarm, and in w how far behind on a path
    std::vector<Matrix4> matrices;
    std::vector<int> cellIds;

    std::vector<Cell> cells;
    std::vector<Vector4> obstacles;  // centre and radius; a negative one keeps the boids inside

    int capacity() const { return static_cast<int>(pos.size()); }
    void Allocate(int count);

    void Spawn(const BoidsFrame& frame, int first);  // from there to the frame's count, within the call
    JobHandle Schedule(const BoidsFrame& frame);

private:
    JobHandle Move(const BoidsFrame& frame);
    JobHandle MoveOnTrace(const BoidsFrame& frame);
    void FindCells(const BoidsFrame& frame);
    Vector3 DodgeAt(Vector3 position) const;
    template <bool flat, bool interacting>
    JobHandle Steer(const BoidsFrame& frame, JobHandle after);

    std::vector<int> cellTable;  // open hashing of keys to cell ids
};

}
