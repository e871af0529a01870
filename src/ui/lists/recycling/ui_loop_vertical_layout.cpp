#include "ui/lists/recycling/ui_loop_vertical_layout.h"

#include "host/object/describe.h"

namespace Draxen
{

using enum ContentStatus;

void UILoopVerticalLayout::OnClear()
{
    UILoopLayout::OnClear();
    DropEndCallbacks();
}

void UILoopVerticalLayout::AutoScrollToEnd(int count)
{
    const bool wasAtEnd = IsAtEnd();
    UpdateCount(count);
    StayAtEnd(wasAtEnd);
}

void UILoopVerticalLayout::RefreshView()
{
    const bool wasAtEnd = !calls.isRunning && IsAtEnd();  // a cell that comes into view doesn't scroll back
    UILoopLayout::RefreshView();
    StayAtEnd(wasAtEnd);
}

bool UILoopVerticalLayout::IsAtEnd() const
{
    return BottomStatus != ExitLast && EndIndex() >= totalCount;  // the view may also end with a cell in between
}

void UILoopVerticalLayout::StayAtEnd(bool wasAtEnd)
{
    if (!autoScroll || !wasAtEnd) return;
    StopMovement();
    // Each step towards the end brings only a few cells. Entries that the callbacks add meanwhile aren't chased.
    for (int end = -1, last = totalCount; end != EndIndex() && end < last;) {
        end = EndIndex();
        ContentPositionReverseCorrection();
        OnUpdate();
    }
}

void UILoopVerticalLayout::TellContentStatus()
{
    TellTop();
    TellBottom();
}

void UILoopVerticalLayout::TellTop()
{
    const float above = GetBounds().max().y - boxes.view.max().y;
    const ContentStatus before = TopStatus;
    if (above > errorPrecision) {
        if (before != ExitFirst) onExitFirst();
        TopStatus = ExitFirst;
        return;
    }
    if (before == ExitFirst) onEnterFirst();
    if (above < -errorPrecision) {
        TopStatus = DragFirst;
        onDragFirst(-above);
    } else {
        if (before == DragFirst) onDragFirstEnd();
        TopStatus = before == DragFirst ? DragFirstEnd : EnterFirst;
    }
}

void UILoopVerticalLayout::TellBottom()
{
    const Bounds list = GetBounds();
    const float gap = list.min().y - boxes.view.min().y;
    const ContentStatus before = BottomStatus;
    if (std::abs(gap) < errorPrecision) {
        if (before == ExitLast) onEnterLast();
        if (before == DragLast) onDragLastEnd();
        BottomStatus = before == DragLast ? DragLastEnd : EnterLast;
    } else if (gap > errorPrecision) {
        // A list shorter than the view always has a gap below it: it counts as pulled only as far as its top has risen.
        const float pull = std::min(gap, list.max().y - boxes.view.max().y);
        if (before == ExitLast) onEnterLast(), BottomStatus = EnterLast;
        if (pull <= errorPrecision) return;
        BottomStatus = DragLast;
        onDragLast(pull);
    } else if (gap < -errorPrecision) {
        if (before != ExitLast) onExitLast();
        BottomStatus = ExitLast;
    }
}

void UILoopVerticalLayout::Describe(TypeBuilder<UILoopVerticalLayout>& t)
{
    t.Name("Host.UI.UILoopVerticalLayout").Base<UILoopLayout>();
    DescribeEndCallbacks(t);
    t.Saved("autoScroll", &UILoopVerticalLayout::autoScroll);
    t.Field("TopStatus", &UILoopVerticalLayout::TopStatus);
    t.Field("BottomStatus", &UILoopVerticalLayout::BottomStatus);
    t.Method("IsFull", &UILoopVerticalLayout::IsFull);
    t.Method("AutoScrollToEnd", &UILoopVerticalLayout::AutoScrollToEnd);
}

static const Registered<UILoopVerticalLayout> registered;

}
