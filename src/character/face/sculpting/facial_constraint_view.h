#pragma once

#include "character/face/sculpting/local_pose.h"
#include "core/containers/ordered_map.h"

namespace Draxen::Game
{

/// Blends some bones of a sculpted face between their rest pose and the pose that facial animation was made for.
class FacialConstraintView : public Shared
{
public:
    enum class UPDATE_STATE { NONE, LERP_TO_CONSTRAINT, LERP_TO_ORIGIN, ORIGIN_FINISH, CONSTRAINT_FINISH };

    bool isInit = false;
    UPDATE_STATE updateState = UPDATE_STATE::NONE;
    float speed = 1;  // of the blend to the constraint, a second

    void Init(int physique, int faceModelId, Transform* headBone);  // a face without data destroys the view
    void DestroyView();
    /// Binds the bones, and takes their present pose as the one at rest. False when one is missing.
    bool RefreshConstraintParnetDic(bool isFirstTime);

    // A bone takes part once the parent of its handle has been given.
    void AddConstraintParent(int avatarID, bool isLeft, const Transform* parentTran);
    void AddConstraintParent(int avatarID, bool isLeft, const Matrix4& localToHeadRootParentMatrix);

    // ---- Blending. Each step starts from the present pose, and the first bone to arrive ends the blend.
    void BeginLerpToConstraint();
    void Update();
    void LerpToConstraint(float percent);
    void BeginLerpToOriginPos();
    void LerpToOriginPos(float percent);
    void ToOriginImmediate();
    bool IsLerpToConstraint() const;
    void ResetAllConstraint();
    void ResetAllConstraintWithoutSetPos() { updateState = UPDATE_STATE::NONE; }

    static int GetConstraintID(int avatarID, bool isLeft) { return static_cast<int>(uint32_t(avatarID) * 10 + (isLeft ? 1 : 2)); }
    Ref<Transform> GetBoneByID(int id, std::string_view bnName) const;  // a child of the head; `id` is a hint

private:
    struct ConstraintLerpData {
        Ref<Transform> bnTran;
        Face::LocalPose target, rest;
        bool isNeedRotate = false, isEnable = false;

        bool MoveTowards(const Face::LocalPose& goal, float percent) const;  // true when it has arrived
    };

    void UpdateConstraint(float percent);
    void RestoreBones();

    Ref<Transform> headRoot;
    int physiqueId = 0, modelSubID = 0;  // the physique after mapping
    float curLerpPercent = 0;
    OrderedMap<int, ConstraintLerpData> constraintDic;
};

}
