#pragma once

#include "app/base_manager.h"
#include "character/model/names.h"
#include "core/ordered_map.h"

namespace Draxen::Manager
{

/// Updates the components of entities.
class EntityComponentManager : public DZ::Core::BaseManager
{
public:
    void CommonUpdate() override;

    void RegisterScheduler(Game::TaskQueuedScheduler* scheduler);
    void UnregisterScheduler(Game::TaskQueuedScheduler* scheduler);
    int schedulerCount() const { return schedulers.Count(); }

    static void Describe(TypeBuilder<EntityComponentManager>& t);

private:
    OrderedMap<int, Ref<Game::TaskQueuedScheduler>> schedulers;  // the queues of the models, by id
};

}
