/*
 * Solves a leg so that its last joint, the toe when active and otherwise the foot, reaches
 * IKPosition and IKRotation. An update copies the animated pose into the bones, derives goals for
 * the foot, the last bone and the bend normal, shifts them by weights and offsets, bends the bones
 * to meet them and writes the result back. The goals are members that one step leaves for the
 * next, so the steps of OnUpdate depend on their order. The normal and root rotation kept by
 * OnInitiate give the knee a direction when the animation offers none.
 */
#include "character/animation/ik/ik_solver_leg.h"

#include "character/animation/ik/ik_solver_util.h"
#include "host/render/debug_lines.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::IK
{

static constexpr float StraightLeg = 0.001f;  // the normal of a leg that bends less has no direction

bool IKSolverLeg::SetChain(Transform* thigh, Transform* calf, Transform* foot, Transform* toe, Transform* characterRoot)
{
    bones[Thigh].transform = thigh;
    bones[Calf].transform = calf;
    bones[Foot].transform = foot;
    bones[Toe].transform = toe;
    Initiate(characterRoot);
    return initiated();
}

bool IKSolverLeg::IsValid(std::string& message) const
{
    if (!HasAllBones()) {
        message = "Please assign all bone slots of the Leg IK solver.";
        return false;
    }
    if (const Ref<Transform> duplicate = IKSolverUtil::ContainsDuplicateBone(bones)) {
        message = std::string(duplicate->name()) + " is represented multiple times in the LegIK.";
        return false;
    }
    return true;
}

void IKSolverLeg::OnInitiate()
{
    Read();
    // With the target on the pose just read, the leg has nothing to reach for until a new target
    // is set.
    IKPosition = lastBonePosition;
    IKRotation = lastBoneRotation;
    oriBendNormal = NormalOf(Thigh, Calf, Foot);
    // The normal's length is both segment lengths times the sine of the bend: with segments of
    // 0.4, a bend below about 0.36 degrees falls under 0.001.
    if (oriBendNormal.Length() < StraightLeg) oriBendNormal = root->right();  // a straight leg has no plane
    defaultRootRotation = root->rotation();
}

void IKSolverLeg::OnUpdate()
{
    // This weight gates the whole solve: at zero, the rotation weight and the offsets have no
    // effect either.
    if (IKPositionWeight <= 0) return;
    Read();
    PreSolve();
    ApplyOffset();
    Solve();
    Write();
}

void IKSolverLeg::Read()
{
    for (size_t joint = Thigh; joint <= lastJoint(); ++joint) bones[joint].Read();
    IKSolverUtil::CalculateBoneLengthAndAxis(bones);
    footPosition = bones[Foot].solverPosition;
    footRotation = bones[Foot].solverRotation;
    lastBonePosition = lastBone().solverPosition;
    lastBoneRotation = lastBone().solverRotation;
    DrawLine(true, {1, 0, 0, 1});
}

void IKSolverLeg::PreSolve()
{
    ApplyRotationOffset(IKSolverUtil::FromToRotation(lastBoneRotation, IKRotation), IKRotationWeight);
    ApplyPositionOffset(IKPosition - lastBonePosition, IKPositionWeight);
    // Taken while the bones still hold the animated pose, because Solve changes them and Untwist
    // needs the old relation.
    calfRelToThigh = bones[Thigh].solverRotation.Inverse() * bones[Calf].solverRotation;
    footRelToCalf = bones[Calf].solverRotation.Inverse() * bones[Foot].solverRotation;
    // Sets bendNormal afresh, replacing the turn that the target rotation gave it above; the
    // offsets applied later do turn it.
    UpdateBendNormal();
}

void IKSolverLeg::UpdateBendNormal()
{
    bendNormal = root->rotation() * defaultRootRotation.Inverse() * oriBendNormal;
    if (bendUpdateMode != BendUpdateMode::Animation) return;
    const Vector3 animated = NormalOf(Thigh, Calf, Foot);
    Vector3 side = animated;  // where the normal points unless the knee has flipped
    if (rootLeftDir == RootCheckDir::X_DIR) side = -root->right();
    if (rootLeftDir == RootCheckDir::Y_DIR) side = -root->up();
    if (rootLeftDir == RootCheckDir::Z_DIR) side = -root->forward();
    // With NONE this product is the normal's own length, so only a nearly straight leg fails. With
    // X_DIR and a root right of (1, 0, 0), a normal of (-0.05, 0, 0) gives 0.05 and is taken;
    // (0.05, 0, 0) gives -0.05, and the normal turned with the root stays.
    if (Vector3::Dot(animated, side.Normalized()) > StraightLeg) bendNormal = animated;
}

void IKSolverLeg::ApplyOffset()
{
    if (footPositionOffset != Vector3::Zero) ApplyPositionOffset(footPositionOffset, 1);
    ApplyRotationOffset(footRotationOffset, 1);
    if (heelPositionOffset != Vector3::Zero) {
        const Vector3 toFoot = footPosition - lastBonePosition;
        // Swings the foot on an arc about the last bone, whose own goal stays put.
        const Quaternion heel = Quaternion::FromTo(toFoot, toFoot + heelPositionOffset);
        footPosition = lastBonePosition + heel * toFoot;
        footRotation = heel * footRotation;
    }
    if (swivelOffset != 0) {
        Bone& thigh = bones[Thigh];
        bendNormal = Quaternion::AngleAxis(swivelOffset, thigh.solverPosition - lastBone().solverPosition) * bendNormal;
        // This axis points down to the knee and the one above points up to the hip, so opposite
        // signs twist the thigh the same way as the knee swings.
        thigh.solverRotation = Quaternion::AngleAxis(-swivelOffset, thigh.solverRotation * thigh.axis) * thigh.solverRotation;
    }
}

void IKSolverLeg::ApplyPositionOffset(Vector3 offset, float weight)
{
    if (weight <= 0) return;
    footPosition += offset * weight;
    lastBonePosition += offset * weight;
}

void IKSolverLeg::ApplyRotationOffset(Quaternion offset, float weight)
{
    if (weight <= 0 || offset == Quaternion::Identity) return;
    if (weight < 1) offset = Quaternion::Lerp(Quaternion::Identity, offset, weight);
    footRotation = offset * footRotation;
    lastBoneRotation = offset * lastBoneRotation;
    bendNormal = offset * bendNormal;
    footPosition = lastBonePosition + offset * (footPosition - lastBonePosition);
}

void IKSolverLeg::Solve()
{
    IKSolverUtil::SolveTrigonometric(bones, Thigh, Calf, Foot, footPosition, bendNormal, 1);
    IKSolverUtil::RotateAroundPoint(bones, Foot, bones[Foot].solverPosition,
                                    IKSolverUtil::FromToRotation(bones[Foot].solverRotation, footRotation));
    if (isActiveToe) {
        // Treats hip to foot as one stiff bone and foot to toe as the second. The knee keeps its
        // bend, as the thigh's turn carries the later bones along.
        IKSolverUtil::SolveTrigonometric(bones, Thigh, Foot, Toe, lastBonePosition, NormalOf(Thigh, Foot, Toe), 1);
        // The calf goes first, because the foot's twist is rebuilt from the calf's new rotation.
        Untwist(Calf, calfRelToThigh);
        Untwist(Foot, footRelToCalf);
    }
    bones[lastJoint()].solverRotation = lastBoneRotation;
}

/// Gives a bone its animated twist against its parent, still pointing at its child.
void IKSolverLeg::Untwist(Joint joint, const Quaternion& relativeToParent)
{
    Bone& bone = bones[joint];
    const Quaternion animated = bones[joint - 1].solverRotation * relativeToParent;
    bone.solverRotation =
        Quaternion::FromTo(animated * bone.axis, bones[joint + 1].solverPosition - bone.solverPosition) * animated;
}

void IKSolverLeg::Write()
{
    // Only the rotation is set here, so the solve doesn't move the hip.
    bones[Thigh].transform->SetRotation(bones[Thigh].solverRotation);
    for (size_t joint = Calf; joint <= lastJoint(); ++joint) bones[joint].Write();
    DrawLine(false, {0, 1, 0, 1});
}

void IKSolverLeg::DrawLine(bool drawReadPosition, const Color& color) const
{
    if (!isDrawDebugLine) return;
    const auto position = drawReadPosition ? &Bone::readPosition : &Bone::solverPosition;
    for (size_t joint = Thigh; joint < lastJoint(); ++joint) {
        DebugLines::Add(bones[joint].*position, bones[joint + 1].*position, color, Time::deltaTime, false);
    }
}

Vector3 IKSolverLeg::NormalOf(Joint first, Joint second, Joint third) const
{
    return IKSolverUtil::GetBendNormal(bones[first].solverPosition, bones[second].solverPosition, bones[third].solverPosition);
}

}
