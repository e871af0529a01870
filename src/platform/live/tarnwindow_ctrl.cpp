/*
 * Moves the small video window by the distance the pointer travels in the world between two drag
 * events. Each event is turned into a world point by `DraggedPoint`, and `lastPos` carries that
 * point to the next event.
 */
#include "platform/live/tarnwindow_ctrl.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"

namespace Live::UGUI
{

std::optional<Vector3> TarnwindowCtrl::DraggedPoint(const PointerEvent& event) const
{
    const RectTransform* rect = event.entered ? event.entered->rectTransform() : nullptr;
    Vector3 point;
    // No point comes back at normal size, when the pointer is over no element, or when the
    // position can't be projected.
    if (isNormalSize || !rect || !RectMath::ScreenToWorld(*rect, event.position, event.pressCamera().Get(), point)) return {};
    return point;
}

void TarnwindowCtrl::SetSizeState(bool isNormal)
{
    isNormalSize = isNormal;
    // A point from the former size would make the window jump at the next drag.
    lastPos.reset();
}

void TarnwindowCtrl::OnDrag(PointerEvent& event)
{
    const auto point = DraggedPoint(event);
    if (!point) return;
    Transform& window = TarnPlayerWidow->transform();
    // From 1 to 3 on x, the window moves by 2. Without an earlier point, the event only records
    // where the pointer is.
    if (lastPos) window.SetPosition(window.position() + *point - *lastPos);
    lastPos = point;
}

void TarnwindowCtrl::Describe(TypeBuilder<TarnwindowCtrl>& t)
{
    t.Name("Live.UGUI.TarnwindowCtrl").Base<Component>();
    t.Saved("TarnPlayerWidow", &TarnwindowCtrl::TarnPlayerWidow);
    t.Method("SetSizeState", &TarnwindowCtrl::SetSizeState);
}

static const Registered<TarnwindowCtrl> registered;

}
