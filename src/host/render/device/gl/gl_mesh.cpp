/*
 * Keeps a mesh on the device as one run of bytes, first the vertex data, one kind after another,
 * then the indices, with a vertex array that describes it. Updated finds the copy kept with the
 * mesh, or with the skin if it has shapes, and calls Load only when versions, context or round
 * demand it. Load gathers the pieces, lets CollectIndices append the indices and note the parts,
 * and puts all into a buffer of its own or into the stream. Drawing needs Updated, then Bind, then
 * Draw.
 */
#include "host/render/device/gl/gl_mesh.h"

#include "host/render/device/gl/gl_context.h"
#include "host/render/device/gl/gl_stream.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"

#include <epoxy/gl.h>

#include <map>
#include <tuple>

namespace host
{

GlMesh::~GlMesh()
{
    // The names belong to the context they were made in; in another one the same numbers may be
    // other objects.
    if (context != GlContext::living()) return;
    glDeleteVertexArrays(1, &layout);
    glDeleteBuffers(1, &buffer);
}

GlMesh& GlMesh::Updated(const SkinnedMeshRenderer& skin, GlStream& stream)
{
    return Updated(*skin.sharedMesh, skin.isShaped() ? &skin : nullptr, stream, false);
}

GlMesh& GlMesh::Updated(const Mesh& mesh, const SkinnedMeshRenderer* shaped, GlStream& stream, bool withOutwards)
{
    std::unique_ptr<DeviceCopy>& slot = (shaped ? shaped->onDevice : mesh.onDevice).copy;
    GlMesh* copy = static_cast<GlMesh*>(slot.get());
    if (!copy || copy->context != GlContext::living()) {
        slot = std::make_unique<GlMesh>();
        copy = static_cast<GlMesh*>(slot.get());
    }
    const uint32_t round = stream.round();
    const bool hasChanged = copy->version != mesh.version() || (shaped && copy->shapeVersion != shaped->shapeVersion()) ||
                            (withOutwards && !copy->hasOutwards);
    // Data in the stream are good for one round, so a passing copy is loaded again in a later one
    // even if nothing has changed. Without a change it then moves to a buffer of its own.
    if (!hasChanged && copy->layout && (!copy->isPassing || copy->loadedIn == round)) return *copy;
    // A copy loaded in round 41 and changed in 42 may go to the stream; one that is changed only
    // in 43 gets a buffer of its own.
    const bool changesOften = hasChanged && copy->layout && copy->loadedIn + 1 >= round;
    // Stays set once asked for, so that callers with and without it don't cause a loading in
    // turns. It must be set before Load, which reads it.
    copy->hasOutwards |= withOutwards;
    copy->Load(mesh, shaped, changesOften ? &stream : nullptr);
    copy->loadedIn = round;
    return *copy;
}

namespace
{

enum Place : GLuint { Normals = 1, Colors = 3, LightmapUvs = 5 };  // in programs/common.glsl

/// One kind of data of all vertices.
struct Piece {
    std::span<const std::byte> bytes;
    int size;  // of a vertex, in numbers
    GLsizei stride;
};

void Append(std::vector<std::byte>& all, std::span<const std::byte> bytes)
{
    all.insert(all.end(), bytes.begin(), bytes.end());
}

/// For each vertex the way that leads a metre beyond all the faces that meet at its place: they stay together there.
std::vector<Vector3> WaysOutwards(std::span<const Vector3> places, std::span<const Vector3> normals)
{
    if (normals.size() < places.size()) return {};
    struct Meeting {
        Vector3 sum;
        float count = 0;
    };
    std::map<std::tuple<float, float, float>, Meeting> meetings;
    const auto at = [&](size_t i) -> Meeting& { return meetings[{places[i].x, places[i].y, places[i].z}]; };
    for (size_t i = 0; i < places.size(); ++i) at(i).sum += normals[i], ++at(i).count;
    std::vector<Vector3> ways(places.size());
    for (size_t i = 0; i < places.size(); ++i) {
        const Vector3 mean = at(i).sum / at(i).count;
        // Dividing the mean by its square gives the right length: at a cube's corner the mean of
        // three normals is (1/3, 1/3, 1/3), its square 1/3 and the way (1, 1, 1), one metre along
        // each normal. Opposed normals cancel out to almost 0, and there each vertex keeps its
        // own.
        const float square = Vector3::Dot(mean, mean);
        ways[i] = square < 0.1f ? normals[i] : mean / square;  // both sides of a sheet go their own way
    }
    return ways;
}

const void* At(size_t offset)
{
    return reinterpret_cast<const void*>(offset);
}

/// What each place of a program reads, from `offset` of the bound buffer on.
void Describe(std::span<const Piece> pieces, size_t offset)
{
    GLuint place = 0;
    // The vertex array remembers its places from the last loading, so those without data must be
    // switched off too.
    const auto has = [&place](const Piece& piece) {
        (piece.bytes.empty() ? glDisableVertexAttribArray : glEnableVertexAttribArray)(place);
        return !piece.bytes.empty();
    };
    for (const Piece& piece : pieces) {
        if (has(piece)) glVertexAttribPointer(place, piece.size, GL_FLOAT, false, piece.stride, At(offset));
        offset += piece.bytes.size();
        ++place;
    }
    // The loop has left `place` one past the weights and `offset` behind them, hence the step back
    // below. The pointer for integers hands the bones over without turning them into floats.
    const Piece& weights = pieces.back();  // it also has the numbers of the bones
    if (has(weights))
        glVertexAttribIPointer(place, 4, GL_INT, weights.stride, At(offset - weights.bytes.size() + offsetof(BoneWeight, bone)));
}

}

void GlMesh::Load(const Mesh& mesh, const SkinnedMeshRenderer* shaped, GlStream* stream)
{
    const size_t count = static_cast<size_t>(mesh.vertexCount());
    const auto piece = [count]<class T>(std::span<const T> values, int size) {
        // Data for fewer than all vertices count as absent, as drawing would read past their end.
        return Piece{values.size() < count ? std::span<const std::byte>() : std::as_bytes(values), size, sizeof(T)};
    };
    std::vector<Vector3> positions, normals;
    if (shaped) {
        positions.assign(mesh.vertices().begin(), mesh.vertices().end());
        normals.assign(mesh.normals().begin(), mesh.normals().end());
        shaped->AddShapes(positions, normals);
    }
    const std::vector<Vector3> outwards = hasOutwards ? WaysOutwards(mesh.vertices(), mesh.normals()) : std::vector<Vector3>();
    // The order is that of the places in the programs, by which Describe counts, and the weights
    // must stay last.
    const Piece pieces[] = {piece(shaped ? std::span<const Vector3>(positions) : mesh.vertices(), 3),
                            piece(shaped ? std::span<const Vector3>(normals) : mesh.normals(), 3),
                            piece(mesh.tangents(), 4),
                            piece(mesh.colors(), 4),
                            piece(mesh.uvs(0), 4),
                            piece(mesh.uvs(1), 4),
                            piece(mesh.uvs(2), 4),
                            piece(mesh.uvs(3), 4),
                            piece(std::span<const Vector3>(outwards), 3),
                            piece(std::span<const BoneWeight>(mesh.boneWeights), 4)};
    hasNormals = !pieces[Normals].bytes.empty(), hasColors = !pieces[Colors].bytes.empty();
    size_t indices = 0;
    for (const Piece& one : pieces) indices += one.bytes.size();
    std::vector<std::byte> all;
    all.reserve(indices * 2);
    for (const Piece& one : pieces) Append(all, one.bytes);
    CollectIndices(mesh, all);

    if (!layout) {
        glGenVertexArrays(1, &layout);
        context = GlContext::living();
    }
    version = mesh.version();
    shapeVersion = shaped ? shaped->shapeVersion() : 0;
    isPassing = stream && stream->HasRoomFor(all.size());
    if (!isPassing && !buffer) glGenBuffers(1, &buffer);
    const GlStream::Place from = isPassing ? stream->Add(all) : GlStream::Place{buffer, 0};
    // The vertex array is bound first because it records the index buffer bound after it. Describe
    // then records the vertex buffer that is bound when it is called.
    glBindVertexArray(layout);
    glBindBuffer(GL_ARRAY_BUFFER, from.buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, from.buffer);
    if (!isPassing) glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size()), all.data(), GL_STATIC_DRAW);
    Describe(pieces, from.offset);
    // Until here the parts count from the first index. With 36 bytes of vertices at offset 256 of
    // the stream, a part at 0 moves to 292.
    for (Part& part : parts) part.first += from.offset + indices;
}

