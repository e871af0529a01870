#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Moves from one given pose to another in game time, in the components that it drives.
class TimelineVirtualCamera : public SolverCamera
{
public:
    /// It lasts at least 0.1 s, also with a duration of 0.
    void SetAnimFromTo(Vector3 fromPos, Quaternion fromRot, float formfov, Vector3 toPos, Quaternion toRot, float tofov,
                       float duration);
    void ControlCamera(bool position, bool rotation, bool fov) { pose.Control(position, rotation, fov); }

    void Active() override;  // leaves the field of view alone until `ControlCamera`
    void ForceTick() override;

    static void Describe(TypeBuilder<TimelineVirtualCamera>& t);

private:
    CameraState from = CameraState::Default, to = CameraState::Default;
    float duration = 0.1f, currentTime = 0;
    bool arrived = false;
};

}
