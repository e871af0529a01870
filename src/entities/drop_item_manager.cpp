/*
 * Registers DropItemManager by its full name with the type system, based on the common
 * BaseManager.
 */
#include "entities/drop_item_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void DropItemManager::Describe(TypeBuilder<DropItemManager>& t)
{
    t.Name("Draxen.Manager.DropItemManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DropItemManager> registered;

}
