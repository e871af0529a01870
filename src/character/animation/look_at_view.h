#pragma once

#include "character/animation/ik/ilookat_view.h"
#include "character/animation/look/look_at_ik_view.h"
#include "character/animation/lookat_eyeball_view.h"
#include "character/model/kept_bone.h"

namespace Draxen::Game
{

/// Decides when a character looks at the camera or at its target, and has its head and eyes turned there.
class LookAtView : public IK::ILookatView
{
public:
    Held<LookatEyeballView> lookatEyeballView;  // once the data fits the skeleton
    Ref<GameObject> privateLookTargetObj;       // destroyed with the view

    static void Clear();  // forgets the data that all views share

    void Initialize(host::Transform* modelRoot, ModelView* modelView, std::string_view name) override;
    void Initialize(host::Transform* skeletonRoot, std::string_view name);  // for an actor without a model view
    void SetOfflineModeStuff(host::Transform* skeletonRoot, host::Transform* avatarRoot);
    void OnDestroyView() override;

    bool enabled() const override { return isOn || AreEyesBusy(); }
    bool isHighQualityLookAt() const { return curData && !curData->isSimplify; }
    bool isEyeFollowTarget() const { return curData && curData->isEyeFollowTarget; }
    Ref<host::Transform> LookFrom() const { return lookFrom; }
    Ref<host::Transform> Transform() const { return transform; }

    void EnableLookat() override { SetLookAtEnable(true); }
    void DisableLookat(float) override { SetLookAtEnable(false); }  // the data says how long the head takes
    void SetLookAtEnable(bool value);
    void DisableLookAt();  // the view stays enabled until the head is back
    void SetLookAtTarget(host::Transform* target, float blendSpeed) override;
    void SetLookAtCamera(host::Transform* camera) override;
    void ForceLookAt();
    void ForceIgnoreSmooth(bool ignore);
    void ResetBoneDataRotation();
    void SetZhayanAnimation(std::string_view name, float crossFadeTime) override;
    void PlayBlinkOnce();

    void CommonUpdate() override;
    void CommonLateUpdate() override;
    void PutBack() override;
    void OnAnimationClipChangeCallBack() override;

private:
    Ref<host::Transform> GetSkeletonRootTransform() const;
    void Bind(host::Transform* root, std::string_view name);
    void ReInitIKView();
    bool AreEyesBusy() const { return lookatEyeballView && lookatEyeballView->IsEnableEyeballLogic(); }

    void UpdateHead();
    void ClosingUpdate();
    void UpdateLookAtTarget();
    void HighQualityLookAtUpdate();
    void LowLookAtUpdate();
    void TurnToTarget();
    void DisallowLookAt(bool immediate);
    void UpdateEyeDialtScale();

    bool CheckPassAngle() const;
    bool PassesAnimationFilter() const;
    bool IsIdle() const;
    // These three advance their own timers.
    bool IsTargetMoveOrBodyRotate(Vector3 target);
    bool CheckIsOverHeadReturnTime();
    bool CheckIsEnableByIdleOrAnimation();

    Ref<ModelView> modelView;
    Ref<IK::LookAtData> curData;
    std::optional<IK::LookAtIKView> IKView;
    Ref<host::Transform> transform, skeletonRootTran, avatarRootTran;
    Ref<host::Transform> lookFrom, lookTo, targetCameraTran;
    KeptNode targetSelectedTran;

    bool isOn = false;
    bool allowLookAt = false;  // the head is turned to `lookTo`
    bool inDisableAnimation = false;
    bool isBeginStop = false;
    float curDisableTimer = 0;  // seconds left
    float curStopTimer = 0;     // seconds passed

    bool isTargetMoveOrBodyRotate = false;
    bool hasHeadReturned = false;  // bored by a target that stands still
    float lookToStayTimer = 0, lookToMoveRecheckTimer = 0;
    Vector3 preLookToPos;
    Quaternion preBodyRotation;

    std::string blinkClip;
    float blinkFadeTime = 0;
};

}
