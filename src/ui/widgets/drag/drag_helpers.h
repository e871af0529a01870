#pragma once

#include "core/names.h"
#include "host/ui/controls/scroll_base.h"
#include "host/ui/events/pointer_event.h"

namespace Draxen
{

/// Maps pixels of the screen to a canvas of 1920 by 1080 whose origin is the screen's centre.
struct ReferenceScale {
    Vector2 offset;   // the centre, in pixels
    float scale = 1;  // units for each pixel

    static ReferenceScale OfScreen();
    Vector2 ToCanvas(Vector2 screen) const { return (screen - offset) * scale; }
    Vector2 ToScreen(Vector2 point) const { return point / scale + offset; }
};

/// Whether a move lies within so many degrees of the x axis.
bool IsHorizontalDrag(Vector2 delta, double degrees);

enum class DragStep { Begin, Move, End };

/// The lists around an item, which get the drags that it doesn't take. `loopScrollRect` may recycle the dragged row, and then
/// goes on following the finger.
class SurroundingLists
{
public:
    Ref<ScrollBase> loopScrollRect, scrollRect;

    void PassToLists(DragStep step, PointerEvent& event);
};

}
