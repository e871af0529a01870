#pragma once

#include "character/animation/look/look_at_data.h"
#include "entities/names.h"
#include "host/maths/values.h"

#include <array>

namespace Draxen::Game
{

/// Moves a character's eyes: they follow the target, glance at it now and then, and wander a little.
/// It turns two pairs of control bones; the eyeballs are drawn after the first child of each rotate control.
class LookatEyeballView : public Shared
{
public:
    static constexpr std::string_view BN_EYE_ROTATE_L = "Eyeball_Rotate_L", BN_EYE_ROTATE_R = "Eyeball_Rotate_R";
    static constexpr std::string_view BN_EYE_RANDOM_L = "Avatar_Eye_Eyeball_L", BN_EYE_RANDOM_R = "Avatar_Eye_Eyeball_R";

    void SetLookatData(Transform* lookTo, Transform* lookFrom, IK::LookAtData* data);
    void SettLookToTran(const Ref<Transform>& target) { lookTo = target; }
    void SetEyeBallTransformBySkeleton(SkeletonView* skeletonView, Transform* skeletonRoot, Transform* avatarRoot);
    void DestroyView() { ResetAllEyeballLookAtImmediate(); }

    void SetEnableLookToTarget(bool enable, bool resetImmediate);
    void SetEyeEffectEnable(bool enable);  // wandering and glances
    void SetEyeballRandomEnable(bool enable);
    void SetEyeballRandomLookatPlayerEnable(bool enable);
    void SetHoriClampScale(float clampScale, float clampSpeed);
    void SetMoveCamOrRotateBodyState(bool moves) { isMoveCamOrRotateBody = moves; }
    void ResetAllEyeballLookAtImmediate();

    bool IsEnableEyeballLogic() const;
    void UpdateEyeBallLogic();  // after the animation
    void UpdateEyeBallBnImmediate() { TurnEyeballs(1); }

private:
    using Pair = std::array<Ref<Transform>, 2>;  // left, right

    /// Both bones or neither, with the local rotations that they had when they were bound.
    struct Controls {
        Pair bones;
        std::array<Quaternion, 2> rest;

        bool IsBound() const { return bones[0] && bones[1]; }
        void Bind(const Pair& pair);
        void Restore() const;
    };

    void EyeballInit(const Pair& eyeballBones, const Pair& rotateBones, const Pair& randomBones);
    void ResetEyeballLookAt();
    void ResetEyeballLookAtSlow();
    void UpdateGlance();
    void UpdateEyeballRotationToTarget();
    void ClampToLimits(Transform& control, const Quaternion& rest) const;
    void EyeBallRandomLateUpdate();
    Quaternion WanderingFrom(const Quaternion& rest) const;
    void UpdateEyeBallBn();
    void TurnEyeballs(float share);

    Ref<IK::LookAtData> curData;
    Ref<Transform> lookTo, lookFrom;
    Pair eyeballs;
    Controls rotates, randoms;

    bool isEnableLookToTarget = false, isResettingLookToTarget = false;
    bool isEnableRandomLookatPlayer = false, isEnableEyeRandom = false;
    bool isGlancing = false;
    bool isMoveCamOrRotateBody = false;
    float eyeRandomTimer = 0;
    float eyeStayTimer = 0;  // counts up to a glance, and down during one
    float targetHoriClampScale = 1, curHoriClampScale = 1, curHoriSpeed = 0;
};

}
