/*
 * Registers the mobile particle component and its two settings modules with the names their fields
 * are saved under, and gives out the one manager.
 */
#include "effects/gpu_particles/mobile_particle_system.h"

#include "host/object/describe.h"

namespace QXV3::MobileParticleSystem
{

MobileParticleManager& MobileParticleManager::instance()
{
    static MobileParticleManager manager;
    // Set on each call, so that `hasInstance` can answer without creating the manager.
    isCreated = true;
    return manager;
}

void MainModule::Describe(TypeBuilder<MainModule>& t)
{
    t.Name("QXV3.MobileParticleSystem.MainModule");
    // The string is the key in saved data; respelling it would lose values stored under it.
    t.Saved("enbale", &MainModule::enbale);
    t.Saved("lengthInSec", &MainModule::lengthInSec);
}

void EmissionModule::Describe(TypeBuilder<EmissionModule>& t)
{
    t.Name("QXV3.MobileParticleSystem.EmissionModule");
    t.Saved("emissionRate", &EmissionModule::emissionRate);
}

void MobileParticleSystem::Describe(TypeBuilder<MobileParticleSystem>& t)
{
    t.Name("QXV3.MobileParticleSystem.MobileParticleSystem").Base<Component>();
    t.Saved("main", &MobileParticleSystem::main);
    t.Saved("emission", &MobileParticleSystem::emission);
}

static const Registered<MainModule, EmissionModule, MobileParticleSystem> registered;

}
