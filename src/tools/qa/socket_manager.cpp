#include "tools/qa/socket_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void SocketManager::Init()
{
    Enable(false);
    if (AppFacade::gameManager) AppFacade::gameManager->CheckInnerNetPermission();
}

void SocketManager::Describe(TypeBuilder<SocketManager>& t)
{
    t.Name("Draxen.Manager.SocketManager").Base<DZ::Core::BaseManager>();
}

static const Registered<SocketManager> registered;

}
