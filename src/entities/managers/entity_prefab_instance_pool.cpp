/*
 * Hands out instances of one template and parks them again when they come back. A request is
 * served from the parked instances first, then from the preload manager, and only then by making a
 * new instance, at once or through the asynchronous queue. Requests put in with AddRequest wait in
 * requestList until OnAssetLoaded brings the template or reports that there is none. An instance
 * is listed as active or as inactive, and lastInactiveTime notes when the last use ended. Recycle
 * ends the pool and gives the template back.
 */
#include "entities/managers/entity_prefab_instance_pool.h"

#include "app/app_facade.h"
#include "core/engine/pooled_copy.h"
#include "core/game_log.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/caches/preload_manager.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

static std::string NameOf(const Ref<GameObject>& object)
{
    return object ? object->name : "null";
}

EntityPrefabInstancePool::EntityPrefabInstancePool(std::string_view bundlePath, std::string_view assetName, Transform* cacheRoot)
    : bundlePath(bundlePath), assetName(assetName), cacheRoot(cacheRoot)
{}

/// Removes the first waiting request that passes the test.
template <class Test>
std::optional<EntityPrefabInstancePool::Request> EntityPrefabInstancePool::TakeRequest(Test test)
{
    // Requests are appended, so the first match is the oldest. It leaves the list before its
    // callback runs, so a callback that changes the list cannot meet the same request again.
    const auto found = std::ranges::find_if(requestList, test);
    if (found == requestList.end()) return {};
    Request request = std::move(*found);
    requestList.erase(found);
    return request;
}

void EntityPrefabInstancePool::OnAssetLoaded(const Ref<GameObject>& loaded, bool isPreload, std::optional<Request> request)
{
    asset = loaded;
    fromPreload = isPreload;
    // The load is over: a callback below that calls CancelAssetTask must find nothing to cancel.
    assetTaskId = 0;
    if (!asset) return HandleAssetLoadFailed(request);
    if (request) RequestInstantiate(std::move(*request));
    StartAllInstantiateRequest();
}

/// Each callback may add or cancel requests, or dissolve the pool, which leaves none to serve.
void EntityPrefabInstancePool::StartAllInstantiateRequest()
{
    while (auto request = TakeRequest([](const Request& r) { return !r.isRunning; })) RequestInstantiate(std::move(*request));
}

/// What the callbacks request in turn belongs to the next load.
void EntityPrefabInstancePool::HandleAssetLoadFailed(const std::optional<Request>& request)
{
    GameLog::DevError("EntityCacheManager.HandleAssetLoadFailed:{0}", bundlePath);
    // With requests 1 to 3 waiting, last is 3. A callback that calls AddRequest gets number 4,
    // which the loop leaves alone; without this limit a callback that always asks again would keep
    // the loop running forever.
    const int64_t last = lastRequestNumber;
    if (request) OnRequestDone(*request, nullptr);
    while (const auto waiting = TakeRequest([&](const Request& r) { return r.number <= last; })) OnRequestDone(*waiting, nullptr);
}

void EntityPrefabInstancePool::CancelAssetTask()
{
    if (assetTaskId != 0) AppFacade::resManager->CancelAssetAsyncTask(std::exchange(assetTaskId, 0));
}

Ref<GameObject> EntityPrefabInstancePool::TrySpawn()
{
    while (!inactiveInstances.empty() && !inactiveInstances.back()) TryCompactInactiveByCount(1);
    // Parked objects that were destroyed elsewhere have been dropped by now, so the one at the
    // back, the latest to be parked, is alive.
    if (inactiveInstances.empty()) return nullptr;

    const Ref<GameObject> instance = inactiveInstances.back();
    inactiveInstances.pop_back();
    activeInstances.push_back(instance);
    lastInactiveTime = -1;
    return instance;
}

Ref<GameObject> EntityPrefabInstancePool::TrySpawnFromPreload()
{
    const Ref<GameObject> instance = PreloadManager::Instance().TryGetInstance(bundlePath, false);
    if (!instance) return nullptr;
    // Counted so that DestroyClone can report it back to the preload manager later.
    ++preloadInstanceCounter;
    AddClone(instance);
    return instance;
}

// The callback runs before this returns, even for an asynchronous request, if a parked or
// preloaded instance is at hand.
void EntityPrefabInstancePool::RequestInstantiate(Request request)
{
    Ref<GameObject> instance = TrySpawn();
    if (!instance) instance = TrySpawnFromPreload();
    if (!instance) {
        if (!request.syncSpawn) return InstantiateAsync(std::move(request));
        instance = ResourcesManager::ResInstantiate(asset, cacheRoot.Get(), false);
        AddClone(instance);
    }
    OnRequestDone(request, instance);
}

void EntityPrefabInstancePool::InstantiateAsync(Request request)
{
    // Keeps StartAllInstantiateRequest from starting the same request twice.
    request.isRunning = true;
    const int64_t number = AddRequest(std::move(request));

    // The task holds the pool: an instance that arrives after the pool's end must still be destroyed.
    const int taskId = AppFacade::resManager->ResInstantiateAsyncExt(
        nullptr, asset, cacheRoot.Get(), false,
        [pool = Held(this), number](Ref<GameObject> source, Ref<GameObject> instance, int id) {
            pool->OnAsyncInstantiate(number, source, instance, id);
        });

    // Looked up again by number, because the request may have been served or cancelled during the
    // call, and changes to the vector can move its elements.
    const auto running = std::ranges::find(requestList, number, &Request::number);
    if (running != requestList.end()) running->taskId = taskId;
}

