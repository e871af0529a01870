#include "activities/dance/dancer_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void DancerManager::Describe(TypeBuilder<DancerManager>& t)
{
    t.Name("Draxen.Manager.DancerManager").Base<DZ::Core::BaseManager>();
}

static const Registered<DancerManager> registered;

}
