#include "update/download/async_md5_checker.h"

#include "core/game_log.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/jobs/workers.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "update/download/file_digest.h"

#include <condition_variable>
#include <deque>
#include <filesystem>
#include <mutex>

namespace Draxen::Request
{

namespace
{

/// What the main thread shares with the worker.
struct CheckQueue {
    std::atomic<bool> isAborted = false;

    std::mutex lock;  // for what follows
    std::deque<std::shared_ptr<AsyncMD5Checker>> waiting;
    bool hasWorker = false;
    std::condition_variable workerEnded;

    static CheckQueue& Get()
    {
        static CheckQueue& queue = *new CheckQueue;  // the worker may outlast the statics
        return queue;
    }

    /// For the worker, which has to end when it gets null.
    std::shared_ptr<AsyncMD5Checker> TakeNext()
    {
        const std::lock_guard guard(lock);
        if (waiting.empty()) {
            hasWorker = false;
            workerEnded.notify_all();
            return nullptr;
        }
        auto checker = std::move(waiting.front());
        waiting.pop_front();
        return checker;
    }
};

}

std::shared_ptr<AsyncMD5Checker> AsyncMD5Checker::StartCheck(std::string filePath, std::string targetMD5, bool syncs)
{
    CheckQueue& queue = CheckQueue::Get();
    queue.isAborted = false;
    const auto checker = std::make_shared<AsyncMD5Checker>(std::move(filePath), std::move(targetMD5), syncs);

    std::error_code missing;
    const auto size = static_cast<int64_t>(std::filesystem::file_size(checker->filePath, missing));
    if (missing) {
        checker->isDone = true;
    } else if ((!syncs && size <= AsyncCheckMinSize) || TimeSource::followsFrames()) {
        checker->Check();  // the frames' clock would run ahead of a worker
    } else {
        const std::lock_guard guard(queue.lock);
        queue.waiting.push_back(checker);
        if (!std::exchange(queue.hasWorker, true)) Workers::Run(&CheckMD5Thread);
    }
    return checker;
}

void AsyncMD5Checker::StopCheck()
{
    CheckQueue& queue = CheckQueue::Get();
    std::unique_lock guard(queue.lock);
    queue.waiting.clear();
    queue.isAborted = true;
    queue.workerEnded.wait(guard, [&] { return !queue.hasWorker; });
}

void AsyncMD5Checker::CheckMD5Thread()
{
    while (const auto checker = CheckQueue::Get().TakeNext()) checker->Check();
}

void AsyncMD5Checker::Check()
{
    const auto isAborted = [] { return CheckQueue::Get().isAborted || Workers::isClosing(); };
    try {
        FileDigest digest(filePath);
        while (!isAborted() && digest.ReadBlock()) {}
        if (isAborted()) {
            Log::Write(LogType::Message, "AsyncMD5Checker.Check isAborted");
        } else if (NoCase::Equal(digest.Finish(), targetMD5)) {
            if (syncs) SyncToDisk(filePath);
            isEqual = true;
        }
    } catch (const std::exception& error) {
        GameLog::Error("AsyncMD5Checker.Check error {0}", Log::TextOf(error));
    }
    isDone = true;
}

}
