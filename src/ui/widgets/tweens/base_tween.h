#pragma once

#include "core/names.h"
#include "host/animation/tweens/tween.h"
#include "host/scene/component.h"

namespace Draxen
{

enum class TweenPlayType : int { Normal, Yoyo, Incremental, Reset };

/// Animates one property of an object, whenever it is told to play.
class BaseTween : public Component
{
public:
    int curve = 0;  // a `TweenEase`
    bool loops = false;
    TweenPlayType style = TweenPlayType::Normal;
    float duration = 0.02f, delay = 0;  // seconds
    bool ignoreTimeScale = true;
    TweenUpdate updateType = TweenUpdate::Normal;
    Callback<void()> onComplete;
    bool ignoreAutoTween = false;  // controls above neither play nor pause it

    void Play();
    void PauseTween();
    virtual void ResetTween() {}
    bool needReset() const { return style != TweenPlayType::Incremental; }

    // For controls: all tweens on the object and below, inactive ones too.
    static void PlayAll(const GameObject& root) { SteerAll(root, &BaseTween::Play); }
    static void PauseAll(const GameObject& root) { SteerAll(root, &BaseTween::PauseTween); }

    static void Describe(TypeBuilder<BaseTween>& t);

protected:
    void OnDestroy() override { onComplete = nullptr; }
    virtual void OnShelved();  // in a pool
    virtual void BeginPlay() {}
    void Run(Held<Tween> tween);

    /// Moves a property of `target` from its present value to `end`.
    template <class Target, class Get, class Set, class T>
    void Run(Target& target, Get get, Set set, T end)
    {
        const Ref<Target> ref = &target;
        Run(TweenEngine::To<T>(
            &target, [ref, get] { return std::invoke(get, *ref); }, [ref, set](T value) { std::invoke(set, *ref, value); }, end,
            duration));
    }

private:
    static void SteerAll(const GameObject& root, void (BaseTween::*how)());

    Held<Tween> tweener;
};

}
