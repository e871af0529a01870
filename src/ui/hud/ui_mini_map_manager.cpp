/*
 * Makes UIMiniMapManager known to the object system by name, with BaseManager as its base.
 */
#include "ui/hud/ui_mini_map_manager.h"

#include "host/object/describe.h"

namespace Draxen::UIMiniMap
{

void UIMiniMapManager::Describe(TypeBuilder<UIMiniMapManager>& t)
{
    t.Name("Draxen.UIMiniMap.UIMiniMapManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIMiniMapManager> registered;

}
