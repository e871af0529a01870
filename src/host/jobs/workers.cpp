/*
 * Runs functions on three pools that differ in how many threads they may have: 4, 1000 for work
 * that waits, and 2 for work ahead. `Add` queues the work and starts a thread only if the present
 * ones are too few. Threads stay until `Finish`, which lets them empty the queue and joins them.
 */
#include "host/jobs/workers.h"

#include "host/device/log.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace host
{

namespace
{

std::atomic<bool> isClosed = false;

class Pool
{
public:
    explicit Pool(size_t mostThreads) : mostThreads(mostThreads) {}
    ~Pool()
    {
        // Set before the wait, so that long work which asks `isClosing` can stop early. Queued
        // work is dropped, and only what runs is waited for.
        isClosed = true;
        {
            const std::lock_guard guard(lock);
            waiting.clear();
        }
        Finish();
    }

    void Add(std::function<void()> work)
    {
        const std::lock_guard guard(lock);
        waiting.push_back(std::move(work));
        if (defers) return;
        // With 2 threads, both busy, one more work makes 3 and starts a third. If one is idle, 1 +
        // 1 is not above 2, and that one is woken.
        if (running + waiting.size() > threads.size() && threads.size() < mostThreads) threads.emplace_back([this] { Work(); });
        changed.notify_one();
    }

    void Defer()
    {
        const std::lock_guard guard(lock);
        defers = true;
    }

    /// The threads end too: what libraries keep for each of them goes with it.
    void Finish()
    {
        std::unique_lock guard(lock);
        isEnding = true;
        // Deferred work has started no thread. A single one now does it in order.
        if (threads.empty() && !waiting.empty()) threads.emplace_back([this] { Work(); });
        while (!threads.empty()) {  // work may bring more
            // Taken out so that the lock is free during the joins. Threads that running work adds
            // meanwhile land in the emptied list, and the loop joins them too.
            std::vector<std::thread> ending = std::exchange(threads, {});
            guard.unlock();
            changed.notify_all();
            for (std::thread& thread : ending) thread.join();
            guard.lock();
        }
        isEnding = false;
    }

private:
    void Work()
    {
        std::unique_lock guard(lock);
        for (;;) {
            changed.wait(guard, [this] { return isEnding || !waiting.empty(); });
            // Also when ending, a thread leaves only once the queue is empty.
            if (waiting.empty()) return;
            const std::function<void()> work = std::move(waiting.front());
            waiting.pop_front();
            ++running;
            guard.unlock();
            Log::Guard(work);
            guard.lock();
            --running;
        }
    }

    const size_t mostThreads;
    std::mutex lock;
    std::condition_variable changed;
    std::deque<std::function<void()>> waiting;
    std::vector<std::thread> threads;
    size_t running = 0;
    bool isEnding = false;
    bool defers = false;  // work waits for `Finish`
};

Pool& ThePool()
{
    static Pool pool(4);
    return pool;
}

Pool& WaitingPool()
{
    static Pool pool(1000);  // some wait for minutes
    return pool;
}

Pool& AheadPool()
{
    static Pool pool(2);
    return pool;
}

}

void Workers::Run(std::function<void()> work)
{
    ThePool().Add(std::move(work));
}

void Workers::RunWaiting(std::function<void()> work)
{
    WaitingPool().Add(std::move(work));
}

void Workers::RunAhead(std::function<void()> work)
{
    AheadPool().Add(std::move(work));
}

void Workers::DeferWaiting()
{
    WaitingPool().Defer();
}

bool Workers::isClosing()
{
    return isClosed;
}

void Workers::Finish()
{
    // First, as its work may still hand work to the other two pools.
    WaitingPool().Finish();
    ThePool().Finish();
    AheadPool().Finish();
}

}
