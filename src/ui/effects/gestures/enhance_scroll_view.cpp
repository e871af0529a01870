/*
 * Runs a carousel whose items are placed by curves over their offset from the centre.
 * RefreshItemList must come first: it collects the items, works out the spacing and hands out the
 * indices. Dragging and snapping both feed moves into UpdateItems, which shifts the shared
 * offsets, restacks the siblings and places the items. A click or the end of a drag picks a centre
 * through SetCurrentCenterIndex, and Update glides there before it reports the selection. Since
 * stacking overwrites the sibling order, the authored order is kept apart.
 */
#include "ui/effects/gestures/enhance_scroll_view.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_group.h"
#include "ui/effects/gestures/flip_page.h"
#include "ui/framework/ui_util.h"
#include "ui/widgets/ui_button.h"

namespace Draxen
{

void EnhanceItem::Awake()
{
    canvasGroup = gameObject().GetComponent<CanvasGroup>();
    if (!canvasGroup) canvasGroup = gameObject().AddComponent<CanvasGroup>();
    content = transform().Find("Content");
    if (const Ref<UIButton> button = gameObject().GetComponent<UIButton>()) button->onClick.Add(this, &EnhanceItem::OnClick);
}

void EnhanceItem::OnClick()
{
    if (owner) owner->SetCurrentCenterIndex(index);
}

void EnhanceItem::SetScrollView(EnhanceScrollView* view)
{
    owner = view;
    if (const Ref<FlipPage> page = gameObject().GetComponent<FlipPage>()) page->scrollView = view;
}

void EnhanceItem::UpdateItem(float x, float y, float scale, float zRotation, float alpha)
{
    transform().SetLocalPosition({x, y, 0});
    UpdateScale(scale);
    if (canvasGroup) canvasGroup->alpha = alpha;
    if (content) content->SetLocalEulerAngles({0, 0, zRotation});
}

void EnhanceItem::UpdateScale(float scale)
{
    transform().SetLocalScale({scale, scale, 0});
}

/// On the object above the items.
class ItemsWatch : public Component
{
public:
    Callback<void(bool isSorted)> onMoved;

