#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Pools entity templates and their instances.
class EntityCacheManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    using SpawnCallback = Callback<void(Ref<GameObject> instance)>;

    // TODO(entities/managers): pool the instances, load over frames, and unload the templates
    Ref<GameObject> TrySpawnInstance(const std::string& bundlePath, std::string_view assetName) { return nullptr; }
    void SpawnInstance(const std::string& bundlePath, std::string_view assetName, SpawnCallback callback, bool syncSpawn);
    void CancelSpawn(const std::string& bundlePath, const SpawnCallback& callback) {}
    bool Despawn(const std::string& bundlePath, const Ref<GameObject>& instance);
    void IncreaseIndirectRefCount(const std::string& bundlePath) {}
    void DecreaseIndirectRefCount(const std::string& bundlePath) {}
    int GetTotalInstanceCount() const { return instanceCount; }
    Ref<Transform> entityCacheRoot() const { return cacheRoot; }
    void ClearUnusedCache(bool checkAllCleared) {}

    static void Describe(TypeBuilder<EntityCacheManager>& t);

private:
    Ref<Transform> cacheRoot;
    int instanceCount = 0;
};

}
