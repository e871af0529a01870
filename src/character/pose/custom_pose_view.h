#pragma once

#include "character/pose/custom_pose_constraint_fixer.h"
#include "character/pose/custom_pose_ik_config.h"
#include "entities/names.h"
#include "host/maths/quaternion.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"

#include <optional>

namespace Draxen::IK
{
class IKSolverHand;
}

namespace Draxen::Game
{

/// A bone's local pose as the scripts gave it.
struct CustomBodyPoseBoneInfo {
    Vector3 pos;
    Vector3 rot{999999, 999999, 999999};  // degrees

    bool IsValidBoneInfo() const { return rot.x < 9999; }
};

/// Lets the player pose one model: freezes it in a base pose, and then writes, drags, clamps and reads its bones.
/// Bones that the skeleton lacks keep their places: they are passed over, and dumped as zeros.
class CustomPoseView : public Shared
{
public:
    using Dump = std::optional<std::vector<Vector3>>;  // none until the bones have been looked up

    Callback<void()> actionOnEnterCustomPoseMode, actionOnQuitCustomPoseMode;

    explicit CustomPoseView(ModelView* modelView);
    ~CustomPoseView() override;

    // ---- Pose mode
    bool isInCustomPoseMode() const { return isInCustomPoseMode_; }
    int physiqueId() const;
    /// The mode is reached two frame ends after the clip has loaded. Without a name the physique's base pose is played.
    void EnterCustomPoseMode(const std::string& posAnimName, float normalizedTime, bool force);
    void QuitCustomPoseMode();
    void OnSkeletonChange();

    // ---- Poses
    void LoadBodyBoneInfoFromShareMem(bool autoPlay, bool withPos);
    void LoadHandPoseBoneInfoFromShareMem(bool autoPlay, bool withPos);
    void RefreshAllPose(bool withPos);
    void RefreshBodyPose(bool withPos) { Apply(body, withPos); }
    void RefreshHandPose(bool withPos) { Apply(hands, withPos); }
    Dump DumpBodyBoneInfo(bool withPos) const { return DumpLocal(body, withPos); }
    Dump DumpHandBoneInfo(bool withPos) const { return DumpLocal(hands, withPos); }
    Dump DumpBodyBoneWorldPos() const;
    Ref<Transform> GetBodyBoneById(int index);  // counts from 0, unlike the ids below
    Ref<Transform> GetBoneAtTheBottom() const;

    // ---- Dragging a bone
    void ResetBoneIkCfgs() { CustomPoseIkConfig::ResetBonesConfig(); }
    void SetBoneIkSolveType(int boneId, int solveType);
    void SetIkBoneByBoneId(int id);
    void SetIkBendMode(int bendMode);
    void SetIKWeight(float positionWeight, float rotationWeight);
    void SetIKTarget(Vector3 targetPos, const Quaternion& targetRotation, bool autoCal);
    void CalBoneIk();

    // ---- Clamping
    void FixAllBone();
    void FixSingleBoneById(int id);
    void FixIkChainByBoneId(int id);  // and the chain of the selected bone

    static void Describe(TypeBuilder<CustomPoseView>& t);

private:
    /// The body or the fingers of both hands, with the pose that was last loaded for them.
    struct BoneSet {
        std::array<Ref<Transform>, BODY_BONE_TOTAL_CNT> bones;
        std::array<CustomBodyPoseBoneInfo, BODY_BONE_TOTAL_CNT> pose;
    };

    Ref<AnimatorView> animatorView() const;
    Ref<Transform> skeletonRoot() const;
    void InitBones();
    void FindFingers();
    bool ShowPose() const;  // without what glances and reaching hands add; false until the bones have been looked up

    void OnClipChange();
    Routine JumpAndFreeze();
    void StopListening();
    void CancelEntry();
    void ResumeAnimation();
    void LeaveMode();

    static void Load(BoneSet& set, bool withPos);
    void Apply(const BoneSet& set, bool withPos);
    Dump DumpLocal(const BoneSet& set, bool withPos) const;
    Transform* BodyBoneOf(int id) const { return body.bones[BodyBoneIndex(id)].Get(); }

    Ref<ModelView> modelView;
    bool isEntering = false, isInCustomPoseMode_ = false;
    bool hasBasePose = false;  // the mode begins only when its clip plays
    float basePoseAnimNormalizedTime = 0;
    RoutineRef jumpAndFreeze;

    bool boneInited = false;
    BoneSet body, hands;
    std::array<Ref<Transform>, 2> toes;
    std::vector<std::tuple<Ref<Transform>, Vector3, Quaternion>> basePose;  // where its bones stood as the mode began
    CustomPoseConstraintFixer constraintFixer{body.bones};

    Held<IK::IKSolverHand> ikSolver;
    int curIkBoneId = 0;
    std::shared_ptr<const CustomPoseBoneIkConfig> curIkCfg;
    Vector3 ikTargetPos;
    Quaternion ikTargetRot;
};

}
