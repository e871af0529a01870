/*
 * Declares the base for controls that are dragged along a way, and the slider built on it. The
 * base asks the derived class what part is shown and how large the handle is, and hands back the
 * part that the pointer wants. Derived classes never see pointer positions, only parts that are
 * already clamped and turned for the direction.
 */
#pragma once

#include "host/ui/controls/selectable.h"

namespace host
{

// The order matters: axis() counts everything from BottomToTop on as vertical.
enum class SlideDirection : int { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

/// A control with a handle that the pointer moves along its rectangle.
class Sliding : public Selectable, public IPotentialDrag, public IDrag
{
public:
    Ref<RectTransform> handleRect;

    SlideDirection direction() const { return direction_; }
    void SetDirection(SlideDirection direction);

    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    static void Describe(TypeBuilder<Sliding>& t);

protected:
    void OnEnable() override;
    void OnRectDimensionsChanged() override { ShowValue(); }
    void OnAnimationApplied() override;

    virtual float handleSize() const { return 0; }  // a part of the way
    // The grip is measured from it, so it must match what ShowValue() draws.
    virtual float shownPart() const = 0;            // of the way, 0 to 1
    // Gets a part from 0 to 1 and is expected to store it and show it.
    virtual void SlideTo(float part) = 0;
    // The pointer is measured against the parent of this rectangle, or against the control's own
    // rectangle if there is none.
    virtual Ref<RectTransform> movedRect() const { return handleRect; }  // along its parent
    virtual void ShowValue() = 0;
    // The comparison turns into an index for Vector2: 0 for x, 1 for y.
    int axis() const { return direction_ >= SlideDirection::BottomToTop; }
    bool isReversed() const { return direction_ == SlideDirection::RightToLeft || direction_ == SlideDirection::TopToBottom; }
    /// Anchors a rectangle from one part of the way to another.
    void Anchor(RectTransform& rect, float from, float to) const;

private:
    bool MayDrag(const PointerEvent& event) const;
    bool PartAt(const PointerEvent& event, float& part) const;

    SlideDirection direction_ = SlideDirection::LeftToRight;
    float grip = 0;  // from the shown part to where the pointer took the handle
};

/// Chooses a number from a range.
class Slider : public Sliding
{
public:
    Ref<RectTransform> fillRect;
    Event<float> onValueChanged;

    float minValue() const { return minValue_; }
    void SetMinValue(float value) { SetRange(minValue_, value); }
    float maxValue() const { return maxValue_; }
    void SetMaxValue(float value) { SetRange(maxValue_, value); }
    bool wholeNumbers() const { return wholeNumbers_; }
    void SetWholeNumbers(bool whole) { SetRange(wholeNumbers_, whole); }

    // Rounds again, since the stored value may not have been through Set() yet, as when content
    // has just been loaded.
    float value() const { return wholeNumbers_ ? Mathx::Round(value_) : value_; }
    void SetValue(float value) { Set(value, true); }
    void SetValueWithoutNotify(float value) { Set(value, false); }
    // In a range from 10 to 20 the value 15 gives 0.5.
    float normalizedValue() const { return Mathx::InverseLerp(minValue_, maxValue_, value()); }
    void SetNormalizedValue(float part) { SetValue(Mathx::Lerp(minValue_, maxValue_, part)); }

    static void Describe(TypeBuilder<Slider>& t);

protected:
    void OnEnable() override;
    void Set(float value, bool notify);
    float shownPart() const override { return normalizedValue(); }
    void SlideTo(float part) override { SetNormalizedValue(part); }
    // Without a handle the fill takes its place, so a bar that has just a fill can still be
    // pulled.
    Ref<RectTransform> movedRect() const override { return handleRect ? handleRect : fillRect; }
    void ShowValue() override;

private:
    template <class T>
    void SetRange(T& part, T to)
    {
        if (std::exchange(part, to) == to) return;
        // Brings the value into the new range and tells listeners if that changes it.
        SetValue(value_);
        // Needed even when the value stays: 5 in 0 to 10 is shown at 0.5, but at 0.25 once the
        // maximum is 20.
        ShowValue();
    }

    float minValue_ = 0, maxValue_ = 1, value_ = 0;
    bool wholeNumbers_ = false;
};

}
