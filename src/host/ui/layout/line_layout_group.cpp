/*
 * Lays children out one after another along one axis and aligns them across it. Measure adds up
 * what the children ask for along the line and takes the largest demand across it. Arrange reads
 * those totals back through sizeHint, so an axis has to be measured before it is arranged. Both
 * get a child's demands from HintOfChild, which keeps the totals and the sizes handed out in
 * agreement.
 */
#include "host/ui/layout/line_layout_group.h"

#include "host/object/describe.h"
#include "host/ui/layout/layout_element.h"

#include <algorithm>

namespace host
{

SizeHint LineLayoutGroup::HintOfChild(const RectTransform& child, int axis) const
{
    SizeHint hint;
    // A child that isn't controlled reports its present size as both minimum and preferred, so it
    // neither gives way nor stretches by itself.
    if (controls[axis])
        hint = HintOf(child, axis);
    else
        hint.minimum = hint.preferred = child.rect().size()[axis], hint.flexible = 0;
    // Raises the share to at least 1, so a child that asks for 3 keeps 3. This holds for an
    // uncontrolled child too: its slot grows while its own size stays.
    if (expands[axis]) hint.flexible = std::max(hint.flexible, 1.0f);
    return hint;
}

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
    // Three children with a spacing of 5 need 10. The test for empty comes first because size() is
    // unsigned, and 0 - 1 would wrap to a huge number.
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
            // The upper limit must not fall below the minimum, hence the max. With a minimum of
            // 20, a preferred size of 50 and a room of 80, a child gets 50, or 80 if it stretches.
            // In a room of 10 it still gets 20 and reaches out.
            const float most = hint.flexible > 0 ? std::max(size, hint.minimum) : hint.preferred;
            PlaceIn(*child, axis, Mathx::Clamp(room, hint.minimum, most), [&](float own) { return StartOf(axis, own); });
        }
        return;
    }
    // Between their minimum and what they prefer, all give way alike; beyond that, those that stretch share the rest.
    const SizeHint total = sizeHint(axis);
    // The totals include padding and gaps, so they are compared with the whole size, not with the
    // room. Take minimums of 20 and 20 and preferred sizes of 60 and 100, without padding or gaps.
    // A size of 100 gives a comfort of (100 - 40) / 120 = 0.5, hence 40 and 60. A size of 200 with
    // flexible parts of 1 and 3 leaves 40 to spare, a share of 10, hence 70 and 130.
    const float spare = std::max(size - total.preferred, 0.0f), yielding = total.preferred - total.minimum;
    const float comfort = yielding > 0 ? Mathx::Clamp01((size - total.minimum) / yielding) : 0;
    const float share = total.flexible > 0 ? spare / total.flexible : 0;
    // Once something stretches, the children fill the room and begin right after the padding.
    // Otherwise the block they form, the room without what is spare, is aligned as a whole.
    float position = share > 0 ? padding().Before(axis) : StartOf(axis, room - spare);
    for (RectTransform* child : children) {
        const SizeHint hint = HintOfChild(*child, axis);
        const float given = Mathx::Lerp(hint.minimum, hint.preferred, comfort) + hint.flexible * share;
        // An uncontrolled child may differ from its slot: 50 in a slot of 80 with an alignment of
        // 0.5 begins 15 further on. The next position advances by the slot, not by the child's own
        // size.
        PlaceIn(*child, axis, given, [&](float own) { return position + (given - own) * AlignmentOf(axis); });
        position += given + spacing_;
    }
}

/// A child whose size isn't controlled keeps it.
template <class F>
void LineLayoutGroup::PlaceIn(RectTransform& child, int axis, float given, F&& startFor)
{
    // The start is asked for after the size is settled, since alignment depends on the size the
    // child really has.
    const float size = controls[axis] ? given : child.rect().size()[axis];
    Place(child, axis, startFor(size), size);
}

void LineLayoutGroup::Describe(TypeBuilder<LineLayoutGroup>& t)
{
    t.Name("Host.UI.HorizontalOrVerticalLayoutGroup").Base<LayoutGroup>();
    t.SavedProperty("spacing", &LineLayoutGroup::spacing_, &LineLayoutGroup::spacing, &LineLayoutGroup::SetSpacing);
    // A member pointer can't name one element of an array, so these four go through small
    // functions that pick the axis.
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

static const Registered<LineLayoutGroup, HorizontalLayoutGroup, VerticalLayoutGroup> registered;

}
