/*
 * Starts a set of tweens on a target and reports once when they have all ended. `Awake` collects
 * the tweens and looks up the follow-up player; until it has run, `go` is empty and `Play`, `Stop`
 * and `Reset` do nothing. A trigger or a script leads to `Begin`, which activates the target and
 * launches `PlayWhenCreated`. That routine waits for the tweens to exist, starts them and hooks
 * their ends, which count `unfinished` down to `OnAllFinished`.
 */
#include "ui/widgets/tweens/ui_play_tween.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "audio/runtime_manager.h"
#include "host/animation/tweens/tween_animation.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void TweenTools::SetActive(GameObject* object, bool state, bool compatibilityMode)
{
    if (!object) return;
    object->SetActive(state);
    const Transform& node = object->transform();
    const auto isActive = [](const Transform* child) { return child->gameObject().activeSelf(); };
    // Children are woken only when none of them is switched on: with one on and one off nothing
    // changes, with both off both are activated, and the same test then applies to their own
    // children.
    if (!state || !compatibilityMode || std::ranges::any_of(node.children(), isActive)) return;
    for (int i = 0; i < node.childCount(); ++i) SetActive(&node.Child(i)->gameObject(), true);
}

bool TweenTools::GetActive(const GameObject* object)
{
    return object && object->activeInHierarchy();
}

static bool IsShown(const Ref<TweenAnimation>& animation)
{
    return animation && animation->gameObject().activeInHierarchy();
}

// `Created()` is asked before `tween()`, so the tween is not touched before it exists.
static bool IsRunning(const Ref<TweenAnimation>& animation)
{
    return animation && animation->Created() && animation->tween()->IsPlaying();
}

// Flips the flag after playing, so calls alternate: true plays forwards and leaves false, and the
// next call plays backwards.
static void Toggle(TweenAnimation& animation)
{
    animation.toggleDirection ? animation.PlayForward() : animation.PlayBackwards();
    animation.toggleDirection = !animation.toggleDirection;
}

void UIPlayTween::Awake()
{
    DZBehaviour::Awake();
    if (isPlayNextTween && nextPlayTweenTarget) {
        std::vector<Ref<UIPlayTween>> players;
        nextPlayTweenTarget->AddComponentsTo(players);
        // When several players on the target share the id, the first one found is taken.
        const auto next =
            std::ranges::find_if(players, [&](const auto& player) { return player->playTweenId == nextPlayTweenId; });
        if (next != players.end()) nextPlayTween = *next;
    }
    go = tweenTarget ? tweenTarget.Get() : &gameObject();
    if (gameObject().activeInHierarchy()) ActivateTarget();  // pools wake also what is hidden
    includeChildren ? go->Collect(tweens, true) : go->AddComponentsTo(tweens);
    if (!tweenId.empty()) std::erase_if(tweens, [&](const auto& animation) { return animation->id != tweenId; });
}

void UIPlayTween::OnEnable()
{
    // Needs an explicit `tweenTarget`; the fallback to its own object in `go` does not count here.
    if (tweenTarget && tweenTarget->activeSelf()) PlayAt(Trigger::Enable);
}

void UIPlayTween::PlayAt(Trigger cause)
{
    if (cause == trigger) Play();
}

void UIPlayTween::OnPointerUp(PointerEvent&)
{
    if (IsActiveAndEnabled()) PlayAt(Trigger::Release);  // else it would show what was just hidden
}

void UIPlayTween::ActivateTarget()
{
    if (!TweenTools::GetActive(go.Get())) TweenTools::SetActive(go.Get(), true);
}

void UIPlayTween::Play()
{
    Begin({});
}

void UIPlayTween::PlayDirection(bool isForward)
{
    // Ends a start that is still waiting, so that it can't play its own direction after this one.
    Stop();
    Begin(isForward);
}

void UIPlayTween::Begin(std::optional<bool> isForward)
{
    if (!go) return;
    ActivateTarget();
    // Without tweens no end would ever be counted, so the target is disposed of at once;
    // `OnAllFinished` is not reached.
    if (tweens.empty()) return DisposeOfTarget();
    // A provisional count of what is shown now; `PlayWhenCreated` replaces it with the number that
    // really started.
    unfinished = static_cast<int>(std::ranges::count_if(tweens, IsShown));
    starting = AppFacade::coroutineManager ? AppFacade::coroutineManager->BeginCoroutine(PlayWhenCreated(isForward), this)
                                           : StartRoutine(PlayWhenCreated(isForward));
}

Routine UIPlayTween::PlayWhenCreated(std::optional<bool> isForward)
{
    // A tween that is hidden or destroyed while waiting ends its own wait, so it can't hold up the
    // others.
    for (const Ref<TweenAnimation>& animation : tweens) {
        while (IsShown(animation) && !animation->Created()) co_await NextFrame{};
    }
    awaited.clear();  // another start may have waited for the same frame
    for (const Ref<TweenAnimation>& animation : tweens) {
        if (!IsShown(animation) || !animation->Created()) continue;
        PlayOne(*animation, isForward);
        if (!animation->tween()->IsPlaying()) continue;  // turned round before it had begun
        animation->tween()->onStepComplete = Call(this, &UIPlayTween::OnStepComplete, animation);
        awaited.push_back(animation);
        // Once for each started tween: three tweens play the sound three times.
        if (isPlaySound && AppFacade::coroutineManager) AppFacade::coroutineManager->BeginCoroutine(PlaySound(), this);
    }
    // The old count tells whether anything was expected. If two were shown and both were hidden
    // while waiting, it goes from 2 to 0, and the end is reported here because no tween will do
    // it.
    const bool wereShown = std::exchange(unfinished, static_cast<int>(awaited.size())) > 0;
    if (wereShown && awaited.empty()) OnAllFinished();  // hidden before their first frame
    while (!awaited.empty()) {
        co_await NextFrame{};
        // Those that are destroyed won't tell of their end.
        for (auto lost = std::erase_if(awaited, std::logical_not<>()); lost > 0; --lost) OnFinished();
    }
}

