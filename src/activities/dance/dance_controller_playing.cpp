/*
 * Drives the built timeline by the clock of the music. Each CommonUpdate follows the model, adds
 * the frame's time to `playedTime`, maps it through `danceCurve` and sets the director to the
 * result. `playingLastFrame` holds what this controller last asked of the director; when the
 * director's real state disagrees, the dance is ended. Play takes the model's place on loan and
 * LeaveDance undoes what the dance changed, so an end of the dance has to pass through Stop.
 */
#include "activities/dance/dance_controller.h"
#include "activities/dance/dance_ribbon_offset_controller.h"
#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "effects/manager/effect_generator.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/render/camera.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Dancer
{

namespace
{

constexpr double END_MARGIN = 0.01;  // seconds: at the very end the timeline would wrap around

}

bool DanceController::isPlaying() const
{
    return director && director->state() == PlayState::Playing;
}

void DanceController::StartLoadTrack()
{
    // The view is remembered because the model may have another one by the time the animation is
    // ended.
    drivenView = modelView ? modelView->animatorView() : nullptr;
    if (drivenView) drivenView->StartTimelineAnimation();
}

void DanceController::EndLoadTrack()
{
    // Cleared in the same step, so a second call does nothing.
    if (const auto view = std::exchange(drivenView, nullptr)) view->StopTimelineAnimation();
}

void DanceController::Play()
{
    isPaused = false;
    if (director) {
        if (modelView) modelView->SetDynamicBoneInDance(true);
        SetRibbonsActive(true);
        StartLoadTrack();
        if (targetTransform) place.Borrow(targetTransform);
        director->Play();
        playingLastFrame = true;
    }
    actionPlay();
}

void DanceController::Pause()
{
    if (director) {
        EndLoadTrack();
        director->Pause();
        // Makes CommonUpdate return before it resets `playedTime`, so that Play goes on from the
        // same moment. The borrowed place is kept too.
        isPaused = true;
        playingLastFrame = false;
        ResetDynamicSimulation();
        SetRibbonsActive(false);
    }
    actionPause();
}

void DanceController::Stop()
{
    playedTime = 0;
    // Cleared before `actionStop` is called, so its listeners find a dance that is over.
    isPaused = playingLastFrame = false;
    if (director) LeaveDance();
    actionStop();
}

/// The model and all that followed it are as they were before the dance.
void DanceController::LeaveDance()
{
    EndLoadTrack();
    // Takes back the height that FollowGround has gathered.
    animationTrack->offsetPosition = {};
    director->Stop();
    director->SetTime(0);
    place.GiveBack();
    // Comes after the place is given back, as the camera is set from the restored position.
    if (followingCamera && targetTransform) followingCamera->transform().SetPosition(targetTransform->position() + cameraOffset);
    if (modelView) modelView->SetDynamicBoneInDance(false);
    SetRibbonsActive(false);
}

/// Other clothes or another physique may give the model another skeleton, and the old one to a stranger.
void DanceController::FollowModel()
{
    if (!modelView || !director) return;
    // Compares animators, not models. A new one is borrowed, bound and passed on to the effects;
    // without one, the track is left bound to nothing.
    if (const Ref<Animator> animator = modelView->animator(); animator != targetAnimator) {
        targetAnimator = animator;
        targetTransform = animator ? &animator->transform() : nullptr;
        if (animator) place.Borrow(targetTransform);
        director->Bind(animationTrack.Get(), animator.Get());
        director->RebuildGraph();
        if (targetGenerator) targetGenerator->SetOverridePosSync(this, targetTransform.Get());
    }
    if (playingLastFrame) modelView->SetDynamicBoneInDance(true);
}

void DanceController::CommonUpdate(float deltaTime)
{
    // Comes first, since all that follows relies on the current `targetTransform`.
    FollowModel();
    if (dancerOrigin && targetTransform) {
        const Vector3 dancer = targetTransform->position();
        dancerOrigin->SetPosition({dancer.x, bindEntityId == 0 ? 0 : dancer.y, dancer.z});
    }
    if (!isPlaying()) {
        if (isPaused) return;
        playedTime = 0;
        if (playingLastFrame) EndPlayback();  // somebody else has stopped the director, or it is gone
        return;
    }
    // The director runs although this controller did not start it, or had paused it.
    if (!playingLastFrame) return EndPlayback();
    if (modelView && modelView->animatorView() != drivenView) StartLoadTrack();  // the model has got another controller
    playedTime += deltaTime;
    // Written as a negation so that a time that is not a number ends the dance as well.
    if (!(playedTime <= duration())) return EndPlayback();

    const auto playTime = static_cast<float>(playedTime);
    // With the keys (0, 0) and (3, 2), 1.5 s of music lead to 1 s of the timeline. Without keys
    // both run alike.
    const float mapped = danceCurve.length() > 0 ? danceCurve.Evaluate(playTime) : playTime;
    const auto time = static_cast<float>(std::min<double>(timeline->duration() - END_MARGIN, mapped));
    if (bindEntityId != 0 && targetTransform && targetTransform->parent()) FollowGround(deltaTime);
    director->SetTime(time);
    director->DeferEvaluate();
    if (followingCamera && targetTransform) {
        const Vector3 dancer = targetTransform->position();
        // The dancer's height is left out, so the camera does not bob with jumps and stairs.
        followingCamera->transform().SetPosition(Vector3{dancer.x, 0, dancer.z} + cameraOffset);
    }
    actionUpdate(time);
}

/// Dances are made for level ground. Where it rises or falls, he does so too, but he climbs no wall.
void DanceController::FollowGround(float deltaTime)
{
    constexpr float HighestStep = 0.5f, ClimbSpeed = 2;  // as fast as dances lead up a stair
    // The parent stays where the dance began; its floor is the level from which the rise is
    // counted.
    const Vector3 start = targetTransform->parent()->position();
    const float floor = AppFacade::voxelManager->GetVoxelHeight(start, start.y);
    const float rise = AppFacade::voxelManager->GetVoxelHeight(targetTransform->position(), floor) - floor;
    float& height = animationTrack->offsetPosition.y;
    // The rise is compared with the height reached so far, not with the starting floor, so a
    // flight of low steps can lead far up while a single jump of 0.5 or more leaves the height as
    // it is. At 0.05 s a frame the height changes by at most 0.1.
    if (std::abs(rise - height) < HighestStep) height = Mathx::MoveTowards(height, rise, ClimbSpeed * deltaTime);
}

void DanceController::EndPlayback()
{
    // Before the callback, which thus finds the time at 0 and the model given back.
    Stop();
    stopCallback();
    ResetDynamicSimulation();
}

void DanceController::ResetDynamicSimulation()
{
    if (!modelView) return;
    modelView->ResetDynamicSimulation();
    modelView->SetDynamicBoneInDance(false);
}

void DanceController::SetRibbonsActive(bool active)
{
    if (!modelView || !ribbonOffsetController) return;
    const Callback<void()> lateStep = Call(ribbonOffsetController.Get(), &DanceRibbonOffsetController::LateUpdate);
    if (active) return modelView->RegsitAnimatorLateCallBack(lateStep);
    modelView->UnResgitAnimatorLateCallBack(lateStep);
    // The late step is unregistered by now and cannot shift the bones again after they are put
    // back.
    modelView->PutBack();
    ribbonOffsetController->PutBack();
}

}
