#include "ui/framework/window_size_manager.h"

#include "app/app_facade.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void WindowSizeManager::Awake()
{
    AppFacade::instance().RegisterWinSizeManager(this);
}

void WindowSizeManager::Describe(TypeBuilder<WindowSizeManager>& t)
{
    t.Name("Draxen.Manager.WindowSizeManager").Base<DZBehaviour>();
}

static const Registered<WindowSizeManager> registered;

}
