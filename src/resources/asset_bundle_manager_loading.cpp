/*
 * Brings bundles from a request to an open file, either over several updates or within one call. A
 * bundle's location says how far it is: requested, loading, then loaded or given up, and each step
 * moves it from one list to the next. UpdateBundleRequests starts files and
 * ProcessFinishedRequests collects them, while the synchronous path does both at once on the same
 * lists. Counts on the bundle and its dependencies decide whether an arriving file is still
 * wanted.
 */
#include "core/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/scene/time.h"
#include "resources/load_utils.h"
#include "resources/loaded_asset_bundle.h"
#include "update/dz_manager.h"

#include <algorithm>

namespace Draxen::Load::AssetBundles
{

using Location = AssetBundleManager::AssetBundleLocation;

// Refused starts and failed results share one counter, which begins again at 0 when the bundle
// opens or is given up.
static constexpr int MostAttempts = 5;
static constexpr std::string_view ShaderFolder = "shader/shaders/";

// A dependency that was given up counts as settled, or the bundle would wait for it without end.
// The bundle itself must really be open.
bool LoadedAssetBundle::IsReady() const
{
    const auto isSettled = [](const Held<LoadedAssetBundle>& dependency) {
        return dependency->location == Location::Loaded || dependency->IsGivenUp();
    };
    return location == Location::Loaded && std::ranges::all_of(dependencies, isSettled);
}

std::string AssetBundleManager::RemapShaderVariantName(std::string_view assetBundleName)
{
    bool manualUnload = false;
    // The hook may redirect a shader bundle to another name. The folder is compared without regard
    // to case, and other names pass unchanged.
    if (OnLoadShaderBundle && NoCase::Equal(assetBundleName.substr(0, ShaderFolder.size()), ShaderFolder))
        return OnLoadShaderBundle(assetBundleName, manualUnload);
    return std::string(assetBundleName);
}

/// Counts one more load. The bundle opens in the next updates, and so does all that it depends on.
Held<LoadedAssetBundle> AssetBundleManager::LoadAssetBundleAsync(std::string_view assetBundleName,
                                                                 bool isLoadingAssetBundleManifest)
{
    const Held<LoadedAssetBundle> bundle = Get(RemapShaderVariantName(assetBundleName));
    // `loads` counts direct loads alone, while `referencedCount` also counts the bundles that
    // depend on this one. UnloadAssetBundle takes back one of each.
    ++bundle->loads;
    ++bundle->referencedCount;
    // The manifest's own bundle has to pass while the manager isn't ready.
    if (!isLoadingAssetBundleManifest && !IsReady()) return bundle;  // it waits until somebody loads the same one later
    Request(*bundle);
    // A bundle that was given up takes no dependencies yet. ClearLocalLoadingErrors makes up for
    // it when the bundle is tried again.
    if (!isLoadingAssetBundleManifest && !bundle->IsGivenUp()) LoadDependenciesAsync(*bundle);
    return bundle;
}

// A bundle that waits to be closed or sits in the cache is still open, so it returns to Loaded
// without touching its file. One that is requested, loading, loaded or given up stays where it is.
void AssetBundleManager::Request(LoadedAssetBundle& bundle)
{
    if (bundle.location == Location::None)
        Move(bundle, Location::AsyncRequest);
    else if (bundle.location == Location::UnloadQueue || bundle.location == Location::Cache)
        Move(bundle, Location::Loaded);
}

/// Its loads hold what it depends on once, all together.
void AssetBundleManager::LoadDependenciesAsync(LoadedAssetBundle& bundle)
{
    // Loading A twice, with B as its dependency, gives A two references and B only one.
    // ReleaseDependencies gives that one back and clears the flag.
    if (bundle.holdsDependencies) return;
    bundle.holdsDependencies = true;
    for (const std::string& name : GetAllDependencies(bundle.name)) {
        const Held<LoadedAssetBundle> dependency = Get(RemapShaderVariantName(name));
        ++dependency->referencedCount;
        Request(*dependency);
        bundle.dependencies.push_back(dependency);
    }
}

void AssetBundleManager::UpdateBundleRequests()
{
    BundleList &requested = In(Location::AsyncRequest), &loading = In(Location::AsyncLoading);
    for (auto it = requested.begin(); it != requested.end() && static_cast<int>(loading.size()) < MaxBundleLoadingRequest;) {
        // The iterator steps on first, because Move takes the bundle off the list being walked.
        LoadedAssetBundle& bundle = **it++;
        std::string path;
        const bool isPacked = LoadUtils::GetBundleLoadPath(bundle.name, path);
        AssetBundleEx::TrackLoadFromFileAsync(bundle.name);
        bundle.request = isPacked ? AssetBundle::LoadFromFileDZCompressedAsync(path) : AssetBundleEx::LoadFromFileAsync(path);
        if (bundle.request) {
            // When no request came back and attempts remain, the bundle stays in this list and the
            // next update tries again.
            Move(bundle, Location::AsyncLoading);
        } else if (!IsBundleExists(bundle.name) || ++bundle.failedAttempts == MostAttempts) {
            LogAssetBundleMissing(bundle.name);
            GiveUp(bundle);
        }
    }
}

void AssetBundleManager::ProcessFinishedRequests()
{
    BundleList& loading = In(Location::AsyncLoading);
    for (auto it = loading.begin(); it != loading.end();) {
        LoadedAssetBundle& bundle = **it++;
        if (!bundle.request->isDone()) continue;
        // A finished request without a bundle is a failure. If the file exists, the first four
        // failures send it back to the queue and the fifth gives it up.
        if (const Ref<AssetBundle> opened = bundle.request->result()) {
            SetOpened(bundle, opened);
        } else if (!IsBundleExists(bundle.name)) {
            GameLog::DevError("ProcessFinishedOperation loading bundle file not exists {0}", bundle.name);
            GiveUp(bundle);
        } else if (++bundle.failedAttempts == MostAttempts) {
            GameLog::DevError("ProcessFinishedOperation loading bundle file {0}", bundle.name);
            GiveUp(bundle);
        } else {
            Move(bundle, Location::AsyncRequest);
        }
        // SetAside leaves a loading bundle alone, so one released on its way is dealt with here,
        // whatever the outcome was.
        if (bundle.referencedCount == 0) SetAside(bundle, false);  // nobody wants it any more
    }
}

void AssetBundleManager::SetOpened(LoadedAssetBundle& bundle, const Ref<AssetBundle>& opened)
{
    bundle.assetBundle = opened;
    bundle.request = nullptr;
    bundle.failedAttempts = 0;
    Move(bundle, Location::Loaded);
}

void AssetBundleManager::GiveUp(LoadedAssetBundle& bundle)
{
    bundle.request = nullptr;
    bundle.failedAttempts = 0;
    Move(bundle, Location::Error);
}

void AssetBundleManager::LogAssetBundleMissing(std::string_view assetBundleName)
{
    // Until all packs are installed a file may be absent for good reason, so nothing is logged.
    if (Update::DzManager::Instance().AllResPackInstalled)
        GameLog::Error("LoadAssetBundleInternalSync loading bundle file not exists {0}", assetBundleName);
}

void AssetBundleManager::ClearLocalLoadingErrors()
{
    // A copy, because Forget and Move change the list during the loop.
    const BundleList givenUp = In(Location::Error);
    for (LoadedAssetBundle* bundle : givenUp) {
        if (bundle->referencedCount == 0) {
            Forget(*bundle);
        } else {  // somebody still waits for it
            Move(*bundle, Location::AsyncRequest);
            // Only direct loads hold dependencies. A bundle that is wanted merely as a dependency
            // takes none of its own.
            if (bundle->loads > 0) LoadDependenciesAsync(*bundle);
        }
    }
}

/// The same within the call. None when the bundle can't be opened; a dependency that can't is left to the next updates.
Held<LoadedAssetBundle> AssetBundleManager::LoadAssetBundleSync(std::string_view assetBundleName,
                                                                bool isLoadingAssetBundleManifest)
{
    if (!isLoadingAssetBundleManifest && !IsReady()) return nullptr;
    // With the switch off, a file already on its way is not waited for, and nothing has been
    // counted yet.
    if (!EnableSyncOverAsync && GetAssetBundleLocation(assetBundleName) == Location::AsyncLoading) return nullptr;

    const Held<LoadedAssetBundle> bundle = LoadAssetBundleAsync(assetBundleName, isLoadingAssetBundleManifest);
    if (!LoadAssetBundleInternalSync(*bundle)) {
        // Takes back the load counted above, and with it the hold on the dependencies.
        UnloadAssetBundle(*bundle, false);
        return nullptr;
    }
    for (const Held<LoadedAssetBundle>& dependency : bundle->dependencies) LoadAssetBundleInternalSync(*dependency);
    return bundle;
}

bool AssetBundleManager::LoadAssetBundleInternalSync(LoadedAssetBundle& bundle)
{
    if (bundle.location == Location::AsyncLoading) ForceLoadAssetBundleInternalSync(bundle);
    // The wait above may have changed the location. If its request failed, the bundle is still
    // AsyncLoading or has been given up, and this returns false without opening the file a second
    // time.
    if (bundle.location != Location::AsyncRequest) return bundle.location == Location::Loaded;

    std::string path;
    const bool isPacked = LoadUtils::GetBundleLoadPath(bundle.name, path);
    if (const Ref<AssetBundle> opened =
            isPacked ? AssetBundle::LoadFromFileDZCompressed(path) : AssetBundleEx::LoadFromFile(path)) {
        SetOpened(bundle, opened);
        return true;
    }
    if (!IsBundleExists(bundle.name)) {
        LogAssetBundleMissing(bundle.name);
        GiveUp(bundle);
    }
    // The file exists but didn't open. The bundle keeps its place among the requests, unless its
    // last user lets go.
    return false;
}

/// Waits for a file that is on its way. After a failure the next update tries it again.
void AssetBundleManager::ForceLoadAssetBundleInternalSync(LoadedAssetBundle& bundle)
{
    static int64_t forceLoadTotalCount = 0;
    static double forceLoadTotalUseTime = 0;  // seconds

    double start = Time::realtimeSinceStartup(), waited = 0;
    for (int polls = 0; !bundle.request->isDone() && waited <= LoopTimeout; ++polls) {
        // Reading the clock is left to one poll in many, so the timeout is noticed only at those
        // polls.
        if (polls <= LoopCheckCount) continue;
        polls = 0;
        if (start < 1) start = Time::realtimeSinceStartup();  // the clock has only just begun
        waited = Time::realtimeSinceStartup() - start;
    }
    ++forceLoadTotalCount;
    if (waited <= LoopTimeout) {
        // Only waits that ended in time add to the sum, though each one is counted. After two
        // waits of 3 seconds together, a third that times out gives an average of 3 / 3 = 1, which
        // is above 0.5 and is logged.
        if (start > 1) forceLoadTotalUseTime += Time::realtimeSinceStartup() - start;
    } else if (const double average = forceLoadTotalUseTime / forceLoadTotalCount; average > 0.5) {
        GameLog::Error("ForceLoadAssetBundleInternalSync timeout {0} {1} average {2}", bundle.name, waited, average);
    }

    // Asked for after a timeout too, so running out of time doesn't by itself mean failure.
    if (const Ref<AssetBundle> opened = bundle.request->result()) {
        SetOpened(bundle, opened);
    } else if (IsBundleExists(bundle.name)) {
        GameLog::DevError("ForceLoadAssetBundleInternalSync loading bundle file {0}", bundle.name);
    } else {
        GameLog::DevError("ForceLoadAssetBundleInternalSync loading bundle file not exists {0}", bundle.name);
        GiveUp(bundle);
    }
}

}
