/*
 * Builds the mesh of a light beam from its settings: a cone without caps that starts at the height
 * of the origin and reaches down the negative y axis. Cones gathers one or both sides in plain
 * arrays, and WriteTo sends them to a mesh and has the tangents derived from it. GenerateBeam
 * writes both sides into the mesh filter, while GenerateMesh returns a new mesh with one side.
 */
#include "effects/components/scene/fx_lightbeam.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace VELMARA
{

namespace
{

struct Cones {
    void Add(const FXLightbeamSettings& shape, bool isInner);
    void WriteTo(Mesh& mesh) const;

    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
};

void Cones::Add(const FXLightbeamSettings& shape, bool isInner)
{
    // `first` moves the indices of this side past the vertices already there. The default 25 by 6
    // subdivisions make 26 * 7 = 182 vertices a side, so the second side starts at 182.
    const int columns = shape.Subdivisions, rows = shape.SubdivisionsHeight, first = static_cast<int>(vertices.size());
    if (columns < 1 || rows < 1 || columns > 1000 || rows > 1000)
        throw std::out_of_range(Draxen::Format("a light beam can't have {0} by {1} subdivisions", columns, rows));

    // The last column repeats the positions of the first with u at 1 instead of 0, or the texture
    // would run backwards across the seam.
    for (int column = 0; column <= columns; ++column) {
        const float u = static_cast<float>(column) / static_cast<float>(columns);
        const float cosine = std::cos(u * 2 * Mathx::Pi), sine = std::sin(u * 2 * Mathx::Pi);
        const float widening = shape.RadiusBottom - shape.RadiusTop;
        // The direction from the top ring to the bottom one, the same for all rows of a column.
        // With the default radii 1 and 5 and length 10, column 0 has (4, -10, 0) before
        // normalizing.
        const Vector3 slant = Vector3{cosine * widening, -shape.Length, sine * widening}.Normalized();
        for (int row = 0; row <= rows; ++row) {
            const float down = static_cast<float>(row) / static_cast<float>(rows);
            const Vector3 vertex = FXLightbeam::CalculateVertex(shape.Length / static_cast<float>(rows), cosine, sine, row,
                                                                shape.RadiusTop + down * widening);
            // The direction along the ring. For the default shape it is +z at column 0, and the
            // outer normal then lies along (10, 4, 0), away from the axis; the inner one is its
            // opposite.
            const Vector3 around = Vector3::Cross(slant, Vector3{vertex.x, 0, vertex.z}.Normalized()).Normalized();
            vertices.push_back(vertex);
            normals.push_back((isInner ? Vector3::Cross(slant, around) : Vector3::Cross(around, slant)).Normalized());
            uvs.push_back({u, 1 - down});
            // The last column and the last row only complete the quads of their neighbours and
            // begin none.
            if (column == columns || row == rows) continue;

            // Vertices lie column by column, so `b` is one row down and `c` one column on. With 6
            // rows and `first` at 0, column 2 and row 3 give 17, 18, 24 and 25.
            const int a = first + column * (rows + 1) + row, b = a + 1, c = a + rows + 1, d = c + 1;
            // Both sides split the quad alike but wind it in opposite directions, to match their
            // opposite normals.
            if (isInner)
                triangles.insert(triangles.end(), {a, b, c, b, d, c});
            else
                triangles.insert(triangles.end(), {b, a, c, b, c, d});
        }
    }
}

void Cones::WriteTo(Mesh& mesh) const
{
    // The target may hold an earlier beam, so it is emptied first. Tangents come last because they
    // are computed from the vertices, normals, coordinates and triangles read back from the mesh.
    mesh.Clear();
    mesh.SetVertices(vertices);
    mesh.SetUvs(0, uvs);
    mesh.SetTriangles(triangles);
    mesh.SetNormals(normals);
    mesh.RecalculateBounds();
    FXLightbeam::CalculateMeshTangents(mesh);
}

}

Vector3 FXLightbeam::CalculateVertex(float lengthFrac, float xAngle, float yAngle, int j, float radius)
{
    // `xAngle` and `yAngle` are a cosine and a sine, not angles, and `lengthFrac` is the height of
    // one row. With a length of 10 and 6 rows, row 3 lies at y = -5.
    return {xAngle * radius, -lengthFrac * static_cast<float>(j), yAngle * radius};
}

Ref<Mesh> FXLightbeam::GenerateMesh(bool reverseNormals) const
{
    Cones cone;
    cone.Add(*Settings, reverseNormals);
    const auto mesh = New<Mesh>();
    cone.WriteTo(*mesh);
    return mesh;
}

void FXLightbeam::GenerateBeam()
{
    Cones cones;
    cones.Add(*Settings, false);
    cones.Add(*Settings, true);
    MeshFilter& filter = *gameObject().GetComponent<MeshFilter>();
    // A shared mesh is overwritten in place, so other filters that use it show the new beam too.
    cones.WriteTo(filter.sharedMesh ? *filter.sharedMesh : *filter.mesh());
}

void FXLightbeam::CalculateMeshTangents(Mesh& mesh)
{
    const auto vertices = mesh.vertices(), normals = mesh.normals();
    const auto uvs = mesh.uvs(0);
    if (uvs.size() != vertices.size() || normals.size() != vertices.size())
        throw std::invalid_argument("tangents need a normal and a texture coordinate for each vertex");

    std::vector<Vector3> alongU(vertices.size()), alongV(vertices.size());
    const std::vector<int> indices = mesh.AllTriangles();
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const auto a = static_cast<size_t>(indices[i]), b = static_cast<size_t>(indices[i + 1]),
                   c = static_cast<size_t>(indices[i + 2]);
        const Vector3 edge1 = vertices[b] - vertices[a], edge2 = vertices[c] - vertices[a];
        const Vector4 step1 = uvs[b] - uvs[a], step2 = uvs[c] - uvs[a];
        // Twice the signed area of the triangle in texture space. At zero the texture gives no
        // direction, and the division below would fail.
        const float area = step1.x * step2.y - step2.x * step1.y;
        if (area == 0) continue;
        for (const size_t corner : {a, b, c}) {
            // Sums the change of position per unit of u at each corner, so triangles that share a
            // vertex blend. If `step1` is (0.5, 0) and `step2` is (0, 0.5), this adds 2 * `edge1`.
            alongU[corner] += (step2.y * edge1 - step1.y * edge2) / area;
            alongV[corner] += (step1.x * edge2 - step2.x * edge1) / area;
        }
    }

    std::vector<Vector4> tangents;
    for (size_t i = 0; i < vertices.size(); ++i) {
        // Removing the part along the normal makes the tangent perpendicular to it. The fourth
        // component records whether v grows along the cross product of the two or against it, as
        // in mirrored coordinates.
        const Vector3 tangent = Vector3::ProjectOnPlane(alongU[i], normals[i]).Normalized();
        tangents.push_back(
            {tangent.x, tangent.y, tangent.z, Mathx::Sign(Vector3::Dot(Vector3::Cross(normals[i], tangent), alongV[i]))});
    }
    mesh.SetTangents(tangents);
}

