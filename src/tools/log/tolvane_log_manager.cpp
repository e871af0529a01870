/*
 * Wraps each log record in a small JSON body and posts it in the background. SendClientLog puts it
 * into a bounded queue; a record that finds no worker starts one, which posts the records in order
 * with a pause after each and ends when none is left. A mutex guards the queue and the worker
 * flag, while requests and pauses run outside it. Init must come first, as records are dropped
 * while there is no queue.
 */
#include "tools/log/tolvane_log_manager.h"

#include "core/game_log.h"
#include "host/jobs/workers.h"
#include "host/net/http_client.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

#include <deque>
#include <mutex>

namespace Draxen::Manager
{

namespace
{

struct LogInfo {
    std::string url, content, type;
};

void Post(const LogInfo& info)
{
    // A failure ends in the game's log, so the worker goes on to the next record; the failed one
    // isn't tried again.
    try {
        HttpClient::Send({.method = "POST",
                          .url = info.url,
                          .headers = {{"Content-Type", info.type}, {"Connection", "close"}},
                          .body = info.content,
                          .timeoutMs = 10000});
    } catch (const HttpError& error) {
        GameLog::Error("TolvaneLogManager, WebException{0}", error.what());
    } catch (const std::exception& error) {
        GameLog::Error("TolvaneLogManager, Exception{0}", error.what());
    }
}

}

/// The records that wait. A worker runs only while there are some.
class TolvaneLogManager::Queue : public std::enable_shared_from_this<Queue>
{
public:
    bool TryAdd(LogInfo info)
    {
        {
            const std::lock_guard guard(lock);
            // The record being posted has already left the queue, so 20 more can wait besides it.
            if (waiting.size() >= Capacity) return false;
            waiting.push_back(std::move(info));
            // Tested and set under the lock, so two callers can't both start a worker.
            if (std::exchange(hasWorker, true)) return true;
        }
        Workers::RunWaiting([self = shared_from_this()] { self->SendAll(); });
        return true;
    }

    void Clear()
    {
        const std::lock_guard guard(lock);
        waiting.clear();
    }

private:
    static constexpr size_t Capacity = 20;
    static constexpr int Pause = 100;  // milliseconds between two requests

    void SendAll()
    {
        while (const std::optional<LogInfo> info = Take()) {
            Post(*info);
            Clock::Sleep(Pause);
        }
    }

    std::optional<LogInfo> Take()
    {
        const std::lock_guard guard(lock);
        // The flag falls under the same lock that finds the queue empty, so a record added a
        // moment later starts a new worker instead of being left behind.
        hasWorker = !waiting.empty() && !Workers::isClosing();
        if (!hasWorker) return std::nullopt;
        LogInfo info = std::move(waiting.front());
        waiting.pop_front();
        return info;
    }

    std::mutex lock;
    std::deque<LogInfo> waiting;
    bool hasWorker = false;
};

void TolvaneLogManager::Init()
{
    if (!queue) queue = std::make_shared<Queue>();
}

void TolvaneLogManager::Destroy()
{
    // The member becomes null first, so later records are dropped. A request already under way
    // isn't interrupted.
    if (queue) std::exchange(queue, nullptr)->Clear();
}

// Backslashes go before the quotes are escaped, or the new ones would go too: {"a":1} is sent as
// {\"a\":1}.
void TolvaneLogManager::SendClientLog(std::string_view logHead, std::string_view data, std::string url, std::string contentType)
{
    if (!queue) return;
    // Not JSON's escaping, but what the service has always got.
    const std::string escaped = Replace(Replace(data, "\\", ""), "\"", "\\\"");
    std::string body = R"({"records":[{"value":")" + std::string(logHead) + escaped + R"("}]})";
    if (!queue->TryAdd({std::move(url), std::move(body), std::move(contentType)}))
        GameLog::DevError("TolvaneLog overflow, discard");
}

void TolvaneLogManager::Describe(TypeBuilder<TolvaneLogManager>& t)
{
    t.Name("Draxen.Manager.TolvaneLogManager").Base<DZ::Core::BaseManager>();
    t.Method("SendClientLog", &TolvaneLogManager::SendClientLog);
    t.Method("SendClientLogSync", &TolvaneLogManager::SendClientLogSync);
}

static const Registered<TolvaneLogManager> registered;

}
