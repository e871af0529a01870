/*
 * Records the step and the draw of each registered particle system into one command buffer, filled
 * anew whenever a camera is about to cull. The first system to register adds the camera listener;
 * the last to leave removes it and releases the buffer.
 */
#include "effects/gpu_particles/particle_render_system.h"

#include "effects/gpu_particles/universal_particle_system.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "render/property_id.h"

namespace QXV3::UniversalParticleSystem
{

using Draxen::operator""_id;

ParticleRenderSystem& ParticleRenderSystem::instance()
{
    static ParticleRenderSystem& system = *new ParticleRenderSystem;  // components may end after the statics
    return system;
}

void ParticleRenderSystem::RegisterParticleSystem(UniversalParticleSystem& system)
{
    if (systems.empty()) preCullListener = Camera::onPreCull.Add([](Camera& camera) { instance().OnPreCullCamera(camera); });
    systems.push_back(&system);
}

void ParticleRenderSystem::UnregisterParticleSystem(UniversalParticleSystem& system)
{
    // An unknown system erases nothing and returns here, so the listener can't be removed twice.
    if (std::erase(systems, Ref(&system)) == 0 || !systems.empty()) return;
    commands.Release();
    Camera::onPreCull.Remove(preCullListener);
}

void ParticleRenderSystem::OnPreCullCamera(Camera& camera)
{
    if (camera.kind == CameraKind::Preview) return;
    CommandBuffer& cmd = commands.buffer();
    // Without this the commands recorded for the previous camera would run again.
    cmd.Clear();
    commands.AttachTo(&camera);
    for (const Ref<UniversalParticleSystem>& system : systems) {
        if (system->Dispatch(cmd)) RenderSingleSystem(cmd, *system);
    }
}

void ParticleRenderSystem::RenderSingleSystem(CommandBuffer& cmd, const UniversalParticleSystem& system)
{
    // The step is already recorded by now, so a system with drawing switched off still moves its
    // particles.
    if (!system.desc.enableRender || !system.desc.renderMaterial) return;
    block.SetBuffer("_ParticleBuffer"_id, system.particleBuffer().Get());
    block.SetBuffer("_CulledIndirectionBuffer"_id, system.culledIndirectBuffer().Get());
    cmd.DrawMeshInstancedIndirect(system.renderMesh().Get(), 0, system.desc.renderMaterial.Get(), 0,
                                  system.indirectBuffer().Get(), PSDefs::DrawArguments, &block);
}

}
