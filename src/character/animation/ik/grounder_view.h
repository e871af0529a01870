#pragma once

#include "character/animation/ik/grounder_basic.h"
#include "character/animation/ik/grounding.h"
#include "character/animation/names.h"

namespace Draxen::Game
{

/// Puts the main player's feet on uneven ground while he stands still, and tells the camera how far the pelvis sank.
class GrounderView : public GrounderBasic
{
public:
    void Initiate(Transform* skeletonTran, AnimatorView* animator, int physicsID);
    void CommonUpdate();
    void CommonLateUpdate();
    void DestroyView();  // it can be initiated again

    bool CheckIsEnable();  // destroys the view when a leg has lost a bone
    void LegIKUpdateProperty();

    Ref<AnimatorView> animatorView;  // grounding works only during some of its clips

private:
    struct Leg {
        Ref<Transform> foot;      // the toe when that is active
        Quaternion footRotation;  // before the solve
    };

    void InitiateGrounding();
    bool IsPlayerMoving();
    bool IsOnStep() const;
    void OnPreSolverUpdate();
    void OnPostSolverUpdate();

    Ref<IK::FootIKData> footData;
    Ref<Transform> pelvis;
    IK::Grounding groundSolver;
    std::vector<Held<IK::IKSolverLeg>> legSolvers;
    std::vector<Leg> legs;
    AnimatedValue<Vector3> pelvisPosition;
    float preWeight = 0;
    float updateRayCastTimer = 0;  // seconds; -1 while moving, then falling from 1.1 to 0.2
    bool isUpdateRayCast = false;  // casts were requested in this frame
};

}
