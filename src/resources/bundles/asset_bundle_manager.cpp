/*
 * Runs the loads of assets and levels and leaves the opening and closing of bundles to
 * LoadedAssetBundle. An asynchronous load becomes an operation that holds a requested bundle and
 * waits in inProgressOperations, which CommonUpdate works through. A finished asset load gives
 * back its token and releases its bundle, while the bundle of a level stays held for the caller. A
 * synchronous load does all of this within one call. The shared state is static and has no lock
 * here, so it must be used from one thread.
 */
#include "resources/bundles/asset_bundle_manager.h"

#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/assets/bundle_manifest.h"
#include "host/object/describe.h"
#include "resources/bundles/asset_bundle_load_operation.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/bundles/load_utils.h"
#include "script/binding/lua_binder.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "update/config/update_config.h"

namespace Draxen::Load::AssetBundles
{

using Update::UpdateConfig;

static constexpr int NoSession = -1;

static Ref<BundleManifest> AssetBundleManifestObject;  // used where the client's own manifest is switched off

// Reports no failure itself: when the manifest can't be read, the only sign is that IsReady stays
// false.
void AssetBundleManager::InitializeSync()
{
    AssetBundle::SetAssetBundleRootPath(LoadUtils::DzBundleRootPath, LoadUtils::FileBundleRootPath);
    if (UpdateConfig::Instance().EnableCustomManifest())
        AssetBundleManifestUtil::Load();
    else
        InitializeSync("bundles");
}

void AssetBundleManager::InitializeSync(std::string_view manifestAssetBundleName)
{
    const Held<LoadedAssetBundle> bundle = LoadedAssetBundle::LoadSync(manifestAssetBundleName, true);
    if (!bundle) return;
    const std::vector<Ref<BundleManifest>> manifests = AssetBundleEx::LoadAllAssetsEx<BundleManifest>(*bundle->assetBundle);
    if (!manifests.empty()) AssetBundleManifestObject = manifests[0];
    // Only the manifest object is needed from here on, so its bundle needn't stay open.
    bundle->UnloadImmediately();
}

bool AssetBundleManager::IsReady()
{
    return UpdateConfig::Instance().EnableCustomManifest() ? AssetBundleManifestUtil::IsReady()
                                                           : AssetBundleManifestObject != nullptr;
}

std::vector<std::string> AssetBundleManager::GetAllDependencies(std::string_view assetBundleName)
{
    if (UpdateConfig::Instance().EnableCustomManifest()) return AssetBundleManifestUtil::GetAllDeps(assetBundleName);
    // An empty list can mean that no manifest was read as well as that the bundle needs nothing.
    // IsReady tells the two apart.
    if (!AssetBundleManifestObject) return {};
    return AssetBundleManifestObject->GetAllDependencies(assetBundleName);
}

AssetBundleManager::AssetBundleLocation AssetBundleManager::GetAssetBundleLocation(std::string_view assetBundleName)
{
    const Ref<LoadedAssetBundle> bundle = LoadedAssetBundle::Find(assetBundleName);
    return bundle ? bundle->location : AssetBundleLocation::None;
}

void AssetBundleManager::CommonUpdate()
{
    if (Manager::UISpriteAtlasManager::HasInstance()) Manager::UISpriteAtlasManager::Instance().UnloadAtlas();
    LoadedAssetBundle::UnloadTick();
    LoadedAssetBundle::CleanAssetBundleCacheTick();
    // The operations run before the two request steps, so whatever those change about a bundle is
    // seen by the operations in the next update.
    UpdateOperations();
    LoadedAssetBundle::ProcessFinishedRequests();
    LoadedAssetBundle::UpdateBundleRequests();
}

/// Their callbacks may begin and cancel loads, or unload everything.
void AssetBundleManager::UpdateOperations()
{
    // Walks by index and reads the size anew each time, because a callback may append to the list
    // or empty it, which would break iterators. A load begun by a callback is appended and gets
    // its first step in this same pass.
    for (size_t i = 0; i < inProgressOperations.size(); ++i) {
        // This extra hold keeps the operation alive when its own callback empties the list.
        const Held<AssetBundleLoadOperation> operation = inProgressOperations[i];
        operation->CommonUpdate();
        if (operation->IsDone()) ProcessFinishedOperation(*operation);
    }
    // Finished operations leave only after the walk, so that removing them doesn't shift those
    // still to be visited.
    std::erase_if(inProgressOperations, [](const auto& operation) { return operation->IsDone(); });
}

void AssetBundleManager::ProcessFinishedOperation(AssetBundleLoadOperation& operation)
{
    // Matches the increment made when the load was begun, for levels and assets alike.
    --operation.bundle->runningLoads;
    const auto* load = dynamic_cast<AssetBundleLoadAssetOperation*>(&operation);
    if (!load) return;  // of a level
    // Does nothing for a load whose bundle was given up, since that one never took a token.
    activeAssetLoadingRequest.erase(load->id);
    load->bundle->Unload(load->forceUnloadAssetBundle);
}

bool AssetBundleManager::RequestLoadingToken(int64_t id)
{
    // With a limit of 20 the twenty-first load is refused and asks again in the next update. If
    // the limit is lowered below the number already running, those go on, and new ones wait until
    // enough have finished. The cast keeps the comparison signed, so a negative limit refuses
    // everything instead of turning into a huge number.
    if (static_cast<int>(activeAssetLoadingRequest.size()) >= MaxAssetLoadingRequest) return false;
    activeAssetLoadingRequest.insert(id);
    return true;
}

int64_t AssetBundleManager::LoadAssetAsync(std::string_view assetBundleName, std::string_view assetName, const Type& type,
                                           LoadAssetCallback callback, int sessionKey, bool forceUnloadAssetBundle)
{
    const auto load = Make<AssetBundleLoadAssetOperationFull>();
    load->sessionKey = sessionKey;
    // The name is settled here, so the request, the error message and the hook all use the same
    // one.
    load->assetName = assetName.empty() ? assetBundleName : assetName;
    load->callback = std::move(callback);
    return Begin(*load, assetBundleName, type, forceUnloadAssetBundle);
}

int64_t AssetBundleManager::LoadAllAssetAsync(std::string_view assetBundleName, const Type& type, LoadAllAssetsCallback callback,
                                              bool forceUnloadAssetBundle)
{
    const auto load = Make<AssetBundleLoadAllAssetsOperationFull>();
    load->callback = std::move(callback);
    return Begin(*load, assetBundleName, type, forceUnloadAssetBundle);
}

// Requests the bundle and queues the load; the caller must have set the name and callback before.
// The callback is not called from in here but from UpdateOperations, so the caller has the id
// before any result arrives.
int64_t AssetBundleManager::Begin(AssetBundleLoadAssetOperation& load, std::string_view assetBundleName, const Type& type,
                                  bool forceUnloadAssetBundle)
{
    load.bundle = LoadedAssetBundle::LoadAsync(assetBundleName);
    ++load.bundle->runningLoads;
    load.assetBundleName = assetBundleName;
    load.type = &type;
    load.forceUnloadAssetBundle = forceUnloadAssetBundle;
    // The line is used only in the developer error of a failed load, so it is looked up only when
    // such errors are on.
    if (GameLog::DevErrorEnabled()) load.asker = LuaBinder::CallingLine();
    inProgressOperations.push_back(&load);
    return load.id;
}

// The returned operation can be asked whether it is done. The list has its own hold on it, so the
// caller may drop it without ending the load.
Held<AssetBundleLoadLevelOperation> AssetBundleManager::LoadLevelAsync(std::string_view assetBundleName,
                                                                       std::string_view levelName, bool isAdditive,
                                                                       LoadLevelCallback callback)
{
    const auto load = Make<AssetBundleLoadLevelOperation>();
    load->bundle = LoadedAssetBundle::LoadAsync(assetBundleName);
    ++load->bundle->runningLoads;
    load->levelName = levelName;
    load->isAdditive = isAdditive;
    load->callback = std::move(callback);
    inProgressOperations.push_back(load);
    return load;
}

/// Before everything is unloaded: their bundles stay requested.
void AssetBundleManager::CancelLevels()
{
    std::erase_if(inProgressOperations, [](const auto& each) { return each.template As<AssetBundleLoadLevelOperation>(); });
}

// Only marks the load, which keeps its token and its bundle until it finishes; then the assets go
// to OnAssetAsyncLoadCancel instead of the callback. An id that is unknown or already finished has
// no effect.
void AssetBundleManager::CancelAssetAsyncTask(int64_t id)
{
    for (const Held<AssetBundleLoadOperation>& operation : inProgressOperations) {
        const auto load = operation.As<AssetBundleLoadAssetOperation>();
        if (load && load->id == id) load->Cancel();
    }
}

Ref<Object> AssetBundleManager::LoadAssetSync(std::string_view assetBundleName, std::string_view assetName, const Type& type,
                                              int sessionKey, bool forceUnloadAssetBundle)
{
    const Held<LoadedAssetBundle> bundle = LoadedAssetBundle::LoadSync(assetBundleName);
    if (!bundle) return nullptr;
    if (assetName.empty()) assetName = assetBundleName;
    const Ref<Object> asset = AssetBundleEx::LoadAssetEx(*bundle->assetBundle, assetName, type);
    // Reported while the bundle is still held. A missing asset is not reported, but the bundle is
    // released below all the same.
    FireAssetLoaded(sessionKey, assetBundleName, assetName, asset);
    bundle->Unload(forceUnloadAssetBundle);
    return asset;
}

// Takes no session and, unlike LoadAllAssetAsync, doesn't report the assets to OnAssetLoaded.
std::vector<Ref<Object>> AssetBundleManager::LoadAllAssetSync(std::string_view assetBundleName, const Type& type,
                                                              bool forceUnloadAssetBundle)
{
    const Held<LoadedAssetBundle> bundle = LoadedAssetBundle::LoadSync(assetBundleName);
    if (!bundle) return {};
    const std::vector<Ref<Object>> assets = bundle->assetBundle->LoadAllAssets(type);
    bundle->Unload(forceUnloadAssetBundle);
    return assets;
}

void AssetBundleManager::UnloadAssetBundle(std::string_view assetBundleName, bool force)
{
    if (const Ref<LoadedAssetBundle> bundle = LoadedAssetBundle::Find(assetBundleName)) bundle->Unload(force);
}

void AssetBundleManager::UnloadAssetBundleImmediately(std::string_view assetBundleName)
{
    if (const Ref<LoadedAssetBundle> bundle = LoadedAssetBundle::Find(assetBundleName)) bundle->UnloadImmediately();
}

void AssetBundleManager::ClearCache()
{
    const LoadedAssetBundle::List cached = LoadedAssetBundle::In(AssetBundleLocation::Cache);
    for (LoadedAssetBundle* bundle : cached) {
        // Bundles with the texture streaming attribute stay in the cache even here.
        if (!bundle->Has(TextureStreaming)) bundle->CloseUnused();
    }
}

void AssetBundleManager::ClearLocalLoadingErrors()
{
    LoadedAssetBundle::ClearErrors();
}

// Drops the running loads without calling their callbacks. A callback may call this in the middle
// of UpdateOperations: the walk then finds the list empty and ends.
void AssetBundleManager::UnloadAllAssetBundles()
{
    inProgressOperations.clear();
    activeAssetLoadingRequest.clear();
    loadSessions.clear();
    LoadedAssetBundle::ForgetAll();
    AssetBundle::UnloadAllAssetBundles(true);
    AssetBundle::UnloadAllAssetBundlePaths();
    AssetBundleEx::UnloadAsset(AssetBundleManifestObject.Get());
    AssetBundleManifestUtil::Clear();

    // These repeat the initial values in the class, so a change to one must be made in both
    // places.
    MaxBundleLoadingRequest = MaxAssetLoadingRequest = 20;
    MaxAssetBundleCache = 500;
    UnloadCountPerFrame = 10;
    cacheTexureBundle = EnableSyncOverAsync = true;
    // With the hooks gone, they have to be set again before the next InitializeSync.
    IsBundleExists = nullptr;
    OnAssetLoaded = nullptr;
    OnAssetAsyncLoadCancel = nullptr;
    OnLoadShaderBundle = nullptr;
}

void AssetBundleManager::FireAssetLoaded(int sessionKey, std::string_view assetBundleName, std::string_view assetName,
                                         const Ref<Object>& asset)
{
    // The asset is checked first, so a failed load is never entered into a session. For example,
    // when asset 42 comes to session 7 twice, the first time it is inserted and the hook is
    // called; the second time the insertion fails and the hook stays silent.
    if (!asset || !TryRegisterSession(sessionKey, asset.Id())) return;
    Guarded("OnAssetLoaded ", [&] { OnAssetLoaded(assetBundleName, assetName, asset); });
}

bool AssetBundleManager::TryRegisterSession(int sessionKey, int assetInstanceID)
{
    // Without a session the answer comes before the lookup, which would otherwise create an entry
    // for -1. For other keys the lookup creates the session at its first asset.
    return sessionKey == NoSession || loadSessions[sessionKey].insert(assetInstanceID).second;
}

bool AssetBundleManager::UnRegisterSession(int sessionKey, int assetInstanceID)
{
    if (sessionKey == NoSession) return true;
    const auto session = loadSessions.find(sessionKey);
    if (session == loadSessions.end()) return false;
    // The session stays even when its last asset goes, and an asset it didn't have still gives
    // true. Once removed, an asset counts as new again, so the next load of it reaches
    // OnAssetLoaded.
    session->second.erase(assetInstanceID);
    return true;
}

void AssetBundleManager::Describe(TypeBuilder<AssetBundleManager>& t)
{
    using T = AssetBundleManager;
    t.Name("Draxen.Load.AssetBundles.AssetBundleManager").Base<DZ::Core::BaseMonoManager>();
    t.Field("MaxBundleLoadingRequest", &T::MaxBundleLoadingRequest);
    t.Field("MaxAssetLoadingRequest", &T::MaxAssetLoadingRequest);
    t.Field("MaxAssetBundleCache", &T::MaxAssetBundleCache);
    t.Field("UnloadCountPerFrame", &T::UnloadCountPerFrame);
    t.Field("cacheTexureBundle", &T::cacheTexureBundle);
    t.Field("EnableSyncOverAsync", &T::EnableSyncOverAsync);
    t.Method("IsReady", &T::IsReady);
    t.Method("LoadAssetAsync", &T::LoadAssetAsync);
    t.Method("CancelAssetAsyncTask", &T::CancelAssetAsyncTask);
    // Wrapped so that scripts get no operation back; the list alone keeps it alive until it is
    // done.
    t.Method("LoadLevelAsync", [](std::string_view bundle, std::string_view level, bool isAdditive, LoadLevelCallback callback) {
        LoadLevelAsync(bundle, level, isAdditive, std::move(callback));
    });
    t.Method("LoadAssetSync", &T::LoadAssetSync);
    t.Method("UnloadAssetBundle", &T::UnloadAssetBundle);
    t.Method("UnloadAssetBundleImmediately", &T::UnloadAssetBundleImmediately);
    t.Method("ClearCache", &T::ClearCache);
    t.Method("UnloadAllAssetBundles", &T::UnloadAllAssetBundles);
    t.Method("ClearLocalLoadingErrors", &T::ClearLocalLoadingErrors);
    t.Method("TryRegisterSession", &T::TryRegisterSession);
    t.Method("UnRegisterSession", &T::UnRegisterSession);
    t.Method("GetAllDependencies", &T::GetAllDependencies);
    t.Method("GetAssetBundleLocation", &T::GetAssetBundleLocation);
    t.Method("IsAssetBundleValidForLoadAsset", &T::IsAssetBundleValidForLoadAsset);
    t.Method("DebugBundleInfo", &T::DebugBundleInfo);
}

static const Registered<AssetBundleManager> registered;

}
