#pragma once

#include "app/base_manager.h"
#include "host/assets/instantiate.h"
#include "host/object/name_map.h"
#include "host/object/no_case.h"
#include "resources/names.h"

#include <deque>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace Draxen
{
class LuaTable;
}

namespace Draxen::JobStream
{
class StreamRequest;
}

namespace Draxen::Quality
{
class ShaderQuality;
}

namespace Draxen::Game
{
class InstantiateQueue;
}

namespace Draxen::Loader::Shader
{
class ShaderMap;
}

namespace Draxen::Load
{
class AssetCacheBase;
class LevelRequest;
}

namespace Draxen::Manager
{

/// On whose behalf an asset is loaded. A session holds an asset once, however often it loads it; without one every load
/// counts. Any other number is a session too, such as the id of an object that loads for itself.
struct LoadSessionKey {
    static constexpr int InvalidKey = -1, StreamLoad = 1, Character = 2, UI = 3;
};

/// Loads every asset of the client, counts who uses it and gives it up after the last one. Each asset that a load hands out
/// needs its `UnloadAsset`, under the key of that load. Nothing can be loaded before `InitResourcesManager`.
class ResourcesManager : public DZ::Core::BaseMonoManager
{
public:
    using LoadAssetCallback = Load::AssetBundles::LoadAssetCallback;
    using AfterInstantiate = Callback<void(Ref<GameObject> instance)>;
    using ExtensionInstantiate = Callback<void(Ref<GameObject> source, Ref<GameObject> instance, int taskId)>;

    enum class ResConfigLevel : int { None, Normal, Low };
    enum class LoadMethod : int { None, WWW, File, DZ };  // how a loose file is read; none when there is none

    // ---- Life
    std::vector<const Type*> GetDeps() override;
    static void InitResConfigLevel();  // these five in this order; the first one before anything is updated
    bool InitResourcesManager();
    void InitAssetManager();
    void InitShaderMap();
    void InitShaderBlobPath();
    void CommonUpdate() override;
    void Destroy() override;

    // ---- Loading. Without an asset name it is the asset that is named like its bundle.
    /// Within the call. None for an empty bundle name and for a missing asset.
    Ref<Object> LoadAsset(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey,
                          bool forceUnloadAssetBundle = false);
    template <class T>
    Ref<T> LoadAsset(std::string_view bundleName, int sessionKey)
    {
        return LoadAsset(bundleName, TypeOf<T>(), {}, sessionKey).template As<T>();
    }
    template <class T>
    Ref<T> LoadAsset(std::string_view bundleName, std::string_view assetName, int sessionKey)
    {
        return LoadAsset(bundleName, TypeOf<T>(), assetName, sessionKey).template As<T>();
    }
    template <class T>
    Ref<T> LoadUIAsset(std::string_view bundleName, std::string_view assetName, bool forceUnloadAssetBundle)
    {
        return LoadUIAsset(bundleName, TypeOf<T>(), assetName, forceUnloadAssetBundle).template As<T>();
    }

    /// The callback gets the asset, or none, in a later frame. What is there already comes within the call, and leaves
    /// `taskId` at 0.
    void LoadAssetAsync(std::string_view bundleName, std::string_view assetName, const Type& type, int64_t& taskId,
                        LoadAssetCallback callback, int sessionKey, bool forceUnloadAssetBundle = false);
    void LoadAssetAsync(std::string_view bundleName, const Type& type, int64_t& taskId, LoadAssetCallback callback,
                        int sessionKey, bool forceUnloadAssetBundle = false);
    void CancelAssetAsyncTask(int64_t id);  // the callback never comes

    /// A texture by the path of its picture: one bundle holds all those of a folder.
    Ref<Texture2D> LoadStreamingTexture(std::string_view path, int seasonkey);
    void LoadStreamingTextureAsync(std::string_view path, int seasonKey, int64_t& asyncTaskId, LoadAssetCallback callback);

    Ref<Sprite> LoadAtlasSprite(std::string_view atlasName, std::string_view spriteName);
    void LoadAtlasSpriteAsync(std::string_view atlasName, std::string_view spriteName, int64_t& taskId,
                              Callback<void(Ref<Sprite>)> callback);

    /// Only what is there already. It counts as a load.
    Ref<Object> TryGetFromCache(std::string_view assetBundleName, std::string_view assetName, const Type& type, int sessionKey);

    static bool IsBundleExists(std::string_view assetBundlePath);
    static bool IsAssetExists(std::string_view assetPath);  // looks again each time
    static void InvalidateBundleExistCache();               // after packages have changed

