#pragma once

#include "character/animation/ik/ik_solver.h"

namespace Draxen::IK
{

/// Bends thigh, calf and foot, and the toe if it is active, so that the last of them reaches the target.
class IKSolverLeg : public IKSolver
{
public:
    /// The knee bends in the plane of the animation, or in that of the initiation turned with the root.
    enum class BendUpdateMode : int { Animation, Root };
    /// The axis of the root that a new bend normal must point against, which keeps the knee from flipping.
    enum class RootCheckDir : int { NONE, X_DIR, Y_DIR, Z_DIR };

    bool isActiveToe = false;
    RootCheckDir rootLeftDir = RootCheckDir::NONE;
    BendUpdateMode bendUpdateMode = BendUpdateMode::Animation;
    Vector3 heelPositionOffset, footPositionOffset;  // in world space
    Quaternion footRotationOffset;
    float swivelOffset = 0;  // degrees, of the knee about the line from hip to foot

    IKSolverLeg() : IKSolver(4) {}
    /// All four bones are needed, also with an inactive toe. Returns `initiated`.
    bool SetChain(Transform* thigh, Transform* calf, Transform* foot, Transform* toe, Transform* characterRoot);
    const Bone& lastBone() const { return bones[lastJoint()]; }

    using IKSolver::IsValid;
    bool IsValid(std::string& message) const override;

private:
    enum Joint : size_t { Thigh, Calf, Foot, Toe };

    void OnInitiate() override;
    void OnUpdate() override;
    void Read();
    void PreSolve();
    void UpdateBendNormal();
    void ApplyOffset();
    void ApplyPositionOffset(Vector3 offset, float weight);
    void ApplyRotationOffset(Quaternion offset, float weight);
    void Solve();
    void Untwist(Joint joint, const Quaternion& relativeToParent);
    void Write();
    void DrawLine(bool drawReadPosition, const Color& color) const;
    Vector3 NormalOf(Joint first, Joint second, Joint third) const;
    Joint lastJoint() const { return isActiveToe ? Toe : Foot; }

    Vector3 bendNormal, oriBendNormal;
    Quaternion defaultRootRotation;
    Vector3 footPosition, lastBonePosition;  // where this solve takes them
    Quaternion footRotation, lastBoneRotation;
    Quaternion calfRelToThigh, footRelToCalf;  // before the solve
};

}
