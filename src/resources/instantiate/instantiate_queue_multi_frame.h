#pragma once

#include "resources/instantiate/instantiate_queue.h"

namespace Draxen::Game
{

/// Makes a few copies in each frame.
class InstantiateQueueMultiFrame : public InstantiateQueue
{
public:
    static inline bool ENABLE_MULTI_FRAME = true;  // or else each copy is made when it is asked for
    static inline int TOTAL_PER_FRAME = 10;        // copies; a scene's get what is left, but at least one

    void OnUpdate() override;

private:
    int Push(Task& task, TaskDict& dict, int& lastId) override;
    static int InnerUpdate(TaskDict& tasks, int budget);
    static Ref<GameObject> Instantiate(const Task& task);
};

}
