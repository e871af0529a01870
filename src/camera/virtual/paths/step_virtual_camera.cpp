/*
 * Blends from the pose at the moment of the call to the requested one, by the share of the
 * duration that has passed. A new request may interrupt a running one.
 */
#include "camera/virtual/paths/step_virtual_camera.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void StepVirtualCamera::UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float duration)
{
    lastState = pose;
    nextState.SetPose(position, rotation, fov);
    this->duration = std::max(duration, 0.1f);
    startTime = Time::time;
    // This tests the argument, as the member has already been raised to 0.1.
    arrived = !(duration > 0);
    if (arrived) pose = nextState;
}

void StepVirtualCamera::ControlCamera(bool position, bool rotation, bool fov)
{
    pose.Control(position, rotation, fov);
    // The target needs the same flags, because its state is blended or copied into `pose` as a
    // whole.
    nextState.Control(position, rotation, fov);
}

void StepVirtualCamera::ForceTick()
{
    if (arrived) return;
    const float elapsed = Time::time - startTime;
    pose = CameraSolverUtility::Lerp(lastState, nextState, elapsed / duration);
    arrived = elapsed > duration;
}

void StepVirtualCamera::Describe(TypeBuilder<StepVirtualCamera>& t)
{
    t.Name("Draxen.Game.StepVirtualCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Method("ControlCamera", &StepVirtualCamera::ControlCamera);
    t.Method("UpdateCameraState", &StepVirtualCamera::UpdateCameraState);
}

static const Registered<StepVirtualCamera> registered;

}
