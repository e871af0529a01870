#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <deque>
#include <list>
#include <unordered_map>

namespace Draxen::Game
{

/// Copies templates over several frames. A task belongs to a component and ends with it, or else to the entity of an id.
/// The tasks of scenes stand apart and come second.
class InstantiateQueue : public Shared
{
public:
    using AfterInstantiate = Callback<void(Ref<GameObject> instance)>;
    using ExtensionInstantiate = Callback<void(Ref<GameObject> source, Ref<GameObject> instance, int taskId)>;

    static constexpr int INDEX_MAX = 100000000;  // the last id; they begin again after it

    // Both answer the task's id, or 0 when it has run already. The copy goes to the first action that is set.
    int PushTask(Component* behaviour, const Ref<GameObject>& original, Transform* parent, bool worldPositionStays,
                 AfterInstantiate afterTaskAction, ExtensionInstantiate extensionAction, int64_t entityId);
    int PushSceneTask(const Ref<GameObject>& original, Vector3 position, Quaternion rotation, Transform* parent,
                      AfterInstantiate afterTaskAction);

    // What is stopped runs no more, even when an action of the same update stops it.
    void StopInstantiateTask(Component* behaviour);    // all that it has
    void StopEntityInstantiateTask(int64_t entityId);  // likewise
    void StopSceneTaskById(int id);
    void StopTask(Component* behaviour, int taskId, int64_t entityId);

    virtual void OnUpdate() = 0;

protected:
    struct Task : Shared {
        int64_t owner = 0;
        int taskId = 0;
        Ref<Component> behaviour;
        Ref<GameObject> original;
        Ref<Transform> parent;
        bool worldPositionStays = false;
        bool hasPosAndRot = false;  // it is a scene's
        Vector3 position;
        Quaternion rotation;
        AfterInstantiate afterTaskAction;
        ExtensionInstantiate extensionAction;
        bool hadAction = false;                // when it was pushed
        Held<InstantiateOperation> operation;  // where the engine makes the copy
        bool obsolete = false;

        ~Task() override { MarkObsolete(); }
        bool IsAwaited() const;  // nobody has stopped it, and neither its component nor the owner of its action has ended
        void Finish(const Ref<GameObject>& instance);
        void MarkObsolete();  // a copy that wasn't handed out is destroyed too
    };

    /// Tasks by owner. The owners have their turns in the order of their coming, and so have the tasks of each.
    class TaskDict
    {
    public:
        void Add(const Held<Task>& task);
        Held<Task> TakeFirst();                    // none when there is none
        void Stop(int64_t owner, int taskId = 0);  // 0: all
        const auto& all() const { return owners; }

    private:
        using Owners = std::list<std::pair<int64_t, std::deque<Held<Task>>>>;
        Owners owners;
        std::unordered_map<int64_t, Owners::iterator> places;
    };

    virtual int Push(Task& task, TaskDict& dict, int& lastId);

    TaskDict taskDict, sceneTaskDict;
    TaskDict newTaskDict, newSceneTaskDict;  // pushed since the last update

private:
    static int64_t GetTaskDictId(Component* behaviour, int64_t entityId);

    int currentTaskId = 1, currentIndex = 1;
};

}
