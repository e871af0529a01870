/*
 * Holds the first phase of a flock's frame: it finds the flock's place, lets the distance to the
 * camera decide how many boids are simulated, spawns those that are new and schedules the
 * movement. The order matters, as the count depends on the position, and the frame's description
 * on both. Arrays are only replaced here after the jobs of the last frame are complete.
 */
#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "world/boids/boids_group.h"
#include "world/boids/boids_manager.h"
#include "world/boids/boids_trace.h"

#include <algorithm>

namespace Draxen::Boids
{

static constexpr float FullCountWithin = 2000;  // square metres
// Its square, 2500, must stay above `FullCountWithin`, or the divisor in the fall-off would become
// zero or negative.
static constexpr float LeastFallOff = 50;       // metres

bool BoidsGroup::SetupUpdateJobs()
{
    CompleteJobs();
    currentLodOn = BoidsManager::enableLOD && lodOn;
    boidsPosition = CalcBoidsPosition();
    currentCount = boidsCount = CalcBoidsCount();
    currentCellOffset += 1;
    // Hands over the obstacles gathered since the last update and keeps the memory of both lists.
    // It comes before the early returns, or the list of a flock without boids would grow with
    // every frame.
    std::swap(simulation.obstacles, obstacles);
    obstacles.clear();
    if (boidsCount == 0) {
        // With nobody counted as spawned, a flock that comes back is spawned anew.
        validCount = lod0DrawCount = lod1DrawCount = lod2DrawCount = 0;
        return false;
    }

    const BoidsFrame frame = DescribeFrame();
    // Passes on how many were spawned before: going from 100 to 130 leaves 30 to add. After a fall
    // to 80 only 80 count as spawned, so later ones are new again.
    simulation.Spawn(frame, std::exchange(validCount, boidsCount));
    if (!mesh || !material) {
        boidsCount = 0;
        return false;
    }
    currentBoidSize = CalcBoidSize();
    updateJobHandle = simulation.Schedule(frame);
    return true;
}

Vector3 BoidsGroup::CalcBoidsPosition()
{
    return trace_ ? trace_->EvaluatePosition() : transform().position();
}

int BoidsGroup::CalcBoidsCount()
{
    if (!active) return 0;
    PrepareTraceData();
    const bool isTrace = shape == BoidsShape::Trace;
    if (isTrace && !(traceValid && trace_->HasLength())) return 0;

    const int full = std::clamp(count, 0, MaxCount);
    // Room is made for the full count, not the share for this distance, so coming closer needs no
    // new arrays. New arrays mean that all boids must be spawned again.
    if (simulation.capacity() < full) {
        simulation.Allocate(full);
        ResetTargets();
    }
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera) return full;

    const Vector3 eye = camera->transform().position();
    const float squaredDistance = (eye - (isTrace ? traceBounds.ClosestPoint(eye) : boidsPosition)).SquaredLength();
    const float reach = std::max(cullDistance, LeastFallOff);
    // Falls with the squared distance. For a reach of 200 and a camera 100 away it is 1 - (10000 -
    // 2000) / (40000 - 2000), about 0.79, so 790 of 1000 boids remain.
    const float share = 1 - Mathx::Clamp01((squaredDistance - FullCountWithin) / (reach * reach - FullCountWithin));
    return Mathx::CeilToInt(share * static_cast<float>(full));
}

// Relies on `CalcBoidsCount` having given more than 0, which for the trace shape proves that there
// is a path to describe.
BoidsFrame BoidsGroup::DescribeFrame()
{
    return {.count = boidsCount,
            .settings = settings,
            .speedFactor = speedFactor,
            .deltaTime = Time::deltaTime,
            .flat = flatGroup,
            .landspace = landspace || !BoidsManager::enableInteractive,
            .center = boidsPosition,
            .rotation = transform().rotation(),
            .trace = shape == BoidsShape::Trace ? std::optional(DescribeTrace()) : std::nullopt,
            .cellOffset = currentCellOffset};
}

TraceStretch BoidsGroup::DescribeTrace()
{
    BoidsTrace& path = *trace_;
    const float length = path.pathLength();
    float offset = path.current().offset - path.pathStart;
    // The moving point may lie past the path's end, before the start of the played part: at 10 on
    // a path of 100 that starts at 80, -70 becomes 30.
    if (offset < 0) offset += path.totalLength;
    // Points and lengths are views of this flock's copies, which mustn't change until the jobs are
    // complete.
    return {.points = tracePoints,
            .lengths = traceLengths,
            .totalLength = path.totalLength,
            .rangeStart = path.pathStart,
            .rangeLength = length,
            .tracePos = Mathx::Repeat(offset, length),
            .targetLength = std::min(targetLength, length)};
}

}
