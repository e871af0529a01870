/*
 * Loads shaders by name through the resources manager, and caches a layer's other assets by path
 * until they are unloaded one by one or together.
 */
#include "render/postprocess/drawing/post_process_resources.h"

#include "resources/resources_manager.h"

namespace Draxen::PostProcessing
{

Ref<Shader> PostProcessResources::LoadShader(std::string_view name)
{
    return Manager::ResourcesManager::LoadShader(name);
}

Ref<Object> PostResourceFactory::GetResources(std::string_view path, const Type& type)
{
    if (const auto cached = resCache.find(path); cached != resCache.end() && cached->second) return cached->second;
    const Ref<Object> asset = SharedAssets::Load(path, type);
    // A failed load isn't stored, so the next request tries again, as it does for an entry that
    // has become null.
    if (asset) resCache[std::string(path)] = asset;
    return asset;
}

void PostResourceFactory::UnloadResources(std::string_view path)
{
    const auto cached = resCache.find(path);
    if (cached == resCache.end()) return;
    PostProcessResources::UnLoadResources(cached->second);
    resCache.erase(cached);
}

void PostResourceFactory::ReleaseAllResources()
{
    for (const auto& [path, asset] : resCache) PostProcessResources::UnLoadResources(asset);
    resCache.clear();
}

}
