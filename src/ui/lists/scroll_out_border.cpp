#include "ui/lists/scroll_out_border.h"

#include "host/object/describe.h"
#include "host/ui/controls/scroll_view.h"

namespace Draxen
{

void ScrollOutBorder::OnEndDrag(PointerEvent& event)
{
    if (rect && rect->horizontal) CheckBorders(rect->normalizedPosition(0), rect->viewRect().rect().width);
    if (rect && rect->vertical) CheckBorders(rect->normalizedPosition(1), rect->content->rect().height);
}

void ScrollOutBorder::CheckBorders(float normalizedPosition, float length) const
{
    if (length * (normalizedPosition - 1) > offsetThreshold) onOutBorderMax();
    if (length * -normalizedPosition > offsetThreshold) onOutBorderMin();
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
