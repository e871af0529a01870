/*
 * Computes a camera pose from the follow and look-at points. Input first moves the axes; two of
 * them then turn the look-at point around the follow point, and the other two go to the solver as
 * height and composition. The solver supplies the position, and the orientation is taken from
 * there to the turned point. With damping, the result is also drawn towards the pose of the
 * previous call, which is kept in lastState.
 */
#include "camera/virtual/rigs/rig_look_through.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

RigAxis RigLookThrough::Axis(float minimum, float maximum, bool wraps, float maxSpeed, const char* input, bool inverts)
{
    return {.minimum = minimum,
            .maximum = maximum,
            .wraps = wraps,
            .inverts = inverts,
            .maxSpeed = maxSpeed,
            .accelerationTime = 0.1f,
            .decelerationTime = 0.1f,
            .input = input};
}

void RigLookThrough::OnEnable()
{
    UpdateInputAxisProvider();
    // Forgetting the old pose makes damping start at the next one, rather than glide over from
    // where the stage was last enabled.
    lastState = {};
    if (clearOffsetOnEnable) horizontalAxis.value = verticalAxis.value = 0;
}

void RigLookThrough::UpdateInputAxisProvider()
{
    const Ref<RigAxisProvider> provider = camera() ? camera()->axisProvider() : nullptr;
    int index = 0;
    // The order is a contract with the provider: height is 0, composition 1, horizontal 2 and
    // vertical 3.
    for (RigAxis* axis : {&heightAxis, &compositionAxis, &horizontalAxis, &verticalAxis}) {
        axis->provider = provider;
        axis->providerAxis = index++;
    }
}

void RigLookThrough::OnValidate()
{
    for (RigAxis* axis : {&heightAxis, &compositionAxis, &horizontalAxis, &verticalAxis}) axis->Validate();
    horizontalRecentering.Validate();
    verticalRecentering.Validate();
}

void RigLookThrough::MutateCameraState(RigCameraState& state, float deltaTime)
{
    const RigCamera* const rig = camera();
    // Without both targets the state passes through unchanged.
    if (!IsValid() || !rig || !rig->follow || !rig->lookAt) return;
    // A rig that isn't live, or a negative time step, leaves the axes where they are, so hidden
    // rigs don't use up input.
    if (deltaTime >= 0 && rig->IsLive()) UpdateAxes(deltaTime);

    const Vector3 from = rig->follow->position();
    const Vector3 target = TargetPos(state, rig->lookAt->position(), from);
    if (outpuTarget) outpuTarget->SetPosition(target);
    SLookThrough(state, from, target);
    if (damping <= 0) return;
    // Starting from the new state makes the Lerp below return it as it is, so the camera cuts
    // instead of gliding.
    if (lastState.shotQuality < 0 || deltaTime < 0) lastState = state;
    // With damping 5 and a frame of 0.02 s, each call covers a tenth of the remaining way.
    lastState = state = RigCameraState::Lerp(lastState, state, damping * Time::deltaTime);
    // Marks lastState as set whatever quality came in; the caller's state was assigned before and
    // keeps its own.
    lastState.shotQuality = 0;
}

void RigLookThrough::UpdateAxes(float deltaTime)
{
    heightAxis.Update(deltaTime);
    compositionAxis.Update(deltaTime);
    // Cancelling comes before Run, so that recentering doesn't pull against an axis that has just
    // been moved.
    if (horizontalAxis.Update(deltaTime)) horizontalRecentering.Cancel();
    if (verticalAxis.Update(deltaTime)) verticalRecentering.Cancel();
    horizontalRecentering.Run(horizontalAxis, deltaTime, 0);
    verticalRecentering.Run(verticalAxis, deltaTime, 0);
}

// Turns the target around fromPos and keeps its distance: one 10 units away, turned by 90 degrees,
// ends 10 units to the side. For a target 20 degrees down and a vertical axis of 5, the pitch is
// 25, or just 5 with forceHorizon.
Vector3 RigLookThrough::TargetPos(const RigCameraState& state, Vector3 targetPos, Vector3 fromPos) const
{
    const Vector3 euler = Quaternion::LookRotation(targetPos - fromPos, state.referenceUp).EulerAngles();
    const float pitch = (forceHorizon ? 0 : euler.x) + verticalAxis.value;
    const Quaternion turned = Quaternion::Euler(pitch, euler.y + horizontalAxis.value, euler.z);
    return fromPos + turned * Vector3::Forward * Vector3::Distance(targetPos, fromPos);
}

void RigLookThrough::SLookThrough(RigCameraState& state, Vector3 fromPos, Vector3 targetPos) const
{
    const CameraState solved = CameraSolverUtility::SLookThrough(fromPos, targetPos, heightAxis.value, compositionAxis.value,
                                                                 calculatedFov, state.aspect);
    // Only the solver's position is used. The orientation is worked out anew so that it follows
    // the rig's own up direction.
    state.rawPosition = solved.position;
    state.rawOrientation = Quaternion::LookRotation(targetPos - solved.position, state.referenceUp);
    state.orientationCorrection = Quaternion::Identity;
}

void RigLookThrough::Describe(TypeBuilder<RigLookThrough>& t)
{
    t.Name("Draxen.Game.RigLookThrough").Base<RigStage>();
    t.Saved("m_ForceHorizon", &RigLookThrough::forceHorizon);
    t.Saved("m_ClearOffsetOnEnable", &RigLookThrough::clearOffsetOnEnable);
    t.Saved("m_Damping", &RigLookThrough::damping);
    t.Saved("m_CalculatedFov", &RigLookThrough::calculatedFov);
    t.Saved("m_HeightAxis", &RigLookThrough::heightAxis);
    t.Saved("m_CompositionAxis", &RigLookThrough::compositionAxis);
    t.Saved("m_VerticalAxis", &RigLookThrough::verticalAxis);
    t.Saved("m_VerticalRecentering", &RigLookThrough::verticalRecentering);
    t.Saved("m_HorizontalAxis", &RigLookThrough::horizontalAxis);
    t.Saved("m_HorizontalRecentering", &RigLookThrough::horizontalRecentering);
    t.Saved("outpuTarget", &RigLookThrough::outpuTarget);
    t.Method<Access::None>("OnValidate", &RigLookThrough::OnValidate);
}

static const Registered<RigLookThrough> registered;

}
