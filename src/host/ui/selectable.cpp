/*
 * Turns pointer, selection and permission changes into the look of a control, and builds buttons
 * and toggles on that. Event handlers record flags, state() ranks them into one state, and
 * ShowState shows it as a tint, a sprite or an animation trigger. Toggles add themselves to their
 * group's list while active. Toggle and group call each other to keep at most one on, and one on
 * at least unless the group allows none.
 */
#include "host/ui/selectable.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/event_system.h"
#include "host/ui/image.h"

#include <algorithm>

namespace host
{

// ---- Selectable

void Selectable::Awake()
{
    // A graphic that was already assigned takes precedence over the one on its own object.
    if (!targetGraphic_) targetGraphic_ = gameObject().GetComponent<Graphic>();
}

void Selectable::OnEnable()
{
    const Ref<EventSystem> events = EventSystem::current();
    // The selection may have changed while this was disabled and its flag cleared, so it is read
    // afresh from the event system.
    isSelected = events && events->selected().Get() == &gameObject();
    isPressed_ = false;
    groupsAllow = CanvasGroup::AllowsInput(transform());
    ShowState(true);
}

void Selectable::OnDisable()
{
    isInside = isPressed_ = isSelected = false;
    // Names the state outright: the version with one argument shows nothing unless the control is
    // active, and state() could answer Disabled.
    ShowState(State::Normal, true);
}

void Selectable::OnCanvasGroupChanged()
{
    const bool allowed = CanvasGroup::AllowsInput(transform());
    // A change in some group matters only if it changes the combined answer; otherwise no new fade
    // is started.
    if (std::exchange(groupsAllow, allowed) != allowed) ShowState(false);
}

void Selectable::SetInteractable(bool interactable)
{
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    const Ref<EventSystem> events = EventSystem::current();
    // The new value is stored before the selection is dropped, so whatever runs in response
    // already sees a control that can't be used.
    if (!interactable && events && events->selected().Get() == &gameObject()) events->Select(nullptr);
    ShowState(false);
}

void Selectable::Select()
{
    if (const Ref<EventSystem> events = EventSystem::current()) events->Select(&gameObject());
}

void Selectable::OnPointerDown(PointerEvent& event)
{
    if (event.button != PointerButton::Left) return;
    constexpr int NotSelectable = 0;
    if (IsInteractable() && navigation != NotSelectable) Select();
    // Recorded even if the control can't be used. state() ranks Disabled higher, so the press
    // doesn't show unless input is allowed again while the button is held.
    isPressed_ = true;
    ShowState(false);
}

void Selectable::OnPointerUp(PointerEvent& event)
{
    // Releasing another button must not end a press of the left one.
    if (event.button != PointerButton::Left) return;
    isPressed_ = false;
    ShowState(false);
}

void Selectable::OnPointerEnter(PointerEvent&)
{
    isInside = true;
    ShowState(false);
}

void Selectable::OnPointerExit(PointerEvent&)
{
    isInside = false;
    ShowState(false);
}

void Selectable::OnSelect(PointerEvent&)
{
    isSelected = true;
    ShowState(false);
}

void Selectable::OnDeselect(PointerEvent&)
{
    isSelected = false;
    ShowState(false);
}

Selectable::State Selectable::state() const
{
    // The order is the ranking. A selected control under the pointer shows Pressed while held and
    // Selected after release; Highlighted appears only once it is no longer selected.
    if (!IsInteractable()) return State::Disabled;
    if (isPressed_) return State::Pressed;
    if (isSelected) return State::Selected;
    return isInside ? State::Highlighted : State::Normal;
}

void Selectable::ShowState(bool atOnce)
{
    if (IsActive()) ShowState(state(), atOnce);
}

void Selectable::ShowState(State state, bool atOnce)
{
    // The state serves as an index, so the three arrays below must list their entries in the order
    // of State's values.
    const auto place = static_cast<size_t>(state);
    Graphic* const graphic = targetGraphic_.Get();
    if (transition_ == Transition::ColorTint && graphic) {
        const Color tints[] = {colors_.normalColor, colors_.highlightedColor, colors_.pressedColor, colors_.selectedColor,
                               colors_.disabledColor};
        graphic->CrossFadeColor(tints[place] * colors_.colorMultiplier, atOnce ? 0 : colors_.fadeDuration, true, true);
    } else if (transition_ == Transition::SpriteSwap) {
        // Normal has no sprite of its own: the null takes the override away and lets the image's
        // own sprite show again.
        const Ref<Sprite> sprites[] = {nullptr, spriteState_.highlightedSprite, spriteState_.pressedSprite,
                                       spriteState_.selectedSprite, spriteState_.disabledSprite};
        if (Image* image = dynamic_cast<Image*>(graphic)) image->SetOverrideSprite(sprites[place].Get());
    } else if (transition_ == Transition::Animation) {
        const std::string* triggers[] = {&animationTriggers.normalTrigger, &animationTriggers.highlightedTrigger,
                                         &animationTriggers.pressedTrigger, &animationTriggers.selectedTrigger,
                                         &animationTriggers.disabledTrigger};
        // An empty name means no trigger for that state. `atOnce` has no effect here, nor on
        // swapped sprites.
        if (!triggers[place]->empty()) gameObject().CallByName("SetTrigger", Value::Of(*triggers[place]));
    }
}

// ---- Button

void Button::Press()
{
    // Clicks and submits both come through here, so this one test covers both.
    if (!IsActive() || !IsInteractable()) return;
    for (size_t i = 0; i < actions.size(); ++i) {
        // Works on a copy and reads the size anew each round, because a called method may change
        // the list.
        const ControlAction action = actions[i];
        // An action without an object is passed over silently. A missing method gives a warning,
        // and the remaining actions and onClick still follow.
        if (action.object && !action.object->CallByName(action.method, {}))
            Log::Write(LogType::Warning, "\"" + action.object->name + "\" has no method " + action.method + " for a button");
    }
    onClick.Raise();
}

void Button::OnPointerClick(PointerEvent& event)
{
    if (event.button == PointerButton::Left) Press();
}

void Button::OnSubmit(PointerEvent&)
{
    Press();
}

// ---- Toggle

void Toggle::OnEnable()
{
    Selectable::OnEnable();
    // Passing its own group again puts the toggle back on the list that OnDisable took it from.
    SetGroup(group_.Get());
    ShowMark(true);
}

void Toggle::OnDisable()
{
    // Leaves the list but keeps group_, so that enabling it can join the same group again.
    if (group_) std::erase(group_->toggles, Ref<Toggle>(this));
    Selectable::OnDisable();
}

void Toggle::SetGroup(ToggleGroup* group)
{
    // Leaving first keeps a toggle from being listed twice when the same group is set again.
    if (group_) std::erase(group_->toggles, Ref<Toggle>(this));
    group_ = group;
    // While inactive it just remembers the group; OnEnable joins it later.
    if (!group || !IsActive()) return;
    // It must be listed before the others are turned off. They ask the group whether any toggle is
    // on, and unless this one is found the last of them would switch itself back on.
    group->toggles.emplace_back(this);
    if (isOn_ && group->IsActive()) group->TurnOthersOff(*this, true);
}

void Toggle::Set(bool on, bool notify)
{
    if (isOn_ == on) return;
    // The group's rules apply only while both the toggle and its group are active.
    ToggleGroup* const others = IsActive() && group_ && group_->IsActive() ? group_.Get() : nullptr;
    // Stored before the group is asked, since the answers depend on it. With A on, turning B on
    // sets B first; A.Set(false) then finds B on and may go off.
    isOn_ = on;
    if (others && on) others->TurnOthersOff(*this, notify);
    // If this was the last one on, it goes back on. The comparison two lines below then fails, so
    // listeners hear nothing of the attempt.
    if (others && !on && !others->allowSwitchOff && !others->AnyOn()) isOn_ = true;  // one stays on
    ShowMark(false);
    if (notify && isOn_ == on) onValueChanged.Raise(on);
}

void Toggle::ShowMark(bool atOnce)
{
    if (graphic) graphic->CrossFadeAlpha(isOn_ ? 1.0f : 0.0f, atOnce ? 0 : colors().fadeDuration, true);
}

void Toggle::Flip()
{
    // Stops user input on a control that can't be used. Set has no such test, so code can still
    // change the value.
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
        // The first one on in list order wins; references that no longer lead to a toggle are
        // skipped.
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
        // This doesn't run in circles: turning a toggle off never calls back into TurnOthersOff.
        if (toggle && toggle.Get() != &on) toggle->Set(false, notify);
    }
}

