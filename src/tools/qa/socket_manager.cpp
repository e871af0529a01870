#include "tools/qa/socket_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void SocketManager::Describe(TypeBuilder<SocketManager>& t)
{
    t.Name("Draxen.Manager.SocketManager").Base<DZ::Core::BaseManager>();
}

static const Registered<SocketManager> registered;

}
