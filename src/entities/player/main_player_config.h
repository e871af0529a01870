#pragma once

#include "entities/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"

namespace Draxen::Entites
{

/// The tuning of the main player's movement and of hit feedback. Curves run over a time of 0 to 1.
class MainPlayerConfig : public Component
{
public:
    // the damage shake, sideways and forward
    AnimationCurve hitXCurve1, hitXCurve2, hitXCurve3, hitXCurve4;
    AnimationCurve hitYCurve1, hitYCurve2, hitYCurve3, hitYCurve4;
    std::vector<AnimationCurve> hitXCurves, hitYCurves;  // the same, from the component's first frame on
    AnimationCurve knockDownHitCurve;

    // slowing down after a sprint, and after a jump from one
    AnimationCurve sprintSpeedDownCurve, sprintJumpDownCurve;

    // the roll while dodging
    float dodgeEulerZRatio = 5.5f;
    float dodgeEulerMaxDiffZ = 2;     // degrees a frame
    float dodgeEulerMinDiffZ = 1;     // a smaller difference changes nothing
    float dodgeEulerRevertRatio = 6;  // a second, without stick input
    float dodgeEulerDecrease = 1.3f;  // when the turn slows

    // The asset has these too; the client reads none of them.
    AnimationCurve damageNumberOffsetCurve;
    AnimationCurve sprintJumpVertialCurve, sprintJumpHorizontalCurve;
    AnimationCurve dodgeJumpStartVertialCurve, dodgeJumpStartHorizontalCurve;
    AnimationCurve dodgeJumpVertialCurve, dodgeJumpHorizontalCurve;
    AnimationCurve dodgeJumpFourthVertialCurve, dodgeJumpFourthHorizontalCurve;
    AnimationCurve dodgeJumpShortCurve, dodgeJumpLongCurve;
    AnimationCurve dodgeJumpShowVertialCurve, dodgeJumpShowHorizontalCurve;
    AnimationCurve dodgeDashHorizontalCurve, dodgeRollHorizontalCurve;
    AnimationCurve dodgeDashReadyCurve, dodgeDashEndCurve;
    std::vector<AnimationCurve> deadRagdollVerticalCurve, deadRagdollHorizontalCurve;

    static void Describe(TypeBuilder<MainPlayerConfig>& t);

protected:
    void Start() override;
};

}
