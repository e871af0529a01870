/*
 * Shows a row of cells that goes round without end and comes to rest with the left edge of the
 * chosen cell at the origin of the content's parent. `activeChildList` keeps the cells in their
 * own order while siblings move from one end of the row to the other; `startIndex` is the net
 * count of those moves and converts between a cell's index and its place in the row. Drags move
 * the content, their end chooses a target, and LateUpdate slides there and reports a new value on
 * arrival. When a cell leaves the content, LateUpdate rests until Init has run again.
 */
#include "ui/lists/ui_loop_scroll_snap.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/line_layout_group.h"
#include "ui/lists/list_helpers.h"

#include <algorithm>

namespace Draxen
{

void UILoopScrollSnap::Init()
{
    // As before they went round, unless the scripts have filled the row anew: then their order turns over more than once.
    const auto hasLeft = [&](const auto& cell) { return !cell || cell->parent() != content.Get(); };
    std::erase_if(activeChildList, hasLeft), std::erase_if(authoredOrder, hasLeft);
    const auto place = [](const Ref<RectTransform>& cell) { return cell->siblingIndex(); };
    // A row that was only turned has at most one drop in its sibling indices: A B C D standing as
    // C D A B gives 2 3 0 1, whose last, 1, is below its first, 2.
    const auto turn = std::ranges::is_sorted_until(activeChildList, {}, place), end = activeChildList.end();
    const bool isTurned =
        turn == end || (std::ranges::is_sorted(turn, end, {}, place) && place(end[-1]) < place(activeChildList[0]));
    if (startIndex != 0 && isTurned) {
        if (turn != end) {  // new cells stay between the same two others, or at their end of the row
            // In C D A B two siblings stand before A. Each goes behind B's old index in turn,
            // which gives D A B C and then A B C D.
            const int first = place(*turn), last = place(turn[-1]);
            for (int left = place(activeChildList[0]) - first; left > 0; --left) content->Child(first)->SetSiblingIndex(last);
        }
        for (size_t i = 0; i < authoredOrder.size(); ++i) {  // the others went past those that were hidden
            if (std::find(activeChildList.begin(), end, authoredOrder[i]) != end) continue;
            // Once the cell is in front, its predecessor's index is exactly the one to take: with
            // the predecessor at 2, the cell moves to 2 and the predecessor slips to 1, directly
            // before it.
            authoredOrder[i]->SetAsFirstSibling();
            if (i > 0) authoredOrder[i]->SetSiblingIndex(authoredOrder[i - 1]->siblingIndex());
        }
    }
    startIndex = targetValue = 0;
    activeChildList = ActiveChildrenOf(*content);
    authoredOrder.assign(content->children().begin(), content->children().end());
    // The offset is read from the cells' positions, so the layout has to be up to date first.
    CanvasUpdates::RebuildNow(*content);
    MoveContent(AlignmentOffset());
    keepSliding |= value != targetValue;  // also when the scripts choose `value` again now
}

void UILoopScrollSnap::SetTargetValue(int target)
{
    if (totalCount() > 0) targetValue = WrapIndex(target, totalCount());
}

void UILoopScrollSnap::SetValueImmediately(int v)
{
    SetTargetValue(v);
    value = targetValue;
    MoveContent(AlignmentOffset());
    onValueChanged(value);
}

// ---- places

RectTransform& UILoopScrollSnap::CellAt(int place) const
{
    // Callers make sure that there are cells and that none is gone. The sum may be negative, as
    // `startIndex` falls below 0 when cells come to the front.
    return *activeChildList[static_cast<size_t>(WrapIndex(startIndex + place, totalCount()))];
}

bool UILoopScrollSnap::IsWhole() const
{
    return std::ranges::all_of(activeChildList, [&](const auto& cell) { return cell && cell->parent() == content.Get(); });
}

int UILoopScrollSnap::TargetPlace() const
{
    // With 5 cells and a `startIndex` of 3 the row is 3 4 0 1 2, so target 1 gives 1 - 3 = -2,
    // which wraps to place 3.
    return WrapIndex(WrapIndex(targetValue, totalCount()) - startIndex, totalCount());
}

float UILoopScrollSnap::LeftEdgeOf(const RectTransform& cell) const
{
    return content->localPosition().x + cell.localPosition().x + cell.rect().x;
}

float UILoopScrollSnap::AlignmentOffset() const
{
    if (totalCount() == 0 || !IsWhole()) return 0;
    return -LeftEdgeOf(CellAt(TargetPlace()));
}

float UILoopScrollSnap::Limited(float step) const
{
    return std::abs(step) > std::abs(offsetThreshold) ? Mathx::Sign(step) * offsetThreshold : step;
}

void UILoopScrollSnap::MoveContent(float by)
{
    content->SetLocalPosition(content->localPosition() + Vector3{by, 0, 0});
}

// ---- drags

void UILoopScrollSnap::OnBeginDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Begin, event)) return;
    lastInputPos = PointerIn(rectTransform(), event);
    keepSliding = false;
}

