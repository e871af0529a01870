/*
 * Wraps the sliders and buttons of the camera tool's panels, finding their parts by fixed child
 * names. A slider keeps its label up to date through a listener of its own, next to those that
 * callers add.
 */
#include "tools/camera_tool/controls.h"

#include "host/device/device_input.h"
#include "host/ui/controls/slider.h"
#include "host/ui/text/text.h"
#include "tools/child_lookup.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::PCCameraTool
{

SliderInst::SliderInst(const GameObject& root, float minimum, float maximum)
    : slider(RequiredChild<Slider>(root.transform(), "sys_slider"))
{
    slider->SetMaxValue(maximum);
    slider->SetMinValue(minimum);
    // The label is captured by value, so the listener still has it after the constructor returns.
    const auto showValue = [label = RequiredChild<Text>(root.transform(), "sys_slider/SlidingArea/Text")](float value) {
        label->SetText(Format("{0:0.0}", value));
    };
    // Listeners hear only of changes, so the label has to be filled once by hand.
    showValue(slider->value());
    AddValueChangeListener(showValue);
}

void SliderInst::AddValueChangeListener(Callback<void(float)> listener)
{
    slider->onValueChanged.Add(std::move(listener));
}

void SliderInst::SetValue(float value)
{
    slider->SetValue(value);
}

float SliderInst::GetValue() const
{
    return slider->value();
}

void SliderInst::SetInteractable(bool interactable)
{
    slider->SetInteractable(interactable);
}

void SetBtn(const UIButton& button, std::string_view caption)
{
    RequiredChild<Text>(button.transform(), "Text")->SetText(caption);
    // The red point is optional, so a button without one is fine, whereas the caption's child is
    // required.
    if (const Ref<Transform> redPoint = button.transform().Find("RedPoint")) redPoint->gameObject().SetActive(false);
}

bool IsControlHeld()
{
    return DeviceInput::key(KeyCode::LeftControl) || DeviceInput::key(KeyCode::RightControl);
}

}
