/*
 * Works out the state of a rig camera and picks the one to use, and moves axes by input or back to
 * a centre. `State` starts from the camera's transform and passes one state through the valid
 * stages on its object, so that each builds on what those before it left. `Best` chooses among the
 * cameras that are enabled at the moment. `RigAxis` and `RigRecentering` carry speed, idle time
 * and velocity from call to call, so they need one call per time step.
 */
#include "host/animation/rig_camera.h"

#include "host/animation/rig_brain.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

RigCameraState RigCameraState::Lerp(const RigCameraState& a, const RigCameraState& b, float t)
{
    // The raw values and their corrections are blended apart, so a mixed state can still be
    // corrected further.
    RigCameraState state = b;
    state.rawPosition = Vector3::Lerp(a.rawPosition, b.rawPosition, t);
    state.positionCorrection = Vector3::Lerp(a.positionCorrection, b.positionCorrection, t);
    state.rawOrientation = Quaternion::Slerp(a.rawOrientation, b.rawOrientation, t);
    state.orientationCorrection = Quaternion::Slerp(a.orientationCorrection, b.orientationCorrection, t);
    // A mix of two unit vectors is shorter than either, about 0.71 halfway between two at right
    // angles.
    state.referenceUp = Vector3::Lerp(a.referenceUp, b.referenceUp, t).Normalized();
    state.fieldOfView = Mathx::Lerp(a.fieldOfView, b.fieldOfView, t);
    state.aspect = Mathx::Lerp(a.aspect, b.aspect, t);
    state.nearClip = Mathx::Lerp(a.nearClip, b.nearClip, t);
    state.farClip = Mathx::Lerp(a.farClip, b.farClip, t);
    state.shotQuality = Mathx::Lerp(a.shotQuality, b.shotQuality, t);
    return state;
}

// ---- input

void RigAxis::Validate()
{
    // The bounds come first because `Limited` relies on them: a minimum of 0 and a maximum of -5
    // become 0 and 0, and so does the value.
    maximum = std::max(minimum, maximum);
    maxSpeed = std::max(0.0f, maxSpeed);
    accelerationTime = std::max(0.0f, accelerationTime);
    decelerationTime = std::max(0.0f, decelerationTime);
    value = Limited(value);
}

float RigAxis::Limited(float v) const
{
    const float range = maximum - minimum;
    // From -180 to 180, a wrapping 190 becomes -180 + 10 = -170. An empty range can't wrap and is
    // clamped.
    return wraps && range > 0 ? minimum + Mathx::Repeat(v - minimum, range) : Mathx::Clamp(v, minimum, maximum);
}

bool RigAxis::Update(float deltaTime)
{
    float wanted = provider ? provider->AxisValue(providerAxis) : input.empty() ? 0 : getInput(input);
    if (inverts) wanted = -wanted;
    const float target = wanted * maxSpeed;
    // Only a target faster than the present speed counts as acceleration; letting go, or turning
    // round at equal speed, uses the other time.
    const float time = std::fabs(target) > std::fabs(speed) ? accelerationTime : decelerationTime;
    // With a `maxSpeed` of 300 and a time of 0.5, a step of 0.1 changes the speed by up to 60.
    // Without a time it changes at once.
    speed = time > 0 ? Mathx::MoveTowards(speed, target, maxSpeed / time * std::max(0.0f, deltaTime)) : target;
    value = Limited(value + speed * std::max(0.0f, deltaTime));
    // This tells of input, not of movement: true while pushing against a limit, false while the
    // axis still runs out.
    return wanted != 0;
}

void RigRecentering::Validate()
{
    waitTime = std::max(0.0f, waitTime);
    recenteringTime = std::max(0.0f, recenteringTime);
}

