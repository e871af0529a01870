/*
 * Registers TopLogo as a DZBehaviour, under the name given in its description.
 */
#include "ui/hud/top_logo.h"

#include "host/object/describe.h"

namespace Draxen::TopLogos
{

void TopLogo::Describe(TypeBuilder<TopLogo>& t)
{
    t.Name("Draxen.TopLogos.TopLogo").Base<DZ::Core::DZBehaviour>();
}

static const Registered<TopLogo> registered;

}
