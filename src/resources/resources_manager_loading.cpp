/*
 * Finds assets by bundle and asset name, among those already loaded or else through
 * AssetBundleManager, at once or as a task. assetIndex leads from names to an object id and
 * assetCache from the id to the object; CacheAsset fills both, and TryGetFromCache follows them
 * and forgets names whose object is gone. Uses are counted per sessionKey, so an asset has to be
 * unloaded with the key it was loaded with. Streaming textures are translated to bundle names and
 * take the same route, while atlas sprites go to UISpriteAtlasManager.
 */
#include "audio/music/musician_config.h"
#include "core/game_log.h"
#include "effects/manager/scene_effect_manager.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/bundles/load_utils.h"
#include "resources/caches/effect_cache.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"

namespace Draxen::Manager
{

using Load::LoadUtils;
using Load::AssetBundles::AssetBundleManager;

/// Assets of other classes are never looked for among those that were loaded before.
static bool IsCacheable(const Type& type)
{
    // Addresses are compared, so the class must match exactly: a Sprite or another subclass of
    // Texture than Texture2D is not cacheable.
    return &type == &TypeOf<GameObject>() || &type == &TypeOf<Mesh>() || &type == &TypeOf<Material>() ||
           &type == &TypeOf<Texture>() || &type == &TypeOf<Texture2D>();
}

Ref<Object> ResourcesManager::LoadAsset(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey,
                                        bool forceUnloadAssetBundle)
{
    if (!initilized) GameLog::Debug("LoadAsset error, not initilized");
    if (!initilized || bundleName.empty()) return nullptr;
    const Ref<Object> asset = Load(bundleName, type, assetName, sessionKey, forceUnloadAssetBundle);
    if (!asset) GameLog::DevError("RequestAsset error {0} {1}", bundleName, assetName.empty() ? bundleName : assetName);
    return asset;
}

// Works as LoadAsset does, but under the fixed key LoadSessionKey::UI, which UnloadAsset must then
// be given too.
Ref<Object> ResourcesManager::LoadUIAsset(std::string_view bundleName, const Type& type, std::string_view assetName,
                                          bool forceUnloadAssetBundle)
{
    if (!initilized) GameLog::Debug("LoadUIAsset error, not initilized");
    if (!initilized || bundleName.empty()) return nullptr;
    const Ref<Object> asset = Load(bundleName, type, assetName, LoadSessionKey::UI, forceUnloadAssetBundle);
    if (!asset) GameLog::DevError("RequestAsset error {0}", bundleName);
    return asset;
}

// Expects its callers to have checked initilized and the bundle name. Requests are collected
// before the cache is asked, so the lists also hold hits and failed loads. An empty asset name
// stands for the bundle's own name.
Ref<Object> ResourcesManager::Load(std::string_view bundleName, const Type& type, std::string_view assetName, int sessionKey,
                                   bool forceUnloadAssetBundle)
{
    CollectGamePlayResWrap(bundleName, assetName);
    CollectWrap(bundleName, assetName);
    if (assetName.empty()) assetName = bundleName;
    if (const Ref<Object> cached = TryGetFromCache(bundleName, assetName, type, sessionKey)) return cached;
    return AssetBundleManager::LoadAssetSync(bundleName, assetName, type, sessionKey, forceUnloadAssetBundle);
}

void ResourcesManager::LoadAssetAsync(std::string_view bundleName, const Type& type, int64_t& taskId, LoadAssetCallback callback,
                                      int sessionKey, bool forceUnloadAssetBundle)
{
    LoadAssetAsync(bundleName, {}, type, taskId, std::move(callback), sessionKey, forceUnloadAssetBundle);
}

void ResourcesManager::LoadAssetAsync(std::string_view bundleName, std::string_view assetName, const Type& type, int64_t& taskId,
                                      LoadAssetCallback callback, int sessionKey, bool forceUnloadAssetBundle)
{
    CollectGamePlayResWrap(bundleName, assetName);
    // Cleared before any return, so 0 tells the caller that no task is pending. Before
    // initialisation the callback isn't called either.
    taskId = 0;
    if (!initilized) return GameLog::Debug("LoadAssetAsync error, not initilized");
    CollectWrap(bundleName, assetName);
    if (assetName.empty()) assetName = bundleName;
    // On a hit the callback runs inside this call, before it returns, so callers must have their
    // state ready beforehand.
    if (const Ref<Object> cached = TryGetFromCache(bundleName, assetName, type, sessionKey)) return callback(cached);
    taskId =
        AssetBundleManager::LoadAssetAsync(bundleName, assetName, type, std::move(callback), sessionKey, forceUnloadAssetBundle);
}

void ResourcesManager::CancelAssetAsyncTask(int64_t id)
{
    AssetBundleManager::CancelAssetAsyncTask(id);
}

// Null means a miss, after which the callers load from the bundle.
Ref<Object> ResourcesManager::TryGetFromCache(std::string_view assetBundleName, std::string_view assetName, const Type& type,
                                              int sessionKey)
{
    if (!IsCacheable(type)) return nullptr;
    const auto bundle = assetIndex.find(assetBundleName);
    if (bundle == assetIndex.end()) return nullptr;
    const auto known = bundle->second.find(assetName);
    if (known == bundle->second.end()) return nullptr;

    const auto cached = assetCache.find(known->second);
    const Ref<Object> asset = cached == assetCache.end() ? nullptr : cached->second;
    // The name outlived its object, which was destroyed or removed by OnAssetUnloaded. The stale
    // name is dropped, with its bundle if that was the last one, and the null asset is returned
    // below.
    if (!asset) {
        bundle->second.erase(known);
        if (bundle->second.empty()) assetIndex.erase(bundle);
    } else if (!asset.TypeOf()->Is(type)) {
        GameLog::DevError("cached asset type mismatch {0} {1} {2} assetType {3}", assetBundleName, assetName, type.name,
                          asset.TypeOf()->name);
        // Treated as a miss, so the caller goes on to the bundle, while the cached entry stays as
        // it is.
        return nullptr;
    } else if (AssetBundleManager::TryRegisterSession(sessionKey, asset.Id())) {
        // A use is counted when TryRegisterSession accepts the pair of key and id; otherwise the
        // asset is returned with its count unchanged. The null owner stands for whoever has loaded
        // it.
        RegisterAsset(nullptr, asset);
        if (const auto prefab = asset.As<GameObject>()) ReportMaterialMissing(assetBundleName, *prefab, true);
    }
    return asset;
}

// The asset must not be null, as its type is read here; OnAssetLoaded checks that. The object's
// own class decides, so a Texture2D that was requested under another type is still kept.
void ResourcesManager::CacheAsset(std::string_view assetBundleName, std::string_view assetName, const Ref<Object>& asset)
{
    if (assetBundleName.empty() || assetName.empty() || !IsCacheable(*asset.TypeOf())) return;
    // Loading the same name again overwrites its id. The earlier object keeps its entry in
    // assetCache until it is unloaded or swept by TryShrinkCaches.
    assetIndex[std::string(assetBundleName)][std::string(assetName)] = asset.Id();
    assetCache[asset.Id()] = asset;
}

Ref<Texture2D> ResourcesManager::LoadStreamingTexture(std::string_view path, int seasonkey)
{
    if (!initilized) {
        GameLog::Debug("LoadStreamingTexture error, not initilized");
        return nullptr;
    }
    std::string bundlePath, fileName;
    GetStreamingTextureBundleInfo(path, bundlePath, fileName);
    return LoadAsset<Texture2D>(bundlePath, fileName, seasonkey);
}

void ResourcesManager::LoadStreamingTextureAsync(std::string_view path, int seasonKey, int64_t& asyncTaskId,
                                                 LoadAssetCallback callback)
{
    // Needed although LoadAssetAsync clears it as well, because the check below can return first.
    asyncTaskId = 0;
    if (!initilized) return GameLog::Debug("LoadStreamingTextureAsync error, not initilized");
    std::string bundlePath, fileName;
    GetStreamingTextureBundleInfo(path, bundlePath, fileName);
    LoadAssetAsync(bundlePath, fileName, TypeOf<Texture2D>(), asyncTaskId, std::move(callback), seasonKey);
}

/// "a/textures/b/c.png" is "c.png" in the bundle "a/textures.nm".
void ResourcesManager::GetStreamingTextureBundleInfo(std::string_view path, std::string& bundlePath, std::string& fileName)
{
    // Without a separator the search gives npos, and adding 1 wraps to 0, so the whole path is the
    // file name.
    fileName = path.substr(path.find_last_of("/\\") + 1);
    bundlePath = path;
    // "textures" has to be tried first: "texture" is its beginning and would cut
    // "a/textures/b.png" to "a/texture". A match at the very start is passed over, so
    // "textures/a.png" keeps its full path and becomes "textures/a.png.nm".
    for (const std::string_view folder : {"textures", "texture"}) {
        const size_t at = path.rfind(folder);
        if (at == std::string_view::npos || at == 0) continue;
        bundlePath = path.substr(0, at + folder.size());
        break;
    }
    bundlePath += ".nm";
}

// Bypasses assetIndex and assetCache: the atlas name is resolved to a bundle and an asset, and the
// atlas manager picks the sprite from there.
Ref<Sprite> ResourcesManager::LoadAtlasSprite(std::string_view atlasName, std::string_view spriteName)
{
    std::string bundleName, assetName;
    UISpriteAtlasManager::GetAtlasBundlePath(atlasName, bundleName, assetName);
    return UISpriteAtlasManager::Instance().LoadSprite(bundleName, assetName, spriteName);
}

void ResourcesManager::LoadAtlasSpriteAsync(std::string_view atlasName, std::string_view spriteName, int64_t& taskId,
                                            Callback<void(Ref<Sprite>)> callback)
{
    std::string bundleName, assetName;
    UISpriteAtlasManager::GetAtlasBundlePath(atlasName, bundleName, assetName);
    UISpriteAtlasManager::Instance().LoadSpriteAsync(bundleName, assetName, spriteName, taskId, std::move(callback));
}

// A negative answer is remembered too, so a bundle that arrives later stays unseen until
// InvalidateBundleExistCache is called.
bool ResourcesManager::IsBundleExists(std::string_view assetBundlePath)
{
    const auto known = bundleExistCache.find(assetBundlePath);
    if (known != bundleExistCache.end()) return known->second;
    return bundleExistCache[std::string(assetBundlePath)] = LoadUtils::IsBundleExists(assetBundlePath);
}

// Takes the path as that of a bundle and asks afresh at each call, without bundleExistCache.
bool ResourcesManager::IsAssetExists(std::string_view assetPath)
{
    return LoadUtils::IsBundleExists(assetPath);
}

// For use when bundles may have been added. The remembered answers and loading errors go first, so
// that the later steps, which retry what was missing, don't meet outdated results.
void ResourcesManager::InvalidateBundleExistCache()
{
    bundleExistCache.clear();
    AssetBundleManager::ClearLocalLoadingErrors();
    Musician::MusicianConfig::RefreshTechResValid();
    if (Load::EffectCache::HasInstance()) Load::EffectCache::Instance().ForgetMissing();
    if (SceneEffectManager::HasInstance()) SceneEffectManager::Instance().ShowMissing();
}

}
