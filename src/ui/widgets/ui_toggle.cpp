/*
 * Flips a switch on a click and keeps its objects in step with the state. Changes go through
 * SetIsOn, which asks onValidateChange, stores the state, updates the objects and then fires
 * actionChange. With autoTween, a press plays the object's tweens, and a release or disabling
 * pauses them.
 */
#include "ui/widgets/ui_toggle.h"

#include "host/object/describe.h"
#include "ui/widgets/tweens/base_tween.h"

namespace Draxen
{

void UIToggle::SetIsOn(bool value, bool invoke)
{
    // An unchanged value returns before the validator is asked; a veto leaves state and objects as
    // they were.
    if (value == isOn_ || (onValidateChange && !onValidateChange(value))) return;
    isOn_ = value;
    NotifyObject(value);
    // Passes the field rather than value, since objects woken by NotifyObject may have set the
    // toggle again.
    if (invoke) actionChange(isOn_);
}

void UIToggle::PlayTween()
{
    BaseTween::PlayAll(gameObject());
}

void UIToggle::PauseTween()
{
    if (autoTween) BaseTween::PauseAll(gameObject());
}

void UIToggle::OnClear()
{
    actionChange = nullptr;
    onValidateChange = nullptr;
}

void UIToggle::OnPointerClick(PointerEvent&)
{
    if (interactable() && (!isOn_ || allowSwitchOff)) Set(!isOn_);
}

void UIToggle::OnPointerDown(PointerEvent& event)
{
    UISelectable::OnPointerDown(event);
    if (autoTween) PlayTween();
}

void UIToggle::OnPointerUp(PointerEvent& event)
{
    UISelectable::OnPointerUp(event);
    PauseTween();
}

void UIToggle::Awake()
{
    UISelectable::Awake();
    // A saved state fills isOn_ without passing through SetIsOn, so the objects are matched to it
    // here, with no callback.
    NotifyObject(isOn_);
}

void UIToggle::OnDisable()
{
    UISelectable::OnDisable();
    PauseTween();
}

void UIToggle::Describe(TypeBuilder<UIToggle>& t)
{
    t.Name("Host.UI.UIToggle").Base<UISelectable>();
    t.Property("isOn", &UIToggle::isOn, &UIToggle::Set);
    t.Saved("autoTween", &UIToggle::autoTween);
    t.Saved("allowSwitchOff", &UIToggle::allowSwitchOff);
    t.Saved<Access::None>("_isOn", &UIToggle::isOn_);
    t.Field("actionChange", &UIToggle::actionChange);
    t.Field("onValidateChange", &UIToggle::onValidateChange);
    t.Method("Set", &UIToggle::Set);
    t.Method("SetIsOn", &UIToggle::SetIsOn);
    t.Method("PlayTween", &UIToggle::PlayTween);
    t.Method("PauseTween", &UIToggle::PauseTween);
    t.Method("OnClear", &UIToggle::OnClear);
}

static const Registered<UIToggle> registered;

}
