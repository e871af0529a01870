/*
 * Scrolls a list that has cells for only some of its entries, from itemTypeStart up to
 * itemTypeEnd, and changes the rows as the view moves. The size of the whole list is estimated
 * from the held rows, and the normalized position, the scroll and the limits at the ends follow
 * from that. Drags, the wheel, jumps and pins leave a resting place in inertanceTargetPos;
 * EdgeOffsetAt turns it into an offset, and LateUpdate moves the content by it. Lengths are
 * compared as spans that grow from the list's start to its end on either axis.
 */
#include "ui/lists/recycling/loop_scroll_rect.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/controls/scrollbar.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/layout/grid_layout_group.h"

namespace Draxen
{

// ---- life

LoopScrollRect::LoopScrollRect(int along) : along(along)
{
    scrollSensitivity = 20;
}

void LoopScrollRect::Awake()
{
    // Rows are counted by the cells that lie across the scrolling, so a vertical list needs a
    // fixed number of columns and a horizontal one a fixed number of rows. Another constraint is
    // only logged.
    const Ref<GridLayoutGroup> grid = content ? content->gameObject().GetComponent<GridLayoutGroup>() : nullptr;
    if (grid && grid->constraint() != (along == 1 ? GridConstraint::FixedColumnCount : GridConstraint::FixedRowCount))
        GameLog::Error("[LoopHorizontalScrollRect] unsupported GridLayoutGroup constraint");
}

void LoopScrollRect::LateUpdate()
{
    if (!content) return;
    const std::pair part(itemTypeStart, totalCount);
    if (std::exchange(toldPart, part) != part) told = {};  // other entries may lie where the last ones did
    UpdateLayout();
    ShowBars();
    CoverGrownView();
    UpdateBounds();
    constexpr float Noticeable = 0.01f;
    const Vector2 offset = EdgeOffsetAt(content->anchoredPosition());
    // Below a hundredth in both offset and velocity the list is at rest, and its position isn't
    // touched.
    if (!isDragging() && (offset.Length() >= Noticeable || velocity.Length() >= Noticeable)) {
        const Vector2 position = MoveFreely(offset);
        // The position from MoveFreely counts only while there is velocity left. Once that is
        // zero, a clamped list is put back at its edge, and an elastic one makes the last step of
        // less than 1 at once.
        if (velocity != Vector2::Zero)
            SetContentAnchoredPosition(position);
        else if (movementType == MovementType::Clamped)  // its view may have grown
            SetContentAnchoredPosition(content->anchoredPosition() + ScrollBase::EdgeOffsetAt(content->anchoredPosition()));
        else if (movementType == MovementType::Elastic && offset.Length() < 1)
            SetContentAnchoredPosition(content->anchoredPosition() + offset);  // the spring stops just before it
    }
    // This comes after the movement, so that a pinned cell which the movement carried out of view
    // is back in the same frame.
    if (!isDragging()) CheckLockTargetLimit();
    MeasureDragVelocity();
    TellChanges(offset);
}

void LoopScrollRect::OnClear()
{
    // The qualified name calls exactly this function, so a derived class's own OnDestroy doesn't
    // run when the list is merely cleared.
    LoopScrollRect::OnDestroy();
    dragRemind = onScrollToEnd = nullptr;
    onDraggingChanged = nullptr;
}

void LoopScrollRect::OnDestroy()
{
    returnItem = scrollCellIndex = scrollToIndex = nullptr;
    instantiateItem = nullptr;
    moveItem = nullptr;
}

// ---- bounds

LoopScrollRect::Span LoopScrollRect::Span::Of(const Bounds& box, int axis)
{
    // On the vertical axis a box with its centre at -150 and an extent of 50 becomes the span 100
    // to 200, as y falls towards the list's end.
    const float centre = ListDirection(axis) * box.center[axis];
    return {centre - box.extents[axis], centre + box.extents[axis]};
}

void LoopScrollRect::UpdateBounds(bool updateItems)
{
    // The rows stay as they are while the scripts are being called for a cell, since a script that
    // moves the list would come back here in the middle of a change, and also while the canvas is
    // updating its layout.
    if (updateItems && content && init && Application::playing && !calls.isRunning && !CanvasUpdates::IsUpdatingLayout())
        FollowView();
    UpdateBounds();
}

/// Adds and removes rows until they cover the view and little more. After a jump that takes many updates.
void LoopScrollRect::FollowView()
{
    constexpr int MaxUpdates = 100;
    // Each round measures again, because the last one changed the cells. The limit ends the work
    // for a list that would add and remove the same row in turn, and the content is tested every
    // time, as the scripts may close the list meanwhile.
    for (int i = 0; i < MaxUpdates && content; ++i) {
        const Span view = Span::Of(ScrollMath::Of(viewRect(), nullptr).view, along);
        const Span cells = Span::Of(content->BoundsIn(viewRect()), along);
        if (!UpdateItems(view, cells)) return;
        CanvasUpdates::RebuildNow(*content);  // also while it is hidden
    }
}

const ScrollMath& LoopScrollRect::UpdateBounds()
{
    ScrollBase::UpdateBounds();
    if (dragRemind && content) RemindOfSides();
    return boxes;
}

void LoopScrollRect::RemindOfSides()
{
    constexpr float Tolerance = 0.001f;
    const Bounds &view = boxes.view, &cells = boxes.content;
    // Whether content is hidden above, below, to the left and to the right of the view, in the
    // order in which dragRemind gets them. The tolerance keeps rounding from switching an answer
    // to and fro.
    const std::array sides{view.max().y + Tolerance < cells.max().y, cells.min().y < view.min().y - Tolerance,
                           cells.min().x < view.min().x - Tolerance, view.max().x + Tolerance < cells.max().x};
    if (std::exchange(remindedSides, sides) != sides) dragRemind(sides[0], sides[1], sides[2], sides[3]);
}

void LoopScrollRect::OnScroll(PointerEvent& event)
{
    const bool wasDragging = std::exchange(dragging, true);  // it moves as under a finger
    ScrollBase::OnScroll(event);
    dragging = wasDragging;
    if (!content) return;
    // The place that the wheel reached, brought back inside the list, becomes the target.
    // Otherwise an aligned list would spring back to its earlier one.
    inertanceTargetPos = content->anchoredPosition() + ListOffsetAt(content->anchoredPosition());
    if (movementType == MovementType::Clamped) SetContentAnchoredPosition(inertanceTargetPos);
}

// While a drag lasts, the ends of the whole list count. After it an aligned list heads for its
// target, and another one for the edge of its held cells; with forceClampInView the target takes
// over on an axis where that edge asks for almost nothing.
Vector2 LoopScrollRect::EdgeOffsetAt(Vector2 position) const
{
    if (isDragging() && itemTypeEnd > itemTypeStart) {  // its cells may end before it does
        Vector2 offset = ListOffsetAt(position);
        // Beyond is how far the view has gone past the list's end. An aligned list may be pulled
        // until its last cell reaches the view's start: with a view of 500 and a last cell of 100,
        // going 300 beyond gives no offset, and 450 beyond gives 50.
        if (const float beyond = offset[along] * ListDirection(along); inertanceAlign && !forceClampInView && beyond > 0) {
            const float last = content->children().back()->gameObject().rectTransform()->rect().size()[along];  // may be on top
            offset[along] = ListDirection(along) * Mathx::Clamp(beyond - boxes.view.size()[along] + last, 0, beyond);
        }
        return offset;
    }
    Vector2 toTarget = inertanceTargetPos - content->anchoredPosition();
    // This corrects the target itself, so that aligning to a cell near an end leaves no gap there.
    if (forceClampInView) toTarget += ListOffsetAt(inertanceTargetPos);
    if (inertanceAlign) return toTarget;
    Vector2 offset = ScrollBase::EdgeOffsetAt(position);
    for (const int axis : {0, 1}) {
        if (forceClampInView && std::abs(offset[axis]) < 0.01f) offset[axis] = toTarget[axis];  // at an end, but for rounding
    }
    return offset;
}

/// The offset that brings the view back inside the whole list, also where its ends have no cells yet.
Vector2 LoopScrollRect::ListOffsetAt(Vector2 position) const
{
    // An endless list has no ends to return to.
    if (loop || !hasEstimate()) return {};
    const Span list = WholeList(along);
    // This is a copy, as the members must go on describing the held cells. The boxes belong to the
    // content where it lies now, so the position goes in as a distance from there.
    ScrollMath whole = boxes;
    whole.content.center[along] = ListDirection(along) * (list.start + list.end) / 2;
    whole.content.extents[along] = (list.end - list.start) / 2;
    return whole.EdgeOffset(movementType, horizontal, vertical, position - content->anchoredPosition());
}

// ---- the place in the whole list

LoopScrollRect::Span LoopScrollRect::WholeList(int axis) const
{
    // Entries 6 to 18 of 30, with 3 in a row, are held as 4 rows from row 2. If they measure 390
    // with a spacing of 10, a row takes (390 + 10) / 4 = 100, the list starts 200 before the
    // cells, and its 10 rows are 990 long. It divides by the number of held rows, so callers ask
    // hasEstimate() first.
    const auto rows = [this](int entries) { return static_cast<float>(entries) / static_cast<float>(arrangement_.cellsPerRow); };
    const float firstRow = std::floor(rows(itemTypeStart));
    const float spacing = arrangement_.spacing;  // also before the next row, but not after the last
    const float row = (boxes.content.size()[axis] + spacing) / (std::ceil(rows(itemTypeEnd)) - firstRow);
    const float start = Span::Of(boxes.content, axis).start - row * firstRow;
    return {start, start + row * std::ceil(rows(totalCount)) - spacing};
}

float LoopScrollRect::normalizedPosition(int axis)
{
    UpdateBounds();
    if (!hasEstimate()) return 0.5f;
    const Span list = WholeList(axis), view = Span::Of(boxes.view, axis);
    const float hidden = list.end - list.start - boxes.view.size()[axis];
    if (hidden < 0.01f) return view.start > list.start ? 1 : 0;  // by rounding, a list as long as the view
    // In a list of 1000 with a view of 400, 600 are hidden; a view that starts 150 after the
    // list's start stands at 0.25.
    return (view.start - list.start) / hidden;
}

void LoopScrollRect::SetNormalizedPosition(float value, int axis)
{
    if (!hasEstimate()) return;
    UpdateLayout();
    UpdateBounds();
    const Span list = WholeList(axis), cells = Span::Of(boxes.content, axis), view = Span::Of(boxes.view, axis);
    const float move = ListDirection(axis) * MoveTo(axis, value);
    // The jump is far when none of the held cells would be in view after it.
    const bool isFar = cells.end + move < view.start || cells.start + move > view.end;
    if (isFar && axis == along) {  // the rows on the way there aren't wanted
        // The length before the view's new start, or behind its new end in a reversed list, is
        // turned into a number of entries. To reach 0.5 in a list of 1000 with 50 entries and a
        // view of 400, 300 are skipped, so the refill begins with 15.
        const float skipped = reverseDirection ? list.end + move - view.end : view.start - list.start - move;
        RefillCells(Mathx::ToInt(Mathx::Clamp01(skipped / (list.end - list.start)) * static_cast<float>(totalCount)));
    }
    for (int i = 0; i < 2; ++i) ScrollBase::SetNormalizedPosition(value, axis);  // again, as the rows there may be shorter
    // Without this an aligned list would leave the new place for its old target.
    if (content) inertanceTargetPos = content->anchoredPosition();
}

float LoopScrollRect::MoveTo(int axis, float normalized) const
{
    // No movement is the answer while nothing is known of the list's length.
    if (!hasEstimate()) return 0;
    const Span list = WholeList(axis);
    const float hidden = list.end - list.start - boxes.view.size()[axis];
    return ListDirection(axis) * (Span::Of(boxes.view, axis).start - normalized * hidden - list.start);
}

float LoopScrollRect::barSize(int axis, Vector2 offset) const
{
    if (boxes.content.size()[axis] <= 0 || totalCount < 1) return 1;
    const float held = static_cast<float>(itemTypeEnd) - static_cast<float>(itemTypeStart);
    // The base measures the held cells, so its answer shrinks by their share of all entries: with
    // 20 of 100 held, 0.5 becomes 0.1. The indices turn into floats before the subtraction because
    // scripts can set them, and an int could overflow.
    return ScrollBase::barSize(axis, offset) * held / static_cast<float>(totalCount);
}

bool LoopScrollRect::IsBarNeeded(int axis) const
{
    const bool hidesAtRest = scrollbarVisibility(axis) == ScrollbarVisibility::AutoHideAndNotShowStatic;
    // A bar of that kind shows during drags only.
    return (isDragging() || !hidesAtRest) && ScrollBase::IsBarNeeded(axis);
}

void LoopScrollRect::ShowBars()
{
    for (const int axis : {0, 1}) {
        if (scrollbar(axis) && scrollbarVisibility(axis) != ScrollbarVisibility::Permanent)
            scrollbar(axis)->gameObject().SetActive(IsBarNeeded(axis));
    }
}

// ---- drags and alignment

void LoopScrollRect::OnBeginDrag(PointerEvent& event)
{
    if (event.button != PointerButton::Left || !IsActiveWithContent()) return;
    ScrollBase::OnBeginDrag(event);
    onDraggingChanged(true);
}

void LoopScrollRect::OnEndDrag(PointerEvent& event)
{
    if (!Follows(event)) return;
    ScrollBase::OnEndDrag(event);
    onDraggingChanged(false);
    // The content is tested again after each call to the scripts, as they may have closed the
    // list.
    if (content && (inertanceAlign || forceClampInView)) ChooseAlignment();
    if (!content || inertanceAlign || event.isLost) return;
    const Vector2 offset = EdgeOffsetAt(content->anchoredPosition());
    // An offset upwards means that the list was pulled down past its top. The order is top,
    // bottom, left, right, as for dragRemind.
    onScrollToEnd(offset.y > 0, offset.y < 0, offset.x < 0, offset.x > 0);
}

void LoopScrollRect::ChooseAlignment()
{
    // An axis that doesn't scroll keeps 0 as its target. If both do, the vertical one names the
    // index that the scripts get.
    inertanceTargetPos = Vector2::Zero;
    int place = 0;
    if (horizontal) place = AlignAlong(0);
    if (vertical) place = AlignAlong(1);
    // In an endless list the held entries may run past the last: from 48 of 50, place 5 is entry
    // 3. The check keeps the sum from overflowing.
    scrollToIndex(WrapIndex(CheckedListNumber(itemTypeStart, "index") + place, totalCount));
}

/// Chooses the cell whose upper or left edge will come to rest at the view's: the nearest or, in fast motion, the nearest
/// that is still on its way there. Returns that cell's place in the content.
int LoopScrollRect::AlignAlong(int axis)
{
    const bool isFast = std::abs(velocity[axis]) > inertanceThreshold;
    std::pair best{true, Mathx::Infinity};  // whether it has passed the view's edge, and how far away it is
    int found = 0;
    for (int place = 0; place < content->childCount(); ++place) {
        const Bounds cell = content->Child(place)->gameObject().rectTransform()->BoundsIn(viewRect());
        const float distance = ListDirection(axis) * (Span::Of(cell, axis).start - Span::Of(boxes.view, axis).start);
        // Pairs compare their first part first, and false is less than true, so a cell still on
        // its way wins over any that has passed. If one is 30 past the edge and the next 70 before
        // it, fast motion chooses the second and slow motion the first. Of equals the earlier cell
        // stays.
        const std::pair rank{isFast && velocity[axis] * distance > 0, std::abs(distance)};
        if (rank >= best) continue;
        best = rank;
        inertanceTargetPos[axis] = content->anchoredPosition()[axis] - distance;
        found = place;
    }
    return found;
}

bool LoopScrollRect::ScrollToContent(int index)
{
    if (totalCount == 0 || transform().childCount() == 0 || isDragging()) return false;
    UpdateLayout();
    const int perRow = arrangement().cellsPerRow, firstRow = CheckedListNumber(itemTypeStart, "index") / perRow;
    CheckedListNumber(index, "index");
    // With 10 rows and row 8 held first, row 2 lies 4 rows onwards in an endless list and 6 rows
    // back in another. There the index is wrapped first, so -1 means the last entry.
    const int rows = loop ? WrapIndex(index / perRow - firstRow, totalCount / perRow)  // always onwards
                          : WrapIndex(index, totalCount) / perRow - firstRow;
    const Transform& first = *transform().Child(0);  // a row, unless the content lies in it
    const float row = content->IsChildOf(first) ? SizeOfCell(true) : GetSize(first);
    const Span view = Span::Of(ScrollMath::Of(viewRect(), nullptr).view, along),
               cells = Span::Of(content->BoundsIn(viewRect()), along);
    // The first part brings the first held row to the view's start, the second goes on from there
    // by whole rows. Nothing moves yet: EdgeOffsetAt leads to the target, and only with
    // inertanceAlign or forceClampInView.
    inertanceTargetPos = content->anchoredPosition() + GetVector(cells.start - view.start + row * static_cast<float>(rows));
    return true;
}

// ---- pinning

void LoopScrollRect::LockItem(RectTransform* target, float duration)
{
    // With a duration the target is kept in view on every update outside drags until the time is
    // over, and null releases an earlier one. Without a duration it is brought into view once.
    if (duration > 0) {
        lockedTarget = target;
        lockEndTime = Time::time + duration;
    } else if (target) {
        StopMovement();  // a fling would carry it on
        UpdateLockTargetLimit(*target);
    }
}

void LoopScrollRect::CheckLockTargetLimit()
{
    if (Time::time > lockEndTime) lockedTarget = nullptr;
    if (lockedTarget) UpdateLockTargetLimit(*lockedTarget);
}

/// The viewport's origin is its top left corner. Of a target that is larger than the view the start shows.
/// The list doesn't spring to where the target would be out of view either.
void LoopScrollRect::UpdateLockTargetLimit(const RectTransform& target)
{
    const Bounds box = target.BoundsIn(viewRect());
    Vector2 position = content->anchoredPosition();
    for (const int axis : {0, 1}) {
        if (!(axis == 0 ? horizontal : vertical)) continue;
        const Span span = Span::Of(box, axis);
        // In a view 400 high with the content at y = 100, a target spanning 450 to 550 gives now =
        // -100, atStart = -550 and atEnd = -250. The clamp yields -250, so y becomes 250 and the
        // target ends at the view's lower edge. For a target larger than the view, atEnd would
        // come before atStart, and the maximum makes both the same.
        const float direction = ListDirection(axis), now = direction * position[axis], atStart = now - span.start;
        const float atEnd = std::max(now + (viewRect().rect().size()[axis] - span.end), atStart);
        position[axis] = direction * Mathx::Clamp(now, atStart, atEnd);
        inertanceTargetPos[axis] = direction * Mathx::Clamp(direction * inertanceTargetPos[axis], atStart, atEnd);
    }
    SetContentAnchoredPosition(position);
}

// ---- descriptions

void LoopVerticalScrollRect::Describe(TypeBuilder<LoopVerticalScrollRect>& t)
{
    t.Name("Host.UI.LoopVerticalScrollRect").Base<LoopScrollRect>();
}

void LoopHorizontalScrollRect::Describe(TypeBuilder<LoopHorizontalScrollRect>& t)
{
    t.Name("Host.UI.LoopHorizontalScrollRect").Base<LoopScrollRect>();
}

void LoopScrollRect::Describe(TypeBuilder<LoopScrollRect>& t)
{
    t.Name("Host.UI.LoopScrollRect").Base<ScrollBase>();
    t.Property("preferredWidth", [](LoopScrollRect& list) { return list.sizeHint(0).preferred; }, nullptr);
    t.Property("preferredHeight", [](LoopScrollRect& list) { return list.sizeHint(1).preferred; }, nullptr);
    // The signature picks one of two functions of this name. By default the rows are left alone
    // and only the bounds are measured.
    t.Method("UpdateBounds", Overload<void(bool)>(&LoopScrollRect::UpdateBounds), {Value::Of(false)});
    t.Method("RefillCells", &LoopScrollRect::RefillCells, {Value::Of(0)});
    t.Method("RefillCellsFromEnd", &LoopScrollRect::RefillCellsFromEnd, {Value::Of(0)});
    t.Method("ScrollToContent", &LoopScrollRect::ScrollToContent);
    t.Method("LockItem", &LoopScrollRect::LockItem);
    t.Method("OnClear", &LoopScrollRect::OnClear);
    t.Saved("totalCount", &LoopScrollRect::totalCount);
    t.Saved("loop", &LoopScrollRect::loop);
    t.Saved("reverseDirection", &LoopScrollRect::reverseDirection);
    t.Saved("ignoreSizeFilled", &LoopScrollRect::ignoreSizeFilled);
    t.Saved("threshold", &LoopScrollRect::threshold);
    t.Saved("thresholdMag", &LoopScrollRect::thresholdMag);
    t.Saved("delItemMag", &LoopScrollRect::delItemMag);
    t.Saved("rubberScale", &LoopScrollRect::rubberScale);
    t.Saved("flexibleWidth", &LoopScrollRect::flexibleWidth);
    t.Saved("inertanceAlign", &LoopScrollRect::inertanceAlign);
    t.Saved("forceClampInView", &LoopScrollRect::forceClampInView);
    t.Saved("inertanceThreshold", &LoopScrollRect::inertanceThreshold);
    t.Field("itemTypeStart", &LoopScrollRect::itemTypeStart);
    t.Field("itemTypeEnd", &LoopScrollRect::itemTypeEnd);
    t.Field("instantiateItem", &LoopScrollRect::instantiateItem);
    t.Field("scrollCellIndex", &LoopScrollRect::scrollCellIndex);
    t.Field("returnItem", &LoopScrollRect::returnItem);
    t.Field("moveItem", &LoopScrollRect::moveItem);
    t.Field("scrollToIndex", &LoopScrollRect::scrollToIndex);
    t.Field("onDraggingChanged", &LoopScrollRect::onDraggingChanged);
    t.Field("dragRemind", &LoopScrollRect::dragRemind);
    t.Field("onScrollToEnd", &LoopScrollRect::onScrollToEnd);
}

static const Registered<LoopScrollRect, LoopVerticalScrollRect, LoopHorizontalScrollRect> registered;

}
