#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Moves from wherever it is to each pose that it is given, in game time.
class StepVirtualCamera : public SolverCamera
{
public:
    /// A duration of 0 sets the pose at once; any other lasts at least 0.1 s.
    void UpdateCameraState(Vector3 position, Quaternion rotation, float fov, float duration);
    void ControlCamera(bool position, bool rotation, bool fov);

    void Active() override { pose.weight = nextState.weight = 1; }
    void ForceTick() override;

    static void Describe(TypeBuilder<StepVirtualCamera>& t);

private:
    CameraState lastState = CameraState::Default, nextState = CameraState::Default;
    double startTime = 0;
    float duration = 0.1f;
    bool arrived = false;
};

}
