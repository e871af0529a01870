/*
 * Holds the course that the concrete tweens share. `Play` pauses and resets, then calls the
 * subclass's `BeginPlay`, which builds a tween and hands it to `Run`. `Run` applies the settings,
 * starts the tween and keeps it in `tweener`, where a later pause or shelving finds it.
 */
#include "ui/widgets/tweens/base_tween.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void BaseTween::Play()
{
    PauseTween();
    BeginPlay();
}

// Incremental tweens stay where they stopped, so that the next play goes on from there; the other
// styles return to their start.
void BaseTween::PauseTween()
{
    if (tweener) tweener->Pause();
    if (needReset()) ResetTween();
}

void BaseTween::OnShelved()
{
    if (tweener) tweener->Kill();
}

void BaseTween::Run(Held<Tween> tween)
{
    // Normal and Reset both map to Restart; they differ only at completion.
    const TweenLoop loopType = style == TweenPlayType::Yoyo          ? TweenLoop::Yoyo
                               : style == TweenPlayType::Incremental ? TweenLoop::Incremental
                                                                     : TweenLoop::Restart;
    tweener = std::move(tween);
    tweener->SetUpdate(updateType, ignoreTimeScale);
    tweener->SetEase(curve);
    tweener->SetDelay(delay);
    // Yoyo without looping needs two passes, one out and one back; the other styles need one.
    tweener->SetLoops(loops ? -1 : loopType == TweenLoop::Yoyo ? 2 : 1, loopType);
    tweener->Play();
    tweener->onComplete = onComplete;
    // A single Reset run puts its value back by itself, but a callback set by the user takes that
    // place.
    if (!loops && style == TweenPlayType::Reset && !onComplete) tweener->onComplete = Call(this, &BaseTween::PauseTween);
}

void BaseTween::SteerAll(const GameObject& root, void (BaseTween::*how)())
{
    std::vector<Ref<BaseTween>> tweens;
    root.Collect(tweens, true);
    for (const Ref<BaseTween>& tween : tweens) {
        if (tween && !tween->ignoreAutoTween) (*tween.*how)();
    }
}

void BaseTween::Describe(TypeBuilder<BaseTween>& t)
{
    t.Name("Host.UI.BaseTween").Base<Component>();
    t.Saved("_curve", &BaseTween::curve);
    t.Saved("_loop", &BaseTween::loops);
    t.Saved("_style", &BaseTween::style);
    t.Saved("_duration", &BaseTween::duration);
    t.Saved("_delay", &BaseTween::delay);
    t.Saved("ignoreTimeScale", &BaseTween::ignoreTimeScale);
    t.Saved<Access::None>("_updateType", &BaseTween::updateType);
    t.Saved<Access::None>("ignoreAutoTween", &BaseTween::ignoreAutoTween);
    t.Field<Access::Write>("onComplete", &BaseTween::onComplete);
    t.Method("Play", &BaseTween::Play);
    t.Method("BeginPlay", &BaseTween::BeginPlay);
    t.Method("PauseTween", &BaseTween::PauseTween);
    t.Method("ResetTween", &BaseTween::ResetTween);
    t.Method("needReset", &BaseTween::needReset);
    t.Method<Access::None>("OnShelved", &BaseTween::OnShelved);
}

static const Registered<BaseTween> registered;

}
