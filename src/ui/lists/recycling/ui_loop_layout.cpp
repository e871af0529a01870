/*
 * Keeps a window of cells around the visible part of a long list and sets their places itself.
 * `itemList` holds the cells of the entries from `startDataIndex` to `endDataIndex`, counted from
 * 1, so place 0 shows `startDataIndex`. A refill makes the first window; later `LateUpdate`
 * watches the scroll position, and `OnUpdate` drops and adds cells at both ends and then tells the
 * status. After a change the cells are sorted first, then the content is fitted to them, and for
 * rows that come or go at the start it is shifted last, so that the view stays still.
 */
#include "ui/lists/recycling/ui_loop_layout.h"

#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

// ---- life

void UILoopLayout::LateUpdate()
{
    if (!content) return;
    UpdateLayout();
    if (!itemList.empty() && filledView != viewRect().rect().size()) isUpdateDue = true;  // also since it was hidden
    if (isUpdateDue) RefreshView(), OnUpdate();  // or it would spring back to the cells that it has
    UIScrollRect::LateUpdate();
    // Tested again, since what ran in the base class may have taken the content away.
    if (!content) return;
    constexpr float Noticeable = 0.001f;
    // Measured from the last remembered place, so slow drift adds up until it is noticeable.
    const Vector2 move = content->anchoredPosition() - lastPosition;
    if (std::abs(move.x) < Noticeable && std::abs(move.y) < Noticeable && !isUpdateDue) return;
    OnUpdate();
    Remember();  // its own shifts of the content are no news for the listeners
}

void UILoopLayout::OnClear()
{
    onAddItem = nullptr;
    onHideItem = nullptr;
}

void UILoopLayout::OnDestroy()
{
    UIScrollRect::OnDestroy();
    itemList.clear();
    // A refill that is still waiting for the scripts compares this number and stops.
    ++calls.filling;
}

// ---- geometry

int UILoopLayout::cellsPerRow() const
{
    return CheckedListNumber(rowCount, "rowCount", 1);
}

RectTransform* UILoopLayout::CellAt(int place) const
{
    return place >= 0 && place < heldCount() ? itemList[static_cast<size_t>(place)].Get() : nullptr;
}

static Vector2 CentreOf(const RectTransform* cell)
{
    // `rect` is relative to the pivot, so this holds for any pivot.
    return cell ? cell->anchoredPosition() + cell->rect().center() : Vector2::Zero;
}

Vector2 UILoopLayout::GetChildSize(int place) const
{
    const RectTransform* cell = CellAt(place);
    return cell ? cell->rect().size() : Vector2::Zero;
}

Vector2 UILoopLayout::GetChildPosition(int place) const
{
    return CentreOf(CellAt(place));
}

UILoopLayout::Slot UILoopLayout::SlotOf(int place) const
{
    const int perRow = cellsPerRow();
    // Place 7 with 3 to a row gives 4, the cell one row before it, and column 1. In the first row
    // the former is negative, and the cell goes to the content's start.
    return {place - perRow, place % perRow};
}

void UILoopLayout::ForwardSetChildPosition(int place)
{
    RectTransform* const cell = CellAt(place);
    if (!cell || !cell->gameObject().activeSelf()) return;
    const auto [after, column] = SlotOf(place);
    const int along = axis(), across = 1 - along;
    const Rect rect = cell->rect();

    Vector2 topLeft;
    // If the cell before is 40 long with its centre 20 from the start, a spacing of 10 puts this
    // one at 20 + 20 + 10 = 50.
    if (after >= 0)
        topLeft[along] = GetChildPosition(after)[along] + ListDirection(along) * (GetChildSize(after)[along] / 2 + spacing);
    topLeft[across] = ListDirection(across) * (rect.size()[across] + rowSpace) * static_cast<float>(column);
    if (!vertical) topLeft.y -= rowSpace;  // columns begin with a gap, rows don't
    // Goes from the corner to the pivot: a cell of 100 by 40 with its pivot in the centre has an
    // `x` of -50 and a `yMax` of 20, so it is set 50 to the right of the corner and 20 below it.
    cell->SetAnchoredPosition(topLeft - Vector2{rect.x, rect.yMax()});
}

