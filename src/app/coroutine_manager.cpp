/*
 * Starts routines and files their handles by owner, in one map for components and another for
 * entities, so that equal ids on the two sides do not mix. `Begin` reserves the place and fills
 * it, `End` and `EndAll` take handles out before they stop them, and `CommonUpdate` drops the
 * handles of routines that finished by themselves.
 */
#include "app/coroutine_manager.h"

#include "app/app_facade.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

/// The first step runs at once. It may destroy the owner, which drops the list with the entry reserved here: then the routine is
/// stopped.
static RoutineRef Begin(CoroutineManager& manager, auto& coroutines, int64_t owner, Routine routine)
{
    if (!manager.gameObject().activeInHierarchy()) return {};
    // An empty handle marks the reserved place. It has to be there before the start, since its
    // absence afterwards is the sign that the owner has ended.
    coroutines[owner].emplace_back();
    const RoutineRef coroutine = manager.StartRoutine(std::move(routine));
    // Looked up afresh, because the first step may have changed the map and the list.
    if (const auto found = coroutines.find(owner); found != coroutines.end()) {
        // Whichever empty place comes first will do. If the first step begins another routine for
        // the same owner, there are two: the inner call fills one and the outer call the other.
        const auto place = std::ranges::find(found->second, RoutineRef());
        if (place != found->second.end()) {
            *place = coroutine;
            return coroutine;
        }
    }
    manager.StopRoutine(coroutine);
    return coroutine;
}

RoutineRef CoroutineManager::BeginCoroutine(Routine routine, DZBehaviour* owner)
{
    // Set before the start, so that an owner destroyed during the first step already reports its
    // end.
    if (owner) owner->destroyAction = GetClearAction();
    return BeginMonoCoroutine(std::move(routine), owner);
}

RoutineRef CoroutineManager::BeginMonoCoroutine(Routine routine, Component* owner)
{
    return owner ? Begin(*this, coroutineDict, owner->Id(), std::move(routine)) : StartRoutine(std::move(routine));
}

void CoroutineManager::EndCoroutine(const RoutineRef& coroutine, Component* owner)
{
    // Without an owner the id 0 is looked up. Where nothing is filed under it, the routine is
    // simply stopped.
    End(coroutineDict, owner ? owner->Id() : 0, coroutine);
}

void CoroutineManager::OnObjectDestroy(Component* owner)
{
    EndAll(coroutineDict, owner->Id());
    if (AppFacade::resManager) AppFacade::resManager->OnObjectDestroy(owner);
}

RoutineRef CoroutineManager::BeginEntityCoroutine(Routine routine, uint32_t owner)
{
    return Begin(*this, entityCoroutineDict, owner, std::move(routine));
}

void CoroutineManager::EndEntityCoroutine(const RoutineRef& coroutine, uint32_t owner)
{
    End(entityCoroutineDict, owner, coroutine);
}

void CoroutineManager::OnDestroyEntity(uint32_t owner)
{
    EndAll(entityCoroutineDict, owner);
    if (AppFacade::resManager) AppFacade::resManager->OnDestroyEntity(owner);
}

const Callback<void(DZ::Core::DZBehaviour*)>& CoroutineManager::GetClearAction()
{
    // Built at the first use and then handed out by reference, so one callback serves all owners.
    if (!clearAction) clearAction = Call(this, &CoroutineManager::OnObjectDestroy);
    return clearAction;
}

void CoroutineManager::CommonUpdate()
{
    // Counts owners, not routines: one owner with 300 routines adds 1. The warning ends nothing
    // and comes again at each look while the sum stays above 250.
    if (coroutineDict.size() + entityCoroutineDict.size() > 250)
        Log::Write(LogType::Warning, "CoroutineManager.CommonUpdate: too many coroutine");
    CheckCoroutineDict(coroutineDict);
    CheckCoroutineDict(entityCoroutineDict);
}

void CoroutineManager::End(Coroutines& coroutines, int64_t owner, const RoutineRef& coroutine)
{
    if (!coroutine) return;
    if (const auto found = coroutines.find(owner); found != coroutines.end()) {
        std::erase(found->second, coroutine);
        if (found->second.empty()) coroutines.erase(found);
    }
    StopRoutine(coroutine);
}

void CoroutineManager::EndAll(Coroutines& coroutines, int64_t owner)
{
    const auto ended = coroutines.extract(owner);  // what stops may begin and end others
    if (!ended) return;
    for (const RoutineRef& coroutine : ended.mapped()) StopRoutine(coroutine);
}

void CoroutineManager::CheckCoroutineDict(Coroutines& coroutines)
{
    for (auto owner = coroutines.begin(); owner != coroutines.end();) {
        std::erase_if(owner->second, [](const RoutineRef& coroutine) { return coroutine.finished(); });
        // `erase` returns the entry that follows, as the iterator to the erased one is no longer
        // valid.
        owner = owner->second.empty() ? coroutines.erase(owner) : std::next(owner);
    }
}

void CoroutineManager::Describe(TypeBuilder<CoroutineManager>& t)
{
    t.Name("Draxen.Manager.CoroutineManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<CoroutineManager> registered;

}
