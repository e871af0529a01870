/*
 * Reports when the player takes hold of the slider and lets go, around the dragging that the base
 * class does. An accepted press sets isTouch and fires actionBeginChange; a release or disabling
 * clears it and fires actionEndChange.
 */
#include "ui/widgets/ui_slider.h"

#include "host/object/describe.h"
#include "host/ui/events/pointer_event.h"
#include "ui/widgets/control_state.h"

namespace Draxen
{

void UISlider::OnActionPress(int)
{
    // A second press before the release finds the flag set and announces nothing.
    if (!std::exchange(isTouch, true)) actionBeginChange();
}

void UISlider::OnActionRelease()
{
    // Cleared before the callback: if that disables the slider, OnDisable won't announce the end
    // again.
    isTouch = false;
    actionEndChange();
}

void UISlider::SetState(bool value)
{
    SetControlState(*this, value);
}

void UISlider::OnClear()
{
    actionBeginChange = actionEndChange = nullptr;
    onValueChanged.Clear();
}

void UISlider::OnPointerDown(PointerEvent& event)
{
    if (interactable()) OnActionPress(event.pointerId);
    if (!ended()) Slider::OnPointerDown(event);
}

void UISlider::OnPointerUp(PointerEvent& event)
{
    Slider::OnPointerUp(event);
    // isTouch covers a slider that was locked during the press, which must still get its end.
    if (isTouch || (IsActive() && interactable())) OnActionRelease();
}

void UISlider::OnDisable()
{
    Slider::OnDisable();
    if (isTouch) OnActionRelease();
}

void UISlider::Describe(TypeBuilder<UISlider>& t)
{
    t.Name("Host.UI.UISlider").Base<Slider>();
    t.Method("SetValue", Overload<void(float, bool)>(&UISlider::SetValue), {Value::Of(true)});
    t.Field("actionBeginChange", &UISlider::actionBeginChange);
    t.Field("actionEndChange", &UISlider::actionEndChange);
    t.Field("isTouch", &UISlider::isTouch);
    t.Method("OnActionPress", &UISlider::OnActionPress);
    t.Method("OnActionRelease", &UISlider::OnActionRelease);
    t.Method("SetState", &UISlider::SetState);
    t.Method("OnClear", &UISlider::OnClear);
}

static const Registered<UISlider> registered;

}
