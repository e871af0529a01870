/*
 * Counts copies and moves them between their users and the idle queues. An item raises the counts
 * of its pool and of the whole cache when constructed, and Forget lowers both. TakeIdle and Park
 * are the two directions; after parking, ShrinkPool asks the derived cache to give something up
 * until the budget is met or it declines.
 */
#include "resources/caches/instance_pools.h"

#include "core/engine/pooled_copy.h"
#include "host/scene/game_object.h"
#include "resources/caches/preload_manager.h"

namespace Draxen::Load
{

using Manager::PreloadManager;

InstanceItem::InstanceItem(InstancePool& pool) : owner(&pool)
{
    ++pool.itemCount;
    ++*pool.allCount;
}

void InstanceItem::SetObject(const Ref<GameObject>& made)
{
    targetObj = made;
    target = &made->transform();
}

// Clearing `owner` makes this work once, so the destructor may follow an earlier call.
void InstanceItem::Forget(bool isDestroyed)
{
    if (!owner) return;
    --owner->itemCount;
    --*owner->allCount;
    if (isDestroyed && PreloadManager::HasInstance()) PreloadManager::Instance().ReturnInstance(owner->assetPath);
    owner = nullptr;
}

void InstancePools::Setup(int newMaxCount, Transform* root)
{
    spawnRoot = root;
    maxCount = newMaxCount;
    ShrinkPool();
}

Held<InstanceItem> InstancePools::TakeIdle(InstancePool& pool)
{
    // Stamped even when no copy is idle, as the request is what counts as use.
    pool.hit = ++hitCounter;
    while (!pool.availableItems.empty()) {
        const Held<InstanceItem> item = pool.availableItems.front();
        pool.availableItems.pop_front();
        if (!item->targetObj) {  // destroyed elsewhere
            item->Forget(true);
            continue;
        }
        item->isPooled = false;
        item->targetObj->SetActive(true);
        return item;
    }
    return nullptr;
}

void InstancePools::Park(const Held<InstanceItem>& item, bool deactivate)
{
    // A second return, or one after Detach, is ignored; else the copy would be queued twice or
    // without being counted.
    if (!item || item->isPooled || !item->owner) return;
    if (!item->targetObj) return item->Forget(true);
    item->isPooled = true;
    if (!PooledCopy::Shelve(*item->targetObj, spawnRoot.Get(), deactivate)) {
        Destroy(item->targetObj.Get());
        return item->Forget(true);
    }
    item->owner->availableItems.push_back(item);
    ShrinkPool();
}

void InstancePools::Detach(const Held<InstanceItem>& item)
{
    if (item && !item->isPooled) item->Forget(false);
}

void InstancePools::DestroyIdle(InstancePool& pool, size_t keep)
{
    while (pool.availableItems.size() > keep) {
        const Held<InstanceItem> item = pool.availableItems.front();
        pool.availableItems.pop_front();
        Destroy(item->targetObj.Get());
        item->Forget(true);
    }
}

void InstancePools::RemovePool(const std::string& key)
{
    const auto removed = pools.extract(key);
    // The extracted node keeps the pool alive, even where `key` is that pool's own `assetPath`.
    if (removed) PreloadManager::Instance().ReturnPrefab(removed.mapped()->assetPath, removed.mapped()->prefab);
}

void InstancePools::ShrinkPool()
{
    while (Count() > maxCount && TryRemoveOneItem()) {}
}

void InstancePools::Clear(bool removePrefab)
{
    const auto all = pools;  // a copy, as the end of one instance may give back others
    for (const auto& [key, pool] : all) {
        DestroyIdle(*pool, 0);
        if (!removePrefab || pool->loading) continue;
        // The idle copies are gone by now, so a count above 0 means copies in use.
        pool->itemCount > 0 ? OnKept(*pool) : RemovePool(key);
    }
}

}
