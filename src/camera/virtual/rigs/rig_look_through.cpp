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
    lastState = {};
    if (m_ClearOffsetOnEnable) m_HorizontalAxis.value = m_VerticalAxis.value = 0;
}

void RigLookThrough::UpdateInputAxisProvider()
{
    const Ref<RigAxisProvider> provider = camera() ? camera()->axisProvider() : nullptr;
    int index = 0;
    for (RigAxis* axis : {&m_HeightAxis, &m_CompositionAxis, &m_HorizontalAxis, &m_VerticalAxis}) {
        axis->provider = provider;
        axis->providerAxis = index++;
    }
}

void RigLookThrough::OnValidate()
{
    for (RigAxis* axis : {&m_HeightAxis, &m_CompositionAxis, &m_HorizontalAxis, &m_VerticalAxis}) axis->Validate();
    m_HorizontalRecentering.Validate();
    m_VerticalRecentering.Validate();
}

void RigLookThrough::MutateCameraState(RigCameraState& state, float deltaTime)
{
    const RigCamera* const rig = camera();
    if (!IsValid() || !rig || !rig->follow || !rig->lookAt) return;
    if (deltaTime >= 0 && rig->IsLive()) UpdateAxes(deltaTime);

    const Vector3 from = rig->follow->position();
    const Vector3 target = TargetPos(state, rig->lookAt->position(), from);
    if (outpuTarget) outpuTarget->SetPosition(target);
    SLookThrough(state, from, target);
    if (m_Damping > 0) Damp(state);
}

void RigLookThrough::UpdateAxes(float deltaTime)
{
    m_HeightAxis.Update(deltaTime);
    m_CompositionAxis.Update(deltaTime);
    if (m_HorizontalAxis.Update(deltaTime)) m_HorizontalRecentering.Cancel();
    if (m_VerticalAxis.Update(deltaTime)) m_VerticalRecentering.Cancel();
    m_HorizontalRecentering.Run(m_HorizontalAxis, deltaTime, 0);
    m_VerticalRecentering.Run(m_VerticalAxis, deltaTime, 0);
}

void RigLookThrough::Damp(RigCameraState& state)
{
    if (lastState.shotQuality < 0) lastState = state;
    state = RigCameraState::Lerp(lastState, state, m_Damping * Time::deltaTime);
    lastState = state;
    lastState.shotQuality = 0;
}

Vector3 RigLookThrough::TargetPos(const RigCameraState& state, Vector3 targetPos, Vector3 fromPos) const
{
    const Vector3 euler = Quaternion::LookRotation(targetPos - fromPos, state.referenceUp).EulerAngles();
    const float pitch = (m_ForceHorizon ? 0 : euler.x) + m_VerticalAxis.value;
    const Quaternion turned = Quaternion::Euler(pitch, euler.y + m_HorizontalAxis.value, euler.z);
    return fromPos + turned * Vector3::Forward * Vector3::Distance(targetPos, fromPos);
}

void RigLookThrough::SLookThrough(RigCameraState& state, Vector3 fromPos, Vector3 targetPos) const
{
    const CameraState solved = CameraSolverUtility::SLookThrough(fromPos, targetPos, m_HeightAxis.value, m_CompositionAxis.value,
                                                                 m_CalculatedFov, state.aspect);
    state.rawPosition = solved.position;
    state.rawOrientation = Quaternion::LookRotation(targetPos - solved.position, state.referenceUp);
    state.orientationCorrection = Quaternion::Identity;
}

void RigLookThrough::Describe(TypeBuilder<RigLookThrough>& t)
{
    t.Name("Draxen.Game.RigLookThrough").Base<RigStage>();
    t.Saved("m_ForceHorizon", &RigLookThrough::m_ForceHorizon);
    t.Saved("m_ClearOffsetOnEnable", &RigLookThrough::m_ClearOffsetOnEnable);
    t.Saved("m_Damping", &RigLookThrough::m_Damping);
    t.Saved("m_CalculatedFov", &RigLookThrough::m_CalculatedFov);
    t.Saved("m_HeightAxis", &RigLookThrough::m_HeightAxis);
    t.Saved("m_CompositionAxis", &RigLookThrough::m_CompositionAxis);
    t.Saved("m_VerticalAxis", &RigLookThrough::m_VerticalAxis);
    t.Saved("m_VerticalRecentering", &RigLookThrough::m_VerticalRecentering);
    t.Saved("m_HorizontalAxis", &RigLookThrough::m_HorizontalAxis);
    t.Saved("m_HorizontalRecentering", &RigLookThrough::m_HorizontalRecentering);
    t.Saved("outpuTarget", &RigLookThrough::outpuTarget);
    t.Method<Access::None>("OnValidate", &RigLookThrough::OnValidate);
}

static const Registered<RigLookThrough> registered;

}