void ToggleGroup::SetAllOff()
{
    // Without this the last toggle would find no other one on and switch itself back on. The
    // earlier setting returns once all have been handled.
    const bool before = std::exchange(allowSwitchOff, true);
    // A copy, as the calls below raise events whose listeners may change the list.
    const std::vector<Ref<Toggle>> all = toggles;
    for (const Ref<Toggle>& toggle : all) {
        if (toggle) toggle->SetIsOn(false);
    }
    allowSwitchOff = before;
}

// ---- descriptions

void ColorBlock::Describe(TypeBuilder<ColorBlock>& t)
{
    t.Name("Host.UI.ColorBlock");
    t.Saved("normalColor", &ColorBlock::normalColor);
    t.Saved("highlightedColor", &ColorBlock::highlightedColor);
    t.Saved("pressedColor", &ColorBlock::pressedColor);
    t.Saved("selectedColor", &ColorBlock::selectedColor);
    t.Saved("disabledColor", &ColorBlock::disabledColor);
    t.Saved("colorMultiplier", &ColorBlock::colorMultiplier);
    t.Saved("fadeDuration", &ColorBlock::fadeDuration);
}

void SpriteState::Describe(TypeBuilder<SpriteState>& t)
{
    t.Name("Host.UI.SpriteState");
    t.Saved("highlightedSprite", &SpriteState::highlightedSprite);
    t.Saved("pressedSprite", &SpriteState::pressedSprite);
    t.Saved("selectedSprite", &SpriteState::selectedSprite);
    t.Saved("disabledSprite", &SpriteState::disabledSprite);
}

