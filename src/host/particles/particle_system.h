#pragma once

#include "host/particles/particle_values.h"
#include "host/scene/component.h"

#include <optional>
#include <span>
#include <vector>

namespace host
{

enum class ParticleState : int { Stopped, Playing, Paused };

/// What becomes of particles at the end of their life: they go, or they stay until their place is needed.
enum class RingBufferMode : int { Disabled, PauseUntilReplaced };

struct Particle {
    Vector3 position, velocity;         // in the space of the simulation
    Vector3 rotation, angularVelocity;  // in degrees
    Vector3 startSize = Vector3::One;
    Color startColor = Color::White;
    float startLifetime = 0, remainingLifetime = 0;
    float chance = 0;  // where it lies between two values that change over its life
};

/// How a script wants its particles. What is missing comes from the system.
struct EmitParams {
    std::optional<Vector3> position, velocity, rotation3D, startSize3D;
    std::optional<float> rotation, startSize, startLifetime;
    std::optional<Color> startColor;
    bool applyShapeToPosition = false;
};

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

/// Emits particles that fly straight on and age. The modules may be changed at any time.
class ParticleSystem : public Component
{
public:
    ParticleMain main;
    ParticleEmission emission;
    ParticleShape shape;
    ColorOverLifetime colorOverLifetime;
    VelocityOverLifetime velocityOverLifetime;
    Vector4 customData;  // what the shader gets with each particle
    uint32_t randomSeed = 0;
    bool autoRandomSeed = true;

    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    void Stop(bool withChildren = true, bool clear = false);  // what lives ages on, unless it is cleared
    void Clear(bool withChildren = true);
    void Emit(int count) { Emit(EmitParams(), count); }
    void Emit(const EmitParams& params, int count);

    ParticleState state() const { return state_; }
    float time() const { return time_; }  // since it began to play, within its duration
    int particleCount() const { return static_cast<int>(particles.size()); }
    Bounds bounds() const;  // around all particles, in the space of the simulation
    int ReadParticles(std::span<Particle> to) const;
    void WriteParticles(std::span<const Particle> from);
    Color ColorOf(const Particle& particle) const;

    static void Describe(TypeBuilder<ParticleSystem>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    template <class F>
    void Each(bool withChildren, F&& act);
    static void AdvanceAll();
    void Advance(float seconds);
    void Age(float seconds);
    void EmitDue(float seconds);
    void EmitBetween(float from, float to);
    void Add(const EmitParams& params);
    float Duration() const { return main.duration > 0.01f ? main.duration : 0.01f; }  // of a round
    float Chance();

    std::vector<Particle> particles;  // the oldest first
    ParticleState state_ = ParticleState::Stopped;
    float time_ = 0;
    float due = 0, dueByDistance = 0;  // parts of a particle
    Vector3 lastPosition;
    uint32_t random = 1;
    static const int hook;
};

}
