#pragma once

#include "character/animation/ik/animated_value.h"
#include "character/animation/look/aiming.h"

namespace Draxen::IK
{

/// Turns head, neck and spine, one after the other and each within its limits, to a point, and blends that in and out.
class LookAtIKView
{
public:
    bool forceProcess = false;  // the next `LateUpdate` doesn't smooth
    float customSpeed = 1;      // 0: never smooth

    void Init(LookAtData* lookAtData, const Transform* skeletonRoot);
    bool IsValid() const;  // every bone of the chain is there
    bool isImediate() const { return forceProcess || customSpeed <= 0; }
    void SetIsImediate(bool immediate) { customSpeed = immediate ? 0 : 1; }

    Ref<Transform> GetFirstBone() const;
    Vector3 GetFirstBoneForward() const;
    void RefreshTargetPos(Vector3 lookToPos) { targetPos = lookToPos; }
    void ResetLookatTarget();  // to where the face points

    void EnableLookat();
    void DisableLookat(float time);  // a second for 0
    void DisableLookatImediate() { DisableLookat(0); }
    void ResetBoneDataRotation();

    void Update();      // before the animation: gives the bones their animated pose back
    void LateUpdate();  // after it

private:
    using BoneSettings = LookAtData::PerfectLookAtData;

    /// All rotations are local.
    struct BoneData {
        Ref<Transform> transform;
        std::shared_ptr<Game::AnimatedValue<Quaternion>> pose;
        Quaternion rest;            // as the animation and earlier views left it
        Quaternion actualRotation;  // applied last
        Quaternion originRotation;  // when the blend began
        bool isActive = false;
        float blendTime = 1, blendTimeLeft = 0;

        void Reset();
        void SetActive(bool active, float time);
        void Follow(const Quaternion& solved, float maxAngle);
    };

    void Solve();
    // These return whether the target is reached.
    static bool ClampAnglePerBone(Transform& bone, const BoneSettings& settings, const Aim& aim);
    static bool LerpAxisPerBone(Transform& bone, const BoneSettings& settings, const Aim& aim);
    void Smooth();

    Ref<LookAtData> data;
    std::vector<BoneData> bones;  // in the order of the data's
    Vector3 targetPos;
    bool enabled = false;
};

}
