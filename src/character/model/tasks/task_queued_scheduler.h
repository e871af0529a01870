#pragma once

#include "character/model/tasks/task_body.h"
#include "host/object/callback.h"

#include <list>

namespace Draxen::Game
{

/// The queue of one model. It runs its records strictly one after another; one that throws is logged and skipped.
class TaskQueuedScheduler : public Shared
{
public:
    /// A predicate that returns false drops the record. After a body has run, the after-action decides what becomes of it.
    void PushTask(Held<ITaskBody> body, Callback<bool()> beforeTaskAction, Callback<void()> afterTaskAction);
    void PushAction(Callback<void()> action) { PushTask(nullptr, nullptr, std::move(action)); }
    void PushAsyncAction(Routine routine);
    bool HasTask() const { return !taskQueue.empty(); }
    bool IsIdle() const { return curCoroutineId == 0 && !HasTask(); }

    void CommonUpdate();  // unless a loop is active, runs all records up to the first that must wait
    void ImmediatelyRunAllTask() { CommonUpdate(); }
    void StopAllTask();  // destroys the bodies, also that of the running record

private:
    struct Task {
        Held<ITaskBody> body;
        Callback<bool()> beforeTaskAction;
        Callback<void()> afterTaskAction;
    };
    enum class Outcome { Dropped, Done, MustWait };

    Routine Loop(unsigned generation);
    Outcome Begin(const Task& task, unsigned generation);
    void DestroyCurrentBody();

    std::list<Task> taskQueue;
    Held<ITaskBody> currentBody;
    RoutineRef currentCoroutine;
    unsigned coroutineCounter = 0;
    unsigned curCoroutineId = 0;  // the generation of the active loop; callbacks may stop it and start another
};

}
