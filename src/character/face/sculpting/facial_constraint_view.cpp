/*
 * Blends head bones between their rest poses and targets given relative to another transform. Init
 * stores the rest poses, AddConstraintParent computes and enables targets, and
 * BeginLerpToConstraint starts a blend that Update advances. The way back is stepped by
 * LerpToOriginPos or done at once by ToOriginImmediate. updateState, not the method called,
 * decides which goal the bones move to, so the Begin methods have to run before the stepping ones.
 */
#include "character/face/sculpting/facial_constraint_view.h"

#include "character/appearance/character_util.h"
#include "character/face/sculpting/facial_data.h"
#include "core/engine/matrix_extensions.h"
#include "core/math_util.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using enum FacialConstraintView::UPDATE_STATE;
using Face::FacialData;
using Face::LocalPose;

static constexpr float CONSTRAINT_APPROX = 1e-5f;

void FacialConstraintView::Init(int physique, int faceModelId, Transform* headBone)
{
    if (physique <= 0 || faceModelId < 1 || faceModelId > CharacterUtil::NPC_RES_THRESHOLD) return DestroyView();
    const int mapped = CharacterUtil::GetPhsyicMapID(physique);
    if (!CharacterUtil::GetFacialData(mapped, faceModelId)) return DestroyView();
    // Compared after mapping, so two physiques with the same mapped id don't cause a rebuild, and
    // the rest poses stay as first taken.
    if (headRoot == Ref(headBone) && modelSubID == faceModelId && physiqueId == mapped) return;

    headRoot = headBone;
    physiqueId = mapped;
    modelSubID = faceModelId;
    isInit = RefreshConstraintParnetDic(true);
    if (isInit) updateState = ORIGIN_FINISH;
}

void FacialConstraintView::DestroyView()
{
    // The rest poses live in constraintDic, so the bones go back before it is cleared.
    RestoreBones();
    constraintDic.Clear();
    headRoot = nullptr;
    isInit = false;
    physiqueId = modelSubID = 0;
}

bool FacialConstraintView::RefreshConstraintParnetDic(bool isFirstTime)
{
    const Ref<FacialData> data = CharacterUtil::GetFacialData(physiqueId, modelSubID);
    if (!data) return false;
    for (const FacialData::AvatarEmotionConstraint& record : data->faicalEmConArray) {
        ConstraintLerpData& constraint = constraintDic[GetConstraintID(record.avatarID, record.isLeft)];
        const Ref<Transform> bone = GetBoneByID(record.boneChildID, record.boneName);
        // The entry exists by now but may have no bone, which is why the blending and restoring
        // loops test bnTran.
        if (!bone) return false;
        constraint.bnTran = bone;
        // The bone's pose at this moment becomes its origin, so it must not be blended yet.
        constraint.rest = LocalPose::Of(*bone);
        constraint.isNeedRotate = record.isNeedRotate;
        if (isFirstTime) constraint.isEnable = false;
    }
    return true;
}

Ref<Transform> FacialConstraintView::GetBoneByID(int id, std::string_view bnName) const
{
    if (!headRoot) return nullptr;
    // The index is a hint that counts only with a matching name: if child 5 is called something
    // else, the direct children are searched.
    if (id >= 0 && id < headRoot->childCount() && headRoot->Child(id)->NameEquals(bnName)) return headRoot->Child(id);
    for (Transform* child : headRoot->children()) {
        if (child->NameEquals(bnName)) return child;
    }
    return nullptr;
}

void FacialConstraintView::AddConstraintParent(int avatarID, bool isLeft, const Transform* parentTran)
{
    // Maps the parent's space to the head's as they stand now; later movement of the parent is not
    // followed.
    if (headRoot && parentTran) AddConstraintParent(avatarID, isLeft, headRoot->worldToLocal() * parentTran->localToWorld());
}

void FacialConstraintView::AddConstraintParent(int avatarID, bool isLeft, const Matrix4& localToHeadRootParentMatrix)
{
    ConstraintLerpData* constraint = constraintDic.Find(GetConstraintID(avatarID, isLeft));
    const Ref<FacialData> data = constraint ? CharacterUtil::GetFacialData(physiqueId, modelSubID) : nullptr;
    if (!data) return;
    for (const FacialData::AvatarEmotionConstraint& record : data->faicalEmConArray) {
        if (record.avatarID != avatarID || record.isLeft != isLeft) continue;
        // The bones are direct children of headRoot, so a pose in its space compares with their
        // local pose. Without rotation or scale, a parent 0.1 up and a record 0.02 up give 0.12.
        const Matrix4 pose = localToHeadRootParentMatrix * record.localToParentMatrix;
        constraint->target = {MatrixExtensions::ExtractPosition(pose), MatrixExtensions::ExtractRotation(pose),
                              MatrixExtensions::ExtractScale(pose)};
        constraint->isEnable = true;
    }
}

