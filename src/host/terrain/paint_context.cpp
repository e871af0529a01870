/*
 * Copies a rectangle of a terrain's map into a temporary float texture and, after a stroke has
 * been drawn into a second one, writes that back. Both ways of opening go through Cover and then
 * Gather; Close chooses between heights and weights by `layer` and ends with Release, while
 * Release alone drops the stroke. After a stroke on heights the collider keeps the earlier ones
 * until Terrain::FlushPainting.
 */
#include "host/terrain/paint_context.h"

#include "host/render/textures/render_texture.h"
#include "host/terrain/terrain.h"

#include <algorithm>

namespace host
{

/// The pixels of heights lie on the terrain's edges, those of weights within them.
bool PaintContext::Cover(Terrain& onto, const Rect& area, int border, int mapWidth, int mapHeight, bool edgesTouch)
{
    terrain = &onto;
    this->mapWidth = mapWidth;
    this->mapHeight = mapHeight;
    const float less = edgesTouch ? 1 : 0;
    // 33 heights over 1000 units span 32 squares, so a pixel is 31.25 wide; 16 weights over the
    // same length are 62.5 wide each.
    pixelSize = {onto.size().x / (static_cast<float>(mapWidth) - less), onto.size().z / (static_cast<float>(mapHeight) - less)};
    constexpr float Farthest = 1 << 20;  // beyond it no texture is large enough
    const auto pixelAt = [](float place, float size) { return Mathx::Clamp(place / size, -Farthest, Farthest); };
    xMin = Mathx::FloorToInt(pixelAt(area.x, pixelSize.x)) - border;
    yMin = Mathx::FloorToInt(pixelAt(area.y, pixelSize.y)) - border;
    // Both ends count. With pixels of 31.25 and a border of 1, an area from 100 to 200 starts at 3
    // - 1 = 2 and ends at 7 + 1 = 8, which makes 7 pixels.
    width = Mathx::CeilToInt(pixelAt(area.xMax(), pixelSize.x)) + border - xMin + 1;
    height = Mathx::CeilToInt(pixelAt(area.yMax(), pixelSize.y)) + border - yMin + 1;
    return xMin < mapWidth && yMin < mapHeight && xMin + width > 0 && yMin + height > 0;
}

template <class F>
void PaintContext::Gather(F&& valueAt)
{
    source = RenderTexture::GetTemporary(width, height, 0, RenderTextureFormat::RFloat, true);
    destination = RenderTexture::GetTemporary(width, height, 0, RenderTextureFormat::RFloat, true);
    PixelImage& pixels = source->pixels();
    pixels.Open();
    for (int y = 0; y < height; ++y) {
        const int row = std::clamp(yMin + y, 0, mapHeight - 1);
        for (int x = 0; x < width; ++x) pixels.Set(x, y, {valueAt(row, std::clamp(xMin + x, 0, mapWidth - 1)), 0, 0});
    }
}

template <class F>
void PaintContext::WriteBack(F&& write) const
{
    const PixelImage& pixels = *destination->Pixels();
    // Pixels beyond the map hold a repeated edge and have no place to go back to.
    for (int row = std::max(yMin, 0); row < std::min(yMin + height, mapHeight); ++row) {
        for (int column = std::max(xMin, 0); column < std::min(xMin + width, mapWidth); ++column)
            write(row, column, pixels.Get(column - xMin, row - yMin).r);
    }
}

Held<PaintContext> PaintContext::OpenHeights(Terrain& terrain, const Rect& area, int border, const Material*)
{
    const Held<PaintContext> context = Make<PaintContext>();
    const int samples = terrain.heightmapResolution();
    if (!context->Cover(terrain, area, border, samples, samples, true)) return nullptr;
    context->Gather([&](int row, int column) { return terrain.Sample(terrain.heights, row, column) * 0.5f; });
    return context;
}

Held<PaintContext> PaintContext::OpenLayer(Terrain& terrain, const Rect& area, int border, TerrainLayer& layer, const Material*)
{
    const Held<PaintContext> context = Make<PaintContext>();
    // Refers to the terrain's own map, so Gather below sees the layer that SetLayers may add.
    const TerrainWeights& weights = terrain.weights();
    if (!context->Cover(terrain, area, border, weights.width, weights.height, false)) return nullptr;

    std::vector<Ref<TerrainLayer>> layers = terrain.layers();
    const auto found = std::find(layers.begin(), layers.end(), &layer);
    // Taken before push_back, which makes `found` invalid. For a missing layer it is the old
    // count, which is just the index that the new one gets.
    context->layer = static_cast<int>(found - layers.begin());
    if (found == layers.end()) {
        layers.push_back(&layer);
        terrain.SetLayers(layers);
    }
    context->Gather([&](int row, int column) { return weights.At(row, column, context->layer); });
    return context;
}

void PaintContext::Close(std::string_view)
{
    // After Release there is no destination, so closing twice writes nothing more.
    if (!destination || !terrain) return Release();
    Terrain& onto = *terrain;
    if (layer < 0) {
        // Must come before the first write, since it copies the heights that the collider goes on
        // using.
        onto.BeginPainting();
        ++onto.heightChanges;
        // Doubling undoes the half that OpenHeights stored.
        WriteBack(
            [&](int row, int column, float value) { onto.heights.at(onto.PlaceOf(row, column)) = Mathx::Clamp01(value * 2); });
    } else {
        // the other layers share what is left
        ++onto.layerChanges;
        TerrainWeights& weights = onto.weights_;
        WriteBack([&](int row, int column, float value) {
            const float now = Mathx::Clamp01(value);
            float others = 0;
            for (int i = 0; i < weights.layers; ++i) others += i == layer ? 0 : weights.At(row, column, i);
            for (int i = 0; i < weights.layers; ++i) {
                // Keeps the sum at 1: with 0.5 painted and others of 0.6 and 0.2, the factor is
                // 0.5 / 0.8 = 0.625 and they become 0.375 and 0.125. Where the others have nothing
                // to take the rest, the painted layer stays at 1 whatever was drawn.
                if (i != layer && others > 0) weights.At(row, column, i) *= (1 - now) / others;
            }
            weights.At(row, column, layer) = others > 0 ? now : 1;
        });
    }
    Release();
}

// Clears both references, so the destructor can call it again after Close.
void PaintContext::Release()
{
    if (source) RenderTexture::ReleaseTemporary(source.Get());
    if (destination) RenderTexture::ReleaseTemporary(destination.Get());
    source = destination = nullptr;
}

}
