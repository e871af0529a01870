#pragma once

#include "character/model/tasks/task_body.h"
#include "host/object/callback.h"

#include <vector>

namespace Draxen::Game
{

/// Runs several bodies as one task, in order or side by side. Either way those that wait finish in the order of adding.
class GroupTask : public ITaskBody
{
public:
    explicit GroupTask(bool runInOrder) : runInOrder(runInOrder) {}

    void AddTask(Held<ITaskBody> task, Callback<bool()> beforeTaskAction, Callback<void()> afterTaskAction);
    int Count() const { return static_cast<int>(tasks.size()); }

    bool TrySkipRoutine() override;
    host::Routine Routine() override;
    void Destroy() override;

private:
    struct Task {
        Held<ITaskBody> taskBody;
        Callback<bool()> beforeTaskAction;
        Callback<void()> afterTaskAction;
        RoutineRef coroutine;  // while it runs beside the others
        bool isDone = false;
    };

    bool TrySkip(size_t index);  // true when the member is dropped or done
    void Finish(size_t index);

    std::vector<Task> tasks;  // any callback may destroy the group, which empties it
    const bool runInOrder;
};

}
