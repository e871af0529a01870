/*
 * Takes bundles from a request to open or given up, over several updates or within one call.
 * LoadAsync counts the load, queues the bundle in AsyncRequest and does the same for its
 * dependencies. UpdateBundleRequests starts reading while slots are free, and
 * ProcessFinishedRequests turns the results into Loaded, another try or Error. LoadSync begins the
 * same way, then has OpenNow do the rest at once. A bundle is in the list of just one location, so
 * MoveTo decides which step sees it next.
 */
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/scene/time.h"
#include "resources/bundles/load_utils.h"
#include "resources/bundles/loaded_asset_bundle.h"
#include "update/config/update_config.h"
#include "update/dz_manager.h"

namespace Draxen::Load::AssetBundles
{

using Manager = AssetBundleManager;

// Failures to start and failures to finish share one count. The fifth gives the bundle up; opening
// it or giving it up sets the count back to 0.
static constexpr int MostAttempts = 5;
static constexpr std::string_view ShaderFolder = "shader/shaders/";

static std::string RemapShaderVariantName(std::string_view assetBundleName)
{
    bool manualUnload = false;
    // A name shorter than the folder is compared as it is and simply doesn't match.
    if (Manager::OnLoadShaderBundle && NoCase::Equal(assetBundleName.substr(0, ShaderFolder.size()), ShaderFolder))
        return Manager::OnLoadShaderBundle(assetBundleName, manualUnload);
    return std::string(assetBundleName);
}

static void LogAssetBundleMissing(std::string_view name)
{
    if (Update::DzManager::Instance().AllResPackInstalled)
        GameLog::Error("LoadAssetBundleInternalSync loading bundle file not exists {0}", name);
}

// Looks under the remapped name because loads are stored under it; the plain name of a remapped
// shader bundle would find nothing.
Ref<LoadedAssetBundle> LoadedAssetBundle::Find(std::string_view assetBundleName)
{
    const auto found = all.find(RemapShaderVariantName(assetBundleName));
    return found == all.end() ? nullptr : Ref<LoadedAssetBundle>(found->second);
}

Held<LoadedAssetBundle> LoadedAssetBundle::LoadAsync(std::string_view assetBundleName, bool isManifest)
{
    const Held<LoadedAssetBundle> bundle = Get(RemapShaderVariantName(assetBundleName));
    ++bundle->loads;
    ++bundle->referencedCount;
    if (!isManifest && !Manager::IsReady()) return bundle;  // it waits until somebody loads the same one later
    bundle->Request();
    // A bundle that was given up takes no dependencies now; ClearErrors fetches them when it
    // queues the bundle again.
    if (!isManifest && !bundle->IsGivenUp()) bundle->LoadDependencies();
    return bundle;
}

Held<LoadedAssetBundle> LoadedAssetBundle::LoadSync(std::string_view assetBundleName, bool isManifest)
{
    if (!isManifest && !Manager::IsReady()) return nullptr;
    const Held<LoadedAssetBundle> bundle = LoadAsync(assetBundleName, isManifest);
    if (!bundle->OpenNow()) {
        // Gives back the load that LoadAsync counted, since the caller gets no bundle to unload.
        bundle->Unload(false);
        return nullptr;
    }
    // Results are ignored on purpose of the return value: only the bundle itself decides it. A
    // dependency that isn't open yet stays with the updates, and IsReady tells when it has
    // settled.
    for (const Held<LoadedAssetBundle>& dependency : bundle->dependencies) dependency->OpenNow();
    return bundle;
}

// One that waits to be closed or cached is still open, so it goes straight back to Loaded without
// reading the file. In the other locations nothing changes: it is on its way, open or given up.
void LoadedAssetBundle::Request()
{
    if (location == Location::None)
        MoveTo(Location::AsyncRequest);
    else if (location == Location::UnloadQueue || location == Location::Cache)
        MoveTo(Location::Loaded);
}

/// Its loads hold what it depends on once, all together.
void LoadedAssetBundle::LoadDependencies()
{
    // Later loads of the same bundle add no references here, and ReleaseDependencies clears the
    // flag once the last load ends.
    if (std::exchange(holdsDependencies, true)) return;
    for (const std::string& each : Manager::GetAllDependencies(name)) {
        const Held<LoadedAssetBundle> dependency = Get(RemapShaderVariantName(each));
        ++dependency->referencedCount;
        dependency->Request();
        dependencies.push_back(dependency);
    }
}

void LoadedAssetBundle::UpdateBundleRequests()
{
    const List &requested = In(Location::AsyncRequest), &loading = In(Location::AsyncLoading);
    // The size is read anew each turn because every start fills a slot: with a limit of 5 and 3
    // loading, two more start. A failed start takes none.
    for (auto it = requested.begin();
         it != requested.end() && static_cast<int>(loading.size()) < Manager::MaxBundleLoadingRequest;) {
        // Steps on before the bundle moves, since MoveTo splices its node into another list and
        // the iterator would go on there.
        LoadedAssetBundle& bundle = **it++;
        std::string path;
        const bool isPacked = LoadUtils::GetBundleLoadPath(bundle.name, path);
        AssetBundleEx::TrackLoadFromFileAsync(bundle.name);
        bundle.request = isPacked ? AssetBundle::LoadFromFileDZCompressedAsync(path) : AssetBundleEx::LoadFromFileAsync(path);
        if (bundle.request) {
            // When no request comes back and the attempts aren't used up, the bundle stays in
            // AsyncRequest and the next update tries again.
            bundle.MoveTo(Location::AsyncLoading);
        } else if (!Manager::IsBundleExists(bundle.name) || ++bundle.failedAttempts == MostAttempts) {
            LogAssetBundleMissing(bundle.name);
            bundle.GiveUp();
        }
    }
}

void LoadedAssetBundle::ProcessFinishedRequests()
{
    const List& loading = In(Location::AsyncLoading);
    for (auto it = loading.begin(); it != loading.end();) {
        LoadedAssetBundle& bundle = **it++;
        // Asking an unfinished request for its result would wait for the file and hold up the
        // update.
        if (!bundle.request->isDone()) continue;
        if (const Ref<AssetBundle> opened = bundle.request->result()) {
            bundle.SetOpened(opened);
        } else if (!Manager::IsBundleExists(bundle.name)) {
            GameLog::DevError("ProcessFinishedOperation loading bundle file not exists {0}", bundle.name);
            bundle.GiveUp();
        } else if (++bundle.failedAttempts == MostAttempts) {
            GameLog::DevError("ProcessFinishedOperation loading bundle file {0}", bundle.name);
            bundle.GiveUp();
        } else {
            bundle.MoveTo(Location::AsyncRequest);
        }
        // Its users may have left while the file was on its way. An opened bundle then goes to the
        // unload queue and one due for another try is forgotten.
        if (bundle.referencedCount == 0) bundle.SetAside(false);
    }
}

void LoadedAssetBundle::SetOpened(const Ref<AssetBundle>& opened)
{
    assetBundle = opened;
    request = nullptr;
    failedAttempts = 0;
    MoveTo(Location::Loaded);
}

void LoadedAssetBundle::GiveUp()
{
    request = nullptr;
    failedAttempts = 0;
    MoveTo(Location::Error);
}

void LoadedAssetBundle::ClearErrors()
{
    // A copy, because Forget and MoveTo take bundles out of the list during the loop.
    const List givenUp = In(Location::Error);
    for (LoadedAssetBundle* bundle : givenUp) {
        if (bundle->referencedCount == 0) {
            bundle->Forget();
        } else {  // somebody still waits for it
            bundle->MoveTo(Location::AsyncRequest);
            // One held only as a dependency needs none of its own: whoever loads it already holds
            // the whole chain.
            if (bundle->loads > 0) bundle->LoadDependencies();
        }
    }
}

/// Opens within the call what was requested. One that fails although its file exists is left to the next updates.
bool LoadedAssetBundle::OpenNow()
{
    if (location == Location::AsyncLoading && Manager::EnableSyncOverAsync) FinishRequestNow();
    // A bundle still loading or given up counts as a failure here, without another attempt to open
    // it.
    if (location != Location::AsyncRequest) return location == Location::Loaded;

    std::string path;
    const bool isPacked = LoadUtils::GetBundleLoadPath(name, path);
    if (const auto opened = isPacked ? AssetBundle::LoadFromFileDZCompressed(path) : AssetBundleEx::LoadFromFile(path)) {
        SetOpened(opened);
        return true;
    }
    if (!Manager::IsBundleExists(name)) {
        LogAssetBundleMissing(name);
        GiveUp();
    }
    return false;
}

/// Waits for the file that is on its way. A slow one is reported where they are slow on average.
void LoadedAssetBundle::FinishRequestNow()
{
    static int64_t forceLoadTotalCount = 0;
    static double forceLoadTotalUseTime = 0;  // seconds

    const double start = Time::realtimeSinceStartup();
    const Ref<AssetBundle> opened = request->result();
    const double waited = Time::realtimeSinceStartup() - start;
    ++forceLoadTotalCount;
    // A slow wait raises the count but not the sum. With a timeout of 1 s, three waits of 0.8 s
    // and then a slow one give 2.4 / 4 = 0.6, which is reported.
    if (waited <= Update::UpdateConfig::Instance().GetForceLoadTimeout())
        forceLoadTotalUseTime += waited;
    else if (const double average = forceLoadTotalUseTime / forceLoadTotalCount; average > 0.5)
        GameLog::Error("ForceLoadAssetBundleInternalSync timeout {0} {1} average {2}", name, waited, average);

    if (opened) {
        SetOpened(opened);
    } else if (Manager::IsBundleExists(name)) {
        // The bundle stays in AsyncLoading with its finished request, so ProcessFinishedRequests
        // counts the failure and queues another try.
        GameLog::DevError("ForceLoadAssetBundleInternalSync loading bundle file {0}", name);
    } else {
        GameLog::DevError("ForceLoadAssetBundleInternalSync loading bundle file not exists {0}", name);
        GiveUp();
    }
}

}