    // ---- Release. The caller's reference becomes none.
    void UnloadAsset(Ref<Object>& asset, int sessionKey) { UnloadAsset(asset, false, sessionKey); }
    /// With `force` it doesn't stay in memory for its next user.
    void UnloadAsset(Ref<Object>& asset, bool force, int sessionKey);
    template <class T>
    void UnloadAsset(Ref<T>& asset, int sessionKey)
    {
        UnloadAsset(asset, false, sessionKey);
    }
    template <class T>
    void UnloadAsset(Ref<T>& asset, bool force, int sessionKey)
    {
        if (!asset) return;
        Ref<Object> untyped = std::exchange(asset, nullptr);
        UnloadAsset(untyped, force, sessionKey);
    }

    // Materials that are made at run time are counted apart from loads, as is what a scene shows until it is unloaded.
    void RegisterMaterial(Material* material);
    void UnRegisterMaterial(Material* material);

    void OnAssetLoaded(std::string_view assetBundleName, std::string_view assetName, Ref<Object> asset);  // one more user
    // From the counts: nobody uses the asset any more.
    void OnAssetUnloaded(const Ref<Object>& asset);
    void UnRegisterReached(const Ref<Object>& owner, bool force);

    void ClearUnusedAssets();
    void ClearCache();
    void OnBackToLogin();

    // How often each asset is used. They are there from `InitResourcesManager` to `Destroy`.
    Held<Load::AssetCacheBase> meshCache, materialCache, textureCache, prefabCache, atlasSpriteCache;

    // ---- Instances
    template <class T>
    static Ref<T> ResInstantiate(const Ref<T>& source)
    {
        return Instantiate(&*source);
    }
    template <class T>
    static Ref<T> ResInstantiate(const Ref<T>& source, Transform* parent, bool worldPositionStays)
    {
        return Instantiate(&*source, parent, worldPositionStays);
    }
    template <class T>
    static Ref<T> ResInstantiate(const Ref<T>& source, Vector3 position, Quaternion rotation, Transform* parent)
    {
        return Instantiate(&*source, position, rotation, parent);
    }

    // The same spread over frames. They answer the id of the task, or 0 when the callback has run already. The tasks of a
    // component end with it.
    int ResInstantiateAsync(Component* behaviour, const Ref<GameObject>& source, AfterInstantiate afterInstantiate);
    int ResInstantiateAsync(Component* behaviour, const Ref<GameObject>& source, Transform* parent, bool worldPositionStays,
                            AfterInstantiate afterInstantiate, int64_t entityId);
    int ResInstantiateAsyncExt(Component* behaviour, const Ref<GameObject>& source, ExtensionInstantiate extensionInstantiate);
    int ResInstantiateAsyncExt(Component* behaviour, const Ref<GameObject>& source, Transform* parent, bool worldPositionStays,
                               ExtensionInstantiate extensionInstantiate);
    int SceneResInstantiateAsync(const Ref<GameObject>& source, Vector3 position, Quaternion rotation, Transform* parent,
                                 AfterInstantiate afterInstantiate);

    void OnObjectDestroy(Component* behaviour);
    void OnDestroyEntity(uint32_t entityId);
    void StopInstantiateById(int64_t id);  // those that were given this entity id
    void StopSceneInstantiateById(int instanceId);
    void StopResInstantiateAsync(Component* behaviour, int taskId, int64_t entityId);

    bool useRealAsyncLoad() const;  // the engine instantiates in the background
    Held<Game::InstantiateQueue> queueMultiFrame, queueAsync;

    // ---- Levels
    Held<Load::LevelRequest> LoadLevel(std::string_view levelName, bool additive);
    Held<JobStream::StreamRequest> JobStreamLoadLevel(std::string_view levelName, Vector3 position);
    Held<JobStream::StreamRequest> JobStreamLoadSameLevel(Vector3 position);
    Held<AsyncOperation> UnloadActiveScene();
    Held<AsyncOperation> UnloadSceneByName(std::string_view name);
    void LoadLevelBank(std::string_view levelName) {}  // levels bring no sounds of their own
    void UnloadLevelBank(std::string_view levelName) {}

    std::string sceneName;  // of the level requested last

    // ---- What the scripts expect to need soon
    void Preload(std::string_view path, bool isStatic, int num);
    void RemovePreload(std::string_view path);
    void PreloadAnim(std::string_view ctrlPath);
    void RemovePreloadAnim(std::string_view ctrlPath);
    void PreloadSkillAnim(std::string_view ctrlPath);
    void RemovePreloadSkillAnim(std::string_view ctrlPath);
    void PreloadPubgAnim(bool isPubg);
    void SpeedUpAsyncLoad(bool enable);  // while a loading screen hides everything

