#pragma once

#include "host/object/data_asset.h"
#include "host/scene/component.h"
#include "world/lightmaps/lightmap_config.h"

namespace Draxen::Stream
{

/// One placed asset, as the scene build wrote it.
struct AssetInfo {
    int assetId = 0;                         // of level 0, in the map's `pathMap`
    int parentId = 0;                        // in the map's `treeMap`
    std::vector<int> lightmapConfigIndices;  // by renderer: its slot in every lightmap configuration
    Vector3 position, scale = Vector3::One;
    Quaternion rotation;
    std::vector<int> propIds;  // `StreamConst::PKID_...`
    std::vector<std::string> propVals;
    int loadRange = 0;              // metres, before the view scale
    float bounding = 0;             // taken off the distance before levels are chosen
    Vector3 center;                 // distances are measured to here
    std::vector<int> lodRanges;     // where levels 1, 2, ... begin
    std::vector<int> lodAssets;     // their asset ids
    std::vector<float> shaderLods;  // where shader levels 1 and 2 begin
    std::vector<bool> plant;        // by renderer: it never receives shadows
    bool terrain = false, terrainShader = false;
    bool important = false;   // never hidden for being small
    std::string animInsName;  // of a crowd; empty for ordinary assets
    bool hide = false;        // the instance is inactive
    bool noGo = false;
    int ocObjId = -1;  // visibility id

    static void Describe(TypeBuilder<AssetInfo>& t);
};

struct ChunkInfo {
    int chunkId = 0;
    int assetNum = 0;
    std::vector<AssetInfo> assets;

    static void Describe(TypeBuilder<ChunkInfo>& t);
};

/// The file of one layer.
class SceneChunks : public DataAsset
{
public:
    int chunkType = 0, chunkNum = 0, assetTotal = 0;
    std::vector<ChunkInfo> chunks;

    static void Describe(TypeBuilder<SceneChunks>& t);
};

/// What the ids in a scene's layer files stand for, and which side files the scene has.
class SceneAssetMap : public DataAsset
{
public:
    int pathNum = 0, treeNum = 0;
    std::vector<int> lights;  // ids of the assets whose lights are baked as mixed ones
    std::string sceneName;
    std::string ocPath;  // of the visibility data
    bool vsmOn = false, vlmDaytimeOn = false, vlmNighttimeOn = false, vLightmapOn = false, vShadowMaskOn = false;
    bool cameraAreasOn = false, grabOn = false;
    std::vector<std::string> pathMap;  // bundles by asset id
    std::vector<std::string> fileMap;  // names inside those bundles; may be shorter
    std::vector<std::string> treeMap;  // paths below the scene's root by parent id
    std::vector<LightmapConfig> lightmapConfigs;

    /// What of the asset's record doesn't fit this map or itself; empty when it can be streamed.
    std::string_view FindFault(const AssetInfo& asset) const;

    static void Describe(TypeBuilder<SceneAssetMap>& t);
};

// Marks for the scene build.
struct NoStream {};

class StreamLod : public Component
{
public:
    static void Describe(TypeBuilder<StreamLod>& t);
};

class JobStreamLod : public Component
{
public:
    static void Describe(TypeBuilder<JobStreamLod>& t);
};

}
