#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

#include <vector>

// Records of the authoring tools: the settings for baking light, and its results. The game only loads them.

namespace Draxen
{

/// How the colour and the direction lightmap are imported.
struct PortableLightmapFormatItem {
    int color_ImportResolution = 2048, color_CompressBlockSize = 6, color_CompressQuality = 75;
    int dir_ImportResolution = 1024, dir_CompressBlockSize = 8, dir_CompressQuality = 75;

    static void Describe(TypeBuilder<PortableLightmapFormatItem>& t);
};

/// The baked light of one object.
struct PortableLightingDataItem {
    std::string gameObjectName, gameObjectIdentifier;
    Vector3 gameObjectPosition;  // obsolete, as is the mesh
    Ref<Mesh> gameObjectMesh;
    Ref<Texture> lightmapColor, lightmapDir;
    std::string lightmapColorName, lightmapDirName;
    Vector4 lightmapScaleOffset, lightmapColorDirScaleOffset;

    static void Describe(TypeBuilder<PortableLightingDataItem>& t);
};

/// Baked light that travels with a template.
class PortableLightingData : public DataAsset
{
public:
    std::vector<PortableLightmapFormatItem> lightmapFormat;
    std::vector<PortableLightingDataItem> data;
    std::vector<Ref<Texture>> incTexList;

    static void Describe(TypeBuilder<PortableLightingData>& t);
};

/// How the height texture of a sea is baked.
class SeaHeight : public Component
{
public:
    int maxHeight = 10;
    std::string texName = "height";
    Ref<Texture> theSeaColorTex;
    bool isCompress = true;

    static void Describe(TypeBuilder<SeaHeight>& t);
};

}
