/*
 * Gives scripts playback controls that take no arguments. Each control hands its operation to
 * `Steer`, which runs it on the animations found at that moment; no list is kept between calls.
 */
#pragma once

#include "core/names.h"
#include "host/animation/tweens/tween_animation.h"

namespace Draxen
{

/// Steers the enabled `TweenAnimation`s on its object and on the active ones below.
class UIDOTween : public Component
{
public:
    void Complete() { Steer(&TweenAnimation::Complete); }
    void Kill() { Steer(&TweenAnimation::Kill); }
    void Pause() { Steer(&TweenAnimation::Pause); }
    void Play() { Steer(&TweenAnimation::Play); }
    void PlayBackwards() { Steer(&TweenAnimation::PlayBackwards); }
    void PlayForward() { Steer(&TweenAnimation::PlayForward); }
    void Restart()
    {
        // `Steer` supplies only the animation, so the extra argument needs a lambda.
        Steer([](TweenAnimation& animation) { animation.Restart(false); });
    }
    void Rewind() { Steer(&TweenAnimation::Rewind); }
    void TogglePause() { Steer(&TweenAnimation::TogglePause); }

    static void Describe(TypeBuilder<UIDOTween>& t);

private:
    void Steer(const std::function<void(TweenAnimation&)>& how);
};

}
