/*
 * Runs the queue with operations that the engine completes in its own time. An update first hands
 * over finished copies and then starts waiting tasks, for ordinary tasks before those of scenes. A
 * copy gets scale zero when its operation completes and a visible one again just before its action
 * runs.
 */
#include "resources/instantiate/instantiate_queue_async.h"

#include "core/engine/transform_ex.h"
#include "core/guarded.h"
#include "host/assets/instantiate_operation.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

void InstantiateQueueAsync::OnUpdate()
{
    const int inFlight = InnerUpdate(taskDict);
    MergeTask(newTaskDict, taskDict, MAX_ASYNC_COUNT - inFlight);
    const int scenesInFlight = InnerUpdate(sceneTaskDict);
    MergeTask(newSceneTaskDict, sceneTaskDict, MAX_ASYNC_COUNT - inFlight - scenesInFlight);
}

/// Hands over what the engine has made, an owner's newest copy first. Returns how many are still on their way.
int InstantiateQueueAsync::InnerUpdate(TaskDict& tasks)
{
    int inFlight = 0;
    // Finished tasks are gathered before any action runs, since an action may stop tasks and so
    // change the lists walked here.
    std::vector<Held<Task>> done;
    for (const auto& [owner, owned] : tasks.all()) {
        for (auto task = owned.rbegin(); task != owned.rend(); ++task) {
            if ((*task)->operation->isDone())
                done.push_back(*task);
            else
                ++inFlight;
        }
    }
    for (const Held<Task>& task : done) {
        if (task->obsolete) continue;  // by an action of this update
        const Ref<GameObject> instance = task->operation->result();
        const bool isAwaited = instance && task->IsAwaited();
        // This must come before Stop, which destroys the result of an operation that the task
        // still holds. A copy that nobody awaits keeps its operation and is destroyed that way.
        if (isAwaited) task->operation = nullptr;  // from now on the copy is the caller's
        tasks.Stop(task->owner, task->taskId);
        if (!isAwaited) continue;
        if (task->hasPosAndRot)
            instance->transform().SetLocalScale(Vector3::One);
        else
            TransformEx::ResetValue(instance->transform());
        Guarded("InstantiateQueueAsync.OnUpdate Error ", [&] { task->Finish(instance); });
    }
    return inFlight;
}

void InstantiateQueueAsync::MergeTask(TaskDict& from, TaskDict& to, int budget)
{
    while (budget > 0) {
        const Held<Task> task = from.TakeFirst();
        if (!task) return;
        // A task dropped here costs nothing of the budget.
        if (!task->original || !task->IsAwaited()) continue;
        GameObject* original = task->original.Get();
        task->operation = task->hasPosAndRot ? InstantiateAsync(original, task->position, task->rotation, task->parent.Get())
                                             : InstantiateAsync(original, task->parent.Get());
        task->operation->completed.Add(this, &InstantiateQueueAsync::OnOperationCompleted);
        // Tasks are added only with their operation set, as InnerUpdate uses it without a check.
        to.Add(task);
        --budget;
    }
}

/// The copy stays out of sight until it is handed over.
void InstantiateQueueAsync::OnOperationCompleted(AsyncOperation* operation)
{
    const Ref<GameObject> instance = static_cast<InstantiateOperation*>(operation)->result();
    if (instance) instance->transform().SetLocalScale({});
}

}
