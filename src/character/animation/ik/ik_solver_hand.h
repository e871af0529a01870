#pragma once

#include "entities/names.h"
#include "host/object/object.h"
#include "host/object/values.h"

namespace Draxen::IK
{

/// Bends an arm so that its hand reaches a target.
class IKSolverHand : public Shared
{
public:
    enum class BendModifier : int { Default, Animation, Target, Parent, Arm };

    // TODO(character/animation): solve the chain
    bool SetChain(Transform* upperArm, Transform* forearm, Transform* hand, Transform* root) { return false; }
    void LateUpdate() {}

    Vector3 IKPosition;
    Quaternion IKRotation;
    float IKPositionWeight = 0, IKRotationWeight = 0;
    BendModifier bendModifier = BendModifier::Animation;
};

}
