/*
 * Keeps requests to copy a template, grouped by owner, until a subclass takes them in OnUpdate. A
 * push numbers its task and puts it among the new ones, from which the update moves it on, so the
 * stop methods look in both places. A stopped task is also marked obsolete, because an update may
 * still hold it in a list of its own.
 */
#include "resources/instantiate/instantiate_queue.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/assets/instantiate_operation.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

int64_t InstantiateQueue::GetTaskDictId(Component* behaviour, int64_t entityId)
{
    // A component's id goes first. Without a component, 42 stays 42 and -5 becomes 0, the owner
    // shared by tasks that belong to nobody.
    return behaviour ? behaviour->Id() : std::max<int64_t>(entityId, 0);
}

int InstantiateQueue::PushTask(Component* behaviour, const Ref<GameObject>& original, Transform* parent, bool worldPositionStays,
                               AfterInstantiate afterTaskAction, ExtensionInstantiate extensionAction, int64_t entityId)
{
    const auto task = Make<Task>();
    task->owner = GetTaskDictId(behaviour, entityId);
    task->behaviour = behaviour;
    task->original = original;
    task->parent = parent;
    task->worldPositionStays = worldPositionStays;
    task->afterTaskAction = std::move(afterTaskAction);
    task->extensionAction = std::move(extensionAction);
    return Push(*task, newTaskDict, currentTaskId);
}

int InstantiateQueue::PushSceneTask(const Ref<GameObject>& original, Vector3 position, Quaternion rotation, Transform* parent,
                                    AfterInstantiate afterTaskAction)
{
    const auto task = Make<Task>();
    task->original = original;
    task->parent = parent;
    task->hasPosAndRot = true;
    task->position = position;
    task->rotation = rotation;
    task->afterTaskAction = std::move(afterTaskAction);
    return Push(*task, newSceneTaskDict, currentIndex);
}

int InstantiateQueue::Push(Task& task, TaskDict& dict, int& lastId)
{
    // Both counters start at 1, so the first id is 2, and 100000000 is followed by 1. The 0 is
    // left out because StopTask and TaskDict::Stop give it a meaning of its own.
    lastId = lastId < INDEX_MAX ? lastId + 1 : 1;
    task.taskId = lastId;
    task.hadAction = task.afterTaskAction || task.extensionAction;
    // A scene task is its own owner, which lets StopSceneTaskById find it by its id.
    if (task.hasPosAndRot) task.owner = lastId;
    dict.Add(&task);
    const auto behaviour = task.behaviour.As<DZ::Core::DZBehaviour>();
    if (behaviour && AppFacade::coroutineManager) behaviour->destroyAction = AppFacade::coroutineManager->GetClearAction();
    return lastId;
}

void InstantiateQueue::StopInstantiateTask(Component* behaviour)
{
    for (TaskDict* dict : {&taskDict, &newTaskDict}) dict->Stop(behaviour->Id());
}

void InstantiateQueue::StopEntityInstantiateTask(int64_t entityId)
{
    if (entityId == 0) return;  // tasks without an owner
    for (TaskDict* dict : {&taskDict, &newTaskDict}) dict->Stop(entityId);
}

void InstantiateQueue::StopSceneTaskById(int id)
{
    for (TaskDict* dict : {&sceneTaskDict, &newSceneTaskDict}) dict->Stop(id);
}

void InstantiateQueue::StopTask(Component* behaviour, int taskId, int64_t entityId)
{
    if (taskId == 0) return;  // it has run already
    for (TaskDict* dict : {&taskDict, &newTaskDict}) dict->Stop(GetTaskDictId(behaviour, entityId), taskId);
}

bool InstantiateQueue::Task::IsAwaited() const
{
    // The Ref still knows the id of a component that has ended. A task pushed without one has id 0
    // and doesn't count as lost.
    const bool hasLostComponent = behaviour.Id() && !behaviour;
    const bool hasLostAction = hadAction && !afterTaskAction && !extensionAction;
    return !obsolete && !hasLostComponent && !hasLostAction;
}

void InstantiateQueue::Task::Finish(const Ref<GameObject>& instance)
{
    if (afterTaskAction)
        afterTaskAction(instance);
    else
        extensionAction(original, instance, taskId);
}

void InstantiateQueue::Task::MarkObsolete()
{
    obsolete = true;
    // The destructor comes here as well; clearing the operation below keeps it from destroying and
    // cancelling twice.
    if (!operation) return;
    DestroyLater(operation->result().Get());
    operation->Cancel();
    operation = nullptr;
}

void InstantiateQueue::TaskDict::Add(const Held<Task>& task)
{
    const auto [place, isNew] = places.try_emplace(task->owner);
    // After pushes for the owners 7, 9 and 7, both tasks of 7 come before that of 9. List
    // iterators stay valid while other owners come and go, so places can hold them.
    if (isNew) place->second = owners.insert(owners.end(), {task->owner, {}});
    place->second->second.push_back(task);
}

Held<InstantiateQueue::Task> InstantiateQueue::TaskDict::TakeFirst()
{
    if (owners.empty()) return nullptr;
    // An owner leaves the list with its last task, so the front has one to give. The name owner
    // refers into the list node, hence places is erased before pop_front.
    auto& [owner, tasks] = owners.front();
    const Held<Task> task = tasks.front();
    tasks.pop_front();
    if (tasks.empty()) {
        places.erase(owner);
        owners.pop_front();
    }
    return task;
}

void InstantiateQueue::TaskDict::Stop(int64_t owner, int taskId)
{
    const auto place = places.find(owner);
    if (place == places.end()) return;
    auto& tasks = place->second->second;
    std::erase_if(tasks, [taskId](const Held<Task>& task) {
        const bool isStopped = taskId == 0 || task->taskId == taskId;
        if (isStopped) task->MarkObsolete();
        return isStopped;
    });
    if (!tasks.empty()) return;
    owners.erase(place->second);
    places.erase(place);
}

}
