#include "tools/profiling/game_profiler_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void GameProfilerManager::Describe(TypeBuilder<GameProfilerManager>& t)
{
    t.Name("Draxen.Manager.GameProfilerManager").Base<DZ::Core::BaseManager>();
}

static const Registered<GameProfilerManager> registered;

}
