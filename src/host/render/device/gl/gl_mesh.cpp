#include "host/render/device/gl/gl_mesh.h"

#include "host/render/device/gl/gl_context.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"

#include <epoxy/gl.h>

namespace host
{

GlMesh::~GlMesh()
{
    if (context != GlContext::living()) return;
    glDeleteVertexArrays(1, &layout);
    for (const GLuint buffer : {vertices, indices}) glDeleteBuffers(1, &buffer);
}

GlMesh& GlMesh::Of(const SkinnedMeshRenderer& skin)
{
    return Of(*skin.sharedMesh, skin.isShaped() ? &skin : nullptr);
}

GlMesh& GlMesh::Of(const Mesh& mesh, const SkinnedMeshRenderer* shaped)
{
    std::unique_ptr<DeviceCopy>& slot = (shaped ? shaped->onDevice : mesh.onDevice).copy;
    GlMesh* copy = static_cast<GlMesh*>(slot.get());
    if (!copy || copy->context != GlContext::living()) {
        slot = std::make_unique<GlMesh>();
        copy = static_cast<GlMesh*>(slot.get());
    } else if (copy->version == mesh.version() && (!shaped || copy->shapeVersion == shaped->shapeVersion())) {
        return *copy;
    }
    copy->Load(mesh, shaped);
    return *copy;
}

void GlMesh::Load(const Mesh& mesh, const SkinnedMeshRenderer* shaped)
{
    if (!layout) {
        glGenVertexArrays(1, &layout);
        glGenBuffers(1, &vertices);
        glGenBuffers(1, &indices);
        context = GlContext::living();
    }
    version = mesh.version();
    shapeVersion = shaped ? shaped->shapeVersion() : 0;
    glBindVertexArray(layout);
    LoadVertices(mesh, shaped);
    LoadIndices(mesh);
}

/// Each kind of data lies in one piece, as the mesh has it.
void GlMesh::LoadVertices(const Mesh& mesh, const SkinnedMeshRenderer* shaped)
{
    struct Piece {
        std::span<const std::byte> bytes;
        int size;  // of a vertex, in numbers
        size_t stride;
    };
    std::vector<Piece> pieces;
    const size_t count = static_cast<size_t>(mesh.vertexCount());
    const auto add = [&]<class T>(std::span<const T> values, int size) {
        pieces.push_back({values.size() < count ? std::span<const std::byte>() : std::as_bytes(values), size, sizeof(T)});
    };
    std::vector<Vector3> positions, normals;
    if (shaped) {
        positions.assign(mesh.vertices().begin(), mesh.vertices().end());
        normals.assign(mesh.normals().begin(), mesh.normals().end());
        shaped->AddShapes(positions, normals);
    }
    add(shaped ? std::span<const Vector3>(positions) : mesh.vertices(), 3);
    add(shaped ? std::span<const Vector3>(normals) : mesh.normals(), 3);
    add(mesh.tangents(), 4);
    add(mesh.colors(), 4);
    for (int i = 0; i < 4; ++i) add(mesh.uvs(i), 4);
    add(std::span<const BoneWeight>(mesh.boneWeights), 4);

    size_t size = 0;
    for (const Piece& piece : pieces) size += piece.bytes.size();
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), nullptr, GL_STATIC_DRAW);
    size_t offset = 0;
    for (GLuint place = 0; place < pieces.size(); ++place) {
        const Piece& piece = pieces[place];
        if (piece.bytes.empty()) {
            glDisableVertexAttribArray(place);
            continue;
        }
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(piece.bytes.size()),
                        piece.bytes.data());
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, piece.size, GL_FLOAT, false, static_cast<GLsizei>(piece.stride),
                              reinterpret_cast<const void*>(offset));
        offset += piece.bytes.size();
    }

    // The last piece also has the numbers of the bones.
    const GLuint bones = static_cast<GLuint>(pieces.size());
    if (pieces.back().bytes.empty()) return glDisableVertexAttribArray(bones);
    glEnableVertexAttribArray(bones);
    glVertexAttribIPointer(bones, 4, GL_INT, sizeof(BoneWeight),
                           reinterpret_cast<const void*>(offset - pieces.back().bytes.size() + offsetof(BoneWeight, bone)));
}

void GlMesh::LoadIndices(const Mesh& mesh)
{
    static constexpr GLenum topologies[] = {GL_TRIANGLES, GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};
    parts.clear();
    std::vector<int> all;
    for (int i = 0; i < mesh.subMeshCount(); ++i) {
        const std::span<const int> list = mesh.indices(i);
        const int first = static_cast<int>(all.size());
        if (mesh.topology(i) == MeshTopology::Quads) {
            for (size_t corner = 0; corner + 3 < list.size(); corner += 4) {
                for (const size_t k : {0, 1, 2, 0, 2, 3}) all.push_back(list[corner + k]);
            }
        } else {
            all.insert(all.end(), list.begin(), list.end());
        }
        parts.push_back({topologies[static_cast<size_t>(mesh.topology(i))], static_cast<int>(all.size()) - first, first,
                         mesh.GetBaseVertex(i)});
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * sizeof(int)), all.data(), GL_STATIC_DRAW);
}

void GlMesh::Bind() const
{
    glBindVertexArray(layout);
}

void GlMesh::Draw(int subMesh, int instances) const
{
    if (subMesh < 0 || static_cast<size_t>(subMesh) >= parts.size()) return;
    const Part& part = parts[static_cast<size_t>(subMesh)];
    if (!part.count) return;
    const void* const first = reinterpret_cast<const void*>(static_cast<size_t>(part.first) * sizeof(int));
    glDrawElementsInstancedBaseVertex(part.topology, part.count, GL_UNSIGNED_INT, first, instances, part.baseVertex);
}

}
