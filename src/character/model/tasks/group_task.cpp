/*
 * Drives several task bodies as if they were one. `TrySkipRoutine` finishes what it can at once,
 * and `Routine` takes up the members that are not done, awaiting each in turn or starting them all
 * and then collecting them in order. Callbacks may destroy the group at nearly any point, which
 * empties `tasks`, so indices are checked again after such calls.
 */
#include "character/model/tasks/group_task.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"

namespace Draxen::Game
{

void GroupTask::AddTask(Held<ITaskBody> task, Callback<bool()> beforeTaskAction, Callback<void()> afterTaskAction)
{
    tasks.push_back({std::move(task), std::move(beforeTaskAction), std::move(afterTaskAction), {}});
}

bool GroupTask::TrySkipRoutine()
{
    bool skippedAll = true;
    for (size_t i = 0; i < tasks.size(); ++i) {
        if (TrySkip(i)) continue;
        // In order, a later member may not even begin before this one has finished.
        if (runInOrder) return false;
        skippedAll = false;
    }
    return skippedAll;
}

Routine GroupTask::Routine()
{
    for (size_t i = 0; i < tasks.size(); ++i) {
        // A member that isn't marked done is tried again, so its predicate can be asked a second
        // time.
        if (tasks[i].isDone || TrySkip(i)) continue;
        if (runInOrder) {
            co_await tasks[i].taskBody->Routine();
            Finish(i);
        } else {
            const RoutineRef started = AppFacade::coroutineManager->StartRoutine(tasks[i].taskBody->Routine());
            // Starting the routine may have led to the group's destruction, and then the slot is
            // gone.
            if (i < tasks.size()) tasks[i].coroutine = started;
        }
    }
    if (runInOrder) co_return;

    co_await NextFrame{};
    for (size_t i = 0; i < tasks.size(); ++i) {
        if (!tasks[i].coroutine) continue;
        while (i < tasks.size() && !tasks[i].coroutine.finished()) co_await NextFrame{};
        Finish(i);
    }
}

bool GroupTask::TrySkip(size_t index)
{
    // This copy keeps the body and the callbacks alive if one of them empties `tasks`.
    const Task task = tasks[index];
    if (task.beforeTaskAction && !task.beforeTaskAction()) return true;
    if (index >= tasks.size()) return true;
    // True here means that the group was destroyed meanwhile, so there is nothing to wait for.
    if (!task.taskBody->TrySkipRoutine()) return index >= tasks.size();
    Finish(index);
    return true;
}

void GroupTask::Finish(size_t index)
{
    if (index >= tasks.size()) return;
    tasks[index].coroutine = {};
    tasks[index].isDone = true;
    tasks[index].afterTaskAction();
}

void GroupTask::Destroy()
{
    expired = true;
    for (const Task& task : std::exchange(tasks, {})) {
        Routines::Stop(task.coroutine);
        task.taskBody->Destroy();
    }
}

}
