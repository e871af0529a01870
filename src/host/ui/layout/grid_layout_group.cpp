/*
 * Sizes and places a grid of equal cells. CellsAlong() settles how many cells stand side by side
 * on an axis, and both Measure() and Arrange() build on it. With a flexible constraint it reads
 * the rectangle's current size, so the width has to be settled before the height is measured. The
 * vertical pass of Arrange() then gives children their final places on both axes.
 */
#include "host/ui/layout/grid_layout_group.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

static int LinesFor(int cells, int inLine)
{
    // Rounds up: 7 cells at 3 in a line take 3 lines, and 0 cells take none. inLine must not be 0.
    return cells / inLine + (cells % inLine != 0);
}

int GridLayoutGroup::CellsAlong(int axis) const
{
    const int fixed = constraintCount(), other = LinesFor(static_cast<int>(children.size()), fixed);
    if (constraint_ != GridConstraint::Flexible)
        return (constraint_ == GridConstraint::FixedColumnCount) == (axis == 0) ? fixed : std::max(other, 1);
    constexpr float Slack = 0.001f;
    const float step = cellSize_[axis] + spacing_[axis];
    // The last cell has no spacing after it, so one spacing is added to the room: 320 wide without
    // padding, with cells of 100 and spacing 10, gives 330 / 110 = 3 cells. Slack keeps a rounding
    // error from losing the last one.
    const float room = rectTransform().rect().size()[axis] - padding().Along(axis) + spacing_[axis];
    return step > 0 ? std::max(Mathx::FloorToInt((room + Slack) / step), 1) : 1;
}

SizeHint GridLayoutGroup::Measure(int axis)
{
    const int count = static_cast<int>(children.size());
    const auto length = [&](int cells) {
        // Without the floor at 0, no cells would count as minus one spacing.
        return padding().Along(axis) +
               std::max(static_cast<float>(cells) * (cellSize_[axis] + spacing_[axis]) - spacing_[axis], 0.0f);
    };
    if (constraint_ != GridConstraint::Flexible) return {length(CellsAlong(axis)), length(CellsAlong(axis))};
    // 10 children prefer 4 columns, the square root rounded up, but can do with one.
    if (axis == 0) return {length(1), length(Mathx::CeilToInt(std::sqrt(static_cast<float>(count))))};
    const int columns = CellsAlong(0);
    return {length(LinesFor(count, columns)), length(LinesFor(count, columns))};
}

void GridLayoutGroup::Arrange(int axis)
{
    if (axis == 0) {  // cells stand once the height is known too, but what is in them needs their width now
        for (RectTransform* child : children) Place(*child, 0, 0, cellSize_.x);
        return;
    }
    const int count = static_cast<int>(children.size());
    // Also keeps inLine above 0, since LinesFor() divides by it.
    if (count == 0) return;
    // Capped at the count so that StartOf() aligns the cells in use, not empty ones.
    const int inLine = std::min(CellsAlong(startAxis()), count), lines = LinesFor(count, inLine);
    const int corner = static_cast<int>(startCorner_);
    for (const int a : {0, 1}) {
        const int used = a == startAxis() ? inLine : lines;
        const float step = cellSize_[a] + spacing_[a], start = StartOf(a, static_cast<float>(used) * step - spacing_[a]);
        // Bit 0 of the corner means right and bit 1 means lower, so LowerLeft, which is 2,
        // reverses only the vertical axis.
        const bool isReversed = corner >> a & 1;
        for (int i = 0; i < count; ++i) {
            const int cell = a == startAxis() ? i % inLine : i / inLine;
            Place(*children[static_cast<size_t>(i)], a, start + static_cast<float>(isReversed ? used - 1 - cell : cell) * step,
                  cellSize_[a]);
        }
    }
}

void GridLayoutGroup::Describe(TypeBuilder<GridLayoutGroup>& t)
{
    t.Name("Host.UI.GridLayoutGroup").Base<LayoutGroup>();
    t.SavedProperty("cellSize", &GridLayoutGroup::cellSize_, &GridLayoutGroup::cellSize, &GridLayoutGroup::SetCellSize);
    t.SavedProperty("spacing", &GridLayoutGroup::spacing_, &GridLayoutGroup::spacing, &GridLayoutGroup::SetSpacing);
    t.SavedProperty("constraint", &GridLayoutGroup::constraint_, &GridLayoutGroup::constraint, &GridLayoutGroup::SetConstraint);
    t.SavedProperty("constraintCount", &GridLayoutGroup::constraintCount_, &GridLayoutGroup::constraintCount,
                    &GridLayoutGroup::SetConstraintCount);
    t.SavedProperty("startCorner", &GridLayoutGroup::startCorner_, &GridLayoutGroup::startCorner,
                    &GridLayoutGroup::SetStartCorner);
    t.SavedProperty("startAxis", &GridLayoutGroup::startAxis_, &GridLayoutGroup::startAxis, &GridLayoutGroup::SetStartAxis);
}

static const Registered<GridLayoutGroup> registered;

}
