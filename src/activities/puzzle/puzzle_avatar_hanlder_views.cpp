/*
 * Places the puzzle model before its camera, moves it between the far view and the near view of a
 * clue, and runs the painting. Moves are coroutines that set the Transition mode first; since each
 * may start only from the mode at its own end, requests made during a move are dropped. Their
 * loops place the model before they wait, and they stop early if the avatar goes away. Painting
 * follows the touch until enough is filled, then fades the mask and reports the paint clue.
 */
#include "activities/puzzle/model_puzzle_painter.h"
#include "activities/puzzle/puzzle_avatar_hanlder.h"
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/avatar/ui_multi_avatar.h"

namespace Draxen::GUIs
{

namespace
{

/// From 0 to 1 over so many seconds of game time.
struct Progress {
    const float duration;
    const double start = Time::time;

    float now() const
    {
        const float elapsed = Time::time - start;
        // Ends on exactly 1, which the loops compare against. Of 0.5 seconds, 0.2 gives 0.4 and
        // 0.5 gives 1; a duration of 0 gives 1 at once and is never divided by.
        return elapsed < duration && !Mathx::Approximately(elapsed, duration) ? elapsed / duration : 1;
    }
};

}

void PuzzleAvatarHanlder::SetCurrentMode(ViewMode mode)
{
    // The new mode is stored before the callback runs, so the scripts already see it. Setting the
    // same mode again calls nothing.
    if (std::exchange(currentMode, mode) != mode) actionViewModeChanged(static_cast<int>(mode));
}

// ---- Placing the model

void PuzzleAvatarHanlder::SetDistanceToCamera(float distance)
{
    currentDistance = Mathx::Clamp(distance, 0, farDistance);
    if (modelParent) modelParent->SetPosition(camera().transform().TransformPoint({0, 0, currentDistance}));
}

Vector3 PuzzleAvatarHanlder::GetModelPosByRate(Vector2 rate) const
{
    // A rate of (0.5, 0.5) is the middle. On a panel of 400 by 200, (0.75, 0.5) gives (100, 0).
    const Vector2 inAvatar = Vector2::Scale(rate - Vector2{0.5f, 0.5f}, uiAvatar->rectTransform().rect().size());
    // The depth comes from the initial position and not the current one, so places don't drift as
    // the model moves.
    const float depth = camera().WorldToScreenPoint(initialModelPos).z;
    return camera().ScreenToWorldPoint(uiAvatar->UIPositionToAvatarCameraScreenPosition(inAvatar).WithZ(depth));
}

void PuzzleAvatarHanlder::SetModelRelativePosAndScale()
{
    const Vector3 place = GetModelPosByRate(posRate);
    modelParent->SetPosition(place);
    modelParent->SetLocalScale(Vector3::One * modelScale);
    // The centre can only be measured after the model has been moved and scaled. If the place is x
    // = 5 and the centre turns out at 7, the parent goes to 3 and the centre lands on 5.
    if (centerType == CenterType::RenderCenter) modelParent->SetPosition(place + (place - CalcModelCenterPos(*modelParent)));
}

void PuzzleAvatarHanlder::ResetFarViewRotate()
{
    if (currentMode != ViewMode::Far) return;
    // Must come before the placing, because the rotation affects where the measured centre lies.
    uiAvatar->model()->SetLocalRotation(Quaternion::Identity);
    SetModelRelativePosAndScale();
    UpdateCluesVisibleInfo(false);
}

// ---- Moves between the views

void PuzzleAvatarHanlder::FocusOnClue(int clueId, float distance, float duration)
{
    // An unknown clue, or one without a transform, leaves the view as it is.
    const PuzzleClueInfo* const clue = clueTable.Find(clueId);
    if (currentMode == ViewMode::Far && clue && clue->transform)
        AppFacade::coroutineManager->BeginCoroutine(FocusClueCorotine(clue->transform, distance, duration), this);
}

void PuzzleAvatarHanlder::TransitToFarView(float duration)
{
    if (currentMode == ViewMode::Near) AppFacade::coroutineManager->BeginCoroutine(BackToFarCoroutine(duration), this);
}

/// The rotation that turns the model's clue towards the camera.
Quaternion PuzzleAvatarHanlder::FacingTheCamera(const Transform& bone) const
{
    const Transform &model = *uiAvatar->model(), &eye = camera().transform();
    const Vector3 at = model.position();
    const Matrix4 inRoot = model.root()->worldToLocal() * model.localToWorld();
    const Matrix4 asClue = Matrix4::LookAt(at, at + bone.forward(), bone.up()) * inRoot;
    // Faces against the camera's line of sight and not towards its position, so a model standing
    // off the axis gets the same direction.
    const Matrix4 toCamera = Matrix4::LookAt(at, at - eye.forward(), eye.up()) * inRoot;  // there the model will stand
    return (model.localToWorld() * asClue.Inverse() * toCamera).rotation();
}

Routine PuzzleAvatarHanlder::FocusClueCorotine(Ref<Transform> bone, float distance, float duration)
{
    SetCurrentMode(ViewMode::Transition);
    // Both ends are fixed once, from the pose before the move, and the frames only blend between
    // them.
    const Quaternion from = uiAvatar->model()->rotation(), to = FacingTheCamera(*bone);
    const float startDistance = currentDistance;
    const Vector3 startPlace = modelParent->position();
    // Puts the model on the axis for a moment, only to measure how far it stood from it.
    SetDistanceToCamera(startDistance);
    const Vector3 aside = startPlace - modelParent->position();  // from the camera's axis
    for (const Progress progress{duration}; uiAvatar; co_await NextFrame{}) {
        const float t = progress.now();
        uiAvatar->model()->SetRotation(Quaternion::Lerp(from, to, t));
        SetDistanceToCamera(Mathx::Lerp(startDistance, distance, t));
        // The shift shrinks as the camera comes closer: a quarter of the way through, three
        // quarters of it are left, and at the end none.
        modelParent->SetPosition(modelParent->position() + aside * (1 - t));
        UpdateCluesVisibleInfo(false);
        if (t == 1) co_return SetCurrentMode(ViewMode::Near);
    }
}

// Brings back only the distance. The model keeps its rotation and ends on the camera's axis;
// ResetFarViewRotate restores the upright pose and the place on the panel.
Routine PuzzleAvatarHanlder::BackToFarCoroutine(float duration)
{
    SetCurrentMode(ViewMode::Transition);
    const float startDistance = currentDistance;
    for (const Progress progress{duration}; uiAvatar; co_await NextFrame{}) {
        SetDistanceToCamera(Mathx::Lerp(startDistance, farDistance, progress.now()));
        if (progress.now() < 1) continue;
        SetCurrentMode(ViewMode::Far);
        co_return UpdateCluesVisibleInfo(false);
    }
}

// ---- Painting

void PuzzleAvatarHanlder::InitPainter()
{
    painter = uiAvatar->modelView()->skeletonView->skeletonRoot->gameObject().InChildren<ModelPuzzlePainter>(true);
    // A model without a painter is normal; painting is then simply off.
    if (!painter) return;
    painter->Init();
    painter->EndPaint();  // the model's last puzzle may have been closed during a stroke
    // Painting finished earlier needs no fade, so the mask starts out invisible.
    if (isPaintingFinished) painter->SetMaskAlpha(0);
}

void PuzzleAvatarHanlder::CheckPaintModel(Vector2 screenPos)
{
    if (isPaintingFinished || !painter) return;
    const std::span<const RayHit> hits = Pick(screenPos);
    const auto hit =
        std::ranges::find(hits, &painter->gameObject(), [](const RayHit& each) { return &each.collider->gameObject(); });
    // A finger that slips off the model doesn't end the stroke; when it comes back, painting goes
    // on with UpdatePaint.
    if (hit == hits.end()) return;

    if (painter->isPainting)
        painter->UpdatePaint(hit->uv);
    else
        painter->BeginPaint(hit->uv);
    if (painter->fillPrecent() <= finishPaintPercent) return;

    // Marks the painting as finished before the scripts hear of it, so further touches can't
    // report the clue again.
    FinishPaintDirectly();
    for (const auto& [id, clue] : clueTable) {
        if (clue.clueMode == PuzzleClueInfo::ClueModePaint) return actionPickClue(id);
    }
}

void PuzzleAvatarHanlder::FinishPaintDirectly()
{
    // Works once. Called before InitPainter it only sets the flag, and InitPainter then hides the
    // mask.
    if (std::exchange(isPaintingFinished, true) || !painter) return;
    painter->EndPaint();
    maskFade = AppFacade::coroutineManager->BeginCoroutine(TransparentRoutine(), this);
}

// The last pass sets the alpha to exactly 0 before it leaves.
Routine PuzzleAvatarHanlder::TransparentRoutine()
{
    for (const Progress progress{paintTransparentDuration}; painter; co_await NextFrame{}) {
        painter->SetMaskAlpha(1 - progress.now());
        if (progress.now() == 1) break;
    }
}

void PuzzleAvatarHanlder::OnClose()
{
    // Only the fade is ended here; the moves between the views stop by themselves once the avatar
    // is gone.
    AppFacade::coroutineManager->EndCoroutine(std::exchange(maskFade, {}), this);
}

}
