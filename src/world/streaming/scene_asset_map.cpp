/*
 * Checks an asset's record against the tables that its ids point into, and describes the scene
 * files' types to the object system. FindFault is meant to run before a record is used, as its ids
 * and parallel lists are later taken as indices. The Describe functions pair each stored name with
 * a member, and the static object at the end registers all six types during static initialisation.
 */
#include "world/streaming/scene_asset_map.h"

#include "host/object/describe.h"
#include "world/lightmaps/lightmap_utils.h"

#include <algorithm>

namespace Draxen::Stream
{

template <class T>
static bool IsIndexOf(const std::vector<T>& list, int index)
{
    // `std::ssize` is signed, so the comparison stays signed and a negative index isn't turned
    // into a huge one.
    return index >= 0 && index < std::ssize(list);
}

// Returns the first fault found, as a view of a string literal that stays valid after the call.
// The length checks come first because the id check takes the first `levels` entries of
// `lodAssets`, which is undefined on a shorter list.
std::string_view SceneAssetMap::FindFault(const AssetInfo& asset) const
{
    const size_t levels = asset.lodRanges.size();
    if (asset.lodAssets.size() < levels) return "lodAssets is too short";
    // There are at most two shader levels: one range needs one entry, four ranges still need only
    // two.
    if (asset.shaderLods.size() < std::min<size_t>(levels, 2)) return "shaderLods is too short";
    // Surplus values without an id are accepted.
    if (asset.propVals.size() < asset.propIds.size()) return "propVals is too short";

    const auto isKnown = [&](int assetId) { return IsIndexOf(pathMap, assetId); };
    // Entries of `lodAssets` past the number of ranges are not checked, as no level refers to
    // them.
    if (!isKnown(asset.assetId) || !std::ranges::all_of(std::span(asset.lodAssets).first(levels), isKnown))
        return "unknown asset id";
    if (!IsIndexOf(treeMap, asset.parentId)) return "unknown parent id";

    // A renderer uses the same slot in every configuration, so each slot is tested against each of
    // them. Slot 3 is skipped where `lightmapIds` has three entries; where it has four, the
    // offsets and colour directions need at least four as well.
    for (const LightmapConfig& config : lightmapConfigs) {
        for (const int slot : asset.lightmapConfigIndices) {
            if (!IsIndexOf(config.lightmapIds, slot)) continue;  // the renderer has no lightmap
            if (config.lightmapIds[static_cast<size_t>(slot)] >= LightmapUtils::LIGHTMAP_NO_STREAM_BASE)
                return "lightmap id out of range";
            if (!IsIndexOf(config.lightmapOffsets, slot) || !IsIndexOf(config.lightmapColorDirs, slot))
                return "a lightmap configuration is too short";
        }
    }
    // The empty view means that the record fits.
    return {};
}

// The quoted names are independent of the C++ members: a member can be renamed freely, but a
// changed string no longer matches files written with the old one.
void AssetInfo::Describe(TypeBuilder<AssetInfo>& t)
{
    t.Name("Draxen.Stream.AssetInfo");
    t.Saved("assetId", &AssetInfo::assetId);
    t.Saved("parentId", &AssetInfo::parentId);
    t.Saved("lightmapConfigIndices", &AssetInfo::lightmapConfigIndices);
    t.Saved("position", &AssetInfo::position);
    t.Saved("scale", &AssetInfo::scale);
    t.Saved("rotation", &AssetInfo::rotation);
    t.Saved("propIds", &AssetInfo::propIds);
    t.Saved("propVals", &AssetInfo::propVals);
    t.Saved("loadRange", &AssetInfo::loadRange);
    t.Saved("bounding", &AssetInfo::bounding);
    t.Saved("center", &AssetInfo::center);
    t.Saved("lodRanges", &AssetInfo::lodRanges);
    t.Saved("lodAssets", &AssetInfo::lodAssets);
    t.Saved("shaderLods", &AssetInfo::shaderLods);
    t.Saved("plant", &AssetInfo::plant);
    t.Saved("terrain", &AssetInfo::terrain);
    t.Saved("terrainShader", &AssetInfo::terrainShader);
    t.Saved("important", &AssetInfo::important);
    t.Saved("animInsName", &AssetInfo::animInsName);
    t.Saved("hide", &AssetInfo::hide);
    t.Saved("noGo", &AssetInfo::noGo);
    t.Saved("ocObjId", &AssetInfo::ocObjId);
}

void ChunkInfo::Describe(TypeBuilder<ChunkInfo>& t)
{
    t.Name("Draxen.Stream.ChunkInfo");
    t.Saved("chunkId", &ChunkInfo::chunkId);
    t.Saved("assetNum", &ChunkInfo::assetNum);
    t.Saved("assets", &ChunkInfo::assets);
}

// The chunks are held by value, and their assets within them, so only this outer type is a
// DataAsset; the two nested ones have no base.
void SceneChunks::Describe(TypeBuilder<SceneChunks>& t)
{
    t.Name("Draxen.Stream.SceneChunks").Base<DataAsset>();
    t.Saved("chunkType", &SceneChunks::chunkType);
    t.Saved("chunkNum", &SceneChunks::chunkNum);
    t.Saved("assetTotal", &SceneChunks::assetTotal);
    t.Saved("chunks", &SceneChunks::chunks);
}

void SceneAssetMap::Describe(TypeBuilder<SceneAssetMap>& t)
{
    t.Name("Draxen.Stream.SceneAssetMap").Base<DataAsset>();
    t.Saved("pathNum", &SceneAssetMap::pathNum);
    t.Saved("treeNum", &SceneAssetMap::treeNum);
    t.Saved("lights", &SceneAssetMap::lights);
    t.Saved("sceneName", &SceneAssetMap::sceneName);
    t.Saved("ocPath", &SceneAssetMap::ocPath);
    t.Saved("vsmOn", &SceneAssetMap::vsmOn);
    t.Saved("vlmDaytimeOn", &SceneAssetMap::vlmDaytimeOn);
    t.Saved("vlmNighttimeOn", &SceneAssetMap::vlmNighttimeOn);
    t.Saved("vLightmapOn", &SceneAssetMap::vLightmapOn);
    t.Saved("vShadowMaskOn", &SceneAssetMap::vShadowMaskOn);
    t.Saved("cameraAreasOn", &SceneAssetMap::cameraAreasOn);
    t.Saved("grabOn", &SceneAssetMap::grabOn);
    t.Saved("pathMap", &SceneAssetMap::pathMap);
    t.Saved("fileMap", &SceneAssetMap::fileMap);
    t.Saved("treeMap", &SceneAssetMap::treeMap);
    t.Saved("lightmapConfigs", &SceneAssetMap::lightmapConfigs);
}

// There are no fields to save: the component's presence on an object is all that it tells.
void StreamLod::Describe(TypeBuilder<StreamLod>& t)
{
    t.Name("Draxen.Stream.StreamLod").Base<Component>();
}

void JobStreamLod::Describe(TypeBuilder<JobStreamLod>& t)
{
    t.Name("Draxen.Stream.JobStreamLod").Base<Component>();
}

static const Registered<AssetInfo, ChunkInfo, SceneChunks, SceneAssetMap, StreamLod, JobStreamLod> registered;

}