    // ---- Shaders, at the quality of their family: effects, plants, scenes, characters and post-processing
    static constexpr int SHADER_LEVEL_LOW = 1, SHADER_LEVEL_MOBILE = 2, SHADER_LEVEL_NORMAL = 3;

    void SetShaderQuality(Quality::ShaderQuality* newQuality);  // only the first one counts
    Ref<Shader> GetShaderByName(std::string_view shaderName);
    static Ref<Shader> LoadShader(std::string_view name);  // none without a manager
    std::string DumpShaderCache() const;

    // Both make shaders ready before they are needed: the scripts' list of names.
    void PreLoadAndCompileShader(const LuaTable* data);
    void PreLoadShader(const LuaTable* data, Transform* panel);  // by an object on the panel that draws with them

    // ---- Loose files
    static LoadMethod GetAssetsExtraFilePath(std::string_view relPath, std::string& loadPath);

    // ---- Lists of what a stretch of play uses
    void EnableGamePlayResCollect(bool enable, std::string_view name);  // the name goes into those of the files
    void CollectGamePlayRes(std::string_view assetPath);
    bool IsGamePlayResCollectEnable = false;

    // ---- For the scripts
    void ClearLocalData();  // the game starts again and repairs its files
    std::string DebugPrintCache(std::string_view key) { return {}; }
    void DisableCacheSystem(bool disable) {}
    void DumpRuntimeAssetCache(bool enableDiff) {}

    static inline ResConfigLevel resConfigLevel = ResConfigLevel::None;
    int effectCostCount = 0;

    static void Describe(TypeBuilder<ResourcesManager>& t);

private:
    // Loading
    Ref<Object> LoadUIAsset(std::string_view bundleName, const Type& type, std::string_view assetName,
                            bool forceUnloadAssetBundle);
    Ref<Object> Load(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey,
                     bool forceUnloadAssetBundle);
    void CacheAsset(std::string_view assetBundleName, std::string_view assetName, const Ref<Object>& asset);
    static void GetStreamingTextureBundleInfo(std::string_view path, std::string& bundlePath, std::string& fileName);

    // Counting
    std::pair<Load::AssetCacheBase*, Ref<Object>> CountedAs(const Ref<Object>& asset) const;
    void RegisterAsset(const Ref<Object>& owner, const Ref<Object>& asset);
    void UnRegisterAsset(const Ref<Object>& asset, bool force);
    void RegisterReached(const Ref<Object>& owner);
    void FindReached(const Ref<Object>& object, std::unordered_map<int, Ref<Object>>& found) const;
    void OnSceneMade(Scene& scene);
    void OnSceneUnloaded(Scene& scene);
    void ReportMaterialMissing(std::string_view assetBundleName, const GameObject& prefab, bool fromCache);
    void OnAssetAsyncLoadCancel(Ref<Object> asset);
    void TryUnloadPrefab(const Ref<Object>& asset, bool force);
    void UnloadQueuedPrefabs(bool force);
    void TryShrinkCaches();

    // Instances
    Game::InstantiateQueue& ChooseQueue() const;
    template <class... P, class... A>
    void StopInBoth(void (Game::InstantiateQueue::*stop)(P...), A... which);

    // Shaders
    Ref<Shader> GetShaderByLevel(std::string_view name, int level);
    Ref<Shader> GetShaderInternal(std::string_view shaderName);
    int LevelOf(std::string_view shaderName) const;
    std::string OnLoadShaderBundle(std::string_view assetBundleName, bool& manualUnload) const;
    std::string FindBestMatchShaderBundlePath(std::string_view baseBundlePath, int bestLevel) const;
    void ClearShaderCache(bool all);

    // Lists
    void CollectGamePlayResWrap(std::string_view bundleName, std::string_view assetName);
    void CollectWrap(std::string_view bundleName, std::string_view assetName);
    void FlushGamePlayResCollect();

    static inline NoCaseMap<bool> bundleExistCache;

    struct GamePlayRes {
        std::string path;
        int level;  // of the player
    };
    std::vector<GamePlayRes> gamePlayResList;  // not written yet
    std::string gamePlayName;
    int64_t gamePlayTime = 0;

    bool initilized = false;
    NameMap<NameMap<int>> assetIndex;  // ids by bundle, then by asset; the case matters
    std::unordered_map<int, Ref<Object>> assetCache;
    std::deque<Ref<Object>> unloadQueue;  // templates that nobody uses any more
    std::unordered_set<int> reportCache;  // those with a missing material that were reported

    Ref<Loader::Shader::ShaderMap> shaderMap;
    NameMap<Ref<Shader>> shaderCache;
    Held<Quality::ShaderQuality> shaderQuality;
    bool shaderPreloaded = false;

    Held<Load::AssetCacheBase> otherCache;  // of assets that stay in memory themselves
};

}
