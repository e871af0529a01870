/*
 * Copies a mesh's vertices, normals, first texture coordinates and indices into compute buffers.
 * Take sizes the buffers before it uploads, since Upload writes to buffers that must exist. A
 * skinned mesh is first baked into a mesh of its own and then takes the same path.
 */
#include "effects/gpu_particles/mesh_buffer.h"

#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace QXV3::UniversalParticleSystem
{

template <class Element>
static void Fit(Held<ComputeBuffer>& buffer, int count)
{
    count = std::max(count, 1);
    // A new size means a new buffer, so what was bound before has to be bound again.
    if (!buffer || buffer->count != count) buffer = Make<ComputeBuffer>(count, static_cast<int>(sizeof(Element)));
}

template <class List>
static void Fill(ComputeBuffer& buffer, const List& list)
{
    // A mesh without normals leaves the old contents in place, which is why `hasNormal` is kept.
    if (!list.empty()) buffer.SetData(list, 0, 0, static_cast<size_t>(buffer.count));
}

void EmitterBuffers::Resize(int vertices, int indices)
{
    Fit<Vector3>(posBuffer, vertices);
    Fit<Vector3>(nrmBuffer, vertices);
    Fit<Vector2>(texBuffer, vertices);
    Fit<int32_t>(idxBuffer, indices);
}

void EmitterBuffers::Upload(const Mesh& mesh)
{
    uvs.clear();
    // Cut down to two components to match the element size that Resize gives texBuffer.
    for (const Vector4& uv : mesh.uvs(0)) uvs.push_back({uv.x, uv.y});
    Fill(*posBuffer, mesh.vertices());
    Fill(*nrmBuffer, mesh.normals());
    Fill(*texBuffer, uvs);
    Fill(*idxBuffer, mesh.AllTriangles());
}

void EmitterBuffers::Release()
{
    posBuffer = nrmBuffer = texBuffer = idxBuffer = nullptr;
}

Mesh& BakedMesh::Bake(const SkinnedMeshRenderer& renderer)
{
    // One mesh serves all bakes, so the next one overwrites what an earlier call returned.
    if (!mesh_) mesh_ = New<Mesh>();
    renderer.BakeMesh(*mesh_);
    return *mesh_;
}

void BakedMesh::Release()
{
    DestroyLater(std::exchange(mesh_, nullptr).Get());
}

void MeshBuffer::Reset()
{
    vertexCount = triangleCount = 0;
    hasNormal = false;
    transform = Matrix4::Identity;
    // The buffers still hold one element each, so only the counts tell that there is no mesh.
    Resize(0, 0);
}

void MeshBuffer::Setup(const MeshRenderer* renderer)
{
    const auto filter = renderer ? renderer->gameObject().GetComponent<MeshFilter>() : nullptr;
    if (!filter || !filter->sharedMesh) return Reset();
    Take(*filter->sharedMesh, renderer->transform());
}

void MeshBuffer::Take(Mesh& source, const Transform& place)
{
    mesh = &source;
    vertexCount = source.vertexCount();
    // A quad of 4 vertices and two triangles gives 6 here.
    triangleCount = static_cast<int>(source.AllTriangles().size());
    hasNormal = std::ssize(source.normals()) == vertexCount;
    transform = place.localToWorld();
    Resize(vertexCount, triangleCount);
    Upload(source);
}

void SkinnedMeshBuffer::Update(const SkinnedMeshRenderer* renderer)
{
    if (!renderer || !renderer->sharedMesh) return Reset();
    Take(baked.Bake(*renderer), renderer->transform());
}

void SkinnedMeshBuffer::DisposeBuffers()
{
    Release();
    baked.Release();
}

}
