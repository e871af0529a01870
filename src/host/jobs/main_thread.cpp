/*
 * Collects functions from any thread under a lock, and runs them in a hook at the start of the
 * next frame.
 */
#include "host/jobs/main_thread.h"

#include "host/device/log.h"
#include "host/scene/frame_loop.h"

#include <mutex>
#include <vector>

namespace host
{

namespace
{

std::mutex lock;
auto& posted = *new std::vector<std::function<void()>>;  // what it holds may need things that end with the process

void Run()
{
    std::vector<std::function<void()>> works;
    {
        const std::lock_guard guard(lock);
        // The works run without the lock, so one of them may post again; that one then waits for
        // the next frame.
        works.swap(posted);
    }
    for (const std::function<void()>& work : works) Log::Guard(work);
}

constexpr int Order = -20;
const int hook = FrameLoop::AddHook(FramePoint::FrameStart, Order, &Run);

}

void MainThread::Post(std::function<void()> work)
{
    const std::lock_guard guard(lock);
    posted.push_back(std::move(work));
}

}
