/*
 * Hands out and takes back instances of prefab templates, with one pool for each bundle path. A
 * request is served from the pool's parked instances if it has some, else from a template found in
 * the LRU cache, the preload manager or the resource cache, and else by a load. A pool that
 * nothing holds any more is dissolved and its template moves to the LRU cache, whose removal
 * action gives it back to the preload manager or unloads it. `Init` must run before the first
 * spawn, because a new pool is given the cache root.
 */
#include "entities/managers/entity_cache_manager.h"

#include "app/app_facade.h"
#include "app/const/scene_objects.h"
#include "core/game_log.h"
#include "entities/managers/entity_prefab_instance_pool.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "resources/caches/preload_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

std::vector<const Type*> EntityCacheManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void EntityCacheManager::Init()
{
    // Setting the capacity again also undoes an earlier `DisableLruCache`.
    lruCache.SetCapacity(KeptTemplates);
    lruCache.removeAction = Call(this, &EntityCacheManager::LRURemoveAction);
    poolClearMode = POOL_CLEAR_MODE::NO_ACTIVE_REF;
    if (cacheRoot) return;

    Ref<GameObject> root = GameObject::Find(GameConst::ENTITY_CACHE_ROOT);
    if (!root) {
        root = GameObject::Create(GameConst::ENTITY_CACHE_ROOT);
        // A scene load would otherwise destroy the root together with the instances below it.
        Scenes::KeepAcrossLoads(root.Get());
    }
    root->SetActive(false);
    cacheRoot = &root->transform();
}

void EntityCacheManager::Destroy()
{
    ForceClearCache();
}

Ref<GameObject> EntityCacheManager::TrySpawnInstance(const std::string& bundlePath, std::string_view assetName)
{
    Held<Pool> pool = nameToPool.Get(bundlePath);
    if (!pool) {
        // A kept template leaves the LRU cache in this lookup, so the new pool has to receive it.
        // The pool is made only after a hit, so that a miss leaves no empty pool behind.
        const Template found = TryGetExistAsset(bundlePath, assetName);
        if (!found.asset) return nullptr;
        pool = AddPool(bundlePath, assetName);
        pool->OnAssetLoaded(found.asset, found.isPreload);
    }
    if (const Ref<GameObject> parked = pool->TrySpawn()) return parked;

    const Ref<GameObject> preloaded = pool->TrySpawnFromPreload();
    // Reusing a parked instance leaves the total as it was, but one from the preload may raise it,
    // so the limit is checked on this path.
    if (preloaded) CheckCompactSpace();
    return preloaded;
}

void EntityCacheManager::SpawnInstance(const std::string& bundlePath, std::string_view assetName, SpawnCallback callback,
                                       bool syncSpawn)
{
    Held<Pool> pool = nameToPool.Get(bundlePath);
    if (!pool) pool = AddPool(bundlePath, assetName);
    // With nothing parked here a new instance will be needed, so room is made among all pools
    // first.
    if (pool->avaliableCount() == 0) CheckCompactSpace();
    if (pool->asset) return pool->RequestInstantiate({std::move(callback), syncSpawn});

    // The template is missing both before the first load and after a loss. Only the loss is logged
    // and cleared before loading again.
    if (pool->IsAssetLost()) {
        GameLog::DevError("asset引用为空,尝试重新加载assetName:{0}", assetName);
        pool->asset = nullptr;
    }
    RequestLoadAsset(*pool, std::move(callback), syncSpawn);
}

void EntityCacheManager::RequestLoadAsset(Pool& pool, SpawnCallback callback, bool syncSpawn)
{
    Pool::Request request{std::move(callback), syncSpawn};
    if (syncSpawn) pool.CancelAssetTask();
    // One load serves the whole pool: while it runs, further asynchronous requests just queue up.
    // A synchronous request can't wait for it and has cancelled it above.
    if (pool.assetTaskId != 0) {
        pool.AddRequest(std::move(request));
        return;
    }

    Template found = TryGetExistAsset(pool.bundlePath, pool.assetName);
    if (!found.asset && !syncSpawn) {
        pool.AddRequest(std::move(request));  // first: the template may come within the call
        // The callback holds the pool, so the pool is still there when the asset arrives, even if
        // it has left the map by then.
        AppFacade::resManager->LoadAssetAsync(
            pool.bundlePath, TypeOf<GameObject>(), pool.assetTaskId,
            [loading = Held(&pool)](Ref<Object> asset) { loading->OnAssetLoaded(asset.As<GameObject>(), false); },
            LoadSessionKey::Character);
        return;
    }
    if (!found.asset) found.asset = AppFacade::resManager->LoadAsset<GameObject>(pool.bundlePath, LoadSessionKey::Character);
    // A null template from a failed load is passed on too, so that the pool can answer the
    // request.
    pool.OnAssetLoaded(found.asset, found.isPreload, std::move(request));
}

