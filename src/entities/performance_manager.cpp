/*
 * Starts and stops the frame capture and registers the manager's type.
 */
#include "entities/performance_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void PerformanceManager::SetFrameCapture(bool enable)
{
    // Samples from before a pause are dropped, even if the configuration then leaves the capture
    // off.
    if (enable) frameList.clear();
    startFrameCapture = enable && AppFacade::gameManager->GetGameConfig(Const::GameConfig::CONFIG_ENABLE_FPS_MONITOR);
}

void PerformanceManager::Describe(TypeBuilder<PerformanceManager>& t)
{
    t.Name("Draxen.Manager.PerformanceManager").Base<DZ::Core::BaseManager>();
}

static const Registered<PerformanceManager> registered;

}
