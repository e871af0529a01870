/*
 * Declares the saved fields of four record types and does no work on their values. Each Describe
 * pairs a quoted name with a member, and one registration at the end covers all four types. The
 * quoted names stand apart from the members, so renaming a member doesn't rename its saved field.
 */
#include "effects/components/scene/lighting_records.h"

#include "host/object/describe.h"

namespace Draxen
{

void PortableLightmapFormatItem::Describe(TypeBuilder<PortableLightmapFormatItem>& t)
{
    t.Name("PortableLightmapFormatItem");
    // Colour and direction have separate sets of the same three settings. By default they differ
    // in resolution and block size but share the quality of 75.
    t.Saved("color_ImportResolution", &PortableLightmapFormatItem::color_ImportResolution);
    t.Saved("color_CompressBlockSize", &PortableLightmapFormatItem::color_CompressBlockSize);
    t.Saved("color_CompressQuality", &PortableLightmapFormatItem::color_CompressQuality);
    t.Saved("dir_ImportResolution", &PortableLightmapFormatItem::dir_ImportResolution);
    t.Saved("dir_CompressBlockSize", &PortableLightmapFormatItem::dir_CompressBlockSize);
    t.Saved("dir_CompressQuality", &PortableLightmapFormatItem::dir_CompressQuality);
}

void PortableLightingDataItem::Describe(TypeBuilder<PortableLightingDataItem>& t)
{
    t.Name("PortableLightingDataItem");
    t.Saved("gameObjectName", &PortableLightingDataItem::gameObjectName);
    t.Saved("gameObjectIdentifier", &PortableLightingDataItem::gameObjectIdentifier);
    // The position and the mesh remain saved fields like the others, although they are obsolete.
    t.Saved("gameObjectPosition", &PortableLightingDataItem::gameObjectPosition);
    t.Saved("gameObjectMesh", &PortableLightingDataItem::gameObjectMesh);
    // Each lightmap is recorded twice, as a texture reference and as a name, and nothing here
    // keeps the two in step.
    t.Saved("lightmapColor", &PortableLightingDataItem::lightmapColor);
    t.Saved("lightmapDir", &PortableLightingDataItem::lightmapDir);
    t.Saved("lightmapColorName", &PortableLightingDataItem::lightmapColorName);
    t.Saved("lightmapDirName", &PortableLightingDataItem::lightmapDirName);
    t.Saved("lightmapScaleOffset", &PortableLightingDataItem::lightmapScaleOffset);
    t.Saved("lightmapColorDirScaleOffset", &PortableLightingDataItem::lightmapColorDirScaleOffset);
}

void PortableLightingData::Describe(TypeBuilder<PortableLightingData>& t)
{
    t.Name("PortableLightingData").Base<DataAsset>();
    // The format is a list of items, each with its own colour and direction settings.
    t.Saved("lightmapFormat", &PortableLightingData::lightmapFormat);
    t.Saved("data", &PortableLightingData::data);
    t.Saved("incTexList", &PortableLightingData::incTexList);
}

void SeaHeight::Describe(TypeBuilder<SeaHeight>& t)
{
    t.Name("SeaHeight").Base<Component>();
    t.Saved("maxHeight", &SeaHeight::maxHeight);
    t.Saved("texName", &SeaHeight::texName);
    t.Saved("theSeaColorTex", &SeaHeight::theSeaColorTex);
    t.Saved("isCompress", &SeaHeight::isCompress);
}

static const Registered<PortableLightmapFormatItem, PortableLightingDataItem, PortableLightingData, SeaHeight> registered;

}
