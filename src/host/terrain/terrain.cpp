/*
 * Holds a square grid of heights and a map of layer weights, keeps their sizes in step with the
 * settings, and draws the enabled terrains from a hook in the frame loop. Changes raise one of two
 * counters, by which others can tell that their copy is old. The setters for heights and size also
 * notify the collider at once, whereas strokes call BeginPainting first and leave that to
 * FlushPainting, so many strokes cost the collider one update.
 */
#include "host/terrain/terrain.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/terrain/terrain_collider.h"
#include "host/terrain/terrain_surface.h"

#include <algorithm>
#include <numeric>

namespace host
{

static constexpr int MostSamples = 4097;  // a side, of heights and weights

static std::vector<Ref<Terrain>>& Enabled()
{
    // Never deleted, so it can still be used while other statics are being destroyed at exit.
    static auto& terrains = *new std::vector<Ref<Terrain>>;
    return terrains;
}

const std::vector<Ref<Terrain>>& Terrain::All()
{
    return Enabled();
}

Terrain::Terrain() = default;
Terrain::~Terrain() = default;

void Terrain::DrawAll()
{
    for (const Ref<Terrain>& terrain : Enabled()) {
        // The place of the row after the last one equals the number of heights: 33 * 33 = 1089.
        if (terrain->heights.size() != terrain->PlaceOf(terrain->resolution, 0)) continue;  // written from outside
        if (!terrain->surface) terrain->surface = std::make_unique<TerrainSurface>();
        terrain->surface->Draw(*terrain);
    }
}

/// Content may leave out what the sizes say: the ground is flat then and shows its first layer.
void Terrain::Awake()
{
    // Checked before anything is resized, so an absurd size in the content allocates no memory.
    if (std::max({resolution, weights_.width, weights_.height}) > MostSamples) {
        Log::Write(LogType::Error, "The terrain '" + name() + "' has a map of more than " + std::to_string(MostSamples) +
                                       " samples a side. It becomes flat.");
        resolution = 33;
        heights.clear();
        weights_ = {};
    }
    // HeightAt needs at least one square, thus two samples a side.
    resolution = std::max(resolution, 2);
    // Keeps the heights that are there and adds zeros for those left out.
    heights.resize(PlaceOf(resolution, 0));
    // Built for its sizes alone. If the layers or the number of values differ, the whole map is
    // replaced rather than mended.
    const TerrainWeights whole(std::max(weights_.width, 1), std::max(weights_.height, 1), static_cast<int>(layers_.size()));
    if (weights_.layers != whole.layers || weights_.values.size() != whole.values.size())
        SetAlphamapResolution(whole.width, whole.height);
}

void Terrain::OnEnable()
{
    Enabled().push_back(this);
}

void Terrain::OnDisable()
{
    std::erase(Enabled(), Ref<Terrain>(this));
    // The surface is dropped here and made anew by DrawAll once the terrain is enabled again.
    surface = nullptr;
}

// ---- heights

void Terrain::SetSize(Vector3 size)
{
    size_ = size;
    HeightsChanged();
}

void Terrain::SetHeightmapResolution(int samples)
{
    resolution = std::max(samples, 2);
    heights.assign(PlaceOf(resolution, 0), 0);
    // Must go before the collider is told: `solid` would still return the copy, whose rows have
    // the old length.
    solidHeights.clear();
    HeightsChanged();
}

static void CheckPart(int x, int y, int width, int height, int wholeWidth, int wholeHeight)
{
    // Subtracting from the whole can't overflow as x + width could, because x is known not to be
    // negative by then. An empty part passes, even at the very end.
    if (x < 0 || y < 0 || width < 0 || height < 0 || width > wholeWidth - x || height > wholeHeight - y)
        throw std::out_of_range("the part lies beyond the terrain's map");
}

std::vector<float> Terrain::GetHeights(int x, int y, int width, int height) const
{
    CheckPart(x, y, width, height, resolution, resolution);
    std::vector<float> part;
    part.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
    for (int row = y; row < y + height; ++row) {
        for (int column = x; column < x + width; ++column) part.push_back(Sample(heights, row, column));
    }
    return part;
}

void Terrain::SetHeights(int x, int y, int width, int height, std::span<const float> from)
{
    CheckPart(x, y, width, height, resolution, resolution);
    // Tested before the first write, so a refused call changes nothing. Surplus heights are
    // ignored.
    if (from.size() < static_cast<size_t>(width) * static_cast<size_t>(height))
        throw std::invalid_argument("fewer heights than the part has");
    auto next = from.begin();
    for (int row = y; row < y + height; ++row) {
        for (int column = x; column < x + width; ++column) heights.at(PlaceOf(row, column)) = Mathx::Clamp01(*next++);
    }
    solidHeights.clear();
    HeightsChanged();
}

float Terrain::HeightAt(float u, float v) const
{
    const float last = static_cast<float>(resolution - 1);
    const float x = Mathx::Clamp01(u) * last, y = Mathx::Clamp01(v) * last;
    // The far edge belongs to the last square: with 33 samples, u = 1 gives x = 32, which becomes
    // column 31 with right = 1, and column + 1 stays on the grid.
    const int column = std::min(Mathx::ToInt(x), resolution - 2), row = std::min(Mathx::ToInt(y), resolution - 2);
    const float right = x - static_cast<float>(column), up = y - static_cast<float>(row);
    const float across = Sample(heights, row, column + 1), along = Sample(heights, row + 1, column);
    // The diagonal runs between `across` and `along`, as in the triangles of
    // TerrainCollider::Visit; split the other way, this height would differ from the solid ground.
    const bool isNear = right + up < 1;  // each square is two triangles
    const float corner = Sample(heights, isNear ? row : row + 1, isNear ? column : column + 1);
    // Starts from the corner off the diagonal and adds the slope along both sides. With a near
    // corner of 0, across 0.2, along 0.4, right 0.25 and up 0.5 it gives 0.05 + 0.2 = 0.25.
    const float height = corner + (across - corner) * (isNear ? right : 1 - up) + (along - corner) * (isNear ? up : 1 - right);
    return height * size_.y;
}

void Terrain::BeginPainting()
{
    // Later strokes keep the first copy, as the collider hasn't seen any of them yet.
    if (solidHeights.empty()) solidHeights = heights;
}

void Terrain::FlushPainting()
{
    for (const Ref<Terrain>& terrain : Enabled()) {
        if (terrain->solidHeights.empty()) continue;
        // Emptied first, so that `solid` already gives the painted heights when the collider is
        // told.
        terrain->solidHeights.clear();
        terrain->ColliderChanged();
    }
}

void Terrain::HeightsChanged()
{
    ++heightChanges;
    ColliderChanged();
}

void Terrain::ColliderChanged()
{
    if (const Ref<TerrainCollider> collider = gameObject().GetComponent<TerrainCollider>()) collider->Changed();
}

// ---- layers

void Terrain::SetAlphamapResolution(int width, int height)
{
    ++layerChanges;
    weights_ = TerrainWeights(width, height, static_cast<int>(layers_.size()));
    // The values of one pixel lie side by side, so this step hits the first layer of each. Without
    // layers there are no values and the loop ends at once.
    for (size_t i = 0; i < weights_.values.size(); i += layers_.size()) weights_.values[i] = 1;
}

void Terrain::SetWeights(int x, int y, const TerrainWeights& from)
{
    // The part must fit into the present map; layers that this terrain lacks are dropped from it.
    CheckPart(x, y, from.width, from.height, weights_.width, weights_.height);
    ++layerChanges;
    for (int row = 0; row < from.height; ++row) {
        for (int column = 0; column < from.width; ++column) {
            for (int layer = 0; layer < weights_.layers; ++layer)
                weights_.At(y + row, x + column, layer) = layer < from.layers ? from.At(row, column, layer) : 0;
        }
    }
}

void Terrain::SetLayers(std::span<const Ref<TerrainLayer>> layers)
{
    // A copy, because SetWeights reads it after the map has been replaced.
    const TerrainWeights before = weights_;
    weights_ = TerrainWeights(before.width, before.height, static_cast<int>(layers.size()));
    layers_.assign(layers.begin(), layers.end());
    SetWeights(0, 0, before);
    // With as many layers as before, or more, each pixel keeps its sum. A map that had no layers
    // goes on, to give everything to the first one.
    if (before.layers > 0 && before.layers <= weights_.layers) return;  // none has gone

    constexpr float leastSum = 0.01f;  // below it the first layer takes all
    for (auto first = weights_.values.begin(); first != weights_.values.end(); first += weights_.layers) {
        const std::span<float> shares(first, layers.size());
        const float sum = std::reduce(shares.begin(), shares.end());
        // Scales what remains back to a sum of 1: shares of 0.5, 0.3 and 0.2 that lose the last
        // become 0.625 and 0.375.
        for (float& share : shares) share = sum >= leastSum ? share * (1 / sum) : 0;
        if (sum < leastSum) shares[0] = 1;
    }
}

void TerrainLayer::Describe(TypeBuilder<TerrainLayer>& t)
{
    t.Name("Host.TerrainLayer").Base<Named>();
    t.Saved("diffuseTexture", &TerrainLayer::diffuseTexture);
    t.Saved("normalMapTexture", &TerrainLayer::normalMapTexture);
    t.Saved("maskMapTexture", &TerrainLayer::maskMapTexture);
    t.Saved("tileSize", &TerrainLayer::tileSize);
    t.Saved("tileOffset", &TerrainLayer::tileOffset);
}

void TerrainWeights::Describe(TypeBuilder<TerrainWeights>& t)
{
    t.Name("Host.TerrainWeights");
    t.Saved("width", &TerrainWeights::width);
    t.Saved("height", &TerrainWeights::height);
    t.Saved("layers", &TerrainWeights::layers);
    t.Saved("values", &TerrainWeights::values);
}

void Terrain::Describe(TypeBuilder<Terrain>& t)
{
    t.Name("Host.Terrain").Base<Component>().RunsWhileEditing();
    t.Saved("size", &Terrain::size_);
    t.Saved("heightmapPixelError", &Terrain::heightmapPixelError);
    t.Saved("drawInstanced", &Terrain::drawInstanced);
    t.Saved("castShadows", &Terrain::castShadows);
    t.Saved("normalMapShader", &Terrain::normalMapShader);
    t.Saved<Access::None>("resolution", &Terrain::resolution);
    t.Saved<Access::None>("heights", &Terrain::heights);
    t.Saved<Access::None>("weights", &Terrain::weights_);
    t.Saved<Access::None>("layers", &Terrain::layers_);
}

static const Registered<TerrainLayer, TerrainWeights, Terrain> registered;

// Runs as a static initialiser, which puts DrawAll into the frame loop without a call from
// elsewhere.
const int Terrain::drawing = FrameLoop::AddHook(FramePoint::BeforeRender, 0, &Terrain::DrawAll);

}
