/*
 * Tells the scripts how the content of a sideways list lies against the edges of the view, after
 * the base class has brought the bounds up to date. Content that reaches beyond an edge by more
 * than `errorPrecision` is told as a drag on each pass, while the enter and exit callbacks run
 * only when the status changes.
 */
#include "ui/lists/recycling/ui_loop_horizontal_layout.h"

#include "host/object/describe.h"

namespace Draxen
{

using enum ContentStatus;

void UILoopHorizontalLayout::OnClear()
{
    UILoopLayout::OnClear();
    DropEndCallbacks();
}

void UILoopHorizontalLayout::TellContentStatus()
{
    TellLeft();
    TellRight();
}

static void Become(ContentStatus& status, ContentStatus next, const Callback<void()>& onChange)
{
    // The callback runs before the new status is stored, so a script that reads the field inside
    // it still sees the previous one.
    if (status != next) onChange();
    status = next;
}

void UILoopHorizontalLayout::TellLeft()
{
    const float gap = boxes.view.max().x - GetBounds().max().x;
    if (gap < -errorPrecision) {
        LeftStatus = DragFirst;
        // With a view 500 wide, content that reaches 50 beyond its right edge gives 0.1.
        onDragFirst(-gap / viewRect().rect().width);
    } else if (gap > errorPrecision) {
        Become(LeftStatus, ExitFirst, onExitFirst);
    } else {
        Become(LeftStatus, EnterFirst, onEnterFirst);
    }
}

void UILoopHorizontalLayout::TellRight()
{
    const float gap = boxes.view.min().x - GetBounds().min().x;
    if (gap > errorPrecision) {
        RightStatus = DragLast;
        onDragLast(gap / viewRect().rect().width);
    } else if (gap < -errorPrecision) {
        Become(RightStatus, ExitLast, onExitLast);
    } else if (std::abs(gap) < errorPrecision) {
        Become(RightStatus, EnterLast, onEnterLast);
    }
}

void UILoopHorizontalLayout::Describe(TypeBuilder<UILoopHorizontalLayout>& t)
{
    t.Name("Host.UI.UILoopHorizontalLayout").Base<UILoopLayout>();
    DescribeEndCallbacks(t);
    t.Field("LeftStatus", &UILoopHorizontalLayout::LeftStatus);
    t.Field("RightStatus", &UILoopHorizontalLayout::RightStatus);
}

static const Registered<UILoopHorizontalLayout> registered;

}
