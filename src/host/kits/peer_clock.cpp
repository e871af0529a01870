/*
 * Keeps calls in a list sorted by time and runs the due ones from a hook at the start of a frame;
 * At inserts, After turns a delay into a time for it, and RunDue takes from the front.
 */
#include "host/kits/peer_clock.h"

#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

namespace host
{

namespace
{

struct Pending {
    double time;
    Callback<void()> call;
};
std::vector<Pending>& pending = *new std::vector<Pending>;  // by time; outlives the objects that it calls

void RunDue()
{
    constexpr double Rounding = 1e-9;
    const double now = Time::realtimeSinceStartup() + Rounding;
    while (!pending.empty() && pending.front().time <= now) {
        // Taken out of the list before it runs, since the call may itself use At and so move the
        // entries.
        const Callback<void()> call = std::move(pending.front().call);
        pending.erase(pending.begin());
        call();
    }
}

constexpr int Order = -10;  // after the messages of the frame before
const int hook = FrameLoop::AddHook(FramePoint::FrameStart, Order, &RunDue);

}

void PeerClock::After(double seconds, Callback<void()> call)
{
    At(Time::realtimeSinceStartup() + seconds, std::move(call));
}

void PeerClock::At(double time, Callback<void()> call)
{
    // Behind those of equal time, so that they run in the order in which they were added.
    const auto later =
        std::upper_bound(pending.begin(), pending.end(), time, [](double t, const Pending& p) { return t < p.time; });
    pending.insert(later, {time, std::move(call)});
}

}
