/*
 * Eyes turn in two stages: control bones take the wanted rotations, then the eyeball bones ease
 * after them. UpdateEyeBallLogic drives one frame: it may start or end a glance, turns the rotate
 * controls to the target or back to rest, lets the random controls wander, and moves the eyeballs
 * last. SetLookatData has to come first, since the update does nothing without data. Limits,
 * wandering and resets are all measured from the rotations that the controls had when bound.
 */
#include "character/animation/lookat_eyeball_view.h"

#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/look/aiming.h"
#include "character/model/skeleton_view.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::Game
{

static constexpr float GlanceSeconds = 1;

static bool IsNear(const Quaternion& a, const Quaternion& b)
{
    // A rotation and its negative are the same turn.
    const float sign = Mathx::Sign(Quaternion::Dot(a, b));
    return std::max({std::abs(a.x - sign * b.x), std::abs(a.y - sign * b.y), std::abs(a.z - sign * b.z),
                     std::abs(a.w - sign * b.w)}) < 0.001f;
}

// A pair with one bone missing is dropped whole. The current rotations become the rest, so a bone
// that is already turned has to be restored before it is bound.
void LookatEyeballView::Controls::Bind(const Pair& pair)
{
    bones = pair[0] && pair[1] ? pair : Pair{};
    if (IsBound()) rest = {bones[0]->localRotation(), bones[1]->localRotation()};
}

void LookatEyeballView::Controls::Restore() const
{
    for (size_t side = 0; side < bones.size(); ++side) {
        if (bones[side]) bones[side]->SetLocalRotation(rest[side]);
    }
}

void LookatEyeballView::SetLookatData(Transform* target, Transform* from, IK::LookAtData* data)
{
    lookTo = target;
    lookFrom = from;
    curData = data;
}

void LookatEyeballView::SetEyeBallTransformBySkeleton(SkeletonView* skeletonView, Transform* skeletonRoot, Transform* avatarRoot)
{
    const auto find = [skeletonView](Transform* root, std::string_view name) {
        return skeletonView ? skeletonView->GetBone(name) : root ? root->Indexed(name) : nullptr;
    };
    EyeballInit({find(skeletonRoot, "Bn_Eye_Eyeball_L"), find(skeletonRoot, "Bn_Eye_Eyeball_R")},
                {find(avatarRoot, BN_EYE_ROTATE_L), find(avatarRoot, BN_EYE_ROTATE_R)},
                {find(avatarRoot, BN_EYE_RANDOM_L), find(avatarRoot, BN_EYE_RANDOM_R)});
}

void LookatEyeballView::EyeballInit(const Pair& eyeballBones, const Pair& rotateBones, const Pair& randomBones)
{
    eyeballs = eyeballBones[0] && eyeballBones[1] ? eyeballBones : Pair{};
    // Binding reads the rest from the current rotations. Where a bone still stands as the
    // wandering left it, that reading contains the offset, so the earlier rest is kept; otherwise
    // offsets would add up with repeated calls.
    const auto rest = randoms.rest;
    randoms.Bind(randomBones);
    for (size_t side = 0; side < rest.size(); ++side) {  // what a face hasn't moved may still be wandering
        if (curData && randoms.rest[side] == WanderingFrom(rest[side])) randoms.rest[side] = rest[side];
    }
    // The same controls may be turned right now, and binding them again would take that for their
    // rest. For different ones the reset comes first, because it has to reach the old bones.
    if (rotateBones == rotates.bones) return;
    ResetEyeballLookAt();
    rotates.Bind(rotateBones);
}

// Without an immediate reset, the flag keeps IsEnableEyeballLogic true after the following ends,
// until the slow reset has brought the eyes back.
void LookatEyeballView::SetEnableLookToTarget(bool enable, bool resetImmediate)
{
    isEnableLookToTarget = enable;
    if (resetImmediate)
        ResetEyeballLookAt();
    else
        isResettingLookToTarget = true;
}

void LookatEyeballView::SetEyeEffectEnable(bool enable)
{
    isEnableEyeRandom = enable;
    SetEyeballRandomLookatPlayerEnable(enable);
}

void LookatEyeballView::SetEyeballRandomEnable(bool enable)
{
    isEnableEyeRandom = enable;
    randoms.Restore();
}

void LookatEyeballView::SetEyeballRandomLookatPlayerEnable(bool enable)
{
    isEnableRandomLookatPlayer = enable;
    isGlancing = false;
    ResetAllEyeballLookAtImmediate();
}

void LookatEyeballView::SetHoriClampScale(float clampScale, float clampSpeed)
{
    targetHoriClampScale = clampScale;
    curHoriSpeed = clampSpeed;
}

void LookatEyeballView::ResetAllEyeballLookAtImmediate()
{
    randoms.Restore();
    ResetEyeballLookAt();
}

void LookatEyeballView::ResetEyeballLookAt()
{
    // The controls jump to rest, while the eyeballs cover only this frame's share of the way to
    // them.
    rotates.Restore();
    UpdateEyeBallBn();
    isResettingLookToTarget = false;
}

bool LookatEyeballView::IsEnableEyeballLogic() const
{
    return isGlancing || isEnableRandomLookatPlayer || isEnableLookToTarget || isEnableEyeRandom || isResettingLookToTarget;
}

void LookatEyeballView::UpdateEyeBallLogic()
{
    if (!curData) return;
    if (isEnableRandomLookatPlayer) UpdateGlance();
    const bool follows = isGlancing || isEnableLookToTarget;
    if (follows)
        UpdateEyeballRotationToTarget();
    else
        ResetEyeballLookAtSlow();
    if (isEnableEyeRandom) EyeBallRandomLateUpdate();
    if (follows || isEnableEyeRandom) UpdateEyeBallBn();
}

// Movement adds time and stillness takes it away. With eyeLookProbilityAfterTime at 3, two seconds
// of movement and half a second of stillness leave 1.5, so slightly more than 1.5 further seconds
// lead to a draw. A lost draw starts again from 0; an after-time of 0 rules out new glances.
void LookatEyeballView::UpdateGlance()
{
    if (isGlancing || !isMoveCamOrRotateBody) {
        eyeStayTimer = std::max(eyeStayTimer - Time::deltaTime, 0.0f);
        if (eyeStayTimer == 0) isGlancing = false;
        return;
    }
    eyeStayTimer += Time::deltaTime;
    if (curData->eyeLookProbilityAfterTime == 0 || eyeStayTimer <= curData->eyeLookProbilityAfterTime) return;
    isGlancing = Random::Value() < curData->eyeLookProbilityWhenNotEnable;
    eyeStayTimer = isGlancing ? GlanceSeconds : 0;
}

void LookatEyeballView::UpdateEyeballRotationToTarget()
{
    if (!rotates.IsBound() || !lookTo || !lookFrom) return;
    Transform &left = *rotates.bones[0], &right = *rotates.bones[1];
    const Vector3 face = IK::GetFaceForward(lookTo->position() - lookFrom->position(), curData->eyeOffsetAngle);
    // Measured from the midpoint between the controls, so that both eyes share one goal.
    const Vector3 sight = lookFrom->position() + face - (left.position() + right.position()) / 2;
    const Vector3 across = Vector3::Cross(sight.Normalized(), Vector3::Up);
    const Quaternion goal = Quaternion::LookRotation(Vector3::Cross(across, sight), across);  // the rig sees along its x axis

    const Quaternion before = left.rotation();
    left.SetRotation(Quaternion::RotateTowards(before, goal, curData->eyeballRotateDelta * Time::deltaTime));
    if (std::abs(curHoriClampScale - targetHoriClampScale) >= 0.001f)
        curHoriClampScale = Mathx::Lerp(curHoriClampScale, targetHoriClampScale, curHoriSpeed * Time::deltaTime);
    ClampToLimits(left, rotates.rest[0]);
    // The right eye repeats the turn that the left one made after clamping and isn't clamped by
    // itself. This needs the left rotation from before the turn.
    right.SetRotation(right.rotation() * before.Inverse() * left.rotation());
}

void LookatEyeballView::ClampToLimits(Transform& control, const Quaternion& rest) const
{
    const Vector3 limits{curData->eyeballPitch, curData->eyeballYaw, curData->eyebalRoll * curHoriClampScale};
    const Vector3 middle = IK::IKSolverUtil::GetLocalEuler(rest.EulerAngles(), false);
    Vector3 angles = control.localEulerAngles();
    // DeltaAngle takes the short way round: with a middle of 10, an angle of 350 and a limit of
    // 15, the difference is -20, not 340. It is cut to -15, which gives -5.
    for (int axis = 0; axis < 3; ++axis)
        angles[axis] = middle[axis] + Mathx::Clamp(Mathx::DeltaAngle(middle[axis], angles[axis]), -limits[axis], limits[axis]);
    control.SetLocalEulerAngles(angles);
}

void LookatEyeballView::ResetEyeballLookAtSlow()
{
    // Stays true when no control is bound, so the reset ends at once and can't keep the view
    // enabled.
    bool rests = true;
    for (size_t side = 0; side < rotates.bones.size(); ++side) {
        const Ref<Transform>& control = rotates.bones[side];
        if (!control) continue;
        const float share = Time::deltaTime * curData->eyeballRotateDelta / 6;
        control->SetLocalRotation(Quaternion::Lerp(control->localRotation(), rotates.rest[side], share));
        rests = rests && IsNear(control->localRotation(), rotates.rest[side]);
    }
    // Interpolation only comes closer to the rest. This jump closes the remainder and clears the
    // resetting flag.
    if (rests) ResetEyeballLookAt();
    UpdateEyeBallBn();
}

void LookatEyeballView::EyeBallRandomLateUpdate()
{
    const AnimationCurve& curveZ = curData->eyeRandomMoveZCurve;
    if (!randoms.IsBound() || curData->eyeRandomMoveXCurve.length() == 0 || curveZ.length() == 0) return;
    eyeRandomTimer += Time::deltaTime;
    if (eyeRandomTimer > curveZ.keys().back().time) eyeRandomTimer = 0;
    for (size_t side = 0; side < randoms.bones.size(); ++side)
        randoms.bones[side]->SetLocalRotation(WanderingFrom(randoms.rest[side]));
}

// Depends on the rest, the data and the timer, not on where the bone is now. So offsets don't
// accumulate, and EyeballInit can work out the last wandering rotation again.
Quaternion LookatEyeballView::WanderingFrom(const Quaternion& rest) const
{
    const float x = -curData->eyeRandomMoveXCurve.Evaluate(eyeRandomTimer), yaw = curData->eyeballYaw;
    const float z = curData->eyeRandomMoveZCurve.Evaluate(eyeRandomTimer), roll = curData->eyebalRoll;
    return Quaternion::Euler(rest.EulerAngles() + Vector3{Mathx::Clamp(x, -yaw, yaw), 0, Mathx::Clamp(z, -roll, roll)});
}

void LookatEyeballView::UpdateEyeBallBn()
{
    if (curData) TurnEyeballs(curData->eyeballRotateDelta * Time::deltaTime);
}

void LookatEyeballView::TurnEyeballs(float share)
{
    for (size_t side = 0; side < eyeballs.size(); ++side) {
        const Ref<Transform>&eyeball = eyeballs[side], &control = rotates.bones[side];
        if (eyeball && control && control->childCount() > 0)
            eyeball->SetRotation(Quaternion::Slerp(eyeball->rotation(), control->Child(0)->rotation(), share));
    }
}

}
