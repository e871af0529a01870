/*
 * Registers the manager with its name and base class, without members of its own.
 */
#include "activities/slg_manager.h"

#include "host/object/describe.h"

namespace Draxen::Slg
{

void SlgManager::Describe(TypeBuilder<SlgManager>& t)
{
    t.Name("Draxen.Slg.SlgManager").Base<DZ::Core::BaseManager>();
}

static const Registered<SlgManager> registered;

}
