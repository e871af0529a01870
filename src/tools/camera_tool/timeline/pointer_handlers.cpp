/*
 * Translates pointer events over the timeline into horizontal distances and passes them to
 * callbacks. PointerX measures from a rectangle's pivot; the two handlers add half their width to
 * count from the left edge instead. They neither clamp the result nor know about time, which is
 * left to the receiver.
 */
#include "tools/camera_tool/timeline/pointer_handlers.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"

namespace Draxen::PCCameraTool
{

float PointerX(const RectTransform& rect, const PointerEvent& event)
{
    const Ref<Camera> camera = event.pressHit ? event.pressCamera() : event.enterCamera();  // the wheel comes without a press
    Vector2 local;
    RectMath::ScreenToLocal(rect, event.position, camera.Get(), local);
    return local.x;
}

static float FromLeftEdge(const RectTransform& rect, const PointerEvent& event)
{
    // Correct for a centred pivot only: with a width of 400, a local x of -150 becomes 50.
    return PointerX(rect, event) + rect.rect().width / 2;
}

void TimeInfoMouseHandler::OnPointerClick(PointerEvent& event)
{
    OnClick(FromLeftEdge(rectTransform(), event));
}

void TimeInfoMouseHandler::OnDrag(PointerEvent& event)
{
    OnMouseDrag(FromLeftEdge(rectTransform(), event));
}

float TimelineScrollHandler::GetCurTimePos(const PointerEvent& event) const
{
    return FromLeftEdge(rectTransform(), event);
}

void TimelineScrollHandler::OnScroll(PointerEvent& event)
{
    OnScrollEvent(event, GetCurTimePos(event));
}

void TimelineScrollHandler::OnDrag(PointerEvent& event)
{
    // Drags with other buttons are dropped here, so they don't pan the view.
    if (event.button == PointerButton::Middle) OnDragEvent(event, GetCurTimePos(event));
}

void TimelineScrollHandler::OnPointerClick(PointerEvent& event)
{
    // The release that ends a drag must not count as a click, or panning would also reach the
    // click callbacks.
    if (event.button != PointerButton::Left || event.dragging) return;
    // The count tells the clicks apart: the second click of a pair calls only OnDoubleClick, and a
    // third calls neither.
    if (event.clickCount == 1) OnClick();
    if (event.clickCount == 2) OnDoubleClick(event);
}

void TimeInfoMouseHandler::Describe(TypeBuilder<TimeInfoMouseHandler>& t)
{
    t.Name("Draxen.PCCameraTool.TimeInfoMouseHandler").Base<UiComponent>();
}

void TimelineScrollHandler::Describe(TypeBuilder<TimelineScrollHandler>& t)
{
    t.Name("Draxen.PCCameraTool.TimelineScrollHandler").Base<UiComponent>();
}

static const Registered<TimeInfoMouseHandler, TimelineScrollHandler> registered;

}
