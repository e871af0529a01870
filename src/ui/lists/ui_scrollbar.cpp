/*
 * Lets the base scrollbar finish its own handling of the release first, and only then calls
 * `actionRelease`.
 */
#include "ui/lists/ui_scrollbar.h"

#include "host/object/describe.h"

namespace Draxen
{

void UIScrollbar::OnPointerUp(PointerEvent& event)
{
    Scrollbar::OnPointerUp(event);
    actionRelease();
}

void UIScrollbar::Describe(TypeBuilder<UIScrollbar>& t)
{
    t.Name("UIScrollbar").Base<Scrollbar>();
    t.Field("actionRelease", &UIScrollbar::actionRelease);
}

static const Registered<UIScrollbar> registered;

}
