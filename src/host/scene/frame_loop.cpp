/*
 * Runs the frames: `Step` moves the clocks, delivers what was reported or completed, then runs the
 * components' passes and the hooks placed around them in a fixed order. Each point has its own
 * list of hooks, sorted by order and then by id. The clocks in `Time` are shared state, which the
 * fixed steps change for a while and then restore.
 */
#include "host/scene/frame_loop.h"

#include "host/device/log.h"
#include "host/scene/application.h"
#include "host/scene/async_operation.h"
#include "host/scene/passes.h"
#include "host/scene/routine.h"
#include "host/scene/time.h"

#include <algorithm>
#include <array>
#include <limits>

namespace host
{

namespace
{

struct Hook {
    std::pair<int, int> place;  // order, then id
    Callback<void()> call;

    bool operator<(const Hook& other) const { return place < other.place; }
};

std::vector<Hook>& HooksAt(size_t point)
{
    constexpr size_t PointCount = static_cast<size_t>(FramePoint::FrameEnd) + 1;
    static auto& hooks = *new std::array<std::vector<Hook>, PointCount>;
    return hooks.at(point);
}

int lastHook = 0;

}

int FrameLoop::AddHook(FramePoint point, int order, Callback<void()> call)
{
    std::vector<Hook>& hooks = HooksAt(static_cast<size_t>(point));
    Hook hook{{order, ++lastHook}, std::move(call)};
    // The new id is the highest, so the hook goes behind those of equal order: with ids 1 and 2 at
    // order 0 and id 3 at order 5, another of order 0 gets id 4 and runs between 2 and 3.
    hooks.insert(std::upper_bound(hooks.begin(), hooks.end(), hook), std::move(hook));
    return lastHook;
}

void FrameLoop::RemoveHook(int id)
{
    // An id doesn't tell its point, so each list is searched; an unknown id changes nothing.
    for (size_t point = 0; point <= static_cast<size_t>(FramePoint::FrameEnd); ++point) {
        std::erase_if(HooksAt(point), [id](const Hook& hook) { return hook.place.second == id; });
    }
}

void FrameLoop::RunHooks(FramePoint point)
{
    const std::vector<Hook>& hooks = HooksAt(static_cast<size_t>(point));
    // Hooks added during this run have higher ids and are passed over until the next.
    const int newest = lastHook;
    // Lies before every hook, as ids start at 1.
    Hook last{{std::numeric_limits<int>::min(), 0}, nullptr};
    for (;;) {  // finds the next one by its place, for a hook may add and withdraw others
        const auto next = std::upper_bound(hooks.begin(), hooks.end(), last);
        if (next == hooks.end()) return;
        // A copy, so a hook can withdraw itself while it runs, and its place still tells where to
        // go on.
        last = *next;
        if (last.place.second <= newest) Log::Guard([&] { last.call(); });
    }
}

void FrameLoop::Step(float seconds)
{
    AdvanceClocks(seconds);
    Application::RaisePending();
    AsyncOperation::CompleteReady();
    RunHooks(FramePoint::FrameStart);
    RunHooks(FramePoint::Input);
    RunFixedSteps();
    RunHooks(FramePoint::BeforeUpdate);
    Passes::Run(Passes::Update);
    RunHooks(FramePoint::Update);
    Routines::ResumeWaiting();
    RunHooks(FramePoint::Animation);
    RunHooks(FramePoint::BeforeLateUpdate);
    Passes::Run(Passes::LateUpdate);
    RunHooks(FramePoint::LateUpdate);
    DestroyPending();
    RunHooks(FramePoint::BeforeRender);
    RunHooks(FramePoint::Render);
    Routines::ResumeEndOfFrame();
    FreeEnded();
    RunHooks(FramePoint::FrameEnd);
}

void FrameLoop::RunFor(float seconds)
{
    constexpr float Frame = 0.02f;
    // Rounds to whole frames: 1 second gives 50, 0.005 seconds none.
    for (long left = std::lround(seconds / Frame); left > 0; --left) Step(Frame);
}

void FrameLoop::AdvanceClocks(float seconds)
{
    constexpr float Fastest = 100;  // a frame runs all the fixed steps of its game time
    constexpr float Longest = 1;    // so a night in the background is no more than a second of the game
    Time::timeScale = Time::timeScale > 0 ? std::min(Time::timeScale, Fastest) : 0;
    TimeSource::Advance(seconds);
    ++Time::frameCount;
    Time::unscaledDeltaTime = seconds;
    Time::unscaledTime += seconds;
    // With a scale of 2, a frame of 5 seconds adds 2 to the game time but 5 to the unscaled time.
    Time::deltaTime = std::min(seconds, Longest) * Time::timeScale;
    Time::time += Time::deltaTime;
}

void FrameLoop::RunFixedSteps()
{
    const double now = Time::time;
    const float delta = Time::deltaTime;
    // What is left over waits for later frames: from 0, a game time of 0.05 with steps of 0.02
    // runs two and leaves 0.01. A step length of 0 runs none instead of looping forever.
    while (Time::fixedDeltaTime > 0 && Time::fixedTime + Time::fixedDeltaTime <= now) {
        Time::fixedTime += Time::fixedDeltaTime;
        // Real time for one step: 0.02 at a scale of 2 is 0.01. The test avoids dividing by 0.
        Time::fixedUnscaledDeltaTime = Time::timeScale > 0 ? Time::fixedDeltaTime / Time::timeScale : Time::fixedDeltaTime;
        Time::fixedUnscaledTime += Time::fixedUnscaledDeltaTime;
        Time::deltaTime = Time::fixedDeltaTime;
        Time::time = Time::fixedTime;
        Passes::Run(Passes::FixedUpdate);
        RunHooks(FramePoint::FixedStep);
    }
    // Gives the updates that follow the frame's own times again.
    Time::deltaTime = delta;
    Time::time = now;
}

}
