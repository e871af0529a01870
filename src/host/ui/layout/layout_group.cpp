/*
 * Runs the part of a layout that all groups share: it picks the children that take part, keeps the
 * measured hints and moves children into place. UpdateSizeHint() must come before
 * ArrangeChildren(), because the derived Measure() and Arrange() both work on the list it gathers.
 * Between the two, isMeasured holds back new layout requests, since the coming arrangement will
 * take in the changes.
 */
#include "host/ui/layout/layout_group.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/layout_element.h"

namespace host
{

void LayoutGroup::Mark()
{
    if (IsActive() && !isMeasured) CanvasUpdates::MarkLayout(rectTransform());
}

void LayoutGroup::ArrangeChildren(int axis)
{
    // Cleared first, so that a change made during Arrange() can request another layout.
    isMeasured = false;
    Arrange(axis);
}

void LayoutGroup::OnDisable()
{
    // A group switched off between measuring and arranging would otherwise ignore Mark() once it
    // is enabled again.
    isMeasured = false;
    CanvasUpdates::Remove(*this);
    // Called directly, so that the request does not depend on IsActive() as it would in Mark().
    CanvasUpdates::MarkLayout(rectTransform());
}

void LayoutGroup::UpdateSizeHint(int axis)
{
    children.clear();
    for (const Transform* child : transform().children()) {
        const GameObject& object = child->gameObject();
        RectTransform* const rect = object.rectTransform();
        if (!rect || !object.activeSelf()) continue;
        // A disabled element has no say, so its child takes part even if it is set to be ignored.
        const Ref<LayoutElement> element = object.GetComponent<LayoutElement>();
        if (!element || !element->enabled() || !element->ignoreLayout()) children.push_back(rect);
    }
    hints[axis] = Measure(axis);
    isMeasured = true;
}

float LayoutGroup::AlignmentOf(int axis) const
{
    const int anchor = static_cast<int>(childAlignment_);
    // Anchors count row by row, three to a row: value 5 gives 1 across and 0.5 down. The division
    // by 3 must stay in integers.
    return static_cast<float>(axis == 0 ? anchor % 3 : anchor / 3) / 2;
}

float LayoutGroup::StartOf(int axis, float size) const
{
    const float room = rectTransform().rect().size()[axis] - padding_.Along(axis);
    // With 300 across, padding 10 left and 20 right, and centred content of 170, the start is 10 +
    // (270 - 170) * 0.5 = 60. Content larger than the room makes the difference negative and, when
    // centred, spills over both sides.
    return padding_.Before(axis) + (room - size) * AlignmentOf(axis);
}

void LayoutGroup::Place(RectTransform& child, int axis, float position, float size)
{
    // Names the child being moved while its setters run, and is null again afterwards.
    placed = &child;
    Vector2 delta = child.sizeDelta();
    delta[axis] = size;
    // Both anchors meet in the upper left corner, which makes sizeDelta the size itself.
    child.SetAnchorMin(Vector2::Up);
    child.SetAnchorMax(Vector2::Up);
    child.SetSizeDelta(delta);
    Vector2 at = child.anchoredPosition();
    // Places count downwards but anchored positions upwards, hence the minus: position 20, size
    // 100 and a pivot of 0.5 give 70 across and -70 down.
    at[axis] = axis == 0 ? position + size * child.pivot().x : -position - size * (1 - child.pivot().y);
    child.SetAnchoredPosition(at);
    placed = nullptr;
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
            // Changes a copy and hands it back whole, so that SetPadding() sees the difference and
            // marks the layout.
            Padding padding = group.padding();
            padding.*Side = size;
            group.SetPadding(padding);
        });
}

void LayoutGroup::Describe(TypeBuilder<LayoutGroup>& t)
{
    t.Name("Host.UI.LayoutGroup").Base<UiComponent>();
    t.Saved<Access::None>("padding", &LayoutGroup::padding_);
    DescribeSide<&Padding::left>(t, "paddingLeft");
    DescribeSide<&Padding::right>(t, "paddingRight");
    DescribeSide<&Padding::top>(t, "paddingTop");
    DescribeSide<&Padding::bottom>(t, "paddingBottom");
    t.SavedProperty("childAlignment", &LayoutGroup::childAlignment_, &LayoutGroup::childAlignment,
                    &LayoutGroup::SetChildAlignment);
}

static const Registered<Padding, LayoutGroup> registered;

}
