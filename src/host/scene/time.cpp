/*
 * Answers questions about real time and the date from one of two sources, chosen by `framesOnly`:
 * the machine's clocks, or a start date plus the seconds added by `Advance`. `UseFrames` has to
 * come before `Advance`, which does nothing while the machine's clock is in use. The shared state
 * is atomic, so other threads may read it.
 */
#include "host/scene/time.h"

#include "host/object/describe.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

namespace host
{

namespace
{

using Steady = std::chrono::steady_clock;

const Steady::time_point started = Steady::now();
std::atomic<bool> framesOnly = false;
std::atomic<double> framesTime = 0;
std::atomic<int64_t> framesStart = Clock::UnixEpoch;

}

double Time::realtimeSinceStartup()
{
    if (framesOnly) return framesTime;
    return std::chrono::duration<double>(Steady::now() - started).count();
}

int64_t Clock::UtcNow()
{
    if (framesOnly) return framesStart + static_cast<int64_t>(framesTime * TicksPerSecond);
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return UnixEpoch +
           std::chrono::duration_cast<std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>>(sinceEpoch).count();
}

int64_t Clock::Now()
{
    const int64_t utc = UtcNow();
    const std::time_t seconds = (utc - UnixEpoch) / TicksPerSecond;
    std::tm local{};
    localtime_r(&seconds, &local);
    // The zone's offset is looked up for this very moment, so summer time counts: an offset of
    // 7200 s adds 72,000,000,000 ticks.
    return utc + local.tm_gmtoff * TicksPerSecond;
}

void Clock::Sleep(int milliseconds)
{
    std::this_thread::sleep_for(std::chrono::milliseconds(framesOnly ? std::min(milliseconds, 1) : milliseconds));
}

void TimeSource::UseMachine()
{
    framesOnly = false;
}

void TimeSource::UseFrames(int64_t startUtcTicks)
{
    framesStart = startUtcTicks;
    framesTime = 0;
    // Set last, so that a thread which sees the switch from the machine's clock also finds the new
    // start.
    framesOnly = true;
}

void TimeSource::Advance(double seconds)
{
    // A separate load and store: two threads advancing at once could lose a step.
    if (framesOnly) framesTime = framesTime + seconds;
}

bool TimeSource::followsFrames()
{
    return framesOnly;
}

void Describe(TypeBuilder<Time>& t)
{
    t.Name("Host.Time");
    t.Field<Access::Read>("frameCount", &Time::frameCount);
}

static const Registered<Time> registered;

}
