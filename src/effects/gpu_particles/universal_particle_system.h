#pragma once

#include "effects/gpu_particles/kernel.h"
#include "effects/gpu_particles/mesh_buffer.h"
#include "effects/gpu_particles/universal_particle_descriptor.h"
#include "host/scene/component.h"

#include <optional>

namespace QXV3::UniversalParticleSystem
{

struct PSDefs {
    static constexpr int MAX_PARTICLES = 100000, MAX_MESH_VERTICES = 100000;
    static constexpr int INDIRECT_ARGS_COUNT = 11;
    static constexpr int SpawnArguments = 0, SimulateArguments = 12, DrawArguments = 24;  // bytes into the indirect buffer
};

/// An element of the particle buffer.
struct Particle {
    Vector4 pos_mass, vel_size, lifespan, color;
};

/// Particles that live on the graphics processor alone. Each step runs four kernels: "Init" writes the arguments of the next
/// two; one spawns, moving indices from the dead list to the current alive list; one simulates, sending each index on to the
/// other alive list and the visible ones, or back to the dead; "Finish" writes the arguments of the draw.
/// Where the device or the scripts don't allow that, it does nothing.
class UniversalParticleSystem : public Component
{
public:
    static bool CheckSupportGPUParticle();

    void FlushMeshBuffers();
    void FlushRenderMesh();
    void UpdateKernelBuffers();         // resets the counters and the arguments
    bool Dispatch(CommandBuffer& cmd);  // records one step; false when the shader lacks a kernel that it needs

    // Null while it doesn't run.
    Held<ComputeBuffer> particleBuffer() const { return running ? running->particleBuffer : nullptr; }
    Held<ComputeBuffer> culledIndirectBuffer() const { return running ? running->culledIndirectBuffer : nullptr; }
    Held<ComputeBuffer> indirectBuffer() const { return running ? running->indirectBuffer : nullptr; }
    Ref<Mesh> renderMesh() const { return mesh; }

    UniversalParticleDescriptor desc;
    Ref<ComputeShader> m_SystemCS;  // without one it loads the game's own

    static void Describe(TypeBuilder<UniversalParticleSystem>& t);

protected:
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    struct Resources {
        explicit Resources(ComputeShader& shader);

        Kernel initKernel, spawnKernel, simulateKernel, finishKernel;
        Held<ComputeBuffer> particleBuffer, aliveBuffer[2], deadBuffer, counterBuffer, culledIndirectBuffer, indirectBuffer;
        MeshBuffer meshBuffer;
        SkinnedMeshBuffer skinnedMeshBuffer;
    };

    Ref<ComputeShader> CreateComputeShaders();
    bool SwitchKernelKeywords();
    const MeshBuffer* emitter() const;  // null for a shape without a mesh
    void FlushComputeUniforms(CommandBuffer& cmd);
    void FlushEmitterUniforms(CommandBuffer& cmd) const;
    void Spawn(CommandBuffer& cmd) const;
    void Simulate(CommandBuffer& cmd) const;

    Ref<ComputeShader> loadedShader;
    std::optional<Resources> running;
    bool hasStarted = false;
    size_t aliveBufferIndex = 0;
    Vector3 prevPos;
    Ref<Mesh> mesh;
};

}
