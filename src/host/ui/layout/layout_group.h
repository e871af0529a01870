#pragma once

#include "host/ui/text/text_options.h"
#include "host/ui/ui_component.h"

#include <vector>

namespace host
{

/// Free room inside a layout's rectangle.
struct Padding {
    int left = 0, right = 0, top = 0, bottom = 0;

    float Along(int axis) const { return static_cast<float>(axis == 0 ? int64_t{left} + right : int64_t{top} + bottom); }
    float Before(int axis) const { return static_cast<float>(axis == 0 ? left : top); }
    friend bool operator==(const Padding&, const Padding&) = default;
    static void Describe(TypeBuilder<Padding>& t);
};

/// Places its active children in their order. Places count from the upper left corner.
class LayoutGroup : public UiComponent
{
public:
    Padding padding() const { return padding_; }
    void SetPadding(const Padding& padding) { Set(padding_, padding); }
    TextAnchor childAlignment() const { return childAlignment_; }
    void SetChildAlignment(TextAnchor anchor) { Set(childAlignment_, anchor); }

    SizeHint sizeHint(int axis) override { return hints[axis]; }
    void UpdateSizeHint(int axis) override;
    void ArrangeChildren(int axis) final;
    static bool IsPlacing(const RectTransform& child) { return placed == &child; }  // and will let it fit its size
    static void Describe(TypeBuilder<LayoutGroup>& t);

protected:
    void OnEnable() override { Mark(); }
    void OnDisable() override;
    void OnRectDimensionsChanged() override { Mark(); }
    void OnChildrenChanged() override { Mark(); }
    void OnAnimationApplied() override { Mark(); }

    template <class T>
    void Set(T& now, T to)
    {
        if (now == to) return;
        now = to;
        Mark();
    }
    void Mark();
    virtual SizeHint Measure(int axis) = 0;
    virtual void Arrange(int axis) = 0;
    float AlignmentOf(int axis) const;          // 0 at the left and top
    float StartOf(int axis, float size) const;  // where content of that size begins
    static void Place(RectTransform& child, int axis, float position, float size);

    std::vector<RectTransform*> children;  // that take part, while a layout runs

private:
    inline static const RectTransform* placed = nullptr;
    Padding padding_;
    TextAnchor childAlignment_ = TextAnchor::UpperLeft;
    SizeHint hints[2];
    bool isMeasured = false;  // and will arrange its children in the same run
};

}
