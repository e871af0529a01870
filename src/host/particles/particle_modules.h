#pragma once

#include "host/particles/particle_values.h"

#include <vector>

namespace host
{

/// What becomes of particles at the end of their life: they go, or they stay until their place is needed.
enum class RingBufferMode : int { Disabled, PauseUntilReplaced };

struct ParticleMain {
    float duration = 5;
    bool loop = true;
    bool autoPlay = true;  // starts when it becomes active
    ParticleValue startLifetime{5}, startSpeed{5};
    ParticleValue startSize{1}, startSizeY{1}, startSizeZ{1};     // the latter two only with `startSize3D`
    ParticleValue startRotation, startRotationX, startRotationY;  // in radians, about z; X and Y only with `startRotation3D`
    bool startSize3D = false, startRotation3D = false;
    ParticleColor startColor;
    float simulationSpeed = 1;
    int maxParticles = 1000;
    float flipRotation = 0;
    RingBufferMode ringBufferMode = RingBufferMode::Disabled;
    bool worldSpace = false;

    static void Describe(TypeBuilder<ParticleMain>& t);
};

struct ParticleBurst {
    float time = 0;
    ParticleValue count{30};
    int cycles = 1;  // 0: for ever
    float interval = 0.01f;

    static void Describe(TypeBuilder<ParticleBurst>& t);
};

struct ParticleEmission {
    bool enabled = true;
    ParticleValue rateOverTime{10}, rateOverDistance;
    std::vector<ParticleBurst> bursts;

    float rateOverTimeMultiplier() const { return rateOverTime.scale(); }
    void SetRateOverTimeMultiplier(float multiplier) { rateOverTime.SetScale(multiplier); }

    static void Describe(TypeBuilder<ParticleEmission>& t);
};

/// A ball of places to start from, away from its middle.
struct ParticleShape {
    bool enabled = true;
    float radius = 1;
    Vector3 position, rotation;

    static void Describe(TypeBuilder<ParticleShape>& t);
};

struct ColorOverLifetime {
    bool enabled = false;
    ParticleColor color;

    static void Describe(TypeBuilder<ColorOverLifetime>& t);
};

struct VelocityOverLifetime {
    bool enabled = false;
    ParticleValue x, y, z;

    static void Describe(TypeBuilder<VelocityOverLifetime>& t);
};

}
