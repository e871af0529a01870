#pragma once

#include "character/face/sculpting/facial_data.h"
#include "character/face/sculpting/local_pose.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"

#include <array>

namespace Draxen::Face
{

/// Sculpts a face through a rig of handles ("avatars") on its head: records move the handles, and constraints copy their poses
/// onto the face's bones. A side is 0 for a handle and its mirrored twin, 1 for the handle and 2 for the twin.
class FacialAdjustView : public Shared
{
public:
    static constexpr std::string_view AVATAR_ROOT_NAME = "PtCon_Head_Center";
    static constexpr std::string_view EYE_BALL_GROUP_NAME = "PtGrp_Eye_", EYE_BALL_PTCON_NAME = "Eyeball_Rotate";
    static constexpr std::string_view CONTROLLER_GROUP_NAME = "PtGrp";  // such handles can't be picked

    struct Handle {
        Ref<Transform> tran;
        Vector3 restPosition;
        Quaternion restRotation;
    };
    struct AvatarData {
        Handle main, mirror;
    };

    bool isInit = false;
    OrderedMap<int, AvatarData> avatarDataDic;

    /// Builds the rig, if the face is one that players may sculpt. A node that is missing is logged, and ends it.
    void Init(Transform* root, Game::SkeletonView* skeleton, int physicId, int modelId);
    void ClearAvatar();  // removes the handles; the bones keep their pose and the eyes their controllers
    void DestroyView();
    static void ClearAllCache();  // the rigs' templates

    // ---- Records. Each is absolute, and ignored for an unknown handle.
    void MoveAvatar(int boneID, Vector3 value, int leftRighType);
    void RotateAvatar(int boneID, Vector3 value, int leftRighType);
    void ScaleAvatar(int boneID, Vector3 value, int leftRighType);
    void ForceUpdate();  // the bones follow the handles
    void RecordAndRestoreEyeballController();
    void RestoreEyeballControllerToCur();

    static Vector3 GetPositionConvert(Vector3 value) { return value / PositionUnits; }
    static Vector3 GetRotationConvert(Vector3 value) { return value * 0.8f; }  // to degrees
    static Vector3 GetScaleConvert(Vector3 value) { return value * 0.02f; }    // what is added to 1

    // ---- Picking
    static int GetBoneID(int boneID, int leftRight) { return static_cast<int>(uint32_t(boneID) * 10 + uint32_t(leftRight)); }
    Ref<Transform> GetAvatarTran(int boneID, int leftRight) const;
    int GetClosetAvatarBoneID(Vector2 screenPoint) const;  // as `GetBoneID`; 0 when none is near
    Vector3 GetDragValue(int boneID, int leftRight, Vector2 movePos) const;

private:
    using Nodes = std::vector<Ref<Transform>>;

    static constexpr float PositionUnits = 10000;  // of a record, in one of the world

    struct ExpressionData {
        Ref<Transform> target, mulTarget;
        Vector3 factor, offset;
    };
    struct ConstraintData {
        Ref<Transform> targetTran;
        Nodes posConstraintList, rotateConstraintList, scaleParentControlArray;
        std::vector<float> posWeight, rotateWeight;
        bool isEnable = true;

        void PosConstraint();
        void RotateConstraint() const;
        void ScaleConstraint() const;
    };
    struct EyeController {
        Ref<Transform> tran;
        LocalPose rest, current;
    };

    // Building
    void CreateRig(const Ref<GameObject>& avatarTemplate, Transform& head);
    void BindAvatars(const FacialData& data);
    void BindConstraints(const FacialData& data, const Transform& head);
    void BindExpressions(const FacialData& data);
    void BindEyeControllers();
    Nodes InitConstraintTransform(const std::vector<std::string>& names, const std::vector<int>& ids);
    Ref<Transform> FindInRig(std::string_view name);
    Ref<Transform> FindBone(std::string_view name);
    Ref<Transform> CheckDestroyIfTranIsNull(const Ref<Transform>& node, std::string_view name);
    Ref<Transform> GetTranByBoneID(int id) const;
    void RegisterRig();
    void UnregisterRig();
    void DestroyAvatarGO();

    /// Calls `change(handle, isMirror)` for the handles of that side.
    template <class F>
    void ForHandles(int boneID, int side, F change);

    Ref<Transform> skeletonRoot, rig;
    Ref<Game::SkeletonView> skeletonView;
    std::vector<ExpressionData> expressionArray;
    std::vector<ConstraintData> constraintArray;
    std::array<EyeController, 2> eyeControllers;
};

}
