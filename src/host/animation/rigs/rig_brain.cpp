/*
 * Asks for the best rig camera at each update, takes its state and eases into it from the shot
 * before, then gives the result to a callback or writes it to the output camera. `LateUpdate` only
 * triggers `ManualUpdate`, so an owner that drives the updates takes the same path. The live
 * camera is shared by all brains, while the shown state and the remaining blend belong to one.
 */
#include "host/animation/rigs/rig_brain.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace host
{

void RigBrain::LateUpdate()
{
    if (updatesItself) ManualUpdate();
}

void RigBrain::ManualUpdate()
{
    RigCamera* const best = RigCamera::Best();
    if (!best) {
        live_ = nullptr;
        isShowing = false;
        onPop();
        return;
    }
    float deltaTime = Time::deltaTime;
    if (live_ != Ref<RigCamera>(best)) {
        deltaTime = -1;  // what it damped when it was last live is out of date
        // Nothing was shown before the first shot, so that one cuts in instead of blending.
        blendTime = std::exchange(isShowing, true) ? defaultBlendTime : 0;
        blendFrom = shown;
        live_ = best;
    }
    shown = best->State(deltaTime, outputCamera ? outputCamera->aspect() : 1);
    blendTime = std::max(0.0f, blendTime - Time::unscaledDeltaTime);
    // With 2 seconds in all and 0.5 left, the curve is read at 0.75.
    if (blendTime > 0 && defaultBlendTime > 0)
        shown = RigCameraState::Lerp(blendFrom, shown, Mathx::SmoothStep(0, 1, 1 - blendTime / defaultBlendTime));

    if (onPush) {
        onPush(shown);
    } else if (outputCamera) {
        outputCamera->transform().SetPositionAndRotation(shown.position(), shown.orientation());
        outputCamera->fieldOfView = shown.fieldOfView;
    }
}

void RigBrain::Describe(TypeBuilder<RigBrain>& t)
{
    t.Name("Host.RigBrain").Base<Component>();
    t.Saved("updatesItself", &RigBrain::updatesItself);
    t.Saved("defaultBlendTime", &RigBrain::defaultBlendTime);
    t.Saved("outputCamera", &RigBrain::outputCamera);
}

static const Registered<RigBrain> registered;

}
