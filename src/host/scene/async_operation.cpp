/*
 * Holds begun operations until the frame loop finds them ready, then has each make its result and
 * raises `completed`. `FinishNow` makes the result earlier, but the operation keeps its place
 * here, so `completed` still waits for the start of a frame.
 */
#include "host/scene/async_operation.h"

#include "host/device/log.h"
#include "host/object/describe.h"

namespace host
{

static std::vector<Held<AsyncOperation>>& Begun()
{
    static auto& begun = *new std::vector<Held<AsyncOperation>>;
    return begun;
}

void AsyncOperation::Begin()
{
    Begun().push_back(this);
}

void AsyncOperation::FinishNow()
{
    if (done) return;
    // Set before `Finish`, so that a nested call returns at once.
    done = true;
    Log::Guard([this] { Finish(); });
}

void AsyncOperation::CompleteReady()
{
    const size_t count = Begun().size();  // those that begin meanwhile wait for the next frame
    for (size_t i = 0; i < count; ++i) {
        const Held<AsyncOperation> operation = Begun()[i];
        if (!operation->done && !operation->IsReady()) continue;
        // Emptied, not erased, so the indexes of the others hold until the loop ends.
        Begun()[i] = nullptr;
        operation->FinishNow();
        Log::Raise(operation->completed, operation.Get());
    }
    std::erase(Begun(), nullptr);
}

void AsyncOperation::Describe(TypeBuilder<AsyncOperation>& t)
{
    t.Name("Host.AsyncOperation").Base<Shared>();
    t.Property("isDone", &AsyncOperation::isDone, nullptr);
    t.Property("progress", &AsyncOperation::progress, nullptr);
    t.Event("completed", &AsyncOperation::completed);
}

static const Registered<AsyncOperation> registered;

}
