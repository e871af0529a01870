#pragma once

#include "net/web_result_base.h"

#include <deque>
#include <memory>
#include <vector>

namespace DraXen::Http
{

class ConnectionBase;

/// One request or transfer on its way through a queue. Each run of the queue moves it on by one state at most.
class Task : public std::enable_shared_from_this<Task>
{
public:
    Task(int taskId, std::shared_ptr<ConnectionBase> connection, ResultCallback onFinished, ProgressCallback onProgress);
    Task(const Task&) = delete;

    const int taskId;

    void Run();
    void BreakTask();  // a task that still waits is sent all the same, but calls nothing back
    bool IsFree() const { return statusCode == TaskStatusCode::Free; }

private:
    enum class TaskStatusCode { Waiting, Started, Stop, WaitingFree, Free };

    void OnRequestFinished();
    void FinishTask();
    template <class F>
    void CallBack(F&& call);

    const std::shared_ptr<ConnectionBase> connection;
    ResultCallback onFinished;
    ProgressCallback onProgress;
    TaskStatusCode statusCode = TaskStatusCode::Waiting;
    int64_t startTime = 0;       // ticks
    bool isCallingBack = false;  // a callback that queues another task runs the queue again, which must leave this one alone
};

/// Runs a few tasks at a time and keeps the others waiting in the order of their arrival.
class TaskQueue
{
public:
    int MaxTaskNum = 5;

    void EnterQueue(std::shared_ptr<Task> task);  // runs the queue, and logs the errors of callbacks
    /// Moves the running tasks on and admits one that waits. An error of a result callback leaves at once; the next run catches
    /// up with the rest.
    void Run();
    void BreakTask(int taskId);
    void Cleanup();  // no callback is called after it

    size_t size() const { return taskList.size() + waitQueue.size(); }

private:
    std::vector<std::shared_ptr<Task>> taskList;
    std::deque<std::shared_ptr<Task>> waitQueue;
};

}
