/*
 * Turns pointer positions into parts of a way from 0 to 1, and parts back into anchors. Sliding
 * does the geometry: a press or drag goes through PartAt() to the derived class's SlideTo(), which
 * stores a value and calls ShowValue(), which places rectangles with Anchor(). Slider maps the
 * part to a number in its range.
 */
#include "host/ui/controls/slider.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"

#include <algorithm>

namespace host
{

// ---- Sliding

void Sliding::OnEnable()
{
    Selectable::OnEnable();
    ShowValue();
}

void Sliding::OnAnimationApplied()
{
    Selectable::OnAnimationApplied();
    ShowValue();
}

void Sliding::SetDirection(SlideDirection direction)
{
    if (std::exchange(direction_, direction) != direction) ShowValue();
}

void Sliding::Anchor(RectTransform& rect, float from, float to) const
{
    // The other axis stays stretched from 0 to 1. When reversed, the ends swap too, so that low
    // stays below high: 0.2 to 0.5 becomes 0.5 to 0.8.
    Vector2 low = Vector2::Zero, high = Vector2::One;
    low[axis()] = isReversed() ? 1 - to : from;
    high[axis()] = isReversed() ? 1 - from : to;
    rect.SetAnchorMin(low);
    rect.SetAnchorMax(high);
}

bool Sliding::MayDrag(const PointerEvent& event) const
{
    return IsActive() && IsInteractable() && event.button == PointerButton::Left;
}

void Sliding::OnPotentialDrag(PointerEvent& event)
{
    // The handle follows the first movement, however small.
    event.useDragThreshold = false;
}

/// A handle is taken where the pointer is; beside it, it comes to the pointer.
void Sliding::OnPointerDown(PointerEvent& event)
{
    if (!MayDrag(event)) return;
    Selectable::OnPointerDown(event);
    // Without a hold on the handle the grip must be 0, or a drag would carry on with the offset of
    // an earlier one.
    grip = 0;
    float part = 0;
    if (!PartAt(event, part)) return;
    if (handleRect && RectMath::Contains(*handleRect, event.position, event.pressCamera().Get()))
        grip = part - shownPart();
    else
        SlideTo(Mathx::Clamp01(part));
}

void Sliding::OnDrag(PointerEvent& event)
{
    float part = 0;
    if (MayDrag(event) && PartAt(event, part)) SlideTo(Mathx::Clamp01(part - grip));
}

/// The part of the way at which the pointer is; beyond its ends too.
bool Sliding::PartAt(const PointerEvent& event, float& part) const
{
    const Ref<RectTransform> moved = movedRect();
    const Transform* parent = moved ? moved->parent() : nullptr;
    const RectTransform* way = parent ? parent->gameObject().rectTransform() : &rectTransform();
    Vector2 local;
    if (!way || !RectMath::ScreenToLocal(*way, event.position, event.pressCamera().Get(), local)) return false;
    // The middle of the handle travels this length, not the whole way. On a way of 100 with handle
    // size 0.2 it is 80, and a pointer at 50 gives (50 - 10) / 80 = 0.5.
    const float whole = way->rect().size()[axis()], length = whole * (1 - handleSize());
    // A handle as large as its way can't move, and the division below needs a length.
    if (length <= 0) return false;
    part = (local[axis()] - way->rect().position()[axis()] - whole * handleSize() / 2) / length;
    if (isReversed()) part = 1 - part;
    return true;
}

// ---- Slider

void Slider::OnEnable()
{
    // Changes the value without telling listeners. It shows nothing if the value was in range, so
    // the base class shows it afterwards in any case.
    Set(value_, false);  // content may have one out of range
    Sliding::OnEnable();
}

void Slider::Set(float wanted, bool notify)
{
    // NaN would pass through the clamp and then differ from itself, raising the event at each
    // call.
    if (std::isnan(wanted)) return;
    // The minimum may be above the maximum, which makes the slider run backwards; std::clamp needs
    // them in order.
    float value = std::clamp(wanted, std::min(minValue_, maxValue_), std::max(minValue_, maxValue_));
    if (wholeNumbers_) value = Mathx::Round(value);
    if (value_ == value) return;
    value_ = value;
    ShowValue();
    if (notify) onValueChanged.Raise(value);
}

void Slider::ShowValue()
{
    const float part = normalizedValue();
    if (handleRect) Anchor(*handleRect, part, part);
    if (!fillRect) return;
    const Ref<Image> image = fillRect->gameObject().GetComponent<Image>();
    // A filled image keeps its rectangle and shows a part of itself; others are stretched.
    if (image && image->type() == ImageType::Filled)
        image->SetFillAmount(part);
    else
        Anchor(*fillRect, 0, part);
}

// ---- descriptions

void Sliding::Describe(TypeBuilder<Sliding>& t)
{
    t.Name("Host.UI.Sliding").Base<Selectable>();
    t.Saved("handleRect", &Sliding::handleRect);
    t.SavedProperty("direction", &Sliding::direction_, &Sliding::direction, &Sliding::SetDirection);
}

void Slider::Describe(TypeBuilder<Slider>& t)
{
    t.Name("Host.UI.Slider").Base<Sliding>();
    t.Saved("fillRect", &Slider::fillRect);
    t.SavedProperty("minValue", &Slider::minValue_, &Slider::minValue, &Slider::SetMinValue);
    t.SavedProperty("maxValue", &Slider::maxValue_, &Slider::maxValue, &Slider::SetMaxValue);
    t.SavedProperty("wholeNumbers", &Slider::wholeNumbers_, &Slider::wholeNumbers, &Slider::SetWholeNumbers);
    t.SavedProperty("value", &Slider::value_, &Slider::value, &Slider::SetValue);
    t.Property("normalizedValue", &Slider::normalizedValue, &Slider::SetNormalizedValue);
    t.Event("onValueChanged", &Slider::onValueChanged);
    t.Method("SetValueWithoutNotify", &Slider::SetValueWithoutNotify);
}

static const Registered<Sliding, Slider> registered;

}
