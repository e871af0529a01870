#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "host/maths/vectors.h"

namespace Draxen::Manager
{

/// Sorts the character models by their distance to the main player, for everyone who serves the nearest first.
class InstanceSortManager : public DZ::Core::BaseManager
{
public:
    static constexpr int SORT_UPDATE_INTERVAL = 10;  // frames

    struct SortData {
        int instanceId = 0;  // of the model view
        float squareDistanceToMainPlayer = 0;
        Vector3 position;
        Ref<Transform> root;
    };

    void CommonLateUpdate() override;

    void RegistSortData(int instanceId, Transform* root);
    void UnregistSortData(int instanceId) { dataDic.Remove(instanceId); }
    void SetMainPlayerInstanceId(int instanceId) { mainPlayerInstanceId = instanceId; }
    bool IsMainPlayerInstanceId(int instanceId) const { return instanceId == mainPlayerInstanceId; }

    /// The main player's model, then the others from the nearest outwards. It is as of the last sort, so it may name models
    /// that have gone since.
    const std::vector<SortData>& GetCurSortInstanceIdList() const { return instanceSortDataList; }

    static void Describe(TypeBuilder<InstanceSortManager>& t);

private:
    OrderedMap<int, Ref<Transform>> dataDic;  // the models' roots
    std::vector<SortData> instanceSortDataList;
    int mainPlayerInstanceId = 0;
};

}