void AnimationTriggers::Describe(TypeBuilder<AnimationTriggers>& t)
{
    t.Name("Host.UI.AnimationTriggers");
    t.Saved("normalTrigger", &AnimationTriggers::normalTrigger);
    t.Saved("highlightedTrigger", &AnimationTriggers::highlightedTrigger);
    t.Saved("pressedTrigger", &AnimationTriggers::pressedTrigger);
    t.Saved("selectedTrigger", &AnimationTriggers::selectedTrigger);
    t.Saved("disabledTrigger", &AnimationTriggers::disabledTrigger);
}

void Selectable::Describe(TypeBuilder<Selectable>& t)
{
    t.Name("Host.UI.Selectable").Base<UiComponent>();
    t.SavedProperty("interactable", &Selectable::interactable_, &Selectable::interactable, &Selectable::SetInteractable);
    t.SavedProperty("targetGraphic", &Selectable::targetGraphic_, &Selectable::targetGraphic, &Selectable::SetTargetGraphic);
    t.SavedProperty("transition", &Selectable::transition_, &Selectable::transition, &Selectable::SetTransition);
    t.SavedProperty("colors", &Selectable::colors_, &Selectable::colors, &Selectable::SetColors);
    t.SavedProperty("spriteState", &Selectable::spriteState_, &Selectable::spriteState, &Selectable::SetSpriteState);
    t.Saved("animationTriggers", &Selectable::animationTriggers);
    t.Saved("navigation", &Selectable::navigation);
    t.Method("IsInteractable", &Selectable::IsInteractable);
    t.Method("Select", &Selectable::Select);
}

void ControlAction::Describe(TypeBuilder<ControlAction>& t)
{
    t.Saved("object", &ControlAction::object);
    t.Saved("method", &ControlAction::method);
}

void Button::Describe(TypeBuilder<Button>& t)
{
    t.Name("Host.UI.Button").Base<Selectable>();
    t.Saved<Access::None>("actions", &Button::actions);
    t.Event("onClick", &Button::onClick);
}

void Toggle::Describe(TypeBuilder<Toggle>& t)
{
    t.Name("Host.UI.Toggle").Base<Selectable>();
    // These two come with setters, so that a change made through them can reach the group and the
    // mark; `graphic` is a bare field.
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
    // Worked out from the list at each request, so it has no setter.
    t.Property("activeToggle", &ToggleGroup::active, nullptr);
    t.Method("AnyTogglesOn", &ToggleGroup::AnyOn);
    t.Method("SetAllTogglesOff", &ToggleGroup::SetAllOff);
}

static const Registered<Selectable, ControlAction, Button, Toggle, ToggleGroup> registered;

}
