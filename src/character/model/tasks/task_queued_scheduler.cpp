/*
 * Runs the records of one queue in a single coroutine, which `CommonUpdate` starts when none is
 * active. For each record the loop asks the predicate, tries to finish the body at once, awaits
 * its routine if need be and then calls the after-action. Each loop has a generation number, and
 * it is stopped as soon as `curCoroutineId` differs from it. Any callback may stop the loop or
 * start another, so the loop compares the two after every step that runs foreign code.
 */
#include "character/model/tasks/task_queued_scheduler.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "host/device/log.h"

namespace Draxen::Game
{

namespace
{

constexpr const char* TaskFailed = "model task fail:";

void LogTaskFailure(const std::exception& error)
{
    DZ::Utils::GameLog::Error("{0}{1}", TaskFailed, Log::TextOf(error));
}

/// Runs a step of loaders, or of scripts that listen to them.
template <class F>
void RunStep(F&& step)
{
    // Caught here, an exception costs only this step and the queue goes on.
    try {
        step();
    } catch (const std::exception& error) {
        LogTaskFailure(error);
    }
}

/// Runs any routine as a task. It stops only with the loop that awaits it.
class SimpleTaskBody : public ITaskBody
{
public:
    explicit SimpleTaskBody(host::Routine routine) : routine(std::move(routine)) {}

    void Destroy() override { expired = true; }
    bool TrySkipRoutine() override { return false; }
    // The routine is moved out, so this body can run only once.
    host::Routine Routine() override { return std::move(routine); }

private:
    host::Routine routine;
};

/// Marks a loop as active until its routine ends, in whatever way.
class ActiveLoop
{
public:
    ActiveLoop(unsigned& current, unsigned generation) : current(current), generation(generation) { current = generation; }
    ~ActiveLoop()
    {
        // Runs on a return, an exception or the destruction of the coroutine. If loop 1 was
        // stopped and loop 2 has started, the id is 2 and the end of loop 1 must leave it alone.
        if (!IsStopped()) current = 0;
    }
    bool IsStopped() const { return current != generation; }

private:
    unsigned& current;
    const unsigned generation;
};

}

void TaskQueuedScheduler::PushTask(Held<ITaskBody> body, Callback<bool()> beforeTaskAction, Callback<void()> afterTaskAction)
{
    taskQueue.push_back({std::move(body), std::move(beforeTaskAction), std::move(afterTaskAction)});
}

void TaskQueuedScheduler::PushAsyncAction(Routine routine)
{
    PushTask(Make<SimpleTaskBody>(std::move(routine)), nullptr, nullptr);
}

void TaskQueuedScheduler::CommonUpdate()
{
    if (curCoroutineId != 0) return;
    if (currentBody) DestroyCurrentBody();  // its routine threw, which ended the loop too
    if (taskQueue.empty() || !AppFacade::coroutineManager) return;

    const unsigned generation = ++coroutineCounter;
    const RoutineRef loop = AppFacade::coroutineManager->BeginCoroutine(Loop(generation));
    // The loop may have ended within the call, or a callback may have replaced it; its handle must
    // not overwrite a newer one then.
    if (curCoroutineId == generation) currentCoroutine = loop;
}

Routine TaskQueuedScheduler::Loop(unsigned generation)
{
    const ActiveLoop loop(curCoroutineId, generation);
    while (!taskQueue.empty()) {
        // Taken off the queue before any callback runs, since callbacks may push records or clear
        // the list.
        const Task task = std::move(taskQueue.front());
        taskQueue.pop_front();
        currentBody = task.body;

        const Outcome outcome = Begin(task, generation);
        if (loop.IsStopped()) co_return;
        // An exception from this routine is not caught here but ends the loop, and the next
        // `CommonUpdate` destroys the body.
        if (outcome == Outcome::MustWait) co_await task.body->Routine();
        if (loop.IsStopped()) co_return;
        if (outcome != Outcome::Dropped) RunStep(task.afterTaskAction);
        if (loop.IsStopped()) co_return;

        // From here on `StopAllTask` no longer destroys this body; its fate lies with whoever the
        // after-action gave it to.
        currentBody = nullptr;
        if (task.body && task.body->limitRunCount && !taskQueue.empty()) co_await NextFrame{};
        if (loop.IsStopped()) co_return;
    }
}

TaskQueuedScheduler::Outcome TaskQueuedScheduler::Begin(const Task& task, unsigned generation)
{
    try {
        if (task.beforeTaskAction && !task.beforeTaskAction()) return Outcome::Dropped;
        if (curCoroutineId != generation) return Outcome::Dropped;
        // A record without a body, as from `PushAction`, counts as done, so that its after-action
        // runs.
        return !task.body || task.body->TrySkipRoutine() ? Outcome::Done : Outcome::MustWait;
    } catch (const std::exception& error) {
        LogTaskFailure(error);
        // If another loop has taken over, `currentBody` is that loop's and must stay.
        if (curCoroutineId == generation) DestroyCurrentBody();
        return Outcome::Dropped;
    }
}

void TaskQueuedScheduler::StopAllTask()
{
    const Held<TaskQueuedScheduler> self(this);  // the loop may be its last holder
    // Cleared first, so that a loop which is itself calling this sees at its next check that it
    // was stopped.
    curCoroutineId = 0;
    Routines::Stop(std::exchange(currentCoroutine, {}));
    DestroyCurrentBody();
    if (taskQueue.empty()) return;
    // The list is swapped out, so a body that pushes a record while it is destroyed doesn't
    // disturb the iteration.
    for (const Task& task : std::exchange(taskQueue, {})) {
        if (task.body) RunStep([&] { task.body->Destroy(); });
    }
}

void TaskQueuedScheduler::DestroyCurrentBody()
{
    if (const Held<ITaskBody> body = std::exchange(currentBody, nullptr)) RunStep([&] { body->Destroy(); });
}

}
