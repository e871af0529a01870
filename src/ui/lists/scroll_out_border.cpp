/*
 * Measures, when a drag ends, how far each edge of the content has come inside the scroll view,
 * and calls back for an end whose gap exceeds the threshold.
 */
#include "ui/lists/scroll_out_border.h"

#include "host/object/describe.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/events/pointer_event.h"

namespace Draxen
{

void ScrollOutBorder::OnEndDrag(PointerEvent& event)
{
    if (event.isLost || !rect || !rect->content) return;
    const ScrollMath boxes = ScrollMath::Of(rect->viewRect(), rect->content.Get());
    for (const int axis : {0, 1}) {
        if (!rect || !(axis == 0 ? rect->horizontal : rect->vertical)) continue;  // a callback may close the panel
        // With a threshold of 200, a view ending at 500 and content ending at 280 leave a gap of
        // 220, which is told; a gap of exactly 200 is not.
        if (boxes.view.max()[axis] - boxes.content.max()[axis] > offsetThreshold) onOutBorderMax();
        if (boxes.content.min()[axis] - boxes.view.min()[axis] > offsetThreshold) onOutBorderMin();
    }
}

void ScrollOutBorder::Describe(TypeBuilder<ScrollOutBorder>& t)
{
    t.Name("Host.UI.ScrollOutBorder").Base<Component>();
    t.Saved("rect", &ScrollOutBorder::rect);
    t.Saved("offsetThreshold", &ScrollOutBorder::offsetThreshold);
    t.Field("onOutBorderMin", &ScrollOutBorder::onOutBorderMin);
    t.Field("onOutBorderMax", &ScrollOutBorder::onOutBorderMax);
}

static const Registered<ScrollOutBorder> registered;

}
