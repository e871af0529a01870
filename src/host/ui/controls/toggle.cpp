/*
 * Switches a toggle on and off and keeps the toggles of a group in agreement. Clicks and submits
 * go through Flip() to Set(), which asks the group to turn the others off or takes back a switch
 * that would leave none on. A group lists its toggles while they are enabled: they join in
 * OnEnable() and leave in OnDisable().
 */
#include "host/ui/controls/toggle.h"

#include "host/object/describe.h"
#include "host/ui/events/pointer_event.h"

namespace host
{

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    // Joins the group that was set before; SetGroup() takes the toggle out first, so it is never
    // listed twice.
    SetGroup(group_.Get());
    ShowMark(true);
}

void Toggle::OnDisable()
{
    // Leaves the list but keeps group_, so that enabling can join it again.
    if (group_) std::erase(group_->toggles, Ref<Toggle>(this));
    Selectable::OnDisable();
}

void Toggle::SetGroup(ToggleGroup* group)
{
    if (group_) std::erase(group_->toggles, Ref<Toggle>(this));
    group_ = group;
    // An inactive toggle just remembers its group.
    if (!group || !IsActive()) return;
    group->toggles.emplace_back(this);
    if (isOn_ && group->IsActive()) group->TurnOthersOff(*this, true);
}

void Toggle::Set(bool on, bool notify)
{
    if (isOn_ == on) return;
    ToggleGroup* const others = IsActive() && group_ && group_->IsActive() ? group_.Get() : nullptr;
    // Must come before the others are turned off: each of them asks AnyOn() and would switch
    // itself back on if it didn't find this one.
    isOn_ = on;
    if (others && on) others->TurnOthersOff(*this, notify);
    if (others && !on && !others->allowSwitchOff && !others->AnyOn()) isOn_ = true;  // one stays on
    ShowMark(false);
    // Says nothing if the group has put the toggle back on, or if a listener of another toggle has
    // changed it meanwhile.
    if (notify && isOn_ == on) onValueChanged.Raise(on);
}

void Toggle::ShowMark(bool atOnce)
{
    if (graphic) graphic->CrossFadeAlpha(isOn_ ? 1.0f : 0.0f, atOnce ? 0 : colors().fadeDuration, true);
}

void Toggle::Flip()
{
    if (IsActive() && IsInteractable()) SetIsOn(!isOn_);
}

void Toggle::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left) Flip();
}

void Toggle::OnSubmit(PointerEvent&)
{
    Flip();
}

// ---- ToggleGroup

Ref<Toggle> ToggleGroup::active() const
{
    for (const Ref<Toggle>& toggle : toggles) {
        if (toggle && toggle->isOn()) return toggle;
    }
    return nullptr;
}

bool ToggleGroup::AnyOn() const
{
    return static_cast<bool>(active());
}

void ToggleGroup::TurnOthersOff(const Toggle& on, bool notify)
{
    const std::vector<Ref<Toggle>> all = toggles;  // listeners may change them
    for (const Ref<Toggle>& toggle : all) {
        if (toggle && toggle.Get() != &on) toggle->Set(false, notify);
    }
}

void ToggleGroup::SetAllOff()
{
    // Without this the last toggle would put itself back on.
    const bool before = std::exchange(allowSwitchOff, true);
    // A copy, because listeners may join or leave the group during the loop.
    const std::vector<Ref<Toggle>> all = toggles;
    for (const Ref<Toggle>& toggle : all) {
        if (toggle) toggle->SetIsOn(false);
    }
    allowSwitchOff = before;
}

void Toggle::Describe(TypeBuilder<Toggle>& t)
{
    t.Name("Host.UI.Toggle").Base<Selectable>();
    t.SavedProperty("isOn", &Toggle::isOn_, &Toggle::isOn, &Toggle::SetIsOn);
    t.SavedProperty("group", &Toggle::group_, &Toggle::group, &Toggle::SetGroup);
    t.Saved("graphic", &Toggle::graphic);
    t.Event("onValueChanged", &Toggle::onValueChanged);
    t.Method("SetIsOnWithoutNotify", &Toggle::SetIsOnWithoutNotify);
}

void ToggleGroup::Describe(TypeBuilder<ToggleGroup>& t)
{
    t.Name("Host.UI.ToggleGroup").Base<UiComponent>();
    t.Saved("allowSwitchOff", &ToggleGroup::allowSwitchOff);
    t.Property("activeToggle", &ToggleGroup::active, nullptr);
    t.Method("AnyTogglesOn", &ToggleGroup::AnyOn);
    t.Method("SetAllTogglesOff", &ToggleGroup::SetAllOff);
}

static const Registered<Toggle, ToggleGroup> registered;

}
