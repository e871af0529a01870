/*
 * Builds a tween from saved fields and lets it move up to four floats of a component's member,
 * found by name. Start looks up the component and the member's path, wraps them in a Target and
 * gives that to the tween; from then on the steering methods just pass calls to the tween. The
 * Target belongs to the tween, while the animation keeps a plain pointer to it for shifting start
 * and end.
 */
#include "host/animation/tweens/tween_animation.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/member_path.h"
#include "host/scene/game_object.h"

namespace host
{

struct TweenAnimation::Target : TweenTarget {
    Ref<Component> component;
    MemberPath path;
    Vector4 start, end;

    Vector4 Read() const
    {
        Vector4 value;
        path.GetFloats(component.Get(), &value.x);
        return value;
    }
    void Begin() override
    {
        // The component may be destroyed before its tween; then the old start stays and Show
        // writes nothing.
        if (component) start = Read();
    }
    void Show(float progress) override
    {
        const Vector4 value = start + (end - start) * progress;
        if (component) path.SetFloats(component.Get(), &value.x);
    }
};

void TweenAnimation::Start()
{
    const Type* type = Type::Find(component);
    auto made = std::make_unique<Target>();
    made->component = type ? gameObject().GetComponent(*type) : nullptr;
    made->path = made->component ? made->component->Class()->Path(member) : MemberPath();
    made->end = end;
    // An unknown class, a component that isn't there and an unknown member all end with an empty
    // path, so this one test covers them. tween_ then stays empty and steering does nothing.
    if (!made->path.floatCount()) {
        Log::Write(LogType::Warning, "\"" + name() + "\" has nothing to move: " + component + "." + member);
        return;
    }
    // Taken before the move below empties made. It is valid only as long as the tween lives, so
    // test tween_ before using it.
    target = made.get();
    tween_ = Make<Tween>(Ref<Referable>(this), std::move(made), duration);
    tween_->SetDelay(delay);
    tween_->SetEase(ease);
    tween_->SetLoops(loops, loopType);
    // Reads the start value now, even with a delay or without autoPlay, so that ChangeStartValue
    // has a way to measure.
    tween_->StartHere();
    if (autoPlay) tween_->Play();
}

void TweenAnimation::Restart(bool fromHere)
{
    // Has to come first: the tween's Restart shows its start, which would throw the member back to
    // the old one.
    if (fromHere) ChangeStartValue(true);
    if (tween_) tween_->Restart();
}

void TweenAnimation::ChangeStartValue(bool moveEnd)
{
    if (!tween_) return;
    // Measured before StartHere overwrites the start. From 2 to 10 with the member now at 5, the
    // way is 8 and the new end 13.
    const Vector4 way = target->end - target->start;
    tween_->StartHere();
    if (moveEnd) target->end = target->start + way;
}

void TweenAnimation::Describe(TypeBuilder<TweenAnimation>& t)
{
    t.Name("Host.TweenAnimation").Base<Component>();
    t.Saved("id", &TweenAnimation::id);
    t.Saved("component", &TweenAnimation::component);
    t.Saved("member", &TweenAnimation::member);
    t.Saved("end", &TweenAnimation::end);
    t.Saved("duration", &TweenAnimation::duration);
    t.Saved("delay", &TweenAnimation::delay);
    t.Saved("ease", &TweenAnimation::ease);
    t.Saved("loops", &TweenAnimation::loops);
    t.Saved("loopType", &TweenAnimation::loopType);
    t.Saved("autoPlay", &TweenAnimation::autoPlay);
    t.Property("tween", &TweenAnimation::tween, nullptr);
    t.Method("Play", &TweenAnimation::Play);
    t.Method("PlayForward", &TweenAnimation::PlayForward);
    t.Method("PlayBackwards", &TweenAnimation::PlayBackwards);
    t.Method("Pause", &TweenAnimation::Pause);
    t.Method("TogglePause", &TweenAnimation::TogglePause);
    t.Method("Rewind", &TweenAnimation::Rewind);
    t.Method("Complete", &TweenAnimation::Complete);
    t.Method("Kill", &TweenAnimation::Kill);
    t.Method("Restart", &TweenAnimation::Restart, {Value::Of(false)});
    t.Method("Reset", &TweenAnimation::Reset);
    t.Method("ResetToEnd", &TweenAnimation::ResetToEnd);
    t.Method("ChangeStartValue", &TweenAnimation::ChangeStartValue, {Value::Of(false)});
    t.Method<Access::None>("OnShelved", [](TweenAnimation& animation) {
        // A killed tween can't play again, so it is let go as well; only another Start makes a new
        // one.
        animation.Kill();
        animation.tween_ = nullptr;
        animation.toggleDirection = true;
    });
}

static const Registered<TweenAnimation> registered;

}
