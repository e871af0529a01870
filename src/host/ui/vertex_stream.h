#pragma once

#include "host/maths/values.h"

#include <span>
#include <vector>

namespace host
{

class Mesh;

struct UiVertex {
    Vector3 position;
    Color32 color{255, 255, 255, 255};
    Vector4 uv0, uv1, uv2, uv3;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
};

/// The picture of a graphic while it is built: vertices and the triangles between them.
class VertexStream
{
public:
    void Clear();
    void AddVertex(const UiVertex& vertex) { vertices.push_back(vertex); }
    void AddVertex(Vector2 position, Color32 color, Vector2 uv)
    {
        UiVertex& vertex = vertices.emplace_back();
        vertex.position.x = position.x, vertex.position.y = position.y;
        vertex.color = color;
        vertex.uv0.x = uv.x, vertex.uv0.y = uv.y;
    }
    void AddTriangle(int a, int b, int c);
    void AddQuad(std::span<const UiVertex, 4> corners);                // triangles (0,1,2) and (2,3,0)
    void AddRect(const Rect& area, const Vector4& uv, Color32 color);  // uv: left, bottom, right, top
    void AddQuadTriangles();                                           // of the last four vertices

    int count() const { return static_cast<int>(vertices.size()); }
    UiVertex& At(int index) { return vertices.at(static_cast<size_t>(index)); }
    const UiVertex& At(int index) const { return vertices.at(static_cast<size_t>(index)); }

    void ReadTriangles(std::vector<UiVertex>& corners) const;  // flat, three for each triangle
    void WriteTriangles(std::span<const UiVertex> corners);
    void FillMesh(Mesh& mesh, uint32_t channels = ~0u) const;  // `CanvasChannels`: the others are left out

private:
    std::vector<UiVertex> vertices;
    std::vector<int> triangles;
};

}
