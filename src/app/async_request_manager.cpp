#include "app/async_request_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void AsyncRequestManager::Describe(TypeBuilder<AsyncRequestManager>& t)
{
    t.Name("Draxen.Manager.AsyncRequestManager").Base<DZ::Core::BaseManager>();
}

static const Registered<AsyncRequestManager> registered;

}
