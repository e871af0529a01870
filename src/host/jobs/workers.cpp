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

class Pool
{
public:
    ~Pool()
    {
        {
            const std::lock_guard guard(lock);
            waiting.clear();
        }
        Finish();
    }

    void Add(std::function<void()> work)
    {
        constexpr size_t MostThreads = 4;
        const std::lock_guard guard(lock);
        waiting.push_back(std::move(work));
        if (running + waiting.size() > threads.size() && threads.size() < MostThreads) threads.emplace_back([this] { Work(); });
        changed.notify_one();
    }

    /// The threads end too: what libraries keep for each of them goes with it.
    void Finish()
    {
        std::vector<std::thread> ending;
        {
            const std::lock_guard guard(lock);
            ending.swap(threads);
            isEnding = true;
        }
        changed.notify_all();
        for (std::thread& thread : ending) thread.join();
        isEnding = false;
    }

private:
    void Work()
    {
        std::unique_lock guard(lock);
        for (;;) {
            changed.wait(guard, [this] { return isEnding || !waiting.empty(); });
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

    std::mutex lock;
    std::condition_variable changed;
    std::deque<std::function<void()>> waiting;
    std::vector<std::thread> threads;
    size_t running = 0;
    std::atomic<bool> isEnding = false;
};

Pool& ThePool()
{
    static Pool pool;
    return pool;
}

}

void Workers::Run(std::function<void()> work)
{
    ThePool().Add(std::move(work));
}

void Workers::Finish()
{
    ThePool().Finish();
}

}
