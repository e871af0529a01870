/*
 * Turns the active terrain's heights and layer weights into compressed strings and back. On the
 * way out the raw bytes are exported first and then compressed. On the way in, Unpack inflates the
 * stream and the result goes to the matching raw setter, so a stream that fails to inflate is
 * logged and changes nothing.
 */
#include "activities/home/home_utils.h"
#include "activities/home/terrain/home_terrain_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/codecs/compression.h"

namespace Draxen::Home::TerrainEdit
{

using Utility::PUtil;

static std::optional<std::string> Unpack(std::string_view stream, std::string_view map)
{
    constexpr size_t LargestMap = 32 << 20;  // a stranger's stream may hold far more
    try {
        return Compression::FromZlib(stream, LargestMap);
    } catch (const CompressionError& error) {
        GameLog::Error("Import terrain {0} data: {1}", map, error.what());
        return std::nullopt;
    }
}

HeightmapFormat HomeTerrainManager::heightmapFormat() const
{
    // World height 0 as a fraction of the terrain's height, with heightRange.x as the world height
    // of its bottom: -10 on a terrain 40 high gives 0.25.
    const float groundLevel = activeTerrain ? -heightRange.x / activeTerrain->size().y : 0;
    return {.paintHeightBorder = paintHeightBorder, .defaultHeightValue = groundLevel};
}

std::optional<std::string> HomeTerrainManager::GetHeightmapBytes() const
{
    return HeightmapHelper::ExportBytes(activeTerrain.Get(), heightmapFormat());
}

std::string HomeTerrainManager::GetHeightmapBytesWithCompress() const
{
    // When there is nothing to compress, the caller gets one zero byte rather than an empty
    // string.
    return HomeUtils::GetCompressedTerrainData(GetHeightmapBytes()).value_or(std::string(1, '\0'));
}

void HomeTerrainManager::SetHeightmapBytes(std::string_view bytes)
{
    HeightmapHelper::ImportBytes(activeTerrain.Get(), bytes, heightmapFormat());
}

void HomeTerrainManager::SetHeightmapBytesWithCompress(std::string_view stream)
{
    if (const auto bytes = Unpack(stream, "heightmap")) SetHeightmapBytes(*bytes);
}

std::optional<std::string> HomeTerrainManager::GetAlphamapBytesWithCompress() const
{
    const std::optional<std::string> bytes = GetAlphamapBytes();
    return bytes ? PUtil::BytesCompress(*bytes) : bytes;
}

void HomeTerrainManager::SetAlphamapBytesWithCompress(std::string_view stream)
{
    if (const auto bytes = Unpack(stream, "alphamap")) SetAlphamapBytes(*bytes);
}

}
