#pragma once

#include "host/assets/asset_requests.h"
#include "resources/bundles/asset_bundle_manager.h"

#include <array>
#include <list>

namespace Draxen::Load::AssetBundles
{

/// One bundle from the first request until it is closed, and the way of all bundles from one state to the next.
class LoadedAssetBundle : public Shared
{
public:
    using Location = AssetBundleManager::AssetBundleLocation;
    using List = std::list<LoadedAssetBundle*>;

    // Each begins a load, which `Unload` ends. Only the manifest's bundle opens before there is a manifest.
    static Held<LoadedAssetBundle> LoadAsync(std::string_view assetBundleName, bool isManifest = false);
    static Held<LoadedAssetBundle> LoadSync(std::string_view assetBundleName, bool isManifest = false);  // none when it fails
    void Unload(bool force);
    void UnloadImmediately();

    static Ref<LoadedAssetBundle> Find(std::string_view assetBundleName);
    static const List& In(Location location) { return lists[static_cast<size_t>(location)]; }  // in the order of arrival there
    /// Open with all its dependencies, but for those that were given up.
    bool IsReady() const;
    bool IsGivenUp() const { return location == Location::Error; }
    bool Has(AssetBundleManager::AssetBundleAttribute attribute) const;

    // Steps of the manager's update
    static void UnloadTick();                 // caches what was released a while ago
    static void CleanAssetBundleCacheTick();  // closes those that were cached longest ago
    static void ProcessFinishedRequests();
    static void UpdateBundleRequests();

    void CloseUnused();
    static void ClearErrors();
    static void ForgetAll();  // when the engine closes them

    explicit LoadedAssetBundle(std::string_view name) : name(name) {}

    const std::string name;
    Location location = Location::None;
    Ref<AssetBundle> assetBundle;  // while it is open

    int loads = 0;            // not ended yet
    int runningLoads = 0;     // those of them whose operation hasn't finished
    int referencedCount = 0;  // all loads, and the bundles with loads that depend on it
    bool holdsDependencies = false;
    std::vector<Held<LoadedAssetBundle>> dependencies;  // all the way down

private:
    static Held<LoadedAssetBundle> Get(const std::string& name);
    void MoveTo(Location to);
    void Forget();

    void Request();
    void LoadDependencies();
    bool OpenNow();
    void FinishRequestNow();
    void SetOpened(const Ref<AssetBundle>& opened);
    void GiveUp();

    bool IsKeptOpen() const;
    void Release(bool force);
    void ReleaseDependencies(bool force);
    void SetAside(bool force);
    void Close();

    Held<BundleRequest> request;  // while its file is on its way
    int failedAttempts = 0;
    bool forceUnload = false;  // closed instead of cached
    int releasedAt = 0;        // in which update
    List::iterator place;      // among those of its location

    static inline NoCaseMap<Held<LoadedAssetBundle>> all;
    static inline std::array<List, 7> lists;
    static inline int updates = 0;
};

}