EntityCacheManager::Template EntityCacheManager::TryGetExistAsset(const std::string& bundlePath, std::string_view assetName)
{
    // A kept template that was lent by the preload manager comes back without `isPreload`. Its id
    // stays in `preloadAssets`, so it still finds its way back to the lender when the LRU cache
    // drops it later.
    if (Ref<GameObject> kept; lruCache.TryGetAndRemove(bundlePath, kept) && kept) return {kept};
    if (const Ref<GameObject> preloaded = PreloadManager::Instance().TryGetPrefab(bundlePath)) return {preloaded, true};
    return {AppFacade::resManager->TryGetFromCache(bundlePath, assetName, TypeOf<GameObject>(), LoadSessionKey::Character)
                .As<GameObject>()};
}

void EntityCacheManager::CancelSpawn(const std::string& bundlePath, const SpawnCallback& callback)
{
    const Held<Pool> pool = nameToPool.Get(bundlePath);
    if (!pool) return;
    // The request may have been the last thing that kept the pool, hence the check after it.
    pool->CancelRequest(callback);
    CheckRemovePool(*pool);
}

bool EntityCacheManager::Despawn(const std::string& bundlePath, const Ref<GameObject>& instance)
{
    // This handle keeps the pool alive while `CheckRemovePool` may take it out of the map.
    const Held<Pool> pool = nameToPool.Get(bundlePath);
    if (!pool) {
        GameLog::DevError("对应的资源找不到对应的缓存池,bundlePath:{0}", bundlePath);
        return false;
    }
    const bool isReturned = pool->Despawn(instance);
    CheckRemovePool(*pool);
    return isReturned;
}

void EntityCacheManager::IncreaseIndirectRefCount(const std::string& bundlePath)
{
    // An unknown path makes no pool, so a reference counts only while the pool of the instance
    // exists.
    const Held<Pool> pool = nameToPool.Get(bundlePath);
    if (pool && !bundlePath.empty()) ++pool->indirectRefCount;
}

void EntityCacheManager::DecreaseIndirectRefCount(const std::string& bundlePath)
{
    const Held<Pool> pool = nameToPool.Get(bundlePath);
    if (!pool || bundlePath.empty()) return;
    // The count stops at 0, and a surplus call is logged. Reaching 0 may dissolve the pool.
    if (pool->indirectRefCount > 0)
        --pool->indirectRefCount;
    else
        GameLog::DevError("indirectRefCount不可再被减少,assetName{0}", pool->assetName);
    CheckRemovePool(*pool);
}

Held<EntityCacheManager::Pool> EntityCacheManager::AddPool(const std::string& bundlePath, std::string_view assetName)
{
    return nameToPool.Add(bundlePath, Make<Pool>(bundlePath, assetName, cacheRoot.Get()));
}

void EntityCacheManager::CheckRemovePool(Pool& pool)
{
    // The identity check spares a newer pool that has taken the same path.
    if (pool.CanRecycle() && nameToPool.Get(pool.bundlePath) == &pool) RemovePool(pool);
}

void EntityCacheManager::RemovePool(Pool& pool)
{
    // The pool leaves the map last, because its path and its preload flag are still read after
    // `Recycle`.
    if (const Ref<GameObject> asset = pool.Recycle()) RecycleAsset(pool.bundlePath, {asset, pool.fromPreload});
    nameToPool.Remove(pool.bundlePath);
}