// ---- Blending

bool FacialConstraintView::IsLerpToConstraint() const
{
    return updateState == LERP_TO_CONSTRAINT || updateState == CONSTRAINT_FINISH;
}

void FacialConstraintView::BeginLerpToConstraint()
{
    // A running or finished blend is not restarted, so a target added after CONSTRAINT_FINISH
    // moves nothing until a way back or a reset has begun.
    if (!isInit || IsLerpToConstraint()) return;
    updateState = LERP_TO_CONSTRAINT;
    curLerpPercent = 0;
}

void FacialConstraintView::Update()
{
    if (updateState != LERP_TO_CONSTRAINT) return;
    // The percentage grows while each step starts from the current pose, so the motion is not
    // linear: at 0.25 a frame, the distance left goes 0.75, 0.375, 0.094, 0.
    curLerpPercent += Time::deltaTime * speed;
    LerpToConstraint(curLerpPercent);
}

void FacialConstraintView::LerpToConstraint(float percent)
{
    if (isInit && updateState != CONSTRAINT_FINISH) UpdateConstraint(percent);
}

void FacialConstraintView::BeginLerpToOriginPos()
{
    if (isInit && updateState != ORIGIN_FINISH) updateState = LERP_TO_ORIGIN;
}

void FacialConstraintView::LerpToOriginPos(float percent)
{
    if (isInit && updateState != ORIGIN_FINISH) UpdateConstraint(percent);
}

void FacialConstraintView::ToOriginImmediate()
{
    if (updateState == ORIGIN_FINISH) return;
    // Set first, since UpdateConstraint would head for the target if a blend towards it were
    // running.
    updateState = LERP_TO_ORIGIN;
    UpdateConstraint(1);
}

void FacialConstraintView::UpdateConstraint(float percent)
{
    bool hasAnyArrived = false;
    for (const auto& [id, constraint] : constraintDic) {
        // The |= doesn't short-circuit, so the remaining bones still move after one has arrived.
        if (constraint.bnTran && constraint.isEnable)
            hasAnyArrived |=
                constraint.MoveTowards(updateState == LERP_TO_CONSTRAINT ? constraint.target : constraint.rest, percent);
    }
    // With no enabled bone nothing arrives, and the state stays as it is.
    if (!hasAnyArrived) return;
    if (updateState == LERP_TO_ORIGIN) updateState = ORIGIN_FINISH;
    if (updateState == LERP_TO_CONSTRAINT) updateState = CONSTRAINT_FINISH;
}

bool FacialConstraintView::ConstraintLerpData::MoveTowards(const LocalPose& goal, float percent) const
{
    LocalPose pose = LocalPose::Of(*bnTran);
    pose.position = Vector3::Lerp(pose.position, goal.position, percent);
    pose.scale = Vector3::Lerp(pose.scale, goal.scale, percent);
    // Interpolation may end on the goal's negative, which is the same rotation but would never count as arrived.
    if (isNeedRotate) pose.rotation = percent >= 1 ? goal.rotation : Quaternion::Slerp(pose.rotation, goal.rotation, percent);
    pose.ApplyTo(*bnTran);
    return Utility::MathUtil::Approximately(pose.position, goal.position, CONSTRAINT_APPROX) &&
           Utility::MathUtil::Approximately(pose.scale, goal.scale, CONSTRAINT_APPROX) &&
           (!isNeedRotate || Utility::MathUtil::Approximately(pose.rotation, goal.rotation, CONSTRAINT_APPROX));
}

void FacialConstraintView::ResetAllConstraint()
{
    // Targets stay enabled, so BeginLerpToConstraint can blend to them again.
    RestoreBones();
    updateState = NONE;
}

void FacialConstraintView::RestoreBones()
{
    for (const auto& [id, constraint] : constraintDic) {
        if (constraint.bnTran) constraint.rest.ApplyTo(*constraint.bnTran);
    }
}

}
