/*
 * Declares the spin's tuning values and the state that its pointer handlers share with LateUpdate.
 * The handlers record presses and add speed, and the frame step uses both.
 */
#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// A turntable: drags around its pivot spin a target, and friction slows it down.
class RotatePan : public DZ::Core::DZBehaviour,
                  public IPointerDown,
                  public IPointerUp,
                  public IBeginDrag,
                  public IDrag,
                  public IEndDrag,
                  public IClear
{
public:
    float mouseDragSensitivity = 3, gustureDragSensitivity = 3;
    // Divides the torque, so a larger value makes the target harder to spin; at 0 drags add no
    // speed.
    float speedFactor = 50;
    float friction = 2;  // by the second
    Ref<Transform> target;
    Callback<void(Vector2)> actionDrag, actionDragBegin, actionDragEnd;
    Callback<void(float)> actionRotate, actionRotateEnd;  // get the degrees of the last frame
    bool useGusturePixelSizeAdjustment = true;
    float pixelSizeAdjustment = 1;
    // Limits for either direction. After the scaling in LateUpdate, 10000 turns about 174.5
    // degrees a second; at endWSpeed or below the target stands still.
    int maxWSpeed = 10000, endWSpeed = 10;

    void OnPointerDown(PointerEvent&) override { isPress = true; }
    void OnPointerUp(PointerEvent&) override { isPress = false; }
    void OnBeginDrag(PointerEvent& event) override { finger.Tell(DragStep::Begin, event, actionDragBegin, event.position); }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { finger.Tell(DragStep::End, event, actionDragEnd, event.position); }
    void OnClear() override;

    static void Describe(TypeBuilder<RotatePan>& t);

protected:
    void LateUpdate() override;

private:
    float curWSpeed = 0, rot = 0;
    // Both hold back actionRotateEnd: a drag must have happened, and the press must be over.
    bool isDrag = false, isPress = false;
    FirstFinger finger{this};
};

}
