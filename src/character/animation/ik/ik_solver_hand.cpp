/*
 * Bends an arm towards a target, with a choice of what steers the elbow. SetChain binds the three
 * bones and records their pose at that moment. LateUpdate in the base class then calls OnUpdate,
 * which picks a bend normal, solves the chain and writes rotations only. The bend modes measure
 * turns from the recorded pose, so it matters when the chain is set. OnUpdate also keeps each
 * bone's rotation before and after the solve, and PutBack works from those pairs.
 */
#include "character/animation/ik/ik_solver_hand.h"

#include "character/animation/ik/ik_solver_util.h"
#include "host/scene/transform.h"

namespace Draxen::IK
{

namespace
{

/// The axis that a right elbow bends about when the target lies in a direction from the shoulder.
struct AxisDirection {
    Vector3 direction, axis;
};

constexpr AxisDirection axisDirections[] = {
    {{0.5f, 0, -0.2f}, {-0.5f, -1, 1}},
    {{-0.5f, -1, -0.2f}, {0, 0.5f, -1}},
    {{-0.5f, -0.5f, 1}, {-1, -1, -1}},
};

float InOutQuintic(float t)
{
    return t * t * t * (6 * t * t - 15 * t + 10);
}

}

// Initiates only on a change of bones; doing so on each call could record an already bent arm as
// the default pose.
bool IKSolverHand::SetChain(Transform* upperArm, Transform* forearm, Transform* hand, Transform* characterRoot)
{
    if (bones[UpperArm].transform.Get() != upperArm || bones[Forearm].transform.Get() != forearm ||
        bones[Hand].transform.Get() != hand) {
        bones[UpperArm].transform = upperArm;
        bones[Forearm].transform = forearm;
        bones[Hand].transform = hand;
        Initiate(characterRoot);
    }
    return initiated();
}

bool IKSolverHand::IsValid(std::string&) const
{
    return HasAllBones() && !IKSolverUtil::ContainsDuplicateBone(bones);
}

void IKSolverHand::OnInitiate()
{
    const Transform& upperArm = *bones[UpperArm].transform;
    IKPosition = bones[Hand].transform->position();
    IKRotation = bone3DefaultRotation = bones[Hand].transform->rotation();
    defaultRootRotation = root->rotation();
    if (upperArm.parent()) parentDefaultRotation = defaultRootRotation.Inverse() * upperArm.parent()->rotation();

    const Vector3 normal = IKSolverUtil::GetBendNormal(upperArm.position(), bones[Forearm].transform->position(), IKPosition);
    // A zero normal gives no axis to bend about, so the one held before stays, or Vector3::Right
    // if that is zero too.
    if (normal != Vector3::Zero) bendNormal = normal;
    if (bendNormal == Vector3::Zero) bendNormal = Vector3::Right;
    defaultBendNormal = bendNormal;
    defaultLocalBendNormal = upperArm.rotation().Inverse() * bendNormal;
}

void IKSolverHand::OnUpdate()
{
    // A position weight of 0 goes on, since the hand may still have to turn.
    if (IKPositionWeight < 0 || !IsValid()) return;
    for (size_t i = 0; i < bones.size(); ++i) rotations[i].animated = bones[i].transform->localRotation();
    for (Bone& bone : bones) bone.Read();
    bendNormal = ChooseBendNormal();
    IKSolverUtil::SolveTrigonometric(bones, UpperArm, Forearm, Hand, IKPosition, bendNormal, IKPositionWeight);
    for (const Bone& bone : bones) bone.transform->SetRotation(bone.solverRotation);  // written positions would drift

    Transform& hand = *bones[Hand].transform;
    // Comes after the arm is written, because turning the upper bones carries the hand along.
    if (IKRotationWeight > 0) hand.SetRotation(Quaternion::Slerp(hand.rotation(), IKRotation, IKRotationWeight));
    for (size_t i = 0; i < bones.size(); ++i) rotations[i].solved = bones[i].transform->localRotation();
}

void IKSolverHand::PutBack()
{
    for (size_t i = 0; i < bones.size() && IsValid(); ++i) {
        Transform& bone = *bones[i].transform;
        bone.SetLocalRotation(rotations[i].Unsolved(bone.localRotation()));
    }
}

// Blends by bendModifierWeight from the default normal, turned with the body, to that of the mode.
// Without a parent bone, Parent and Arm keep the normal of the last solve.
Vector3 IKSolverHand::ChooseBendNormal() const
{
    const Quaternion bodyTurn = root->rotation() * defaultRootRotation.Inverse();
    const Vector3 atRest = bodyTurn * defaultBendNormal;
    const auto towards = [&](Vector3 normal) { return Vector3::Lerp(atRest, normal, bendModifierWeight); };
    const auto turnedBy = [&](const Quaternion& turn) {
        return Quaternion::Slerp(bodyTurn, turn, bendModifierWeight) * defaultBendNormal;
    };
    const Transform& upperArm = *bones[UpperArm].transform;

    switch (bendModifier) {
        case BendModifier::Default: return atRest;
        case BendModifier::Animation: return towards(upperArm.rotation() * defaultLocalBendNormal);
        case BendModifier::Target: return turnedBy(IKRotation * bone3DefaultRotation.Inverse());
        case BendModifier::Parent:
        case BendModifier::Arm:
            if (!upperArm.parent()) break;
            // In the default pose this equals defaultRootRotation, so it carries the character's
            // axes along with the shoulder.
            const Quaternion shoulder = upperArm.parent()->rotation() * parentDefaultRotation.Inverse();
            if (bendModifier == BendModifier::Arm) return towards(AnatomicBendNormal(shoulder));
            return turnedBy(shoulder * defaultRootRotation.Inverse());
    }
    return bendNormal;
}

// The table is for a right arm, so a left one is mirrored in x, looked up and mirrored back. An
// axis of turning mirrors the other way from a direction: x stays, while y and z change sign.
Vector3 IKSolverHand::AnatomicBendNormal(const Quaternion& shoulder) const
{
    const bool isMirrored = curHandType == HandType::LeftHand;
    Vector3 toTarget = shoulder.Inverse() * (IKPosition - bones[UpperArm].readPosition).Normalized();
    if (isMirrored) toTarget.x = -toTarget.x;

    Vector3 normal = Vector3::Left;
    for (const auto& [direction, axis] : axisDirections) {
        // A target 90 degrees or more off a direction leaves the normal alone, and one right on it
        // takes that axis in full, so later entries can override earlier ones.
        const float nearness = Mathx::Clamp01(Vector3::Dot(toTarget, direction.Normalized()));
        normal = Vector3::Slerp(normal, axis.Normalized(), InOutQuintic(nearness));
    }
    return shoulder * (isMirrored ? Vector3{normal.x, -normal.y, -normal.z} : normal);
}

}
