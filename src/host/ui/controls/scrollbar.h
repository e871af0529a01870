/*
 * Declares a sliding control whose handle has a size of its own and whose value can snap to steps.
 */
#pragma once

#include "host/ui/controls/slider.h"

namespace host
{

/// Shows and moves the visible part of something larger.
class Scrollbar : public Sliding
{
public:
    int numberOfSteps = 0;  // 0: any value
    Event<float> onValueChanged;

    float value() const { return Stepped(value_); }  // 0 to 1
    float Stepped(float part) const;
    void SetValue(float value) { Set(value, true); }
    void SetValueWithoutNotify(float value) { Set(value, false); }
    float size() const { return size_; }  // of the handle, 0 to 1
    void SetSize(float size);

    static void Describe(TypeBuilder<Scrollbar>& t);

protected:
    // Shortens the way in the base class, so that the handle's far edge stops at the end.
    float handleSize() const override { return size_; }
    float shownPart() const override { return Mathx::Clamp01(value()); }
    void SlideTo(float part) override { SetValue(part); }
    void ShowValue() override;

private:
    void Set(float value, bool notify);

    // The value is kept as it was set, unstepped and unclamped; value() steps it and shownPart()
    // clamps it.
    float value_ = 0, size_ = 0.2f;
};

}
