/*
 * Turns a stored position and size into the anchors of the handle, and tells listeners when the
 * visible value changes. Pulls from the pointer and calls from code both end in Set(), and
 * ShowValue() then places the handle.
 */
#include "host/ui/controls/scrollbar.h"

#include "host/object/describe.h"

namespace host
{

float Scrollbar::Stepped(float part) const
{
    // Five steps leave four gaps, so 0.3 becomes round(1.2) / 4 = 0.25. With 0 or 1 steps there is
    // no gap to divide by, and the part stays as it is.
    const float steps = static_cast<float>(numberOfSteps) - 1;
    return steps > 0 ? Mathx::Round(part * steps) / steps : part;
}

void Scrollbar::Set(float wanted, bool notify)
{
    // The stepped values are compared, so a small pull within one step raises nothing.
    const float before = value();
    value_ = wanted;  // a pulled view goes beyond the ends
    if (value() == before) return;
    ShowValue();
    if (notify) onValueChanged.Raise(value());
}

void Scrollbar::SetSize(float size)
{
    const float clamped = Mathx::Clamp01(size);
    if (std::exchange(size_, clamped) != clamped) ShowValue();
}

void Scrollbar::ShowValue()
{
    if (!handleRect) return;
    // With size 0.2 and value 0.5 the handle goes from 0.4 to 0.6.
    const float start = shownPart() * (1 - size_);
    Anchor(*handleRect, start, start + size_);
}

void Scrollbar::Describe(TypeBuilder<Scrollbar>& t)
{
    t.Name("Host.UI.Scrollbar").Base<Sliding>();
    t.Saved("numberOfSteps", &Scrollbar::numberOfSteps);
    t.SavedProperty("size", &Scrollbar::size_, &Scrollbar::size, &Scrollbar::SetSize);
    t.SavedProperty("value", &Scrollbar::value_, &Scrollbar::value, &Scrollbar::SetValue);
    t.Event("onValueChanged", &Scrollbar::onValueChanged);
    t.Method("SetValueWithoutNotify", &Scrollbar::SetValueWithoutNotify);
}

static const Registered<Scrollbar> registered;

}
