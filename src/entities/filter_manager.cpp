/*
 * Registers the manager's type with just its name and base class, through a static object.
 */
#include "entities/filter_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void FilterManager::Describe(TypeBuilder<FilterManager>& t)
{
    t.Name("Draxen.Manager.FilterManager").Base<DZ::Core::BaseManager>();
}

static const Registered<FilterManager> registered;

}
