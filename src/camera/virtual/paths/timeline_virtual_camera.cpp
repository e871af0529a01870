/*
 * Blends two stored poses by elapsed time over duration and writes the result into the components
 * that `pose` controls. The clock advances in `ForceTick` itself, so each call moves the camera
 * on. Only `SetAnimFromTo` restarts it; activating the camera does not.
 */
#include "camera/virtual/paths/timeline_virtual_camera.h"

#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void TimelineVirtualCamera::SetAnimFromTo(Vector3 fromPos, Quaternion fromRot, float formfov, Vector3 toPos, Quaternion toRot,
                                          float tofov, float duration)
{
    from.SetPose(fromPos, fromRot, formfov);
    to.SetPose(toPos, toRot, tofov);
    this->duration = std::max(0.1f, duration);
    currentTime = 0;
    arrived = false;
}

void TimelineVirtualCamera::Active()
{
    pose.weight = 1;
    pose.Control(true, true, false);
}

void TimelineVirtualCamera::ForceTick()
{
    if (arrived) return;
    currentTime += Time::deltaTime;
    const float progress = currentTime / duration;
    // With a duration of 2, a clock of 0.5 gives a progress of 0.25. A component without control
    // keeps its value, and takes up the blend at the current progress if it is switched on midway.
    if (pose.controlPosition()) pose.position = Vector3::Lerp(from.position, to.position, progress);
    if (pose.controlRotation()) pose.rotation = Quaternion::Lerp(from.rotation, to.rotation, progress);
    if (pose.controlFov()) pose.fov = Mathx::Lerp(from.fov, to.fov, progress);
    pose.weight = 1;
    // This comes after the blend, so the frame that reaches the end still updates the pose.
    arrived = currentTime >= duration;
}

void TimelineVirtualCamera::Describe(TypeBuilder<TimelineVirtualCamera>& t)
{
    t.Name("Draxen.Game.TimelineVirtualCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Method("Active", &TimelineVirtualCamera::Active);
    t.Method("ControlCamera", &TimelineVirtualCamera::ControlCamera);
    t.Method("SetAnimFromTo", &TimelineVirtualCamera::SetAnimFromTo);
}

static const Registered<TimelineVirtualCamera> registered;

}
