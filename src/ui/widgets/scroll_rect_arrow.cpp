/*
 * Shows an arrow at each end of a scroll view while content sticks out there, and scrolls by an
 * item when one is clicked. Scrolling leads to RefreshArrowShow, which measures the whole content;
 * a click measures the single items to find the next one. Both use SticksOut, which compares
 * rectangles in the view's coordinates. Min means left or bottom, max right or top, and horizontal
 * takes precedence if both directions are on.
 */
#include "ui/widgets/scroll_rect_arrow.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/layout/layout_group.h"
#include "ui/framework/ui_util.h"
#include "ui/lists/list_helpers.h"
#include "ui/widgets/ui_button.h"

namespace Draxen
{

void ScrollRectArrow::Awake()
{
    // The scroll view has to be settled first, because the layout group is looked up on its
    // content.
    if (!scrollRect) scrollRect = gameObject().GetComponent<ScrollView>();
    if (!scrollRect) throw std::runtime_error("scrollrect没有赋值");
    if (!layoutGroup && scrollRect->content) layoutGroup = scrollRect->content->gameObject().GetComponent<LayoutGroup>();
    if (!layoutGroup) throw std::runtime_error("layoutGroup没有赋值");
    if (!minArrow) throw std::runtime_error("左箭头没有赋值");
    if (!maxArrow) throw std::runtime_error("右箭头没有赋值");
    scrollRect->onValueChanged.Add(this, &ScrollRectArrow::OnScrolled);
    minArrow->actionClick = Call(this, &ScrollRectArrow::HandleArrowClick, true);
    maxArrow->actionClick = Call(this, &ScrollRectArrow::HandleArrowClick, false);
}

bool ScrollRectArrow::SticksOut(const RectTransform& rect, bool isMin, bool horizontal) const
{
    const Rect area = rect.RectIn(scrollRect->viewRect()), view = scrollRect->viewRect().rect();
    // Positive when the rectangle reaches past that end of the view. With a distance of 10, an
    // item starting 8 before the view still counts as seen, and one starting 30 before it doesn't.
    const Vector2 beyond =
        isMin ? view.position() - area.position() : Vector2{area.xMax() - view.xMax(), area.yMax() - view.yMax()};
    return (horizontal ? beyond.x : beyond.y) > distance;
}

void ScrollRectArrow::OnScrolled(Vector2)
{
    // The handler stays attached while the component is disabled, so it has to ask.
    if (enabled()) RefreshArrowShow();
}

void ScrollRectArrow::RefreshArrowShow()
{
    if (!scrollRect->horizontal && !scrollRect->vertical) return;
    minArrow->gameObject().SetActive(SticksOut(*scrollRect->content, true, scrollRect->horizontal));
    maxArrow->gameObject().SetActive(SticksOut(*scrollRect->content, false, scrollRect->horizontal));
}

/// From the view's start on: of a column that is laid out from the top the last one comes first.
std::vector<Ref<RectTransform>> ScrollRectArrow::Items(bool horizontal) const
{
    std::vector<Ref<RectTransform>> items = ActiveChildrenOf(*scrollRect->content);
    // Sorts by x or y, ascending, so the first item is nearest the min end. Being stable, it keeps
    // the child order for equal positions.
    std::ranges::stable_sort(items, {}, [&](const auto& item) { return item->localPosition()[horizontal ? 0 : 1]; });
    return items;
}

int ScrollRectArrow::GetVisibleIndex(bool isMin, bool horizontal) const
{
    const std::vector<Ref<RectTransform>> items = Items(horizontal);
    const auto isSeen = [&](const Ref<RectTransform>& item) { return !SticksOut(*item, isMin, horizontal); };
    if (isMin) return static_cast<int>(std::ranges::find_if(items, isSeen) - items.begin());
    const auto last = std::find_if(items.rbegin(), items.rend(), isSeen);
    // Turns the reverse iterator into a forward index: with five items and the fourth seen last,
    // rend - last is 4, which gives 3.
    return last == items.rend() ? 0 : static_cast<int>(items.rend() - last) - 1;
}

void ScrollRectArrow::HandleArrowClick(bool isMin)
{
    const Ref<RectTransform> content = scrollRect->content;
    if (!content) return;
    // GetVisibleIndex builds its list in the same way, so its result is an index into this one.
    const std::vector<Ref<RectTransform>> items = Items(scrollRect->horizontal);
    // With no items, the upper bound of the clamp below would be -1, under its lower bound.
    if (items.empty()) return;
    // If items 2 to 3 of 0 to 4 are seen, min aims at 1 and max at 4. If all are cut off at the
    // start, the index equals their number and the step back gives the last one.
    const int next = GetVisibleIndex(isMin, scrollRect->horizontal) + (isMin ? -1 : 1);
    const auto index = static_cast<size_t>(std::clamp(next, 0, static_cast<int>(items.size()) - 1));
    const Rect target = items[index]->RectIn(scrollRect->viewRect()), view = scrollRect->viewRect().rect();
    Vector2 offset = Utility::UIUtil::GetOffset(target.position(), target.position() + target.size(), view.position(),
                                                view.position() + view.size());
    // Moves the content further by the padding at that end, so that an outermost item doesn't stop
    // flush with the view's edge. Min shifts towards positive coordinates, max towards negative
    // ones.
    const Padding padding = layoutGroup->padding();
    if (scrollRect->horizontal)
        offset.x += static_cast<float>(isMin ? padding.left : -padding.right);
    else if (scrollRect->vertical)
        offset.y += static_cast<float>(isMin ? padding.bottom : -padding.top);
    scrollRect->StopMovement();  // a fling would carry it on
    content->SetLocalPosition(content->localPosition() + offset.WithZ());
}

void ScrollRectArrow::Describe(TypeBuilder<ScrollRectArrow>& t)
{
    t.Name("ScrollRectArrow").Base<Component>();
    t.Saved("minArrow", &ScrollRectArrow::minArrow);
    t.Saved("maxArrow", &ScrollRectArrow::maxArrow);
    t.Saved("distance", &ScrollRectArrow::distance);
    t.Saved("scrollRect", &ScrollRectArrow::scrollRect);
    t.Saved("layoutGroup", &ScrollRectArrow::layoutGroup);
    t.Method("GetVisibleIndex", &ScrollRectArrow::GetVisibleIndex);
    t.Method("HandleArrowClick", &ScrollRectArrow::HandleArrowClick);
    t.Method("RefreshArrowShow", &ScrollRectArrow::RefreshArrowShow);
}

static const Registered<ScrollRectArrow> registered;

}
