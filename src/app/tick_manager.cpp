#include "app/tick_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TickManager::Describe(TypeBuilder<TickManager>& t)
{
    t.Name("Draxen.Manager.TickManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TickManager> registered;

}
