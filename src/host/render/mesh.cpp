/*
 * Keeps a mesh's vertices and submeshes consistent while they are set, loaded and measured.
 * Vertices come first: SetIndices refuses an index without a vertex, and SetVertices refuses a
 * list too short for the indices in place, so shrinking a mesh takes Clear or smaller indices
 * beforehand. When they succeed, both recompute the bounds and raise the count that version()
 * reports. OnCreated holds loaded content to the same rule and empties the submeshes that break
 * it.
 */
#include "host/render/mesh.h"

#include "host/device/log.h"
#include "host/object/describe.h"

#include <algorithm>
#include <cstring>

namespace host
{

void Mesh::SetVertices(std::span<const Vector3> vertices)
{
    // A highest index of 3 needs at least 4 vertices. Without indices the highest is -1, so even
    // an empty list passes. A refusal leaves the old vertices in place.
    if (static_cast<int>(vertices.size()) <= HighestIndex()) {
        Log::Write(LogType::Error,
                   "Mesh '" + name + "' has triangles that need more than " + std::to_string(vertices.size()) + " vertices");
        return;
    }
    Set(vertices_, vertices);
    RecalculateBounds();
}

// Makes the channel on demand together with those before it: asking for channel 2 on a new mesh
// leaves 0 and 1 empty. Growing may move the channels, so a reference from an earlier call must
// not be kept.
std::vector<Vector4>& Mesh::Channel(int channel)
{
    if (channel < 0 || channel >= UvChannels) throw std::out_of_range("a mesh has no such channel");
    if (static_cast<size_t>(channel) >= channels.size()) channels.resize(static_cast<size_t>(channel) + 1);
    return channels[static_cast<size_t>(channel)].uvs;
}

// Unlike Channel, reading a channel that is not there gives an empty span and neither throws nor
// creates it.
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

// Submeshes are cut or added at the end, added ones being empty triangle lists. A negative count
// acts as 0.
void Mesh::SetSubMeshCount(int count)
{
    subMeshes.resize(static_cast<size_t>(std::max(count, 0)));
    ++changes;
}

static bool HasVertex(const Mesh& mesh, int index, int baseVertex)
{
    // Subtracting from the vertex count avoids the overflow that adding two large numbers could
    // cause. With 4 vertices and a base of 2, index 1 fits and index 2 does not.
    return index >= 0 && baseVertex >= 0 && index < mesh.vertexCount() - baseVertex;
}

void Mesh::SetIndices(std::span<const int> indices, MeshTopology topology, int subMesh, int baseVertex)
{
    // A submesh must exist before it is filled: at() throws for a missing one, and a negative
    // number turns into a huge one and throws too.
    SubMesh& to = subMeshes.at(static_cast<size_t>(subMesh));
    // All indices are checked before anything is stored, so a refused call changes nothing.
    for (const int index : indices) {
        if (!HasVertex(*this, index, baseVertex)) {
            Log::Write(LogType::Error, "Mesh '" + name + "' has no vertex " + std::to_string(index) + " for its triangles");
            return;
        }
    }
    to.indices.assign(indices.begin(), indices.end());
    to.topology = topology;
    to.baseVertex = baseVertex;
    ++changes;
    // This also replaces bounds that were set by hand.
    RecalculateBounds();
}

// Counts base vertices in, as the result is compared with the number of vertices. It is -1 without
// indices.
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
        // Other topologies are left out, not converted: quads add nothing to the result.
        if (part.topology != MeshTopology::Triangles) continue;
        for (const int index : part.indices) all.push_back(index + part.baseVertex);
    }
    return all;
}

// Adds up the index counts of the submeshes before this one, as if all lay in one list: after
// submeshes of 6 and 3 indices, submesh 2 starts at 9. The submesh count itself is accepted and
// gives the total.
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

// Counts the elements in use, not the reserved capacity, and leaves out names and the list objects
// themselves.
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

// Spans all vertices, including those that no triangle uses.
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

// Adds each triangle's cross product to its three corners and normalizes the sums at the end. Only
// triangle submeshes take part. Corners that share a vertex are smoothed together, while separate
// vertices at the same place are not.
void Mesh::RecalculateNormals()
{
    normals_.assign(vertices_.size(), {});
    const std::vector<int> all = AllTriangles();
    // One or two indices left over at the end make no triangle and are ignored: 7 indices give 2
    // triangles.
    for (size_t i = 0; i + 2 < all.size(); i += 3) {
        const size_t a = static_cast<size_t>(all[i]), b = static_cast<size_t>(all[i + 1]), c = static_cast<size_t>(all[i + 2]);
        const Vector3 across =
            Vector3::Cross(vertices_[b] - vertices_[a], vertices_[c] - vertices_[a]);  // larger triangles count more
        for (const size_t corner : {a, b, c}) normals_[corner] += across;
    }
    for (Vector3& normal : normals_) normal = normal.Normalized();
    ++changes;
}

// The argument has no effect. One submesh remains, with its topology kept and its indices gone, so
// any number of vertices can be set next. UV channels stay in the list but are empty.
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
    for (SubMesh& part : subMeshes) {  // content may be damaged
        if (part.topology < MeshTopology::Triangles || part.topology > MeshTopology::Points) {
            Log::Write(LogType::Error, "Mesh '" + name + "' consists of nothing known");
            // Without a known topology the indices mean nothing, so the whole submesh is reset to
            // an empty triangle list.
            part = {};
        }
        const auto wrong = std::find_if_not(part.indices.begin(), part.indices.end(),
                                            [&](int index) { return HasVertex(*this, index, part.baseVertex); });
        if (wrong == part.indices.end()) continue;
        Log::Write(LogType::Error, "Mesh '" + name + "' has no vertex " + std::to_string(*wrong) + " for its triangles");
        // Only this submesh loses its indices; its topology and base vertex stay, and the other
        // submeshes are untouched.
        part.indices.clear();
    }
    // Bounds are not among the described fields, so a loaded mesh gets them here. Bounds already
    // set to something else are kept.
    if (bounds == Bounds()) RecalculateBounds();
    ++changes;
}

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

// The two fixed arrays are saved as other types: the weights as one vector, the bones as a list of
// four numbers.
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
            // Copies four at most. A shorter list such as {5, 7} sets the first two bones and
            // leaves the others as they were.
            std::copy_n(bones.begin(), std::min<size_t>(bones.size(), 4), w.bone);
        });
}

void Mesh::Describe(TypeBuilder<Mesh>& t)
{
    t.Name("Host.Mesh").Base<Named>();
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
