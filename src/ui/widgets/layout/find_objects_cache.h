#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <unordered_set>
#include <vector>

namespace Draxen::PrefabInPrefab
{
class UIPrefabInPrefab;
}

namespace Draxen
{

/// Gives the components of a template small numbers, so that scripts needn't search for them.
class FindObjectsCache : public Component
{
public:
    int componentId = 0;  // the last one handed out
    // Entry i of each belongs to the same component.
    std::vector<Ref<Component>> componentList;
    std::vector<int> componentIdList;
    std::vector<Ref<PrefabInPrefab::UIPrefabInPrefab>> prefabInPrefabList;

    Ref<Component> GetComponentById(int id) const;  // null for an unknown one
    /// For building the lists: an id that is free or belongs to the object of `c`, else a new one.
    int AddOrGetComponentId(const Component& c, const std::unordered_set<int>& ignoreIdSet);

    static void Describe(TypeBuilder<FindObjectsCache>& t);

protected:
    void Awake() override;
};

}
