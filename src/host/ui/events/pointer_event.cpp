/*
 * Publishes a pointer's hit and its event record under string names, so that their members can be
 * looked up by name. The hit is a plain value, while the record builds on `Shared` and also lists
 * a constructor.
 */
#include "host/ui/events/pointer_event.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/events/raycaster.h"

namespace host
{

// The raycaster, the camera and the sorting layer of a hit are not listed, so these names don't
// reach them.
void PointerHit::Describe(TypeBuilder<PointerHit>& t)
{
    t.Name("Host.Events.PointerHit");
    t.Field("gameObject", &PointerHit::gameObject);
    t.Field("worldPosition", &PointerHit::worldPosition);
    t.Field("screenPosition", &PointerHit::screenPosition);
    t.Field("distance", &PointerHit::distance);
    t.Field("depth", &PointerHit::depth);
    t.Field("sortingOrder", &PointerHit::sortingOrder);
}

void PointerEvent::Describe(TypeBuilder<PointerEvent>& t)
{
    t.Name("Host.Events.PointerEvent").Base<Shared>();
    t.Constructor<>();
    t.Field("pointerId", &PointerEvent::pointerId);
    t.Field("button", &PointerEvent::button);
    t.Field("position", &PointerEvent::position);
    t.Field("pressPosition", &PointerEvent::pressPosition);
    t.Field("delta", &PointerEvent::delta);
    t.Field("scrollDelta", &PointerEvent::scrollDelta);
    t.Field("clickCount", &PointerEvent::clickCount);
    t.Field("clickTime", &PointerEvent::clickTime);
    t.Field("dragging", &PointerEvent::dragging);
    t.Field("eligibleForClick", &PointerEvent::eligibleForClick);
    t.Field("useDragThreshold", &PointerEvent::useDragThreshold);
    t.Field("currentHit", &PointerEvent::currentHit);
    t.Field("pressHit", &PointerEvent::pressHit);
    // From here the published names part from the members: `pointerPress` is `pressed`,
    // `rawPointerPress` is `rawPressed`. A renamed member must leave its string alone.
    t.Field("pointerEnter", &PointerEvent::entered);
    t.Field("pointerPress", &PointerEvent::pressed);
    t.Field("rawPointerPress", &PointerEvent::rawPressed);
    t.Field("pointerDrag", &PointerEvent::dragged);
    // Read through `currentHit` at each call, so it follows a handler that changes the hit.
    t.Property("currentObject", [](const PointerEvent& event) { return event.currentHit.gameObject; }, nullptr);
    t.Property("enterEventCamera", &PointerEvent::enterCamera, nullptr);
    t.Property("pressEventCamera", &PointerEvent::pressCamera, nullptr);
}

static const Registered<PointerEvent> registered;

}
