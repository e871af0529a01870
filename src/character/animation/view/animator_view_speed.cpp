/*
 * Sets the playing speed and settles which of its claimants wins: a skill, a pause or a frame
 * freeze. SetAnimSpeed writes the speed unconditionally, whereas ChangeAnimSpeed gives way to a
 * freeze or a pause of the host's animator. A nonzero `animatorPauseStartTime` marks that pause.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_driver.h"
#include "character/animation/view/animator_view.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

void AnimatorView::SetAnimSpeed(float speed)
{
    driver->SetSpeed(speed);
    // Any other speed than 0 ends the pause. Zero leaves the mark alone, as a freeze may begin
    // during a pause.
    if (speed != 0) animatorPauseStartTime = 0;
}

void AnimatorView::ChangeAnimSpeed(float speed)
{
    if (!freeze && animatorPauseStartTime == 0) SetAnimSpeed(speed);
}

void AnimatorView::RestoreAnimSpeed()
{
    ChangeAnimSpeed(isInSkill ? skillSpeed : 1);
}

// ---- Pause: speed 0, and then 1 unless frozen. A playable controller holds its own.

void AnimatorView::PauseAnim()
{
    if (playableController) return playableController->Pause();
    SetAnimSpeed(0);
    animatorPauseStartTime = Time::time;
}

void AnimatorView::ResumeAnim()
{
    playableController ? playableController->Resume() : SetAnimSpeed(1);
    // A freeze outlasts the resume; StopFrameFreeze restores the speed later.
    if (freeze) SetAnimSpeed(0);
}

void AnimatorView::ResumeAnimAndJump()
{
    if (playableController) {
        playableController->ResumeAndJump();
        if (freeze) SetAnimSpeed(0);
        return;
    }
    // The jump must come first, because ResumeAnim clears the start time that it needs.
    if (anim && animatorPauseStartTime != 0) JumpHostAnimator(Time::time - animatorPauseStartTime);
    ResumeAnim();
}

// With a clip and state of 2 seconds, a normalized time of 0.25 and a pause of 3 seconds, the
// target is 3 + 0.5 = 3.5. A loop wraps it to 1.5; another state stops at its end, 2.
void AnimatorView::JumpHostAnimator(float seconds)
{
    const PlayingState state = anim->CurrentState(0);
    std::vector<ClipInfo> clips;
    anim->CurrentClips(0, clips);
    float target = seconds + state.normalizedTime * (clips.empty() ? 1 : clips[0].clip->length());
    if (target > state.length) target = state.loop && state.length > 0 ? std::fmod(target, state.length) : state.length;
    anim->PlayInFixedTime(state.nameHash, 0, target);
}

// ---- Frame freeze: the short stop of a hit

bool AnimatorView::CanFreeze() const
{
    return anim && anim->IsActiveAndEnabled();
}

bool AnimatorView::FrameFreeze(float duration)
{
    if (!CanFreeze()) return true;
    if (frameFreezeRoutine) {
        // With a freeze until 10.5, a request at 10 for 0.2 seconds is dropped, while one for 0.8
        // replaces it.
        if (Time::realtimeSinceStartup() + duration < freezeEndTime) return true;  // the longer one stays
        AppFacade::coroutineManager->EndCoroutine(*frameFreezeRoutine);
    }
    frameFreezeRoutine = AppFacade::coroutineManager->BeginCoroutine(FrameFreezeRoutine(duration));
    return true;
}

Routine AnimatorView::FrameFreezeRoutine(float duration)
{
    Freeze(duration);
    co_await WaitSeconds{duration};
    StopFrameFreeze();
}

/// It lasts until it is stopped, but for 3 seconds it counts as longer than any hit's.
void AnimatorView::StartFrameFreeze()
{
    if (CanFreeze()) Freeze(3);
}

void AnimatorView::Freeze(float duration)
{
    freeze = true;
    freezeEndTime = Time::realtimeSinceStartup() + duration;
    SetAnimSpeed(0);
}

void AnimatorView::StopFrameFreeze()
{
    // The flag must be cleared before RestoreAnimSpeed, which changes nothing while frozen. A host
    // animator that is still paused stays at 0.
    freeze = false;
    freezeEndTime = 0;
    RestoreAnimSpeed();
}

}
