/*
 * Sets up a puzzle on a model shown in the interface and keeps its clues' icons in step with the
 * view. Clues are first just stored in clueTable; Init then finds their bones and colliders, picks
 * the way of playing and connects the touch pad. UpdateCluesVisibleInfo compares each bone with
 * the camera, switches bone and icon, and reports changes to the scripts. Methods that use the
 * camera or the avatar need Init to have run, since it sets uiAvatar.
 */
#include "activities/puzzle/puzzle_avatar_hanlder.h"

#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/hud/controls/touch_pan.h"

namespace Draxen::GUIs
{

// The collider on the bone itself goes before one below it. The flag is applied here because
// AddClue stored it before the bone was known.
void PuzzleClueInfo::InitInteractable()
{
    if (!transform) return;
    collider = transform->gameObject().GetComponent<Collider>();
    if (!collider) collider = transform->gameObject().InChildren<Collider>(true);
    if (collider) collider->SetEnabled(interactable);
}

// Touches the collider only on a real change. The icon follows at the next UpdateCluesVisibleInfo,
// which reads the flag.
void PuzzleClueInfo::SetInteractable(bool value)
{
    if (std::exchange(interactable, value) != value && collider) collider->SetEnabled(value);
}

void PuzzleAvatarHanlder::AddClue(std::string nodeName, bool interactable, float visibleAngle, int clueId, int clueMode,
                                  Transform* searchIcon, int subModelIndex, float outlineOffset)
{
    // The values follow the order of PuzzleClueInfo's fields. clueId and clueMode are both int, so
    // swapping them would still compile.
    clueTable.Add(clueId,
                  {clueId, clueMode, std::move(nodeName), interactable, visibleAngle, searchIcon, subModelIndex, outlineOffset});
    if (clueMode != PuzzleClueInfo::ClueModePaint) return;
    centerType = CenterType::ModelCenter;
    // A paint clue that comes in as not interactable counts as solved already.
    if (!interactable) isPaintingFinished = true;
}

// For callers that can't go on without the clue; where an unknown id may be ignored, use
// clueTable.Find.
PuzzleClueInfo& PuzzleAvatarHanlder::Clue(int clueId)
{
    if (PuzzleClueInfo* const clue = clueTable.Find(clueId)) return *clue;
    throw std::out_of_range(Format("The puzzle has no clue {0}", clueId));
}

Camera& PuzzleAvatarHanlder::camera() const
{
    return *uiAvatar->avatarCamera();
}

void PuzzleAvatarHanlder::Init(UIMultiAvatar& avatar, TouchPan& pad, float distance, Vector2 rate, float scale)
{
    uiAvatar = &avatar;
    touchPan = &pad;
    farDistance = distance;
    posRate = rate;
    modelScale = scale;
    modelParent = avatar.model()->parent();
    InitPainter();

    SetDistanceToCamera(farDistance);
    // Noted before the next call places the model by its rate, because rates take their depth from
    // this position.
    initialModelPos = modelParent->position();
    SetModelRelativePosAndScale();
    avatar.InitSubModels(clueTable.Count());
    InitClues();
    // Room for one hit more than there are clues: 3 clues give 4.
    results.resize(static_cast<size_t>(clueTable.Count() + 1));

    // Connected last, so that a touch finds the clues with their bones and the list of hits at its
    // full size.
    pad.actionClick = Call(this, &PuzzleAvatarHanlder::HandleClick);
    pad.actionDrag = Call(this, &PuzzleAvatarHanlder::HandleDrag);
    pad.actionDragBegin = Call(this, &PuzzleAvatarHanlder::HandleDragBegin);
    pad.actionDragEnd = Call(this, &PuzzleAvatarHanlder::HandleDragEnd);
}

void PuzzleAvatarHanlder::InitClues()
{
    for (auto& [id, clue] : clueTable) {
        // A clue without a node name keeps a null transform and has only its piece.
        if (!clue.nodeName.empty()) clue.transform = uiAvatar->modelView()->skeletonView->GetBone(clue.nodeName);
        if (clue.transform) clue.transform->gameObject().layer = LayerDefine::LAYER_UI_3D_MODEL;
        clue.InitInteractable();
    }
    if (!clueTable.IsEmpty()) InitClickAndDragType(clueTable.begin()->second.clueMode);
    // Passing true sets and reports each icon that has a bone, whatever state it was in before.
    UpdateCluesVisibleInfo(true);
}

/// The first clue decides how the whole puzzle is played.
void PuzzleAvatarHanlder::InitClickAndDragType(int clueMode)
{
    // Both rotation modes leave rotateTarget unset, while the other modes turn the whole model.
    // What a branch doesn't set keeps its default: a 3D rotation still drags with RotateCenter,
    // and the last branch still clicks with FoundClue.
    if (clueMode == PuzzleClueInfo::ClueModeRotationCombine2d) {
        clickType = ClickType::CanNotClick;
        dragType = DragType::RotateCenterZ;
    } else if (clueMode == PuzzleClueInfo::ClueModeRotationCombine3d) {
        clickType = ClickType::ChangeRotateTarget;
    } else {
        if (clueMode == PuzzleClueInfo::ClueModeChange) currentTips = ClueTips::SubModel;
        rotateTarget = uiAvatar->model();
    }
}

void PuzzleAvatarHanlder::OnDestroy()
{
    actionPickClue = actionViewModeChanged = nullptr;
    actionClueVisibleChanged = nullptr;
    DZBehaviour::OnDestroy();
}

// ---- Clues and their icons

void PuzzleAvatarHanlder::UpdateClueInteractableInfo(int clueId, bool interactable)
{
    if (PuzzleClueInfo* const clue = clueTable.Find(clueId)) clue->SetInteractable(interactable);
}

void PuzzleAvatarHanlder::UpdateCluesVisibleInfo(bool init)
{
    for (const auto& [id, clue] : clueTable) {
        // A clue lacking either one is passed over, so its bone is not switched off when it turns
        // away.
        if (!clue.searchIcon || !clue.transform) continue;
        // The angle is 0 when the bone looks straight at the camera. With a visibleAngle of 60, a
        // bone turned by 45 degrees is shown and one turned by 75 is hidden; exactly 60 still
        // shows.
        const bool visible = Vector3::Angle(clue.transform->forward(), -camera().transform().forward()) <= clue.visibleAngle;
        clue.transform->gameObject().SetActive(visible);

        const bool show = visible && clue.interactable && currentMode == ViewMode::Far;
        // Placed before the check for a change, so that an icon already shown moves along with the
        // model.
        if (show) clue.searchIcon->SetLocalPosition(ToInterface(clue.transform->position()));
        GameObject& icon = clue.searchIcon->gameObject();
        // Scripts hear of changes only, except during Init.
        if (!init && show == icon.activeSelf()) continue;
        icon.SetActive(show);
        actionClueVisibleChanged(id, show);
    }
}

Vector3 PuzzleAvatarHanlder::ToInterface(Vector3 worldPos) const
{
    const Vector2 inAvatar = uiAvatar->AvatarCameraScreenPositionToUIPosition(camera().WorldToScreenPoint(worldPos).XY());
    // Adding the avatar's local position leads from a place inside the avatar to one beside it:
    // (40, -10) from the centre (0, 0) of an avatar at (100, 0) gives (140, -10). Icons use this
    // as their local position, so they need the avatar's parent.
    return (uiAvatar->rectTransform().rect().center() + inAvatar).WithZ() + uiAvatar->transform().localPosition();
}

Vector3 PuzzleAvatarHanlder::ConvertCluePosToLocal(int clueId) const
{
    const PuzzleClueInfo* const clue = clueTable.Find(clueId);
    // The bone is preferred. A clue without one needs its piece's mesh to be set by now.
    return clue ? ToInterface((clue->transform ? clue->transform : clue->subModelTransform)->position()) : Vector3::Zero;
}

void PuzzleAvatarHanlder::Describe(TypeBuilder<PuzzleAvatarHanlder>& t)
{
    using P = PuzzleAvatarHanlder;
    t.Name("Draxen.GUIs.PuzzleAvatarHanlder").Base<DZ::Core::DZBehaviour>();
    t.Saved<Access::None>("paintTransparentDuration", &P::paintTransparentDuration);
    t.Saved<Access::None>("finishPaintPercent", &P::finishPaintPercent);
    t.Saved<Access::None>("moveCombineDragZOffset", &P::moveCombineDragZOffset);
    // Writing goes through SetCurrentMode and not straight to the field.
    t.Property("CurrentMode", &P::CurrentMode, &P::SetCurrentMode);
    t.Field<Access::Write>("actionPickClue", &P::actionPickClue);
    t.Field<Access::Write>("actionPickSubModel", &P::actionPickSubModel);
    t.Field<Access::Write>("actionCheckPosition", &P::actionCheckPosition);
    t.Field<Access::Write>("actionCheckRotation", &P::actionCheckRotation);
    t.Field<Access::Write>("actionCheckRotation2D", &P::actionCheckRotation2D);
    t.Field<Access::Write>("actionViewModeChanged", &P::actionViewModeChanged);
    t.Field<Access::Write>("actionClueVisibleChanged", &P::actionClueVisibleChanged);

    t.Method("AddClue", &P::AddClue);
    t.Method("Init", &P::Init);
    t.Method("InitSubModels", &P::InitSubModels);
    t.Method("SetSubModelViewInfo", &P::SetSubModelViewInfo);
    t.Method("GetSubModelViewInfo", &P::GetSubModelViewInfo);
    t.Method("SetSubModelRelativePos", &P::SetSubModelRelativePos);
    t.Method("SetSubModelRotation", &P::SetSubModelRotation);
    t.Method("SetSubModelScale", &P::SetSubModelScale);
    t.Method("StartMoveCombine", &P::StartMoveCombine);
    t.Method("OnFinishMoveDrag", &P::OnFinishMoveDrag);
    t.Method("OnFinishRotateDrag", &P::OnFinishRotateDrag);
    t.Method("StartSplit", &P::StartSplit);
    t.Method("OnSplitFinish", &P::OnSplitFinish);
    t.Method("FinishCombineDirectly", &P::FinishCombineDirectly);
    t.Method("FinishPaintDirectly", &P::FinishPaintDirectly);
    t.Method("FocusOnClue", &P::FocusOnClue);
    t.Method("TransitToFarView", &P::TransitToFarView);
    t.Method("ResetFarViewRotate", &P::ResetFarViewRotate);
    t.Method("ConvertCluePosToLocal", &P::ConvertCluePosToLocal);
    t.Method("UpdateClueInteractableInfo", &P::UpdateClueInteractableInfo);
    t.Method("ForceUpdateVisibleInfo", &P::ForceUpdateVisibleInfo);
    t.Method("OnClose", &P::OnClose);
}

static const Registered<PuzzleAvatarHanlder> registered;

}