void UIPlayTween::PlayOne(TweenAnimation& animation, std::optional<bool> isForward) const
{
    // The flag is set so that `Toggle` plays the wanted way. For backwards: jump to the end, flag
    // false, play backwards, flag true, and a later toggle runs forwards.
    if (isForward) {
        *isForward ? animation.Reset() : animation.ResetToEnd();
        animation.toggleDirection = *isForward;
        Toggle(animation);
    } else if (playDirection == Direction::Toggle) {
        // Only a forward run is reset first; a backward run goes on from where the tween stands.
        if (animation.toggleDirection) animation.Reset();
        Toggle(animation);
    } else if (resetOnPlay || (resetIfDisabled && !IsRunning(&animation))) {
        animation.Reset();
        animation.tween()->Restart();
    } else {
        animation.ChangeStartValue(false);
        animation.Play();
    }
}

Routine UIPlayTween::PlaySound()
{
    if (soundDelay > 0) co_await WaitSeconds{soundDelay};
    Audio::RuntimeManager::PlayOneShot(Event, {});
}

void UIPlayTween::Stop()
{
    if (!go) return;
    for (const Ref<TweenAnimation>& animation : tweens) {
        // Only running tweens are toggled, as toggling a paused one would set it going again.
        if (IsRunning(animation)) animation->TogglePause();
    }
    const RoutineRef routine = std::exchange(starting, {});
    if (!routine.finished() && AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(routine, this);
}

void UIPlayTween::Reset()
{
    if (!go) return;
    for (const Ref<TweenAnimation>& animation : tweens) {
        if (animation) animation->Reset();
    }
}

// Tweens that are not yet created don't count, so this can still be false just after `Play`.
bool UIPlayTween::IsPlaying() const
{
    return std::ranges::any_of(tweens, IsRunning);
}

void UIPlayTween::DisposeOfTarget()
{
    // Only an explicit target is removed or disabled, not its own object when that merely stands
    // in for one.
    if (!tweenTarget) return;
    if (disableWhenFinished == DisableCondition::RemoveTarget) DestroyLater(tweenTarget.Get());
    if (disableWhenFinished == DisableCondition::DisableTarget) tweenTarget->SetActive(false);
}

void UIPlayTween::OnStepComplete(const Ref<TweenAnimation>& animation)
{
    // Taken off the list before counting, or `PlayWhenCreated` would count it a second time if it
    // were destroyed later.
    std::erase(awaited, animation);
    OnFinished();
}

void UIPlayTween::OnFinished()
{
    // Tests for exactly zero, so the end is reported on the step from 1 to 0 and not again below
    // it.
    if (--unfinished == 0) OnAllFinished();
}

void UIPlayTween::OnAllFinished()
{
    // Comes before the next player, which may use the same target and then activates it again.
    DisposeOfTarget();
    if (isPlayNextTween) {
        // A chain that has no next player stops here, without `actionAllFinished`. Otherwise that
        // callback follows the start of the next player, not its end.
        if (!nextPlayTweenTarget || !nextPlayTween) return;
        nextPlayTween->Play();
    }
    actionAllFinished();
}

// The quoted names are independent of the C++ ones, so renaming a member doesn't rename its entry.
// `PlayDirection` has no entry here.
void UIPlayTween::Describe(TypeBuilder<UIPlayTween>& t)
{
    t.Name("UIPlayTween").Base<DZBehaviour>();
    t.Saved<Access::None>("playTweenId", &UIPlayTween::playTweenId);
    t.Saved<Access::None>("tweenTarget", &UIPlayTween::tweenTarget);
    t.Saved<Access::None>("tweenId", &UIPlayTween::tweenId);
    t.Saved<Access::None>("includeChildren", &UIPlayTween::includeChildren);
    t.Saved<Access::None>("trigger", &UIPlayTween::trigger);
    t.Saved<Access::None>("playDirection", &UIPlayTween::playDirection);
    t.Saved<Access::None>("resetOnPlay", &UIPlayTween::resetOnPlay);
    t.Saved<Access::None>("resetIfDisabled", &UIPlayTween::resetIfDisabled);
    t.Saved<Access::None>("disableWhenFinished", &UIPlayTween::disableWhenFinished);
    t.Saved<Access::None>("isPlaySound", &UIPlayTween::isPlaySound);
    t.Saved<Access::None>("soundDelay", &UIPlayTween::soundDelay);
    t.Saved<Access::None>("Event", &UIPlayTween::Event);
    t.Saved<Access::None>("isPlayNextTween", &UIPlayTween::isPlayNextTween);
    t.Saved<Access::None>("nextPlayTweenTarget", &UIPlayTween::nextPlayTweenTarget);
    t.Saved<Access::None>("nextPlayTweenId", &UIPlayTween::nextPlayTweenId);
    t.Field<Access::Write>("actionAllFinished", &UIPlayTween::actionAllFinished);
    t.Method("Play", &UIPlayTween::Play);
    t.Method("Stop", &UIPlayTween::Stop);
    t.Method("Reset", &UIPlayTween::Reset);
    t.Method("IsPlaying", &UIPlayTween::IsPlaying);
}

static const Registered<UIPlayTween> registered;

}
