/*
 * Takes tasks from waiting through started, stopped and waiting to be freed, until the queue drops
 * them. `TaskQueue::Run` drives this and has to be called again and again, as a finished
 * asynchronous request is only delivered by the run that follows. Callbacks may queue new tasks,
 * which runs the queue inside itself, and the code below is arranged to bear that.
 */
#include "net/http/task_queue.h"

#include "core/guarded.h"
#include "host/object/finally.h"
#include "host/scene/time.h"
#include "net/http/connections.h"

namespace DraXen::Http
{

static constexpr int64_t ValidTime = 3 * 60 * Clock::TicksPerSecond;  // a task that runs longer has failed

Task::Task(int taskId, std::shared_ptr<ConnectionBase> connection, ResultCallback onFinished, ProgressCallback onProgress)
    : taskId(taskId), connection(std::move(connection)), onFinished(std::move(onFinished)), onProgress(std::move(onProgress))
{}

template <class F>
void Task::CallBack(F&& call)
{
    isCallingBack = true;
    // Resets the flag even if the callback throws; otherwise the task would be stuck in its state.
    const Finally ended([this] { isCallingBack = false; });
    call();
}

void Task::Run()
{
    if (isCallingBack) return;
    switch (statusCode) {
        case TaskStatusCode::Waiting:
            statusCode = TaskStatusCode::Started;
            startTime = Clock::UtcNow();
            // The state and this callback are set before `Connect`, which may finish the task on
            // the spot. The weak pointer avoids a cycle, since the task owns the connection.
            connection->onRequestFinished = [weak = weak_from_this()] {
                if (const auto task = weak.lock()) task->OnRequestFinished();
            };
            connection->Connect();
            break;
        case TaskStatusCode::Started:
            // An error here would come at every run, and keep the later tasks from theirs.
            Guarded("HTTP progress callback error: ", [this] { CallBack([this] { onProgress(connection->Progress()); }); });
            // Ends the task through the usual path, so its result callback still hears of the
            // failure.
            if (Clock::UtcNow() - startTime > ValidTime) connection->HandleonRequestFinished(false);
            break;
        case TaskStatusCode::Stop: FinishTask(); break;
        case TaskStatusCode::WaitingFree:
            connection->webResult->Clear();
            statusCode = TaskStatusCode::Free;
            break;
        case TaskStatusCode::Free: break;
    }
}

void Task::OnRequestFinished()
{
    statusCode = TaskStatusCode::Stop;
    if (connection->isSync) Guarded("HTTP callback error: ", [this] { FinishTask(); });
}

void Task::FinishTask()
{
    // Moved on before the callback, so that one that throws isn't called again at the next run.
    statusCode = TaskStatusCode::WaitingFree;
    connection->webResult->taskId = taskId;
    CallBack([this] { onFinished(connection->webResult); });
}

void Task::BreakTask()
{
    onFinished = nullptr;
    if (statusCode == TaskStatusCode::Started) connection->BreakConnect();
}

void TaskQueue::EnterQueue(std::shared_ptr<Task> task)
{
    waitQueue.push_back(std::move(task));
    Guarded("HTTP callback error: ", [this] { Run(); });  // an earlier task's error is none of this caller's
}

void TaskQueue::Run()
{
    // Goes by index and holds its own pointer, because a callback that queues a task can grow or
    // shrink the list meanwhile. A task skipped by such a shift gets its turn in the next run.
    for (size_t i = 0; i < taskList.size(); ++i) {
        const auto task = taskList[i];
        task->Run();
    }
    std::erase_if(taskList, [](const auto& task) { return task->IsFree(); });
    // One task is admitted a run, after the loop, so it connects in a later run. If two of five
    // places fall free, the second is filled a run later.
    if (std::ssize(taskList) < MaxTaskNum && !waitQueue.empty()) {
        taskList.push_back(std::move(waitQueue.front()));
        waitQueue.pop_front();
    }
}

void TaskQueue::BreakTask(int taskId)
{
    const auto breakIn = [taskId](const auto& tasks) {
        for (const auto& task : tasks) {
            if (task->taskId == taskId) task->BreakTask();
        }
    };
    breakIn(taskList);
    breakIn(waitQueue);
}

void TaskQueue::Cleanup()
{
    taskList.clear();
    waitQueue.clear();
}

}
