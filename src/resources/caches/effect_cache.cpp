/*
 * Hands out copies of effect templates and takes them back for reuse. TryGet answers at once, with
 * an idle copy or, if forced, a new one; GetNew serves an owner's effect generator, after an
 * asynchronous load when there is no pool yet. Requests that arrive during that load wait in the
 * pool until OnPrefabLoaded passes them to Deliver. Either way the items return through the same
 * pools.
 */
#include "resources/caches/effect_cache.h"

#include "app/app_facade.h"
#include "core/engine/pooled_copy.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "effects/components/effect_level_setting.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "host/scene/game_object.h"
#include "resources/caches/preload_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Load
{

using Game::EffectGenerator;
using Manager::PreloadManager;

void EffectItem::SetObject(const Ref<GameObject>& made)
{
    InstanceItem::SetObject(made);
    setting = made->GetComponent<EffectLevel::EffectLevelSetting>();
    PooledCopy::Note(*made);
}

/// An effect and its less detailed form share a pool, which holds the one that was asked for first.
static std::string KeyOf(std::string_view path)
{
    return path.starts_with(EffectCache::EFF_LOD_TYPE) ? Replace(path, EffectCache::EFF_LOD_TYPE, "") : std::string(path);
}

// "prefabs_lod/fire" gives "effect/prefabs_lod/fire.prefab" and "fire" gives
// "effect/prefabs/fire.prefab", while KeyOf makes "fire" of both.
static std::string AssetPathOf(std::string_view path)
{
    const bool isLod = path.starts_with(EffectCache::EFF_LOD_TYPE);
    return std::string(isLod ? EffectCache::EFF_LOD_PREFIX : EffectCache::EFF_PREFIX) +
           KeyOf(path).append(EffectCache::EFF_POSTFIX);
}

Held<EffectCache::EffectPool> EffectCache::Find(std::string_view path) const
{
    const auto found = pools.find(KeyOf(path));
    return found == pools.end() ? nullptr : found->second.As<EffectPool>();
}

Held<EffectItem> EffectCache::TryGet(std::string_view path, bool forceSync)
{
    Held<EffectPool> pool = Find(path);
    if (!pool) {
        PreloadManager& preloaded = PreloadManager::Instance();
        const Ref<GameObject> prefab =
            forceSync ? preloaded.GetPrefab(AssetPathOf(path)) : preloaded.TryGetPrefab(AssetPathOf(path));
        // No pool is made here, so a later call looks again. A forced call adds one even after a
        // failed load, which spares further loads until the pool is dropped, as by ForgetMissing.
        if (!prefab && !forceSync) return nullptr;
        pool = AddPool<EffectPool>(KeyOf(path), AssetPathOf(path));
        pool->prefab = prefab;
    }
    return pool->loading ? nullptr : TryGetFromPool(*pool, forceSync);
}

Held<EffectItem> EffectCache::TryGetFromPool(EffectPool& pool, bool syncInstantiate)
{
    const Held<InstanceItem> idle = TakeIdle(pool);
    if (idle || !syncInstantiate) return idle.As<EffectItem>();
    const Ref<GameObject> made = PreloadManager::Instance().GetInstance(pool.assetPath, pool.prefab);
    if (!made) return nullptr;
    const auto item = Make<EffectItem>(pool);
    item->SetObject(made);
    return item;
}

void EffectCache::GetNew(std::string_view path, const Held<Game::EffectData>& effectData, int ownerId)
{
    Held<EffectPool> pool = Find(path);
    if (pool && !pool->loading) return Deliver(*pool, {effectData, ownerId});
    const bool isNew = !pool;
    if (isNew) {
        pool = AddPool<EffectPool>(KeyOf(path), AssetPathOf(path));
        pool->loading = true;
    }
    // Queued before the load starts, so the request is there even if the answer comes at once.
    // Three requests in a row share one load.
    pool->waiting.push_back({effectData, ownerId});
    if (isNew) PreloadManager::Instance().LoadPrefabAsync(pool->assetPath, Call(this, &EffectCache::OnPrefabLoaded, pool));
}

void EffectCache::OnPrefabLoaded(const Held<EffectPool>& pool, Ref<Object> asset)
{
    pool->prefab = asset.As<GameObject>();
    // Cleared before the requests are served: a generator that asks for the effect again is then
    // served directly, not put in a queue that no load would empty.
    pool->loading = false;
    if (!pool->prefab) GameLog::DevError("LoadPrefabAsync Error {0}", pool->assetPath);
    for (const Request& request : std::exchange(pool->waiting, {}))
        Guarded("EffectCache.GetNew Error ", [&] { Deliver(*pool, request); });
}

void EffectCache::Deliver(EffectPool& pool, const Request& request)
{
    // The asynchronous way makes a new copy. The other, also taken without a template, prefers an
    // idle one, makes nothing for an owner without a generator, and may deliver none.
    if (AppFacade::resManager->useRealAsyncLoad() && TryInstantiateAsync(pool, request)) return;
    if (const Held<EffectGenerator> generator = AppFacade::effectManager->GetGenerator(request.ownerId))
        generator->OnEffectItemLoaded(TryGetFromPool(pool, true), request.effectData);
}

/// The item counts from the start, which keeps the template. It ends with the task when that is stopped.
bool EffectCache::TryInstantiateAsync(EffectPool& pool, const Request& request)
{
    if (!pool.prefab) {
        GameLog::Error("EffectCache.TryInstantiateAsync error, prefab null, {0} {1}", request.ownerId, pool.assetPath);
        return false;
    }
    // The callback holds the item. Dropped before it has an object, the item lowers the pool's
    // counts without reporting a destroyed copy to the preload manager.
    auto onInstantiated = Call(this, &EffectCache::OnInstantiated, pool.assetPath, Make<EffectItem>(pool), request);
    AppFacade::resManager->ResInstantiateAsync(nullptr, pool.prefab, nullptr, false, std::move(onInstantiated), request.ownerId);
    return true;
}

void EffectCache::OnInstantiated(const std::string& assetPath, const Held<EffectItem>& item, const Request& request,
                                 Ref<GameObject> instance)
{
    if (!instance) return;
    item->SetObject(instance);
    // The preload manager didn't make this copy and has to be told, since the item will later
    // report it as destroyed.
    PreloadManager::Instance().AddInstance(assetPath);
    if (const Held<EffectGenerator> generator = AppFacade::effectManager->GetGenerator(request.ownerId))
        generator->OnEffectItemLoaded(item, request.effectData);
    else
        Return(item);
}

void EffectCache::ForgetMissing()
{
    // Erased directly, as there is no template to give back. A loading pool has none either, but
    // its requests still wait.
    std::erase_if(pools, [](const auto& entry) { return !entry.second->prefab && !entry.second->loading; });
}

/// An idle effect of the template used longest ago; without any, a template that has no copies.
bool EffectCache::TryRemoveOneItem()
{
    Held<InstancePool> oldestIdle, oldestEmpty;
    std::string emptyKey;
    for (const auto& [key, pool] : pools) {
        if (!pool->availableItems.empty()) {
            if (!oldestIdle || pool->hit < oldestIdle->hit) oldestIdle = pool;
        } else if (pool->itemCount == 0 && !pool->loading && (!oldestEmpty || pool->hit < oldestEmpty->hit)) {
            oldestEmpty = pool;
            // RemovePool needs the map key, which differs from the asset path here: "fire" against
            // "effect/prefabs/fire.prefab".
            emptyKey = key;
        }
    }
    if (oldestIdle)
        DestroyIdle(*oldestIdle, oldestIdle->availableItems.size() - 1);
    else if (oldestEmpty)
        RemovePool(emptyKey);
    // Also true after a template went, though that frees no copy: when copies in use alone exceed
    // the budget, ShrinkPool goes on until the unused templates are gone.
    return oldestIdle || oldestEmpty;
}

}