void UILoopLayout::PartSortChild(int first)
{
    // The order matters, as a cell takes its place from the one a row before it, which must be
    // right already.
    for (int place = first; place < heldCount(); ++place) ForwardSetChildPosition(place);
}

void UILoopLayout::ContentSizeFit()
{
    if (itemList.empty()) return;
    const int along = axis(), last = heldCount() - 1;
    Vector2 size = content->sizeDelta();
    // The content ends at the far edge of the last cell, without spacing; the other cells of that
    // row aren't looked at.
    size[along] = ListDirection(along) * GetChildPosition(last)[along] + GetChildSize(last)[along] / 2;
    content->SetSizeDelta(size);
}

void UILoopLayout::AddContentPosition(float towardsEnd)
{
    Vector2 shift;
    shift[axis()] = ListDirection(axis()) * towardsEnd;
    ShiftContent(shift);
}

void UILoopLayout::ContentPositionReverseCorrection()
{
    const Vector2 excess = content->rect().size() - viewRect().rect().size();
    Vector2 position = content->anchoredPosition();
    if (excess.x > 0) position.x = vertical ? excess.x : -excess.x;
    if (excess.y > 0) position.y = excess.y;
    ShiftContent(position - content->anchoredPosition());
    // Remembered at once, or `LateUpdate` would take the jump for scrolling.
    lastPosition = position;
}

int UILoopLayout::CountRows(float edge, auto isPast) const
{
    const int along = axis();
    const auto place = [&](const Ref<RectTransform>& cell) {
        const float length = cell ? cell->rect().size()[along] : 0;
        return ListDirection(along) * (content->anchoredPosition() + CentreOf(cell.Get()))[along] + length * edge;
    };
    // Only whole rows count: 5 cells past the edge with 3 to a row are 1 row.
    return static_cast<int>(std::ranges::count_if(itemList, isPast, place)) / cellsPerRow();
}

int UILoopLayout::RowsPastStart() const
{
    // The edge nearer to the list's start decides, so a row that is still partly in view is
    // already past it.
    return CountRows(-0.5f, [this](float place) { return place < -errorPrecision; });
}

/// A row is past the bottom as soon as it sticks out, a column only once it has left the view.
int UILoopLayout::RowsPastEnd() const
{
    const float viewLength = viewRect().rect().size()[axis()];
    return CountRows(vertical ? 0.5f : -0.5f, [=, this](float place) { return place > viewLength + errorPrecision; });
}

int UILoopLayout::GetFirstShowItemIndex() const
{
    if (startDataIndex < 1) return 0;
    float nearest = 1'000'000;
    int found = -1;
    for (int place = 0; place < heldCount(); ++place) {
        // With 11 as the first entry and centres 60 before and 40 after the view's start, the
        // result is 12. On a tie the earlier cell wins.
        const float distance = std::abs((content->anchoredPosition() + GetChildPosition(place))[axis()]);
        if (distance < nearest) nearest = distance, found = place;
    }
    return startDataIndex + found;
}

void UILoopLayout::RefreshView()
{
    // Cell 0 keeps its place, and the others line up behind it.
    PartSortChild(1);
    ContentSizeFit();
    isUpdateDue = true;  // lower cells leave room for more
}

// ---- cells from the scripts

RectTransform* UILoopLayout::CreateItem(int dataIndex)
{
    Ref<Object> made;
    if (!calls.Make([&] { made = onAddItem(dataIndex); })) return nullptr;
    // The scripts may answer with an object, with one of its components or with nothing, which
    // means no cell.
    if (const Ref<GameObject> object = made.As<GameObject>()) return object->rectTransform();
    const Ref<Component> component = made.As<Component>();
    return component ? component->gameObject().rectTransform() : nullptr;
}

bool UILoopLayout::AppendCell()
{
    RectTransform* const cell = CreateItem(endDataIndex + 1);
    if (!cell) return false;
    // The numbers change only once there is a cell, so a refusal leaves the window as it was. The
    // caller still has to place the cell.
    ++endDataIndex;
    if (itemList.empty()) startDataIndex = endDataIndex;
    itemList.emplace_back(cell);
    cell->SetAsLastSibling();
    return true;
}