void GlMesh::CollectIndices(const Mesh& mesh, std::vector<std::byte>& all)
{
    static constexpr GLenum topologies[] = {GL_TRIANGLES, GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};
    const size_t start = all.size();
    parts.clear();
    for (int i = 0; i < mesh.subMeshCount(); ++i) {
        const std::span<const int> list = mesh.indices(i);
        const size_t first = all.size();
        if (mesh.topology(i) == MeshTopology::Quads) {
            // Corners 0 1 2 3 become the triangles 0 1 2 and 0 2 3. Corners left over after the
            // last whole quad are dropped: six make one quad.
            for (size_t corner = 0; corner + 3 < list.size(); corner += 4) {
                const int* const at = &list[corner];
                const int triangles[] = {at[0], at[1], at[2], at[0], at[2], at[3]};
                Append(all, std::as_bytes(std::span(triangles)));
            }
        } else {
            Append(all, std::as_bytes(list));
        }
        parts.push_back({topologies[static_cast<size_t>(mesh.topology(i))],
                         static_cast<GLsizei>((all.size() - first) / sizeof(int)), first - start, mesh.GetBaseVertex(i)});
    }
}

void GlMesh::Bind() const
{
    glBindVertexArray(layout);
    if (!hasNormals) glVertexAttrib3f(Normals, 0, 0, -1);  // undefined since the last draw that had some
    if (!hasColors) glVertexAttrib4f(Colors, 1, 1, 1, 1);
    glVertexAttrib4f(LightmapUvs, 0, 0, 0, 1);  // counts where the mesh has none, which the last number tells
}

void GlMesh::Draw(int subMesh, int instances) const
{
    // A part that doesn't exist or has no indices draws nothing.
    if (subMesh < 0 || static_cast<size_t>(subMesh) >= parts.size()) return;
    const Part& part = parts[static_cast<size_t>(subMesh)];
    if (!part.count) return;
    glDrawElementsInstancedBaseVertex(part.topology, part.count, GL_UNSIGNED_INT, At(part.first), instances, part.baseVertex);
}

}
