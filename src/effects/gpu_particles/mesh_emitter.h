/*
 * Gives static and skinned renderers one set of accessors for the mesh data that particles are
 * emitted from. A derived constructor calls Bind, its Update writes the data, and the accessors
 * hand out the buffers for binding to a kernel.
 */
#pragma once

#include "effects/gpu_particles/mesh_buffer.h"
#include "effects/gpu_particles/perlin.h"
#include "effects/gpu_particles/ramps.h"

namespace Draxen::GpuParticleSystem
{

namespace Utility
{
using QXV3::UniversalParticleSystem::ColorRamp;
using QXV3::UniversalParticleSystem::ColorRampRange;
using QXV3::UniversalParticleSystem::CurveRamp;
using QXV3::UniversalParticleSystem::NoiseTexture;
using QXV3::UniversalParticleSystem::Perlin;
using QXV3::UniversalParticleSystem::RampBase;
}

/// The buffers of one renderer's mesh. They are sized once, and filled by `Update`.
class RendererEmitter
{
public:
    // Ends the emitter's use: Update needs the buffers, and only Bind, called by the constructors,
    // creates them.
    void ReleaseBuffers() { buffers.Release(); }

    Matrix4 Transform() const;  // as the renderer stands now
    Ref<host::Mesh> Mesh() const { return mesh; }
    int VertexCount() const;
    int TriangleCount() const { return indexCount; }  // three for each triangle
    bool HasNormal() const;
    const Held<ComputeBuffer>& MeshPosBuffer() const { return buffers.posBuffer; }
    const Held<ComputeBuffer>& MeshNrmBuffer() const { return buffers.nrmBuffer; }
    const Held<ComputeBuffer>& MeshTexBuffer() const { return buffers.texBuffer; }
    const Held<ComputeBuffer>& MeshIdxBuffer() const { return buffers.idxBuffer; }

protected:
    // Has to run before any accessor, as `renderer` and `mesh` are unset until then.
    void Bind(Renderer& source, host::Mesh& shape);

    Ref<Renderer> renderer;
    Ref<host::Mesh> mesh;
    QXV3::UniversalParticleSystem::EmitterBuffers buffers;

private:
    int indexCount = 0;
};

// Reads the shared mesh itself, so another Update is needed only when that mesh has changed.
class MeshEmitter : public RendererEmitter
{
public:
    explicit MeshEmitter(host::MeshRenderer& source);

    void Update();
    Ref<host::MeshRenderer> MeshRenderer() const;
};

// Emits from a baked copy, which follows the pose only as often as Update is called.
class SkinnedMeshEmitter : public RendererEmitter
{
public:
    explicit SkinnedMeshEmitter(host::SkinnedMeshRenderer& source);

    void Update();  // in the present pose
    Ref<host::SkinnedMeshRenderer> SkinnedMeshRenderer() const;
    float LocalScale() const { return localScale; }

private:
    QXV3::UniversalParticleSystem::BakedMesh baked;
    // Stays 0 until the first Update, so LocalScale is of use only after it.
    float localScale = 0;
};

}
