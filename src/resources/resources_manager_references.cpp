#include "app/app_facade.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/assets/template_plan.h"
#include "host/object/finally.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/sprite.h"
#include "host/scene/scenes.h"
#include "host/ui/sprite_atlas.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"
#include "ui/hud/plates/text/head_text_mesh.h"

namespace Draxen::Manager
{

using Load::AssetCacheBase;
using Load::AssetBundles::AssetBundleManager;

/// The asset that an object belongs to, which is the whole template for all inside one. None for what stands in a scene.
static Ref<Object> AssetOf(const Ref<Object>& object)
{
    const auto component = object.As<Component>();
    const auto inTemplate = component ? Ref<GameObject>(&component->gameObject()) : object.As<GameObject>();
    if (!inTemplate) return object;
    GameObject& root = inTemplate->transform().root()->gameObject();
    return root.isAsset ? &root : nullptr;
}

/// Calls `use` with each asset that another one, or a tree of objects, refers to by its saved members.
template <class F>
static void ForEachReached(const Ref<Object>& asset, F&& use)
{
    const auto visit = [&](const Ref<Object>& reference) {
        const Ref<Object> reached = AssetOf(reference);
        if (reached && reached != asset) use(reached);
    };
    const auto root = asset.As<GameObject>();
    if (!root) return ClassPlan::Of(*asset.TypeOf()).ForEachReference(asset.Get(), visit);
    std::vector<Ref<Component>> components;
    root->Collect(components, true);
    for (const Ref<Component>& each : components) ClassPlan::Of(*each.TypeOf()).ForEachReference(each.Get(), visit);
}

void ResourcesManager::OnAssetLoaded(std::string_view assetBundleName, std::string_view assetName, Ref<Object> asset)
{
    if (!asset) return;
    CacheAsset(assetBundleName, assetName, asset);
    RegisterAsset(nullptr, asset);
    if (const auto prefab = asset.As<GameObject>()) ReportMaterialMissing(assetBundleName, *prefab, false);
}

/// Which cache counts an asset, and as what: a sprite without an atlas stands for its texture. None for what refers to nothing
/// and stays in memory, and for atlases, which have a manager of their own.
std::pair<AssetCacheBase*, Ref<Object>> ResourcesManager::CountedAs(const Ref<Object>& asset) const
{
    if (asset.As<GameObject>()) return {prefabCache.Get(), asset};
    if (asset.As<Texture>()) return {textureCache.Get(), asset};
    if (asset.As<Material>()) return {materialCache.Get(), asset};
    if (asset.As<Mesh>()) return {meshCache.Get(), asset};
    if (const auto sprite = asset.As<Sprite>()) {
        if (AtlasRegistry::CanBind(sprite.Get())) return {atlasSpriteCache.Get(), asset};
        return {textureCache.Get(), sprite->texture};
    }
    const bool isKeeper = asset && !asset.As<SpriteAtlas>() && ClassPlan::Of(*asset.TypeOf()).HasReferences();
    return {isKeeper ? otherCache.Get() : nullptr, asset};
}

/// Counts one more use of an asset: by an owner, or by whoever has loaded it.
void ResourcesManager::RegisterAsset(const Ref<Object>& owner, const Ref<Object>& asset)
{
    const auto [cache, counted] = CountedAs(asset);
    if (!cache || !counted) return;
    int users = 0;
    const bool isKnown = cache->TryGetAssetRefCount(counted, users);
    if (owner)
        cache->Register(owner, counted);
    else
        cache->RegisterGlobal(counted);
    if (const auto sprite = asset.As<Sprite>()) UISpriteAtlasManager::Instance().OnSpriteLoaded(sprite.Get());
    if (!isKnown && cache != atlasSpriteCache.Get()) RegisterReached(counted);
}

/// What an asset refers to lives at least as long as it, except what refers back to it.
void ResourcesManager::RegisterReached(const Ref<Object>& owner)
{
    static std::vector<Ref<Object>> path;  // from the outermost owner to this one
    path.push_back(owner);
    const Finally leave([] { path.pop_back(); });
    ForEachReached(owner, [&](const Ref<Object>& reached) {
        if (!std::ranges::count(path, reached)) RegisterAsset(owner, reached);
    });
}

void ResourcesManager::UnRegisterReached(const Ref<Object>& owner, bool force)
{
    for (const auto& cache : {prefabCache, meshCache, materialCache, textureCache, atlasSpriteCache, otherCache})
        cache->UnRegisterAll(owner, force);
}

/// Once for each template.
void ResourcesManager::ReportMaterialMissing(std::string_view assetBundleName, const GameObject& prefab, bool fromCache)
{
    if (!GameLog::ErrorEnabled()) return;
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    prefab.Collect(skins, true);
    for (const auto& skin : skins) {
        if (!std::ranges::count(skin->sharedMaterials(), nullptr) || !reportCache.insert(prefab.Id()).second) continue;
        if (!AssetBundleManager::IsAssetBundleValidForLoadAsset(assetBundleName, false)) continue;
        GameLog::Error("@美术, 资源材质丢了 {0} {1} fromCache {2} assetBundleValid {3}", prefab.name, skin->name(), fromCache,
                       true);
    }
}

void ResourcesManager::RegisterMaterial(Material* material)
{
    if (initilized) RegisterAsset(nullptr, material);
}

void ResourcesManager::UnRegisterMaterial(Material* material)
{
    if (initilized) materialCache->UnRegisterGlobal(material, false);
}

/// All counted assets that an object refers to, directly or through others, by id.
void ResourcesManager::FindReached(const Ref<Object>& object, std::unordered_map<int, Ref<Object>>& found) const
{
    ForEachReached(object, [&](const Ref<Object>& reached) {
        const auto [cache, counted] = CountedAs(reached);
        if (!cache || !counted || !found.try_emplace(counted.Id(), counted).second) return;
        if (cache != atlasSpriteCache.Get()) FindReached(counted, found);
    });
}

void ResourcesManager::OnSceneMade(Scene& scene)
{
    std::vector<Ref<GameObject>> roots;
    scene.Roots(roots);
    std::unordered_map<int, Ref<Object>> shown;
    for (const Ref<GameObject>& root : roots) FindReached(root, shown);
    for (const auto& [id, asset] : shown) RegisterAsset(&scene, asset);
}

/// What is still shown, by objects that were kept across the load or by copies made in play, stays until no scene shows it.
void ResourcesManager::OnSceneUnloaded(Scene& scene)
{
    std::unordered_map<int, Ref<Object>> shown;
    Scenes::VisitRoots([&](GameObject& root) {
        FindReached(&root, shown);
        return false;
    });
    for (const auto& cache : {prefabCache, meshCache, materialCache, textureCache, atlasSpriteCache, otherCache}) {
        cache->HandOver(this, this, shown);
        cache->HandOver(&scene, this, shown);
    }
    UnloadQueuedPrefabs(true);
}

void ResourcesManager::UnloadAsset(Ref<Object>& asset, bool force, int sessionKey)
{
    if (!initilized) return GameLog::Debug("UnloadAsset error, not initilized");
    if (!asset) return;
    const Ref<Object> unloaded = std::exchange(asset, nullptr);
    if (!AssetBundleManager::UnRegisterSession(sessionKey, unloaded.Id())) {
        GameLog::DevError("加载LoadSessionKey 与 卸载LoadSessionKey 不匹配，卸载Key {0} asset {1} InstanceID {2}", sessionKey,
                          unloaded->GetName(), unloaded.Id());
    }
    UnRegisterAsset(unloaded, force);
}

void ResourcesManager::UnRegisterAsset(const Ref<Object>& asset, bool force)
{
    const auto [cache, counted] = CountedAs(asset);
    if (cache == prefabCache.Get())
        TryUnloadPrefab(asset, force);
    else if (cache && cache != otherCache.Get())  // those stay in memory, and so does what they refer to
        cache->UnRegisterGlobal(counted, force);
}

void ResourcesManager::TryUnloadPrefab(const Ref<Object>& asset, bool force)
{
    prefabCache->UnRegisterGlobal(asset, force);
    unloadQueue.push_back(asset);
    UnloadQueuedPrefabs(force);
}

/// The templates that one alone has used join the queue meanwhile.
void ResourcesManager::UnloadQueuedPrefabs(bool force)
{
    while (!unloadQueue.empty()) {
        const Ref<Object> prefab = unloadQueue.front();
        unloadQueue.pop_front();
        int users = 0;
        prefabCache->TryGetAssetRefCount(prefab, users);
        if (!prefab || users > 0) continue;
        UnRegisterReached(prefab, force);
        DestroyNow(prefab.Get(), true);
    }
}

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
    if (const auto atlas = asset.As<SpriteAtlas>()) LoadAtlasSprite(atlas->name, {});  // its manager gives it up
    const auto [cache, counted] = CountedAs(asset);
    int users = 0;
    if (!cache || cache->TryGetAssetRefCount(counted, users)) return;
    RegisterAsset(nullptr, asset);
    UnRegisterAsset(asset, true);
}

}
