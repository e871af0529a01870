#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <optional>
#include <vector>

namespace Draxen::Manager
{

/// The instances of one model-part template: those handed out, those parked for reuse, and the requests that wait for one.
/// `EntityCacheManager` finds the template and decides when the pool is dissolved.
class EntityPrefabInstancePool : public Shared
{
public:
    using SpawnCallback = Callback<void(Ref<GameObject> instance)>;

    struct Request {
        SpawnCallback callback;
        bool syncSpawn = false;
        bool isRunning = false;  // its instance is being made
        int taskId = 0;          // in the instantiate queue
        int64_t number = 0;      // rises with each one that has to wait
    };

    EntityPrefabInstancePool(std::string_view bundlePath, std::string_view assetName, Transform* cacheRoot);

    const std::string bundlePath, assetName;
    Ref<GameObject> asset;  // the template
    bool fromPreload = false;
    int64_t assetTaskId = 0;       // while the template is loading
    double lastInactiveTime = -1;  // since when nobody uses the pool; -1 while in use
    int indirectRefCount = 0;      // of objects that were built from its instances

    int avaliableCount() const { return static_cast<int>(inactiveInstances.size()); }
    int instanceCount() const { return static_cast<int>(activeInstances.size()) + avaliableCount(); }
    int activeRefCount() const { return static_cast<int>(activeInstances.size()) + indirectRefCount; }
    bool CanRecycle() const { return requestList.empty() && activeRefCount() < 1; }
    bool IsAssetLost() const { return asset.Id() && !asset; }  // destroyed under the pool

    /// Serves `request` and all that wait, or fails them when there is no template.
    void OnAssetLoaded(const Ref<GameObject>& loaded, bool isPreload, std::optional<Request> request = {});
    void CancelAssetTask();

    Ref<GameObject> TrySpawn();  // a parked instance
    Ref<GameObject> TrySpawnFromPreload();
    void RequestInstantiate(Request request);
    int64_t AddRequest(Request request);  // returns its number
    void CancelRequest(const SpawnCallback& callback);
    bool Despawn(const Ref<GameObject>& instance);

    int TryCompactInactiveByCount(int count);  // destroys up to that many parked instances; returns how many
    /// Ends the pool and returns its template. Waiting requests are dropped, instances still handed out are forgotten.
    Ref<GameObject> Recycle();

private:
    void StartAllInstantiateRequest();
    void HandleAssetLoadFailed(const std::optional<Request>& request);
    void InstantiateAsync(Request request);
    void OnAsyncInstantiate(int64_t number, const Ref<GameObject>& source, const Ref<GameObject>& instance, int taskId);
    void OnRequestDone(const Request& request, const Ref<GameObject>& instance);
    template <class Test>
    std::optional<Request> TakeRequest(Test test);

    void AddClone(const Ref<GameObject>& instance);
    void DestroyClone(const Ref<GameObject>& instance);

    const Ref<Transform> cacheRoot;
    std::vector<Ref<GameObject>> activeInstances, inactiveInstances;
    std::vector<Request> requestList;
    int64_t lastRequestNumber = 0;
    int preloadInstanceCounter = 0;  // instances that the preload manager still counts
    int maxCloneCounter = 0;
};

}
