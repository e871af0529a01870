#include "app/app_facade.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/particles/particle_renderer.h"
#include "host/physics/mesh_collider.h"
#include "host/render/materials/material.h"
#include "host/render/materials/property_values_each.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/sprite.h"
#include "host/scene/scenes.h"
#include "host/ui/image.h"
#include "host/ui/sprite_atlas.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "ui/avatar/render_guards.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/lists/ui_mission_list.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"

namespace Draxen::Manager
{

using Load::AssetCacheBase;
using Load::AssetBundles::AssetBundleManager;

namespace
{

/// Calls `use` with each `T` of a tree, inactive ones too. The list is kept for the next time.
template <class T, class F>
void ForEach(const GameObject& root, F&& use)
{
    static std::vector<Ref<T>> kept;
    std::vector<Ref<T>> found = std::exchange(kept, {});  // another tree may come in between
    root.Collect(found, true);
    for (const Ref<T>& each : found) use(*each);
    found.clear();
    kept = std::move(found);
}

template <class F>
void ForEachTexture(const Material& material, F&& use)
{
    material.ForEach([&](PropertyId, const auto& value) {
        if constexpr (std::is_same_v<decltype(value), const Ref<Texture>&>) {
            if (value) use(value);
        }
    });
}

}

/// Calls `count(cache, asset)` for all that the renderers and colliders of a tree use.
template <class F>
void ResourcesManager::ForEachUsedAsset(const GameObject& root, F&& count)
{
    ForEach<MeshFilter>(root, [&](const MeshFilter& filter) { count(*meshCache, filter.sharedMesh); });
    ForEach<MeshCollider>(root, [&](const MeshCollider& collider) { count(*meshCache, collider.mesh()); });
    ForEach<SkinnedMeshRenderer>(root, [&](const SkinnedMeshRenderer& skin) { count(*meshCache, skin.sharedMesh); });
    ForEach<ParticleRenderer>(root, [&](const ParticleRenderer& particles) { count(*meshCache, particles.shape); });
    ForEach<Renderer>(root, [&](const Renderer& renderer) {
        for (const Ref<Material>& material : renderer.sharedMaterials()) {
            if (!material) continue;
            count(*materialCache, material);
            ForEachTexture(*material, [&](const Ref<Texture>& texture) { count(*textureCache, texture); });
        }
    });
}

void ResourcesManager::OnAssetLoaded(std::string_view assetBundleName, std::string_view assetName, Ref<Object> asset)
{
    if (!asset) return;
    CacheAsset(assetBundleName, assetName, asset);
    RegisterAsset(assetBundleName, asset, false);
}

/// Which cache counts an asset, and as what: a sprite without an atlas stands for its texture. None for classes that nobody
/// counts.
std::pair<AssetCacheBase*, Ref<Object>> ResourcesManager::CountedAs(const Ref<Object>& asset) const
{
    if (asset.As<GameObject>()) return {prefabCache.Get(), asset};
    if (asset.As<Texture>()) return {textureCache.Get(), asset};
    if (asset.As<Material>()) return {materialCache.Get(), asset};
    if (asset.As<Mesh>()) return {meshCache.Get(), asset};
    const auto sprite = asset.As<Sprite>();
    if (!sprite) return {nullptr, nullptr};
    if (AtlasRegistry::CanBind(sprite.Get())) return {atlasSpriteCache.Get(), asset};
    return {textureCache.Get(), sprite->texture};
}

void ResourcesManager::RegisterAsset(std::string_view assetBundleName, const Ref<Object>& asset, bool fromCache)
{
    const auto [cache, counted] = CountedAs(asset);
    if (!cache) return;
    cache->RegisterGlobal(counted);
    if (const auto prefab = asset.As<GameObject>()) {
        RegisterUsedAssets(assetBundleName, prefab, fromCache);
    } else if (const auto material = asset.As<Material>()) {
        RegisterTextures(material);
    } else if (const auto sprite = asset.As<Sprite>()) {
        UISpriteAtlasManager::Instance().OnSpriteLoaded(sprite.Get());
    }
}

void ResourcesManager::RegisterTextures(const Ref<Material>& material)
{
    ForEachTexture(*material, [&](const Ref<Texture>& texture) { textureCache->Register(material, texture); });
}

/// A template keeps what it uses loaded, other templates too, except those that contain it.
void ResourcesManager::RegisterUsedAssets(std::string_view assetBundleName, const Ref<GameObject>& prefab, bool fromCache)
{
    static std::vector<Ref<GameObject>> path;  // from the outermost template to this one
    path.push_back(prefab);
    const Finally leave([] { path.pop_back(); });

    const auto registerNested = [&](const Ref<GameObject>& nested) {
        if (!nested || std::ranges::count(path, nested)) return;
        RegisterUsedAssets({}, nested, false);
        prefabCache->Register(prefab, nested);
    };
    ForEach<PrefabInPrefab::UIPrefabInPrefab>(*prefab, [&](const auto& place) { registerNested(place.prefab); });
    ForEach<GUIs::UIPlayEffect>(*prefab, [&](const auto& player) { registerNested(player.effectPrefab); });
    ForEach<GUIs::UIMissionList>(*prefab, [&](const auto& list) {
        for (const auto& row : {list.missionPrefab, list.missionDropdownPrefab, list.subMissionPrefab}) registerNested(row);
    });

    ForEachUsedAsset(*prefab, [&](AssetCacheBase& cache, const Ref<Object>& asset) { cache.Register(prefab, asset); });
    ForEach<Image>(*prefab, [&](const Image& image) {
        const auto [cache, counted] = CountedAs(image.sprite());
        if (!cache) return;
        cache->Register(prefab, counted);
        UISpriteAtlasManager::Instance().OnSpriteLoaded(image.sprite().Get());
    });
    ForEach<RawImage>(*prefab, [&](const RawImage& image) { textureCache->Register(prefab, image.texture()); });
    if (GameLog::ErrorEnabled()) ReportMaterialMissing(assetBundleName, *prefab, fromCache);
}

/// Once for each template.
void ResourcesManager::ReportMaterialMissing(std::string_view assetBundleName, const GameObject& prefab, bool fromCache)
{
    ForEach<SkinnedMeshRenderer>(prefab, [&](const SkinnedMeshRenderer& renderer) {
        const auto isMissing = [](const Ref<Material>& material) { return !material; };
        if (!std::ranges::any_of(renderer.sharedMaterials(), isMissing) || !reportCache.insert(prefab.Id()).second) return;
        if (!AssetBundleManager::IsAssetBundleValidForLoadAsset(assetBundleName, false)) return;
        GameLog::Error("@美术, 资源材质丢了 {0} {1} fromCache {2} assetBundleValid {3}", prefab.name, renderer.name(), fromCache,
                       true);
    });
}

void ResourcesManager::RegisterMaterial(Material* material)
{
    if (initilized) RegisterAsset({}, material, false);
}

void ResourcesManager::UnRegisterMaterial(Material* material)
{
    if (initilized) materialCache->UnRegisterGlobal(material, false);
}

void ResourcesManager::RegisterSceneCache(std::string_view sceneName)
{
    const Ref<Scene> scene = Scenes::ByName(sceneName);
    if (!initilized || !scene) return;
    registeredScenes.push_back(scene);
    std::vector<Ref<GameObject>> roots;
    scene->Roots(roots);
    for (const Ref<GameObject>& root : roots)
        ForEachUsedAsset(*root, [&](AssetCacheBase& cache, const Ref<Object>& asset) { cache.Register(scene, asset); });
}

/// Together with scenes that have ended without it.
void ResourcesManager::UnRegisterSceneCache(std::string_view sceneName)
{
    const Ref<Scene> left = Scenes::ByName(sceneName);
    std::erase_if(registeredScenes, [&](const Ref<Object>& scene) {
        if (scene && scene != left) return false;
        for (const auto& cache : {meshCache, materialCache, textureCache}) cache->UnRegisterAll(scene, true, true);
        return true;
    });
}

void ResourcesManager::UnloadAsset(Ref<Object>& asset, bool force, int sessionKey)
{
    if (!initilized) return GameLog::Debug("UnloadAsset error, not initilized");
    if (!asset) return;
    const Ref<Object> unloaded = std::exchange(asset, nullptr);
    if (!AssetBundleManager::UnRegisterSession(sessionKey, unloaded.Id())) {
        GameLog::DevError("加载LoadSessionKey 与 卸载LoadSessionKey 不匹配，卸载Key {0} asset {1} InstanceID {2}", sessionKey,
                          unloaded->name, unloaded.Id());
    }
    UnRegisterAsset(unloaded, force);
}

void ResourcesManager::UnRegisterAsset(const Ref<Object>& asset, bool force)
{
    const auto [cache, counted] = CountedAs(asset);
    if (cache == prefabCache.Get())
        TryUnloadPrefab(asset, force);
    else if (cache)
        cache->UnRegisterGlobal(counted, force);
}

/// The templates that it alone has used join the queue meanwhile.
void ResourcesManager::TryUnloadPrefab(const Ref<Object>& asset, bool force)
{
    prefabCache->UnRegisterGlobal(asset, force);
    unloadQueue.push_back(asset);
    while (!unloadQueue.empty()) {
        const Ref<Object> prefab = unloadQueue.front();
        unloadQueue.pop_front();
        int users = 0;
        prefabCache->TryGetAssetRefCount(prefab, users);
        if (!prefab || users > 0) continue;
        for (const auto& cache : {prefabCache, meshCache, materialCache, textureCache, atlasSpriteCache})
            cache->UnRegisterAll(prefab, force);
        DestroyNow(prefab.Get(), true);
    }
}

/// One that a scene still shows stays in memory, but what it uses may go: its next load has to look at the bundle.
void ResourcesManager::OnAssetUnloaded(const Ref<Object>& asset)
{
    assetCache.erase(asset.Id());
    if (asset.As<GameObject>()) unloadQueue.push_back(asset);
    const auto texture = asset.As<Texture>();
    if (!texture) return;
    TopLogos::HeadTextMesh::OnTextureUnloaded(texture);
    if (AppFacade::uiMiniMapManager) AppFacade::uiMiniMapManager->OnTextureUnloaded(texture);
}

/// Nobody was told of this asset. Unless others have it, it goes again, with all that came with it. That holds for templates
/// too: one that stayed without being counted would lose its materials and meshes to others, and come back without them.
void ResourcesManager::OnAssetAsyncLoadCancel(Ref<Object> asset)
{
    const auto [cache, counted] = CountedAs(asset);
    int users = 0;
    if (!cache || cache->TryGetAssetRefCount(counted, users)) return;
    RegisterAsset({}, asset, false);
    UnRegisterAsset(asset, true);
}

}