void EntityPrefabInstancePool::OnAsyncInstantiate(int64_t number, const Ref<GameObject>& source, const Ref<GameObject>& instance,
                                                  int taskId)
{
    // Recycle sets asset to null, so an instance of the former template that arrives late does not
    // match. It is destroyed without entering the pool's lists.
    if (source != asset) {
        GameLog::DevError("instance和asset不匹配, assetName:{0}, instanceName:{1}", assetName, NameOf(instance));
        return DestroyLater(instance.Get());
    }
    if (instance)
        AddClone(instance);
    else
        GameLog::DevError("实例化返回null，assetName:{0}, origin:{1}", assetName, NameOf(source));

    // A cancelled request is no longer in the list. Its instance is parked through Despawn, which
    // accepts it because AddClone has just listed it as active.
    if (const auto request = TakeRequest([&](const Request& r) { return r.number == number; }))
        return OnRequestDone(*request, instance);
    GameLog::DevError("找不到对应的实例请求, taskId:{0}", taskId);
    if (instance) Despawn(instance);
}

// A request without a callback just fills the pool: its instance is parked at once. A callback
// gets null when no instance could be made.
void EntityPrefabInstancePool::OnRequestDone(const Request& request, const Ref<GameObject>& instance)
{
    if (request.callback)
        request.callback(instance);
    else if (instance)
        Despawn(instance);
}

int64_t EntityPrefabInstancePool::AddRequest(Request request)
{
    // Numbers start at 1, so 0 marks a request that never had to wait.
    request.number = ++lastRequestNumber;
    requestList.push_back(std::move(request));
    lastInactiveTime = -1;
    return lastRequestNumber;
}

void EntityPrefabInstancePool::CancelRequest(const SpawnCallback& callback)
{
    // If several requests have an equal callback, this takes only the oldest.
    const auto request = TakeRequest([&](const Request& r) { return r.callback == callback; });
    // The task id is still 0 while the request waits for the template, and then there is nothing
    // in the queue to stop.
    if (request && request->taskId > 0) AppFacade::resManager->StopResInstantiateAsync(nullptr, request->taskId, 0);
}

bool EntityPrefabInstancePool::Despawn(const Ref<GameObject>& instance)
{
    const Ref<GameObject> returned = instance;  // switching it off may change the caller's reference
    // An instance returned twice is no longer active the second time and is refused, so it cannot
    // be parked twice.
    if (std::erase(activeInstances, returned) == 0) {
        GameLog::DevError("归还的实例不是由EntityCacheManager生成, assetName:{0}", assetName);
        return false;
    }
    if (returned && cacheRoot && PooledCopy::Shelve(*returned, cacheRoot.Get(), true))
        inactiveInstances.push_back(returned);
    else
        DestroyClone(returned);
    // The idle time starts only when no instance is out, no request waits and indirectRefCount is
    // 0.
    if (CanRecycle()) lastInactiveTime = Time::time;
    return true;
}

// Stops early when the parked ones run out: a count of 5 with 2 parked destroys and returns 2.
int EntityPrefabInstancePool::TryCompactInactiveByCount(int count)
{
    int destroyed = 0;
    for (; destroyed < count && !inactiveInstances.empty(); ++destroyed) {
        DestroyClone(inactiveInstances.back());
        inactiveInstances.pop_back();
    }
    return destroyed;
}

Ref<GameObject> EntityPrefabInstancePool::Recycle()
{
    CancelAssetTask();
    // The parked instances go first, so the count in the message below covers just those still
    // handed out.
    TryCompactInactiveByCount(avaliableCount());
    if (!activeInstances.empty()) {
        GameLog::DevError("CachePool.Recyle error, cloneCounter {0} maxCloneCounter {1} bundlePath {2} assetName {3} asset {4}",
                          instanceCount(), maxCloneCounter, bundlePath, assetName, asset ? asset->name : " null");
    }
    if (IsAssetLost()) GameLog::DevError("asset在回收前已被销毁, assetName:{0}", assetName);
    requestList.clear();
    activeInstances.clear();
    return std::exchange(asset, nullptr);
}

void EntityPrefabInstancePool::AddClone(const Ref<GameObject>& instance)
{
    activeInstances.push_back(instance);
    // The highest number of instances held at one time, for the message in Recycle.
    maxCloneCounter = std::max(maxCloneCounter, instanceCount());
    lastInactiveTime = -1;
}

void EntityPrefabInstancePool::DestroyClone(const Ref<GameObject>& instance)
{
    DestroyLater(instance.Get());
    // The count is not tied to particular instances. With 2 from the preload manager and 3 made
    // here, the first two destroyed, whichever they are, are reported back and the other three are
    // not.
    if (preloadInstanceCounter < 1) return;
    --preloadInstanceCounter;
    PreloadManager::Instance().ReturnInstance(bundlePath);
}

}
