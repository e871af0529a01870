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
    _state.weight = 1;
    _state.Control(true, true, false);
}

void TimelineVirtualCamera::ForceTick()
{
    if (arrived) return;
    currentTime += Time::deltaTime;
    const float progress = currentTime / duration;
    if (_state.controlPosition()) _state.position = Vector3::Lerp(from.position, to.position, progress);
    if (_state.controlRotation()) _state.rotation = Quaternion::Lerp(from.rotation, to.rotation, progress);
    if (_state.controlFov()) _state.fov = Mathx::Lerp(from.fov, to.fov, progress);
    _state.weight = 1;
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
