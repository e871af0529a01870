/*
 * Keeps the on/off state of a tab and turns pointer input into its callbacks. A click passes
 * actionClickValid and reaches SetIsOn, which changes the state, shows or hides the tab's objects
 * and lets the group turn the other tabs off. Enabling puts the tab on its group's list and
 * disabling takes it off. A press also starts a coroutine that waits for a long press.
 */
#include "ui/widgets/ui_tab.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/widgets/labels/ui_text.h"
#include "ui/widgets/ui_tab_group.h"

namespace Draxen
{

void UITab::SetIsOn(bool value, bool invoke)
{
    // This path ignores invoke: a tab that is already on fires actionSelectedClick even for a
    // quiet call.
    if (value && isOn_) return actionSelectedClick();
    if (isCanNotifyObject) {
        // Fires before isOn_ is updated, so a callback that asks isOn() still gets the old state.
        if (value != isOn_) onValueChange(value);
        isOn_ = value;
        NotifyObject(value);
        // Turning off ends here without telling the group, so its seleted may go on naming this
        // tab.
        if (!isOn_) return;
        // A disabled tab is normally off the group's list, and NotifyUITabOn would refuse it.
        if (group && !ended() && IsActive()) {
            group->NotifyUITabOn(*this);
            if (!isOn_) return;  // a callback has chosen another tab
            NotifyObject(true);  // the other tabs may share objects with it
        } else if (group) {
            group->seleted = this;  // the others hear of it once both are shown
        }
    }
    // Also reached when isCanNotifyObject is false: actionClick then fires although isOn_ hasn't
    // changed.
    if (value && invoke) actionClick();
}

void UITab::SetGroup(UITabGroup* newGroup)
{
    // Must come before the assignment, while group still names the list that holds this tab. A
    // null newGroup leaves the tab without a group.
    UnRegisterTabGroup();
    group = newGroup;
    RegisterTabGroup();
}

void UITab::RegisterTabGroup()
{
    if (group) group->RegisterTab(*this);
}

void UITab::UnRegisterTabGroup()
{
    if (group) group->UnRegisterTab(*this);
}

void UITab::PlayEffect()
{
    if (uiEffect) uiEffect->Play(true);
}

void UITab::SetText(std::string_view text)
{
    for (const Ref<UIText>& label : texts) {
        if (label) label->SetText(text);
    }
}

void UITab::OnClear()
{
    actionClick = actionDeselectClick = actionSelectedClick = actionLongPress = actionRelease = actionClickFailed = nullptr;
    actionClickValid = nullptr;
    onValueChange = nullptr;
}

void UITab::OnPointerDown(PointerEvent& event)
{
    eventData = &event;
    UISelectable::OnPointerDown(event);
    if (!interactable()) return;
    isLongPress = true;
    // The listener is looked up when the press begins; one that is set later in the same press
    // gets no call.
    if (actionLongPress && AppFacade::coroutineManager) AppFacade::coroutineManager->BeginMonoCoroutine(TrackLongPress(), this);
}

Routine UITab::TrackLongPress()
{
    const double start = Time::realtimeSinceStartup();
    while (isLongPress && Time::realtimeSinceStartup() - start <= longPressTime) co_await NextFrame{};
    // The wait also ends when a release clears isLongPress, and then nothing fires: with
    // longPressTime 1, letting go after 0.4 seconds is no long press. The exchange lets a press
    // fire only once.
    if (IsActive() && std::exchange(isLongPress, false)) actionLongPress();
}

void UITab::OnPointerUp(PointerEvent& event)
{
    eventData = &event;
    isLongPress = false;
    UISelectable::OnPointerUp(event);
    if (interactable()) actionRelease();
}

void UITab::OnPointerClick(PointerEvent&)
{
    if (!interactable()) return;
    // Asked before the state is looked at, so a refusal also stops a click that would turn the tab
    // off.
    if (actionClickValid && !actionClickValid()) return actionClickFailed();
    // For a tab that is on, Set(true) leads to actionSelectedClick. Only a group with
    // allowSwitchOff lets a click turn it off.
    if (!isOn_ || !group || !group->allowSwitchOff) return Set(true);
    // The group has to drop its choice here, because Set(false) doesn't tell it.
    group->NotifyUITabOff(*this);
    actionDeselectClick();
    Set(false);
}

void UITab::Awake()
{
    UISelectable::Awake();
    uiEffect = gameObject().GetComponent<GUIs::UIPlayEffect>();
}

void UITab::OnEnable()
{
    UISelectable::OnEnable();
    RegisterTabGroup();
}

void UITab::OnDisable()
{
    // Neither isOn_ nor the group's seleted is touched, so the choice outlasts a time of being
    // hidden.
    UnRegisterTabGroup();
    UISelectable::OnDisable();
}

void UITab::Describe(TypeBuilder<UITab>& t)
{
    t.Name("Host.UI.UITab").Base<UISelectable>();
    // Writing the property goes through Set, so turning a tab on this way fires actionClick as
    // well.
    t.Property("isOn", &UITab::isOn, &UITab::Set);
    t.Saved("longPressTime", &UITab::longPressTime);
    t.Saved("isCanNotifyObject", &UITab::isCanNotifyObject);
    t.Saved("group", &UITab::group);
    t.Saved("texts", &UITab::texts);
    t.Saved<Access::None>("_isOn", &UITab::isOn_);
    t.Field("actionClick", &UITab::actionClick);
    t.Field("actionDeselectClick", &UITab::actionDeselectClick);
    t.Field("actionSelectedClick", &UITab::actionSelectedClick);
    t.Field("actionLongPress", &UITab::actionLongPress);
    t.Field("actionRelease", &UITab::actionRelease);
    t.Field("actionClickValid", &UITab::actionClickValid);
    t.Field("actionClickFailed", &UITab::actionClickFailed);
    t.Field("onValueChange", &UITab::onValueChange);
    t.Field("eventData", &UITab::eventData);
    t.Method("Set", &UITab::Set);
    t.Method("SetIsOn", &UITab::SetIsOn);
    t.Method("SetGroup", &UITab::SetGroup);
    t.Method("RegisterTabGroup", &UITab::RegisterTabGroup);
    t.Method("UnRegisterTabGroup", &UITab::UnRegisterTabGroup);
    t.Method("PlayEffect", &UITab::PlayEffect);
    t.Method("SetText", &UITab::SetText);
    t.Method("OnClear", &UITab::OnClear);
}

static const Registered<UITab> registered;

}
