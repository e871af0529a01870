#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace Draxen::GraphicUtility::TankTerrainTools
{

/// Digs the water grids of a playground into a flat terrain, as a raw 16-bit heightmap.
class HeightDataGenerater
{
public:
    static constexpr int heightmapResolution = 257;
    static constexpr float TERRAIN_LENGTH = 75, MIN_HEIGHT = -5, MAX_HEIGHT = 10, TARGET_HEIGHT = -1;
    static constexpr std::string_view BLUR_SHADER_NAME = "Hidden/Tank Terrain Tools/Blur Shader";
    static constexpr std::string_view HEIGHTMAP_LERP_SHADER_NAME = "Hidden/Tank Terrain Tools/HeightmapLerp";
    static constexpr Vector2Int PLAYGROUND_GRIDS{30, 30};
    static constexpr Vector2 GRID_SIZE{2, 2};
    static constexpr Vector3 TERRAIN_POSITION{-384, 4.6552f, -241.5f}, PLAYGROUND_CENTER{-346.5f, 4.6552f, -204};

    /// The top row comes first. `path` is not used.
    static std::vector<uint8_t> GenerateHeightmapData(std::string_view path, std::span<const Vector2Int> grids,
                                                      Vector3 terrainPositionWS = TERRAIN_POSITION,
                                                      Vector3 playgroundCenterWS = PLAYGROUND_CENTER,
                                                      Vector2 sizeOfGrid = GRID_SIZE,
                                                      Vector2Int gridsNumOfPlayground = PLAYGROUND_GRIDS,
                                                      float lengthWholeTerrain = TERRAIN_LENGTH);

    /// `heights` are rows of equal length, from 0 to 1. Unless `bit` is 16, the second half of the result stays zero.
    static std::vector<uint8_t> HeightsToBytes(const std::vector<std::vector<float>>& heights, int bit, bool flipVertically,
                                               bool macByteOrder);
};

}
