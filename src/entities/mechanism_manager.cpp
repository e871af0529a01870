/*
 * Describes a manager by name and base alone, with no methods for scripts.
 */
#include "entities/mechanism_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void MechanismManager::Describe(TypeBuilder<MechanismManager>& t)
{
    t.Name("Draxen.Manager.MechanismManager").Base<DZ::Core::BaseManager>();
}

static const Registered<MechanismManager> registered;

}