    static void Describe(TypeBuilder<ItemsWatch>& t) { t.Name("ItemsWatch").Base<Component>(); }

protected:
    // An unchanged number of children is taken as a mere reordering. Going from 3 to 4 stores 4
    // and reports false.
    void OnChildrenChanged() override { onMoved(std::exchange(count, transform().childCount()) == transform().childCount()); }

private:
    int count = 0;
};

void EnhanceScrollView::Awake()
{
    if (content) return;  // the scripts have filled it before its first show
    FindContent();
    Utility::UIUtil::DestroyChildren(content.Get());
}

// Both callers run this only while content is unset, so one content gets one watch. The size is
// read here once, and Place scales positions by it.
void EnhanceScrollView::FindContent()
{
    if (const Ref<Transform> child = transform().Find("Content")) {
        content = child->gameObject().rectTransform();
    } else {
        content = GameObject::Create("Content")->AddComponent<RectTransform>();
        content->SetParent(&transform(), false);
        content->SetAnchorMin(Vector2::Zero);
        content->SetAnchorMax(Vector2::One);
        content->SetSizeDelta({});
        content->SetAnchoredPosition({});
    }
    contentSize = content->rect().size();
    content->gameObject().AddComponent<ItemsWatch>()->onMoved = Call(this, &EnhanceScrollView::OnItemsMoved);
}

/// Who has left is new when he returns. The others keep the order in which they are stacked until scripts sort them.
void EnhanceScrollView::OnItemsMoved(bool isSorted)
{
    const auto hasLeft = [&](const Ref<EnhanceItem>& item) { return !item || !item->transform().IsChildOf(*content); };
    std::erase_if(authoredOrder, hasLeft);
    std::erase_if(stacking, hasLeft);
    const auto place = [](const Ref<EnhanceItem>& item) { return item->transform().siblingIndex(); };
    const bool isAlone = content->childCount() == std::ssize(stacking);  // else a new one may have been put in its place
    // With 3 known items among 4 children, a reordering counts only if it disturbs the order of
    // those 3.
    isSortedAnew |= isSorted && (isAlone || !std::ranges::is_sorted(stacking, {}, place));
}

void EnhanceScrollView::OnClear()
{
    SelectedCallback = {};
    SelectLimitCallback = {};
}

void EnhanceScrollView::RefreshItemList(int defaultCenter)
{
    if (!content) FindContent();
    std::vector<Ref<EnhanceItem>> found;
    content->gameObject().Collect(found, true);
    const auto place = [&](const Ref<EnhanceItem>& item) { return std::ranges::find(found, item); };
    const auto hasLeft = [&](const Ref<EnhanceItem>& item) { return place(item) == found.end(); };
    std::erase_if(stacking, hasLeft), std::erase_if(authoredOrder, hasLeft);
    const bool isAsStacked = !isSortedAnew && std::ranges::is_sorted(stacking, {}, place);  // no script has sorted them since
    stacking = found;
    if (isAsStacked) {  // they return to their order among themselves, and new ones stay where they were added
        // Slots held by known items are refilled in authored order. If A, B, C are stacked as A,
        // C, B and D is added behind them, the result is A, B, C, D.
        for (auto next = authoredOrder.begin(); Ref<EnhanceItem> & item : found) {
            if (std::ranges::count(authoredOrder, item) > 0) item = *next++;
        }
    }
    // Items that are switched off stay in authoredOrder, so they regain their place when they are
    // switched on again.
    itemList = authoredOrder = found;
    std::erase_if(itemList, [&](const Ref<EnhanceItem>& item) {  // that are switched off; the carousel itself may be hidden
        const Transform* at = &item->transform();
        while (at != content.Get() && at->gameObject().activeSelf()) at = at->parent();
        return at != content.Get();
    });
    if (itemList.empty()) return Log::Write(LogType::Warning, "EnhanceItem的数量为0，请检查item是否已经加上了EnhanceItem组件");

    // The distance between neighbours: 5 shown items give 0.25, so they span offsets from -0.5 to
    // 0.5. The single-item case avoids a division by zero.
    dFactor = showItemsCount_ <= 1 ? 1 : 1 / static_cast<float>(showItemsCount_ - 1);
    if (isLoop) {
        const auto places = static_cast<float>(std::max(itemCount(), showItemsCount_));
        // With 5 shown of 7 items the threshold is 1.25 and the shift 1.75, so an item that
        // reaches 1.25 comes back in at -0.5.
        loopThreshold = dFactor + std::abs(dFactor * (places - 1) - 0.5f);
        loopFixOffset = dFactor * places;
    }
    for (int index = 0; const Ref<EnhanceItem>& item : itemList) {
        item->index = index++;
        item->SetScrollView(this);
    }
    SelectItem(defaultCenter);
    ResetOffsets();
    // A snap that is still pending then ends at the next Update without moving anything, and still
    // calls SelectedCallback.
    snapDistance = 0;  // the selected item is in the centre already
}

void EnhanceScrollView::SetShowItemsCount(int count)
{
    // Before there are items the count is taken unchecked. A new count changes the spacing only at
    // the next RefreshItemList.
    showItemsCount_ = itemList.empty() ? count : std::clamp(count, 1, itemCount());
}

void EnhanceScrollView::SetCurrentCenterIndex(int index)
{
    // A refused index leaves the centre and a running snap untouched.
    if (IsBeyondLimit(index)) return SelectLimitCallback();
    centerIndex = index;
    if (itemList.empty()) return;
    centerIndex = std::clamp(index, 0, itemCount() - 1);
    const Ref<EnhanceItem> item = itemList[static_cast<size_t>(centerIndex)];
    snapped = 0;
    // An item at offset 0.5 needs the whole row to move by -0.5.
    snapDistance = item ? -item->centerOffSet : 0;
    snapping = true;
}

void EnhanceScrollView::Update()
{
    if (!snapping || itemList.empty()) return;
    // With a duration of 0.2, a frame of 0.05 covers a quarter of the distance. A duration of 0 or
    // less arrives at once.
    const float move = lerpDuration > 0 ? Time::deltaTime / lerpDuration * snapDistance : snapDistance;
    snapped += move;
    if (std::abs(snapped) < std::abs(snapDistance)) return UpdateItems(move);
    snapping = false;
    // The last step is set exactly from the indices, which removes overshoot and summed rounding
    // errors. The snap is already over when the callback runs, so it may choose another item; it
    // gets a number counted from 1.
    ResetOffsets();
    SelectedCallback(centerIndex + 1);
}

void EnhanceScrollView::ResetOffsets()
{
    for (const Ref<EnhanceItem>& item : itemList) {
        // In a loop of 7 with 5 shown and item 0 in the centre, item 5 starts at 1.25 and
        // UpdateItems wraps it to -0.5.
        if (item) item->centerOffSet = dFactor * (static_cast<float>(item->index) - static_cast<float>(centerIndex));
    }
    UpdateItems(0);
}

void EnhanceScrollView::UpdateItems(float move)
{
    // The farthest come first, so the item nearest to the centre becomes the last sibling.
    std::ranges::sort(stacking, std::greater(),
                      [](const Ref<EnhanceItem>& item) { return item ? std::abs(item->centerOffSet) : 0; });
    // Setting a sibling index can lead to OnItemsMoved, which erases from stacking; an index
    // checked at each step survives that, an iterator would not.
    for (size_t depth = 0; depth < stacking.size(); ++depth) {  // who has ended is dropped meanwhile
        if (stacking[depth]) stacking[depth]->transform().SetSiblingIndex(static_cast<int>(depth));
    }
    // The restacking above is the view's own and must not pass for a sorting by scripts.
    isSortedAnew = false;

    minOffset = 1;
    maxOffset = -1;
    for (const Ref<EnhanceItem>& item : itemList) {
        if (!item) continue;
        float& offset = item->centerOffSet;
        offset += move;
        if (isLoop && offset >= loopThreshold)
            offset -= loopFixOffset;
        else if (isLoop && offset <= -loopThreshold)
            offset += loopFixOffset;
        Place(*item);
    }
}

void EnhanceScrollView::Place(EnhanceItem& item)
{
    const float offset = item.centerOffSet, scale = scaleCurve.Evaluate(offset);
    // Such an item keeps its old position and does not count towards minOffset and maxOffset.
    if (scale == 0) return item.UpdateScale(1e-5f);

    // The bool picks the axis: 0 is x, 1 is y. Both curves are scaled by this one length, and a
    // vertical view swaps the results.
    const float length = contentSize[isVertical];
    Vector2 position{positionCurve.Evaluate(offset) * length, positionCurve2.Evaluate(offset) * length};
    if (isVertical) std::swap(position.x, position.y);
    // Falls from 1 in the centre to 0 one place away, so an item halfway there has half the
    // rotation.
    const float nearness = std::max(1 - std::abs(offset) / dFactor, 0.0f);
    const float end = positionCurve.length() > 0 ? std::max(positionCurve.keys().back().time, 0.5f) : 0.5f;
    // With end 0.5 and spacing 0.25, an item at 0.625 loses half its alpha and one at 0.75 is
    // invisible.
    const float beyond = Mathx::Clamp01((std::abs(offset) - end) / std::min(dFactor, 0.5f));  // who has no room waits unseen
    item.UpdateItem(position.x, position.y, scale, nearness * centerItemRotaion, alphaCurve.Evaluate(offset) * (1 - beyond));
    minOffset = std::min(minOffset, offset);
    maxOffset = std::max(maxOffset, offset);
}

void EnhanceScrollView::OnBeginDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Begin, event)) return;
    // The interrupted snap never reports its selection; OnEndDrag starts a new one.
    snapping = false;
    dragged = 0;
    dragLimit = Mathx::Sign(event.delta[isVertical]) * dFactor;
}

