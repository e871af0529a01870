/*
 * Converts terrain heights and layer weights to and from byte strings, and edits the list of
 * layers. Export and import walk the same order through ForEachSample or ForEachWeight, which is
 * what makes the bytes fit when they return. Imports compare the length with the terrain's own
 * size before they write, so a mismatch is logged and changes nothing. The layer functions work on
 * a copy of the list and hand it back whole through SetLayers.
 */
#include "activities/home/terrain/terrain_helpers.h"

#include "core/game_log.h"
#include "host/scene/transform.h"
#include "host/terrain/terrain.h"

namespace Draxen::Home::TerrainEdit
{

namespace
{

/// A fraction of 1 in so many steps, halves to even. What no integer can hold becomes 0.
int Quantize(float value, int steps)
{
    const double rounded = std::nearbyint(static_cast<double>(value * static_cast<float>(steps)));
    // A full 1 would need one step too many, so it is capped: with 256 steps, 1 gives 255 and 0.5
    // gives 128. Negative values and NaN fail the comparison and become 0.
    return rounded >= 0 && rounded <= std::numeric_limits<int>::max() ? std::min(static_cast<int>(rounded), steps - 1) : 0;
}

size_t SampleCount(const Terrain& terrain)
{
    const auto side = static_cast<size_t>(terrain.heightmapResolution());
    return side * side;
}

/// Calls `see(place in the buffer, place among the terrain's heights, isRim)`, counted in samples.
template <class F>
void ForEachSample(int side, const HeightmapFormat& format, F&& see)
{
    // Counts from the nearer edge and includes the border: with 5 samples a side, a border of 0
    // marks 0 and 4, and a border of 1 leaves only 2 free. It is symmetric, so a vertical flip
    // doesn't affect it.
    const auto isRim = [&](int i) { return std::min(i, side - 1 - i) <= format.paintHeightBorder; };
    for (int row = 0; row < side; ++row) {
        const int terrainRow = format.flipVertically ? side - 1 - row : row;
        for (int column = 0; column < side; ++column)
            see(static_cast<size_t>(row * side + column), static_cast<size_t>(terrainRow * side + column),
                isRim(row) || isRim(column));
    }
}

/// Calls `see(weight)` in the order of the buffer.
template <class Weights, class F>
void ForEachWeight(Weights& weights, F&& see)
{
    for (int layer = 0; layer < weights.layers; ++layer) {
        for (int row = 0; row < weights.height; ++row) {
            for (int column = 0; column < weights.width; ++column) see(weights.At(row, column, layer));
        }
    }
}

}

// ---- Heights

std::optional<std::string> HeightmapHelper::ExportBytes(const Terrain* terrain, const HeightmapFormat& format)
{
    if (!terrain) return std::nullopt;
    const int side = terrain->heightmapResolution();
    const std::vector<float> heights = terrain->GetHeights(0, 0, side, side);
    const size_t low = format.macByteOrder ? 1 : 0, high = 1 - low;
    // Two bytes a sample at either depth, the size ImportBytes asks for. Data of 8 bits fills the
    // first half and the rest stays zero.
    std::string bytes(2 * heights.size(), '\0');
    ForEachSample(side, format, [&](size_t inBuffer, size_t onTerrain, bool isRim) {
        const float height = isRim ? format.defaultHeightValue : heights[onTerrain];
        if (format.bit == 16) {
            const int value = Quantize(height, 65536);
            // A height of 0.25 becomes 16384, or 0x4000: the bytes are 00 40, or 40 00 with
            // macByteOrder.
            bytes[2 * inBuffer + low] = static_cast<char>(value & 0xFF);
            bytes[2 * inBuffer + high] = static_cast<char>(value >> 8);
        } else {
            bytes[inBuffer] = static_cast<char>(Quantize(height, 256));
        }
    });
    return bytes;
}

void HeightmapHelper::ImportBytes(Terrain* terrain, std::string_view data, const HeightmapFormat& format)
{
    if (!terrain) return;
    if (data.size() != 2 * SampleCount(*terrain))
        return GameLog::Error("Import terrain heightmap data: data size mismatch with terrain heightmap size");
    const int side = terrain->heightmapResolution();
    const size_t low = format.macByteOrder ? 1 : 0, high = 1 - low;
    // A char may be signed, so without the unsigned step a byte of 0x80 could count as -128.
    const auto byteAt = [&](size_t i) { return static_cast<float>(static_cast<uint8_t>(data[i])); };
    std::vector<float> heights(SampleCount(*terrain));
    ForEachSample(side, format, [&](size_t inBuffer, size_t onTerrain, bool isRim) {
        // The rim takes the default whatever the data says, as it does on export.
        if (isRim)
            heights[onTerrain] = format.defaultHeightValue;
        else if (format.bit == 16)
            heights[onTerrain] = (byteAt(2 * inBuffer + high) * 256 + byteAt(2 * inBuffer + low)) / 65536;
        else
            heights[onTerrain] = byteAt(inBuffer) / 256;
    });
    terrain->SetHeights(0, 0, side, side, heights);
}

float HeightmapHelper::GetWorldHeight(const Terrain* terrain, float worldX, float worldZ)
{
    if (!terrain) return 0;
    const Vector3 corner = terrain->transform().position();
    const float u = (worldX - corner.x) / terrain->size().x, v = (worldZ - corner.z) / terrain->size().z;
    // Places on the edge still count. Outside, the result is 0, which a caller can't tell from
    // ground at world height 0.
    return u >= 0 && u <= 1 && v >= 0 && v <= 1 ? corner.y + terrain->HeightAt(u, v) : 0;
}

void HeightmapHelper::Flatten(Terrain* terrain, float terrainSpaceHeight)
{
    if (!terrain) return;
    const int side = terrain->heightmapResolution();
    // Heights are stored as fractions: 10 on a terrain 40 high is 0.25, and anything beyond the
    // terrain's range is clamped.
    const std::vector<float> heights(SampleCount(*terrain), Mathx::Clamp01(terrainSpaceHeight / terrain->size().y));
    terrain->SetHeights(0, 0, side, side, heights);
}

// ---- Weights. They are written in 256ths and read in 255ths: saved homes rely on it.

std::optional<std::string> AlphamapHelper::ExportBytes(const Terrain* terrain)
{
    if (!terrain) return std::nullopt;
    std::string bytes;
    bytes.reserve(terrain->weights().values.size());
    ForEachWeight(terrain->weights(), [&](float weight) {
        const int byte = Quantize(weight, 256);
        // A byte of 200 is read as 200 / 255, which times 256 rounds to 201. Comparing with 200 /
        // 255 spots this and writes 200 again; otherwise weights would creep up with each load and
        // save.
        const bool isUnchanged = weight == static_cast<float>(byte - 1) / 255;  // since it was read from the byte below
        bytes += static_cast<char>(isUnchanged ? byte - 1 : byte);
    });
    return bytes;
}

void AlphamapHelper::ImportBytes(Terrain* terrain, std::string_view data)
{
    if (!terrain) return;
    // The copy brings the right dimensions, and each of its values is then overwritten.
    TerrainWeights weights = terrain->weights();
    if (data.size() != weights.values.size())
        return GameLog::Error("Import terrain alphamap data: data size mismatch with terrain alphamap size");
    // The iterator lives in the lambda and moves on by one byte a call. The size check above keeps
    // it from running past the end.
    ForEachWeight(weights, [next = data.begin()](float& weight) mutable { weight = static_cast<uint8_t>(*next++) / 255.0f; });
    terrain->SetWeights(0, 0, weights);
}

void AlphamapHelper::ResetAlphamap(Terrain* terrain)
{
    if (!terrain) return;
    TerrainWeights first(terrain->weights().width, terrain->weights().height, 1);
    std::ranges::fill(first.values, 1.0f);
    terrain->SetWeights(0, 0, first);
}

// ---- Layers

int TerrainLayerHelper::FindTerrainLayer(const Terrain* terrain, const TerrainLayer* layer)
{
    if (!terrain || !layer) return -1;
    const auto& layers = terrain->layers();
    // Compares pointers, so an equal layer loaded as another object isn't found.
    const auto found = std::ranges::find(layers, layer, &Ref<TerrainLayer>::Get);
    return found == layers.end() ? -1 : static_cast<int>(found - layers.begin());
}

bool TerrainLayerHelper::AddTerrainLayer(Terrain* terrain, TerrainLayer* layer)
{
    // A layer can be on the terrain once; adding it again returns false.
    if (!terrain || !layer || FindTerrainLayer(terrain, layer) >= 0) return false;
    std::vector<Ref<TerrainLayer>> layers = terrain->layers();
    layers.push_back(layer);
    terrain->SetLayers(layers);
    return true;
}

bool TerrainLayerHelper::RemoveTerrainLayer(Terrain* terrain, const TerrainLayer* layer)
{
    // A layer that isn't found gives -1, which the overload refuses.
    return RemoveTerrainLayer(terrain, FindTerrainLayer(terrain, layer));
}

bool TerrainLayerHelper::RemoveTerrainLayer(Terrain* terrain, int index)
{
    // The index must exist in the weights as well as in the list, since both are edited below.
    if (!terrain || index < 0 || index >= std::min<int64_t>(terrain->weights().layers, std::ssize(terrain->layers())))
        return false;
    TerrainWeights weights = terrain->weights();
    // Weights belong to layers by index, so those behind the removed one move down with their
    // layers. At each place, removing index 1 turns 0.1, 0.2, 0.3, 0.4 into 0.1, 0.3, 0.4, 0.2.
    for (auto first = weights.values.begin(); first != weights.values.end(); first += weights.layers)
        std::rotate(first + index, first + index + 1, first + weights.layers);
    terrain->SetWeights(0, 0, weights);  // the one that goes is the last
    std::vector<Ref<TerrainLayer>> layers = terrain->layers();
    layers.erase(layers.begin() + index);
    terrain->SetLayers(layers);
    return true;
}

bool TerrainLayerHelper::ReplaceTerrainLayer(Terrain* terrain, const TerrainLayer* oldLayer, TerrainLayer* newLayer)
{
    return ReplaceTerrainLayer(terrain, FindTerrainLayer(terrain, oldLayer), newLayer);
}

bool TerrainLayerHelper::ReplaceTerrainLayer(Terrain* terrain, int index, TerrainLayer* newLayer)
{
    // No new layer means that the old one is removed, together with its weights.
    if (!newLayer) return RemoveTerrainLayer(terrain, index);
    // A layer already on the terrain is refused, even at the same index, as it would otherwise be
    // listed twice.
    if (!terrain || index < 0 || index >= std::ssize(terrain->layers()) || FindTerrainLayer(terrain, newLayer) >= 0) return false;
    std::vector<Ref<TerrainLayer>> layers = terrain->layers();
    // The weights aren't touched, so the new layer shows wherever the old one was painted.
    layers[static_cast<size_t>(index)] = newLayer;
    terrain->SetLayers(layers);
    return true;
}

}
