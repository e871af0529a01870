#pragma once

#include "app/base_manager.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/pointer_event.h"
#include "ui/hud/controls/fingers.h"

namespace Draxen::GUIs
{

/// The touch pad behind all other controls. It hands the scripts drags, taps, pinches and the wheel, by which they turn the
/// camera.
class TouchPan : public DZ::Core::DZBehaviour,
                 public IPointerDown,
                 public IPointerUp,
                 public IPointerClick,
                 public IBeginDrag,
                 public IDrag,
                 public IEndDrag,
                 public IScroll,
                 public IIgnoreRaycastFilter
{
public:
    float gustureDragSensitivity = 1, gustureZoomSensitivity = -1;
    float mouseDragSensitivity = 3, mouseZoomSensitivity = -2;
    bool useGusturePixelSizeAdjustment = true;
    float pixelSizeAdjustment = 1;
    bool isInGestureZoom = false;  // two fingers pinch, and drags aren't reported
    bool useInputAxis = false;     // these two are only kept for the scripts
    float inputAxisSpeed = 10;

    Callback<void(int pointerId)> actionPress;  // of the first finger, as is the release
    Callback<void()> actionRelease, actionClick;
    Callback<void(Vector2)> actionDrag;                      // by so much
    Callback<void(Vector2)> actionDragBegin, actionDragEnd;  // there on the screen
    Callback<void(float)> actionZoom;

    Vector2 pos() const { return touch ? touch->position : lastFrameTouchPos; }
    Vector2 localPos() const;
    void CopyGuideActions(const TouchPan& other, const Callback<void(Vector2)>& extraAction);  // which hears of drags too

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override { actionZoom(event.scrollDelta.y * mouseZoomSensitivity); }

    static void Describe(TypeBuilder<TouchPan>& t);

protected:
    void Start() override { pixelSizeAdjustment = 1; }
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static constexpr int FREE = -1;

    float pixelFactor() const { return useGusturePixelSizeAdjustment ? pixelSizeAdjustment : 1; }
    void Pinch();

    Held<PointerEvent> touch;  // the first press that is still down
    Vector2 lastFrameTouchPos;
    Held<PointerEvent> drag;  // whose beginning the scripts have heard of
    int fingetId1 = FREE, fingetId2 = FREE;
};

/// Tells the scripts of keys that go down, and of Shift for as long as it is held.
class HotkeyInput : public DZ::Core::DZBehaviour
{
public:
    static void Describe(TypeBuilder<HotkeyInput>& t);

protected:
    void OnGui() override;
};

}
