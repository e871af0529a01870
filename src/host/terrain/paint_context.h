#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

namespace host
{

class Material;
class RenderTexture;
class Terrain;
class TerrainLayer;

/// A part of a terrain's heights, or of one layer's weights, opened for a stroke: a shader draws from the source into the
/// destination. Heights in them are half of the terrain's own. What lies outside the terrain repeats its edge.
class PaintContext : public Shared
{
public:
    int xMin = 0, yMin = 0, width = 0, height = 0;  // pixels of the terrain's map
    Vector2 pixelSize;                              // in the world
    Ref<RenderTexture> source, destination;
    Ref<Terrain> terrain;

    /// `area` lies in the terrain's space, along x and z. None where it covers nothing of the terrain. A device that draws
    /// would fill the source by the material `copy`.
    static Held<PaintContext> OpenHeights(Terrain& terrain, const Rect& area, int border, const Material* copy = nullptr);
    /// The terrain gets the layer when it doesn't have it yet.
    static Held<PaintContext> OpenLayer(Terrain& terrain, const Rect& area, int border, TerrainLayer& layer,
                                        const Material* copy = nullptr);
    ~PaintContext() override { Release(); }

    void Close(std::string_view label);  // writes the destination back; the label is for a list of strokes to undo
    void Release();                      // drops it

private:
    bool Cover(Terrain& terrain, const Rect& area, int border, int mapWidth, int mapHeight, bool edgesTouch);
    template <class F>
    void Gather(F&& valueAt);
    template <class F>
    void WriteBack(F&& write) const;

    int mapWidth = 0, mapHeight = 0;
    int layer = -1;  // -1: heights
};

}