bool UILoopLayout::PrependCell()
{
    RectTransform* const cell = CreateItem(startDataIndex - 1);
    if (!cell) return false;
    --startDataIndex;
    if (itemList.empty()) endDataIndex = startDataIndex;
    itemList.emplace(itemList.begin(), cell);
    cell->SetAsFirstSibling();
    return true;
}

// ---- the first fill

void UILoopLayout::ClearAll()
{
    ++calls.filling;
    itemList.clear();
    startDataIndex = endDataIndex = totalCount = 0;
    // The direction cancels out in `AddContentPosition`, which leaves the content at 0 along the
    // list.
    AddContentPosition(-ListDirection(axis()) * content->anchoredPosition()[axis()]);
}

/// A row counts once it is complete.
void UILoopLayout::CountFilled(Fill& fill, int place) const
{
    // With 2 to a row, cells of 50 and a spacing of 10, three cells count as 60 and the fourth
    // makes it 120.
    if (heldCount() % cellsPerRow() == 0) fill.contentLength += GetChildSize(place)[axis()];
    fill.totalLength = spacing * static_cast<float>(heldCount() / cellsPerRow()) + fill.contentLength;
}

void UILoopLayout::InitItemWithForward(Fill& fill)
{
    const float viewLength = viewRect().rect().size()[axis()];
    while (fill.totalLength < viewLength && endDataIndex <= totalCount && AppendCell()) CountFilled(fill, heldCount() - 1);
}

void UILoopLayout::InitItemWithReverse(Fill& fill)
{
    const float viewLength = viewRect().rect().size()[axis()];
    while (fill.totalLength < viewLength && startDataIndex >= 0 && PrependCell()) CountFilled(fill, 0);
}

void UILoopLayout::ForwardRefresh(int count, int offset)
{
    if (Refill(count, offset, false)) UpdateContentStatus();
}

void UILoopLayout::ReverseRefresh(int count, int offset)
{
    if (!Refill(count, offset, true)) return;
    ContentPositionReverseCorrection();
    UpdateContentStatus();
}

bool UILoopLayout::Refill(int count, int offset, bool fromEnd)
{
    count = std::max(CheckedListNumber(count, "count"), 0);
    CheckedListNumber(offset, "offset");
    CheckedListNumber(rowCount, "rowCount", 1);
    StopMovement();
    UpdateLayout();  // a panel that has just opened may have other sizes than its template
    ClearAll();
    RememberPlace();
    // With 20 entries and an offset of 0, a fill from the end starts at 21 and makes 20 first; a
    // forward one starts at 0 and makes 1 first.
    totalCount = count;
    if (fromEnd)
        startDataIndex = count - offset + 1;
    else
        endDataIndex = offset;

    const unsigned filling = calls.filling;
    Fill fill;
    // The second pass goes the other way and only adds what the first left short, as both share
    // `fill`.
    for (const bool backwards : {fromEnd, !fromEnd}) {
        if (backwards)
            InitItemWithReverse(fill);
        else
            InitItemWithForward(fill);
        // A callback has filled the list anew or closed it, so sorting and fitting are no longer
        // up to this call.
        if (calls.filling != filling) return false;
    }
    PartSortChild(0);
    ContentSizeFit();
    return true;
}

// ---- changes of the data

void UILoopLayout::UpdateCount(int newTotalCount)
{
    newTotalCount = std::max(CheckedListNumber(newTotalCount, "count"), 0);
    {
        const ScopedFlag quiet(isTellingStatus);  // who hears of an end may change the count again
        // The number of removals is fixed beforehand: going from 30 to 25 with 28 as the last held
        // entry takes 3, even if cells come back in between.
        for (int surplus = endDataIndex - newTotalCount; surplus > 0; --surplus) RemoveItemByDataIndex(endDataIndex);
        totalCount = newTotalCount;
        // During those removals the scripts still saw the old count, and may have supplied cells beyond the new end.
        for (int surplus = endDataIndex - totalCount; surplus > 0; --surplus) RemoveItemByDataIndex(endDataIndex);
    }
    OnUpdate();
}

