#pragma once

#include "core/names.h"

#include <optional>
#include <string>

// Operations on the maps and the layer list of a terrain. Without a terrain they do nothing and return none, 0 or false.
// The byte formats are those of saved homes.
namespace Draxen::Home::TerrainEdit
{

/// How heights lie in a buffer. It has two bytes for each sample at either depth.
struct HeightmapFormat {
    int paintHeightBorder = 0;     // this many samples and one more along each edge are the rim
    float defaultHeightValue = 0;  // of the rim, whatever the terrain or the buffer say
    int bit = 16;                  // anything else means 8
    bool flipVertically = true;
    bool macByteOrder = false;  // the high byte first
};

class HeightmapHelper
{
public:
    static std::optional<std::string> ExportBytes(const Terrain* terrain, const HeightmapFormat& format);
    static void ImportBytes(Terrain* terrain, std::string_view data, const HeightmapFormat& format);  // logs a wrong length
    static float GetWorldHeight(const Terrain* terrain, float worldX, float worldZ);                  // 0 outside
    static void Flatten(Terrain* terrain, float terrainSpaceHeight);
};

/// Weights lie layer after layer, a byte each.
class AlphamapHelper
{
public:
    static std::optional<std::string> ExportBytes(const Terrain* terrain);
    static void ImportBytes(Terrain* terrain, std::string_view data);  // logs a wrong length
    static void ResetAlphamap(Terrain* terrain);                       // the first layer covers everything
};

class TerrainLayerHelper
{
public:
    static int FindTerrainLayer(const Terrain* terrain, const TerrainLayer* layer);  // -1 when it is absent
    static bool AddTerrainLayer(Terrain* terrain, TerrainLayer* layer);
    // The remaining layers share its weight.
    static bool RemoveTerrainLayer(Terrain* terrain, const TerrainLayer* layer);
    static bool RemoveTerrainLayer(Terrain* terrain, int index);
    // The new one inherits the weights; null removes the old one.
    static bool ReplaceTerrainLayer(Terrain* terrain, const TerrainLayer* oldLayer, TerrainLayer* newLayer);
    static bool ReplaceTerrainLayer(Terrain* terrain, int index, TerrainLayer* newLayer);
};

}
