#pragma once

#include "host/ui/layout/layout_group.h"

namespace host
{

/// A row or a column. It gives children the sizes they prefer, as far as there is room, and the rest to those that stretch.
class LineLayoutGroup : public LayoutGroup
{
public:
    float spacing() const { return spacing_; }
    void SetSpacing(float spacing) { Set(spacing_, spacing); }
    void SetControlsSize(int axis, bool control) { Set(controls[axis], control); }  // else children keep theirs
    void SetForcesExpand(int axis, bool expand) { Set(expands[axis], expand); }     // as if all children stretched
    SizeHint HintOfChild(const RectTransform& child, int axis) const;

    static void Describe(TypeBuilder<LineLayoutGroup>& t);

protected:
    explicit LineLayoutGroup(int along) : along(along) {}
    SizeHint Measure(int axis) override;
    void Arrange(int axis) override;

private:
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

}
