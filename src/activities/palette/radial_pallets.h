#pragma once

#include "core/names.h"
#include "host/ui/graphic.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

/// The mesh of the colour wheel: inner rings of segments, and outside them sectors, each a column of cells. A layer is one
/// distance from the centre: first the inner rings, then the cells of a sector. The vertices carry no colours; the material
/// takes them from the palette, and turns and folds the cells by what the vertices tell it.
class RadialPallets : public Graphic
{
public:
    static constexpr int INNER_LAYERS = 2;  // the inner rings that have colours

    /// Only its even columns count. Row 0 has the colours of the inner rings, with a transparent gap between them and the
    /// second from right to left; the odd rows have the cells of each sector, from the inside.
    Ref<Texture2D> tex;
    float radius = 0;           // where the first ring begins
    Vector2 size;               // width and height of a sector's first cell; the width is fitted to a full turn
    Vector2 space;              // between neighbouring segments, and between the cells of a sector
    float round = 0;            // radius of the corners
    std::vector<Vector2> ring;  // width and height of the segments of each inner ring; the last width is fitted too
    Vector2 gap;                // y: after each inner ring
    Vector4 tile;               // of the custom square: the side of a cell, the inset of its corners, spacing, column offset
    Vector2 trim;               // the first and the last sector that fold into the square

    /// An inner ring, or all sectors. Angles are in radians.
    struct Ring {
        float upper = 0;  // where the screen's edge cut it when it was fitted: the sectors are counted from there
        float arc = 0;    // of one segment
        int segments = 0;
    };

    void Init();
    void InitMesh();  // none, with an error, when the settings give no wheel
    void BuildMesh(VertexStream& mesh) override;

    static Vector2 Rotate(Vector2 v, Vector2 direction);  // which is (cos, sin)
    int columns() const { return static_cast<int>(colorGroupList.size()) - INNER_LAYERS; }
    int layerCount() const { return static_cast<int>(layers.size()); }

    Vector2 resref;                                  // the reference resolution of the canvas
    std::vector<Ring> rings;                         // the sectors last; empty without a mesh
    std::vector<std::vector<Color>> colorGroupList;  // of the two inner rings, then of each column

    static void Describe(TypeBuilder<RadialPallets>& t);

private:
    /// The cells of a layer, as the one that hangs straight below the centre.
    struct Layer {
        // By corner: inner left, inner right, outer left, outer right. Then by point: the corner itself, the centre of its
        // rounding, where that meets the side, and where it meets the inner or outer edge.
        Vector2 points[4][4], uvs[4][4];
        float inner = 0, outer = 0;  // distances of those centres
        float tailY = 0, tailV = 0;  // the middle of the outer edge
        float boundary = 0;          // the length that a whole unit of `uvs` stands for

        Vector2 pivot() const { return {0, -(inner + outer) / 2}; }
    };

    void ReadPallet();
    float UpperEnd(float ringRadius) const;
    bool FitRings();
    void ShapeLayers();
    Layer Skeleton(float halfWidth, float innerRadius, float height, Vector2 slope) const;

    float FirstAngle(const Ring& of) const;
    void AddSectors(VertexStream& mesh, UiVertex& cell) const;
    void AddInnerRings(VertexStream& mesh, UiVertex& cell) const;
    void AddCell(VertexStream& mesh, UiVertex cell, int segment, int layer) const;
    void SetStreamProperties();

    std::vector<Layer> layers;
};

}