void UILoopLayout::IncreaseDataIndex(int count)
{
    totalCount = CheckedListNumber(CheckedListNumber(totalCount, "count") + CheckedListNumber(count, "count"), "count");
    // The cells go on showing the same data under new numbers: 3 entries put in front turn 5 to 12
    // into 8 to 15.
    if (!itemList.empty()) startDataIndex += count, endDataIndex += count;
    if (totalCount < startDataIndex || totalCount < endDataIndex) {
        GameLog::Error("(IncreaseDataIndex 增加数据异常，请检查代码逻辑)StartIndex{0}EndIndex{1}TotalCount{2}{3}", startDataIndex,
                       endDataIndex, totalCount, TransformEx::PathFromRoot(&transform()));
    }
    OnUpdate();
}

void UILoopLayout::RemoveItem(int dataIndex)
{
    // Lowered first, because the removal ends in `OnUpdate`, which would otherwise ask for an
    // entry that is gone.
    totalCount = CheckedListNumber(totalCount, "count") - 1;
    RemoveItemByDataIndex(dataIndex);
}

void UILoopLayout::RemoveItemByDataIndex(int dataIndex)
{
    if (dataIndex < 1) return;
    if (dataIndex < startDataIndex) {
        // Removing entry 3 while 5 to 12 are held only renumbers them to 4 to 11.
        --startDataIndex, --endDataIndex;
        return;
    }
    if (dataIndex > endDataIndex) return;
    // Later entries move up by one, so the highest number is the one that leaves: removing 7 from
    // 5 to 12 erases place 2 and tells `onHideItem` 12.
    const int leaving = endDataIndex--, place = dataIndex - startDataIndex;
    if (place >= heldCount()) return;  // a refresh beyond the last entry has left it empty
    itemList.erase(itemList.begin() + place);
    if (!calls.Make(onHideItem, leaving)) return;
    PartSortChild(place);
    ContentSizeFit();
    OnUpdate();
}

// ---- the window

void UILoopLayout::OnUpdate()
{
    isUpdateDue = calls.isRunning;  // from there it would ask for the same cell again
    if (isUpdateDue) return;
    // Cells go while more than `preCacheCount` rows lie past an edge and come while fewer do. With
    // exactly that many nothing happens, which keeps the two from undoing each other.
    Repeat(&UILoopLayout::CheckStartSub, "CheckStartSub");
    Repeat(&UILoopLayout::CheckStartAdd, "CheckStartAdd");
    Repeat(&UILoopLayout::CheckEndSub, "CheckEndSub");
    Repeat(&UILoopLayout::CheckEndAdd, "CheckEndAdd");
    UpdateContentStatus();
    if (content) RememberPlace();
}

void UILoopLayout::RememberPlace()
{
    lastPosition = content->anchoredPosition();
    filledView = viewRect().rect().size();
}

void UILoopLayout::Repeat(bool (UILoopLayout::*step)(), const char* stepName)
{
    // A callback may close the list during a step, hence the test of `content` before the next
    // one.
    for (int round = 0; content && (this->*step)(); ++round) {
        if (round <= maxLoop) continue;
        if (GameLog::EnableLog(runawayLogLevel())) {
            GameLog::LogError(Format("{0}数据异常，此处有死循环totalCount:{1}startDataIndex:{2}endDataIndex:{3}{4}", stepName,
                                     totalCount, startDataIndex, endDataIndex, TransformEx::PathFromRoot(&transform())));
        }
        return;
    }
}

int UILoopLayout::runawayLogLevel() const
{
    return GameLog::LV_WARN;
}

bool UILoopLayout::CheckStartSub()
{
    if (RowsPastStart() <= preCacheCount || endDataIndex > totalCount || startDataIndex >= totalCount) return false;
    if (!onHideItem || itemList.empty()) return false;
    // Taken while the row still exists: sorting pulls the other cells forward by this much, and
    // the content then moves the opposite way to keep them still.
    const float rowLength = GetChildSize(0)[axis()] + spacing;
    for (int i = 0; i < rowCount && !itemList.empty(); ++i) {
        itemList.erase(itemList.begin());
        if (!calls.Make(onHideItem, startDataIndex++)) return false;
    }
    PartSortChild(0);
    ContentSizeFit();
    AddContentPosition(rowLength);
    return true;
}

