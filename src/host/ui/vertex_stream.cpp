/*
 * Collects the vertices and triangle indices of a graphic and hands them to a mesh. Quads and
 * rectangles append four vertices and then the six indices that join them. Mesh effects can
 * instead read the triangles as a flat list of corners, change it and write it back.
 */
#include "host/ui/vertex_stream.h"

#include "host/render/mesh.h"
#include "host/ui/canvas.h"

namespace host
{

void VertexStream::Clear()
{
    vertices.clear();
    triangles.clear();
}

// The indices are not checked here; `ReadTriangles` throws on one without a vertex.
void VertexStream::AddTriangle(int a, int b, int c)
{
    triangles.insert(triangles.end(), {a, b, c});
}

void VertexStream::AddQuadTriangles()
{
    // Needs at least four vertices. With 8 of them `first` is 4, and the triangles are (4,5,6) and
    // (6,7,4).
    const int first = count() - 4;
    triangles.resize(triangles.size() + 6);
    int* const corners = &triangles[triangles.size() - 6];
    corners[0] = first, corners[1] = first + 1, corners[2] = first + 2;
    corners[3] = first + 2, corners[4] = first + 3, corners[5] = first;
}

void VertexStream::AddQuad(std::span<const UiVertex, 4> corners)
{
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    AddQuadTriangles();
}

void VertexStream::AddRect(const Rect& area, const Vector4& uv, Color32 color)
{
    // Clockwise from the lower left, with y pointing up.
    AddVertex({area.x, area.y}, color, {uv.x, uv.y});
    AddVertex({area.x, area.yMax()}, color, {uv.x, uv.w});
    AddVertex({area.xMax(), area.yMax()}, color, {uv.z, uv.w});
    AddVertex({area.xMax(), area.y}, color, {uv.z, uv.y});
    AddQuadTriangles();
}

void VertexStream::ReadTriangles(std::vector<UiVertex>& corners) const
{
    corners.clear();
    corners.reserve(triangles.size());
    for (const int corner : triangles) corners.push_back(At(corner));
}

// Corners are no longer shared: a quad that was read comes back with six vertices instead of four.
// Of 7 corners all become vertices, but only 6 form triangles.
void VertexStream::WriteTriangles(std::span<const UiVertex> corners)
{
    vertices.assign(corners.begin(), corners.end());
    triangles.resize(corners.size() / 3 * 3);
    for (size_t i = 0; i < triangles.size(); ++i) triangles[i] = static_cast<int>(i);
}

// The buffers are shared by all streams, so two calls must not run at the same time.
void VertexStream::FillMesh(Mesh& mesh, uint32_t channels) const
{
    // Collected here: meshes take whole streams, and this storage serves again and again.
    static auto& vectors = *new std::vector<Vector3>;
    static auto& colors = *new std::vector<Color32>;
    static auto& wide = *new std::vector<Vector4>;
    const auto collect = [&](auto& to, auto UiVertex::* part) -> auto& {
        to.clear();
        for (const UiVertex& vertex : vertices) to.push_back(vertex.*part);
        return to;
    };
    mesh.Clear();
    mesh.SetVertices(collect(vectors, &UiVertex::position));
    mesh.SetColors(std::span<const Color32>(collect(colors, &UiVertex::color)));
    mesh.SetUvs(0, std::span<const Vector4>(collect(wide, &UiVertex::uv0)));
    if (channels & TexCoord1) mesh.SetUvs(1, std::span<const Vector4>(collect(wide, &UiVertex::uv1)));
    if (channels & TexCoord2) mesh.SetUvs(2, std::span<const Vector4>(collect(wide, &UiVertex::uv2)));
    if (channels & TexCoord3) mesh.SetUvs(3, std::span<const Vector4>(collect(wide, &UiVertex::uv3)));
    // Goes through the same buffer as the positions, which the mesh has been given by now.
    if (channels & Normal) mesh.SetNormals(collect(vectors, &UiVertex::normal));
    if (channels & Tangent) mesh.SetTangents(collect(wide, &UiVertex::tangent));
    // Last, when the vertices they point to are set.
    mesh.SetTriangles(triangles);
}

}
