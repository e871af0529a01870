#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

#include <vector>

namespace host
{

class Camera;
class GameObject;
class Raycaster;

enum class PointerButton : int { Left, Right, Middle };

/// What a pointer is over.
struct PointerHit {
    Ref<GameObject> gameObject;
    Ref<Raycaster> raycaster;  // that found it
    Ref<Camera> camera;        // that it is seen through; none where the screen's pixels are the units
    Vector2 screenPosition;
    Vector3 worldPosition;
    float distance = 0;
    int sortingLayer = 0, sortingOrder = 0, depth = 0;

    explicit operator bool() const { return static_cast<bool>(gameObject); }
    static void Describe(TypeBuilder<PointerHit>& t);
};

/// One finger or mouse button. The same record comes with all its events, so one that is kept goes on changing; a next
/// touch may get it again, each mouse button has one for good. Handlers may change `currentHit` and send the record on. Make
/// your own records by `Make`, since receivers may keep them.
class PointerEvent : public Shared
{
public:
    int pointerId = -1;  // the finger, or the mouse: left -1, right -2, middle -3
    PointerButton button = PointerButton::Left;
    Vector2 position, pressPosition, scrollDelta;  // pixels; notches of the wheel, away from the user is up
    Vector2 delta;  // moved in this frame; a lift keeps that of the frame before, by which cards are flicked
    int clickCount = 0;
    double clickTime = 0;  // of the last press, in unscaled time
    bool eligibleForClick = false;
    bool dragging = false;  // also during the click that ends a drag on the object where it began
    bool useDragThreshold = true;
    /// It ends without the player's doing: the finger was lost, or the receiver hidden or disabled. So this is no click or drop.
    bool isLost = false;
    PointerHit currentHit, pressHit;
    Ref<GameObject> entered;     // what it is over
    Ref<GameObject> pressed;     // the handler of the press
    Ref<GameObject> rawPressed;  // what was under it then
    Ref<GameObject> dragged;
    std::vector<Ref<GameObject>> hovered;  // that know it is over them

    Ref<Camera> enterCamera() const { return currentHit.camera; }
    Ref<Camera> pressCamera() const { return pressHit.camera; }

    static void Describe(TypeBuilder<PointerEvent>& t);

private:
    friend class EventSystem;

    Ref<GameObject> lastPressed;
};

}
