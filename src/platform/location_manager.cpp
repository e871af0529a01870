/*
 * Registers the manager under its script name and base, and adds no methods of its own.
 */
#include "platform/location_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void LocationManager::Describe(TypeBuilder<LocationManager>& t)
{
    t.Name("Draxen.Manager.LocationManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LocationManager> registered;

}
