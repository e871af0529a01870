#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/render/materials/property_values.h"

namespace QXV3::UniversalParticleSystem
{

class UniversalParticleSystem;

/// Steps and draws all running systems after the transparent objects, once for each camera.
class ParticleRenderSystem
{
public:
    static ParticleRenderSystem& instance();

    void RegisterParticleSystem(UniversalParticleSystem& system);
    void UnregisterParticleSystem(UniversalParticleSystem& system);

private:
    void OnPreCullCamera(Camera& camera);
    void RenderSingleSystem(CommandBuffer& cmd, const UniversalParticleSystem& system);

    std::vector<Ref<UniversalParticleSystem>> systems;
    Draxen::Game::CameraCommands commands{"Render Universal Particle System", CameraEvent::AfterForwardAlpha};
    PropertyValues block;  // each draw takes a copy
    int preCullListener = 0;
};

}
