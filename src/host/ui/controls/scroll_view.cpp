/*
 * Describes ScrollView as a ScrollBase, with no further members, and registers it.
 */
#include "host/ui/controls/scroll_view.h"

#include "host/object/describe.h"

namespace host
{

void ScrollView::Describe(TypeBuilder<ScrollView>& t)
{
    t.Name("Host.UI.ScrollView").Base<ScrollBase>();
}

static const Registered<ScrollView> registered;

}
