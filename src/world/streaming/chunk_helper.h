#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "world/streaming/stream_const.h"

#include <array>
#include <cstdlib>

namespace Draxen::Stream
{

/// How one layer of the world is cut into chunks. An asset's layer is also called its chunk type.
struct ChunkConfig {
    static constexpr int CHUNK_TYPE_BASE = 0, CHUNK_TYPE_LAYER0 = 1, CHUNK_TYPE_LAYER1 = 2, CHUNK_TYPE_LAYER2 = 3,
                         CHUNK_TYPE_LAYER3 = 4, CHUNK_TYPE_LAYER4 = 5, CHUNK_TYPE_LAYER5 = 6;
    static constexpr int CHUNK_TYPE_NUM = 7, CHUNK_LAYER_COUNT = 7;

    float size;  // metres
    int count;   // 1: the whole layer is a single chunk
};

/// Turns places into chunks. The scene build uses the same rules, so they must not change by a single rounding.
///
/// A chunk id holds the layer in bits 28 to 31, the x index in bits 14 to 27 and the z index in bits 0 to 13.
class ChunkHelper
{
public:
    using Configs = std::array<ChunkConfig, ChunkConfig::CHUNK_LAYER_COUNT>;
    using Cells = std::array<Vector2Int, ChunkConfig::CHUNK_LAYER_COUNT>;  // x and z index by layer

    static constexpr int COOR_OFFSET = 100000;
    static constexpr float SQRT_3 = 1.7320508f, TRI_HEIGHT = 0.8660254f;
    static constexpr float LEFT_K = -SQRT_3, RIGHT_K = -SQRT_3;  // equal slopes make the cells rectangles

    static constexpr Configs configs{{{2147483648.0f, 1}, {2000, 1}, {600, 13}, {300, 13}, {150, 13}, {75, 13}, {40, 13}}};
    static constexpr Configs configsWinAlone = [] {
        Configs scaled = configs;
        for (size_t layer = 1; layer < scaled.size(); ++layer) scaled[layer].size *= StreamConst::WIN_CHUNK_SCALE;
        return scaled;
    }();

    static Vector3 NormalizePosition(Vector3 pos);
    static Vector2Int GetTriChunkIndex(const ChunkConfig& config, Vector3 pos);
    static int GetTriChunkId(int layer, Vector3 pos);
    static int GetWinAloneTriChunkId(int layer, Vector3 pos);
    static int GetChunkType(int chunkId) { return chunkId >> 28; }
    static Cells GetPlayerCells(Vector3 pos);

    /// Whether a chunk lies around the player's cell of its layer.
    static bool ChunkNearby(Vector2Int playerCell, int chunkId)
    {
        const int64_t across = std::abs(int64_t{chunkId >> 14 & 0x3fff} - playerCell.x);
        const int64_t ahead = int64_t{chunkId & 0x3fff} - playerCell.y;
        if (std::abs(ahead) > 1) return false;
        return across < 2 || (across == 2 && ahead != (playerCell.x & 1 ? 1 : -1));
    }
};

}
