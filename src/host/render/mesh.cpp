#include "host/render/mesh.h"

#include "host/device/log.h"
#include "host/object/describe.h"

#include <algorithm>
#include <cstring>

namespace host
{

void Mesh::SetVertices(std::span<const Vector3> vertices)
{
    if (static_cast<int>(vertices.size()) <= HighestIndex()) {
        Log::Write(LogType::Error,
                   "Mesh '" + name + "' has triangles that need more than " + std::to_string(vertices.size()) + " vertices");
        return;
    }
    Set(vertices_, vertices);
    RecalculateBounds();
}

std::vector<Vector4>& Mesh::Channel(int channel)
{
    if (channel < 0 || channel >= UvChannels) throw std::out_of_range("a mesh has no such channel");
    if (static_cast<size_t>(channel) >= channels.size()) channels.resize(static_cast<size_t>(channel) + 1);
    return channels[static_cast<size_t>(channel)].uvs;
}

std::span<const Vector4> Mesh::uvs(int channel) const
{
    if (channel < 0 || static_cast<size_t>(channel) >= channels.size()) return {};
    return channels[static_cast<size_t>(channel)].uvs;
}

void Mesh::SetUvs(int channel, std::span<const Vector2> uvs)
{
    std::vector<Vector4>& to = Channel(channel);
    to.resize(uvs.size());
    for (size_t i = 0; i < uvs.size(); ++i) to[i] = {uvs[i].x, uvs[i].y, 0, 0};
    ++changes;
}

void Mesh::SetUvs(int channel, std::span<const Vector3> uvs)
{
    std::vector<Vector4>& to = Channel(channel);
    to.resize(uvs.size());
    for (size_t i = 0; i < uvs.size(); ++i) to[i] = {uvs[i].x, uvs[i].y, uvs[i].z, 0};
    ++changes;
}

void Mesh::GetUvs(int channel, std::vector<Vector2>& uvs) const
{
    uvs.clear();
    for (const Vector4& uv : this->uvs(channel)) uvs.push_back({uv.x, uv.y});
}

void Mesh::SetSubMeshCount(int count)
{
    subMeshes.resize(static_cast<size_t>(std::max(count, 0)));
    ++changes;
}

void Mesh::SetIndices(std::span<const int> indices, MeshTopology topology, int subMesh, int baseVertex)
{
    SubMesh& to = subMeshes.at(static_cast<size_t>(subMesh));
    for (const int index : indices) {
        if (index < 0 || baseVertex < 0 || index >= vertexCount() - baseVertex) {
            Log::Write(LogType::Error, "Mesh '" + name + "' has no vertex " + std::to_string(index) + " for its triangles");
            return;
        }
    }
    to.indices.assign(indices.begin(), indices.end());
    to.topology = topology;
    to.baseVertex = baseVertex;
    ++changes;
    RecalculateBounds();
}

int Mesh::HighestIndex() const
{
    int highest = -1;
    for (const SubMesh& part : subMeshes) {
        for (const int index : part.indices) highest = std::max(highest, index + part.baseVertex);
    }
    return highest;
}

std::vector<int> Mesh::AllTriangles() const
{
    std::vector<int> all;
    for (const SubMesh& part : subMeshes) {
        if (part.topology != MeshTopology::Triangles) continue;
        for (const int index : part.indices) all.push_back(index + part.baseVertex);
    }
    return all;
}

int Mesh::GetIndexStart(int subMesh) const
{
    size_t start = 0;
    for (int i = 0; i < subMesh; ++i) start += indices(i).size();
    return static_cast<int>(start);
}

int Mesh::FindBlendShape(std::string_view shapeName) const
{
    for (size_t i = 0; i < blendShapes.size(); ++i) {
        if (blendShapes[i].name == shapeName) return static_cast<int>(i);
    }
    return -1;
}

template <class T>
static size_t SizeOf(const std::vector<T>& values)
{
    return values.size() * sizeof(T);
}

size_t Mesh::memorySize() const
{
    size_t bytes =
        SizeOf(vertices_) + SizeOf(normals_) + SizeOf(tangents_) + SizeOf(colors_) + SizeOf(boneWeights) + SizeOf(bindPoses);
    for (const UvChannel& channel : channels) bytes += SizeOf(channel.uvs);
    for (const SubMesh& part : subMeshes) bytes += SizeOf(part.indices);
    for (const BlendShape& shape : blendShapes) {
        for (const BlendShapeFrame& frame : shape.frames)
            bytes += SizeOf(frame.vertices) + SizeOf(frame.normals) + SizeOf(frame.tangents);
    }
    return bytes;
}

void Mesh::RecalculateBounds()
{
    if (vertices_.empty()) {
        bounds = {};
        return;
    }
    Vector3 low = vertices_[0], high = low;
    for (const Vector3& vertex : vertices_) {
        for (const int axis : {0, 1, 2}) {
            low[axis] = std::min(low[axis], vertex[axis]);
            high[axis] = std::max(high[axis], vertex[axis]);
        }
    }
    bounds = Bounds::MinMax(low, high);
}

void Mesh::RecalculateNormals()
{
    normals_.assign(vertices_.size(), {});
    const std::vector<int> all = AllTriangles();
    for (size_t i = 0; i + 2 < all.size(); i += 3) {
        const size_t a = static_cast<size_t>(all[i]), b = static_cast<size_t>(all[i + 1]), c = static_cast<size_t>(all[i + 2]);
        const Vector3 across =
            Vector3::Cross(vertices_[b] - vertices_[a], vertices_[c] - vertices_[a]);  // larger triangles count more
        for (const size_t corner : {a, b, c}) normals_[corner] += across;
    }
    for (Vector3& normal : normals_) normal = normal.Normalized();
    ++changes;
}

void Mesh::Clear(bool)
{
    vertices_.clear(), normals_.clear(), tangents_.clear(), colors_.clear();
    for (UvChannel& channel : channels) channel.uvs.clear();
    boneWeights.clear(), bindPoses.clear(), blendShapes.clear();
    subMeshes.resize(1);
    subMeshes[0].indices.clear();
    subMeshes[0].baseVertex = 0;
    bounds = {};
    ++changes;
}

void Mesh::OnCreated()
{
    const int highest = HighestIndex();  // content may be damaged
    if (highest >= vertexCount()) {
        Log::Write(LogType::Error, "Mesh '" + name + "' has no vertex " + std::to_string(highest) + " for its triangles");
        for (SubMesh& part : subMeshes) part.indices.clear();
    }
    if (bounds == Bounds()) RecalculateBounds();
    ++changes;
}

// ---- plain shapes

namespace
{

/// Turns a line of points (distance from the axis, height) around the upright axis.
void Revolve(Mesh& mesh, std::span<const Vector2> line)
{
    constexpr int Sides = 20;
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    const int rows = static_cast<int>(line.size());
    for (int row = 0; row < rows; ++row) {
        for (int side = 0; side <= Sides; ++side) {
            const float angle = 2 * Mathx::Pi * static_cast<float>(side) / Sides;
            const Vector2 point = line[static_cast<size_t>(row)];
            vertices.push_back({point.x * std::cos(angle), point.y, point.x * std::sin(angle)});
            uvs.push_back({static_cast<float>(side) / Sides, static_cast<float>(row) / static_cast<float>(rows - 1)});
            if (row == 0 || side == 0) continue;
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
    for (const int index : {0, 2, 3, 0, 3, 1}) triangles.push_back(first + index);
}

void BuildSquares(Mesh& mesh, int kind)
{
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;
    if (kind == 3) {
        for (const Vector3 normal :
             {Vector3::Right, Vector3::Left, Vector3::Up, Vector3::Down, Vector3::Forward, Vector3::Back}) {
            const Vector3 up = normal.y == 0 ? Vector3::Up : Vector3::Forward;
            AddSquare(vertices, uvs, triangles, normal * 0.5f, Vector3::Cross(normal, up), up);
        }
    } else if (kind == 4) {
        AddSquare(vertices, uvs, triangles, {}, Vector3::Right * 10, Vector3::Forward * 10);
    } else {
        AddSquare(vertices, uvs, triangles, {}, Vector3::Right, Vector3::Up);
    }
    mesh.SetVertices(vertices);
    mesh.SetUvs(0, uvs);
    mesh.SetTriangles(triangles);
    mesh.RecalculateNormals();
}

}

Ref<Mesh> Mesh::Primitive(int kind)
{
    static constexpr const char* names[] = {"Sphere", "Capsule", "Cylinder", "Cube", "Plane", "Quad"};
    static Ref<Mesh> kept[6];
    if (kind < 0 || kind > 5) throw std::invalid_argument("there is no such plain shape");
    Ref<Mesh>& mesh = kept[kind];
    if (mesh) return mesh;
    mesh = New<Mesh>();
    mesh->name = names[kind];

    std::vector<Vector2> line;
    if (kind <= 1) {
        for (int i = 0; i <= 12; ++i) {
            const float angle = Mathx::Pi * (static_cast<float>(i) / 12 - 0.5f);
            const float height = kind == 1 ? (i < 6 ? -0.5f : 0.5f) : 0;  // a capsule is a sphere pulled apart
            line.push_back({0.5f * std::cos(angle), 0.5f * std::sin(angle) + height});
            if (kind == 1 && i == 6) line.insert(line.end() - 1, {0.5f, -0.5f});
        }
        Revolve(*mesh, line);
    } else if (kind == 2) {
        for (const Vector2 point :
             {Vector2{0, -1}, Vector2{0.5f, -1}, Vector2{0.5f, -1}, Vector2{0.5f, 1}, Vector2{0.5f, 1}, Vector2{0, 1}})
            line.push_back(point);
        Revolve(*mesh, line);
    } else {
        BuildSquares(*mesh, kind);
    }
    return mesh;
}

// ---- descriptions

void SubMesh::Describe(TypeBuilder<SubMesh>& t)
{
    t.Saved<Access::None>("indices", &SubMesh::indices);
    t.Saved<Access::None>("topology", &SubMesh::topology);
    t.Saved<Access::None>("baseVertex", &SubMesh::baseVertex);
}

void BlendShapeFrame::Describe(TypeBuilder<BlendShapeFrame>& t)
{
    t.Saved<Access::None>("weight", &BlendShapeFrame::weight);
    t.Saved<Access::None>("vertices", &BlendShapeFrame::vertices);
    t.Saved<Access::None>("normals", &BlendShapeFrame::normals);
    t.Saved<Access::None>("tangents", &BlendShapeFrame::tangents);
}

void BlendShape::Describe(TypeBuilder<BlendShape>& t)
{
    t.Saved<Access::None>("name", &BlendShape::name);
    t.Saved<Access::None>("frames", &BlendShape::frames);
}

void UvChannel::Describe(TypeBuilder<UvChannel>& t)
{
    t.Saved<Access::None>("uvs", &UvChannel::uvs);
}

void BoneWeight::Describe(TypeBuilder<BoneWeight>& t)
{
    t.SavedProperty<Access::None>(
        "weights", [](const BoneWeight& w) { return Vector4{w.weight[0], w.weight[1], w.weight[2], w.weight[3]}; },
        [](BoneWeight& w, const Vector4& weights) {
            for (int i = 0; i < 4; ++i) w.weight[i] = weights[i];
        });
    t.SavedProperty<Access::None>(
        "bones", [](const BoneWeight& w) { return std::vector<int>(w.bone, w.bone + 4); },
        [](BoneWeight& w, const std::vector<int>& bones) {
            std::copy_n(bones.begin(), std::min<size_t>(bones.size(), 4), w.bone);
        });
}

void Mesh::Describe(TypeBuilder<Mesh>& t)
{
    t.Name("Host.Mesh").Base<Object>();
    t.Saved<Access::None>("vertices", &Mesh::vertices_);
    t.Saved<Access::None>("normals", &Mesh::normals_);
    t.Saved<Access::None>("tangents", &Mesh::tangents_);
    t.Saved<Access::None>("colors", &Mesh::colors_);
    t.Saved<Access::None>("channels", &Mesh::channels);
    t.Saved<Access::None>("subMeshes", &Mesh::subMeshes);
    t.Saved<Access::None>("boneWeights", &Mesh::boneWeights);
    t.Saved<Access::None>("bindPoses", &Mesh::bindPoses);
    t.Saved<Access::None>("blendShapes", &Mesh::blendShapes);
    t.Property("vertexCount", &Mesh::vertexCount, nullptr);
    t.Property("subMeshCount", &Mesh::subMeshCount, nullptr);
}

static const Registered<Mesh, SubMesh, UvChannel, BoneWeight, BlendShape, BlendShapeFrame> registered;

}
