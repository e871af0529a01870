/*
 * Turns taps and drags on the puzzle panel into painting, picking, turning, twisting and moving.
 * In the near view taps and drags paint; in the far view clickType and currentTips decide what a
 * tap does, and dragType what a drag does. Twisting and moving leave their starting state in twist
 * and dragOffset, and the later steps do nothing while that state is empty. Touches are matched to
 * clues by comparing the hit collider's transform with those kept in clueTable. The end of a drag
 * passes no judgement: it hands angles or distances to the action callbacks.
 */
#include "activities/puzzle/avatar_picking.h"
#include "activities/puzzle/model_puzzle_painter.h"
#include "activities/puzzle/puzzle_avatar_hanlder.h"
#include "character/model/model_view.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/hud/controls/touch_pan.h"

namespace Draxen::GUIs
{

namespace
{

constexpr float PICK_REACH = 10;

/// The slot of a piece, or the main model.
Transform* ModelAround(const RayHit& hit)
{
    const auto model = hit.collider->gameObject().InParents<Game::ModelView>();
    return model ? &model->transform() : nullptr;
}

}

void PuzzleAvatarHanlder::HandleClick()
{
    if (currentMode == ViewMode::Far) return HandleFarViewClick();
    if (currentMode != ViewMode::Near) return;
    // A tap is a stroke of one dab, so it is ended at once. The painter is tested again because a
    // tap that completes the picture calls out to the scripts.
    CheckPaintModel(touchPan->pos());
    if (painter) painter->EndPaint();
}

void PuzzleAvatarHanlder::HandleDrag(Vector2 delta)
{
    if (currentMode == ViewMode::Near) return CheckPaintModel(touchPan->pos());
    if (currentMode != ViewMode::Far) return;
    switch (dragType) {
        case DragType::RotateCenter: return Rotate(delta);
        case DragType::RotateCenterZ: return DragTwist();
        case DragType::Move: return DragMove();
    }
}

void PuzzleAvatarHanlder::HandleDragBegin(Vector2 pos)
{
    twist.reset();  // left over if the scripts took the piece away in mid-drag
    dragOffset.reset();
    if (dragType == DragType::RotateCenterZ) BeginTwist(pos);
    if (dragType == DragType::Move) BeginMove(pos);
}

void PuzzleAvatarHanlder::HandleDragEnd(Vector2)
{
    if (painter) painter->EndPaint();  // the next stroke begins where the finger comes down
    switch (dragType) {
        case DragType::RotateCenter: return EndRotate();
        case DragType::RotateCenterZ: return EndTwist();
        case DragType::Move: return EndMove();
    }
}

// ---- Taps

std::span<const RayHit> PuzzleAvatarHanlder::Pick(Vector2 screenPos)
{
    // The span owns nothing. Use it up before the next Pick, which is handed the same results.
    return PickInAvatar(*uiAvatar, screenPos, PICK_REACH, results);
}

Vector2 PuzzleAvatarHanlder::ToAvatarScreen(Vector2 screenPos) const
{
    return uiAvatar->UICameraScreenPositionToAvatarCameraScreenPosition(screenPos);
}

// The member pointer chooses which transform of the clue is compared: its own or that of its
// piece. The result points into clueTable, and TakePiece keeps such a pointer as the target.
PuzzleClueInfo* PuzzleAvatarHanlder::PlayableClueAt(const RayHit& hit, Ref<Transform> PuzzleClueInfo::* part)
{
    for (auto& [id, clue] : clueTable) {
        if (clue.interactable && (clue.*part).Get() == &hit.collider->transform()) return &clue;
    }
    return nullptr;
}

void PuzzleAvatarHanlder::HandleFarViewClick()
{
    if (clickType == ClickType::CanNotClick) return;
    // The first hit that ClickOn accepts ends the tap, so one tap never sets off two clues.
    for (const RayHit& hit : Pick(touchPan->pos())) {
        if (ClickOn(hit)) return;
    }
}

/// False when the tap goes on to what lies behind.
bool PuzzleAvatarHanlder::ClickOn(const RayHit& hit)
{
    if (clickType == ClickType::ChangeRotateTarget) {
        PuzzleClueInfo* const clue = PlayableClueAt(hit, &PuzzleClueInfo::subModelTransform);
        if (!clue) return false;
        // The collider sits on the mesh, but what turns is the model around it, found upwards from
        // the hit.
        rotateTarget = ModelAround(hit);
        TakePiece(*clue);
    } else if (currentTips == ClueTips::Icon) {
        const PuzzleClueInfo* const clue = PlayableClueAt(hit, &PuzzleClueInfo::transform);
        if (!clue) return false;
        actionPickClue(clue->clueId);
    } else {
        // A copy is kept because the callback below may change the target. With no target the copy
        // is null and can't equal the address of the hit transform, so targetClueInfo is set
        // beyond the next check.
        const Ref<Transform> piece = targetClueInfo ? targetClueInfo->subModelTransform : nullptr;
        if (piece.Get() != &hit.collider->transform()) return false;
        actionPickSubModel(targetClueInfo->clueId);
        // Taken out of the main model, the piece no longer turns with it. Both are tested again,
        // as the callback may have removed either.
        if (piece && uiAvatar) piece->SetParent(uiAvatar->modelsTrans.Get());
    }
    return true;
}

// ---- Turning the model or a piece

void PuzzleAvatarHanlder::Rotate(Vector2 degrees)
{
    if (!rotateTarget) return;
    // The pivot is worked out once for both turns; measured again after the first, the centre of
    // the bounds could have shifted.
    const Vector3 pivot = centerType == CenterType::ModelCenter ? rotateTarget->position() : CalcModelCenterPos(*rotateTarget);
    rotateTarget->RotateAround(pivot, Vector3::Left, degrees.y);
    rotateTarget->RotateAround(pivot, Vector3::Down, degrees.x);
    UpdateCluesVisibleInfo(false);
}

void PuzzleAvatarHanlder::EndRotate()
{
    // Only a piece has a rotation to check; turning the main model just changes the view.
    if (rotateTarget && rotateTarget != uiAvatar->model() && targetClueInfo)
        actionCheckRotation(targetClueInfo->clueId, rotateTarget->eulerAngles());
}

// ---- Twisting a piece

void PuzzleAvatarHanlder::BeginTwist(Vector2 pos)
{
    for (const RayHit& hit : Pick(pos)) {
        PuzzleClueInfo* const clue = PlayableClueAt(hit, &PuzzleClueInfo::subModelTransform);
        if (!clue) continue;
        rotateTarget = ModelAround(hit);
        TakePiece(*clue);
        // The centre is in pixels of the avatar's camera, so the finger has to be converted to the
        // same screen before the two are subtracted.
        const Vector2 centre = camera().WorldToScreenPoint(rotateTarget->position()).XY();
        twist = {centre, ToAvatarScreen(pos) - centre, rotateTarget->localEulerAngles()};
        return;
    }
}

void PuzzleAvatarHanlder::DragTwist()
{
    if (!rotateTarget || !twist) return;
    const Vector2 direction = ToAvatarScreen(touchPan->pos()) - twist->centre;
    // Each step adds only the angle since the last one: if SignedAngle gives 30, a z of 90 becomes
    // 60. The exchange stores the new direction for the next step and yields the old one.
    twist->angles.z -=
        Vector2::SignedAngle(std::exchange(twist->direction, direction), direction);  // the piece's z points at the viewer
    rotateTarget->SetLocalEulerAngles(twist->angles);
}

void PuzzleAvatarHanlder::EndTwist()
{
    if (!rotateTarget || !twist || !targetClueInfo || !actionCheckRotation2D) return;
    twist.reset();
    actionCheckRotation2D(targetClueInfo->clueId, {0, 0, rotateTarget->eulerAngles().z});
}

// ---- Moving a piece

void PuzzleAvatarHanlder::BeginMove(Vector2 pos)
{
    if (!targetClueInfo) return;
    targetModel = &Slot(targetClueInfo->subModelIndex);
    // A touch beside the piece leaves dragOffset empty, which turns the rest of this drag into
    // nothing.
    if (std::ranges::none_of(Pick(pos), [&](const RayHit& hit) { return ModelAround(hit) == targetModel.Get(); })) return;

    subModelOriginPos = targetModel->position();
    // The z of a screen point is the depth, so a piece at depth 5 with an offset of 1 is lifted to
    // depth 4, in front of its surroundings.
    const Vector3 lifted = camera().WorldToScreenPoint(subModelOriginPos) + Vector3::Back * moveCombineDragZOffset;
    targetModel->SetPosition(camera().ScreenToWorldPoint(lifted));
    // Keeps the piece from jumping to the finger. Lifted at (300, 200) and touched at (280, 190),
    // it has an offset of (20, 10); a finger at (290, 190) then puts it at (310, 200).
    dragOffset = lifted - ToAvatarScreen(pos).WithZ();
}

void PuzzleAvatarHanlder::DragMove()
{
    if (dragOffset) targetModel->SetPosition(camera().ScreenToWorldPoint(ToAvatarScreen(touchPan->pos()).WithZ() + *dragOffset));
}

/// The piece stays where it was dropped until the scripts answer.
void PuzzleAvatarHanlder::EndMove()
{
    if (!targetClueInfo || !dragOffset) return;
    dragOffset.reset();
    if (!actionCheckPosition) return;
    // Measured between the visible centre of the piece and the clue's transform. Depth is left out
    // of the answer, since the lift has changed it.
    const Vector3 apart = CalcModelCenterPos(*targetModel) - targetClueInfo->transform->position();
    actionCheckPosition(targetClueInfo->clueId, {std::abs(apart.x), std::abs(apart.y), 0});
}

}
