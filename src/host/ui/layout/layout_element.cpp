/*
 * Works out what a rectangle asks for along one axis, and publishes the layout element's settings
 * as properties. HintOf() merges the hints of the enabled components, among which a layout element
 * is one more voice, weighed by its priority. Changes to an element end in Mark(), which requests
 * a new layout for its rectangle.
 */
#include "host/ui/layout/layout_element.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"

#include <algorithm>

namespace host
{

SizeHint HintOf(const RectTransform& rect, int axis)
{
    SizeHint result;
    // Kept for each part apart, so a component may decide the preferred size and leave the minimum
    // to another.
    int priority[3] = {-1, -1, -1};
    const auto take = [&](float SizeHint::* part, int& known, const SizeHint& hint) {
        // A negative part is no opinion and leaves lower priorities standing.
        if (hint.*part < 0 || hint.priority < known) return;
        // A higher priority wins even with a smaller size: 40 at priority 1 replaces 80 at
        // priority 0. At equal priority the larger counts, so 50 and 70 give 70.
        result.*part = hint.priority > known ? hint.*part : std::max(result.*part, hint.*part);
        known = hint.priority;
    };
    rect.gameObject().VisitHooked(Hooks::SizeHint, [&](Component& component) {
        if (!component.enabled()) return;
        const SizeHint hint = static_cast<UiComponent&>(component).sizeHint(axis);
        take(&SizeHint::minimum, priority[0], hint);
        take(&SizeHint::preferred, priority[1], hint);
        take(&SizeHint::flexible, priority[2], hint);
    });
    result.minimum = std::max(result.minimum, 0.0f);
    // Must follow the line above, as it compares with the final minimum: a minimum of 100 lifts a
    // preferred 60 to 100.
    result.preferred = std::max(result.preferred, result.minimum);
    result.flexible = std::max(result.flexible, 0.0f);
    return result;
}

void LayoutElement::Mark()
{
    CanvasUpdates::MarkLayout(rectTransform());
}

template <Vector2 LayoutElement::* Size, int Axis>
void LayoutElement::DescribeSize(TypeBuilder<LayoutElement>& t, const char* name)
{
    // Exposes one number of a vector as a property of its own. The setter marks the layout even
    // when the size stays the same, unlike Set().
    t.SavedProperty(
        name, [](const LayoutElement& element) { return (element.*Size)[Axis]; },
        [](LayoutElement& element, float size) { (element.*Size)[Axis] = size, element.Mark(); });
}

void LayoutElement::Describe(TypeBuilder<LayoutElement>& t)
{
    t.Name("Host.UI.LayoutElement").Base<UiComponent>();
    t.SavedProperty("ignoreLayout", &LayoutElement::ignoreLayout_, &LayoutElement::ignoreLayout, &LayoutElement::SetIgnoreLayout);
    t.SavedProperty("layoutPriority", &LayoutElement::priority, &LayoutElement::layoutPriority,
                    &LayoutElement::SetLayoutPriority);
    DescribeSize<&LayoutElement::minimum_, 0>(t, "minWidth");
    DescribeSize<&LayoutElement::preferred_, 0>(t, "preferredWidth");
    DescribeSize<&LayoutElement::flexible_, 0>(t, "flexibleWidth");
    DescribeSize<&LayoutElement::minimum_, 1>(t, "minHeight");
    DescribeSize<&LayoutElement::preferred_, 1>(t, "preferredHeight");
    DescribeSize<&LayoutElement::flexible_, 1>(t, "flexibleHeight");
}

static const Registered<LayoutElement> registered;

}
