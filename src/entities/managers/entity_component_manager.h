#pragma once

#include "app/base_manager.h"
#include "character/model/names.h"
#include "core/containers/ordered_map.h"

namespace Draxen::Manager
{

/// Steps the task queues of all character models.
class EntityComponentManager : public DZ::Core::BaseManager
{
public:
    void Init() override { isRunning = true; }
    void Destroy() override;
    void CommonUpdate() override;  // a queue whose step throws is dropped

    void RegisterScheduler(Game::TaskQueuedScheduler* scheduler);
    void UnregisterScheduler(Game::TaskQueuedScheduler* scheduler);

    static void Describe(TypeBuilder<EntityComponentManager>& t);

private:
    OrderedMap<int, Ref<Game::TaskQueuedScheduler>> schedulers;  // the queues of the models, by id
    bool isRunning = false;                                      // nothing registers before `Init` or after `Destroy`
};

}