void EnhanceScrollView::OnDrag(PointerEvent& event)
{
    const float pixels = finger.Follows(DragStep::Move, event) ? event.delta[isVertical] : 0;
    if (pixels != 0 && AllowsDrag(pixels)) UpdateItems(pixels * factor);
}

bool EnhanceScrollView::AllowsDrag(float pixels)
{
    // Refused pixels count too, so after an overshoot the finger must first come back by as much
    // before the items follow.
    dragged += pixels * factor;
    if (limitItemDrag && dragged * dragLimit > 0 && std::abs(dragged) >= std::abs(dragLimit)) return false;
    // Without a loop the row may be pulled until its first or last visible item is about one place
    // past the centre.
    return isLoop || !limitEndDrag || (pixels > 0 ? minOffset < dFactor : maxOffset > -dFactor);
}

void EnhanceScrollView::OnEndDrag(PointerEvent& event)
{
    const auto distance = [](const Ref<EnhanceItem>& item) { return item ? std::abs(item->centerOffSet) : Mathx::Infinity; };
    if (!finger.Follows(DragStep::End, event) || itemList.empty()) return;
    auto nearest = static_cast<int>(std::ranges::min_element(itemList, {}, distance) - itemList.begin());
    // Past the limit the row glides back to the item at ItemRightThresholed.
    if (IsBeyondLimit(nearest)) {
        SelectLimitCallback();
        nearest = ItemRightThresholed;
    }
    SetCurrentCenterIndex(nearest);
}

