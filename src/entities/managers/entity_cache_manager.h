#pragma once

#include "app/base_manager.h"
#include "core/containers/lru_cache.h"
#include "core/containers/ordered_map.h"
#include "host/object/no_case.h"

#include <set>

namespace Draxen::Manager
{

class EntityPrefabInstancePool;

/// Pools the instances of the templates that character models are built from. A pool lives while it has instances handed
/// out, indirect references or waiting requests; its template then stays a while for the next pool.
class EntityCacheManager : public DZ::Core::BaseManager
{
public:
    using SpawnCallback = Callback<void(Ref<GameObject> instance)>;  // none when the template can't be loaded

    enum class POOL_CLEAR_MODE : int { NO_ACTIVE_REF, DONT_AUTO_CLEAR };

    static constexpr int DEFAULT_INSTANCE_LIMIT = 60;

    std::vector<const Type*> GetDeps() override;
    void Init() override;
    void Destroy() override;

    /// The limit is soft: it only decides when parked instances are destroyed, and rises when there are none.
    void Setup(int limitSize);
    int GetTotalInstanceCount() const;
    Ref<Transform> entityCacheRoot() const { return cacheRoot; }  // inactive: it hides what stands below it

    // ---- The caller parents and activates an instance, and returns it by `Despawn` instead of destroying it.
    Ref<GameObject> TrySpawnInstance(const std::string& bundlePath, std::string_view assetName);  // loads and makes nothing
    void SpawnInstance(const std::string& bundlePath, std::string_view assetName, SpawnCallback callback, bool syncSpawn);
    void CancelSpawn(const std::string& bundlePath, const SpawnCallback& callback);
    bool Despawn(const std::string& bundlePath, const Ref<GameObject>& instance);

    // What was built from an instance keeps the pool and its template by these.
    void IncreaseIndirectRefCount(const std::string& bundlePath);
    void DecreaseIndirectRefCount(const std::string& bundlePath);

    void ClearUnusedCache(bool checkAllCleared);  // with it, also the pools that are still in use
    void ForceClearCache();
    void SetPoolClearMode(int mode) { poolClearMode = static_cast<POOL_CLEAR_MODE>(mode); }
    void DisableLruCache() { lruCache.SetCapacity(0); }

    static void Describe(TypeBuilder<EntityCacheManager>& t);

private:
    using Pool = EntityPrefabInstancePool;

    struct Template {
        Ref<GameObject> asset;
        bool isPreload = false;
    };

    static constexpr int KeptTemplates = 50;

    Held<Pool> AddPool(const std::string& bundlePath, std::string_view assetName);
    void CheckRemovePool(Pool& pool);
    void RemovePool(Pool& pool);

    Template TryGetExistAsset(const std::string& bundlePath, std::string_view assetName);
    void RequestLoadAsset(Pool& pool, SpawnCallback callback, bool syncSpawn);
    void RecycleAsset(const std::string& bundlePath, const Template& kept);
    void LRURemoveAction(const std::string& bundlePath, const Ref<GameObject>& asset);

    void CheckCompactSpace();
    bool TryCompactOne();

    OrderedMap<std::string, Held<Pool>, NoCase, NoCase> nameToPool;        // by bundle path
    Game::LRUCache<std::string, Ref<GameObject>> lruCache{KeptTemplates};  // templates of dissolved pools
    std::set<int> preloadAssets;                                           // ids of those that the preload manager lent
    int curLimit = DEFAULT_INSTANCE_LIMIT;
    POOL_CLEAR_MODE poolClearMode = POOL_CLEAR_MODE::NO_ACTIVE_REF;
    Ref<Transform> cacheRoot;
};

}
