#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "host/render/materials/compute_buffer.h"

namespace QXV3::UniversalParticleSystem
{

/// The four buffers in which a kernel reads the mesh that it emits from. Each has one element at least, as devices demand.
class EmitterBuffers
{
public:
    void Resize(int vertices, int indices);  // keeps the buffers that already have that size
    void Upload(const Mesh& mesh);           // as much as fits
    void Release();

    Held<ComputeBuffer> posBuffer, nrmBuffer, texBuffer, idxBuffer;

private:
    std::vector<Vector2> uvs;  // reused by every upload
};

/// A mesh of its own, into which a skinned renderer is baked.
class BakedMesh
{
public:
    BakedMesh() = default;
    BakedMesh(const BakedMesh&) = delete;
    ~BakedMesh() { Release(); }

    Mesh& Bake(const SkinnedMeshRenderer& renderer);
    void Release();
    Ref<Mesh> mesh() const { return mesh_; }

private:
    Ref<Mesh> mesh_;
};

/// A static mesh to emit from, as it stood at the last `Setup`.
class MeshBuffer : public EmitterBuffers
{
public:
    MeshBuffer() { Reset(); }

    void Reset();
    void Setup(const MeshRenderer* renderer);  // without a mesh it resets
    void DisposeBuffers() { Release(); }

    Ref<Mesh> mesh;
    Matrix4 transform;
    int vertexCount = 0;
    int triangleCount = 0;  // the number of indices: three for each triangle
    bool hasNormal = false;

protected:
    void Take(Mesh& source, const Transform& place);
};

/// A skinned mesh to emit from, in its pose at the last `Update`.
class SkinnedMeshBuffer : public MeshBuffer
{
public:
    void Update(const SkinnedMeshRenderer* renderer);  // without one it resets
    void DisposeBuffers();
    float localScale() const { return 1 / transform.scale().y; }

private:
    BakedMesh baked;
};

}
