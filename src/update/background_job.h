#pragma once

#include "core/names.h"
#include "host/jobs/workers.h"
#include "host/scene/time.h"

#include <future>
#include <memory>

namespace Draxen::Update
{

/// Work on another thread that a routine waits for: `co_await job`. It gets a copy of its input and returns plain data.
template <class Result>
class BackgroundJob
{
public:
    template <class Work>
    explicit BackgroundJob(Work work)
    {
        const auto task = std::make_shared<std::packaged_task<Result()>>(std::move(work));
        future = task->get_future();
        Workers::Run([task] { (*task)(); });
    }

    bool isDone() const
    {
        if (TimeSource::followsFrames()) future.wait();  // the frames' clock would run ahead of the worker
        return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    decltype(auto) result() const { return future.get(); }

private:
    std::shared_future<Result> future;
};

}