void EntityCacheManager::RecycleAsset(const std::string& bundlePath, const Template& kept)
{
    // The LRU cache stores the asset alone, so the lender is remembered by id. This comes before
    // `Set`, which may drop an entry and then needs the id.
    if (kept.isPreload && !preloadAssets.insert(kept.asset.Id()).second)
        GameLog::DevError("asset引用计数有误 assetName:{0}", bundlePath);
    lruCache.Set(bundlePath, kept.asset);
}

void EntityCacheManager::LRURemoveAction(const std::string& bundlePath, const Ref<GameObject>& asset)
{
    // `erase` answers whether the template was lent and forgets it in one step, so it is returned
    // once per loan.
    if (preloadAssets.erase(asset.Id())) return PreloadManager::Instance().ReturnPrefab(bundlePath, asset);
    Ref<GameObject> released = asset;
    AppFacade::resManager->UnloadAsset(released, LoadSessionKey::Character);
}

void EntityCacheManager::ClearUnusedCache(bool checkAllCleared)
{
    if (poolClearMode != POOL_CLEAR_MODE::NO_ACTIVE_REF) return;
    bool wasForced = false;
    for (const auto& [path, pool] : nameToPool) {
        const bool isInUse = !pool->CanRecycle();
        if (isInUse && !checkAllCleared) continue;
        wasForced |= isInUse;
        RemovePool(*pool);
    }
    // Comes after the loop, because the dissolved pools have just put their templates into this
    // cache.
    lruCache.Clear();
    if (wasForced) GameLog::DevError("有未清理干净的资源引用,强制执行了instance销毁和asset回收");
}

void EntityCacheManager::ForceClearCache()
{
    for (const auto& [path, pool] : nameToPool) RemovePool(*pool);
    lruCache.Clear();
}

void EntityCacheManager::Setup(int limitSize)
{
    if (limitSize < curLimit) {
        // Lowering the limit from 60 to 40 with 50 instances gives an excess of 10. If the first
        // pool destroys 4 parked ones, the next is asked for 6. Raising the limit only stores it.
        int excess = GetTotalInstanceCount() - std::max(limitSize, 0);
        for (const auto& [path, pool] : nameToPool) excess -= pool->TryCompactInactiveByCount(excess);
    }
    curLimit = limitSize;
}

int EntityCacheManager::GetTotalInstanceCount() const
{
    int total = 0;
    for (const auto& [path, pool] : nameToPool) total += pool->instanceCount();
    return total;
}

void EntityCacheManager::CheckCompactSpace()
{
    // At 60 of 60, one parked instance is destroyed. If none is parked, the limit becomes 61 and
    // stays raised until the next `Setup`.
    if (GetTotalInstanceCount() >= curLimit && !TryCompactOne()) ++curLimit;
}

/// Takes from the pool that has been idle longest, or else from the one with the most parked instances.
bool EntityCacheManager::TryCompactOne()
{
    Pool *idlest = nullptr, *fullest = nullptr;
    for (const auto& [path, pool] : nameToPool) {
        if (pool->avaliableCount() == 0) continue;
        // A time of 0 doesn't count as idle: of pools with times 0, 30 and 12, the one with 12 is
        // chosen. On a tie the earlier pool in the map stays.
        if (pool->lastInactiveTime > 0 && (!idlest || pool->lastInactiveTime < idlest->lastInactiveTime)) idlest = pool.Get();
        if (!fullest || pool->avaliableCount() > fullest->avaliableCount()) fullest = pool.Get();
    }
    Pool* chosen = idlest ? idlest : fullest;
    return chosen && chosen->TryCompactInactiveByCount(1) > 0;
}

void EntityCacheManager::Describe(TypeBuilder<EntityCacheManager>& t)
{
    t.Name("Draxen.Manager.EntityCacheManager").Base<DZ::Core::BaseManager>();
    t.Method("ClearUnusedCache", &EntityCacheManager::ClearUnusedCache);
    t.Method("SetPoolClearMode", &EntityCacheManager::SetPoolClearMode);

    // Every instance gets its template's transforms back when it returns.
    t.Method("AddNeedInitBundleName", [](EntityCacheManager&, std::string_view) {});
    t.Method("RemoveNeedInitBundleName", [](EntityCacheManager&, std::string_view) {});
}

static const Registered<EntityCacheManager> registered;

}