void EnhanceItem::Describe(TypeBuilder<EnhanceItem>& t)
{
    t.Name("EnhanceItem").Base<Component>();
}

void EnhanceScrollView::Describe(TypeBuilder<EnhanceScrollView>& t)
{
    t.Name("EnhanceScrollView").Base<UiComponent>();
    t.Saved<Access::None>("scaleCurve", &EnhanceScrollView::scaleCurve);
    t.Saved<Access::None>("alphaCurve", &EnhanceScrollView::alphaCurve);
    t.Saved<Access::None>("positionCurve", &EnhanceScrollView::positionCurve);
    t.Saved<Access::None>("positionCurve2", &EnhanceScrollView::positionCurve2);
    t.Saved<Access::None>("lerpDuration", &EnhanceScrollView::lerpDuration);
    t.Saved<Access::None>("factor", &EnhanceScrollView::factor);
    t.Saved<Access::None>("isVertical", &EnhanceScrollView::isVertical);
    t.Saved<Access::None>("limitItemDrag", &EnhanceScrollView::limitItemDrag);
    t.Saved<Access::None>("limitEndDrag", &EnhanceScrollView::limitEndDrag);
    // Saved directly as a field, this bypasses the clamping that the showItemsCount property
    // applies.
    t.Saved<Access::None>("m_showItemsCount", &EnhanceScrollView::showItemsCount_);
    t.Saved("centerItemRotaion", &EnhanceScrollView::centerItemRotaion);
    t.Saved("isLoop", &EnhanceScrollView::isLoop);
    t.Saved("ItemRightThresholed", &EnhanceScrollView::ItemRightThresholed);
    t.Saved("loopThreshold", &EnhanceScrollView::loopThreshold);
    t.Property("showItemsCount", &EnhanceScrollView::showItemsCount, &EnhanceScrollView::SetShowItemsCount);
    t.Field<Access::Write>("SelectedCallback", &EnhanceScrollView::SelectedCallback);
    t.Field<Access::Write>("SelectLimitCallback", &EnhanceScrollView::SelectLimitCallback);
    t.Method("RefreshItemList", &EnhanceScrollView::RefreshItemList);
    t.Method("SelectItem", &EnhanceScrollView::SelectItem);
}

static const Registered<EnhanceItem, EnhanceScrollView, ItemsWatch> registered;

}
