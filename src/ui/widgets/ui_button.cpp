/*
 * Turns pointer events into press, release, click, multi-click and long-press callbacks.
 * `OnPointerDown` opens a press and may start `TrackLongPress`, which runs over several frames and
 * watches `isPressInside` and `lastClickTime` to learn that the press is over. `OnPointerUp`
 * judges the click and counts releases, and `OnPointerClick` relies on that verdict, so the
 * release has to come first. `isLongPress` links the routine with the handlers, which use it to
 * report the end and to swallow the click.
 */
#include "ui/widgets/ui_button.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/widgets/control_state.h"
#include "ui/widgets/tweens/base_tween.h"

namespace Draxen
{

// Serves scripts as well as real clicks; it reaches `actions` and `onClick` but not `actionClick`.
void UIButton::Press()
{
    if (!IsActive() || !IsInteractable()) return;
    ControlAction::RunAll(actions, {});
    onClick.Raise();
}

void UIButton::CopyGuideActions(const UIButton& other, const Callback<void()>& extraAction)
{
    // `extraAction` is added only when `other` has no click action; it then runs after the copied
    // one. Both are captured by value, so the wrapper doesn't depend on the arguments' lifetime.
    const auto withExtra = [&](const Callback<void()>& action) -> Callback<void()> {
        if (other.actionClick) return action;
        return [action, extraAction] { action(), extraAction(); };
    };
    longPressTime = other.longPressTime;
    actionPress = other.actionPress;
    actionLongPress = other.actionLongPress;
    actionLongPressThresholdTick = other.actionLongPressThresholdTick;
    // An empty release or brake leaves this button's own in place, whereas the press and
    // long-press callbacks above are overwritten even by empty ones.
    if (other.actionRelease) actionRelease = withExtra(other.actionRelease);
    if (other.actionLongPressBrake) actionLongPressBrake = withExtra(other.actionLongPressBrake);
}

void UIButton::PlayTween()
{
    if (!ended()) BaseTween::PlayAll(gameObject());
}

void UIButton::PauseTween()
{
    if (!ended()) BaseTween::PauseAll(gameObject());
}

void UIButton::SetState(bool value)
{
    SetControlState(*this, value);
}

void UIButton::OnClear()
{
    // Handlers such as `OnPointerEnter` call their callbacks without a check, so an emptied one
    // has to be callable and do nothing.
    actions.clear();
    onClick.Clear();
    actionPress = actionRelease = actionClick = actionDoubleClick = actionEnter = actionExit = nullptr;
    actionLongPress = actionLongPressEnter = actionLongPressBrake = actionLongPressEnd = nullptr;
    actionLongPressThresholdTick = nullptr;
    actionMultiClick = nullptr;
}

void UIButton::OnPointerEnter(PointerEvent& event)
{
    Selectable::OnPointerEnter(event);
    eventData = &event;
    if (interactable()) actionEnter();
}

void UIButton::OnPointerDown(PointerEvent& event)
{
    Selectable::OnPointerDown(event);
    startPointerData = eventData = &event;
    isLongPress = false;
    if (!interactable()) return;
    isPressInside = true;
    if (actionLongPress && AppFacade::coroutineManager) AppFacade::coroutineManager->BeginMonoCoroutine(TrackLongPress(), this);
    actionPress();
    // `actionPress` may have hidden the button, so its activity is asked only afterwards.
    if (autoTween && IsActive()) PlayTween();
}

void UIButton::OnPointerUp(PointerEvent& event)
{
    Selectable::OnPointerUp(event);
    // Without a recorded press there is nothing to measure, and the click counts as valid.
    isValidClick = !startPointerData || (event.clickTime - startPointerData->clickTime < clickValidTime &&
                                         (event.position - startPointerData->position).Length() < clickValidDistance);
    // Cleared before the `interactable` check, so a hold also ends when the button was locked in
    // the meantime.
    isPressInside = false;
    eventData = &event;
    if (!interactable()) return;
    if (IsActive()) CountRelease();
    actionRelease();
    if (autoTween) PauseTween();
    // The flag stays set, because `OnPointerClick` still needs it to drop the click that follows.
    if (isLongPress) actionLongPressEnd();
}

void UIButton::CountRelease()
{
    // The gap is measured from the previous release, not from the first of the series. With a
    // `clickDelay` of 0.5, releases at 10.0, 10.3 and 10.9 count as 1, 2 and 1.
    clickCnt = Time::unscaledTime - lastClickTime >= clickDelay ? 1 : clickCnt + 1;
    if (clickCnt == 2) actionDoubleClick();
    if (clickCnt > 2) actionMultiClick(clickCnt);
    // `TrackLongPress` also compares this time, to notice a release that was quickly followed by
    // another press.
    lastClickTime = Time::unscaledTime;
}

void UIButton::OnPointerClick(PointerEvent& event)
{
    Press();
    eventData = &event;
    // A click that ends a long press is used up here and starts no cool-down.
    if (std::exchange(isLongPress, false)) return;
    // With a `clickCd` of 1 and the last accepted click at 5.0, one at 6.0 is refused and one at
    // 6.1 passes. Refused clicks don't prolong the wait, as `prevClickTime` is set only below.
    if (!actionClick || !interactable() || !isValidClick || Time::unscaledTime - prevClickTime <= clickCd) return;
    clickPos = event.position;
    prevClickTime = Time::unscaledTime;
    actionClick();
}

void UIButton::OnPointerExit(PointerEvent& event)
{
    Selectable::OnPointerExit(event);
    if (autoTween) PauseTween();
    eventData = &event;
    if (interactable()) {
        actionExit();
        if (isLongPress && isPressInside) actionLongPressEnd();  // else the release has told of it
    }
    // Leaving ends the press for good: `TrackLongPress` stops waiting, and coming back without a
    // new press doesn't resume it.
    isPressInside = isLongPress = false;
}

Routine UIButton::TrackLongPress()
{
    const double start = Time::unscaledTime, lastRelease = lastClickTime;
    const auto isHeld = [&] { return isPressInside && lastClickTime == lastRelease; };  // the next press has its own routine
    actionLongPressEnter();
    // The first tick reports 0 seconds, and even a `longPressTime` of 0 gives one tick and waits
    // one frame.
    while (isHeld() && Time::unscaledTime - start <= longPressTime) {
        actionLongPressThresholdTick(Time::unscaledTime - start);
        co_await NextFrame{};
    }
    // A button that became inactive gets the brake too, even if the time was reached.
    if (!isHeld() || !IsActive()) {
        actionLongPressBrake();
        co_return;
    }
    // Set before the callback, so handlers that run from then on already see a long press.
    isLongPress = true;
    actionLongPress();

    const Ref<GameObject> pressed = eventData->pressed;
    if (!pressed || pressed.Get() == &gameObject()) co_return;
    std::vector<Ref<Component>> components;
    pressed->AddComponentsTo(components);
    for (const Ref<Component>& component : components) {
        if (auto* listener = dynamic_cast<IBreakByNextRaycastLongPress*>(component.Get()))
            listener->OnBreakByNextRaycastLongPress();
    }
}

void UIButton::OnDisable()
{
    Selectable::OnDisable();
    if (autoTween) PauseTween();
}

void UIButton::OnDestroy()
{
    // The call is virtual, so a `UIDragButton` drops its drag callbacks here as well.
    OnClear();
    // The routine was begun with this button as its owner, so the manager is told that the owner
    // goes.
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
}

void UIDragButton::OnClear()
{
    onBeginDrag = onDrag = onEndDrag = nullptr;
    UIButton::OnClear();
}

void UIButton::Describe(TypeBuilder<UIButton>& t)
{
    t.Name("Host.UI.UIButton").Base<Selectable>();
    t.Event("onClick", &UIButton::onClick);
    t.Saved("autoTween", &UIButton::autoTween);
    t.Saved("longPressTime", &UIButton::longPressTime);
    t.Saved("clickCd", &UIButton::clickCd);
    t.Saved<Access::None>("actions", &UIButton::actions);
    t.Saved<Access::None>("clickValidDistance", &UIButton::clickValidDistance);
    t.Saved<Access::None>("clickValidTime", &UIButton::clickValidTime);
    t.Saved<Access::None>("clickDelay", &UIButton::clickDelay);
    t.Field("actionPress", &UIButton::actionPress);
    t.Field("actionRelease", &UIButton::actionRelease);
    t.Field("actionClick", &UIButton::actionClick);
    t.Field("actionDoubleClick", &UIButton::actionDoubleClick);
    t.Field("actionMultiClick", &UIButton::actionMultiClick);
    t.Field("actionEnter", &UIButton::actionEnter);
    t.Field("actionExit", &UIButton::actionExit);
    t.Field("actionLongPress", &UIButton::actionLongPress);
    t.Field("actionLongPressEnter", &UIButton::actionLongPressEnter);
    t.Field("actionLongPressBrake", &UIButton::actionLongPressBrake);
    t.Field("actionLongPressEnd", &UIButton::actionLongPressEnd);
    t.Field("actionLongPressThresholdTick", &UIButton::actionLongPressThresholdTick);
    t.Field("clickPos", &UIButton::clickPos);
    t.Field("eventData", &UIButton::eventData);
    t.Method("Press", &UIButton::Press);
    t.Method("CopyActionClick", &UIButton::CopyActionClick);
    t.Method("CopyGuideActions", &UIButton::CopyGuideActions);
    t.Method("PlayTween", &UIButton::PlayTween);
    t.Method("PauseTween", &UIButton::PauseTween);
    t.Method("SetState", &UIButton::SetState);
    t.Method("OnClear", &UIButton::OnClear);
}

void UIDragButton::Describe(TypeBuilder<UIDragButton>& t)
{
    t.Name("Host.UI.UIDragButton").Base<UIButton>();
    t.Field("onBeginDrag", &UIDragButton::onBeginDrag);
    t.Field("onDrag", &UIDragButton::onDrag);
    t.Field("onEndDrag", &UIDragButton::onEndDrag);
}

static const Registered<UIButton, UIDragButton> registered;

}
