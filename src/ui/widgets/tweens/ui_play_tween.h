#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"
#include "host/ui/events/event_handlers.h"

namespace Draxen
{

struct TweenTools {
    /// Where no child of an activated object is active, `compatibilityMode` activates them all in the same way.
    static void SetActive(GameObject* object, bool state, bool compatibilityMode = true);
    static bool GetActive(const GameObject* object);
};

/// Plays the `TweenAnimation`s of an object, at a trigger or when it is told to.
class UIPlayTween : public DZ::Core::DZBehaviour, public IPointerClick, public IPointerDown, public IPointerUp
{
public:
    enum class Trigger : int { None, Enable, Click, Press, Release, Drag };
    enum class Direction : int { Toggle, Forward };
    enum class DisableCondition : int { DoNothing, DisableTarget, RemoveTarget };

    std::string playTweenId;      // by which other players find it
    Ref<GameObject> tweenTarget;  // by default its own object
    std::string tweenId;          // empty for all animations
    bool includeChildren = false;
    Trigger trigger = Trigger::Click;
    Direction playDirection = Direction::Forward;
    bool resetOnPlay = true, resetIfDisabled = false;
    DisableCondition disableWhenFinished = DisableCondition::DoNothing;
    bool isPlaySound = false;
    float soundDelay = 0;  // seconds
    std::string Event = "event:/UI/ui_button_confirm";
    bool isPlayNextTween = false;
    Ref<GameObject> nextPlayTweenTarget;
    std::string nextPlayTweenId;
    Callback<void()> actionAllFinished;

    void Play();
    void PlayDirection(bool isForward);
    void Stop();
    void Reset();
    bool IsPlaying() const;

    void OnPointerClick(PointerEvent&) override { PlayAt(Trigger::Click); }
    void OnPointerDown(PointerEvent&) override { PlayAt(Trigger::Press); }
    void OnPointerUp(PointerEvent&) override;

    static void Describe(TypeBuilder<UIPlayTween>& t);

protected:
    void Awake() override;
    void OnEnable() override;

private:
    void PlayAt(Trigger cause);
    void ActivateTarget();
    void Begin(std::optional<bool> isForward);  // without a direction as `playDirection` says
    Routine PlayWhenCreated(std::optional<bool> isForward);
    void PlayOne(TweenAnimation& animation, std::optional<bool> isForward) const;
    Routine PlaySound();
    void OnStepComplete(const Ref<TweenAnimation>& animation);
    void OnFinished(), OnAllFinished();
    void DisposeOfTarget();

    Ref<GameObject> go;
    std::vector<Ref<TweenAnimation>> tweens;
    int unfinished = -1;                       // how many haven't finished
    std::vector<Ref<TweenAnimation>> awaited;  // the tweens that have begun and not finished
    Ref<UIPlayTween> nextPlayTween;
    RoutineRef starting;
};

}
