/*
 * Adds two things to the base scroll view: a drag distance that is ignored at first, and a timer
 * that reports when input has stopped. The pointer handlers pass their events to the base or to
 * DragTo and restart the timer. LateUpdate compares it with game time and calls `actionSwitchIdle`
 * once, after which StartCheckSwitchIdle has to be called again.
 */
#include "ui/lists/ui_scroll_rect.h"

#include "host/maths/bounds_record.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/events/pointer_event.h"

namespace Draxen
{

void UIScrollRect::LateUpdate()
{
    if (!content) return;
    ScrollBase::LateUpdate();
    // The time must be exceeded, not just reached: started at 12 with a duration of 5, it fires in
    // the first frame after 17.
    if (!enableCheckSwitchIdle || Time::time - checkSwitchIdleStartTime <= checkSwitchIdleDuration) return;
    // Switched off before the call, so the callback can start the next check itself.
    enableCheckSwitchIdle = false;
    actionSwitchIdle();
}

// `actionSwitchIdle` and a running check outlast this; the callback is dropped in OnDestroy.
void UIScrollRect::OnClear()
{
    actionDragEnd = nullptr;
    onValueChanged.Clear();
}

void UIScrollRect::OnDestroy()
{
    actionSwitchIdle = actionDragEnd = nullptr;
}

Bounds UIScrollRect::GetBounds() const
{
    return content ? content->BoundsIn(viewRect()) : Bounds();
}

void UIScrollRect::StartCheckSwitchIdle()
{
    // The wait counts from this call, not from the last input.
    enableCheckSwitchIdle = true;
    RestartIdleTimer();
}

void UIScrollRect::RestartIdleTimer()
{
    checkSwitchIdleStartTime = Time::time;
}

void UIScrollRect::OnPotentialDrag(PointerEvent& event)
{
    ScrollBase::OnPotentialDrag(event);
    if (event.button == PointerButton::Left) RestartIdleTimer();
}

void UIScrollRect::OnBeginDrag(PointerEvent& event)
{
    if (event.button != PointerButton::Left || !IsActiveWithContent()) return;
    ScrollBase::OnBeginDrag(event);
    RestartIdleTimer();
    isDragLongEnough = false;
}

void UIScrollRect::OnDrag(PointerEvent& event)
{
    Vector2 local;
    if (!FindPointer(event, local)) return;
    if (scrollDragIgnorePixel > 0 && !isDragLongEnough) {
        // Squares are compared, which spares the root. With a limit of 10, a move of (6, 7) gives
        // 85 and is ignored, while (6, 8) gives 100 and starts the drag. Ignored moves don't
        // restart the idle timer.
        if ((local - dragStart).SquaredLength() < scrollDragIgnorePixel * scrollDragIgnorePixel) return;
        dragStart = local;  // the content follows from here, without a jump
        isDragLongEnough = true;
    }
    DragTo(local);
    RestartIdleTimer();
}

void UIScrollRect::OnEndDrag(PointerEvent& event)
{
    if (!Follows(event)) return;
    ScrollBase::OnEndDrag(event);
    RestartIdleTimer();
    // This comes for a drag that never got past the ignored distance as well.
    actionDragEnd();
    isDragLongEnough = false;
}

void UIScrollRect::OnScroll(PointerEvent& event)
{
    if (!IsActiveWithContent()) return;
    ScrollBase::OnScroll(event);
    RestartIdleTimer();
}

void UIScrollRect::Describe(TypeBuilder<UIScrollRect>& t)
{
    t.Name("Host.UI.UIScrollRect").Base<ScrollBase>();
    t.Method("GetBounds", [](const UIScrollRect& view) { return Make<BoundsRecord>(view.GetBounds()); });
    t.Saved("scrollDragIgnorePixel", &UIScrollRect::scrollDragIgnorePixel);
    t.Field("actionDragEnd", &UIScrollRect::actionDragEnd);
    t.Field("actionSwitchIdle", &UIScrollRect::actionSwitchIdle);
    t.Method("SetCheckSwitchIdleConfig", &UIScrollRect::SetCheckSwitchIdleConfig);
    t.Method("StartCheckSwitchIdle", &UIScrollRect::StartCheckSwitchIdle);
    t.Method("StopCheckSwitchIdle", &UIScrollRect::StopCheckSwitchIdle);
    t.Method("OnClear", &UIScrollRect::OnClear);
}

static const Registered<UIScrollRect> registered;

}
