/*
 * Runs a particle system whose particles stay in buffers of the graphics processor. `OnEnable`
 * builds the buffers, ramps and render mesh and registers with `ParticleRenderSystem`, which calls
 * `Dispatch` for each camera; `OnDisable` undoes this. `Dispatch` picks the kernels, sends the
 * settings and records the four kernels in order, then swaps the two alive lists. `running` holds
 * the buffers and kernels and is empty while the system is off or unsupported, so the entry points
 * test it first.
 */
#include "effects/gpu_particles/universal_particle_system.h"

#include "core/game_log.h"
#include "effects/gpu_particles/particle_render_system.h"
#include "effects/gpu_particles/universal_particle_system_manager.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/physics/physics_settings.h"
#include "host/render/device_caps.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "render/shared_assets.h"

#include <numeric>

namespace QXV3::UniversalParticleSystem
{

using Draxen::SharedAssets;
using Draxen::operator""_id;
using Descriptor = UniversalParticleDescriptor;

// Has to agree with the dead list that `Resources` fills: all 100000 indices start there, and no
// particle is alive.
constexpr int InitialCounters[] = {0, PSDefs::MAX_PARTICLES, 0, 0, 0};  // the second counts the dead
// The 11 numbers are three group counts for spawning, three for simulating and five for the draw,
// which gives the byte offsets 0, 12 and 24.
constexpr int InitialArguments[PSDefs::INDIRECT_ARGS_COUNT] = {};

static Vector4 WithW(Vector3 v, float w = 0)
{
    return {v.x, v.y, v.z, w};
}

bool UniversalParticleSystem::CheckSupportGPUParticle()
{
    const DeviceCaps& device = DeviceCaps::current();
    // Either limit is enough: a device with one buffer in vertex shaders still passes if its
    // compute shaders take ten. The switch can turn the feature off on any device.
    return device.computeShaders && (device.maxBuffersInVertexShaders > 1 || device.maxBuffersInComputeShaders >= 10) &&
           Draxen::UniversalParticleSystemManager::gpuSwitch;
}

// ---- Life

UniversalParticleSystem::Resources::Resources(ComputeShader& shader)
    : initKernel(shader, "Init"), spawnKernel(shader, "SpawnSphere"), simulateKernel(shader, "SimulateDefault"),
      finishKernel(shader, "Finish")
{
    GameLog::Debug("[UniversalParticleSystem] CreateResourcesForSystem");
    constexpr int IndexSize = sizeof(uint32_t);
    particleBuffer = Make<ComputeBuffer>(PSDefs::MAX_PARTICLES, static_cast<int>(sizeof(Particle)));
    // Any of these lists may have to hold all the particles at once, so each has full length. They
    // carry 4-byte indices into `particleBuffer`, not particles.
    for (Held<ComputeBuffer>* list : {&culledIndirectBuffer, &aliveBuffer[0], &aliveBuffer[1], &deadBuffer})
        *list = Make<ComputeBuffer>(PSDefs::MAX_PARTICLES, IndexSize);
    counterBuffer = Make<ComputeBuffer>(static_cast<int>(std::size(InitialCounters)), IndexSize, BufferKind::Raw);
    indirectBuffer = Make<ComputeBuffer>(PSDefs::INDIRECT_ARGS_COUNT, IndexSize, BufferKind::IndirectArguments);

    std::vector<uint32_t> allDead(PSDefs::MAX_PARTICLES);
    // Writes 0 to 99999, so that each slot of `particleBuffer` is free exactly once. A repeated
    // index would let two particles share a slot.
    std::iota(allDead.begin(), allDead.end(), 0);
    deadBuffer->SetData(allDead);
    counterBuffer->SetData(InitialCounters);
}

Ref<ComputeShader> UniversalParticleSystem::CreateComputeShaders()
{
    GameLog::Debug("[UniversalParticleSystem] CreateComputeShaders");
    // A shader set on the component wins. The game's own is loaded once and kept through disabling
    // and enabling, until `OnDestroy` unloads it.
    if (!m_SystemCS && !loadedShader)
        loadedShader = SharedAssets::Load<ComputeShader>("Shader/ComputeShaders/GpuParticleSystem/ParticleSystemKernel.compute");
    return m_SystemCS ? m_SystemCS : loadedShader;
}

void UniversalParticleSystem::OnEnable()
{
    // Returning here or below leaves `running` empty and the system unregistered, which
    // `OnDisable` recognises.
    if (!CheckSupportGPUParticle()) return;
    const Ref<ComputeShader> shader = CreateComputeShaders();
    if (!shader) return GameLog::Error("[UniversalParticleSystem] the compute shader of {0} is missing", name());
    running.emplace(*shader);
    desc.sizeOverLife.Setup();
    desc.colorOverLife.Setup();
    FlushRenderMesh();
    if (hasStarted) FlushMeshBuffers();  // the buffers are new
    // Comes last, because from here on a camera may call `Dispatch`, which needs the buffers, the
    // ramps and the mesh.
    ParticleRenderSystem::instance().RegisterParticleSystem(*this);
}

void UniversalParticleSystem::Start()
{
    // Set even when the system isn't running, so that a later `OnEnable` fills the mesh buffers
    // itself.
    hasStarted = true;
    FlushMeshBuffers();
}

void UniversalParticleSystem::OnDisable()
{
    if (!running) return;
    // Leaves the render system first, so that no camera reaches this system while its resources
    // go.
    ParticleRenderSystem::instance().UnregisterParticleSystem(*this);
    GameLog::Debug("[UniversalParticleSystem] DisposeResourcesForSystem");
    // `aliveBufferIndex` keeps its value: the next buffers start without living particles, so
    // either list can be the current one.
    running.reset();
    desc.sizeOverLife.Release();
    desc.colorOverLife.Release();
}

void UniversalParticleSystem::OnDestroy()
{
    // The mesh is this component's own copy. It outlives `OnDisable` and is replaced by the next
    // `FlushRenderMesh` or destroyed here.
    DestroyLater(mesh.Get());
    SharedAssets::Unload(loadedShader);
}

void UniversalParticleSystem::FlushMeshBuffers()
{
    if (!running) return;
    GameLog::Debug("[UnvieralParticleSystem] FlushMeshBuffers {0}",
                   desc.emissionMeshRenderer ? desc.emissionMeshRenderer->name() : "null");
    // This is the only place where the static mesh is read, so call it again after changing the
    // emitter. The skinned one is also updated in each step.
    running->meshBuffer.Setup(desc.emissionMeshRenderer.Get());
    running->skinnedMeshBuffer.Update(desc.skinnedMeshRenderer.Get());
}

void UniversalParticleSystem::FlushRenderMesh()
{
    DestroyLater(mesh.Get());
    // Works on a copy, since the vertices are overwritten below and the source mesh may be in use
    // elsewhere.
    mesh = Instantiate((desc.instancedMesh ? desc.instancedMesh : Mesh::Primitive(Primitive::Cube)).Get());
    const Quaternion rotation = Quaternion::Euler(desc.meshRotation);
    std::vector<Vector3> vertices, normals;
    // Size and rotation are baked into the vertices, size first, so changing either in `desc`
    // shows only after another call. With size (2, 1, 1) the vertex (0.5, 0.5, 0.5) becomes (1,
    // 0.5, 0.5) before it is turned.
    for (const Vector3 vertex : mesh->vertices()) vertices.push_back(rotation * Vector3::Scale(vertex, desc.meshSize));
    for (const Vector3 normal : mesh->normals()) normals.push_back(rotation * normal);
    mesh->SetVertices(vertices);
    mesh->SetNormals(normals);
    // The particles' positions are known only on the graphics processor, so a huge box replaces
    // the bounds of the single mesh, which would say nothing about where they are.
    mesh->bounds = Bounds::Of({}, Vector3::One * 10000);
}

void UniversalParticleSystem::UpdateKernelBuffers()
{
    if (!running) return;
    running->counterBuffer->SetData(InitialCounters);
    running->indirectBuffer->SetData(InitialArguments);
}

// ---- One step

bool UniversalParticleSystem::SwitchKernelKeywords()
{
    // A static mesh with kill on and noise off reads [1][1][0], "SpawnMeshKill".
    static constexpr std::string_view spawnKernels[3][2][2] = {
        // by shape, kill and noise
        {{"SpawnSphere", "SpawnSphereNoise"}, {"SpawnSphereKill", "SpawnSphereKillNoise"}},
        {{"SpawnMesh", "SpawnMeshNoise"}, {"SpawnMeshKill", "SpawnMeshKillNoise"}},
        {{"SpawnSkinMesh", "SpawnSkinMeshNoise"}, {"SpawnSkinMeshKill", "SpawnSkinMeshKillNoise"}},
    };
    const Ref<ComputeShader>& shader = m_SystemCS ? m_SystemCS : loadedShader;
    const auto trySwitch = [&](Kernel& kernel, std::string_view name) {
        // Asks before switching, so a missing kernel leaves the earlier one in place and the
        // caller gives up the step.
        const bool exists = shader && shader->HasKernel(name);
        if (exists) kernel.Switch(name);
        return exists;
    };
    // `Scan` is 3 and the table has three rows, so it has no kernel of its own: the spawn kernel
    // stays the last one chosen, "SpawnSphere" at first.
    const bool hasOwnKernel = desc.shape >= 0 && desc.shape < std::ssize(spawnKernels);
    if (hasOwnKernel && !trySwitch(running->spawnKernel, spawnKernels[desc.shape][desc.enableKill][desc.initialNoise.Enable]))
        return false;
    return trySwitch(running->simulateKernel, desc.forceNoise.Enable ? "SimulateNoise" : "SimulateDefault");
}

bool UniversalParticleSystem::Dispatch(CommandBuffer& cmd)
{
    // The test of `running` has to come first, as `SwitchKernelKeywords` uses it unchecked. On
    // false nothing is recorded, and the caller skips the draw too.
    if (!running || !SwitchKernelKeywords()) return false;
    const auto runOnce = [&](const Kernel& kernel) {
        kernel.Bind(cmd, "_CounterBuffer"_id, running->counterBuffer);
        kernel.Bind(cmd, "_IndirectBuffer"_id, running->indirectBuffer);
        kernel.Dispatch(cmd, 1, 1, 1);
    };
    // Recorded before the kernels, which run in the order of recording and read these values.
    FlushComputeUniforms(cmd);
    runOnce(running->initKernel);
    if (desc.shape == Descriptor::SkinnedMesh) running->skinnedMeshBuffer.Update(desc.skinnedMeshRenderer.Get());
    Spawn(cmd);
    Simulate(cmd);
    runOnce(running->finishKernel);
    // Simulation has written the survivors to the other list, so that one becomes current. With
    // index 0, `Spawn` adds to list 0, `Simulate` reads list 0 and fills list 1, and the next step
    // starts from list 1.
    aliveBufferIndex = 1 - aliveBufferIndex;
    return true;
}

const MeshBuffer* UniversalParticleSystem::emitter() const
{
    // Points into `running`, so the result is valid only until `OnDisable`. Sphere and scan give
    // null, and the callers then skip the mesh inputs.
    if (desc.shape == Descriptor::SkinnedMesh) return &running->skinnedMeshBuffer;
    return desc.shape == Descriptor::StaticMesh ? &running->meshBuffer : nullptr;
}

void UniversalParticleSystem::FlushComputeUniforms(CommandBuffer& cmd)
{
    // Plain values are set through this one kernel for all four, while buffers and textures are
    // bound to each kernel that reads them.
    const Kernel& all = running->initKernel;
    const Vector3 origin = transform().position();
    // Reads the old position and stores the new one together, so each call measures from the call
    // before.
    const Vector3 way = origin - std::exchange(prevPos, origin);

    all.Seti(cmd, "_Emission"_id, desc.emission);
    // The draw is indirect, so its index count has to reach the shader, which writes the draw's
    // arguments. `mesh` must exist by now; `OnEnable` makes it before registering.
    all.Seti(cmd, "_DrawMeshIndexedCount"_id, mesh->GetIndexCount(0));
    all.Seti(cmd, "_EmissionShape"_id, desc.shape);
    all.Seti(cmd, "_SizeOverLifeToggle"_id, desc.sizeOverLife.Enable);
    all.Seti(cmd, "_ColorOverLifeToggle"_id, desc.colorOverLife.Enable);

    all.Setf(cmd, "_InheritVelocityMult"_id, desc.inheritVelocity);
    all.Setf(cmd, "_GravityModifier"_id, desc.gravityModifier);
    all.Setf(cmd, "_Jitter"_id, desc.jitter);
    all.Setf(cmd, "_RandomizeDirection"_id, desc.randomizeDirection);
    all.Setf(cmd, "_RandomizeColor"_id, desc.randomizeColor);
    all.Setf(cmd, "_InitialSpeed"_id, desc.initialSpeed);

    all.Set(cmd, "_TimeGlobal"_id,
            Vector4{Time::deltaTime, static_cast<float>(Time::time), static_cast<float>(Time::frameCount), 0});
    all.Set(cmd, "_Origin"_id, WithW(origin));
    all.Set(cmd, "_Mass"_id, WithW(desc.mass.WithZ()));
    all.Set(cmd, "_Lifespan"_id, WithW(desc.lifespan.WithZ()));
    all.Set(cmd, "_Gravity"_id, WithW(PhysicsSettings::gravity));
    // Moving 0.5 units in 0.02 seconds gives 25 units per second. A paused frame has a `deltaTime`
    // of 0 and gets no velocity instead of a division by zero.
    all.Set(cmd, "_InheritedVelocity"_id, WithW(Time::deltaTime > 0 ? way / Time::deltaTime : Vector3::Zero));
    all.Set(cmd, "_EmissionSize"_id, WithW(desc.emissionSize));
    all.Set(cmd, "_StartColor"_id, Vector4{desc.startColor.r, desc.startColor.g, desc.startColor.b, desc.startColor.a});

    all.Set(cmd, "_VelNoiseAmplitude"_id, WithW(desc.initialNoise.NoiseAmplitude));
    all.Set(cmd, "_VelNoiseScale"_id, WithW(desc.initialNoise.NoiseScale));
    all.Set(cmd, "_VelNoiseOffset"_id, desc.initialNoise.NoiseOffset);
    all.Set(cmd, "_VelNoiseOffsetSpeed"_id, desc.initialNoise.NoiseOffsetSpeed);
    all.Set(cmd, "_ForceNoiseAmplitude"_id, WithW(desc.forceNoise.NoiseAmplitude));
    all.Set(cmd, "_ForceNoiseScale"_id, WithW(desc.forceNoise.NoiseScale));
    all.Set(cmd, "_ForceNoiseOffset"_id, desc.forceNoise.NoiseOffset);
    all.Set(cmd, "_ForceNoiseOffsetSpeed"_id, desc.forceNoise.NoiseOffsetSpeed);
    FlushEmitterUniforms(cmd);
}

void UniversalParticleSystem::FlushEmitterUniforms(CommandBuffer& cmd) const
{
    const Kernel& all = running->initKernel;
    // Shapes without a skinned mesh get 1, which replaces a scale left from an earlier shape.
    all.Setf(cmd, "_EmitterMeshLocalScale"_id,
             desc.shape == Descriptor::SkinnedMesh ? running->skinnedMeshBuffer.localScale() : 1);
    if (const MeshBuffer* source = emitter()) {
        all.Seti(cmd, "_EmitterMeshIndexCount"_id, source->triangleCount);
        all.Seti(cmd, "_EmitterHasNormal"_id, source->hasNormal);
        all.Set(cmd, "_EmitterMeshTransform"_id, source->transform);
    }
    if (!desc.enableKill) return;
    const Vector3 normal = desc.scanPlaneNormalDir;
    all.Set(cmd, "_ScanPlane"_id, WithW(normal, Vector3::Dot(desc.scanPlanePosition, normal.Normalized())));
    all.Setf(cmd, "_ScanWidth"_id, desc.scanWidth);
}

void UniversalParticleSystem::Spawn(CommandBuffer& cmd) const
{
    const Kernel& kernel = running->spawnKernel;
    // New particles join the list that `Simulate` reads next, so they are simulated in the step
    // that spawned them.
    kernel.Bind(cmd, "_AliveBuffer_CURRENT"_id, running->aliveBuffer[aliveBufferIndex]);
    kernel.Bind(cmd, "_DeadBuffer"_id, running->deadBuffer);
    kernel.Bind(cmd, "_CounterBuffer"_id, running->counterBuffer);
    kernel.Bind(cmd, "_ParticleBuffer"_id, running->particleBuffer);
    // The slot is filled with plain white whatever the emitter, so no texture of the mesh is read.
    kernel.BindRT(cmd, "_MeshAlbedo"_id, Texture2D::white());
    if (const MeshBuffer* source = emitter()) {
        kernel.Bind(cmd, "_MeshVertexBuffer_POS"_id, source->posBuffer);
        kernel.Bind(cmd, "_MeshVertexBuffer_NRM"_id, source->nrmBuffer);
        kernel.Bind(cmd, "_MeshVertexBuffer_TEX"_id, source->texBuffer);
        kernel.Bind(cmd, "_MeshIndexBuffer"_id, source->idxBuffer);
    }
    // The group counts come from the buffer that "Init" has just written, so the processor never
    // needs to know how many particles are born.
    kernel.DispatchIndirect(cmd, running->indirectBuffer, PSDefs::SpawnArguments);
}

void UniversalParticleSystem::Simulate(CommandBuffer& cmd) const
{
    const Kernel& kernel = running->simulateKernel;
    kernel.Bind(cmd, "_AliveBuffer_CURRENT"_id, running->aliveBuffer[aliveBufferIndex]);
    // Survivors go to the other list because the current one is still being read. Binding the same
    // list twice would overwrite indices not yet visited.
    kernel.Bind(cmd, "_AliveBuffer_NEW"_id, running->aliveBuffer[1 - aliveBufferIndex]);
    kernel.Bind(cmd, "_DeadBuffer"_id, running->deadBuffer);
    kernel.Bind(cmd, "_CounterBuffer"_id, running->counterBuffer);
    kernel.Bind(cmd, "_ParticleBuffer"_id, running->particleBuffer);
    kernel.Bind(cmd, "_CulledIndirectionBuffer"_id, running->culledIndirectBuffer);
    // Both ramps are bound even when they are switched off; the toggles sent with the settings
    // tell the shader whether to use them.
    kernel.BindRT(cmd, "_SizeOverLife"_id, desc.sizeOverLife.Texture());
    kernel.BindRT(cmd, "_ColorOverLife"_id, desc.colorOverLife.Texture());
    // Starts 12 bytes in, past the three 4-byte counts for spawning.
    kernel.DispatchIndirect(cmd, running->indirectBuffer, PSDefs::SimulateArguments);
}

void UniversalParticleSystem::Describe(TypeBuilder<UniversalParticleSystem>& t)
{
    t.Name("QXV3.UniversalParticleSystem.UniversalParticleSystem").Base<Component>();
    // Only what is set from outside is listed. The buffers, the alive index and the mesh copy
    // belong to the running system and are made afresh.
    t.Saved("desc", &UniversalParticleSystem::desc);
    t.Saved<Access::None>("m_SystemCS", &UniversalParticleSystem::m_SystemCS);
}

static const Registered<UniversalParticleSystem> registered;

}
