/*
 * Passes records from the caller to a serializer through a queue that a mutex guards. `Add`
 * appends to it, and the threads begun by `Start` take one record each from the front and
 * serialize it. A serializer that is set marks the collector as running. `Stop` ends the threads
 * before it closes the serializer, and leaves the queue as it is.
 */
#include "resources/collect/colletor_base.h"

#include "core/text.h"
#include "host/device/log.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace DZ::AssetCollect
{

using namespace host;

// `running` has to stay the last member: it is destroyed first, and its threads stop and join
// while the mutex and the queue they use still exist.
struct ColletorBase::Threads {
    std::mutex mutex;
    std::condition_variable_any wake;
    std::deque<CollectInfo> queue;
    std::vector<std::jthread> running;

    void Run(const std::stop_token& stop, Serialize::ISerializer& serializer, int index);
};

ColletorBase::ColletorBase() : threads(std::make_unique<Threads>()) {}
// Defined here, where `Threads` is complete. The header declares `threads` after `serializer`, so
// the threads have joined before the serializer they use is freed.
ColletorBase::~ColletorBase() = default;

void ColletorBase::Start(std::string_view project, std::string_view branch, std::string_view platform,
                         std::unique_ptr<Serialize::ISerializer> newSerializer, int threadCount)
{
    if (serializer) throw std::logic_error("collector has already started.");
    if (threadCount < 1 || threadCount > 16) throw std::logic_error("Invalid thread count");
    Project = project, Branch = branch, Platform = platform;
    if (!newSerializer) throw std::logic_error("serializer is null");
    // Opened before it is stored: if this throws, the collector still counts as stopped and can be
    // started again.
    newSerializer->Open();
    serializer = std::move(newSerializer);
    for (int i = 0; i < threadCount; ++i)
        threads->running.emplace_back([this, i](const std::stop_token& stop) { threads->Run(stop, *serializer, i); });
}

/// Nobody wakes it for a record, which would cost the main thread more than the record: it looks twice a second.
void ColletorBase::Threads::Run(const std::stop_token& stop, Serialize::ISerializer& serializer, int index)
{
    Log::Write(LogType::Message, Format("Serialize Thread Start {0}", index));
    while (!stop.stop_requested()) {
        std::unique_lock lock(mutex);
        // Returns at once while records wait, so a backlog is worked off without pauses. With an
        // empty queue it gives up after half a second or on a stop request, and the loop looks at
        // the token again.
        if (!wake.wait_for(lock, stop, std::chrono::milliseconds(500), [this] { return !queue.empty(); })) continue;
        const CollectInfo info = std::move(queue.front());
        queue.pop_front();
        // Serializing may mean a file or a web request, so the lock is released first. Otherwise
        // `Add` and the other threads would wait for it.
        lock.unlock();
        Log::Guard([&] { serializer.Serialize(info); });
    }
    Log::Write(LogType::Message, Format("Serialize Thread Stop {0}", index));
}

void ColletorBase::Stop()
{
    if (!serializer) return;
    // Each is asked before the first is joined, so they wind down side by side instead of one
    // after the other.
    for (std::jthread& thread : threads->running) thread.request_stop();
    // Clearing joins the threads, so none is still in `Serialize` when the serializer closes.
    threads->running.clear();
    // The member is already null when `Close` runs, so even if that throws, a new start is
    // possible.
    std::exchange(serializer, nullptr)->Close();
}

int ColletorBase::PendingCount() const
{
    const std::lock_guard lock(threads->mutex);
    return static_cast<int>(threads->queue.size());
}

void ColletorBase::Add(CollectInfo info)
{
    const std::lock_guard lock(threads->mutex);
    threads->queue.push_back(std::move(info));
}

}
