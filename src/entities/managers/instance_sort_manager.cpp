#include "entities/managers/instance_sort_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void InstanceSortManager::Describe(TypeBuilder<InstanceSortManager>& t)
{
    t.Name("Draxen.Manager.InstanceSortManager").Base<DZ::Core::BaseManager>();
}

static const Registered<InstanceSortManager> registered;

}
