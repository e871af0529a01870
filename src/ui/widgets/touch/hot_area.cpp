/*
 * Registers a graphic whose mesh building adds nothing, so there is nothing to draw.
 */
#include "ui/widgets/touch/hot_area.h"

#include "host/object/describe.h"

namespace Draxen
{

void HotArea::Describe(TypeBuilder<HotArea>& t)
{
    t.Name("Draxen.HotArea").Base<Graphic>();
}

static const Registered<HotArea> registered;

}
