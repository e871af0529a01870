/*
 * Works out where a rig camera stands by starting from its transform and passing one state through
 * the stages on its object, in two passes. `Best` picks the camera a brain should use from a list
 * that enabling and disabling keep up to date. `IsLive` looks at the brain's shared reference, so
 * it tells whose state was taken last, not which camera would win now.
 */
#include "host/animation/rigs/rig_camera.h"

#include "host/animation/rigs/rig_axis.h"
#include "host/animation/rigs/rig_brain.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

RigCameraState RigCameraState::Lerp(const RigCameraState& a, const RigCameraState& b, float t)
{
    // Starting from b hands on what isn't blended, such as the shot quality, from the newer state.
    RigCameraState state = b;
    state.rawPosition = Vector3::Lerp(a.rawPosition, b.rawPosition, t);
    state.positionCorrection = Vector3::Lerp(a.positionCorrection, b.positionCorrection, t);
    state.rawOrientation = Quaternion::Slerp(a.rawOrientation, b.rawOrientation, t);
    state.orientationCorrection = Quaternion::Slerp(a.orientationCorrection, b.orientationCorrection, t);
    // Blending two unit vectors gives a shorter one, so its length has to be restored.
    state.referenceUp = Vector3::Lerp(a.referenceUp, b.referenceUp, t).Normalized();
    state.fieldOfView = Mathx::Lerp(a.fieldOfView, b.fieldOfView, t);
    state.aspect = Mathx::Lerp(a.aspect, b.aspect, t);
    state.nearClip = Mathx::Lerp(a.nearClip, b.nearClip, t);
    state.farClip = Mathx::Lerp(a.farClip, b.farClip, t);
    return state;
}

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
    state.shotQuality = shotQuality;

    // The list is a member so that its memory is used again; its content is gathered anew at each
    // call.
    stages.clear();
    gameObject().AddComponentsTo(stages);
    const auto isEarlier = [](const Ref<RigStage>& a, const Ref<RigStage>& b) { return a->Stage() < b->Stage(); };
    // A stable sort keeps stages of the same turn in the order in which the object gave them.
    if (!std::is_sorted(stages.begin(), stages.end(), isEarlier))  // sorting takes memory
        std::stable_sort(stages.begin(), stages.end(), isEarlier);
    // Every valid stage gets its early call before any gets the main one, so a late stage can
    // still prepare the state for the body.
    for (const Ref<RigStage>& stage : stages) {
        if (stage && stage->IsValid()) stage->PrePipelineMutateCameraState(state, deltaTime);
    }
    for (const Ref<RigStage>& stage : stages) {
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
        // With priorities 10, 20 and 20 in the list, the third wins, as an equal one replaces the
        // best so far.
        if (!best || camera->priority >= best->priority) best = camera;
    }
    return best;
}

void RigStage::Describe(TypeBuilder<RigStage>& t)
{
    t.Name("Host.RigStage").Base<Component>();
}

void RigCamera::Describe(TypeBuilder<RigCamera>& t)
{
    t.Name("Host.RigCamera").Base<Component>();
    t.Saved("priority", &RigCamera::priority);
    t.Saved("follow", &RigCamera::follow);
    t.Saved("lookAt", &RigCamera::lookAt);
    t.Saved("fieldOfView", &RigCamera::fieldOfView);
    t.Saved("shotQuality", &RigCamera::shotQuality);
}

static const Registered<RigStage, RigCamera> registered;

}
