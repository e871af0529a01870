/*
 * Serves copies of templates at once, by asset path. Both Get methods go through PoolOf, which
 * makes the pool and loads its template where needed, then take an idle copy or ask the preload
 * manager for one. Return parks a copy or lets it go for good. When copies exceed the budget,
 * TryRemoveOneItem picks what is given up.
 */
#include "resources/caches/instance_cache.h"

#include "core/game_log.h"
#include "host/scene/game_object.h"
#include "resources/caches/preload_manager.h"

namespace Draxen::Load
{

using Manager::PreloadManager;

Held<InstancePool> InstanceCache::PoolOf(std::string_view assetPath)
{
    const std::string path(assetPath);
    const auto found = pools.find(path);
    const Held<InstancePool> pool = found == pools.end() ? AddPool<InstancePool>(path, path) : found->second;
    // Also true after a failed load, so each Get tries that again.
    if (!pool->prefab) {
        DestroyIdle(*pool, 0);  // what they show has gone with their template
        pool->prefab = PreloadManager::Instance().GetPrefab(assetPath);
    }
    return pool;
}

Held<InstanceItem> InstanceCache::Get(std::string_view assetPath)
{
    const Held<InstancePool> pool = PoolOf(assetPath);
    if (const Held<InstanceItem> idle = TakeIdle(*pool)) return idle;
    if (const auto made = PreloadManager::Instance().GetInstance(assetPath, pool->prefab)) return Add(*pool, made);
    GameLog::Error("InstanceItem.TryGetFromPool load {0} failed {1}", assetPath, static_cast<bool>(pool->prefab));
    return nullptr;
}

Held<InstanceItem> InstanceCache::Get(std::string_view assetPath, Transform* parent, bool worldPositionStays)
{
    const Held<InstancePool> pool = PoolOf(assetPath);
    if (const Held<InstanceItem> idle = TakeIdle(*pool)) {
        // An idle copy is already active here and may stand elsewhere; a new one is requested with
        // its parent straight away.
        if (idle->target->parent() != parent) idle->target->SetParent(parent, worldPositionStays);
        return idle;
    }
    const auto made = PreloadManager::Instance().GetInstance(assetPath, pool->prefab, parent, worldPositionStays);
    if (made) return Add(*pool, made);
    GameLog::Error("InstanceItem.TryGetFromPool load {0} failed", assetPath);
    return nullptr;
}

Held<InstanceItem> InstanceCache::Add(InstancePool& pool, const Ref<GameObject>& made)
{
    const auto item = Make<InstanceItem>(pool);
    item->SetObject(made);
    return item;
}

void InstanceCache::Return(const Held<InstanceItem>& item, ReturnOption option)
{
    if (option == ReturnOption::DetachGO)
        Detach(item);
    else
        Park(item, option == ReturnOption::Deactive);
}

void InstanceCache::Clear(const std::string& assetPath, int count, bool removePrefab)
{
    const auto found = pools.find(assetPath);
    if (found == pools.end()) return;
    const Held<InstancePool> pool = found->second;
    // With 5 idle copies, a `count` of 3 destroys 2 and a negative one destroys all 5. Idle copies
    // that stay also keep the template, even with `removePrefab`.
    DestroyIdle(*pool, static_cast<size_t>(std::max(count, 0)));
    if (removePrefab && pool->itemCount == 0) RemovePool(assetPath);
}

/// Only the template used longest ago gives up a copy: while all of its copies are in use, the others stay too.
bool InstanceCache::TryRemoveOneItem()
{
    const auto isOlder = [](const auto& a, const auto& b) { return a.second->hit < b.second->hit; };
    const auto oldest = std::ranges::min_element(pools, isOlder);
    if (oldest == pools.end()) return false;
    const Held<InstancePool> pool = oldest->second;
    if (!pool->availableItems.empty()) {
        DestroyIdle(*pool, pool->availableItems.size() - 1);
        return true;
    }
    if (pool->itemCount == 0) RemovePool(pool->assetPath);
    // False even when the template went, as no copy was freed. ShrinkPool then stops, and the next
    // oldest has its turn at a later call.
    return false;
}

void InstanceCache::OnKept(const InstancePool& pool)
{
    // Clear has destroyed the idle copies by now, so those still counted are in use.
    GameLog::DevError("InstanceCache.DeepClear error, go count > 0, {0}", pool.assetPath);
}

}
