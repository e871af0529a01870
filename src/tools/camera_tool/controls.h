#pragma once

#include "core/names.h"
#include "host/object/callback.h"

#include <string_view>

namespace Draxen
{
class UIButton;
}

namespace Draxen::PCCameraTool
{

/// A slider of the tool, with the label that shows its value.
class SliderInst
{
public:
    SliderInst() = default;
    SliderInst(const GameObject& root, float minimum, float maximum);

    void AddValueChangeListener(Callback<void(float)> listener);
    void SetValue(float value);  // clamps it, and tells the listeners of a change
    float GetValue() const;
    void SetInteractable(bool interactable);

private:
    Ref<Slider> slider;
};

void SetBtn(const UIButton& button, std::string_view caption);
bool IsControlHeld();

}
