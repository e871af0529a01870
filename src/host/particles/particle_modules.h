#pragma once

#include "host/particles/particle_values.h"

#include <vector>

namespace host
{

/// What becomes of particles at the end of their life: they go, or they stay until their place is needed.
enum class RingBufferMode : int { Disabled, PauseUntilReplaced };

struct ParticleMain {
    float simulationSpeed = 1;
    bool worldSpace = false;
    float duration = 5;
    bool loop = true;
    bool autoPlay = true;  // starts when it becomes active
    ParticleValue startLifetime{5}, startSpeed{5};
    ParticleValue startSize{1}, startSizeY{1}, startSizeZ{1};     // the latter two only with `startSize3D`
    ParticleValue startRotation, startRotationX, startRotationY;  // in radians, about z; X and Y only with `startRotation3D`
    bool startSize3D = false, startRotation3D = false;
    ParticleColor startColor;
    int maxParticles = 1000;
    float gravity = 0;       // so many times that of the earth
    float flipRotation = 0;  // the part of them that turns the other way
    RingBufferMode ringBufferMode = RingBufferMode::Disabled;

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

/// The places where particles start: a ball, which they leave away from its middle; a disc, which they leave along its z in a
/// cone; or a box, which they leave along its z.
struct ParticleShape {
    enum Kind : int { Ball, Cone, Box };

    bool enabled = true;
    Kind kind = Ball;
    float radius = 1, angle = 25;  // of the ball and the disc; of the cone's sides, in degrees
    Vector3 size = Vector3::One;   // of the box
    Vector3 position, rotation;

    static void Describe(TypeBuilder<ParticleShape>& t);
};

struct ColorOverLifetime {
    bool enabled = false;
    ParticleColor color;

    static void Describe(TypeBuilder<ColorOverLifetime>& t);
};

struct SizeOverLifetime {
    bool enabled = false;
    ParticleValue size{1};  // times the size at the start

    static void Describe(TypeBuilder<SizeOverLifetime>& t);
};

struct RotationOverLifetime {
    bool enabled = false;
    ParticleValue z;  // radians a second

    static void Describe(TypeBuilder<RotationOverLifetime>& t);
};

/// The texture has several pictures in rows from the top, of which a particle shows one after the other.
struct TextureSheet {
    bool enabled = false;
    int columns = 1, rows = 1;
    ParticleValue frame{1, AnimationCurve::Linear(0, 0, 1, 1)};  // 0 to 1 from the first picture to the last
    float cycles = 1;

    /// The picture's place: left, bottom, right, top.
    Vector4 Uv(float age, float chance) const;
    static void Describe(TypeBuilder<TextureSheet>& t);
};

/// A ribbon behind each particle, along the way that it has flown.
struct ParticleTrails {
    bool enabled = false;
    float seconds = 0.3f;  // of the flight that it shows
    float width = 0.5f;    // times the particle's own

    static void Describe(TypeBuilder<ParticleTrails>& t);
};

struct VelocityOverLifetime {
    bool enabled = false;
    ParticleValue x, y, z;

    static void Describe(TypeBuilder<VelocityOverLifetime>& t);
};

}
