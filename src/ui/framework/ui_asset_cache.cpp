/*
 * Answers a path from its map when it can, and otherwise asks the resources manager for it. Both
 * ways of loading end in Keep, where the first asset of a path stands. Loads run under the id of
 * the owning manager and UnloadAll releases under the same one, while Unload takes its session
 * from the caller.
 */
#include "ui/framework/ui_asset_cache.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

template <class T>
Ref<T> UIAssetCache<T>::Find(std::string_view path) const
{
    const auto found = assets.find(path);
    return found == assets.end() ? nullptr : found->second;
}

/// In a session of the manager's own: two managers that share one would take a template from each other.
template <class T>
Ref<T> UIAssetCache<T>::Load(std::string_view path)
{
    if (const Ref<T> cached = Find(path)) return cached;
    const Ref<T> asset = AppFacade::resManager->LoadAsset<T>(path, manager->Id());
    Keep(path, asset);
    return asset;
}

template <class T>
int64_t UIAssetCache<T>::LoadAsync(std::string_view path, Callback<void(Ref<T>)> callback)
{
    if (const Ref<T> cached = Find(path)) {
        callback(cached);
        return 0;
    }
    // The lambda holds the manager beside the bare this, because the cache lives inside it; owner
    // has to be tested before a member is touched.
    const auto onLoaded = [this, owner = Ref<const Shared>(manager), key = std::string(path), callback](Ref<Object> result) {
        if (!owner) return;
        const Ref<T> asset = result.As<T>();
        Keep(key, asset);
        callback(asset);
    };
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(path, TypeOf<T>(), taskId, onLoaded, manager->Id());
    return taskId;
}

template <class T>
bool UIAssetCache<T>::Keep(std::string_view path, const Ref<T>& asset)
{
    if (!asset) return false;
    Ref<T>& cached = assets[std::string(path)];
    // An entry with a null reference counts as free and is filled.
    if (cached) {
        if (cached.Id() != asset.Id()) GameLog::Error(conflictMessage);
        return false;
    }
    cached = asset;
    return true;
}

template <class T>
bool UIAssetCache<T>::Unload(std::string_view path, bool force, int sessionKey)
{
    const auto found = assets.find(path);
    if (found == assets.end()) return false;
    Ref<T> asset = found->second;
    assets.erase(found);
    if (asset) AppFacade::resManager->UnloadAsset(asset, force, sessionKey);
    return true;
}

template <class T>
void UIAssetCache<T>::UnloadAll()
{
    for (auto& [path, asset] : std::exchange(assets, {})) {
        if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, manager->Id());
    }
}

// The bodies of the template are in this source file, so a cache of another type links only with a
// line here.
template class UIAssetCache<GameObject>;
template class UIAssetCache<Sprite>;
template class UIAssetCache<Texture>;

}
