/*
 * Turns a chain of bones to a point on top of the animation. Update gives the bones their animated
 * rotation back before the animation runs; LateUpdate then takes what the animation left as the
 * rest pose, solves from there, smooths, and records what it applied. The solver goes through the
 * bones in the order of the data until one reaches the target, and the remaining ones blend back
 * to rest. Skipping either half of the frame would let the turn pass for animation and build up.
 */
#include "character/animation/look/look_at_ik_view.h"

#include "character/animation/ik/foot_ik_data.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>
#include <unordered_map>

namespace Draxen::IK
{

using AlgorithmType = LookAtData::AlgorithmType;
using BonePose = Game::AnimatedValue<Quaternion>;

/// Shared by all views that turn the bone, or each would take the others' turns for the animated pose.
static std::shared_ptr<BonePose> PoseOf(const Transform* bone)
{
    // The weak pointers let a pose end with the last view that holds it. The map itself is never
    // destroyed, so views may still go at program exit.
    static auto& known = *new std::unordered_map<const Transform*, std::weak_ptr<BonePose>>;
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    auto pose = known[bone].lock();
    if (!pose) known[bone] = pose = std::make_shared<BonePose>();
    return pose;
}

void LookAtIKView::Init(LookAtData* lookAtData, const Transform* skeletonRoot)
{
    // Without a skeleton the former data and bones stay in use, whereas null data empties the
    // chain and makes the view invalid.
    if (!skeletonRoot) return;
    data = lookAtData;
    bones.clear();
    if (!data) return;
    for (const BoneSettings& settings : data->lookAtBones) {
        const Ref<Transform> bone = FindBone(*skeletonRoot, settings.boneName);
        // A bone that isn't found is added too: this keeps the indices in step with the data's and
        // lets IsValid see the gap.
        bones.push_back({bone, PoseOf(bone.Get())});
    }
    ResetBoneDataRotation();
    customSpeed = 1;
    ResetLookatTarget();
}

bool LookAtIKView::IsValid() const
{
    return data && !bones.empty() && std::ranges::all_of(bones, [](const BoneData& bone) { return bool(bone.transform); });
}

Ref<Transform> LookAtIKView::GetFirstBone() const
{
    return IsValid() ? bones[0].transform : nullptr;
}

Vector3 LookAtIKView::GetFirstBoneForward() const
{
    return IsValid() ? GetForwardVector(bones[0].transform.Get(), data->lookAtBones[0].forwardAxis) : Vector3::Zero;
}

void LookAtIKView::ResetLookatTarget()
{
    // The negative offset is there to cancel the one that Solve adds: with 18 degrees, -18 here
    // and +18 there leave the head about where it points.
    if (IsValid()) targetPos = bones[0].transform->position() + GetFaceForward(GetFirstBoneForward(), -data->offsetAngle);
}

void LookAtIKView::EnableLookat()
{
    if (!data) return;
    for (BoneData& bone : bones) bone.SetActive(true, data->IKBeginTime);
    ResetLookatTarget();
    enabled = true;
}

void LookAtIKView::DisableLookat(float time)
{
    // Only starts the blend back to rest; LateUpdate has to keep running to carry it out.
    for (BoneData& bone : bones) bone.SetActive(false, time);
    enabled = false;
}

void LookAtIKView::ResetBoneDataRotation()
{
    for (BoneData& bone : bones) bone.Reset();
}

void LookAtIKView::Update()
{
    if (!IsValid()) return;
    for (BoneData& bone : bones) bone.transform->SetLocalRotation(bone.pose->Unsolved(bone.transform->localRotation()));
}

void LookAtIKView::LateUpdate()
{
    if (!IsValid()) return;
    // The rest pose has to be read before Solve overwrites the bones, since Smooth measures and
    // blends from it.
    for (BoneData& bone : bones) bone.pose->Unsolved(bone.rest = bone.transform->localRotation());
    if (enabled) Solve();
    if (!data->isSimplify && !isImediate()) Smooth();
    // Remembered so that the next Update can tell this turn from a pose set by the animation.
    for (BoneData& bone : bones) bone.pose->solved = bone.actualRotation = bone.transform->localRotation();
    forceProcess = false;
}

void LookAtIKView::Solve()
{
    const Transform& head = *bones[0].transform;
    const Vector3 face = GetFaceForward(targetPos - head.position(), data->offsetAngle);
    const Vector3 virtualTarget = head.position() + face;

    bool reached = false;
    for (size_t i = 0; i < bones.size(); ++i) {
        // Runs every frame, but SetActive ignores a repeated state. Bones behind the one that
        // reached the target are left at rest and fade out over IKStopTime.
        bones[i].SetActive(!reached, reached ? data->IKStopTime : data->IKBeginTime);
        if (reached) continue;

        Transform& bone = *bones[i].transform;
        const BoneSettings& settings = data->lookAtBones[i];
        const Aim aim =
            i == 0 ? Aim{GetFirstBoneForward(), face} : RemainingAim(head, data->lookAtBones[0].forwardAxis, bone, virtualTarget);
        switch (settings.algorithmType) {
            case AlgorithmType::SmoothAxis: reached = LerpAxisPerBone(bone, settings, aim); break;
            case AlgorithmType::ClampAngle:
            case AlgorithmType::ClampAngle2: reached = ClampAnglePerBone(bone, settings, aim); break;
        }
    }
}

bool LookAtIKView::ClampAnglePerBone(Transform& bone, const BoneSettings& settings, const Aim& aim)
{
    Turn turn = ClampAngle(aim, Yaw::AboutWorldUp, static_cast<float>(settings.rotationLimit),
                           static_cast<float>(settings.rotationLimitUp));
    float angle = 0;
    Vector3 axis;
    turn.rotation.ToAngleAxis(angle, axis);
    if (settings.lerpWeight > 0) {
        angle *= 1 - settings.lerpWeight;
        // Marked as clamped so that the next bone takes the rest: with a weight of 0.3, a turn of
        // 40 degrees becomes 28 here.
        turn = {Quaternion::AngleAxis(angle, axis), true};
    }
    if (settings.algorithmType == AlgorithmType::ClampAngle2 && settings.rotationSelfScale != 0) {
        // The sign follows the side of the target. For a cross product of 0.5 up, a scale of 0.2
        // and a turn of 40 degrees, the twist is 4 degrees.
        const float twist = Vector3::Cross(aim.target, aim.forward).y * settings.rotationSelfScale * angle;
        turn.rotation = Quaternion::AngleAxis(twist, GetForwardVector(&bone, settings.rotationSelfAxis)) * turn.rotation;
    }
    bone.SetRotation(turn.rotation * bone.rotation());
    return !turn.clamped;
}

bool LookAtIKView::LerpAxisPerBone(Transform& bone, const BoneSettings& settings, const Aim& aim)
{
    Quaternion turn = Quaternion::FromTo(aim.forward, aim.target);
    const bool sharesTurn = settings.lerpWeight > 0;
    if (sharesTurn) {
        float localAngle = 0, angle = 0;
        Vector3 localAxis, axis;
        bone.localRotation().ToAngleAxis(localAngle, localAxis);
        turn.ToAngleAxis(angle, axis);
        // The limit gives way to a bone that is already turned further: with a limit of 40 and a
        // local rotation of 55 degrees, the cap is 55.
        const float maxAngle = std::max(localAngle, static_cast<float>(settings.rotationLimit));
        const Vector3 uprightAxis = Vector3::Lerp(axis, Vector3::Up, settings.lerpWeight);
        // Tilting the axis upright costs angle: a level axis at weight 0.5 tilts by 45 degrees, so
        // a turn of 60 shrinks to 15.
        turn = Quaternion::AngleAxis(std::min(angle - Vector3::Angle(axis, uprightAxis), maxAngle), uprightAxis);
    }
    bone.SetRotation(turn * bone.rotation());
    return !sharesTurn;
}

void LookAtIKView::Smooth()
{
    for (size_t i = 0; i < bones.size(); ++i) {
        BoneData& bone = bones[i];
        Quaternion solved = bone.transform->localRotation();
        const float turned = Quaternion::Angle(bone.rest, solved);
        // The curve is read by the share of a half turn, so 45 degrees reads it at 0.25.
        solved = Quaternion::Slerp(bone.rest, solved, FactorAt(data->lookAtAngleScale, turned / 180));
        const float left = Quaternion::Angle(bone.actualRotation, solved);
        solved = Quaternion::Slerp(bone.actualRotation, solved, FactorAt(data->IKFollowSpeedCurves, left));
        // The largest step of this frame in degrees: 0.02 s at a blend speed of 5 and a factor of
        // 1 allows 18.
        bone.Follow(solved, Time::deltaTime * data->blendSpeed * 180 * data->lookAtBones[i].speedFactor);
    }
}

void LookAtIKView::BoneData::Reset()
{
    if (!transform) return;
    pose->Unsolved(transform->localRotation());  // a turned head isn't the animated pose
    pose->solved = originRotation = actualRotation = transform->localRotation();
}

void LookAtIKView::BoneData::SetActive(bool active, float time)
{
    if (isActive == active) return;
    isActive = active;
    // A time of 0 becomes one second, which also keeps Follow from dividing by zero.
    blendTime = blendTimeLeft = time > 0 ? time : 1;
    // Starting from the rotation shown last avoids a jump when a blend is reversed halfway.
    originRotation = actualRotation;
}

void LookAtIKView::BoneData::Follow(const Quaternion& solved, float maxAngle)
{
    if (blendTimeLeft > 0) {
        blendTimeLeft -= Time::deltaTime;
        // The weight of the old rotation falls with the time left: 0.75 s of 1 s still gives it
        // three quarters.
        actualRotation = Quaternion::Slerp(isActive ? solved : rest, originRotation, blendTimeLeft / blendTime);
    } else if (isActive) {
        actualRotation = Quaternion::RotateTowards(actualRotation, solved, std::max(maxAngle, 0.0f));
    } else {
        actualRotation = rest;
    }
    transform->SetLocalRotation(actualRotation);
}

}