bool UILoopLayout::CheckStartAdd()
{
    if (startDataIndex <= 1 || RowsPastStart() >= preCacheCount) return false;
    int added = 0;
    while (added < rowCount && PrependCell()) ++added;
    if (added == 0 || itemList.empty()) return false;  // the scripts had none, or closed the list
    const auto secondRow = [&] { return ListDirection(axis()) * GetChildPosition(added + rowCount)[axis()]; };  // of the old ones
    const float before = secondRow();
    PartSortChild(0);
    ContentSizeFit();
    // A full row pushes the old cells on by its length. With 3 to a row and only 2 added, the cell
    // that began the second row goes from place 3 to 5, still in that row, so only a change in the
    // first row's length is made up for.
    AddContentPosition(added < rowCount ? before - secondRow() : -(GetChildSize(0)[axis()] + spacing));
    // An incomplete row ends the repetition, since the scripts supplied no more.
    return added == rowCount;
}

bool UILoopLayout::CheckEndSub()
{
    if (endDataIndex <= 1 || RowsPastEnd() <= preCacheCount || !onHideItem || itemList.empty()) return false;
    // One cell goes at a time while whole rows are counted: with 3 to a row and a `preCacheCount`
    // of 1, 6 cells past the end are too many, 5 are not.
    itemList.pop_back();
    if (!calls.Make(onHideItem, endDataIndex--)) return false;
    ContentSizeFit();
    return true;
}

bool UILoopLayout::CheckEndAdd()
{
    if (endDataIndex >= totalCount || RowsPastEnd() >= preCacheCount || !AppendCell()) return false;
    // The cells before it keep their places, so only the new one has to be set.
    ForwardSetChildPosition(heldCount() - 1);
    ContentSizeFit();
    return true;
}

void UILoopLayout::UpdateContentStatus()
{
    // Done even while telling is off, so the bounds follow the cells in any case.
    UpdateBounds();
    if (isTellingStatus || !content) return;  // a callback that changes the list isn't told the same again
    const ScopedFlag telling(isTellingStatus);
    TellContentStatus();
}

void UILoopLayout::Describe(TypeBuilder<UILoopLayout>& t)
{
    t.Name("Host.UI.UILoopLayout").Base<UIScrollRect>();
    // Writing this changes the number alone; `UpdateCount` also removes the surplus cells and
    // brings the window up to date.
    t.Field("TotalCount", &UILoopLayout::totalCount);
    t.Field<Access::Read>("Content", &UILoopLayout::content);
    t.Saved("preCacheCount", &UILoopLayout::preCacheCount);
    t.Saved("rowCount", &UILoopLayout::rowCount);
    t.Saved("spacing", &UILoopLayout::spacing);
    t.Saved("rowSpace", &UILoopLayout::rowSpace);
    t.Saved("errorPrecision", &UILoopLayout::errorPrecision);
    t.Field("onAddItem", &UILoopLayout::onAddItem);
    t.Field("onHideItem", &UILoopLayout::onHideItem);
    t.Property("StartIndex", &UILoopLayout::StartIndex, nullptr);
    t.Property("EndIndex", &UILoopLayout::EndIndex, nullptr);
    t.Method("ForwardRefresh", &UILoopLayout::ForwardRefresh);
    t.Method("ReverseRefresh", &UILoopLayout::ReverseRefresh);
    t.Method("UpdateCount", &UILoopLayout::UpdateCount);
    t.Method("IncreaseDataIndex", &UILoopLayout::IncreaseDataIndex);
    t.Method("RemoveItem", &UILoopLayout::RemoveItem);
    t.Method("RefreshView", &UILoopLayout::RefreshView);
    t.Method("GetFirstShowItemIndex", &UILoopLayout::GetFirstShowItemIndex);
}

static const Registered<UILoopLayout> registered;

}
