/*
 * Steps the registered task queues on each update and drops those that are gone or that throw.
 * Queues are kept by id and enter only between `Init` and `Destroy`.
 */
#include "entities/managers/entity_component_manager.h"

#include "character/model/tasks/task_queued_scheduler.h"
#include "core/game_log.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void EntityComponentManager::Destroy()
{
    isRunning = false;
    schedulers.Clear();
}

void EntityComponentManager::CommonUpdate()
{
    for (const auto& [id, scheduler] : schedulers) {
        // The try block stands inside the loop, so that one failing queue doesn't cost the others
        // their step.
        try {
            if (scheduler)
                scheduler->CommonUpdate();
            else
                schedulers.Remove(id);
        } catch (const std::exception& error) {
            GameLog::DevError("scheduler update fail:{0}", error.what());
            schedulers.Remove(id);
        }
    }
}

void EntityComponentManager::RegisterScheduler(Game::TaskQueuedScheduler* scheduler)
{
    // When an id comes twice, the first queue stays. Outside the running time the call is ignored
    // without a message.
    if (isRunning && !schedulers.TryAdd(scheduler->Id(), scheduler))
        GameLog::DevError("Duplicate register!!! TaskQueuedScheduler");
}

void EntityComponentManager::UnregisterScheduler(Game::TaskQueuedScheduler* scheduler)
{
    schedulers.Remove(scheduler->Id());
}

void EntityComponentManager::Describe(TypeBuilder<EntityComponentManager>& t)
{
    t.Name("Draxen.Manager.EntityComponentManager").Base<DZ::Core::BaseManager>();
}

static const Registered<EntityComponentManager> registered;

}
