/*
 * Makes, drops and reuses the rows of a recycling list so that its cells cover the view with some
 * margin. `UpdateItems` compares the view with the cells and has `Grow` or `Shrink` change one
 * end; these, like `Fill`, run the row methods through `Step`, which also widens `threshold`. The
 * refills return the old cells, make new ones and then set the scroll position. The scripts supply
 * the cells through callbacks and may fill the list anew from inside one: `Refilled` or `false`
 * then passes up the calls, and each caller has to stop without touching the new state.
 */
#include "core/game_log.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/grid_layout_group.h"
#include "ui/framework/ui_util.h"
#include "ui/lists/recycling/loop_scroll_rect.h"

namespace Draxen
{

// ---- measures

const LoopScrollRect::Arrangement& LoopScrollRect::arrangement()
{
    // A spacing or row count that the layout changes later goes unnoticed until `content` is
    // another object.
    if (arrangement_.content == content) return arrangement_;
    const GameObject& object = content->gameObject();
    arrangement_ = {content, object.GetComponent<GridLayoutGroup>(), object.GetComponent<LineLayoutGroup>()};
    if (arrangement_.line) arrangement_.spacing = arrangement_.line->spacing();
    if (const Ref<GridLayoutGroup> grid = arrangement_.grid) {
        if (grid->constraint() == GridConstraint::Flexible) GameLog::LogWarning("[LoopScrollRect] Flexible not supported yet");
        arrangement_.spacing = grid->spacing()[along];
        arrangement_.cellsPerRow = std::max(grid->constraintCount(), 1);
    }
    return arrangement_;
}

float LoopScrollRect::GetSize(const Transform& cell)
{
    const Arrangement& layout = arrangement();
    if (layout.grid) return layout.grid->cellSize()[along] + layout.spacing;
    const Ref<RectTransform> rect = cell.gameObject().rectTransform();
    CanvasUpdates::RebuildNow(*rect);  // it may be new
    // A cell that hints a preferred size of 0 counts with the size that its rectangle has now.
    const float given = layout.line ? layout.line->HintOfChild(*rect, along).preferred : 0;
    return (given != 0 ? given : rect->rect().size()[along]) + layout.spacing;
}

float LoopScrollRect::SizeOfCell(bool first)
{
    const auto cells = content->children();
    return cells.empty() ? 0 : GetSize(first ? *cells.front() : *cells.back());
}

Vector2 LoopScrollRect::GetVector(float length) const
{
    Vector2 move;
    move[along] = -ListDirection(along) * length;
    return move;
}

/// Keeps the cells in view where they are when a row comes or goes before them.
void LoopScrollRect::KeepInPlace(float length)
{
    // The target of a running spring shifts too, or the list would come to rest a row off.
    const Vector2 shift = GetVector(length);
    ShiftContent(shift);
    inertanceTargetPos += shift;
}

// ---- one row

bool LoopScrollRect::InstantiateCell(int index, bool atStart)
{
    const int entry = WrapIndex(index, totalCount);
    return calls.Make(instantiateItem, entry, atStart) && calls.Make(scrollCellIndex, entry);
}

float LoopScrollRect::NewItemAtStart()
{
    if (!instantiateItem || totalCount == 0 || (totalCount > 0 && itemTypeStart <= 0 && !loop)) return 0;
    float size = 0;
    // With 3 to a row and a start of 8 this makes entries 7 and 6; from 6 it makes 5, 4 and 3.
    do {  // a list that is filled from its end may begin with an incomplete row
        if (!InstantiateCell(--itemTypeStart, true)) return Refilled;
        size = std::max(size, SizeOfCell(true));
    } while (itemTypeStart % arrangement().cellsPerRow != 0);
    // A row put in front pushes the others on, so the list scrolls on by its length. A list that
    // grows from its end needs this for rows at the end instead.
    if (!reverseDirection) KeepInPlace(size);
    return size;
}

float LoopScrollRect::NewItemAtEnd()
{
    if (!instantiateItem || totalCount == 0 || (totalCount > 0 && itemTypeEnd >= totalCount && !loop)) return 0;
    const int perRow = arrangement().cellsPerRow, inLastRow = content->childCount() % perRow;
    float size = 0;
    // 7 cells with 3 to a row leave 1 in the last row, so 2 are made; 6 leave none, and a whole
    // row follows.
    for (int missing = perRow - inLastRow; missing > 0; --missing) {
        if (!InstantiateCell(itemTypeEnd, false)) return Refilled;
        ++itemTypeEnd;
        size = std::max(size, SizeOfCell(false));
        if (totalCount >= 0 && itemTypeEnd >= totalCount && !loop) break;
    }
    // Cells that only complete a row don't lengthen the content, hence no shift for them.
    if (reverseDirection && inLastRow == 0) KeepInPlace(-size);
    return size;
}

// While a list moves near one of its ends it drops nothing at the other: it would need those rows again on springing back.

float LoopScrollRect::DeleteItemAtStart()
{
    const bool isMoving = isDragging() || velocity != Vector2::Zero;
    if (!returnItem || (isMoving && totalCount >= 0 && itemTypeEnd >= totalCount - 1 && !loop)) return 0;
    float size = 0;
    for (int i = 0; i < arrangement().cellsPerRow && content->childCount() > 0; ++i) {
        size = std::max(size, SizeOfCell(true));
        if (!calls.Make(returnItem, WrapIndex(itemTypeStart++, totalCount))) return Refilled;
    }
    if (!reverseDirection) KeepInPlace(-size);
    return size;
}

float LoopScrollRect::DeleteItemAtEnd()
{
    const int perRow = arrangement().cellsPerRow;
    const bool isMoving = isDragging() || velocity != Vector2::Zero;
    if (!returnItem || (isMoving && totalCount >= 0 && itemTypeStart < perRow && !loop)) return 0;
    float size = 0;
    // The last row may be incomplete: with 3 to a row and an end of 8, entries 7 and 6 go, and the
    // next call takes 5, 4 and 3.
    while (content->childCount() > 0) {
        size = std::max(size, SizeOfCell(false));
        if (!calls.Make(returnItem, WrapIndex(--itemTypeEnd, totalCount))) return Refilled;
        if (itemTypeEnd % perRow == 0) break;
    }
    if (reverseDirection) KeepInPlace(size);
    return size;
}

// These return the size after the move: a cell may change it with its entry.

float LoopScrollRect::MoveItemFromStartToEnd()
{
    // These two steps wrap their indices. The move below doesn't, and finds no entry to show past
    // `totalCount`.
    if (holdsAll()) return DeleteItemAtStart() == Refilled ? Refilled : NewItemAtEnd();
    const int perRow = arrangement().cellsPerRow;
    // A whole row of entries must still follow. The difference is taken in 64 bits, so a very
    // negative count can't overflow it.
    if (!moveItem || content->childCount() == 0 || int64_t{totalCount} - itemTypeEnd < perRow) return 0;
    float oldSize = 0, newSize = 0;
    for (int i = 0; i < perRow; ++i) {
        oldSize = std::max(oldSize, SizeOfCell(true));
        content->Child(0)->SetAsLastSibling();
        // With entries 4 to 9 held and 2 to a row, the cells of 4 and 5 come to show 10 and 11.
        if (!calls.Make(moveItem, itemTypeStart++, itemTypeEnd++)) return Refilled;
        newSize = std::max(newSize, SizeOfCell(false));
    }
    // Normally the row that left the start has to be made up for; in a list that grows from its
    // end it is the one that arrived, which may differ in size.
    KeepInPlace(reverseDirection ? -newSize : -oldSize);
    return newSize;
}

float LoopScrollRect::MoveItemFromEndToStart()
{
    if (holdsAll()) return DeleteItemAtEnd() == Refilled ? Refilled : NewItemAtStart();
    const int perRow = arrangement().cellsPerRow;
    if (!moveItem || content->childCount() == 0 || itemTypeStart < perRow) return 0;
    float oldSize = 0, newSize = 0;
    for (int i = 0; i < perRow; ++i) {
        oldSize = std::max(oldSize, SizeOfCell(false));
        content->Child(content->childCount() - 1)->SetAsFirstSibling();
        // Both numbers go down before the call: with 4 to 9 held, the cell of 9 comes to show 3.
        if (!calls.Make(moveItem, --itemTypeEnd, --itemTypeStart)) return Refilled;
        newSize = std::max(newSize, SizeOfCell(true));
    }
    KeepInPlace(reverseDirection ? oldSize : newSize);
    return newSize;
}

float LoopScrollRect::Step(RowStep step)
{
    CheckedListNumber(itemTypeStart, "index");
    CheckedListNumber(itemTypeEnd, "index");
    const float size = (this->*step)();
    // A row of 80 with a `thresholdMag` of 1.5 raises a threshold of 100 to 120; nothing here
    // lowers it again.
    threshold = std::max(threshold, size * thresholdMag);
    return size;
}

// ---- following the view

/// Adds rows at one end, at least one, until they cover `missing`. `spare` is how far the cells reach beyond the view at the
/// other end; while that is plenty, rows come from there.
bool LoopScrollRect::Grow(RowStep make, RowStep move, float missing, float spare)
{
    float size = 0, added = 0;
    for (int round = 0; round < MaxRounds; ++round) {
        // With a threshold of 120 and rows of 80, a `spare` of 400 gives two rows, at 400 and at
        // 320; at 240 it is no longer plenty and new rows are made.
        size = spare > (holdsAll() ? 1 : 2) * threshold ? Step(move) : 0;
        // A move that did nothing gives 0, and a new row is tried. `Refilled` is negative, so it
        // skips that and ends the loop.
        size != 0 ? spare -= size : size = Step(make);
        if (size <= 0) break;
        added += size;
        if (added >= missing) break;
    }
    return added > 0 || size == Refilled;
}

/// Keeps a row also where the view lies far beyond the list's end: without one, its place would be lost.
bool LoopScrollRect::Shrink(RowStep drop, float spare)
{
    float size = 0, removed = 0;
    const auto hasMore = [&] { return content->childCount() > arrangement().cellsPerRow; };
    // With a threshold of 120 and a `delItemMag` of 3, a `spare` of 520 loses two rows of 80 and
    // stays at 360.
    for (int round = 0; round < MaxRounds && hasMore() && spare > threshold * static_cast<float>(delItemMag) + removed; ++round) {
        size = Step(drop);
        if (size <= 0) break;
        removed += size;
    }
    return removed > 0 || size == Refilled;
}

bool LoopScrollRect::UpdateItems(Span view, Span cells)
{
    using List = LoopScrollRect;
    const float before = view.start - cells.start, after = cells.end - view.end;
    // Vertical lists and those that hold all entries add a row only when less than 1 is left, the
    // others as soon as less than `threshold` is.
    const float margin = along == 1 || holdsAll() ? 1 : threshold;
    const auto isShort = [=](float spare) { return spare < margin; };

    // A change at this end makes both measures stale, so the other end isn't looked at in the same
    // call.
    if (isShort(after) ? Grow(&List::NewItemAtEnd, &List::MoveItemFromStartToEnd, -after, before)
                       : Shrink(&List::DeleteItemAtEnd, after))
        return true;
    return isShort(before) ? Grow(&List::NewItemAtStart, &List::MoveItemFromEndToStart, -before, after)
                           : Shrink(&List::DeleteItemAtStart, before);
}

/// Adds only: the other rows go when it is scrolled.
void LoopScrollRect::CoverGrownView()
{
    const float length = viewRect().rect().size()[along];
    if (std::exchange(filledLength, length) >= length || !init) return;
    if (loop) return FollowView();
    const Span view = Span::Of(ScrollMath::Of(viewRect(), nullptr).view, along);
    const Span cells = Span::Of(content->BoundsIn(viewRect()), along);
    // A view from 0 to 600 over cells from 20 to 450 lacks 20 and 150; rows for 170 are then added
    // at the end, or at the start once the entries run out.
    const float before = std::max(cells.start - view.start, 0.0f), after = std::max(view.end - cells.end, 0.0f);
    if (after > 0)
        Fill(&LoopScrollRect::NewItemAtEnd, &LoopScrollRect::NewItemAtStart, before + after);
    else
        Fill(&LoopScrollRect::NewItemAtStart, &LoopScrollRect::NewItemAtEnd, before);
    if (before + after > 0) CanvasUpdates::RebuildNow(*content);
}

// ---- refilling

/// Adds rows until they take up what is missing, at the other end once there are no more.
bool LoopScrollRect::Fill(RowStep onward, RowStep back, float missing)
{
    float size = 0;
    for (int round = 0; round < MaxRounds && missing > 0; ++round) {
        const int end = itemTypeEnd, inLastRow = content->childCount() % arrangement().cellsPerRow;
        size = Step(onward);
        if (size == 0) size = Step(back);
        if (size <= 0) break;
        // Going from 7 to 9 cells with 3 to a row takes up no further length.
        if (itemTypeEnd == end || inLastRow == 0) missing -= size;  // else it completed a row
    }
    return size != Refilled;
}

bool LoopScrollRect::ReturnAllCells(int firstIndex)
{
    const int start = CheckedListNumber(itemTypeStart, "index"), end = CheckedListNumber(itemTypeEnd, "index");
    StopMovement();
    ++calls.filling;
    // Emptied before the scripts are called, so that a refill from inside `returnItem` doesn't
    // return the same cells again.
    itemTypeStart = itemTypeEnd = firstIndex;
    const int oldCount = std::exchange(filledCount, totalCount);
    for (int index = start; index < end && returnItem; ++index) {
        // The cells belong to the old count: if that was 10, index 12 of a repeating list goes
        // back as entry 2.
        if (!calls.Make(returnItem, loop ? WrapIndex(index, oldCount) : index)) return false;
    }
    Utility::UIUtil::DestroyChildren(content.Get());
    return true;
}

void LoopScrollRect::SetScrolled(float length)
{
    Vector2 shift;
    shift[along] = GetVector(length)[along] - content->anchoredPosition()[along];
    ShiftContent(shift);
    inertanceTargetPos = content->anchoredPosition();
}

void LoopScrollRect::RefillCells(int offset)
{
    if (!Application::playing) return;
    const int fromEnd = CheckedListNumber(totalCount, "count") - CheckedListNumber(offset, "offset");
    // An offset of 7 with 3 to a row begins at 6. In a list that grows from its end, 20 entries
    // and an offset of 2 make entry 17 first.
    const int rowStart = offset - WrapIndex(offset, arrangement().cellsPerRow);  // else the first entries would never fill a row
    if (!ReturnAllCells(reverseDirection ? fromEnd : rowStart)) return;

    RowStep onward = &LoopScrollRect::NewItemAtEnd, back = &LoopScrollRect::NewItemAtStart;
    if (reverseDirection) std::swap(onward, back);
    filledLength = viewRect().rect().size()[along];
    if (ignoreSizeFilled) {
        for (int row = 0; row < totalCount; ++row) {
            if (Step(onward) == Refilled) return;
        }
    } else if (!Fill(onward, back, filledLength)) {
        return;
    }
    CanvasUpdates::RebuildNow(*content);  // else it would be as long as with the old cells
    SetScrolled(0);
    init = true;
}

void LoopScrollRect::RefillCellsFromEnd(int offset)
{
    if (!Application::playing) return;
    if (!ReturnAllCells(CheckedListNumber(totalCount, "count") - CheckedListNumber(offset, "offset"))) return;

    filledLength = viewRect().rect().size()[along];
    // Both directions are the start, so this fill makes nothing after the offset.
    if (!Fill(&LoopScrollRect::NewItemAtStart, &LoopScrollRect::NewItemAtStart, filledLength)) return;
    CanvasUpdates::RebuildNow(*content);
    // Content of 700 in a view of 500 is scrolled by 200, shorter content by 0. This needs the
    // rebuilt length, hence the order.
    SetScrolled(std::max(content->rect().size()[along] - filledLength, 0.0f));
    UpdateBounds(true);
    init = true;
}

}
