#pragma once

#include "core/names.h"
#include "host/animation/rigs/rig_axis.h"
#include "host/animation/rigs/rig_camera.h"

namespace Draxen::Game
{

/// The aim stage of a rig camera that looks over the shoulder of its follow target at its look-at target.
class RigLookThrough : public RigStage
{
public:
    bool forceHorizon = false;  // the vertical axis is the pitch itself, not an offset
    bool clearOffsetOnEnable = false;
    float damping = 0;  // a rate per second; 0 for none
    float calculatedFov = 45;
    RigAxis heightAxis = Axis(0.1f, 10, true, 10, "");
    RigAxis compositionAxis = Axis(-1, 1, true, 10, "Scroll");
    RigAxis verticalAxis = Axis(-70, 70, false, 300, "Mouse Y", true);
    RigRecentering verticalRecentering;
    RigAxis horizontalAxis = Axis(-180, 180, false, 300, "Mouse X");
    RigRecentering horizontalRecentering;
    Ref<Transform> outpuTarget;  // is moved to the point that is looked at

    int Stage() const override { return Aim; }
    void MutateCameraState(RigCameraState& state, float deltaTime) override;
    Vector3 TargetPos(const RigCameraState& state, Vector3 targetPos, Vector3 fromPos) const;
    void SLookThrough(RigCameraState& state, Vector3 fromPos, Vector3 targetPos) const;
    void UpdateInputAxisProvider();
    void OnValidate();  // for editors, after a setting has changed

    static void Describe(TypeBuilder<RigLookThrough>& t);

protected:
    void OnEnable() override;

private:
    static RigAxis Axis(float minimum, float maximum, bool wraps, float maxSpeed, const char* input, bool inverts = false);
    void UpdateAxes(float deltaTime);

    RigCameraState lastState;  // a negative shot quality marks it as not set
};

}
