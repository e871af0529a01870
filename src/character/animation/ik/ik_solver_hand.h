#pragma once

#include "character/animation/ik/animated_value.h"
#include "character/animation/ik/ik_solver.h"

namespace Draxen::IK
{

/// Bends an arm so that its hand reaches a target.
class IKSolverHand : public IKSolver
{
public:
    enum class HandType : int { LeftHand, RightHand };
    /// The elbow bends as at the initiation, as animated, turned with the target or the shoulder, or as an arm would.
    enum class BendModifier : int { Default, Animation, Target, Parent, Arm };

    BendModifier bendModifier = BendModifier::Animation;
    float bendModifierWeight = 1;
    HandType curHandType = HandType::LeftHand;

    IKSolverHand() : IKSolver(3) {}
    /// Initiates only when a bone differs. Returns `initiated`.
    bool SetChain(Transform* upperArm, Transform* forearm, Transform* hand, Transform* characterRoot);

    void PutBack();  // before the animation, which needn't move the arm

    using IKSolver::IsValid;
    bool IsValid(std::string& message) const override;

private:
    enum Joint : size_t { UpperArm, Forearm, Hand };

    void OnInitiate() override;
    void OnUpdate() override;
    Vector3 ChooseBendNormal() const;
    Vector3 AnatomicBendNormal(const Quaternion& shoulder) const;

    Vector3 bendNormal = Vector3::Right;
    Game::AnimatedValue<Quaternion> rotations[3];  // of the bones

    // As at the initiation
    Vector3 defaultBendNormal = Vector3::Right;
    Vector3 defaultLocalBendNormal;  // in the upper arm's frame
    Quaternion bone3DefaultRotation, defaultRootRotation;
    Quaternion parentDefaultRotation;  // relative to the root
};

}
