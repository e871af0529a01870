#pragma once

#include "movement/rope/fish_rod_data.h"

#include <optional>
#include <span>

namespace Draxen::PhysicRod
{

enum class ROPE_STATE : int { STABLE, INCREASE, DECREASE };

/// One point of a rope.
struct RopeParticle {
    Vector3 position, velocity, force;
    Vector3 prePosition;                         // at the last check for stillness
    bool isNotAffectByContactAndSpring = false;  // nor damped
    bool isKinematic = false;                    // not integrated: the owner places it

    explicit RopeParticle(Vector3 position) : position(position), prePosition(position) {}
};

/// A fishing line: particles of equal mass joined by springs that also act as rigid rods. The owner holds the first particle,
/// and the line pays out and reels in at that end.
class RopeComponent
{
public:
    /// The line hangs straight down and is drawn on `go`. Without its material it is neither stepped nor drawn.
    void Init(GameObject& go, Vector3 initPos, float beginLength, const FishRodData& data, bool isLowQuality);
    void Destroy();

    void RopePhysicUpdate(float deltaTime);
    void AddOuterForce(Vector3 force);
    void MoveAlong(Vector3 way);           // all but what floats
    void ResetAllParticleSpeedAndForce();  // both to the gravity
    void SetLerpToStraightLinelTarget(bool straight);
    void SetLength(float length);  // at once, as far as the rope can be reeled

    std::span<const RopeParticle> particles() const { return particles_; }
    RopeParticle& GetFirstParticle() { return particles_.front(); }
    RopeParticle& GetLastParticle() { return particles_.back(); }
    Vector3 GetLastDir() const;  // from the free end to the particle before it
    float GetLastParticleFallOnGrounTimeCost(Vector3 throwTargetPos) const;

    void ActiveLine(bool active);
    void SetLineRenderWidth(float beginWidth, float endWidth);
    void DrawLine();

    ROPE_STATE curRopeState = ROPE_STATE::STABLE;
    float ropeChangeSpeed = 5;             // units a second
    std::optional<float> ropeChangeLimit;  // the length that the next change must not pass
    float actualRopeLength = 5;
    bool isUseGravity = true;
    bool isUseSimplePenetrationResolve = false;  // each particle just follows the one before it
    float damp = 0.95f;                          // of the velocity, each step
    Vector3 gravity{0, -9.8f, 0};

private:
    void ChooseQuality(const FishRodData& data, bool isLowQuality);
    void BlendToStraightLine(float deltaTime);
    bool IsStraight() const;
    bool FallsAsleep(float deltaTime);
    void Simulate(float deltaTime);
    void ApplySprings();
    void Integrate(RopeParticle& particle, float damping, Vector3 acceleration, float deltaTime) const;
    void ResolveCollision(bool resolveVelocity);
    void SimplePenetrationResolve();
    void ChangeLength(float deltaTime);
    void Stretch(float change);
    void PayOut(float change);
    void ReelIn(float change);

    std::vector<RopeParticle> particles_;
    std::vector<float> restLengths;  // segment i joins the particles i and i + 1
    float regularLength = 0;         // of a segment; above the quality's once all particles are in use
    ParticleProperty property;
    RopeQualitySetting quality;
    float idleGravity = 0;
    float sleepTime = 0, stillTime = 0;
    std::optional<float> straightTarget;  // 1 straight, 0 slack; none without a blend
    float straightWeight = 0;
    Ref<LineRenderer> line;
    Ref<Material> material;
};

}
