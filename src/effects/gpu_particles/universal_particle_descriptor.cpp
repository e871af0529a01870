/*
 * Lists the keys under which an author's particle settings are saved, each tied to its field.
 * There is no logic here: `UniversalParticleSystem` reads the fields when it steps, and a new
 * setting has to be added both to the struct and to this list to be kept.
 */
#include "effects/gpu_particles/universal_particle_descriptor.h"

#include "host/object/describe.h"

namespace QXV3::UniversalParticleSystem
{

void UniversalParticleDescriptor::Describe(TypeBuilder<UniversalParticleDescriptor>& t)
{
    using T = UniversalParticleDescriptor;
    t.Name("QXV3.UniversalParticleSystem.UniversalParticleDescriptor");
    t.Saved("mass", &T::mass);
    t.Saved("lifespan", &T::lifespan);
    t.Saved("preWarmFrames", &T::preWarmFrames);
    t.Saved("inheritVelocity", &T::inheritVelocity);
    t.Saved("emitterVelocity", &T::emitterVelocity);
    t.Saved("gravityModifier", &T::gravityModifier);
    // Saved as a plain number, so the order of the `Shape` values is part of the saved data: 2
    // means `SkinnedMesh`. The table of spawn kernels is indexed by the same numbers.
    t.Saved("shape", &T::shape);
    t.Saved("emission", &T::emission);
    t.Saved("initialSpeed", &T::initialSpeed);
    t.Saved("enableKill", &T::enableKill);
    t.Saved("killType", &T::killType);
    t.Saved("scanPlanePosition", &T::scanPlanePosition);
    t.Saved("scanPlaneNormalDir", &T::scanPlaneNormalDir);
    t.Saved("scanWidth", &T::scanWidth);
    t.Saved("jitter", &T::jitter);
    t.Saved("randomizeDirection", &T::randomizeDirection);
    t.Saved("alignToInitialDirection", &T::alignToInitialDirection);
    t.Saved("emissionSize", &T::emissionSize);
    t.Saved("scatterVolume", &T::scatterVolume);
    t.Saved("emissionMeshRenderer", &T::emissionMeshRenderer);
    t.Saved("skinnedMeshRenderer", &T::skinnedMeshRenderer);
    t.Saved("sizeOverLife", &T::sizeOverLife);
    t.Saved("startColor", &T::startColor);
    t.Saved("colorOverLife", &T::colorOverLife);
    t.Saved("randomizeColor", &T::randomizeColor);
    t.Saved("useMeshEmitterColor", &T::useMeshEmitterColor);
    // The noises and ramps are nested objects, whose own `Describe` decides which of their fields
    // are kept.
    t.Saved("initialNoise", &T::initialNoise);
    t.Saved("forceNoise", &T::forceNoise);
    t.Saved("enableForceField", &T::enableForceField);
    t.Saved("externalForces", &T::externalForces);
    t.Saved("renderMaterial", &T::renderMaterial);
    t.Saved("instancedMesh", &T::instancedMesh);
    t.Saved("meshSize", &T::meshSize);
    t.Saved("meshRotation", &T::meshRotation);
    t.Saved("enableRender", &T::enableRender);
}

// Registers the type while the program's static objects are built, so nothing has to call it.
static const Registered<UniversalParticleDescriptor> registered;

}
