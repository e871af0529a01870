#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"
#include "host/render/device/device_copy.h"

#include <span>
#include <vector>

namespace host
{

enum class Primitive : int;
enum class MeshTopology : int { Triangles, Quads, Lines, LineStrip, Points };

/// The bones that move a vertex, and how much each does.
struct BoneWeight {
    float weight[4] = {};
    int bone[4] = {};

    static void Describe(TypeBuilder<BoneWeight>& t);
};

/// A place on a texture for each vertex. Missing parts are 0.
struct UvChannel {
    std::vector<Vector4> uvs;

    static void Describe(TypeBuilder<UvChannel>& t);
};

struct SubMesh {
    std::vector<int> indices;
    MeshTopology topology = MeshTopology::Triangles;
    int baseVertex = 0;

    static void Describe(TypeBuilder<SubMesh>& t);
};

struct BlendShapeFrame {
    float weight = 100;  // where the shape has fully reached these changes
    std::vector<Vector3> vertices, normals, tangents;

    static void Describe(TypeBuilder<BlendShapeFrame>& t);
};

struct BlendShape {
    std::string name;
    std::vector<BlendShapeFrame> frames;

    static void Describe(TypeBuilder<BlendShape>& t);
};

/// Vertices and what joins them. A part that was never set is empty. Triangles that reach beyond the vertices are refused
/// with a logged error, and so are vertices too few for the triangles.
class Mesh : public Named
{
public:
    static constexpr int UvChannels = 8;

    std::vector<BoneWeight> boneWeights;
    std::vector<Matrix4> bindPoses;
    std::vector<BlendShape> blendShapes;
    Bounds bounds;  // follows the vertices, until it is set by hand

    int vertexCount() const { return static_cast<int>(vertices_.size()); }
    std::span<const Vector3> vertices() const { return vertices_; }
    std::span<const Vector3> normals() const { return normals_; }
    std::span<const Vector4> tangents() const { return tangents_; }
    std::span<const Color> colors() const { return colors_; }
    std::span<const Vector4> uvs(int channel) const;
    void SetVertices(std::span<const Vector3> vertices);
    void SetNormals(std::span<const Vector3> normals) { Set(normals_, normals); }
    void SetTangents(std::span<const Vector4> tangents) { Set(tangents_, tangents); }
    void SetColors(std::span<const Color> colors) { Set(colors_, colors); }
    void SetColors(std::span<const Color32> colors) { Set(colors_, colors); }
    void SetUvs(int channel, std::span<const Vector2> uvs);
    void SetUvs(int channel, std::span<const Vector3> uvs);
    void SetUvs(int channel, std::span<const Vector4> uvs) { Set(Channel(channel), uvs); }

    int subMeshCount() const { return static_cast<int>(subMeshes.size()); }
    void SetSubMeshCount(int count);
    void SetTriangles(std::span<const int> indices, int subMesh = 0, int baseVertex = 0)
    {
        SetIndices(indices, MeshTopology::Triangles, subMesh, baseVertex);
    }
    void SetIndices(std::span<const int> indices, MeshTopology topology, int subMesh = 0, int baseVertex = 0);
    std::span<const int> indices(int subMesh) const { return subMeshes.at(static_cast<size_t>(subMesh)).indices; }
    std::vector<int> AllTriangles() const;  // with the base vertices added
    MeshTopology topology(int subMesh) const { return subMeshes.at(static_cast<size_t>(subMesh)).topology; }
    int GetIndexStart(int subMesh) const;
    int GetIndexCount(int subMesh) const { return static_cast<int>(indices(subMesh).size()); }
    int GetBaseVertex(int subMesh) const { return subMeshes.at(static_cast<size_t>(subMesh)).baseVertex; }

    int FindBlendShape(std::string_view shapeName) const;  // -1 when missing

    void RecalculateBounds();
    void RecalculateNormals();
    void MarkDynamic() {}
    void Clear(bool keepLayout = true);
    void UploadMeshData(bool dropCpuCopy) { readable = readable && !dropCpuCopy; }
    void MarkReadable() { readable = true; }  // what was dropped is still at hand
    bool isReadable() const { return readable; }
    uint32_t version() const { return changes; }  // of vertices and triangles
    size_t memorySize() const;                    // in bytes, with all that belongs to it
    mutable DeviceSlot onDevice;

    static Ref<Mesh> Primitive(host::Primitive kind);  // of unit size, shared by all

    static void Describe(TypeBuilder<Mesh>& t);

protected:
    void OnCreated() override;

private:
    template <class To, class From>
    void Set(std::vector<To>& to, std::span<const From> from)
    {
        to.assign(from.begin(), from.end());
        ++changes;
    }
    int HighestIndex() const;
    std::vector<Vector4>& Channel(int channel);

    std::vector<Vector3> vertices_, normals_;
    std::vector<Vector4> tangents_;
    std::vector<Color> colors_;
    std::vector<UvChannel> channels;
    std::vector<SubMesh> subMeshes{1};
    bool readable = true;
    uint32_t changes = 0;
};

}
