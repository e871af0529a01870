/*
 * Turns a terrain's heights and layers into one mesh and one material, and draws them each time
 * Draw is called. Draw compares two version numbers with those stored after the last build, so a
 * new height version renews the mesh and a new layer version the material with its weight maps.
 * Both builders reuse the objects they made earlier, and the destructor destroys these but leaves
 * the layers' own textures alone.
 */
#include "host/terrain/terrain_surface.h"

#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/terrain/terrain.h"

#include <algorithm>

namespace host
{

static constexpr int MostLayers = 8, LayersOfTexture = 4, MostBumps = 4;  // that the shader mixes

/// How steep the ground looks at the middle one of three heights. Where it begins to rise it still looks even, so that a hill's
/// foot blends into the ground around it.
static float Rise(float before, float height, float after)
{
    const float first = height - before, second = after - height;
    if (second < first) return (first + second) / 2;  // a rim or a top
    // The harmonic mean leans to the smaller rise: heights 0, 1, 4 rise by 1 and 3 and give 1.5,
    // not 2. A flat side or a change of direction gives 0, which also keeps the division from
    // meeting a zero sum.
    return first * second > 0 ? 2 * first * second / (first + second) : 0;
}

TerrainSurface::~TerrainSurface()
{
    if (mesh) DestroyNow(mesh.Get(), true);
    if (material) DestroyNow(material.Get(), true);
    for (const Ref<Texture2D>& map : weights) DestroyNow(map.Get(), true);
}

void TerrainSurface::Draw(const Terrain& terrain)
{
    if (!mesh || heightVersion != terrain.heightVersion()) BuildMesh(terrain);
    if (!material || layerVersion != terrain.layerVersion()) BuildMaterial(terrain);
    const Graphics::MeshOptions options{.layer = terrain.gameObject().layer,
                                        .shadows = terrain.castShadows ? ShadowCasting::On : ShadowCasting::Off};
    // Just the position is used, so turning or scaling the object does not change the picture.
    Graphics::DrawMesh(mesh.Get(), Matrix4::Translate(terrain.transform().position()), material.Get(), options);
}

void TerrainSurface::BuildMesh(const Terrain& terrain)
{
    // Finer ones would take longer to draw than anyone sees.
    constexpr int MostSquares = 256;
    // A resolution of 513 has 512 squares and is drawn with 256, each two samples wide; 33 keeps
    // its 32. A side has one more vertex than squares.
    const int squares = std::min(terrain.heightmapResolution() - 1, MostSquares), side = squares + 1;
    const float step = 1 / static_cast<float>(squares);
    const Vector3 size = terrain.size();
    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uvs;
    std::vector<int> corners;
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) {
            const float u = static_cast<float>(column) * step, v = static_cast<float>(row) * step;
            vertices.push_back({u * size.x, terrain.HeightAt(u, v), v * size.z});
            uvs.push_back({u, v});
            const float height = vertices.back().y;
            const Vector3 across{step * size.x, Rise(terrain.HeightAt(u - step, v), height, terrain.HeightAt(u + step, v)), 0};
            const Vector3 along{0, Rise(terrain.HeightAt(u, v - step), height, terrain.HeightAt(u, v + step)), step * size.z};
            // In this order the cross product points up: level ground gives (0, 1, 0), and ground
            // that climbs along x leans the normal towards negative x.
            normals.push_back(Vector3::Cross(along, across).Normalized());
            if (row == squares || column == squares) continue;
            const int at = row * side + column;
            // With 3 vertices on a side, the first square becomes 0, 3, 1 and 1, 3, 4.
            corners.insert(corners.end(), {at, at + side, at + 1, at + 1, at + side, at + side + 1});  // split as `HeightAt` does
        }
    }
    if (!mesh) {
        mesh = New<Mesh>();
        mesh->name = "Terrain";
    }
    mesh->Clear();
    mesh->SetVertices(vertices);
    mesh->SetNormals(normals);
    mesh->SetUvs(0, std::span<const Vector2>(uvs));
    mesh->SetTriangles(corners);
    heightVersion = terrain.heightVersion();
}

void TerrainSurface::BuildMaterial(const Terrain& terrain)
{
    if (!material) {
        material = New<Material>(Shader::Find("Hidden/TerrainEngine/Surface").Get());
        material->name = "Terrain";
    }
    const TerrainWeights& shares = terrain.weights();
    // A layer needs both its entry and its weights: 10 layers with weights for 6 show 6.
    const int count = std::min({static_cast<int>(terrain.layers().size()), shares.layers, MostLayers});
    bool hasBumps = false;
    // Runs past `count` to the last slot, so that layers removed since the last build lose their
    // textures.
    for (int layer = 0; layer < MostLayers; ++layer) {
        const TerrainLayer* const shown = layer < count ? terrain.layers()[static_cast<size_t>(layer)].Get() : nullptr;
        const std::string number = std::to_string(layer);
        material->SetTexture("_Layer" + number, shown ? shown->diffuseTexture.Get() : nullptr);
        if (layer < MostBumps) {
            material->SetTexture("_Bumps" + number, shown ? shown->normalMapTexture.Get() : nullptr);
            hasBumps |= shown && shown->normalMapTexture;
        }
        const Vector2 tile = shown ? shown->tileSize : Vector2::One, offset = shown ? shown->tileOffset : Vector2::Zero;
        // A terrain 1000 wide with tiles of 10 repeats 100 times, and an offset of 5 shifts by
        // half a tile. A tile size of zero or less gives 1 instead of a division by zero.
        const auto repeats = [](float size, float tile) { return tile > 0 ? size / tile : 1; };
        material->SetVector("_LayerTiling" + number, {repeats(terrain.size().x, tile.x), repeats(terrain.size().z, tile.y),
                                                      repeats(offset.x, tile.x), repeats(offset.y, tile.y)});
    }
    // Six layers fill two maps: 0 to 3, then 4 and 5 with zeros in blue and alpha. Maps left over
    // when the count falls stay in the list until the destructor.
    for (int first = 0; first < count; first += LayersOfTexture) {
        const size_t index = static_cast<size_t>(first / LayersOfTexture);
        if (index == weights.size()) weights.push_back(New<Texture2D>());
        Texture2D& map = *weights[index];
        map.name = "Terrain weights";
        map.wrapMode = TextureWrap::Clamp;
        std::vector<Color> pixels;
        for (int row = 0; row < shares.height; ++row) {
            for (int column = 0; column < shares.width; ++column) {
                const auto share = [&](int layer) { return first + layer < count ? shares.At(row, column, first + layer) : 0; };
                pixels.push_back({share(0), share(1), share(2), share(3)});
            }
        }
        if (map.width() != shares.width || map.height() != shares.height)
            map.Resize(shares.width, shares.height, TextureFormat::RGBA32, false);
        map.SetPixels(pixels);
        material->SetTexture("_Weights" + std::to_string(index), &map);
    }
    material->SetInt("_LayerCount", count);
    material->SetInt("_HasBumps", hasBumps);
    layerVersion = terrain.layerVersion();
}

}
