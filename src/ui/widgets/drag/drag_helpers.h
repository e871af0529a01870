#pragma once

#include "core/names.h"
#include "host/ui/controls/scroll_base.h"
#include "host/ui/events/pointer_event.h"

#include <optional>

namespace Draxen
{

/// A point of the screen as a local position beside a piece, whose panel may lie anywhere and have any size.
Vector2 PointBeside(const Transform& piece, Vector2 screen);
Vector2 PointOnScreen(const Transform& piece, Vector2 inside = {});  // its own point, or another one in its measures

/// Whether a move lies within so many degrees of the x axis.
bool IsHorizontalDrag(Vector2 delta, double degrees);

enum class DragStep { Begin, Move, End };

/// Of several fingers on an item only the first counts, until it lifts. Then the next one that moves begins a drag.
class FirstFinger
{
public:
    explicit FirstFinger(IBeginDrag* item) : item(item) {}

    bool isDown() const { return finger.has_value(); }
    bool Follows(DragStep step, PointerEvent& event);  // to be asked at each step, before anything else
    template <class... Values>
    void Tell(DragStep step, PointerEvent& event, const Callback<void(Values...)>& report, const Values&... values)
    {
        if (Follows(step, event)) report(values...);
    }

private:
    IBeginDrag* item;
    std::optional<int> finger;
};

/// The lists around an item, which get the drags that it doesn't take. `loopScrollRect` may recycle the dragged row, and then
/// goes on following the finger.
class SurroundingLists : public FirstFinger
{
public:
    using FirstFinger::FirstFinger;

    Ref<ScrollBase> loopScrollRect, scrollRect;

    void PassToLists(DragStep step, PointerEvent& event);
};

}
