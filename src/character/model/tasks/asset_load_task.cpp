/*
 * Fetches one asset through the resource manager, either at once from the cache or by a forced
 * load, or by an asynchronous request that a callback completes. `TrySkipRoutine` is tried first,
 * and `Routine` is for the case where it returned false. Both ways end in `Take`, which puts the
 * result in `held`, and `Destroy` cancels or unloads it.
 */
#include "character/model/tasks/asset_load_task.h"

#include "app/app_facade.h"
#include "resources/requests/async_request.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::LoadSessionKey;

void AssetLoadTaskBase::SetAssetInfo(std::string_view newBundlePath, std::string_view newAssetName, bool newForceSync)
{
    bundlePath = newBundlePath, assetName = newAssetName;
    forceSync = newForceSync;
    expired = false;
    // A load that isn't forced makes the queue wait a frame before its next record.
    limitRunCount = !forceSync;
}

bool AssetLoadTaskBase::TrySkipRoutine()
{
    if (bundlePath.empty()) return true;
    Manager::ResourcesManager& res = *AppFacade::resManager;
    // The cache is asked even for a forced load, which then loads only what the cache couldn't
    // give.
    Take(res.TryGetFromCache(bundlePath, assetName, type, LoadSessionKey::InvalidKey));
    if (forceSync && !held) Take(res.LoadAsset(bundlePath, type, assetName, LoadSessionKey::InvalidKey));
    return forceSync || held;
}

Routine AssetLoadTaskBase::Routine()
{
    if (bundlePath.empty()) co_return;
    const auto request = Make<Load::SimpleRequestEnumerator>();
    AppFacade::resManager->LoadAssetAsync(bundlePath, assetName, type, asyncTaskId,
                                          Call(this, &AssetLoadTaskBase::OnAssetLoaded, request), LoadSessionKey::InvalidKey);
    // No callback is left to finish the request in this case, so the await below would never end.
    if (asyncTaskId == 0) request->done = true;  // it came at once, or nothing can be loaded yet
    co_await request;
}

void AssetLoadTaskBase::OnAssetLoaded(const Held<Load::SimpleRequestEnumerator>& request, Ref<Object> loaded)
{
    asyncTaskId = 0;
    request->done = true;
    Take(loaded);
}

void AssetLoadTaskBase::Take(const Ref<Object>& loaded)
{
    held = loaded && loaded.TypeOf()->Is(type) ? loaded : nullptr;
}

void AssetLoadTaskBase::Destroy()
{
    // The id is zeroed before the call, so a second `Destroy` has nothing to cancel.
    if (asyncTaskId != 0) AppFacade::resManager->CancelAssetAsyncTask(std::exchange(asyncTaskId, 0));
    expired = true;
    if (held) AppFacade::resManager->UnloadAsset(held, LoadSessionKey::InvalidKey);
}

void AssetLoadTaskBase::Recycle()
{
    Destroy();
    OnRecycleAfterDestroy();
}

void AssetLoadTaskBase::OnRecycleAfterDestroy()
{
    limitRunCount = forceSync = false;
    bundlePath.clear();
    assetName.clear();
}

}
