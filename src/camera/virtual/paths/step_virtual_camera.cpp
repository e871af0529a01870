#include "camera/virtual/paths/step_virtual_camera.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void StepVirtualCamera::UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float duration)
{
    _lastState = _state;
    _nextState.SetPose(position, rotation, fov);
    _duration = std::max(duration, 0.1f);
    _startTime = Time::time;
    arrived = !(duration > 0);
    if (arrived) _state = _nextState;
}

void StepVirtualCamera::ControlCamera(bool position, bool rotation, bool fov)
{
    _state.Control(position, rotation, fov);
    _nextState.Control(position, rotation, fov);
}

void StepVirtualCamera::ForceTick()
{
    if (arrived) return;
    const float elapsed = Time::time - _startTime;
    _state = CameraSolverUtility::Lerp(_lastState, _nextState, elapsed / _duration);
    arrived = elapsed > _duration;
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
