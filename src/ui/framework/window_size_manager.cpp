#include "ui/framework/window_size_manager.h"

#include "app/app_facade.h"
#include "core/putil.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void WindowSizeManager::Awake()
{
    AppFacade::instance().RegisterWinSizeManager(this);
}

void WindowSizeManager::TriggerWindowSizeChanged()
{
    if (Utility::PUtil::isGameShutdown) return;
    onWindowSizeChanged();
    isWindowSizeChanged = true;
}

void WindowSizeManager::Describe(TypeBuilder<WindowSizeManager>& t)
{
    t.Name("Draxen.Manager.WindowSizeManager").Base<DZBehaviour>();
    t.Field("isWindowSizeChanged", &WindowSizeManager::isWindowSizeChanged);
}

static const Registered<WindowSizeManager> registered;

}
