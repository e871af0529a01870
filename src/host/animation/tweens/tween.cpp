/*
 * Runs tweens: each holds a position in seconds over all its passes, and Show turns that position
 * into a pass, an eased progress and a call to its target. Play puts a tween on the shared running
 * list, the frame hooks call TweenEngine::Update, and that advances those of its update type and
 * drops whatever no longer plays. The start value is read when a tween is first shown, not when it
 * is made, so delays and late starts begin from the value of that moment. Rotations have a target
 * of their own here.
 */
#include "host/animation/tweens/tween.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <limits>

namespace host
{

static std::vector<Held<Tween>>& Running()
{
    // Never destroyed, so that nothing which ends at exit can find the list gone.
    static auto& running = *new std::vector<Held<Tween>>;
    return running;
}

static constexpr double Slack = 1e-5;  // of a pass: frames don't add up exactly

// Negative seconds become 0, and so does NaN, because std::max keeps its first argument when the
// comparison fails.
Tween::Tween(Ref<Referable> owner, std::unique_ptr<TweenTarget> target, float seconds)
    : owner(owner), target(std::move(target)), duration(std::max(0.0f, seconds))
{}

float Tween::Length() const
{
    if (duration <= 0) return 0;  // also without an end: there is nothing to repeat
    return loops < 0 ? std::numeric_limits<float>::infinity() : duration * static_cast<float>(std::max(loops, 1));
}

/// How many passes are over, in the direction that it has.
int Tween::Pass() const
{
    if (duration <= 0) return 0;
    const double passes = position / duration;
    // Negated when backwards, so that the number grows in both directions and Advance can compare
    // it the same way: going back from 1.5 passes to 1 leads from -2 to -1. The slack counts
    // 1.999995 passes as 2.
    return Mathx::ToInt(isBackwards ? -std::ceil(passes - Slack) : std::floor(passes + Slack));
}

void Tween::Begin()
{
    hasBegun = true;
    target->Begin();
}

// Leaves the remaining delay and the playing state as they are; only place, direction and start
// value are new.
void Tween::StartHere()
{
    position = 0;
    isBackwards = false;
    Begin();
}

void Tween::Show(double seconds)
{
    if (!hasBegun) Begin();
    // A tween without length is at its end from 0 on, and earlier times count as 0, so the
    // division below never meets a duration of 0. Two Yoyo passes of 1 s at 2 s: passes 2, pass 1,
    // progress 1, turned round to 0, so it ends on the start value.
    const bool isAtEnd = seconds >= Length();
    const double passes = isAtEnd ? std::max(loops, 1) : seconds > 0 ? seconds / duration : 0;
    const double pass = isAtEnd ? passes - 1 : std::floor(passes);  // the end belongs to the last one
    float progress = static_cast<float>(passes - pass);
    if (loopType == TweenLoop::Yoyo && std::fmod(pass, 2.0) == 1) progress = 1 - progress;
    target->Show(EaseAt(ease, progress) + (loopType == TweenLoop::Incremental ? static_cast<float>(pass) : 0));
}

// ---- steering

void Tween::Play()
{
    // A tween of length 0 that stands at 0 isn't over, so it can still play and make its
    // callbacks.
    const bool isOver = isBackwards ? position <= 0 : position > 0 && position >= Length();
    if (!isActive || isPlaying || (hasBegun && isOver)) return;
    isPlaying = true;
    auto& running = Running();
    // One that was paused and resumed before the next sweep is still listed; a second entry would
    // advance it twice a frame.
    if (std::find(running.begin(), running.end(), this) == running.end()) running.push_back(this);
}

void Tween::PlayForward()
{
    isBackwards = false;
    Play();
}

void Tween::PlayBackwards()
{
    isBackwards = true;
    // Play lets a tween that hasn't begun run in either direction, so the one at its start is
    // stopped here.
    if (position <= 0)
        isPlaying = false;
    else
        Play();
}

void Tween::Restart(bool withDelay)
{
    position = 0;
    delayLeft = withDelay ? delay : 0;
    // Play ignores a tween that is playing already, so this has to be cleared first.
    isBackwards = isPlaying = false;
    // Before the first run nothing is shown, since Show would read the start value now instead of
    // after the delay.
    if (isActive && hasBegun) Show(0);
    Play();
}

void Tween::Rewind()
{
    isPlaying = false;
    position = 0;
    delayLeft = delay;
    if (isActive && hasBegun) Show(0);
}

// Unlike Complete it doesn't go through Advance, so no callback runs.
void Tween::GoToEnd()
{
    if (!isActive || std::isinf(Length())) return;
    isPlaying = false;
    position = Length();
    Show(position);
}

void Tween::Complete()
{
    if (!isActive || std::isinf(Length())) return;
    delayLeft = 0;
    isBackwards = false;
    isPlaying = true;
    // More than any finite length; Advance clamps it to the end and makes the callbacks as in a
    // normal finish.
    Advance(std::numeric_limits<float>::max());
}

void Tween::Kill()
{
    isActive = isPlaying = false;
}

// ---- moving

void Tween::Advance(float deltaTime)
{
    // The delay uses up its share of the frame and the rest moves the tween: with 0.01 s left, a
    // frame of 0.016 s moves it by 0.006 s. Until the delay is over nothing is shown, so the start
    // value isn't read either.
    const float waited = std::min(delayLeft, deltaTime);
    delayLeft -= waited;
    deltaTime -= waited;
    if (delayLeft > 0) return;

    const int passBefore = Pass();
    const double length = Length();
    position = std::clamp(position + (isBackwards ? -deltaTime : deltaTime), 0.0, length);
    const bool isOver = isBackwards ? position <= duration * Slack : position >= length - duration * Slack;
    if (isOver) position = isBackwards ? 0 : length, isPlaying = false;
    Show(position);

    // A callback may let go of the last other hold, and isActive is read after it. It is asked
    // again because onStepComplete may kill the tween. However many passes one call crosses,
    // onStepComplete runs once.
    const Held<Tween> keep = this;
    if (isOver || Pass() > passBefore) onStepComplete();
    if (isOver && !isBackwards && isActive) onComplete();
}

void TweenEngine::Update(TweenUpdate type, float deltaTime)
{
    auto& running = Running();
    // Tweens that callbacks add wait for the next update. The list can also shrink meanwhile, when
    // a callback runs a manual Update with its own sweep, hence the second bound; the copy below
    // survives both.
    const size_t count = running.size();
    for (size_t i = 0; i < count && i < running.size(); ++i) {  // callbacks may start others, and move the manual ones
        const Held<Tween> tween = running[i];
        // Only an owner that was given and is gone ends the tween; sequences, for one, have none.
        if (tween->owner.Id() && !tween->owner) tween->Kill();
        if (!tween->IsPlaying() || tween->update != type) continue;
        try {
            const bool isByFrame = type == TweenUpdate::Normal || type == TweenUpdate::Late;
            tween->Advance((tween->isInRealTime && isByFrame ? Time::unscaledDeltaTime : deltaTime) * tween->speed);
        } catch (const std::exception& error) {
            Log::Write(error);
            // Otherwise a failing target or callback would throw again every frame.
            tween->Kill();
        }
    }
    // Sweeps all update types, not just this one. Paused tweens go too; Play lists them again.
    std::erase_if(running, [](const Held<Tween>& tween) { return !tween->IsPlaying(); });
}

// ---- rotations

namespace
{

struct Rotation : TweenTarget {
    Ref<Transform> transform;
    Vector3 degrees, startDegrees;
    RotateMode mode;
    Quaternion start;

