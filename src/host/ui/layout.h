#pragma once

#include "host/ui/text_generator.h"
#include "host/ui/ui_component.h"

#include <vector>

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
    template <int Axis>
    static void DescribeAxis(TypeBuilder<LayoutElement>& t);
    void Mark();

    bool ignoreLayout_ = false;
    Vector2 minimum_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
    int priority = 1;
};

/// Free room inside a layout's rectangle.
struct Padding {
    int left = 0, right = 0, top = 0, bottom = 0;

    float Along(int axis) const { return static_cast<float>(axis == 0 ? left + right : top + bottom); }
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
    Padding padding_;
    TextAnchor childAlignment_ = TextAnchor::UpperLeft;
    SizeHint hints[2];
    bool isMeasured = false;  // and will arrange its children in the same run
};

/// A row or a column. It gives children the sizes they prefer, as far as there is room, and the rest to those that stretch.
class LineLayoutGroup : public LayoutGroup
{
public:
    float spacing() const { return spacing_; }
    void SetSpacing(float spacing) { Set(spacing_, spacing); }
    bool controlsSize(int axis) const { return controls[axis]; }  // else children keep theirs
    void SetControlsSize(int axis, bool control) { Set(controls[axis], control); }
    bool forcesExpand(int axis) const { return expands[axis]; }  // as if all children stretched
    void SetForcesExpand(int axis, bool expand) { Set(expands[axis], expand); }

    static void Describe(TypeBuilder<LineLayoutGroup>& t);

protected:
    explicit LineLayoutGroup(int along) : along(along) {}
    SizeHint Measure(int axis) override;
    void Arrange(int axis) override;

private:
    SizeHint HintOfChild(const RectTransform& child, int axis) const;
    template <class F>
    void PlaceIn(RectTransform& child, int axis, float given, F&& startFor);

    const int along;
    float spacing_ = 0;
    bool controls[2] = {true, true}, expands[2] = {true, true};
};

class HorizontalLayoutGroup : public LineLayoutGroup
{
public:
    HorizontalLayoutGroup() : LineLayoutGroup(0) {}
    static void Describe(TypeBuilder<HorizontalLayoutGroup>& t);
};

class VerticalLayoutGroup : public LineLayoutGroup
{
public:
    VerticalLayoutGroup() : LineLayoutGroup(1) {}
    static void Describe(TypeBuilder<VerticalLayoutGroup>& t);
};

enum class GridConstraint : int { Flexible, FixedColumnCount, FixedRowCount };
enum class GridCorner : int { UpperLeft, UpperRight, LowerLeft, LowerRight };

/// Cells of one size.
class GridLayoutGroup : public LayoutGroup
{
public:
    Vector2 cellSize() const { return cellSize_; }
    void SetCellSize(Vector2 size) { Set(cellSize_, size); }
    Vector2 spacing() const { return spacing_; }
    void SetSpacing(Vector2 spacing) { Set(spacing_, spacing); }
    GridConstraint constraint() const { return constraint_; }
    void SetConstraint(GridConstraint constraint) { Set(constraint_, constraint); }
    int constraintCount() const { return constraintCount_; }
    void SetConstraintCount(int count) { Set(constraintCount_, count < 1 ? 1 : count); }
    GridCorner startCorner() const { return startCorner_; }
    void SetStartCorner(GridCorner corner) { Set(startCorner_, corner); }
    int startAxis() const { return startAxis_; }  // 0: rows are filled first
    void SetStartAxis(int axis) { Set(startAxis_, axis != 0 ? 1 : 0); }

    static void Describe(TypeBuilder<GridLayoutGroup>& t);

protected:
    SizeHint Measure(int axis) override;
    void Arrange(int axis) override;

private:
    int CellsAlong(int axis) const;

    Vector2 cellSize_{100, 100}, spacing_;
    GridConstraint constraint_ = GridConstraint::Flexible;
    int constraintCount_ = 2, startAxis_ = 0;
    GridCorner startCorner_ = GridCorner::UpperLeft;
};

enum class FitMode : int { Unconstrained, MinSize, PreferredSize };

/// Makes a rectangle as large as its components ask for.
class SizeFitter : public UiComponent
{
public:
    FitMode horizontalFit() const { return fits[0]; }
    void SetHorizontalFit(FitMode mode) { Set(0, mode); }
    FitMode verticalFit() const { return fits[1]; }
    void SetVerticalFit(FitMode mode) { Set(1, mode); }

    void FitSize(int axis) override;
    static void Describe(TypeBuilder<SizeFitter>& t);

protected:
    void OnEnable() override;
    void OnRectDimensionsChanged() override;

private:
    void Set(int axis, FitMode mode);

    FitMode fits[2] = {FitMode::Unconstrained, FitMode::Unconstrained};
    bool isFitting = false;
};

}
