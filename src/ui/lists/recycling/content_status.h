#pragma once

#include "core/names.h"
#include "host/object/callback.h"

namespace Draxen
{

/// Where one end of a list is: flush with the view (Enter), beyond it (Exit), pulled into it (Drag), or back from that (DragEnd).
enum class ContentStatus : int {
    EnterLast,
    DragLast,
    DragLastEnd,
    ExitLast,
    EnterFirst,
    ExitFirst,
    DragFirst,
    DragFirstEnd,
    NotFull
};

void Describe(TypeBuilder<ContentStatus>& t);

/// What a list tells the scripts of its two ends, so that they can load more entries.
struct ListEndCallbacks {
    Callback<void()> onEnterLast, onExitLast, onDragLastEnd, onEnterFirst, onExitFirst, onDragFirstEnd;
    Callback<void(float)> onDragLast, onDragFirst;  // with how far it is pulled

protected:
    void DropEndCallbacks() { *this = {}; }

    template <class List>
    static void DescribeEndCallbacks(TypeBuilder<List>& t)
    {
        t.Field("onEnterLast", &List::onEnterLast);
        t.Field("onExitLast", &List::onExitLast);
        t.Field("onDragLast", &List::onDragLast);
        t.Field("onDragLastEnd", &List::onDragLastEnd);
        t.Field("onEnterFirst", &List::onEnterFirst);
        t.Field("onExitFirst", &List::onExitFirst);
        t.Field("onDragFirst", &List::onDragFirst);
        t.Field("onDragFirstEnd", &List::onDragFirstEnd);
    }
};

}
