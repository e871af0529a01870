/*
 * Turns drags into spin. OnDrag adds to an angular speed according to how the finger moves around
 * the pivot, and LateUpdate wears that speed down, turns the target and reports the angle. The end
 * of a rotation is reported from LateUpdate too, after the spin has died down and the finger is
 * up, so it can come well after the end of the drag.
 */
#include "ui/effects/gestures/rotate_pan.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

void RotatePan::OnClear()
{
    actionDrag = actionDragBegin = actionDragEnd = {};
    actionRotate = actionRotateEnd = {};
}

void RotatePan::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    isDrag = true;
    const float sensitivity = DeviceInput::mouseDown(0) ? mouseDragSensitivity : gustureDragSensitivity;
    const auto fastest = static_cast<float>(maxWSpeed);
    const RectTransform* const rect = gameObject().rectTransform();
    const Canvas* const canvas = Canvas::Above(transform());
    Vector2 arm;  // from the pivot to the finger
    if (rect && canvas && canvas->eventCamera()) RectMath::ScreenToLocal(*rect, event.position, canvas->eventCamera(), arm);
    // The cross product of arm and movement, positive when counter-clockwise; moving straight
    // towards or away from the pivot gives 0. An arm of (100, 0) and a movement of (0, 10) give
    // 1000, which adds 60 to the speed at a sensitivity of 3 and a speedFactor of 50.
    const float torque = event.delta.y * arm.x - event.delta.x * arm.y;
    if (speedFactor != 0) curWSpeed = Mathx::Clamp(curWSpeed + torque * sensitivity / speedFactor, -fastest, fastest);
    actionDrag(event.delta * sensitivity * (useGusturePixelSizeAdjustment ? pixelSizeAdjustment : 1));
}

void RotatePan::LateUpdate()
{
    if (std::abs(curWSpeed) > static_cast<float>(endWSpeed)) {
        // At a friction of 2, a frame of 0.02 seconds keeps 96% of the speed and one of half a
        // second or more keeps none.
        curWSpeed *= std::max(1 - friction * Time::deltaTime, 0.0f);  // a slow frame stops it
        rot = Time::deltaTime * curWSpeed * Mathx::DegreesToRadians;  // used as degrees: the speeds are tuned to that
        if (target) target->SetLocalEulerAngles({0, 0, target->localEulerAngles().z + rot});  // its panel may be tilted
        actionRotate(rot);
    } else if (isDrag && !isPress && !finger.isDown()) {
        // Cleared first, so the end is reported once for a drag. The angle passed is that of the
        // last frame that turned.
        isDrag = false;
        actionRotateEnd(rot);
    }
}

void RotatePan::Describe(TypeBuilder<RotatePan>& t)
{
    t.Name("RotatePan").Base<DZBehaviour>();
    t.Saved("mouseDragSensitivity", &RotatePan::mouseDragSensitivity);
    t.Saved("gustureDragSensitivity", &RotatePan::gustureDragSensitivity);
    t.Saved("speedFactor", &RotatePan::speedFactor);
    t.Saved("target", &RotatePan::target);
    t.Saved<Access::None>("friction", &RotatePan::friction);
    t.Saved<Access::None>("useGusturePixelSizeAdjustment", &RotatePan::useGusturePixelSizeAdjustment);
    t.Saved<Access::None>("pixelSizeAdjustment", &RotatePan::pixelSizeAdjustment);
    t.Saved<Access::None>("maxWSpeed", &RotatePan::maxWSpeed);
    t.Saved<Access::None>("endWSpeed", &RotatePan::endWSpeed);
    t.Field<Access::Write>("actionDrag", &RotatePan::actionDrag);
    t.Field<Access::Write>("actionDragBegin", &RotatePan::actionDragBegin);
    t.Field<Access::Write>("actionDragEnd", &RotatePan::actionDragEnd);
    t.Field<Access::Write>("actionRotate", &RotatePan::actionRotate);
    t.Field<Access::Write>("actionRotateEnd", &RotatePan::actionRotateEnd);
}

static const Registered<RotatePan> registered;

}
