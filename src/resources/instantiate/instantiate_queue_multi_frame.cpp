/*
 * Makes the copies itself, a limited number in each update, or at once inside Push when spreading
 * is turned off. An update moves the new tasks over, then serves ordinary tasks and gives scene
 * tasks the rest of the budget.
 */
#include "resources/instantiate/instantiate_queue_multi_frame.h"

#include "core/guarded.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::ResourcesManager;

int InstantiateQueueMultiFrame::Push(Task& task, TaskDict& dict, int& lastId)
{
    if (ENABLE_MULTI_FRAME) return InstantiateQueue::Push(task, dict, lastId);
    task.Finish(Instantiate(task));
    // Nothing was queued, so there is no id to stop; StopTask ignores 0.
    return 0;
}

Ref<GameObject> InstantiateQueueMultiFrame::Instantiate(const Task& task)
{
    if (task.hasPosAndRot)
        return ResourcesManager::ResInstantiate(task.original, task.position, task.rotation, task.parent.Get());
    return ResourcesManager::ResInstantiate(task.original, task.parent.Get(), task.worldPositionStays);
}

/// What the actions push waits for the next update.
void InstantiateQueueMultiFrame::OnUpdate()
{
    while (const Held<Task> task = newTaskDict.TakeFirst()) taskDict.Add(task);
    while (const Held<Task> task = newSceneTaskDict.TakeFirst()) sceneTaskDict.Add(task);
    const int count = InnerUpdate(taskDict, TOTAL_PER_FRAME);
    InnerUpdate(sceneTaskDict, TOTAL_PER_FRAME - count);
}

/// Returns how many copies it has made.
int InstantiateQueueMultiFrame::InnerUpdate(TaskDict& tasks, int budget)
{
    int count = 0;
    while (const Held<Task> task = tasks.TakeFirst()) {
        if (!task->original || !task->IsAwaited()) continue;
        Guarded("InstantiateQueueMultiFrame.OnUpdate Error ", [&] { task->Finish(Instantiate(*task)); });
        // The test follows the copy, so a budget of 0 still makes one: count becomes 1, and 1 >= 0
        // ends the loop. Tasks skipped above don't count.
        if (++count >= budget) break;
    }
    return count;
}

}
