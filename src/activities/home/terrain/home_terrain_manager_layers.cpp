/*
 * Loads terrain layers by path and edits the list of layers on the active terrain. The edits first
 * turn a path into a layer through GetLayer, whose cache they share, and then mostly leave the
 * work to TerrainLayerHelper, which finds layers by identity. Without an active terrain they
 * return false.
 */
#include "activities/home/terrain/home_terrain_manager.h"
#include "core/game_log.h"
#include "render/shared_assets.h"

namespace Draxen::Home::TerrainEdit
{

Ref<TerrainLayer> HomeTerrainManager::GetLayer(std::string_view layerPath)
{
    if (layerPath.empty()) return nullptr;
    // An entry whose layer is null counts as a miss and is loaded again.
    if (const auto cached = layersDict.find(layerPath); cached != layersDict.end() && cached->second) return cached->second;
    const Ref<TerrainLayer> layer = SharedAssets::Load<TerrainLayer>(layerPath);
    if (layer)
        layersDict[std::string(layerPath)] = layer;
    else
        GameLog::Error("HomeTerrain load layer failed: {0}", layerPath);
    return layer;
}

void HomeTerrainManager::ClearLayersDict()
{
    // The exchange empties the member first, so entries can be put back while the loop walks the
    // old map.
    for (const auto& [path, layer] : std::exchange(layersDict, {})) {
        if (activeTerrain && std::ranges::count(activeTerrain->layers(), layer))
            layersDict[path] = layer;  // it still shows
        else
            SharedAssets::Unload(layer);
    }
}

std::array<std::string, HomeTerrainConst::MAX_LAYERS> HomeTerrainManager::GetAllLayers() const
{
    std::array<std::string, HomeTerrainConst::MAX_LAYERS> names;
    if (!activeTerrain) return names;
    const auto& layers = activeTerrain->layers();
    for (size_t i = 0; i < std::min(names.size(), layers.size()); ++i) {
        // Names keep the index of their layer, so a layer that doesn't match leaves an empty
        // string in its place.
        if (layers[i] && layers[i]->NameContains(layerNameFormat)) names[i] = layers[i]->name;
    }
    return names;
}

bool HomeTerrainManager::SetAllLayers(std::string_view path1, std::string_view path2, std::string_view path3,
                                      std::string_view path4)
{
    if (!activeTerrain) return false;
    std::vector<Ref<TerrainLayer>> layers;
    for (const std::string_view path : {path1, path2, path3, path4}) {
        // Empty paths and failed loads are skipped and later layers move up: with path2 empty,
        // path3 becomes index 1.
        if (const Ref<TerrainLayer> layer = GetLayer(path)) layers.push_back(layer);
    }
    if (!layers.empty()) activeTerrain->SetLayers(layers);
    return !layers.empty();
}

bool HomeTerrainManager::AddLayer(std::string_view layerPath)
{
    return activeTerrain && TerrainLayerHelper::AddTerrainLayer(activeTerrain.Get(), GetLayer(layerPath).Get());
}

bool HomeTerrainManager::RemoveLayer(std::string_view layerPath)
{
    return activeTerrain && TerrainLayerHelper::RemoveTerrainLayer(activeTerrain.Get(), GetLayer(layerPath).Get());
}

bool HomeTerrainManager::ReplaceLayer(std::string_view oldLayerPath, std::string_view newLayerPath)
{
    if (!activeTerrain) return false;
    const int index = TerrainLayerHelper::FindTerrainLayer(activeTerrain.Get(), GetLayer(oldLayerPath).Get());
    // An empty new path gives a null layer, which ReplaceTerrainLayer treats as a removal.
    return index >= 0 && TerrainLayerHelper::ReplaceTerrainLayer(activeTerrain.Get(), index, GetLayer(newLayerPath).Get());
}

bool HomeTerrainManager::CheckLayerPaintable(const Terrain& terrain, const TerrainLayer* layer)
{
    // Below the limit there is room to add the layer; at the limit it must be on the terrain
    // already.
    return std::ssize(terrain.layers()) < HomeTerrainConst::MAX_LAYERS ||
           TerrainLayerHelper::FindTerrainLayer(&terrain, layer) >= 0;
}

}
