/*
 * Carries each load from waiting for its bundle to its callback, one step per update. An asset
 * load waits until the bundle is open, takes a loading token, starts the engine's request and,
 * once that is done, hands the assets to Deliver, or to the cancel hook if it was cancelled.
 */
#include "resources/bundles/asset_bundle_load_operation.h"

#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "update/dz_manager.h"

namespace Draxen::Load::AssetBundles
{

void AssetBundleLoadLevelOperation::CommonUpdate()
{
    // A bundle that was given up ends the wait too, and the callback gets only the level's name
    // either way.
    if (!bundle->IsReady() && !bundle->IsGivenUp()) return;
    isDone = true;
    Guarded("FireCallback ", [this] { callback(levelName); });
}

void AssetBundleLoadAssetOperation::CommonUpdate()
{
    if (!request) {
        if (bundle->IsGivenUp()) return Finish({});
        // The token is asked for last, so loads that still wait for a file take up none. When it
        // is refused, the next update tries again.
        if (!bundle->IsReady() || !AssetBundleManager::RequestLoadingToken(id)) return;
        request = Load(*bundle->assetBundle);
    }
    if (request->isDone()) Finish(request->allAssets());
}

void AssetBundleLoadAssetOperation::Finish(const std::vector<Ref<Object>>& assets)
{
    isDone = true;
    if (!isCanceled) return Deliver(assets);
    for (const Ref<Object>& asset : assets) {
        if (asset) Guarded("OnAssetAsyncLoadCancel ", [&] { AssetBundleManager::OnAssetAsyncLoadCancel(asset); });
    }
}

Held<AssetRequest> AssetBundleLoadAssetOperationFull::Load(AssetBundle& from) const
{
    return AssetBundleEx::LoadAssetAsyncEx(from, assetName, *type);
}

void AssetBundleLoadAssetOperationFull::Deliver(const std::vector<Ref<Object>>& assets) const
{
    const Ref<Object> asset = assets.empty() ? nullptr : assets[0];
    if (!asset && (bundle->IsReady() || Update::DzManager::Instance().AllResPackInstalled))  // else its pack may be on its way
        GameLog::DevError("RequestAsset error {0} {1} {2}", assetBundleName, assetName, asker);
    AssetBundleManager::FireAssetLoaded(sessionKey, assetBundleName, assetName, asset);
    Guarded("FireCallback ", [&] { callback(asset); });
}

Held<AssetRequest> AssetBundleLoadAllAssetsOperationFull::Load(AssetBundle& from) const
{
    return AssetBundleEx::LoadAllAssetsAsyncEx(from, *type);
}

void AssetBundleLoadAllAssetsOperationFull::Deliver(const std::vector<Ref<Object>>& assets) const
{
    // Session -1 makes the hook hear of each asset on each load.
    for (const Ref<Object>& asset : assets) AssetBundleManager::FireAssetLoaded(-1, assetBundleName, "", asset);
    Guarded("FireCallback ", [&] { callback(assets); });
}

}
