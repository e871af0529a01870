/*
 * Publishes the states of a list's ends to the scripts by name. The values come from the
 * enumerators themselves, so reordering them needs no change here, while a new one needs its own
 * line.
 */
#include "ui/lists/recycling/content_status.h"

#include "host/object/describe.h"

namespace Draxen
{

void Describe(TypeBuilder<ContentStatus>& t)
{
    t.Name("Host.UI.ContentStatus");
    t.Constant("EnterLast", ContentStatus::EnterLast);
    t.Constant("DragLast", ContentStatus::DragLast);
    t.Constant("DragLastEnd", ContentStatus::DragLastEnd);
    t.Constant("ExitLast", ContentStatus::ExitLast);
    t.Constant("EnterFirst", ContentStatus::EnterFirst);
    t.Constant("ExitFirst", ContentStatus::ExitFirst);
    t.Constant("DragFirst", ContentStatus::DragFirst);
    t.Constant("DragFirstEnd", ContentStatus::DragFirstEnd);
    t.Constant("NotFull", ContentStatus::NotFull);
}

static const Registered<ContentStatus> registered;

}
