/*
 * Describes the manager's name and base class, and registers it through a static object.
 */
#include "entities/nav_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void NavManager::Describe(TypeBuilder<NavManager>& t)
{
    t.Name("Draxen.Manager.NavManager").Base<DZ::Core::BaseManager>();
}

static const Registered<NavManager> registered;

}
