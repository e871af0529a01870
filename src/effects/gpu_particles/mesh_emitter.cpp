/*
 * The constructors bind a renderer and size the buffers for its mesh, and Update then fills them.
 * The matrix and the counts of vertices and normals are read afresh at each call, while the index
 * count stays as Bind found it.
 */
#include "effects/gpu_particles/mesh_emitter.h"

#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::GpuParticleSystem
{

void RendererEmitter::Bind(Renderer& source, host::Mesh& shape)
{
    renderer = &source;
    mesh = &shape;
    indexCount = static_cast<int>(shape.AllTriangles().size());
    buffers.Resize(shape.vertexCount(), indexCount);
}

Matrix4 RendererEmitter::Transform() const
{
    return renderer->transform().localToWorld();
}

int RendererEmitter::VertexCount() const
{
    return mesh->vertexCount();
}

bool RendererEmitter::HasNormal() const
{
    return std::ssize(mesh->normals()) == mesh->vertexCount();
}

MeshEmitter::MeshEmitter(host::MeshRenderer& source)
{
    // The source needs a MeshFilter with a mesh.
    Bind(source, *source.gameObject().GetComponent<MeshFilter>()->sharedMesh);
}

void MeshEmitter::Update()
{
    buffers.Upload(*mesh);
}

Ref<MeshRenderer> MeshEmitter::MeshRenderer() const
{
    return renderer.As<host::MeshRenderer>();
}

SkinnedMeshEmitter::SkinnedMeshEmitter(host::SkinnedMeshRenderer& source)
{
    // This first bake only provides the sizes; Update bakes again into the same mesh, so `mesh`
    // stays valid.
    Bind(source, baked.Bake(source));
}

void SkinnedMeshEmitter::Update()
{
    buffers.Upload(baked.Bake(*SkinnedMeshRenderer()));
    // A world scale of 2 gives 0.5; only y counts.
    localScale = 1 / renderer->transform().worldScale().y;
}

Ref<SkinnedMeshRenderer> SkinnedMeshEmitter::SkinnedMeshRenderer() const
{
    return renderer.As<host::SkinnedMeshRenderer>();
}

}
