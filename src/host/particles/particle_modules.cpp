#include "host/particles/particle_modules.h"

#include "host/object/describe.h"

namespace host
{

void ParticleMain::Describe(TypeBuilder<ParticleMain>& t)
{
    t.Name("Host.ParticleMain");
    t.Saved("duration", &ParticleMain::duration);
    t.Saved("loop", &ParticleMain::loop);
    t.Saved("autoPlay", &ParticleMain::autoPlay);
    t.Saved("startLifetime", &ParticleMain::startLifetime);
    t.Saved("startSpeed", &ParticleMain::startSpeed);
    t.Saved("startSize", &ParticleMain::startSize);
    t.Saved("startSizeY", &ParticleMain::startSizeY);
    t.Saved("startSizeZ", &ParticleMain::startSizeZ);
    t.Saved("startSize3D", &ParticleMain::startSize3D);
    t.Saved("startRotation", &ParticleMain::startRotation);
    t.Saved("startRotationX", &ParticleMain::startRotationX);
    t.Saved("startRotationY", &ParticleMain::startRotationY);
    t.Saved("startRotation3D", &ParticleMain::startRotation3D);
    t.Saved("startColor", &ParticleMain::startColor);
    t.Saved("simulationSpeed", &ParticleMain::simulationSpeed);
    t.Saved("maxParticles", &ParticleMain::maxParticles);
    t.Saved("flipRotation", &ParticleMain::flipRotation);
    t.Saved("ringBufferMode", &ParticleMain::ringBufferMode);
    t.Saved("worldSpace", &ParticleMain::worldSpace);
}

void ParticleBurst::Describe(TypeBuilder<ParticleBurst>& t)
{
    t.Name("Host.ParticleBurst");
    t.Saved("time", &ParticleBurst::time);
    t.Saved("count", &ParticleBurst::count);
    t.Saved("cycles", &ParticleBurst::cycles);
    t.Saved("interval", &ParticleBurst::interval);
}

void ParticleEmission::Describe(TypeBuilder<ParticleEmission>& t)
{
    t.Name("Host.ParticleEmission");
    t.Saved("enabled", &ParticleEmission::enabled);
    t.Saved("rateOverTime", &ParticleEmission::rateOverTime);
    t.Saved("rateOverDistance", &ParticleEmission::rateOverDistance);
    t.Saved("bursts", &ParticleEmission::bursts);
}

void ParticleShape::Describe(TypeBuilder<ParticleShape>& t)
{
    t.Name("Host.ParticleShape");
    t.Saved("enabled", &ParticleShape::enabled);
    t.Saved("radius", &ParticleShape::radius);
    t.Saved("position", &ParticleShape::position);
    t.Saved("rotation", &ParticleShape::rotation);
}

void ColorOverLifetime::Describe(TypeBuilder<ColorOverLifetime>& t)
{
    t.Name("Host.ColorOverLifetime");
    t.Saved("enabled", &ColorOverLifetime::enabled);
    t.Saved("color", &ColorOverLifetime::color);
}

void VelocityOverLifetime::Describe(TypeBuilder<VelocityOverLifetime>& t)
{
    t.Name("Host.VelocityOverLifetime");
    t.Saved("enabled", &VelocityOverLifetime::enabled);
    t.Saved("x", &VelocityOverLifetime::x);
    t.Saved("y", &VelocityOverLifetime::y);
    t.Saved("z", &VelocityOverLifetime::z);
}

static const Registered<ParticleMain, ParticleBurst, ParticleEmission, ParticleShape, ColorOverLifetime, VelocityOverLifetime>
    registered;

}
