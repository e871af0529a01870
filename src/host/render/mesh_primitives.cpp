/*
 * Makes the meshes of the plain shapes in code and hands out one shared mesh for each. Round
 * shapes start as an outline that Revolve turns around the upright axis, flat-sided ones are put
 * together from squares, and Build picks the way. Mesh::Primitive builds a shape when its place in
 * a static table is empty and returns the same mesh afterwards, so a change to it shows wherever
 * it is used. A static object registers the shapes by name while the program starts.
 */
#include "host/assets/builtin_content.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"

#include <cmath>
#include <stdexcept>

namespace host
{

namespace
{

/// The outline of a ball from its lowest point, 0, to its highest, 12: distance from the axis, and height.
Vector2 OnCircle(int i)
{
    // The angle runs from -90 to 90 degrees: up to rounding, i = 0 gives (0, -0.5), i = 6 gives
    // (0.5, 0) and i = 12 gives (0, 0.5).
    const float angle = Mathx::Pi * (static_cast<float>(i) / 12 - 0.5f);
    return {0.5f * std::cos(angle), 0.5f * std::sin(angle)};
}

/// Turns a line of points (distance from the axis, height) around the upright axis.
void Revolve(Mesh& mesh, std::span<const Vector2> line)
{
    constexpr int Sides = 20;
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    const int rows = static_cast<int>(line.size());
    for (int row = 0; row < rows; ++row) {
        // A row has 21 vertices: side 20 repeats the place of side 0 with u = 1, or the last strip
        // would squeeze the whole texture in backwards. The line needs two points or more, because
        // v divides by rows - 1.
        for (int side = 0; side <= Sides; ++side) {
            const float angle = 2 * Mathx::Pi * static_cast<float>(side) / Sides;
            const Vector2 point = line[static_cast<size_t>(row)];
            vertices.push_back({point.x * std::cos(angle), point.y, point.x * std::sin(angle)});
            uvs.push_back({static_cast<float>(side) / Sides, static_cast<float>(row) / static_cast<float>(rows - 1)});
            if (row == 0 || side == 0) continue;
            // Row 1, side 1 has above = 22 and below = 1, which gives the triangles 0, 21, 22 and
            // 0, 22, 1.
            const int above = row * (Sides + 1) + side, below = above - (Sides + 1);
            for (const int index : {below - 1, above - 1, above, below - 1, above, below}) triangles.push_back(index);
        }
    }
    mesh.SetVertices(vertices);
    mesh.SetUvs(0, uvs);
    mesh.SetTriangles(triangles);
    mesh.RecalculateNormals();
}

/// A square of two triangles that faces someone who sees `right` to the right and `up` upwards.
void AddSquare(std::vector<Vector3>& vertices, std::vector<Vector2>& uvs, std::vector<int>& triangles, Vector3 center,
               Vector3 right, Vector3 up)
{
    const int first = static_cast<int>(vertices.size());
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{1, 1}}) {
        vertices.push_back(center + right * (corner.x - 0.5f) + up * (corner.y - 0.5f));
        uvs.push_back(corner);
    }
    // Both triangles run clockwise for the viewer; a second square, with first = 4, gets 4, 6, 7
    // and 4, 7, 5.
    for (const int index : {0, 2, 3, 0, 3, 1}) triangles.push_back(first + index);
}

void BuildSquares(Mesh& mesh, Primitive kind)
{
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    if (kind == Primitive::Cube) {
        for (const Vector3 normal :
             {Vector3::Right, Vector3::Left, Vector3::Up, Vector3::Down, Vector3::Forward, Vector3::Back}) {
            // Top and bottom need another direction, since the cross product of parallel vectors
            // is zero and the square would shrink to a line.
            const Vector3 up = normal.y == 0 ? Vector3::Up : Vector3::Forward;
            AddSquare(vertices, uvs, triangles, normal * 0.5f, Vector3::Cross(normal, up), up);
        }
    } else if (kind == Primitive::Plane) {
        AddSquare(vertices, uvs, triangles, {}, Vector3::Right * 10, Vector3::Forward * 10);
    } else {
        AddSquare(vertices, uvs, triangles, {}, Vector3::Right, Vector3::Up);
    }
    mesh.SetVertices(vertices);
    mesh.SetUvs(0, uvs);
    mesh.SetTriangles(triangles);
    mesh.RecalculateNormals();
}

void Build(Mesh& mesh, Primitive kind)
{
    std::vector<Vector2> line;
    switch (kind) {
        case Primitive::Sphere:
            for (int i = 0; i <= 12; ++i) line.push_back(OnCircle(i));
            break;
        case Primitive::Capsule:  // a sphere pulled apart
            for (int i = 0; i <= 6; ++i) line.push_back(OnCircle(i) + Vector2{0, -0.5f});
            // Point 6 ends the lower half at (0.5, -0.5) and begins the upper at (0.5, 0.5); the
            // strip between these rows is the straight wall.
            for (int i = 6; i <= 12; ++i) line.push_back(OnCircle(i) + Vector2{0, 0.5f});
            break;
        // The rim points stand twice so that cap and wall have separate vertices, which can carry
        // different normals at the sharp edge.
        case Primitive::Cylinder: line = {{0, -1}, {0.5f, -1}, {0.5f, -1}, {0.5f, 1}, {0.5f, 1}, {0, 1}}; break;
        default: return BuildSquares(mesh, kind);
    }
    Revolve(mesh, line);
}

}

Ref<Mesh> Mesh::Primitive(host::Primitive kind)
{
    static constexpr const char* names[] = {"Sphere", "Capsule", "Cylinder", "Cube", "Plane", "Quad"};
    static Ref<Mesh> kept[std::size(names)];
    const size_t index = static_cast<size_t>(kind);
    // A negative kind becomes a huge size_t, so one test covers both ends.
    if (index >= std::size(names)) throw std::invalid_argument("there is no such plain shape");
    Ref<Mesh>& mesh = kept[index];
    if (!mesh) {
        mesh = New<Mesh>();
        mesh->name = names[index];
        Build(*mesh, kind);
    }
    return mesh;
}

// Gives each shape a plain function without arguments; registering its address builds no mesh yet.
template <Primitive kind>
static Ref<Object> SharedMesh()
{
    return Mesh::Primitive(kind);
}

static const struct PrimitiveNames {
    PrimitiveNames()
    {
        BuiltinContent::Add("Sphere", &SharedMesh<Primitive::Sphere>);
        BuiltinContent::Add("Capsule", &SharedMesh<Primitive::Capsule>);
        BuiltinContent::Add("Cylinder", &SharedMesh<Primitive::Cylinder>);
        BuiltinContent::Add("Cube", &SharedMesh<Primitive::Cube>);
        BuiltinContent::Add("Plane", &SharedMesh<Primitive::Plane>);
        BuiltinContent::Add("Quad", &SharedMesh<Primitive::Quad>);
    }
} primitiveNames;

}