    Rotation(Transform& transform, Vector3 degrees, RotateMode mode) : transform(&transform), degrees(degrees), mode(mode) {}
    void Begin() override
    {
        start = transform->localRotation();
        startDegrees = transform->localEulerAngles();
    }
    void Show(float progress) override
    {
        switch (mode) {
            case RotateMode::Beyond360:
                // Works on the angles themselves, so from 0 to 720 degrees makes two full turns,
                // which a quaternion can't tell from none.
                transform->SetLocalEulerAngles(startDegrees + (degrees - startDegrees) * progress);
                return;
            // The degrees are scaled before they become a quaternion: half of 360 is a turn by
            // 180, while the finished quaternion of 360 would be no turn at all. The order of the
            // factors decides about which axes it turns.
            case RotateMode::AddWorld: transform->SetLocalRotation(Quaternion::Euler(degrees * progress) * start); return;
            case RotateMode::AddLocal: transform->SetLocalRotation(start * Quaternion::Euler(degrees * progress)); return;
            // Unclamped, because eases such as Back lead beyond 0 and 1.
            default: transform->SetLocalRotation(Quaternion::SlerpUnclamped(start, Quaternion::Euler(degrees), progress));
        }
    }
};

}

Held<Tween> TweenEngine::Rotate(Transform& transform, Vector3 degrees, RotateMode mode, float seconds)
{
    return Make<Tween>(Ref<Referable>::FromUntyped(&transform), std::make_unique<Rotation>(transform, degrees, mode), seconds);
}

// ---- for scripts

void Tween::Describe(TypeBuilder<Tween>& t)
{
    t.Name("Host.Tween").Base<Shared>();
    t.Field<Access::Write>("onComplete", &Tween::onComplete);
    t.Field<Access::Write>("onStepComplete", &Tween::onStepComplete);
    t.Method("SetEase", &Tween::SetEase);
    t.Method("SetDelay", &Tween::SetDelay);
    t.Method("SetLoops", &Tween::SetLoops, {Value::Of(TweenLoop::Restart)});
    t.Method("SetSpeed", &Tween::SetSpeed);
    t.Method("SetUpdate", &Tween::SetUpdate, {Value::Of(false)});
    t.Method("Play", &Tween::Play);
    t.Method("PlayForward", &Tween::PlayForward);
    t.Method("PlayBackwards", &Tween::PlayBackwards);
    t.Method("Pause", &Tween::Pause);
    t.Method("TogglePause", &Tween::TogglePause);
    t.Method("Restart", &Tween::Restart, {Value::Of(true)});
    t.Method("Rewind", &Tween::Rewind);
    t.Method("Complete", &Tween::Complete);
    t.Method("Kill", &Tween::Kill);
    t.Method("IsActive", &Tween::IsActive);
    t.Method("IsPlaying", &Tween::IsPlaying);
}

static const Registered<Tween> registered;

static constexpr int Order = -10;
// The array is there for its initialisers, which add the hooks. Manual has none and moves only
// when somebody calls Update with it.
static const int hooks[] = {
    FrameLoop::AddHook(FramePoint::Update, Order, [] { TweenEngine::Update(TweenUpdate::Normal, Time::deltaTime); }),
    FrameLoop::AddHook(FramePoint::LateUpdate, Order, [] { TweenEngine::Update(TweenUpdate::Late, Time::deltaTime); }),
    FrameLoop::AddHook(FramePoint::FixedStep, Order, [] { TweenEngine::Update(TweenUpdate::Fixed, Time::deltaTime); }),
};

}
