#include "activities/home/home_utils.h"
#include "activities/home/terrain/home_terrain_manager.h"
#include "core/guarded.h"
#include "core/putil.h"

namespace Draxen::Home::TerrainEdit
{

using Utility::PUtil;

HeightmapFormat HomeTerrainManager::heightmapFormat() const
{
    const float groundLevel = activeTerrain ? -heightRange.x / activeTerrain->size().y : 0;
    return {.paintHeightBorder = paintHeightBorder, .defaultHeightValue = groundLevel};
}

std::optional<std::string> HomeTerrainManager::GetHeightmapBytes() const
{
    return HeightmapHelper::ExportBytes(activeTerrain.Get(), heightmapFormat());
}

std::string HomeTerrainManager::GetHeightmapBytesWithCompress() const
{
    return HomeUtils::GetCompressedTerrainData(GetHeightmapBytes()).value_or(std::string(1, '\0'));
}

void HomeTerrainManager::SetHeightmapBytes(std::string_view bytes)
{
    HeightmapHelper::ImportBytes(activeTerrain.Get(), bytes, heightmapFormat());
}

void HomeTerrainManager::SetHeightmapBytesWithCompress(std::string_view stream)
{
    Guarded("Import terrain heightmap data: ", [&] { SetHeightmapBytes(PUtil::UnCompressBytes(stream)); });
}

std::optional<std::string> HomeTerrainManager::GetAlphamapBytesWithCompress() const
{
    const std::optional<std::string> bytes = GetAlphamapBytes();
    return bytes ? PUtil::BytesCompress(*bytes) : bytes;
}

void HomeTerrainManager::SetAlphamapBytesWithCompress(std::string_view stream)
{
    Guarded("Import terrain alphamap data: ", [&] { SetAlphamapBytes(PUtil::UnCompressBytes(stream)); });
}

}
