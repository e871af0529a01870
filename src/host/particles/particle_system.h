#pragma once

#include "host/particles/particle_modules.h"
#include "host/scene/component.h"

#include <optional>
#include <span>
#include <vector>

namespace host
{

enum class ParticleState : int { Stopped, Playing, Paused };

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

/// Emits particles that fly and age. The modules may be changed at any time. While nobody asks for its particles, it works out
/// only a few times a second what has become of them.
class ParticleSystem : public Component
{
private:
    float waiting = 0;  // for so long, in its own time, nothing has moved

public:
    ParticleMain main;
    ParticleEmission emission;
    ParticleShape shape;
    ColorOverLifetime colorOverLifetime;
    SizeOverLifetime sizeOverLifetime;
    RotationOverLifetime rotationOverLifetime;
    VelocityOverLifetime velocityOverLifetime;
    TextureSheet textureSheet;
    ParticleTrails trails;
    Vector4 customData;  // what the shader gets with each particle
    uint32_t randomSeed = 0;
    bool autoRandomSeed = true;

    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    void Stop(bool withChildren = true, bool clear = false);  // what lives ages on, unless it is cleared
    void Clear(bool withChildren = true);
    void Emit(int count) { Emit(EmitParams(), count); }
    void Emit(const EmitParams& params, int count);

    ParticleState state() { return CatchUp(), state_; }
    float time() { return CatchUp(), time_; }  // since it began to play, within its duration
    int particleCount() { return static_cast<int>(living().size()); }
    std::span<const Particle> living() { return CatchUp(), particles; }
    Bounds bounds();  // around all particles, in the space of the simulation, as far as they may have got
    int ReadParticles(std::span<Particle> to);
    void WriteParticles(std::span<const Particle> from);
    Color ColorOf(const Particle& particle) const;
    Vector3 SizeOf(const Particle& particle) const;
    Vector3 VelocityOf(const Particle& particle, float age) const;
    static float AgeOf(const Particle& particle);                        // from 0 to 1 over its life
    Vector3 PlaceBefore(const Particle& particle, float seconds) const;  // about where it was, in the space of the simulation

    static void UpdateAll();  // the enabled ones
    static void Describe(TypeBuilder<ParticleSystem>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    template <class F>
    void Each(bool withChildren, F&& act);
    void CatchUp();
    void RemoveAll();
    void Advance(float seconds);
    void Move(Particle& particle, float seconds) const;
    void EmitDue(float seconds);
    void EmitBetween(float from, float to);
    void EmitWhole(float& amount, float seconds);
    int MakeRoom(int count);
    void Add(const EmitParams& params);
    void AddEarlier(float seconds);
    void FindStart(Vector3& place, Vector3& direction);
    float Duration() const { return main.duration > 0.01f ? main.duration : 0.01f; }  // of a round
    float Chance();

    std::vector<Particle> particles;  // the oldest first
    ParticleState state_ = ParticleState::Stopped;
    float time_ = 0;
    float due = 0, dueByDistance = 0;  // parts of a particle
    Vector3 lastPosition, pace;        // of the system in the world: after the last step, and a second during it
    uint32_t random = 1;

    // when it was last worked out
    Bounds seen;
    float fastest = 0;
    bool areBoundsStale = true;
    inline static std::vector<ParticleSystem*> all;
};

}
