/*
 * Lets bundles go in stages when their users leave. A release lowers the counts; at zero an open
 * bundle waits in the unload queue for some updates, then moves to the cache or closes. Until it
 * closes, a new load can take it back without opening the file again. Closing a bundle or ending
 * its last direct load also releases its dependencies, which go the same way.
 */
#include "core/asset_bundle_ex.h"
#include "resources/asset_bundle_load_operation.h"
#include "resources/asset_bundle_manifest_util.h"

namespace Draxen::Load::AssetBundles
{

using Location = AssetBundleManager::AssetBundleLocation;

// Streaming textures stay open without condition, other textures only while the switch is on. A
// bundle that isn't loaded yet is never kept.
bool LoadedAssetBundle::IsKeptOpen() const
{
    return location == Location::Loaded && (Has(AssetBundleManager::TextureStreaming) ||
                                            (AssetBundleManager::cacheTexureBundle && Has(AssetBundleManager::TextureBundle)));
}

void AssetBundleManager::UnloadAssetBundle(std::string_view assetBundleName, bool force)
{
    // An unknown name is ignored, and no entry is made for it.
    if (LoadedAssetBundle* bundle = Find(assetBundleName)) UnloadAssetBundle(*bundle, force);
}

void AssetBundleManager::UnloadAssetBundle(LoadedAssetBundle& bundle, bool force)
{
    if (bundle.loads == 0) return;  // the references that are left belong to others
    --bundle.loads;
    Release(bundle, force);
}

void AssetBundleManager::Release(LoadedAssetBundle& bundle, bool force)
{
    --bundle.referencedCount;
    if (bundle.IsKeptOpen()) return;  // and so is all that it depends on
    if (bundle.referencedCount == 0) SetAside(bundle, force);
    // Dependencies were taken for direct loads, so they go with the last of these, even while
    // other bundles still refer to this one.
    if (bundle.loads == 0) ReleaseDependencies(bundle, force);
}

void AssetBundleManager::ReleaseDependencies(LoadedAssetBundle& bundle, bool force)
{
    bundle.holdsDependencies = false;
    // The list is emptied before the loop, so bundles that depend on one another don't release the
    // same references twice. The cleared flag lets a later load take them again.
    for (const Held<LoadedAssetBundle>& dependency : std::exchange(bundle.dependencies, {})) Release(*dependency, force);
}

/// For a bundle without a user. A file that is on its way arrives all the same, and one that was given up stays so.
void AssetBundleManager::SetAside(LoadedAssetBundle& bundle, bool force)
{
    if (bundle.location == Location::Loaded) {
        bundle.forceUnload = force;
        bundle.releasedAt = updates;
        Move(bundle, Location::UnloadQueue);
    } else if (bundle.location == Location::None || bundle.location == Location::AsyncRequest) {
        Forget(bundle);
    }
}

void AssetBundleManager::UnloadTick()
{
    ++updates;
    BundleList& released = In(Location::UnloadQueue);
    // If UnloadBucketSize were 3, a bundle released at update 10 would leave the queue at update
    // 13. The loop stops at the first one that is too recent.
    while (!released.empty() && updates - released.front()->releasedAt >= UnloadBucketSize) {
        LoadedAssetBundle& bundle = *released.front();
        if (bundle.forceUnload || MaxAssetBundleCache <= 0)
            Close(bundle);
        else
            Move(bundle, Location::Cache);
    }
}

/// Closes those that were cached longest ago.
void AssetBundleManager::CleanAssetBundleCacheTick()
{
    BundleList& cached = In(Location::Cache);
    // With 503 cached and a limit of 500, three are closed. With 520 and 10 per frame, ten go now
    // and the rest in later calls.
    for (int i = 0; i<UnloadCountPerFrame&& static_cast<int>(cached.size())> MaxAssetBundleCache; ++i) Close(*cached.front());
}

/// Assets that came from it stay.
void AssetBundleManager::Close(LoadedAssetBundle& bundle)
{
    if (bundle.assetBundle) AssetBundleEx::UnloadEx(*bundle.assetBundle, false, false);
    Forget(bundle);
    ReleaseDependencies(bundle, false);  // which a bundle of textures has kept
}

void AssetBundleManager::UnloadAssetBundleImmediately(std::string_view assetBundleName)
{
    LoadedAssetBundle* bundle = Find(assetBundleName);
    // This passes over the queue and the cache, and also closes a texture bundle that was kept
    // open without users.
    if (bundle && bundle->assetBundle && bundle->referencedCount == 0) Close(*bundle);
}

void AssetBundleManager::ClearCache()
{
    // A copy, since Close takes bundles off the list.
    const BundleList cached = In(Location::Cache);
    for (LoadedAssetBundle* bundle : cached) {
        if (!bundle->Has(TextureStreaming)) Close(*bundle);
    }
}

void AssetBundleManager::UnloadAllAssetBundles()
{
    for (LoadedAssetBundle* bundle : In(Location::AsyncLoading)) bundle->request->result();  // or it would open afterwards
    for (const auto& [name, bundle] : assetBundles) {
        bundle->dependencies.clear();  // they may hold one another
        bundle->loads = 0;
    }
    // The lists hold plain pointers, so they are emptied before the table that keeps the bundles
    // alive.
    for (BundleList& list : locations) list.clear();
    assetBundles.clear();
    inProgressOperations.clear();
    activeAssetLoadingRequest.clear();
    loadSessions.clear();

    // Unlike Close, this destroys the assets that came from the bundles as well.
    AssetBundle::UnloadAllAssetBundles(true);
    AssetBundle::UnloadAllAssetBundlePaths();
    ClearManifest();

    MaxBundleLoadingRequest = MaxAssetLoadingRequest = 20;
    MaxAssetBundleCache = 500;
    UnloadCountPerFrame = 10;
    cacheTexureBundle = EnableSyncOverAsync = true;
    // The hooks are dropped too. IsBundleExists must be set again before loading resumes, because
    // failed loads call it without a check.
    IsBundleExists = nullptr;
    OnAssetLoaded = nullptr;
    OnAssetAsyncLoadCancel = nullptr;
    OnLoadShaderBundle = nullptr;
}

}