void UILoopScrollSnap::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    const Vector2 point = PointerIn(rectTransform(), event);
    dragStep = (point.x - lastInputPos.x) * speedScale;
    if (offsetThreshold <= std::abs(curOffset)) dragStep = Limited(dragStep);
    MoveContent(dragStep);
    lastInputPos = point;
}

void UILoopScrollSnap::OnEndDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::End, event)) return;
    if (IsWhole()) ChooseNearest();
    keepSliding = true;
}

/// While the row moves, cells on their way to the origin are preferred to those that have passed it.
void UILoopScrollSnap::ChooseNearest()
{
    constexpr float AtRest = 0.001f;
    std::pair best{true, Mathx::Infinity};
    for (int place = 0; place < totalCount(); ++place) {
        const float edge = LeftEdgeOf(CellAt(place));
        // Pairs compare the flag first: after a step of -5, a cell at -30 has passed and one at 70
        // is coming, so the one at 70 wins though it is farther.
        const std::pair rank{std::abs(dragStep) >= AtRest && dragStep * edge > 0, std::abs(edge)};
        if (rank >= best) continue;
        best = rank;
        targetValue = WrapIndex(startIndex + place, totalCount());
    }
}

// ---- every frame

void UILoopScrollSnap::LateUpdate()
{
    if (!content || !IsWhole()) return;
    // Neighbours need three cells: of two, the target is always first or last, so they would
    // change places in every frame.
    if (keepSliding)
        Slide();
    else if (value != targetValue)
        keepSliding = true;
    else if (dragStep <= 0 && totalCount() >= 3)
        KeepNeighbours();
}

/// When the selected cell is at one end of the row, or the row ends within the view, a cell from the other end comes over.
void UILoopScrollSnap::KeepNeighbours()
{
    const int last = totalCount() - 1, place = TargetPlace();
    const bool isFirst = place == 0;
    // The target must have more than one cell before it: giving away its only left neighbour would
    // make it first and bring a cell straight back.
    const bool hasGap = place > 1 && LeftEdgeOf(CellAt(last)) + CellAt(last).rect().width < rectTransform().rect().xMax();
    if (!isFirst && place != last && !hasGap) return;
    RectTransform& cell = CellAt(isFirst ? last : 0);
    cell.SetSiblingIndex(isFirst ? 0 : content->childCount() - 1);
    const Ref<LineLayoutGroup> row = content->gameObject().GetComponent<LineLayoutGroup>();
    // A cell that comes to the front takes room before the others, and the shift counters it: 100
    // wide with a spacing of 10 makes -110.
    const float width = cell.rect().width + (row ? row->spacing() : 0), shift = isFirst ? -width : width;
    if (content->localPosition().x + shift != 0) MoveContent(shift);
    startIndex += isFirst ? -1 : 1;
}

void UILoopScrollSnap::Slide()
{
    const float way = AlignmentOffset();  // anew, as the target may have changed
    // With a limit of 50, a way of 120 takes steps of 50, 50 and 20, and the next frame ends the
    // slide. `offsetThreshold` has to be above 0, or the row would never arrive.
    if (std::abs(way) >= 1) return MoveContent(Limited(way));
    keepSliding = false;
    dragStep = 0;
    if (std::exchange(value, targetValue) != targetValue) onValueChanged(value);
}

void UILoopScrollSnap::Describe(TypeBuilder<UILoopScrollSnap>& t)
{
    t.Name("Host.UI.UILoopScrollSnap").Base<UiComponent>();
    t.Saved("content", &UILoopScrollSnap::content);
    t.Saved("speedScale", &UILoopScrollSnap::speedScale);
    t.Saved("offsetThreshold", &UILoopScrollSnap::offsetThreshold);
    t.Saved("curOffset", &UILoopScrollSnap::curOffset);
    t.Field("value", &UILoopScrollSnap::value);
    t.Field("targetValue", &UILoopScrollSnap::targetValue);
    t.Field("onValueChanged", &UILoopScrollSnap::onValueChanged);
    t.Property("totalCount", &UILoopScrollSnap::totalCount, nullptr);
    t.Method("Init", &UILoopScrollSnap::Init);
    t.Method("SetTargetValue", &UILoopScrollSnap::SetTargetValue);
    t.Method("SetValueImmediately", &UILoopScrollSnap::SetValueImmediately);
    t.Method("OnClear", &UILoopScrollSnap::OnClear);
}

static const Registered<UILoopScrollSnap> registered;

}
