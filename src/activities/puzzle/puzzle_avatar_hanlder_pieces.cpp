/*
 * Prepares the pieces of a puzzle, places them on the panel and joins them to the main model.
 * InitSubModels has to run for a clue once its model is there, because picking and placing rely on
 * the mesh, collider and offset it records. The Start methods choose a target clue and the kind of
 * input it takes; the finish methods attach the piece or put it back, and then release the target.
 * CombineModel is the common last step of all the ways to join a piece.
 */
#include "activities/puzzle/puzzle_avatar_hanlder.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/engine/transform_ex.h"
#include "host/physics/mesh_collider.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ui/avatar/ui_multi_avatar.h"

namespace Draxen::GUIs
{

namespace
{

Game::ModelView& ModelIn(const UIMultiAvatar& avatar, int slot)
{
    return *avatar.targets.at(static_cast<size_t>(slot))->modelView();
}

/// The first that is shown, or the first of all while the panel is hidden.
template <class R>
R& ShownOrHidden(const GameObject& model)
{
    // The second search includes inactive children. Its result is dereferenced, so the model must
    // contain at least one R.
    const Ref<R> shown = model.InChildren<R>();
    return shown ? *shown : *model.InChildren<R>(true);
}

}

Transform& PuzzleAvatarHanlder::Slot(int index) const
{
    return *uiAvatar->subModels.at(static_cast<size_t>(index));
}

// Measures the first renderer found, not the union of all, so a model of several parts is centred
// on that one.
Vector3 PuzzleAvatarHanlder::CalcModelCenterPos(const Transform& model)
{
    return ShownOrHidden<Renderer>(model.gameObject()).bounds().center;
}

// ---- Showing and placing

void PuzzleAvatarHanlder::SetSubModelViewInfo(int index, Entites::ViewInfoEntity* viewInfo)
{
    for (const auto& [id, clue] : clueTable) {
        // A tap on a piece to split moves its mesh out from under its slot, and that is how it is
        // recognised here. A clue without a mesh yet doesn't count as split off.
        const bool isSplitOff = clue.subModelTransform && !clue.subModelTransform->IsChildOf(Slot(clue.subModelIndex));
        if (clue.subModelIndex == index && isSplitOff) uiAvatar->DestroyTargetModel(index);  // which is whole again afterwards
    }
    uiAvatar->SetSubViewInfo(index, viewInfo);
}

Held<Entites::ViewInfoEntity> PuzzleAvatarHanlder::GetSubModelViewInfo(int index) const
{
    return uiAvatar->GetSubViewInfo(index);
}

void PuzzleAvatarHanlder::InitSubModels(int clueId)
{
    using enum PuzzleClueInfo::Mode;
    PuzzleClueInfo& clue = Clue(clueId);
    const GameObject& model = ModelIn(*uiAvatar, clue.subModelIndex).skeletonView->skeletonRoot->gameObject();
    GameObject& mesh = ShownOrHidden<MeshRenderer>(model).gameObject();
    // Picking compares the collider's own transform with subModelTransform, so the collider must
    // be on this very object and not on a parent.
    if (!mesh.GetComponent<Collider>()) mesh.AddComponent<MeshCollider>();
    clue.subModelTransform = &mesh.transform();
    // The way from the visible centre to the mesh's origin, taken with the rotation and scale of
    // this moment. With the origin at x = 2 and the centre at 3 it is -1, so a place at 5 puts the
    // slot at 4.
    subModelPosOffset[clue.subModelIndex] = mesh.transform().position() - CalcModelCenterPos(mesh.transform());
    clue.InitInteractable();

    const bool joinsWhenSolved = clue.clueMode == ClueModeRotationCombine3d || clue.clueMode == ClueModeMoveCombine;
    const bool leavesWhenSolved = clue.clueMode == ClueModeSplit || clue.clueMode == ClueModeChange;
    // A split or change clue that can still be played starts out on the main model, and so does a
    // combine clue that no longer can. In the other cases the piece stays in its slot.
    if (clue.interactable ? leavesWhenSolved : joinsWhenSolved) CombineModel(clue);
}

// Needs the offset that InitSubModels stores for this index.
void PuzzleAvatarHanlder::SetSubModelRelativePos(int index, Vector2 rate)
{
    Slot(index).SetPosition(GetModelPosByRate(rate) + subModelPosOffset.at(index));
}

void PuzzleAvatarHanlder::SetSubModelRotation(int index, Vector3 rotation)
{
    Slot(index).SetEulerAngles(rotation);
}

void PuzzleAvatarHanlder::SetSubModelScale(int index, float scale)
{
    Slot(index).SetLocalScale(Vector3::One * scale);
}

// Without a skeleton root to hang on, the piece is hidden instead of being left loose on the
// panel. The outline is cleared from all pieces, not just this one.
void PuzzleAvatarHanlder::CombineModel(const PuzzleClueInfo& clue)
{
    Transform& piece = Slot(clue.subModelIndex);
    const Ref<Transform> root = uiAvatar->modelView()->skeletonView->skeletonRoot;
    if (root) {
        piece.SetParent(root.Get(), false);
        TransformEx::ResetValue(piece);
    }
    piece.gameObject().SetActive(static_cast<bool>(root));
    Outline(nullptr);
}

void PuzzleAvatarHanlder::Outline(const PuzzleClueInfo* piece)
{
    for (const auto& [id, clue] : clueTable) {
        // Slots are compared, not clues, so clues that share a slot agree on its outline whichever
        // comes last. Null clears every outline.
        const bool isOutlined = piece && clue.subModelIndex == piece->subModelIndex;
        for (const auto& [renderer, info] : ModelIn(*uiAvatar, clue.subModelIndex).shaderView->rendererTable) {
            uiAvatar->UnRegisterOutlineEffect(renderer.Get());  // also before registering: the avatar would list it twice
            if (isOutlined) uiAvatar->RegisterOutlineEffect(renderer.Get());
        }
    }
}

// ---- What the scripts start and answer

void PuzzleAvatarHanlder::TakePiece(PuzzleClueInfo& clue)
{
    targetClueInfo = &clue;
    Outline(&clue);
}

// Taps are shut off while the piece is to be dragged; OnFinishMoveDrag turns them on again after a
// success.
void PuzzleAvatarHanlder::StartMoveCombine(int clueId)
{
    TakePiece(Clue(clueId));
    dragType = DragType::Move;
    currentTips = ClueTips::SubModel;
    clickType = ClickType::CanNotClick;
}

void PuzzleAvatarHanlder::OnFinishMoveDrag(bool success)
{
    // The piece returns to where BeginMove found it. The target and the drag type stay, so the
    // player can try again.
    if (!success) return targetModel->SetPosition(subModelOriginPos);
    if (targetClueInfo) CombineModel(*std::exchange(targetClueInfo, nullptr));
    dragType = DragType::RotateCenter;
    currentTips = ClueTips::Icon;
    clickType = ClickType::FoundClue;
}

void PuzzleAvatarHanlder::OnFinishRotateDrag(bool success)
{
    if (!success || !targetClueInfo) return;
    CombineModel(*std::exchange(targetClueInfo, nullptr));
    // Turning and twisting now do nothing until another target is chosen.
    rotateTarget = nullptr;
}

// With the tips on SubModel, a tap for picking accepts only the piece of this clue.
void PuzzleAvatarHanlder::StartSplit(int clueId)
{
    TakePiece(Clue(clueId));
    currentTips = ClueTips::SubModel;
    UpdateCluesVisibleInfo(false);
}

void PuzzleAvatarHanlder::OnSplitFinish()
{
    rotateTarget = uiAvatar->model();
    currentTips = ClueTips::Icon;
    Outline(nullptr);
    targetClueInfo = nullptr;
}

void PuzzleAvatarHanlder::FinishCombineDirectly()
{
    for (const auto& [id, clue] : clueTable) CombineModel(clue);
    // Called for the input settings it restores; joining the target a second time changes nothing.
    if (dragType == DragType::Move) OnFinishMoveDrag(true);
    targetClueInfo = nullptr;
    rotateTarget = uiAvatar->model();
    // A finger still down would otherwise go on dragging the piece that has just been joined.
    dragOffset.reset();
}

}
