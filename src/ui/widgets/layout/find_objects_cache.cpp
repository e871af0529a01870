/*
 * Looks up components by number in two parallel lists and keeps the entries of nested templates
 * current. On waking it tells each listed placeholder its index, and the placeholder's Init writes
 * its instance into that entry of `componentList`. So entry i of `prefabInPrefabList` must belong
 * to entry i of `componentList`, and this Awake must run before that Init.
 */
#include "ui/widgets/layout/find_objects_cache.h"

#include "host/object/describe.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"

namespace Draxen
{

void FindObjectsCache::Awake()
{
    for (size_t i = 0; i < prefabInPrefabList.size(); ++i) {
        if (prefabInPrefabList[i]) prefabInPrefabList[i]->RegisterFindObjectsCache(this, static_cast<int>(i));
    }
}

Ref<Component> FindObjectsCache::GetComponentById(int id) const
{
    const auto found = std::ranges::find(componentIdList, id);
    return found == componentIdList.end() ? nullptr : componentList.at(static_cast<size_t>(found - componentIdList.begin()));
}

int FindObjectsCache::AddOrGetComponentId(const Component& c, const std::unordered_set<int>& ignoreIdSet)
{
    for (size_t i = 0; i < componentList.size(); ++i) {
        const Ref<Component>& listed = componentList[i];
        const int id = componentIdList.at(i);
        // Only the object counts, so a second component on it gets the same id unless the caller
        // ignores the first one. Neither list grows here: adding the pair is left to the caller.
        if (!ignoreIdSet.contains(id) && (!listed || &listed->gameObject() == &c.gameObject())) return id;
    }
    return ++componentId;
}

void FindObjectsCache::Describe(TypeBuilder<FindObjectsCache>& t)
{
    t.Name("FindObjectsCache").Base<Component>();
    t.Method("AddOrGetComponentId", [](FindObjectsCache& cache, const Component& c, std::vector<int> ignoredIds) {
        return cache.AddOrGetComponentId(c, {ignoredIds.begin(), ignoredIds.end()});
    });
    t.Method("GetComponentById", &FindObjectsCache::GetComponentById);
    t.Saved("componentId", &FindObjectsCache::componentId);
    t.Saved("componentList", &FindObjectsCache::componentList);
    t.Saved("componentIdList", &FindObjectsCache::componentIdList);
    t.Saved("prefabInPrefabList", &FindObjectsCache::prefabInPrefabList);
}

static const Registered<FindObjectsCache> registered;

}
