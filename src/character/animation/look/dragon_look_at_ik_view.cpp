/*
 * Turns the dragon's neck to a target on top of the animation. After the animation,
 * CommonLateUpdate puts the bones back, applies the poses recorded for the target's angle, lets
 * the bones aim one after another, smooths the outcome and blends it in by fadeWeight.
 * CommonUpdate only runs down the fade that DisableLookat starts. The entries of `bones` and of
 * the configuration's boneArray belong together by index, which Initialize sets up and the later
 * steps rely on.
 */
#include "character/animation/look/dragon_look_at_ik_view.h"

#include "app/app_facade.h"
#include "character/animation/ik/foot_ik_data.h"
#include "character/animation/look/aiming.h"
#include "character/animation/lookat_manager.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::IK
{

static constexpr float Ahead = 100;  // where the dragon looks before it has a target

/// Blends the two poses on either side of the angle. Beyond the last one, that one holds.
static void TakeRecordedPose(Transform& bone, std::span<const RecordableBonePose> poses, float angle)
{
    if (poses.empty()) return;
    const RecordableBonePose *lower = &poses.front(), *upper = &poses.back();
    for (const RecordableBonePose& pose : poses.first(poses.size() - 1)) {
        // For poses at -90, 0 and 90 and an angle of 30, this ends at 0 and the loop below at 90,
        // so the share is a third. The last pose is left out, so that beyond it there are still
        // two poses to blend.
        if (!pose.ignore && static_cast<float>(pose.posAngle) < angle) lower = &pose;
    }
    for (auto pose = poses.rbegin(); pose != poses.rend(); ++pose) {
        if (pose->ignore || static_cast<float>(pose->posAngle) < angle) continue;
        upper = &*pose;
        if (static_cast<float>(pose->posAngle) > angle) continue;
        // An exact hit uses the same pose on both sides, so the share no longer matters.
        lower = upper;
        break;
    }
    const float share = Mathx::InverseLerp(static_cast<float>(lower->posAngle), static_cast<float>(upper->posAngle), angle);
    bone.SetLocalPosition(Vector3::Lerp(lower->position, upper->position, share));
    bone.SetLocalRotation(Quaternion::Lerp(lower->rotation, upper->rotation, share));
}

static Turn TurnOf(const Bone_LookAt& settings, const Aim& aim)
{
    if (settings.LooksFreely()) return {GetWorldLookAtRotation(aim.forward, aim.target)};
    const auto limit = [](int degrees) {
        // A limit of 0 or 90 yields none, which makes ClampAngle leave out that part of the turn.
        // With 90 for both, the bone doesn't turn at all.
        return 0 < degrees && degrees < 90 ? std::optional(static_cast<float>(degrees)) : std::nullopt;
    };
    return ClampAngle(aim, Yaw::ShortestWay, limit(settings.horizontalLimit), limit(settings.verticalLimit));
}

void DragonLookAtIKView::Initialize(Transform* skeletonRoot, Game::ModelView*, std::string_view config)
{
    if (!skeletonRoot || config.empty()) return;
    motionRoot = skeletonRoot;
    data = AppFacade::resManager->LoadAsset<DragonBossIKConfig>(Manager::LookatManager::GetLookatDataPath(config), -1);
    if (!data) return;
    // Must come before the clear, which drops the records needed to restore the previous bones.
    PutBack();
    bones.clear();
    for (const Bone_LookAt& settings : data->boneArray) {
        const Ref<Transform> bone = FindBone(*skeletonRoot, settings.name);
        // A bone that isn't found still gets an entry, which keeps the indices aligned with
        // boneArray; CheckValidity then holds back the whole neck.
        bones.push_back({.transform = bone, .lookRotation = bone ? bone->localRotation() : Quaternion::Identity});
    }
}

bool DragonLookAtIKView::CheckValidity() const
{
    return data && !bones.empty() && std::ranges::all_of(bones, [](const BoneData& bone) { return bool(bone.transform); });
}

void DragonLookAtIKView::EnableLookat()
{
    PutBack();
    // The weight jumps to 1 below, so the look has to start from what is visible now: interrupted
    // at a weight of 0.3, it starts 30 percent of the way from the animation to the old look.
    for (BoneData& bone : bones)
        bone.lookRotation = Quaternion::Lerp(bone.rotation.animated, bone.lookRotation, enabled() ? fadeWeight : 0);
    if (!target.Find() && motionRoot) targetPos = motionRoot->position() + motionRoot->forward() * Ahead;
    enablePose = enableIK = true;
    fadeWeight = 1;
    fadeTimeLeft = 0;
    onLookAtStateChanged.Raise(true);
}

void DragonLookAtIKView::DisableLookat(float time)
{
    onLookAtStateChanged.Raise(false);
    if (!(time > 0))
        SwitchOff();
    else if (fadeTimeLeft <= 0 && fadeWeight > 0)
        fadeTimeLeft = time;
}

void DragonLookAtIKView::SwitchOff()
{
    enablePose = enableIK = false;
    fadeWeight = 0;
}

void DragonLookAtIKView::PutBack()
{
    for (BoneData& bone : bones) {
        // Runs without CheckValidity, so entries without a bone have to be skipped here.
        if (!bone.transform) continue;
        bone.transform->SetLocalPosition(bone.position.Unsolved(bone.transform->localPosition()));
        bone.transform->SetLocalRotation(bone.rotation.Unsolved(bone.transform->localRotation()));
    }
}

void DragonLookAtIKView::CommonUpdate()
{
    if (fadeTimeLeft <= 0 || !CheckValidity()) return;
    fadeTimeLeft -= Time::deltaTime;
    if (fadeTimeLeft <= 0)
        SwitchOff();
    else
        fadeWeight = std::min(fadeTimeLeft, 1.0f);
}

void DragonLookAtIKView::CommonLateUpdate()
{
    if (!motionRoot || !CheckValidity() || fadeWeight <= 0) return;
    PutBack();  // where no clip moves the neck, it has kept the look
    // During a fade the look isn't computed anew; the last smoothed one is blended with the
    // current animation.
    if (fadeTimeLeft <= 0) {
        // When the target is gone, the last known position stays in use.
        if (const Ref<Transform> seen = target.Find()) targetPos = seen->position();
        if (enablePose) CalclatePose();
        if (enableIK) CalclateIK();
        Smooth();
    }
    for (BoneData& bone : bones) {
        bone.position.solved = Vector3::Lerp(bone.position.animated, bone.lookPosition, fadeWeight);
        bone.rotation.solved = Quaternion::Lerp(bone.rotation.animated, bone.lookRotation, fadeWeight);
        bone.transform->SetLocalPosition(bone.position.solved);
        bone.transform->SetLocalRotation(bone.rotation.solved);
    }
}

void DragonLookAtIKView::CalclatePose()
{
    // Measured on the ground plane, so the target's height doesn't affect the choice of pose.
    const float angle = Vector2::SignedAngle(motionRoot->forward().XZ(), (targetPos - motionRoot->position()).XZ());
    for (size_t i = 0; i < bones.size(); ++i) TakeRecordedPose(*bones[i].transform, data->boneArray[i].poseArray, angle);
}

void DragonLookAtIKView::CalclateIK()
{
    const Transform& head = *bones[0].transform;
    const LookAtData::FwdDirection headAxis = data->boneArray[0].forwardAxis;
    const Aim headAim{GetForwardVector(&head, headAxis), targetPos - head.position()};

    for (size_t i = 0; i < bones.size(); ++i) {
        Transform& bone = *bones[i].transform;
        // Computed anew for each further bone, because the turns before it may have moved the
        // head.
        const Turn turn = TurnOf(data->boneArray[i], i == 0 ? headAim : RemainingAim(head, headAxis, bone, targetPos));
        bone.SetRotation(turn.rotation * bone.rotation());
        // The next bone helps only when this one hit its limit: with a sideways limit of 30, a
        // target at 20 is left to the first bone, while one at 50 passes the rest on.
        if (!turn.clamped) break;
    }
}

void DragonLookAtIKView::Smooth()
{
    for (size_t i = 0; i < bones.size(); ++i) {
        BoneData& bone = bones[i];
        const float step = globalSpeed * data->boneArray[i].speedFactor * Time::deltaTime;
        // Averaging with the previous weight eases changes of speed: from 0 with a steady step of
        // 0.2, the weight goes 0.1, 0.15, 0.175.
        bone.smoothWeight = Mathx::Clamp01((step + bone.smoothWeight) / 2);
        // Only the rotation is smoothed; the position follows the recorded pose at once.
        bone.lookPosition = bone.transform->localPosition();
        bone.lookRotation = Quaternion::Lerp(bone.lookRotation, bone.transform->localRotation(), bone.smoothWeight);
    }
}

}
