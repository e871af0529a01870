/*
 * Declares a two-state control whose changes can be vetoed by one callback and are reported by
 * another.
 */
#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/ui_selectable.h"

namespace Draxen
{

/// An on/off switch.
class UIToggle : public UISelectable, public IPointerClick, public IClear
{
public:
    Callback<void(bool)> actionChange;
    Callback<bool(bool)> onValidateChange;  // false vetoes the requested state
    // allowSwitchOff limits clicks only: code can still call Set(false). PlayTween works without
    // autoTween, but PauseTween then does nothing.
    bool autoTween = false, allowSwitchOff = true;

    bool isOn() const { return isOn_; }
    // Fires actionChange if the state changes; SetIsOn with invoke false changes it quietly.
    void Set(bool value) { SetIsOn(value, true); }
    void SetIsOn(bool value, bool invoke);
    void PlayTween();
    void PauseTween();
    void OnClear() override;

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    static void Describe(TypeBuilder<UIToggle>& t);

protected:
    void Awake() override;
    void OnDisable() override;

private:
    bool isOn_ = false;
};

}
