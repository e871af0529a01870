#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <memory>
#include <span>
#include <vector>

namespace host
{

class Shader;
class TerrainSurface;
class Texture2D;

/// One kind of ground: its pictures, repeated over the terrain.
class TerrainLayer : public Named
{
public:
    Ref<Texture2D> diffuseTexture, normalMapTexture, maskMapTexture;
    Vector2 tileSize{15, 15}, tileOffset;

    static void Describe(TypeBuilder<TerrainLayer>& t);
};

/// How much of each layer shows, by row (along z), column and layer.
struct TerrainWeights {
    int width = 0, height = 0, layers = 0;
    std::vector<float> values;

    TerrainWeights() = default;
    TerrainWeights(int width, int height, int layers) : width(width), height(height), layers(layers), values(Place(height, 0, 0))
    {}
    float& At(int row, int column, int layer) { return values.at(Place(row, column, layer)); }
    float At(int row, int column, int layer) const { return values.at(Place(row, column, layer)); }

    static void Describe(TypeBuilder<TerrainWeights>& t);

private:
    size_t Place(int row, int column, int layer) const
    {
        return (static_cast<size_t>(row) * static_cast<size_t>(width) + static_cast<size_t>(column)) *
                   static_cast<size_t>(layers) +
               static_cast<size_t>(layer);
    }
};

/// Ground made of a square of heights, from its object's place towards x and z. It is neither turned nor scaled.
class Terrain : public Component
{
public:
    float heightmapPixelError = 5;
    bool drawInstanced = false, drawHeightmapOnly = false, castShadows = true;
    Ref<Shader> normalMapShader;

    Vector3 size() const { return size_; }
    void SetSize(Vector3 size);

    int heightmapResolution() const { return resolution; }  // samples a side
    void SetHeightmapResolution(int samples);               // flattens it
    /// Rows along z first, from 0 to 1 of the height.
    std::vector<float> GetHeights(int x, int y, int width, int height) const;
    void SetHeights(int x, int y, int width, int height, std::span<const float> heights);
    float HeightAt(float u, float v) const;  // in the world's units, above the object; u and v from 0 to 1

    const TerrainWeights& weights() const { return weights_; }
    void SetAlphamapResolution(int width, int height);  // all of it shows the first layer
    /// Writes a part of the map. Layers that the given one doesn't have get nothing.
    void SetWeights(int x, int y, const TerrainWeights& weights);

    const std::vector<Ref<TerrainLayer>>& layers() const { return layers_; }
    uint32_t heightVersion() const { return heightChanges; }    // of the heights and the size
    uint32_t layerVersion() const { return layerChanges; }      // of the layers and their weights
    void SetLayers(std::span<const Ref<TerrainLayer>> layers);  // weights stay by place; those of lost layers are shared out

    /// The collider has followed the strokes of `PaintContext` from now on.
    static void FlushPainting();
    static const std::vector<Ref<Terrain>>& All();  // the enabled ones

    static void Describe(TypeBuilder<Terrain>& t);

    Terrain();
    ~Terrain() override;

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PaintContext;
    friend class TerrainCollider;

    static void DrawAll();
    static const int drawing;                  // its place in the frame
    size_t PlaceOf(int row, int column) const  // among the heights
    {
        return static_cast<size_t>(row) * static_cast<size_t>(resolution) + static_cast<size_t>(column);
    }
    /// Throws `std::out_of_range` for a template's ground, whose maps get their size only in a copy.
    float Sample(const std::vector<float>& from, int row, int column) const { return from.at(PlaceOf(row, column)); }
    const std::vector<float>& solid() const { return solidHeights.empty() ? heights : solidHeights; }
    void BeginPainting();
    void HeightsChanged();
    void ColliderChanged();

    Vector3 size_{1000, 600, 1000};
    int resolution = 33;
    std::vector<float> heights = std::vector<float>(33 * 33);
    std::vector<float> solidHeights;  // what the collider still has, while strokes wait to be flushed
    TerrainWeights weights_{16, 16, 0};
    std::vector<Ref<TerrainLayer>> layers_;
    uint32_t heightChanges = 0, layerChanges = 0;
    std::unique_ptr<TerrainSurface> surface;
};

}