void FXLightbeamSettings::Describe(TypeBuilder<FXLightbeamSettings>& t)
{
    t.Name("VELMARA.FXLightbeamSettings").Base<DataAsset>();
    t.Saved("RadiusTop", &FXLightbeamSettings::RadiusTop);
    t.Saved("RadiusBottom", &FXLightbeamSettings::RadiusBottom);
    t.Saved("Length", &FXLightbeamSettings::Length);
    t.Saved("Subdivisions", &FXLightbeamSettings::Subdivisions);
    t.Saved("SubdivisionsHeight", &FXLightbeamSettings::SubdivisionsHeight);
}

/// A property that stands for a field of the settings.
template <auto member, class T>
static void DescribeSetting(TypeBuilder<FXLightbeam>& t, const char* name)
{
    // Reads and writes go through to the settings, so a value set on one beam also changes the
    // shape of others that share them. The mesh stays as it is until it is generated again.
    t.Property(
        name, [](const FXLightbeam& beam) { return (*beam.Settings).*member; },
        [](FXLightbeam& beam, T value) { (*beam.Settings).*member = value; });
}

void FXLightbeam::Describe(TypeBuilder<FXLightbeam>& t)
{
    t.Name("VELMARA.FXLightbeam").Base<Component>();
    t.Saved("Settings", &FXLightbeam::Settings);
    t.Method("GenerateBeam", &FXLightbeam::GenerateBeam);
    DescribeSetting<&FXLightbeamSettings::RadiusTop, float>(t, "RadiusTop");
    DescribeSetting<&FXLightbeamSettings::RadiusBottom, float>(t, "RadiusBottom");
    DescribeSetting<&FXLightbeamSettings::Length, float>(t, "Length");
    DescribeSetting<&FXLightbeamSettings::Subdivisions, int>(t, "Subdivisions");
    DescribeSetting<&FXLightbeamSettings::SubdivisionsHeight, int>(t, "SubdivisionsHeight");
}

static const Registered<FXLightbeamSettings, FXLightbeam> registered;

}
