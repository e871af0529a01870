/*
 * Rebuilds, at fixed frame intervals, a list of the registered model roots ordered by distance to
 * the main player. Models come and go in dataDic at any time, but the list changes only in
 * CommonLateUpdate.
 */
#include "entities/managers/instance_sort_manager.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::Manager
{

void InstanceSortManager::CommonLateUpdate()
{
    if (dataDic.IsEmpty() || Time::frameCount % SORT_UPDATE_INTERVAL != 0) return;
    const auto me = AppFacade::me();
    if (!me) return;

    const Vector3 center = me->positionAgent->position();
    std::vector<SortData>& list = instanceSortDataList;
    list.clear();
    for (const auto& [instanceId, root] : dataDic) {
        if (instanceId == mainPlayerInstanceId || !root) continue;
        const Vector3 position = root->position();
        list.push_back({instanceId, (position - center).SquaredLength(), position, root});
    }
    // Squared distances give the same order without a square root: 3 and 4 compare as 9 and 16.
    std::ranges::sort(list, {}, &SortData::squareDistanceToMainPlayer);
    // Put in after the sort, so the main player leads even if another model stands at distance 0.
    // If his model is not registered, the list starts with the nearest other.
    if (const Ref<Transform>* root = dataDic.Find(mainPlayerInstanceId))
        list.insert(list.begin(), {mainPlayerInstanceId, 0, center, *root});
}

void InstanceSortManager::RegistSortData(int instanceId, Transform* root)
{
    dataDic.Set(instanceId, root);
}

void InstanceSortManager::Describe(TypeBuilder<InstanceSortManager>& t)
{
    t.Name("Draxen.Manager.InstanceSortManager").Base<DZ::Core::BaseManager>();
}

static const Registered<InstanceSortManager> registered;

}
