/*
 * Queues the makers of frame systems until `Ensure` runs them in order and hooks each system into
 * the frame loop.
 */
#include "host/jobs/frame_system.h"

namespace host
{

static std::vector<FrameSystem& (*)()>& Waiting()
{
    static auto& waiting = *new std::vector<FrameSystem& (*)()>;
    return waiting;
}

void FrameSystems::Add(FrameSystem& (*make)())
{
    Waiting().push_back(make);
}

void FrameSystems::Ensure()
{
    while (!Waiting().empty()) {
        const auto make = Waiting().front();
        // Off the list before it is called, so that a constructor may call `Ensure` itself.
        Waiting().erase(Waiting().begin());
        FrameSystem& system = make();
        FrameLoop::AddHook(system.point, system.order, [&system] {
            if (system.enabled) system.OnUpdate();
        });
    }
}

}
