/*
 * Keeps track of how a control is being used and shows that on its graphic. Pointer, selection and
 * canvas group events set flags, state() turns the flags into a single state, and ShowState()
 * shows it as a tint, a sprite or an animator trigger. The flags are kept even while the control
 * can't be used, so that it shows the right state as soon as it can be again. The selection itself
 * belongs to the event system; the flag here follows its events and is read anew on enabling.
 */
#include "host/ui/controls/selectable.h"

#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/events/event_system.h"
#include "host/ui/image.h"

namespace host
{

void Selectable::Awake()
{
    // A graphic that was set in content stays; the one on the same object is just the fallback.
    if (!targetGraphic_) targetGraphic_ = gameObject().GetComponent<Graphic>();
}

void Selectable::OnEnable()
{
    const Ref<EventSystem> events = EventSystem::current();
    // The selection and the groups may have changed while this was disabled, so both are asked for
    // again instead of relying on old flags.
    isSelected = events && events->selected().Get() == &gameObject();
    isPressed_ = false;
    groupsAllow = CanvasGroup::AllowsInput(transform());
    ShowState(true);
}

void Selectable::OnDisable()
{
    isInside = isPressed_ = isSelected = false;
    // Names the state and so calls the overload that doesn't ask IsActive(); the other one would
    // show nothing once the control is inactive.
    ShowState(State::Normal, true);
}

void Selectable::OnCanvasGroupChanged()
{
    const bool allowed = CanvasGroup::AllowsInput(transform());
    // A change further up often leaves the answer for this control the same, and then no new fade
    // is started.
    if (std::exchange(groupsAllow, allowed) != allowed) ShowState(false);
}

void Selectable::SetInteractable(bool interactable)
{
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    const Ref<EventSystem> events = EventSystem::current();
    // A control that can't be used gives up the selection, but leaves it alone if another object
    // has it. The flag is already changed here, so whatever this sets off sees the control as
    // disabled.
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
    // Set even when the control can't be used: state() puts Disabled first, so the press shows
    // only if the control becomes usable while the button is held.
    isPressed_ = true;
    ShowState(false);
}

void Selectable::OnPointerUp(PointerEvent& event)
{
    if (event.button != PointerButton::Left) return;
    // Needs no check for a press before it, since clearing the flag twice does no harm.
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

// The order of the tests is the order of precedence. A control that is selected and under the
// pointer shows Pressed while the button is down, then Selected, and Highlighted only after it has
// lost the selection.
Selectable::State Selectable::state() const
{
    if (!IsInteractable()) return State::Disabled;
    if (isPressed_) return State::Pressed;
    if (isSelected) return State::Selected;
    return isInside ? State::Highlighted : State::Normal;
}

void Selectable::ShowState(bool atOnce)
{
    // An inactive control shows nothing now; OnEnable() makes up for it.
    if (IsActive()) ShowState(state(), atOnce);
}

void Selectable::ShowState(State state, bool atOnce)
{
    // The three arrays below are in the order of the State enum, so a new state needs an entry at
    // the same place in each. Pressed is 2 and picks pressedColor, pressedSprite or
    // pressedTrigger.
    const auto place = static_cast<size_t>(state);
    Graphic* const graphic = targetGraphic_.Get();
    if (transition_ == Transition::ColorTint && graphic) {
        const Color tints[] = {colors_.normalColor, colors_.highlightedColor, colors_.pressedColor, colors_.selectedColor,
                               colors_.disabledColor};
        graphic->CrossFadeColor(tints[place] * colors_.colorMultiplier, atOnce ? 0 : colors_.fadeDuration, true, true);
    } else if (transition_ == Transition::SpriteSwap) {
        // Normal has no sprite of its own and passes null as the override.
        const Ref<Sprite> sprites[] = {nullptr, spriteState_.highlightedSprite, spriteState_.pressedSprite,
                                       spriteState_.selectedSprite, spriteState_.disabledSprite};
        // The cast also gives null when there is no graphic at all, so that case needs no test.
        if (Image* image = dynamic_cast<Image*>(graphic)) image->SetOverrideSprite(sprites[place].Get());
    } else if (transition_ == Transition::Animation) {
        const std::string* triggers[] = {&animationTriggers.normalTrigger, &animationTriggers.highlightedTrigger,
                                         &animationTriggers.pressedTrigger, &animationTriggers.selectedTrigger,
                                         &animationTriggers.disabledTrigger};
        // An empty name means that the state has no trigger. The call goes by name, so this code
        // needs no animator type.
        if (!triggers[place]->empty()) gameObject().CallByName("SetTrigger", Value::Of(*triggers[place]));
    }
}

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
    // These three come with setters that show the state again. The triggers and navigation below
    // are plain fields, and a change to them shows nothing until the next change of state.
    t.SavedProperty("interactable", &Selectable::interactable_, &Selectable::interactable, &Selectable::SetInteractable);
    t.SavedProperty("targetGraphic", &Selectable::targetGraphic_, &Selectable::targetGraphic, &Selectable::SetTargetGraphic);
    t.SavedProperty("transition", &Selectable::transition_, &Selectable::transition, &Selectable::SetTransition);
    t.Saved<Access::None>("colors", &Selectable::colors_);
    t.Saved<Access::None>("spriteState", &Selectable::spriteState_);
    t.Saved("animationTriggers", &Selectable::animationTriggers);
    t.Saved("navigation", &Selectable::navigation);
    t.Method("IsInteractable", &Selectable::IsInteractable);
    t.Method("Select", &Selectable::Select);
}

static const Registered<ColorBlock, SpriteState, AnimationTriggers, Selectable> registered;

}
