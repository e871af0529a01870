/*
 * Moves a flock by a chain of jobs: first the positions, then side by side the matrices and the
 * grid cells, and last the headings for the next frame. A boid doesn't look at others one by one
 * but at the sums of its cell, which keeps the work nearly proportional to the number of boids.
 * Allocate has to make room before Spawn or Schedule touches the arrays, and Spawn has to fill a
 * boid before it is first moved.
 */
#include "world/boids/boids_simulation.h"

#include <algorithm>

namespace Draxen::Boids
{

namespace
{

constexpr int Batch = 64;
constexpr float VarietyFactor = 1.3131f;
constexpr float LostDistance = 200;  // a boid so far from its place on the path jumps there
constexpr float CatchUp = 0.4f;      // of the speed range, for a boid that swims away from its place
constexpr float MaxTurn = 0.49f;     // a half would let opposite directions cancel
constexpr int NoCell = -1;

float Between(Vector2 range, float share)
{
    // Unclamped on purpose: MoveOnTrace passes shares above 1. With a range of 10 to 20, a share
    // of 1.2 gives 22.
    return Mathx::LerpUnclamped(range.x, range.y, share);
}

uint32_t GridIndex(float cells)
{
    // Written as a negation so that NaN lands here, too. Converting it or a huge value to int
    // would be undefined.
    if (!(std::abs(cells) < 1e9f)) return 0;
    const int whole = static_cast<int>(cells);
    // Rounds down, where the cast alone rounds towards zero: -0.5 becomes -1 and -2 stays -2.
    // Otherwise the cells on both sides of zero would merge into one of double width.
    return static_cast<uint32_t>(whole - (cells < static_cast<float>(whole)));
}

uint32_t CellKey(Vector3 position, float offset, float cellSize)
{
    const Vector3 cells = (position + Vector3{offset, offset, offset}) / cellSize;
    // Unsigned arithmetic wraps, so far-apart cells may share a key and then act as one. Cell (1,
    // 2, 3) gets (1 * 13131 + 2) * 13131 + 3 = 172449426.
    return (GridIndex(cells.x) * 13131 + GridIndex(cells.y)) * 13131 + GridIndex(cells.z);
}

/// The heading has length 1 or 0.
Matrix4 LookingAlong(Vector3 position, Vector3 heading, float scale)
{
    const float level = heading.XZ().Length();
    // A vertical or zero heading has no level part to divide by, so the quaternion takes over.
    if (level < 1e-3f) return Matrix4::Placement(position, Quaternion::LookRotation(heading), Vector3::One * scale);
    // Builds the axes directly, without a quaternion. Heading (0, 0, 1) at scale 2 gives x = (2,
    // 0, 0), y = (0, 2, 0) and z = (0, 0, 2).
    const Vector3 x = Vector3{heading.z, 0, -heading.x} * (scale / level), y = Vector3::Cross(heading, x), z = heading * scale;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

}

// Must not run while jobs do, as resizing can move the arrays. The reserves cover the worst case
// of one cell for each boid, so FindCells needn't allocate: 100 boids reserve 256 places in the
// table.
void BoidsSimulation::Allocate(int count)
{
    const size_t size = static_cast<size_t>(count);
    pos.resize(size);
    heading.resize(size);
    targets.resize(size);
    randoms.resize(size);
    matrices.resize(size);
    cellIds.resize(size);
    cells.reserve(size);
    cellTable.reserve(std::bit_ceil(2 * size));
}

void BoidsSimulation::Spawn(const BoidsFrame& frame, int first)
{
    const auto spawn = [this, frame, first](int number) {
        const size_t i = static_cast<size_t>(first + number);
        const float radius = frame.settings.targetSize;
        // Seeded by the boid's index, so the result doesn't depend on which thread spawns it.
        BoidRandom random(first + number);
        if (!frame.trace) pos[i] = frame.center + random.InsideUnit(frame.flat) * radius;
        const Vector3 spread = random.InsideUnit(frame.flat);
        randoms[i] = {spread.x, spread.y, spread.z, random.NextFloat()};
        if (frame.trace) {
            const TraceStretch::Place place = frame.trace->Behind(randoms[i].w);
            // Starting on its target, the boid has no distance to make up in the first
            // MoveOnTrace.
            pos[i] = targets[i] = place.position() + spread * radius;
            heading[i] = place.tangent().Normalized();
        } else {
            heading[i] = random.UnitVector(frame.flat);
        }
    };
    if (first < frame.count) Jobs::Schedule(frame.count - first, Batch, spawn).Complete();
}

JobHandle BoidsSimulation::Schedule(const BoidsFrame& frame)
{
    const JobHandle moved = frame.trace ? MoveOnTrace(frame) : Move(frame);
    const auto calcMatrix = [this, size = frame.settings.size](int boid) {
        const size_t i = static_cast<size_t>(boid);
        // Normalised here because a boid that has just jumped in MoveOnTrace carries the raw
        // tangent.
        matrices[i] = LookingAlong(pos[i], heading[i].Normalized(), Between(size, Variety(boid, VarietyFactor)));
    };
    // Both only read positions and headings and write different arrays, so they may overlap.
    // Steering overwrites the headings and has to wait for both.
    const JobHandle ready = Jobs::Combine(
        {Jobs::Schedule(frame.count, Batch, calcMatrix, moved), Jobs::ScheduleOnce([this, frame] { FindCells(frame); }, moved)});

    // The flags become template arguments, so the loop over the boids doesn't test them.
    if (frame.flat) return frame.landspace ? Steer<true, false>(frame, ready) : Steer<true, true>(frame, ready);
    return frame.landspace ? Steer<false, false>(frame, ready) : Steer<false, true>(frame, ready);
}

JobHandle BoidsSimulation::Move(const BoidsFrame& frame)
{
    return Jobs::Schedule(frame.count, Batch, [this, frame](int boid) {
        const size_t i = static_cast<size_t>(boid);
        // Goes along the heading that the last frame's steering left. At speeds of 10 to 20, a
        // share of 0.5 and 0.02 seconds make 0.3 metres.
        pos[i] +=
            heading[i] * (Between(frame.settings.speed * frame.speedFactor, Variety(boid, VarietyFactor)) * frame.deltaTime);
        Vector3 offset = frame.rotation * (randoms[i].XYZ() * frame.settings.targetSize);
        if (frame.flat) offset.y = 0;
        targets[i] = frame.center + offset;
    });
}

JobHandle BoidsSimulation::MoveOnTrace(const BoidsFrame& frame)
{
    const Vector3 startHeading = frame.trace->At(frame.trace->rangeStart).tangent();  // the steering normalises it
    return Jobs::Schedule(frame.count, Batch, [this, frame, startHeading](int boid) {
        const size_t i = static_cast<size_t>(boid);
        // Measured against the target of the last frame; the new one is set at the end.
        const Vector3 away = pos[i] - targets[i];
        if (const float distance = away.Length(); distance > LostDistance) {
            pos[i] = targets[i];
            heading[i] = startHeading;
        } else if (distance > 0.01f) {
            // The dot product is 1 for a boid heading straight away from its target and counts as
            // 0 for one heading towards it. A share of 0.5 rises to 0.9 at most, which is 19
            // instead of 15 in a range of 10 to 20.
            const float share =
                Variety(boid, VarietyFactor) + CatchUp * std::max(Vector3::Dot(away / distance, heading[i]), 0.0f);
            pos[i] += heading[i] * (Between(frame.settings.speed * frame.speedFactor, share) * frame.deltaTime);
        }
        targets[i] = frame.trace->Behind(randoms[i].w).position() + randoms[i].XYZ() * frame.settings.targetSize;
    });
}

/// One pass in the boids' order, so the sums don't depend on the number of threads. Equal keys make one cell.
void BoidsSimulation::FindCells(const BoidsFrame& frame)
{
    const size_t count = static_cast<size_t>(frame.count);
    // A power of two lets the mask replace a modulo. With at least twice as many places as boids,
    // a free one always ends the probing.
    cellTable.assign(std::bit_ceil(2 * count), NoCell);
    cells.clear();
    const size_t mask = cellTable.size() - 1;

    for (size_t i = 0; i < count; ++i) {
        const uint32_t key = CellKey(pos[i], frame.cellOffset, frame.settings.cellSize);
        // The multiplication scatters keys that follow each other, as those of cells adjacent in z
        // do; they would otherwise fill runs of places and lengthen the search.
        size_t place = key * uint64_t{0x9E3779B97F4A7C15} >> 32 & mask;
        while (cellTable[place] != NoCell && cells[static_cast<size_t>(cellTable[place])].key != key) place = (place + 1) & mask;
        if (cellTable[place] == NoCell) {
            cellTable[place] = static_cast<int>(cells.size());
            // The cell's first boid tests the obstacles for all of them, so the cost grows with
            // the cells and not with the boids.
            cells.push_back({.key = key, .count = 0, .dodge = frame.landspace ? Vector3::Zero : DodgeAt(pos[i])});
        }
        cellIds[i] = cellTable[place];
        Cell& cell = cells[static_cast<size_t>(cellIds[i])];
        ++cell.count;
        cell.alignment += heading[i];
        cell.separation += pos[i];
    }
}

Vector3 BoidsSimulation::DodgeAt(Vector3 position) const
{
    Vector3 push;
    for (const Vector4& obstacle : obstacles) {
        const Vector3 outwards = position - obstacle.XYZ();
        // Squaring drops the sign of the radius. With -20, a boid 25 metres out gets 625 - 400 =
        // 225 and is pushed back in.
        const float beyond = outwards.SquaredLength() - obstacle.w * obstacle.w;
        if (obstacle.w >= 0 && beyond < 0) push += outwards.Normalized();
        if (obstacle.w < 0 && beyond > 0) push -= outwards.Normalized();
    }
    // Pushes that nearly cancel count as none, and the boid steers as if no obstacle were there.
    return push.SquaredLength() > 0.01f ? push.Normalized() : Vector3::Zero;
}

template <bool flat, bool interacting>
JobHandle BoidsSimulation::Steer(const BoidsFrame& frame, JobHandle after)
{
    const BoidsSettings settings = frame.settings;
    // At 0.49 a boid facing away from its goal keeps 1 - 2 * 0.49 = 0.02 of its heading, enough to
    // normalise.
    const float turn = std::min(frame.deltaTime * settings.turnSpeed, MaxTurn);
    const auto steer = [=, this](int boid) {
        const size_t i = static_cast<size_t>(boid);
        const auto levelled = [](Vector3 v) { return flat ? Vector3{v.x, 0, v.z} : v; };
        const Vector3 toTarget = targets[i] - pos[i];
        Vector3 goal = toTarget.Normalized();
        if constexpr (interacting) {
            const Cell& cell = cells[static_cast<size_t>(cellIds[i])];
            const float count = static_cast<float>(cell.count);
            // The sum less count times its own heading points from the boid's heading to the
            // cell's mean; separation likewise points away from the mean position. For boids at x
            // = 0 and 4, the first gets 0 * 2 - 4 = -4. A boid alone gets zero from both. Other
            // boids' headings are read only through the sums, as their jobs may be changing them
            // now.
            const Vector3 alignment = levelled((cell.alignment - heading[i] * count).Normalized());
            const Vector3 separation = levelled((pos[i] * count - cell.separation).Normalized());
            goal = goal * settings.targetWeight + alignment * settings.alignmentWeight + separation * settings.separationWeight;
            // An obstacle overrides the target and the neighbours altogether.
            goal = cell.dodge == Vector3::Zero ? goal.Normalized() : levelled(cell.dodge);
        }
        Vector3 next = heading[i] + (goal - heading[i]) * turn;
        if constexpr (flat) {  // halves the climb of a boid that is level with its target
            const float offLevel = std::abs(toTarget.y) / (settings.speed.y / 30);
            // With a top speed of 20 the limit is 0.67 metres: 0.33 off divides the climb by 1.5,
            // and 0.67 or more leaves it. The comparison also turns the NaN of 0 / 0, at a top
            // speed of 0, into 1.
            next.y /= 2 - (offLevel < 1 ? offLevel : 1);
        }
        heading[i] = next.Normalized();
    };
    return Jobs::Schedule(frame.count, Batch, steer, after);
}

}
