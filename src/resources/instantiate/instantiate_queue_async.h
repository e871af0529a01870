#pragma once

#include "resources/instantiate/instantiate_queue.h"

namespace Draxen::Game
{

/// Lets the engine make the copies in the background.
class InstantiateQueueAsync : public InstantiateQueue
{
public:
    static inline int MAX_ASYNC_COUNT = 100;  // on their way at once; with 0 none would ever begin

    void OnUpdate() override;

private:
    static int InnerUpdate(TaskDict& tasks);
    void MergeTask(TaskDict& from, TaskDict& to, int budget);
    void OnOperationCompleted(AsyncOperation* operation);
};

}
