/*
 * Sizes and places rectangles one axis at a time, 0 across and 1 down. For a group, UpdateSizeHint
 * collects the children and measures them, and ArrangeChildren then places that same list, so
 * measuring must come first. HintOf merges what the components of one object ask for; line groups
 * and SizeFitter build on it, while a grid goes by its cell size. Changes only mark a rectangle
 * with CanvasUpdates for a later layout, and flags hold back some marks that a layout under way
 * would cause.
 */
#include "host/ui/layout.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"

#include <algorithm>

namespace host
{

// Decides minimum, preferred and flexible size each by itself: the highest priority wins, and
// among equals the largest size. A preferred 100 at priority 0 loses to 80 at priority 1, but wins
// if both have priority 0.
SizeHint HintOf(const RectTransform& rect, int axis)
{
    SizeHint result;
    int priority[3] = {-1, -1, -1};
    const auto take = [&](float SizeHint::* part, int& known, const SizeHint& hint) {
        // A negative size means that the component has no wish for this part, so one of lower
        // priority can still supply it. Priorities below -1 don't count at all.
        if (hint.*part < 0 || hint.priority < known) return;
        result.*part = hint.priority > known ? hint.*part : std::max(result.*part, hint.*part);
        known = hint.priority;
    };
    rect.gameObject().VisitHooked(Hooks::SizeHint, [&](Component& component) {
        if (!component.IsActiveAndEnabled()) return;
        // The cast is right only as long as nothing but a UiComponent is hooked for size hints.
        const SizeHint hint = static_cast<UiComponent&>(component).sizeHint(axis);
        take(&SizeHint::minimum, priority[0], hint);
        take(&SizeHint::preferred, priority[1], hint);
        take(&SizeHint::flexible, priority[2], hint);
    });
    // The minimum is settled first, because the preferred size is then raised to it.
    result.minimum = std::max(result.minimum, 0.0f);
    result.preferred = std::max(result.preferred, result.minimum);
    result.flexible = std::max(result.flexible, 0.0f);
    return result;
}

// ---- LayoutElement

void LayoutElement::Mark()
{
    CanvasUpdates::MarkLayout(rectTransform());
}

// ---- LayoutGroup

void LayoutGroup::Mark()
{
    // Marks are dropped from the measuring until the next arranging. ArrangeChildren clears the
    // flag before it places anything, so marks count again from there on.
    if (IsActive() && !isMeasured) CanvasUpdates::MarkLayout(rectTransform());
}

void LayoutGroup::ArrangeChildren(int axis)
{
    isMeasured = false;
    Arrange(axis);
}

void LayoutGroup::OnDisable()
{
    // A group disabled between measuring and arranging would otherwise keep the flag and ignore
    // marks after it is enabled again.
    isMeasured = false;
    CanvasUpdates::Remove(*this);
    // Marked directly, as Mark does nothing for a group that isn't active.
    CanvasUpdates::MarkLayout(rectTransform());
}

// Collects the children afresh for each axis and keeps plain pointers to them, which Arrange uses
// later. Inactive children and those without a RectTransform take no part.
void LayoutGroup::UpdateSizeHint(int axis)
{
    children.clear();
    for (const Transform* child : transform().children()) {
        const GameObject& object = child->gameObject();
        RectTransform* const rect = object.rectTransform();
        if (!rect || !object.activeInHierarchy()) continue;
        const Ref<LayoutElement> element = object.GetComponent<LayoutElement>();
        // A LayoutElement that is disabled can't take its child out of the layout.
        if (!element || !element->enabled() || !element->ignoreLayout()) children.push_back(rect);
    }
    hints[axis] = Measure(axis);
    isMeasured = true;
}

float LayoutGroup::AlignmentOf(int axis) const
{
    // The anchors count row by row in threes. The value 5 is column 2 and row 1, which gives 1
    // across, the right, and 0.5 down, the middle.
    const int anchor = static_cast<int>(childAlignment_);
    return static_cast<float>(axis == 0 ? anchor % 3 : anchor / 3) / 2;
}

float LayoutGroup::StartOf(int axis, float size) const
{
    const float room = rectTransform().rect().size()[axis] - padding_.Along(axis);
    // With a size of 200, padding of 10 on both sides and content of 100 in the middle this is 10
    // + (180 - 100) / 2 = 50. Content larger than the room sticks out, in the middle at both ends.
    return padding_.Before(axis) + (room - size) * AlignmentOf(axis);
}

// Sets one axis of a child; the position counts from the left edge or, downwards, from the top.
void LayoutGroup::Place(RectTransform& child, int axis, float position, float size)
{
    Vector2 delta = child.sizeDelta();
    delta[axis] = size;
    // Both anchors go to the upper left corner, so the size delta is the size and the anchored
    // position counts from there.
    child.SetAnchorMin(Vector2::Up);
    child.SetAnchorMax(Vector2::Up);
    child.SetSizeDelta(delta);
    Vector2 at = child.anchoredPosition();
    // The pivot is what gets positioned, and y grows upwards while the position counts down. A
    // size of 40 at 10 with a pivot of 0.5 gives 30 for x and -30 for y.
    at[axis] = axis == 0 ? position + size * child.pivot().x : -position - size * (1 - child.pivot().y);
    child.SetAnchoredPosition(at);
}

// ---- LineLayoutGroup

SizeHint LineLayoutGroup::HintOfChild(const RectTransform& child, int axis) const
{
    SizeHint hint;
    if (controls[axis])
        hint = HintOf(child, axis);
    else
        hint.minimum = hint.preferred = child.rect().size()[axis], hint.flexible = 0;
    // Forced expansion works for uncontrolled children too: they get a larger share of the line
    // but keep their size within it.
    if (expands[axis]) hint.flexible = std::max(hint.flexible, 1.0f);
    return hint;
}

// Along the line the children add up, across it the largest counts. Two that prefer 50 and 30 both
// ways, with spacing 10 and padding 5 on each side, prefer 100 along and 60 across.
SizeHint LineLayoutGroup::Measure(int axis)
{
    SizeHint total{0, 0, 0};
    for (const RectTransform* child : children) {
        const SizeHint hint = HintOfChild(*child, axis);
        if (axis == along) {
            total.minimum += hint.minimum, total.preferred += hint.preferred, total.flexible += hint.flexible;
        } else {
            total.minimum = std::max(total.minimum, hint.minimum);
            total.preferred = std::max(total.preferred, hint.preferred);
            total.flexible = std::max(total.flexible, hint.flexible);
        }
    }
    // The check for no children matters, as the unsigned size less 1 would wrap around to a huge
    // number.
    const float gaps = axis == along && !children.empty() ? spacing_ * static_cast<float>(children.size() - 1) : 0;
    total.minimum += gaps + padding().Along(axis);
    total.preferred += gaps + padding().Along(axis);
    return total;
}

void LineLayoutGroup::Arrange(int axis)
{
    const float size = rectTransform().rect().size()[axis], room = size - padding().Along(axis);
    if (axis != along) {
        for (RectTransform* child : children) {
            const SizeHint hint = HintOfChild(*child, axis);
            // A child that stretches may fill the room, others stop at what they prefer. In a room
            // of 100 one that prefers 60 gets 60, and one with a minimum of 120 gets 120 and
            // sticks out. The upper limit isn't below the minimum in either case.
            const float most = hint.flexible > 0 ? std::max(size, hint.minimum) : hint.preferred;
            PlaceIn(*child, axis, Mathx::Clamp(room, hint.minimum, most), [&](float own) { return StartOf(axis, own); });
        }
        return;
    }
    // Between their minimum and what they prefer, all give way alike; beyond that, those that stretch share the rest.
    const SizeHint total = sizeHint(axis);
    // The total from Measure includes padding and gaps, so it is compared with the whole size and
    // not with the room.
    const float spare = std::max(size - total.preferred, 0.0f), yielding = total.preferred - total.minimum;
    // For a minimum of 100, a preferred 200 and a size of 150 this is 0.5, and each child gets
    // halfway between its own two sizes.
    const float comfort = yielding > 0 ? Mathx::Clamp01((size - total.minimum) / yielding) : 0;
    // With a size of 260 and a preferred 200 there are 60 to spare; children with flexible 1 and 2
    // then get 20 and 40 more.
    const float share = total.flexible > 0 ? spare / total.flexible : 0;
    // Where the children take up all that is spare, they begin right after the padding. Otherwise
    // they fill only the room less the spare, and that block is aligned as a whole.
    float position = share > 0 ? padding().Before(axis) : StartOf(axis, room - spare);
    for (RectTransform* child : children) {
        const SizeHint hint = HintOfChild(*child, axis);
        const float given = Mathx::Lerp(hint.minimum, hint.preferred, comfort) + hint.flexible * share;
        // A child smaller than its share is aligned within it: 50 in a share of 80 begins 15 later
        // when centred. The next position goes by the share and not by the child's size.
        PlaceIn(*child, axis, given, [&](float own) { return position + (given - own) * AlignmentOf(axis); });
        position += given + spacing_;
    }
}

/// A child whose size isn't controlled keeps it.
template <class F>
void LineLayoutGroup::PlaceIn(RectTransform& child, int axis, float given, F&& startFor)
{
    // The final size is settled first, because the start that startFor works out depends on it.
    const float size = controls[axis] ? given : child.rect().size()[axis];
    Place(child, axis, startFor(size), size);
}

// ---- GridLayoutGroup

int GridLayoutGroup::CellsAlong(int axis) const
{
    // Rounded up, so 7 children at 3 in a line need 3 lines. constraintCount_ must not be 0 even
    // for a flexible grid, as the division is done before the constraint is looked at.
    const int count = static_cast<int>(children.size()), other = (count + constraintCount_ - 1) / constraintCount_;
    // A fixed number of columns settles axis 0 and one of rows axis 1; the other axis gets as many
    // cells as the children need.
    if (constraint_ != GridConstraint::Flexible)
        return (constraint_ == GridConstraint::FixedColumnCount) == (axis == 0) ? constraintCount_ : std::max(other, 1);
    // Keeps a cell that just fits from being lost to rounding.
    constexpr float Slack = 0.001f;
    const float step = cellSize_[axis] + spacing_[axis];
    // One spacing is added because n cells have only n - 1 gaps. With cells of 100, spacing 10 and
    // 320 inside the padding, 330 / 110 gives 3.
    const float room = rectTransform().rect().size()[axis] - padding().Along(axis) + spacing_[axis];
    return step > 0 ? std::max(Mathx::FloorToInt((room + Slack) / step), 1) : 1;
}

SizeHint GridLayoutGroup::Measure(int axis)
{
    const int count = static_cast<int>(children.size());
    const auto length = [&](int cells) {
        return padding().Along(axis) +
               std::max(static_cast<float>(cells) * (cellSize_[axis] + spacing_[axis]) - spacing_[axis], 0.0f);
    };
    if (constraint_ != GridConstraint::Flexible) return {length(CellsAlong(axis)), length(CellsAlong(axis))};
    // A flexible grid can do with one column but prefers to be about square: 10 children ask for 4
    // columns.
    if (axis == 0) return {length(1), length(Mathx::CeilToInt(std::sqrt(static_cast<float>(count))))};
    // The number of rows follows from the present width, so the width must be settled before the
    // height is measured. 10 children in 3 columns need 4 rows.
    const int columns = CellsAlong(0);
    return {length((count + columns - 1) / columns), length((count + columns - 1) / columns)};
}

void GridLayoutGroup::Arrange(int axis)
{
    const int count = static_cast<int>(children.size());
    // Leaving here without children also keeps the next line from dividing by 0.
    if (axis == 0 || count == 0) return;  // cells stand once the height is known too
    // No more cells than children, so that two children in a grid five wide are aligned as a block
    // of two.
    const int inLine = std::min(CellsAlong(startAxis_), count), lines = (count + inLine - 1) / inLine;
    const int corner = static_cast<int>(startCorner_);
    for (const int a : {0, 1}) {
        const int used = a == startAxis_ ? inLine : lines;
        // The step includes a gap after every cell, so the one after the last is taken off again.
        const float step = cellSize_[a] + spacing_[a], start = StartOf(a, static_cast<float>(used) * step - spacing_[a]);
        // Bit 0 of the corner turns the order around across, bit 1 down. In a line of 4 the first
        // child then stands in place 3.
        const bool isReversed = corner >> a & 1;
        for (int i = 0; i < count; ++i) {
            // With 3 in a line, child 5 is cell 2 along the start axis and cell 1 on the other.
            const int cell = a == startAxis_ ? i % inLine : i / inLine;
            Place(*children[static_cast<size_t>(i)], a, start + static_cast<float>(isReversed ? used - 1 - cell : cell) * step,
                  cellSize_[a]);
        }
    }
}

// ---- SizeFitter

void SizeFitter::Set(int axis, FitMode mode)
{
    if (std::exchange(fits[axis], mode) != mode) CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::OnEnable()
{
    CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::OnRectDimensionsChanged()
{
    // FitSize changes the rectangle itself; without the flag that change could mark the layout
    // again, and each fitting would call for another.
    if (!isFitting) CanvasUpdates::MarkLayout(rectTransform());
}

void SizeFitter::FitSize(int axis)
{
    if (fits[axis] == FitMode::Unconstrained) return;
    const SizeHint hint = HintOf(rectTransform(), axis);
    const float size = fits[axis] == FitMode::MinSize ? hint.minimum : hint.preferred;
    Vector2 delta = rectTransform().sizeDelta();
    // Changed by the difference and not set to the size, which is right for stretched anchors too.
    // If the rectangle is 120 with a delta of -30 and 150 is wanted, the delta becomes 0.
    delta[axis] += size - rectTransform().rect().size()[axis];
    isFitting = true;
    rectTransform().SetSizeDelta(delta);
    isFitting = false;
}

// ---- descriptions

template <int Axis>
void LayoutElement::DescribeAxis(TypeBuilder<LayoutElement>& t)
{
    constexpr const char* names[][3] = {{"minWidth", "preferredWidth", "flexibleWidth"},
                                        {"minHeight", "preferredHeight", "flexibleHeight"}};
    t.SavedProperty(
        names[Axis][0], [](const LayoutElement& e) { return e.minimum_[Axis]; },
        [](LayoutElement& e, float size) { e.minimum_[Axis] = size, e.Mark(); });
    t.SavedProperty(
        names[Axis][1], [](const LayoutElement& e) { return e.preferred_[Axis]; },
        [](LayoutElement& e, float size) { e.preferred_[Axis] = size, e.Mark(); });
    t.SavedProperty(
        names[Axis][2], [](const LayoutElement& e) { return e.flexible_[Axis]; },
        [](LayoutElement& e, float size) { e.flexible_[Axis] = size, e.Mark(); });
}

void LayoutElement::Describe(TypeBuilder<LayoutElement>& t)
{
    t.Name("Host.UI.LayoutElement").Base<UiComponent>();
    t.SavedProperty("ignoreLayout", &LayoutElement::ignoreLayout_, &LayoutElement::ignoreLayout, &LayoutElement::SetIgnoreLayout);
    t.SavedProperty("layoutPriority", &LayoutElement::priority, &LayoutElement::layoutPriority,
                    &LayoutElement::SetLayoutPriority);
    DescribeAxis<0>(t);
    DescribeAxis<1>(t);
}

void Padding::Describe(TypeBuilder<Padding>& t)
{
    t.Name("Host.UI.Padding");
    t.Saved("left", &Padding::left);
    t.Saved("right", &Padding::right);
    t.Saved("top", &Padding::top);
    t.Saved("bottom", &Padding::bottom);
}

/// For scripts, which see no record inside another object.
template <int Padding::* Side>
static void DescribeSide(TypeBuilder<LayoutGroup>& t, const char* name)
{
    t.Property(
        name, [](const LayoutGroup& group) { return group.padding().*Side; },
        [](LayoutGroup& group, int size) {
            // A changed copy goes back through SetPadding, so a single side takes the same way as
            // the whole padding.
            Padding padding = group.padding();
            padding.*Side = size;
            group.SetPadding(padding);
        });
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& t)
{
    t.Name("Host.UI.LayoutGroup").Base<UiComponent>();
    // Stored as one record; the four properties below give access to its sides.
    t.Saved<Access::None>("padding", &LayoutGroup::padding_);
    DescribeSide<&Padding::left>(t, "paddingLeft");
    DescribeSide<&Padding::right>(t, "paddingRight");
    DescribeSide<&Padding::top>(t, "paddingTop");
    DescribeSide<&Padding::bottom>(t, "paddingBottom");
    t.SavedProperty("childAlignment", &LayoutGroup::childAlignment_, &LayoutGroup::childAlignment,
                    &LayoutGroup::SetChildAlignment);
}

// Index 0 of both arrays is the width and 1 the height. The lambdas write through the setters of
// the group and not into the arrays.
void LineLayoutGroup::Describe(TypeBuilder<LineLayoutGroup>& t)
{
    t.Name("Host.UI.HorizontalOrVerticalLayoutGroup").Base<LayoutGroup>();
    t.SavedProperty("spacing", &LineLayoutGroup::spacing_, &LineLayoutGroup::spacing, &LineLayoutGroup::SetSpacing);
    t.SavedProperty(
        "childControlWidth", [](const LineLayoutGroup& g) { return g.controls[0]; },
        [](LineLayoutGroup& g, bool control) { g.SetControlsSize(0, control); });
    t.SavedProperty(
        "childControlHeight", [](const LineLayoutGroup& g) { return g.controls[1]; },
        [](LineLayoutGroup& g, bool control) { g.SetControlsSize(1, control); });
    t.SavedProperty(
        "childForceExpandWidth", [](const LineLayoutGroup& g) { return g.expands[0]; },
        [](LineLayoutGroup& g, bool expand) { g.SetForcesExpand(0, expand); });
    t.SavedProperty(
        "childForceExpandHeight", [](const LineLayoutGroup& g) { return g.expands[1]; },
        [](LineLayoutGroup& g, bool expand) { g.SetForcesExpand(1, expand); });
}

void HorizontalLayoutGroup::Describe(TypeBuilder<HorizontalLayoutGroup>& t)
{
    t.Name("Host.UI.HorizontalLayoutGroup").Base<LineLayoutGroup>();
}

void VerticalLayoutGroup::Describe(TypeBuilder<VerticalLayoutGroup>& t)
{
    t.Name("Host.UI.VerticalLayoutGroup").Base<LineLayoutGroup>();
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

void SizeFitter::Describe(TypeBuilder<SizeFitter>& t)
{
    t.Name("Host.UI.SizeFitter").Base<UiComponent>();
    t.SavedProperty("horizontalFit", &SizeFitter::horizontalFit, &SizeFitter::SetHorizontalFit);
    t.SavedProperty("verticalFit", &SizeFitter::verticalFit, &SizeFitter::SetVerticalFit);
}

static const Registered<LayoutElement, LayoutGroup, LineLayoutGroup, HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup,
                        SizeFitter>
    registered;

}
