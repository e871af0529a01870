#pragma once

#include "app/base_manager.h"
#include "resources/names.h"

#include <iosfwd>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace Draxen::Load::AssetBundles
{

/// Opens bundles together with all that they depend on, and counts who uses them. A released bundle stays open for a while,
/// so that its next user needs no file. There is one state for the whole process; names of bundles compare without case.
class AssetBundleManager : public DZ::Core::BaseMonoManager
{
public:
    static inline int MaxBundleLoadingRequest = 20;  // files on their way at once
    static inline int MaxAssetLoadingRequest = 20;   // the same for assets of open bundles
    static inline int MaxAssetBundleCache = 500;     // released bundles that stay open
    static inline int UnloadCountPerFrame = 10;      // closed at most when those are too many
    static inline bool cacheTexureBundle = true;     // bundles of textures stay open for good
    static inline bool EnableSyncOverAsync = true;   // a load at once may finish one that is on its way
    static constexpr int UnloadBucketSize = 5;       // updates before a released bundle counts as cached

    enum class AssetBundleLocation { None, Error, Loaded, Cache, UnloadQueue, AsyncRequest, AsyncLoading };
    enum AssetBundleAttribute : uint32_t { TextureStreaming = 1, TextureBundle = 2 };

    // Set by the resources manager, before `InitializeSync`; `UnloadAllAssetBundles` clears them.
    static inline Callback<bool(std::string_view assetBundleName)> IsBundleExists;  // asked when one can't be opened
    /// An asset came to a session that didn't have it yet. Session -1 has none, and hears of every load.
    static inline Callback<void(std::string_view assetBundleName, std::string_view assetName, Ref<Object> asset)> OnAssetLoaded;
    static inline Callback<void(Ref<Object> asset)> OnAssetAsyncLoadCancel;  // loaded after it was cancelled: to be released
    /// The variant to open for a bundle below "shader/shaders/".
    static inline Callback<std::string(std::string_view assetBundleName, bool& manualUnload)> OnLoadShaderBundle;

    static void InitializeSync();  // finds the roots and reads the manifest
    static void UnInitialize();    // when the application quits
    static bool IsReady();         // the manifest is there; until then nothing can be loaded
    void CommonUpdate() override;

    // Loads over several frames. An empty asset name means the asset that is named like its bundle. With
    // `forceUnloadAssetBundle` the bundle isn't cached afterwards.
    static int64_t LoadAssetAsync(std::string_view assetBundleName, std::string_view assetName, const Type& type,
                                  LoadAssetCallback callback, int sessionKey, bool forceUnloadAssetBundle);
    static int64_t LoadAllAssetAsync(std::string_view assetBundleName, const Type& type, LoadAllAssetsCallback callback,
                                     bool forceUnloadAssetBundle);
    static void CancelAssetAsyncTask(int64_t id);
    static void CancelLevels();  // those whose bundles are still being opened
    /// The bundle stays open until the caller releases it by `UnloadAssetBundle`, also when it was given up.
    static Held<AssetBundleLoadLevelOperation> LoadLevelAsync(std::string_view assetBundleName, std::string_view levelName,
                                                              bool isAdditive, LoadLevelCallback callback);

    // Loads within the call. None when anything fails.
    static Ref<Object> LoadAssetSync(std::string_view assetBundleName, std::string_view assetName, const Type& type,
                                     int sessionKey, bool forceUnloadAssetBundle);
    static std::vector<Ref<Object>> LoadAllAssetSync(std::string_view assetBundleName, const Type& type,
                                                     bool forceUnloadAssetBundle);

    /// Ends one load of the bundle. After the last one it waits for its next user; with `force` it is closed soon.
    static void UnloadAssetBundle(std::string_view assetBundleName, bool force);
    /// The same, but after the last one it is closed at once, with its dependencies. A load that still runs is left alone.
    static void UnloadAssetBundleImmediately(std::string_view assetBundleName);
    static void ClearCache();
    static void UnloadAllAssetBundles();    // back to the initial state, without hooks and manifest
    static void ClearLocalLoadingErrors();  // bundles that were given up may be tried again

    // Which assets each session has received already. False from the first: it has this one; from the second: it never had any.
    static bool TryRegisterSession(int sessionKey, int assetInstanceID);
    static bool UnRegisterSession(int sessionKey, int assetInstanceID);

    static std::vector<std::string> GetAllDependencies(std::string_view assetBundleName);
    static AssetBundleLocation GetAssetBundleLocation(std::string_view assetBundleName);
    /// True while it is open with all its dependencies. `verbose` logs what is missing.
    static bool IsAssetBundleValidForLoadAsset(std::string_view assetBundleName, bool verbose);

    /// Writes all that is known of the bundles into a file of the working folder.
    static void DebugBundleInfo();
    /// For lists of missing bundles: a file in the log folder, made at the first use.
    static std::ostream& GetAssetBundleMissingLogWriter();

    static void Describe(TypeBuilder<AssetBundleManager>& t);

private:
    friend class AssetBundleLoadAssetOperation;
    friend class AssetBundleLoadAssetOperationFull;
    friend class AssetBundleLoadAllAssetsOperationFull;

    static void InitializeSync(std::string_view manifestAssetBundleName);
    static int64_t Begin(AssetBundleLoadAssetOperation& load, std::string_view assetBundleName, const Type& type,
                         bool forceUnloadAssetBundle);
    static void UpdateOperations();
    static void ProcessFinishedOperation(AssetBundleLoadOperation& operation);
    static bool RequestLoadingToken(int64_t id);
    static void FireAssetLoaded(int sessionKey, std::string_view assetBundleName, std::string_view assetName,
                                const Ref<Object>& asset);

    static inline std::vector<Held<AssetBundleLoadOperation>> inProgressOperations;
    static inline std::unordered_set<int64_t> activeAssetLoadingRequest;  // ids of those that load from an open bundle
    static inline std::unordered_map<int, std::unordered_set<int>> loadSessions;
};

}
