/*
 * Times one tick of the facade over 93 managers against bare virtual calls to those that are due
 * each time. Both benchmarks work on the same managers, so the difference is the cost of the
 * facade's own pass.
 */
#include "app/app_facade.h"
#include "host/scene/time.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using DZ::Core::IManager;
using DZ::Core::ManagerInfo;

namespace
{

/// As many managers as the client has, each with a little to do.
template <int N>
class Counter : public DZ::Core::BaseManager
{
public:
    void CommonUpdate() override { benchmark::DoNotOptimize(++count); }

private:
    int count = 0;
};

template <int... N>
Held<AppFacade> MakeManagers(std::integer_sequence<int, N...>)
{
    // Every third manager, 31 of the 93, gets no tick; the other 62 have interval 0. All are added
    // before the order is set up and the managers are initialized.
    const Held<AppFacade> facade = Make<AppFacade>();
    (facade->AddManager<Counter<N>>(N % 3 == 0 ? ManagerInfo::NO_TICK_INTERVAL : 0, Make<Counter<N>>()), ...);
    facade->SetupDAG();
    facade->InitAllManager();
    return facade;
}

const Held<AppFacade>& Managers()
{
    // Built on the first call and then kept, so whichever benchmark runs first pays for it outside
    // its measured loop.
    static const Held<AppFacade> facade = MakeManagers(std::make_integer_sequence<int, 93>());
    return facade;
}

void TickPass(benchmark::State& state)
{
    AppFacade& facade = *Managers();
    for (auto _ : state) {
        // Moves the clock on as a frame would, by 0.02 seconds.
        Time::unscaledTime += 0.02f;
        facade.UpdateAllManager();
    }
}
BENCHMARK(TickPass);

void VirtualCalls(benchmark::State& state)
{
    std::vector<IManager*> due;
    for (const ManagerInfo& info : Managers()->managers()) {
        // Picks the 62 ticking managers ahead of time, so the measured loop has no choice to make.
        // The facade keeps owning them.
        if (info.interval == 0) due.push_back(info.manager());
    }
    for (auto _ : state) {
        for (IManager* manager : due) manager->CommonUpdate();
    }
}
BENCHMARK(VirtualCalls);

}

static const Ratio tickingRatio("TickPass", "VirtualCalls", 2, Ratio::Unnoticed);
