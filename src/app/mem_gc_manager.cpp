#include "app/mem_gc_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void MemGCManager::Describe(TypeBuilder<MemGCManager>& t)
{
    t.Name("Draxen.Manager.MemGCManager").Base<DZ::Core::BaseManager>();
}

static const Registered<MemGCManager> registered;

}
