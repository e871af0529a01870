/*
 * Poses the handles from records, carries their poses over to the face's bones, and turns screen
 * points and drags back into handle ids and record values. The record methods go through
 * ForHandles and change handles alone; the bones follow at the next ForceUpdate, which runs
 * expressions and then constraints. The transforms are the ones Init bound, and missing ones are
 * passed over.
 */
#include "character/face/sculpting/facial_adjust_view.h"

#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "character/appearance/character_util.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"

#include <numeric>

namespace Draxen::Face
{

using Game::CharacterUtil;

static constexpr float PickDistance = 30;           // pixels; the depth counts too
static constexpr float DragPerPixel = 0.0005f / 3;  // world units

// ---- Records. Their x belongs to the rig's up axis, y to its forward axis and z to its right axis.

template <class F>
void FacialAdjustView::ForHandles(int boneID, int side, F change)
{
    const AvatarData* avatar = avatarDataDic.Find(boneID);
    if (!avatar || !rig) return;
    const bool isBoth = side == CharacterUtil::FACIAL_MIDDLE_TYPE;
    if (avatar->main.tran && (isBoth || side == CharacterUtil::FACIAL_LEFT_TYPE)) change(avatar->main, false);
    if (avatar->mirror.tran && (isBoth || side == CharacterUtil::FACIAL_RIGHT_TYPE)) change(avatar->mirror, true);
}

void FacialAdjustView::MoveAvatar(int boneID, Vector3 value, int leftRighType)
{
    const Vector3 v = GetPositionConvert(value);
    ForHandles(boneID, leftRighType, [&](const Handle& handle, bool isMirror) {
        if (v == Vector3::Zero) return handle.tran->SetLocalPosition(handle.restPosition);
        // At a rig scale of 1, x = 500 moves the handle 0.05 against the rig's up axis and its
        // mirror 0.05 along it. The offset is in world space, so it is converted to the parent's
        // space before it joins the local rest position.
        const Vector3 offset = rig->rotation() * Vector3::Scale({v.z, isMirror ? v.x : -v.x, v.y}, rig->worldScale());
        handle.tran->SetLocalPosition(handle.restPosition + handle.tran->parent()->InverseTransformVector(offset));
    });
}

void FacialAdjustView::RotateAvatar(int boneID, Vector3 value, int leftRighType)
{
    const Vector3 degrees = GetRotationConvert(value);
    ForHandles(boneID, leftRighType, [&](const Handle& handle, bool isMirror) {
        Transform& node = *handle.tran;
        const auto turn = [&](Vector3 axis, float angle) {
            if (angle != 0) node.Rotate(axis, angle, Space::World);
        };
        // Starting from rest keeps the record absolute; without this, repeated calls would add up.
        node.SetLocalRotation(handle.restRotation);
        // The two sides mirror each other along the up axis, so a turn about it keeps its sign
        // while the other two flip. A record of (50, 10, 0) turns the handle by 40 and 8 degrees
        // and its mirror by 40 and -8.
        turn(rig->up(), node.NameContains(CharacterUtil::EYEBALL_UPPER_KEY) ? -degrees.x : degrees.x);
        turn(rig->forward(), isMirror ? -degrees.y : degrees.y);
        turn(rig->right(), isMirror ? -degrees.z : degrees.z);
    });
}

void FacialAdjustView::ScaleAvatar(int boneID, Vector3 value, int leftRighType)
{
    // A value of 10 gives a scale of 1.2.
    const Vector3 scale = Vector3::One + GetScaleConvert(value);
    ForHandles(boneID, leftRighType, [&](const Handle& handle, bool) {
        if (handle.tran->localScale() != scale) handle.tran->SetLocalScale(scale);
    });
}

// ---- Constraints

void FacialAdjustView::ForceUpdate()
{
    if (!isInit) return;
    // Expressions move nodes that constraints may read, so they go first.
    for (const ExpressionData& link : expressionArray) {
        if (link.target && link.mulTarget)
            link.target->SetLocalPosition(Vector3::Scale(link.mulTarget->localPosition(), link.factor) + link.offset);
    }
    // Later records run first. Positions and rotations are set in world space and a moved parent
    // carries its children along, so a parent bone's record has to stand after those of its
    // children.
    for (auto constraint = constraintArray.rbegin(); constraint != constraintArray.rend(); ++constraint) {
        if (!constraint->isEnable || !constraint->targetTran) continue;
        constraint->PosConstraint();
        constraint->RotateConstraint();
        constraint->ScaleConstraint();
    }
}

/// Without a weight for each source, or with weights that sum to nothing, the bone stays.
void FacialAdjustView::ConstraintData::PosConstraint()
{
    const float sum = std::accumulate(posWeight.begin(), posWeight.end(), 0.0f);
    if (posConstraintList.empty() || posWeight.size() < posConstraintList.size() || sum == 0) return;

    Vector3 position;
    // When no source is left this stays false, and later passes skip the constraint until it is
    // bound again.
    isEnable = false;
    for (size_t i = 0; i < posConstraintList.size(); ++i) {
        if (!posConstraintList[i]) continue;
        position += posConstraintList[i]->position() * (posWeight[i] / sum);
        isEnable = true;
    }
    if (isEnable) targetTran->SetPosition(position);
}

void FacialAdjustView::ConstraintData::RotateConstraint() const
{
    if (rotateConstraintList.empty() || !rotateConstraintList[0]) return;
    const float sum = std::accumulate(rotateWeight.begin(), rotateWeight.end(), 0.0f);
    // Sources are mixed in one after another: with weights 1, 1 and 2 the second enters at 0.25
    // and the third at 0.5, so their order matters. With a sum of 0 the bone takes the first
    // source's rotation.
    const size_t weighted = sum == 0 ? 0 : std::min(rotateConstraintList.size(), rotateWeight.size());

    Quaternion rotation = rotateConstraintList[0]->rotation();
    for (size_t i = 1; i < weighted; ++i) {
        if (rotateConstraintList[i])
            rotation = Quaternion::Lerp(rotation, rotateConstraintList[i]->rotation(), rotateWeight[i] / sum);
    }
    targetTran->SetRotation(rotation);
}

void FacialAdjustView::ConstraintData::ScaleConstraint() const
{
    // Local scales multiply, so 1.2 and 0.5 give 0.6; a null first source leaves the bone's scale
    // as it was.
    if (scaleParentControlArray.empty() || !scaleParentControlArray[0]) return;
    Vector3 scale = Vector3::One;
    for (const Ref<Transform>& source : scaleParentControlArray) {
        if (source) scale = Vector3::Scale(scale, source->localScale());
    }
    targetTran->SetLocalScale(scale);
}

// ---- The eyes' controllers

void FacialAdjustView::RecordAndRestoreEyeballController()
{
    for (EyeController& eye : eyeControllers) {
        if (!eye.tran) continue;
        // Has to run before RestoreEyeballControllerToCur. A second call before the eye has moved
        // again records the rest pose, and the earlier one is lost.
        eye.current = LocalPose::Of(*eye.tran);
        eye.rest.ApplyTo(*eye.tran);
    }
}

void FacialAdjustView::RestoreEyeballControllerToCur()
{
    for (const EyeController& eye : eyeControllers) {
        if (eye.tran) eye.current.ApplyTo(*eye.tran);
    }
}

// ---- Picking

Ref<Transform> FacialAdjustView::GetAvatarTran(int boneID, int leftRight) const
{
    const AvatarData* avatar = avatarDataDic.Find(boneID);
    if (!avatar) return nullptr;
    const bool wantsMirror = leftRight != CharacterUtil::FACIAL_MIDDLE_TYPE && leftRight != CharacterUtil::FACIAL_LEFT_TYPE;
    return wantsMirror && avatar->mirror.tran ? avatar->mirror.tran : avatar->main.tran;
}

int FacialAdjustView::GetClosetAvatarBoneID(Vector2 screenPoint) const
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera) return 0;

    int best = 0;
    float bestDistance = PickDistance;
    const auto consider = [&](const Handle& handle, int id) {
        if (!handle.tran) return;
        const float distance = Vector3::Distance(ScreenPlaces::FromWorld(*camera, handle.tran->position()), screenPoint.WithZ());
        // The strict test keeps the first of two equally near handles.
        if (!(distance < bestDistance)) return;
        bestDistance = distance;
        best = id;
    };
    for (const auto& [avatarId, avatar] : avatarDataDic) {
        if (!avatar.main.tran || avatar.main.tran->NameContains(CONTROLLER_GROUP_NAME)) continue;
        // Handle 3 is reported as 30 and its mirror as 32.
        consider(avatar.main, GetBoneID(avatarId, CharacterUtil::FACIAL_MIDDLE_TYPE));
        consider(avatar.mirror, GetBoneID(avatarId, CharacterUtil::FACIAL_RIGHT_TYPE));
    }
    return best;
}

Vector3 FacialAdjustView::GetDragValue(int boneID, int leftRight, Vector2 movePos) const
{
    const AvatarData* avatar = avatarDataDic.Find(boneID);
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!avatar || !avatar->main.tran || !camera || !skeletonRoot) return {};

    const bool isRight = leftRight == CharacterUtil::FACIAL_RIGHT_TYPE;
    const Handle& handle = isRight && avatar->mirror.tran ? avatar->mirror : avatar->main;
    // The camera's distance plays no part: 60 pixels are 0.01 world units, or 100 in a record if
    // the root's scale is 1.
    const Vector3 target = handle.tran->position() + camera->transform().rotation() * (movePos * DragPerPixel).WithZ();
    const Vector3 rest = handle.tran->parent()->TransformPoint(handle.restPosition);
    // Measured from rest and not from the current place, so the result is a whole record, not a
    // step to add.
    const Vector3 moved = skeletonRoot->InverseTransformPoint(target) - skeletonRoot->InverseTransformPoint(rest);
    return Vector3{isRight ? moved.x : -moved.x, moved.y, moved.z} * PositionUnits;
}

}
