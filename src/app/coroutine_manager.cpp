#include "app/coroutine_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void CoroutineManager::Describe(TypeBuilder<CoroutineManager>& t)
{
    t.Name("Draxen.Manager.CoroutineManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<CoroutineManager> registered;

}
