#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Manager
{

/// Runs routines on behalf of components and entities: they go on while their owner is inactive and stop when it ends.
class CoroutineManager : public DZ::Core::BaseMonoManager
{
public:
    using DZBehaviour = DZ::Core::DZBehaviour;

    static constexpr float CHECK_TIME = 19;  // seconds between two looks for finished ones

    // All answer an empty handle while the manager's object is inactive. Without an owner a routine runs until it ends.
    RoutineRef BeginCoroutine(Routine routine, DZBehaviour* owner = nullptr);
    RoutineRef BeginMonoCoroutine(Routine routine, Component* owner);  // the owner calls `OnObjectDestroy` itself
    void EndCoroutine(const RoutineRef& coroutine, Component* owner = nullptr);
    void OnObjectDestroy(Component* owner);

    // By the `Id()` of the entity, not by the `id` that the logic gave it.
    RoutineRef BeginEntityCoroutine(Routine routine, uint32_t owner);
    void EndEntityCoroutine(const RoutineRef& coroutine, uint32_t owner);
    void OnDestroyEntity(uint32_t owner);

    /// For `destroyAction` of those that own queued instantiations.
    const Callback<void(DZBehaviour*)>& GetClearAction();

    void CommonUpdate() override;

    static void Describe(TypeBuilder<CoroutineManager>& t);

private:
    using Coroutines = std::unordered_map<int64_t, std::vector<RoutineRef>>;

    void End(Coroutines& coroutines, int64_t owner, const RoutineRef& coroutine);
    void EndAll(Coroutines& coroutines, int64_t owner);
    static void CheckCoroutineDict(Coroutines& coroutines);

    Coroutines coroutineDict;        // by the component's id
    Coroutines entityCoroutineDict;  // by the entity's id
    Callback<void(DZBehaviour*)> clearAction;
};

}
