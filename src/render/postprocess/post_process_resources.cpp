/*
 * Loads and unloads the shaders and assets of the effects through the resource manager, with a
 * cache by path on top. PostProcessResources passes requests on, and PostResourceFactory remembers
 * what it loaded until it is told to unload it. Users are not counted, so one UnloadResources
 * drops the asset for everyone who got it from the cache.
 */
#include "render/postprocess/post_process_resources.h"

#include "app/app_facade.h"
#include "resources/resources_manager.h"

namespace Draxen::PostProcessing
{

using Manager::LoadSessionKey;

Ref<Shader> PostProcessResources::LoadShader(std::string_view name)
{
    return Manager::ResourcesManager::LoadShader(name);
}

Ref<Object> PostProcessResources::LoadResources(std::string_view path, const Type& type)
{
    // Without a resource manager, loading gives null and unloading does nothing.
    return AppFacade::resManager ? AppFacade::resManager->LoadAsset(path, type, {}, LoadSessionKey::InvalidKey) : nullptr;
}

void PostProcessResources::UnLoadResources(Ref<Object> asset)
{
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);
}

Ref<Object> PostResourceFactory::GetResources(std::string_view path, const Type& type)
{
    // The path alone is the key. An entry whose reference has become null counts as missing and is
    // loaded again.
    if (const auto cached = resCache.find(path); cached != resCache.end() && cached->second) return cached->second;
    const Ref<Object> asset = PostProcessResources::LoadResources(path, type);
    // A failed load is not stored, so the next call tries again.
    if (asset) resCache[std::string(path)] = asset;
    return asset;
}

void PostResourceFactory::UnloadResources(std::string_view path)
{
    const auto cached = resCache.find(path);
    if (cached == resCache.end()) return;
    // Unloading comes before the erase, which would end the entry that holds the asset.
    PostProcessResources::UnLoadResources(cached->second);
    resCache.erase(cached);
}

void PostResourceFactory::ReleaseAllResources()
{
    for (const auto& [path, asset] : resCache) PostProcessResources::UnLoadResources(asset);
    resCache.clear();
}

}
