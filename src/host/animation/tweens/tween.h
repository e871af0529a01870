#pragma once

#include "host/animation/tweens/ease.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <memory>

namespace host
{

class Transform;

enum class TweenLoop : int { Restart, Yoyo, Incremental };  // from the start again, there and back, on from the end
enum class TweenUpdate : int { Normal, Late, Fixed, Manual };
/// The short way, the angles as they stand, or turns on top of where it is, about the world's axes or its own.
enum class RotateMode : int { Shortest, Beyond360, AddWorld, AddLocal };

/// What a tween changes.
class TweenTarget
{
public:
    virtual ~TweenTarget() = default;
    virtual void Begin() = 0;               // from the present value
    virtual void Show(float progress) = 0;  // 0 at the start, 1 at the end; easing and loops lead beyond
};

/// Moves a value within a time. The engine keeps it only while it plays; then it can play again as long as somebody holds it.
class Tween : public Shared
{
public:
    Callback<void()> onComplete;
    Callback<void()> onStepComplete;  // at the end of each pass, and when it has come back to its start

    Tween(Ref<Referable> owner, std::unique_ptr<TweenTarget> target, float seconds);

    void SetEase(int ease) { this->ease = static_cast<TweenEase>(ease); }
    void SetDelay(float seconds) { delay = delayLeft = seconds; }
    void SetLoops(int count, TweenLoop type) { loops = count, loopType = type; }  // -1: without end
    void SetSpeed(float factor) { speed = factor; }
    void SetUpdate(TweenUpdate type, bool inRealTime = false) { update = type, isInRealTime = inRealTime; }

    void Play();  // in the direction that it has
    void PlayForward();
    void PlayBackwards();
    void Pause() { isPlaying = false; }
    void TogglePause() { isPlaying ? Pause() : Play(); }
    void Restart(bool withDelay = true);
    void Rewind();     // shows the start and waits there
    void GoToEnd();    // the same at the end, which has to exist
    void StartHere();  // as if it hadn't moved yet, from the present value
    void Complete();   // not without an end
    void Kill();       // for good, without a callback
    bool IsActive() const { return isActive; }
    bool IsPlaying() const { return isActive && isPlaying; }

    static void Describe(TypeBuilder<Tween>& t);

private:
    friend class TweenEngine;

    void Begin();
    void Advance(float deltaTime);
    void Show(double seconds);  // as it is then
    float Length() const;       // of all passes; infinite without an end
    int Pass() const;

    Ref<Referable> owner;
    std::unique_ptr<TweenTarget> target;
    float duration;
    TweenEase ease = TweenEase::Default;
    TweenLoop loopType = TweenLoop::Restart;
    TweenUpdate update = TweenUpdate::Normal;
    int loops = 1;
    float delay = 0, delayLeft = 0, speed = 1;
    double position = 0;  // in seconds, over all passes
    bool isActive = true, isPlaying = false, isBackwards = false, hasBegun = false;
    bool isInRealTime = false;  // it goes on while the game is paused
};

/// Advances the tweens that play.
class TweenEngine
{
public:
    /// From where the value is when it first runs to `end`: floats, vectors and colours. It ends silently with its owner.
    template <class T>
    static Held<Tween> To(const Referable* owner, std::type_identity_t<Callback<T()>> get,
                          std::type_identity_t<Callback<void(T)>> set, T end, float seconds)
    {
        return Make<Tween>(Ref<Referable>::FromUntyped(owner), std::make_unique<Value<T>>(std::move(get), std::move(set), end),
                           seconds);
    }
    static Held<Tween> Rotate(Transform& transform, Vector3 degrees, RotateMode mode, float seconds);  // its local rotation

    static void Update(TweenUpdate type, float deltaTime);  // the frame does it, but for `Manual`

private:
    template <class T>
    struct Value : TweenTarget {
        Callback<T()> get;
        Callback<void(T)> set;
        T start{}, end;

        Value(Callback<T()> get, Callback<void(T)> set, T end) : get(std::move(get)), set(std::move(set)), end(end) {}
        void Begin() override { start = get(); }
        void Show(float progress) override { set(start + (end - start) * progress); }
    };
};

}
