/*
 * Maps a position to a grid cell per layer and packs layer and cell into one id. Positions are
 * shifted first so that the indices of valid places come out non-negative.
 */
#include "world/streaming/chunk_helper.h"

#include "core/game_log.h"

#include <algorithm>

namespace Draxen::Stream
{

/// Places far outside the world get an index that can still be doubled.
static int IndexOf(float cells)
{
    return std::clamp(Mathx::ToInt(cells), -(1 << 29), 1 << 29);
}

static int ChunkIdIn(const ChunkHelper::Configs& configs, int layer, Vector3 pos)
{
    const Vector2Int cell = ChunkHelper::GetTriChunkIndex(configs.at(static_cast<size_t>(layer)), pos);
    // Layer 2 at the world origin gives cell (333, 192) and so 536870912 + 5455872 + 192 =
    // 542326976. Indices must lie within 0 to 16383, or they spill into the neighbouring fields.
    return cell.x << 14 | layer << 28 | cell.y;
}

Vector3 ChunkHelper::NormalizePosition(Vector3 pos)
{
    if (pos.x >= -COOR_OFFSET && pos.z >= -COOR_OFFSET) return {pos.x + COOR_OFFSET, pos.y, pos.z + COOR_OFFSET};
    GameLog::Error("invalid pos {0}", pos);
    return pos;
}

Vector2Int ChunkHelper::GetTriChunkIndex(const ChunkConfig& config, Vector3 pos)
{
    // A single chunk is cell (0, 0) wherever the position is, even outside the valid range.
    if (config.count == 1) return {};
    const Vector3 p = NormalizePosition(pos);
    const float rowHeight = TRI_HEIGHT * config.size;
    const int z = IndexOf(p.z / rowHeight), column = IndexOf(p.x / config.size);
    // The index counts half columns: with size 600, p.x = 100000 lies in column 166 at fraction
    // 0.67, so the second half's index 333 is kept.
    const int x = 2 * column + 1;
    const float refX = config.size * (static_cast<float>(x) + 0.5f);
    // The slope below would divide by zero.
    if (p.x == refX) return {x, z};

    const float slope = (p.z - rowHeight * static_cast<float>(z)) / (p.x - refX);
    if (p.x / config.size - static_cast<float>(column) < 0.5f) return {slope < LEFT_K ? x : x - 1, z};
    return {slope > RIGHT_K ? x : x + 1, z};
}

int ChunkHelper::GetTriChunkId(int layer, Vector3 pos)
{
    return ChunkIdIn(configs, layer, pos);
}

int ChunkHelper::GetWinAloneTriChunkId(int layer, Vector3 pos)
{
    return ChunkIdIn(configsWinAlone, layer, pos);
}

ChunkHelper::Cells ChunkHelper::GetPlayerCells(Vector3 pos)
{
    Cells cells;
    for (size_t layer = 0; layer < cells.size(); ++layer) cells[layer] = GetTriChunkIndex(configs[layer], pos);
    return cells;
}

}