void RigRecentering::Run(RigAxis& axis, float deltaTime, float center)
{
    if (!enabled || deltaTime < 0) return;
    idle += deltaTime;
    if (idle < waitTime) {
        // The damping then starts from rest once the wait is over.
        velocity = 0;
        return;
    }
    const float range = axis.maximum - axis.minimum;
    float way = center - axis.value;
    // From 170 to -170 on a range of 360 the way is -340, which becomes 20. The target of 190 lies
    // outside the range until `Limited` wraps the result.
    if (axis.wraps && range > 0) way -= std::round(way / range) * range;  // the short one
    const float target = axis.value + way;
    axis.value =
        axis.Limited(recenteringTime > 0 && deltaTime > 0
                         ? Mathx::SmoothDamp(axis.value, target, velocity, recenteringTime / 3, Mathx::Infinity, deltaTime)
                         : target);
}

// ---- cameras

RigCamera* RigStage::camera() const
{
    return gameObject().GetComponent<RigCamera>().Get();
}

RigCameraState RigCamera::State(float deltaTime, float aspect) const
{
    RigCameraState state;
    state.rawPosition = transform().position();
    state.rawOrientation = transform().rotation();
    state.fieldOfView = fieldOfView;
    state.aspect = aspect;

    stages.clear();
    gameObject().AddComponentsTo(stages);
    const auto isEarlier = [](const Ref<RigStage>& a, const Ref<RigStage>& b) { return a->Stage() < b->Stage(); };
    // Stages of the same turn keep the order in which the object lists them.
    if (!std::is_sorted(stages.begin(), stages.end(), isEarlier))  // sorting takes memory
        std::stable_sort(stages.begin(), stages.end(), isEarlier);
    // Every stage has its first call before the state is worked on, so even a late one can prepare
    // what an early one will use.
    for (const Ref<RigStage>& stage : stages) {
        if (stage && stage->IsValid()) stage->PrePipelineMutateCameraState(state, deltaTime);
    }
    for (const Ref<RigStage>& stage : stages) {
        // Asked again, since a stage may have been disabled or destroyed during the first pass.
        if (stage && stage->IsValid()) stage->MutateCameraState(state, deltaTime);
    }
    return state;
}

bool RigCamera::IsLive() const
{
    return RigBrain::live() == this;
}

Ref<RigAxisProvider> RigCamera::axisProvider() const
{
    return gameObject().GetComponent<RigAxisProvider>();
}

RigCamera* RigCamera::Best()
{
    RigCamera* best = nullptr;
    for (RigCamera* camera : all) {
        // Equal priorities go to the later entry: 10, 20, 20 gives the third. Enabling a camera
        // again puts it last, so it then wins such ties. With none enabled the result is null.
        if (!best || camera->priority >= best->priority) best = camera;
    }
    return best;
}

void RigAxis::Describe(TypeBuilder<RigAxis>& t)
{
    t.Name("Host.RigAxis");
    t.Saved("value", &RigAxis::value);
    t.Saved("minimum", &RigAxis::minimum);
    t.Saved("maximum", &RigAxis::maximum);
    t.Saved("wraps", &RigAxis::wraps);
    t.Saved("inverts", &RigAxis::inverts);
    t.Saved("maxSpeed", &RigAxis::maxSpeed);
    t.Saved("accelerationTime", &RigAxis::accelerationTime);
    t.Saved("decelerationTime", &RigAxis::decelerationTime);
    t.Saved("input", &RigAxis::input);
}

void RigRecentering::Describe(TypeBuilder<RigRecentering>& t)
{
    t.Name("Host.RigRecentering");
    t.Saved("enabled", &RigRecentering::enabled);
    t.Saved("waitTime", &RigRecentering::waitTime);
    t.Saved("recenteringTime", &RigRecentering::recenteringTime);
}

void RigStage::Describe(TypeBuilder<RigStage>& t)
{
    t.Name("Host.RigStage").Base<Component>();
}

void RigCamera::Describe(TypeBuilder<RigCamera>& t)
{
    // The list of stages is left out because `State` fills it anew at each call.
    t.Name("Host.RigCamera").Base<Component>();
    t.Saved("priority", &RigCamera::priority);
    t.Saved("follow", &RigCamera::follow);
    t.Saved("lookAt", &RigCamera::lookAt);
    t.Saved("fieldOfView", &RigCamera::fieldOfView);
}

static const Registered<RigAxis, RigRecentering, RigStage, RigCamera> registered;

}
