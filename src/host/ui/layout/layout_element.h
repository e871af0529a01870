#pragma once

#include "host/ui/ui_component.h"

namespace host
{

/// What the components of a rectangle ask for together: never negative, and the preferred size no less than the minimum.
SizeHint HintOf(const RectTransform& rect, int axis);

/// Says what a rectangle needs in a layout, in place of its other components. -1 is no opinion.
class LayoutElement : public UiComponent
{
public:
    bool ignoreLayout() const { return ignoreLayout_; }  // layouts pass it over
    void SetIgnoreLayout(bool ignore) { Set(ignoreLayout_, ignore); }
    Vector2 minimum() const { return minimum_; }
    Vector2 preferred() const { return preferred_; }
    Vector2 flexible() const { return flexible_; }
    void SetMinimum(Vector2 size) { Set(minimum_, size); }
    void SetPreferred(Vector2 size) { Set(preferred_, size); }
    void SetFlexible(Vector2 size) { Set(flexible_, size); }
    int layoutPriority() const { return priority; }
    void SetLayoutPriority(int value) { Set(priority, value); }

    SizeHint sizeHint(int axis) override { return {minimum_[axis], preferred_[axis], flexible_[axis], priority}; }
    static void Describe(TypeBuilder<LayoutElement>& t);

protected:
    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnParentChanged() override { Mark(); }

private:
    template <class T>
    void Set(T& now, T to)
    {
        if (now == to) return;
        now = to;
        Mark();
    }
    template <Vector2 LayoutElement::* Size, int Axis>
    static void DescribeSize(TypeBuilder<LayoutElement>& t, const char* name);
    void Mark();

    bool ignoreLayout_ = false;
    Vector2 minimum_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
    int priority = 1;
};

}
