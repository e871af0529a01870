/*
 * Turns a list of water cells into the bytes of a square heightmap. The cells become a black and
 * white mask, two blur passes soften its edges, and a last pass draws heights from it into a
 * colour target. Those pixels are read back, unpacked to heights from 0 to 1 and written as 16-bit
 * numbers. Each GPU step destroys the texture it was given, so a texture must not be used after it
 * has been handed on.
 */
#include "render/utility/textures/height_data_generater.h"

#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "render/utility/texture_baking.h"

#include <algorithm>
#include <unordered_set>

namespace Draxen::GraphicUtility::TankTerrainTools
{

namespace
{

constexpr int Side = HeightDataGenerater::heightmapResolution;

// Gives each cell its own key as long as z stays within 0 to 255. Cell (2, 3) becomes 3 + 256 * 2
// = 515.
int64_t HashIndex(int64_t x, int64_t z)
{
    return z + 256 * x;
}

// Maps the range of -5 to 10 onto 0 to 1: ground at 0 becomes 5 / 15, about 0.333, and the target
// of -1 becomes 4 / 15, about 0.267.
float Normalised(float height)
{
    return (height - HeightDataGenerater::MIN_HEIGHT) / (HeightDataGenerater::MAX_HEIGHT - HeightDataGenerater::MIN_HEIGHT);
}

// Red holds the low byte and green the high byte, each read as 0 to 1. Dividing by 257 makes two
// full channels give exactly 1.
float UnpackHeight(const Color& pixel)
{
    return (pixel.r + 256 * pixel.g) / 257;
}

/// 0 on water, 1 on land. `margin` leads from the terrain's corner to the playground's.
Ref<Texture2D> MakeMask(std::span<const Vector2Int> grids, Vector2 margin, Vector2 gridSize, float terrainLength)
{
    std::unordered_set<int64_t> water;
    for (const Vector2Int grid : grids) water.insert(HashIndex(grid.x, grid.y));
    const auto distance = [&](int sample) { return static_cast<float>(sample) / Side * terrainLength; };

    const Ref<Texture2D> mask = New<Texture2D>(Side, Side, TextureFormat::R8, false, true);
    for (int row = 0; row < Side; ++row) {
        const int z = Mathx::FloorToInt((distance(row) - margin.y) / gridSize.y);
        for (int column = 0; column < Side; ++column) {
            // Samples outside the playground get cell numbers that are negative or too large. With
            // the default sizes the margin is 7.5, so column 128 lies at about 37.35 and falls
            // into cell floor(29.85 / 2) = 14.
            const int x = Mathx::FloorToInt((distance(column) - margin.x) / gridSize.x);
            mask->SetPixel(column, row, water.contains(HashIndex(x, z)) ? Color::Clear : Color::White);
        }
    }
    mask->Apply();
    return mask;
}

/// Takes over `source`, and returns what one pass of the blur makes of it.
Ref<Texture> Blur(Ref<Texture> source, int pass)
{
    static Ref<Material> material;
    const Ref<RenderTexture> blurred = New<RenderTexture>(Side, Side, 0, RenderTextureFormat::R8, true);
    Graphics::Blit(source.Get(), blurred.Get(), MakeOnce(material, HeightDataGenerater::BLUR_SHADER_NAME).Get(), pass);
    // The source may go only now, since the blit above reads it.
    DestroyNow(source.Get());
    return blurred;
}

/// Takes over `mask`.
Ref<RenderTexture> DrawHeightmap(Ref<Texture> mask)
{
    static Ref<Material> material;
    // Without the shader an empty material takes its place, so that the calls below still have an
    // object to work on.
    if (!MakeOnce(material, HeightDataGenerater::HEIGHTMAP_LERP_SHADER_NAME)) material = New<Material>();
    material->SetTexture("_HeightMask", mask.Get());
    material->SetFloat("_DefaultHeight", Normalised(0));
    material->SetFloat("_TargetHeight", Normalised(HeightDataGenerater::TARGET_HEIGHT));
    const Ref<RenderTexture> heightmap = New<RenderTexture>(Side, Side, 0, RenderTextureFormat::ARGB32, true);
    heightmap->Create();
    Graphics::Blit(nullptr, heightmap.Get(), material.Get());
    DestroyNow(mask.Get());
    return heightmap;
}

}

std::vector<uint8_t> HeightDataGenerater::GenerateHeightmapData(std::string_view, std::span<const Vector2Int> grids,
                                                                Vector3 terrainPositionWS, Vector3 playgroundCenterWS,
                                                                Vector2 sizeOfGrid, Vector2Int gridsNumOfPlayground,
                                                                float lengthWholeTerrain)
{
    // The defaults give a centre of 37.5 on both axes, and a margin of 37.5 - 2 * 30 / 2 = 7.5.
    const Vector3 center = playgroundCenterWS - terrainPositionWS;
    const Vector2 margin{center.x - sizeOfGrid.x * static_cast<float>(gridsNumOfPlayground.x) / 2,
                         center.z - sizeOfGrid.y * static_cast<float>(gridsNumOfPlayground.y) / 2};
    // Opened before the first blit, because blitting changes the active render target.
    const ActiveTargetScope scope;
    const Ref<Texture2D> mask = MakeMask(grids, margin, sizeOfGrid, lengthWholeTerrain);
    const Ref<RenderTexture> heightmap = DrawHeightmap(Blur(Blur(mask, 0), 1));
    const Ref<Texture2D> pixels = ReadBack(*heightmap);

    std::vector<std::vector<float>> heights;
    for (int row = 0; row < Side; ++row) {
        std::vector<float>& samples = heights.emplace_back();
        for (int column = 0; column < Side; ++column) samples.push_back(UnpackHeight(pixels->GetPixel(column, row)));
    }
    DestroyNow(pixels.Get());
    DestroyNow(heightmap.Get());
    // Flipping puts the row that was read last at the front. The result has 257 * 257 * 2 = 132098
    // bytes.
    return HeightsToBytes(heights, 16, true, false);
}

std::vector<uint8_t> HeightDataGenerater::HeightsToBytes(const std::vector<std::vector<float>>& heights, int bit,
                                                         bool flipVertically, bool macByteOrder)
{
    // The first row sets the width, and a shorter row makes at() throw below. No rows give an
    // empty result.
    const size_t rows = heights.size(), columns = rows ? heights.front().size() : 0;
    const float steps = bit == 16 ? 65536 : 256;
    std::vector<uint8_t> bytes(2 * rows * columns);
    for (size_t y = 0; y < rows; ++y) {
        for (size_t x = 0; x < columns; ++x) {
            const float height = heights[flipVertically ? rows - 1 - y : y].at(x);
            // A height of 1 would become 65536, which needs a 17th bit, so the top is held at
            // 65535.
            const int value = Mathx::RoundToInt(std::clamp(height * steps, 0.0f, steps - 1));
            const size_t index = y * columns + x;
            if (bit == 16) {
                // The flag serves as an offset of 0 or 1. Height 0.7 becomes 45875, or 0xB333,
                // stored as 33 B3, and as B3 33 in the Mac order.
                bytes[2 * index + macByteOrder] = static_cast<uint8_t>(value);
                bytes[2 * index + !macByteOrder] = static_cast<uint8_t>(value >> 8);
            } else {
                bytes[index] = static_cast<uint8_t>(value);
            }
        }
    }
    return bytes;
}

}
