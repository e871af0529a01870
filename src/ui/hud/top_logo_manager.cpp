/*
 * Describes TopLogoManager as a BaseManager and registers it through a static object.
 */
#include "ui/hud/top_logo_manager.h"

#include "host/object/describe.h"

namespace Draxen::TopLogos
{

void TopLogoManager::Describe(TypeBuilder<TopLogoManager>& t)
{
    t.Name("Draxen.TopLogos.TopLogoManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TopLogoManager> registered;

}
