/*
 * Holds what the drag widgets share: conversion between screen and local points, the test for
 * sideways moves, the choice of one finger and the passing of drags to lists. A widget asks
 * Follows first, then calls PassToLists if it leaves the step to them.
 */
#include "ui/widgets/drag/drag_helpers.h"

#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_system.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

// The result is comparable with the piece's localPosition, as both are measured in its parent.
Vector2 PointBeside(const Transform& piece, Vector2 screen)
{
    const RectTransform* const panel = piece.parent() ? piece.parent()->gameObject().rectTransform() : nullptr;
    const Canvas* const canvas = Canvas::Above(piece);
    Vector2 point;
    if (panel && canvas) RectMath::ScreenToLocal(*panel, screen, canvas->eventCamera(), point);
    return point;
}

Vector2 PointOnScreen(const Transform& piece, Vector2 inside)
{
    const Canvas* const canvas = Canvas::Above(piece);
    return canvas ? RectMath::WorldToScreen(piece.TransformPoint(inside.WithZ()), canvas->eventCamera()) : Vector2();
}

// The absolute value treats up and down alike, and the second test catches moves to the left: with
// 30 degrees, (-10, 5) lies at about 153, and 180 - 153 = 27 counts. A zero delta has angle 0 and
// counts too.
bool IsHorizontalDrag(Vector2 delta, double degrees)
{
    const float angle = std::abs(std::atan2(delta.y, delta.x)) * Mathx::RadiansToDegrees;
    return angle < degrees || 180 - angle < degrees;
}

static void Pass(DragStep step, PointerEvent& event, ScrollBase* list)
{
    if (!list) return;
    switch (step) {
        case DragStep::Begin: return list->OnBeginDrag(event);
        case DragStep::Move: return list->OnDrag(event);
        case DragStep::End: return list->OnEndDrag(event);
    }
}

bool FirstFinger::Follows(DragStep step, PointerEvent& event)
{
    // OnBeginDrag has to call Follows with Begin to claim the finger. If it refuses, finger stays
    // empty, matches no id, and this move is refused too.
    if (step == DragStep::Move && !finger) item->OnBeginDrag(event);
    if (step == DragStep::Begin && !finger) finger = event.pointerId;
    const bool isFirst = finger == event.pointerId;
    if (step == DragStep::End && isFirst) finger.reset();
    return isFirst;
}

void SurroundingLists::PassToLists(DragStep step, PointerEvent& event)
{
    const bool hasRowLeft = step == DragStep::End && event.dragged && !event.dragged->activeInHierarchy();
    if (hasRowLeft && loopScrollRect && loopScrollRect->IsActive() && loopScrollRect->isDragging())
        EventSystem::HandOnDrag(event, *loopScrollRect);  // a recycling list goes on following the finger
    else
        Pass(step, event, loopScrollRect.Get());
    Pass(step, event, scrollRect.Get());
}

}
