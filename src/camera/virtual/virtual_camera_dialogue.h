#pragma once

#include "camera/virtual/virtual_camera_base.h"

namespace Draxen::Game
{

/// The camera of a dialogue: a pose set by the scripts, with slow turns, moves and zooms on top. Each of these runs in game
/// time and keeps its end value until it is stopped.
class VirtualCameraDialogue : public VirtualCameraBase
{
public:
    void AdjustRot(float angle, float duration, bool yawOrPitch);  // about its own up axis, or its right axis
    void AdjustPos(Vector3 changePostion, float duration);
    void AdjustFov(float fov, float duration);  // a negative one stops
    void StopAdjustRot() { turn.duration = 0; }
    void StopAdjustPos() { move.duration = 0; }
    void StopAdjustFov() { zoom.duration = 0; }

    static void Describe(TypeBuilder<VirtualCameraDialogue>& t);

protected:
    void OnUpdate() override;

private:
    template <class T>
    struct Adjustment {
        T target{};
        double startTime = 0;
        float duration = 0;

        bool isOn() const { return duration > 0; }
        float Progress() const;
    };

    Adjustment<Quaternion> turn;
    Adjustment<Vector3> move;
    Adjustment<float> zoom;
};

}
