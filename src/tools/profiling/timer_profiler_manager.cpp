#include "tools/profiling/timer_profiler_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void TimerProfilerManager::Describe(TypeBuilder<TimerProfilerManager>& t)
{
    t.Name("Draxen.Manager.TimerProfilerManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TimerProfilerManager> registered;

}
