/*
 * Registers the manager's type with its name and base class through a static object.
 */
#include "ui/hud/damage_number_manager.h"

#include "host/object/describe.h"

namespace Draxen
{

void DamageNumberManager::Describe(TypeBuilder<DamageNumberManager>& t)
{
    t.Name("DamageNumberManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DamageNumberManager> registered;

}
