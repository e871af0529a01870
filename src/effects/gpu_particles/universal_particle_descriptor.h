#pragma once

#include "effects/gpu_particles/ramps.h"

namespace QXV3::UniversalParticleSystem
{

/// What an author sets on a particle system of the graphics processor.
struct UniversalParticleDescriptor {
    enum Shape : int { Sphere, StaticMesh, SkinnedMesh, Scan };

    bool enableScanEffect() const { return shape == Scan; }
    bool ValidateChanges() const { return true; }

    // ---- Emission
    int shape = Sphere;
    int emission = 0;
    Vector3 emissionSize;
    Ref<MeshRenderer> emissionMeshRenderer;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    Vector2 mass, lifespan;
    float initialSpeed = 0, inheritVelocity = 0, jitter = 0, randomizeDirection = 0;
    NoiseTexture initialNoise;
    bool enableKill = false;  // by the scan plane
    Vector3 scanPlanePosition, scanPlaneNormalDir;
    float scanWidth = 0;

    // ---- Over a particle's life
    float gravityModifier = 0;
    NoiseTexture forceNoise;
    CurveRamp sizeOverLife;
    Color startColor;
    float randomizeColor = 0;
    ColorRamp colorOverLife;

    // ---- Drawing
    bool enableRender = false;
    Ref<Material> renderMaterial;
    Ref<Mesh> instancedMesh;  // a cube without one
    Vector3 meshSize, meshRotation;

    // ---- Kept in assets, not applied
    int preWarmFrames = 0, emitterVelocity = 0, killType = 0;
    bool alignToInitialDirection = false, useMeshEmitterColor = false, enableForceField = false;
    float scatterVolume = 0;
    std::vector<Ref<Component>> externalForces;

    static void Describe(TypeBuilder<UniversalParticleDescriptor>& t);
};

}
