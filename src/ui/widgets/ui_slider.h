/*
 * Declares a slider that adds callbacks for the start and end of a touch to the base slider's
 * value handling.
 */
#pragma once

#include "core/names.h"
#include "host/ui/controls/slider.h"
#include "ui/framework/i_clear.h"

namespace Draxen
{

/// A slider that tells when the player takes it and lets it go.
class UISlider : public Slider, public IClear
{
public:
    Callback<void()> actionBeginChange, actionEndChange;
    // True from an accepted press until the release or disabling; OnDisable relies on it to close
    // an open touch.
    bool isTouch = false;

    using Slider::SetValue;
    void SetValue(float value, bool invoke) { Set(value, invoke); }
    void OnActionPress(int pointerId);
    void OnActionRelease();
    void SetState(bool value);
    void OnClear() override;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    static void Describe(TypeBuilder<UISlider>& t);

protected:
    void OnDisable() override;
    void OnDestroy() override { OnClear(); }
};

}
