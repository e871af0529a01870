/*
 * Turns pointer events into press, click, drag and zoom callbacks. Two finger ids decide between
 * dragging and pinching: once both are taken, drags are no longer reported and Update measures the
 * pinch instead. touch and drag hold the press and the drag that the scripts have heard of; the
 * pointer's own events end them or, for a lost finger, Update does. HotkeyInput stands apart from
 * this and passes keys to the scripts.
 */
#include "ui/hud/controls/touch_pan.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/debug_gui.h"
#include "ui/framework/ui_manager.h"

#include <algorithm>

namespace Draxen::GUIs
{

Vector2 TouchPan::localPos() const
{
    return AppFacade::uiManager->ScreenPointToLocalPoint(*gameObject().GetComponent<RectTransform>(), pos());
}

// The callbacks are taken as they are now, so assigning new ones to other later has no effect
// here. If other has no drag callback, this pad keeps its own and extraAction isn't used.
void TouchPan::CopyGuideActions(const TouchPan& other, const Callback<void(Vector2)>& extraAction)
{
    actionPress = other.actionPress;
    actionRelease = other.actionRelease;
    actionClick = other.actionClick;
    actionDragBegin = other.actionDragBegin;
    actionDragEnd = other.actionDragEnd;
    actionZoom = other.actionZoom;
    if (other.actionDrag) actionDrag = [drag = other.actionDrag, extraAction](Vector2 delta) { drag(delta), extraAction(delta); };
}

void TouchPan::OnPointerDown(PointerEvent& event)
{
    if (fingetId1 == FREE)
        fingetId1 = event.pointerId;
    else if (fingetId2 == FREE)
        fingetId2 = event.pointerId;
    if (fingetId1 != FREE && fingetId2 != FREE) {
        isInGestureZoom = true;
        event.eligibleForClick = false;
        if (touch) touch->eligibleForClick = false;  // though it may stay in its place
    }

    // A second finger counts for the pinch above but isn't reported as a press.
    if (touch) return;
    touch = &event;
    lastFrameTouchPos = event.position;
    actionPress(event.pointerId);
}

void TouchPan::OnPointerUp(PointerEvent& event)
{
    if (fingetId1 == event.pointerId) fingetId1 = FREE;
    if (fingetId2 == event.pointerId) fingetId2 = FREE;
    if (fingetId1 == FREE || fingetId2 == FREE) isInGestureZoom = false;

    if (touch != &event) return;
    // Cleared before the callback, which therefore gets lastFrameTouchPos from pos().
    touch = nullptr;
    actionRelease();
}

void TouchPan::OnPointerClick(PointerEvent& event)
{
    if (!event.dragging) actionClick();
}

void TouchPan::OnBeginDrag(PointerEvent& event)
{
    // OnDrag comes through here on each movement it reports, and a drag that is already set keeps
    // its beginning from being reported again.
    if (isInGestureZoom || drag) return;
    drag = &event;
    actionDragBegin(event.position);
}

void TouchPan::OnDrag(PointerEvent& event)
{
    const bool isSecond = touch && touch != &event;  // of the mouse's buttons, which move together
    if (isInGestureZoom || isSecond) return;
    OnBeginDrag(event);  // one finger may have stayed after a pinch
    const float sensitivity = DeviceInput::mouseDown(0) ? mouseDragSensitivity : gustureDragSensitivity;
    actionDrag(event.delta * sensitivity * pixelFactor());
}

void TouchPan::OnEndDrag(PointerEvent& event)
{
    // During a pinch the exchange isn't reached: drag stays set and no end is reported here, but
    // Update can still report it once the finger counts as lost.
    if (!isInGestureZoom && std::exchange(drag, nullptr)) actionDragEnd(event.position);
}

void TouchPan::Update()
{
    if (isInGestureZoom) Pinch();
    if (IsFingerLost(fingetId1)) fingetId1 = FREE;
    if (IsFingerLost(fingetId2)) fingetId2 = FREE;
    // No event will report the end of a lost finger, and the scripts wait for it.
    if (touch && IsFingerLost(touch->pointerId)) touch = nullptr, actionRelease();
    if (drag && IsFingerLost(drag->pointerId)) actionDragEnd(std::exchange(drag, nullptr)->position);
    // Keeps the place that pos() returns after the press has gone.
    if (touch) lastFrameTouchPos = touch->position;
}

void TouchPan::Pinch()
{
    const Touch *const one = DeviceInput::FindTouch(fingetId1), *const other = DeviceInput::FindTouch(fingetId2);
    // A finger that can't be found ends the pinch at once, without waiting for its pointer event.
    isInGestureZoom = one && other;
    if (!isInGestureZoom) return;
    // Subtracting delta gives where each finger was before. Fingers that go from 100 to 110 apart
    // give 10, and with the default sensitivity of -1 and a factor of 1 the scripts get -10.
    const float before = Vector2::Distance(one->position - one->delta, other->position - other->delta);
    actionZoom((Vector2::Distance(one->position, other->position) - before) * gustureZoomSensitivity * pixelFactor());
}

void TouchPan::OnDisable()
{
    // touch and drag are kept, so their release and end can still be reported afterwards.
    fingetId1 = fingetId2 = FREE;
    isInGestureZoom = false;
}

void TouchPan::OnDestroy()
{
    DZBehaviour::OnDestroy();
    actionPress = nullptr;
    actionZoom = nullptr;
    actionRelease = actionClick = nullptr;
    actionDrag = actionDragBegin = actionDragEnd = nullptr;
}

void TouchPan::Describe(TypeBuilder<TouchPan>& t)
{
    t.Name("Draxen.GUIs.TouchPan").Base<DZBehaviour>();
    t.Saved("gustureDragSensitivity", &TouchPan::gustureDragSensitivity);
    t.Saved("gustureZoomSensitivity", &TouchPan::gustureZoomSensitivity);
    t.Saved("mouseDragSensitivity", &TouchPan::mouseDragSensitivity);
    t.Saved("mouseZoomSensitivity", &TouchPan::mouseZoomSensitivity);
    t.Saved("useGusturePixelSizeAdjustment", &TouchPan::useGusturePixelSizeAdjustment);
    t.Saved("useInputAxis", &TouchPan::useInputAxis);
    t.Saved("inputAxisSpeed", &TouchPan::inputAxisSpeed);
    t.Field("pixelSizeAdjustment", &TouchPan::pixelSizeAdjustment);
    t.Field("isInGestureZoom", &TouchPan::isInGestureZoom);
    t.Field("actionPress", &TouchPan::actionPress);
    t.Field("actionRelease", &TouchPan::actionRelease);
    t.Field("actionClick", &TouchPan::actionClick);
    t.Field("actionDrag", &TouchPan::actionDrag);
    t.Field("actionDragBegin", &TouchPan::actionDragBegin);
    t.Field("actionDragEnd", &TouchPan::actionDragEnd);
    t.Field("actionZoom", &TouchPan::actionZoom);
    // These two are given no setter, since they are computed from the touch.
    t.Property("pos", &TouchPan::pos, nullptr);
    t.Property("localPos", &TouchPan::localPos, nullptr);
    t.Method("CopyGuideActions", &TouchPan::CopyGuideActions);
}

void HotkeyInput::OnGui()
{
    KeyCode key = KeyCode::None;
    // Shift is looked at only when no key goes down: pressing A while Shift is held sends A in
    // that call and Shift in later ones. With both Shift keys held, only the left one is sent.
    if (DeviceInput::anyKeyDown()) {
        if (DebugGui::event().isKey()) key = DebugGui::event().keyCode;
    } else if (DeviceInput::key(KeyCode::LeftShift)) {
        key = KeyCode::LeftShift;
    } else if (DeviceInput::key(KeyCode::RightShift)) {
        key = KeyCode::RightShift;
    }
    if (key != KeyCode::None) AppFacade::instance().CallLuaFunc("dz.cmd.keyboardDown", static_cast<int>(key));
}

void HotkeyInput::Describe(TypeBuilder<HotkeyInput>& t)
{
    t.Name("Draxen.GUIs.HotkeyInput").Base<DZBehaviour>();
}

static const Registered<TouchPan, HotkeyInput> registered;

}
