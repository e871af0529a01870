/*
 * Simulates a line as a chain of particles and draws it. `Init` has to come first: it builds the
 * chain, and it sets the renderer without which `RopePhysicUpdate` and `DrawLine` return at once.
 * An update blends towards a straight line if asked, then sleeps or applies springs, integration
 * and length constraints, and last pays out or reels in at the first particle. `particles_` and
 * `restLengths` change together, with one segment fewer than particles and at least one segment
 * left. Drawing is a separate call that reads the positions.
 */
#include "movement/rope/rope_component.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "core/game_log.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::PhysicRod
{

static constexpr float TO_STRAIGHTLINE_TOLERANCE = 0.001f;
static constexpr float SLEEP_DAMP = 0.6f;
static constexpr int MAX_PARTICLES = 10000, MAX_PASSES = 1000;

void RopeComponent::ChooseQuality(const FishRodData& data, bool isLowQuality)
{
    using enum Quality::PhysicRopeQualityLevel;
    const auto level =
        isLowQuality || !AppFacade::qualityManager ? LEVEL_0_Low : AppFacade::qualityManager->GetRopeQualityLevel();
    quality = level == LEVEL_2_High     ? data.ropeQualityHigh
              : level == LEVEL_1_Median ? data.ropeQualityMedian
                                        : data.ropeQualityLow;
    property = data.particleProperty;
    // The comparisons are written so that a NaN fails them too. Settings and property are replaced
    // together, and the limits bound the memory and the passes of each step.
    if (quality.ropeParticleSegementLength > 0 && quality.ropeParticleMaxCount >= 2 &&
        quality.ropeParticleMaxCount <= MAX_PARTICLES && quality.ropeIterateMaxTime <= MAX_PASSES && property.particleMass > 0)
        return;
    GameLog::LogError("The rope settings of the fishing rod are out of range; using the defaults");
    quality = {};
    property = {};
}

void RopeComponent::Init(GameObject& go, Vector3 initPos, float beginLength, const FishRodData& data, bool isLowQuality)
{
    ChooseQuality(data, isLowQuality);
    actualRopeLength = beginLength;
    ropeChangeSpeed = data.ropeChangeSpeed;
    sleepTime = data.ropeSleepMaxTime;
    idleGravity = std::abs(data.ropeParticleIdleGravity.y);

    regularLength = quality.ropeParticleSegementLength;
    // At least two particles, so that there is a segment. If the quality allows too few, the
    // segments grow instead: a length of 10 at 0.25 asks for 40 particles, and with a maximum of
    // 20 it gets 19 segments of about 0.53.
    int count = std::max(2, Mathx::FloorToInt(beginLength / regularLength));
    if (count > quality.ropeParticleMaxCount) {
        count = quality.ropeParticleMaxCount;
        regularLength = beginLength / static_cast<float>(count - 1);
    }
    particles_.clear();
    // `PayOut` inserts only below this count, so the vector doesn't reallocate while the line
    // grows.
    particles_.reserve(static_cast<size_t>(quality.ropeParticleMaxCount));
    restLengths.reserve(particles_.capacity());
    for (int i = 0; i < count; ++i) particles_.emplace_back(initPos + Vector3::Down * (static_cast<float>(i) * regularLength));
    restLengths.assign(particles_.size() - 1, regularLength);

    if (!material)
        material =
            AppFacade::resManager->LoadAsset<Material>(FishRodConst::PHYSIC_ROPE_MAT_PATH, Manager::LoadSessionKey::InvalidKey);
    // The particles exist by now, so their accessors work even when the line is neither stepped
    // nor drawn.
    if (!material) return;
    line = go.GetComponent<LineRenderer>();
    if (!line) line = go.AddComponent<LineRenderer>();
    line->SetPositionCount(count);
    line->shadowCastingMode = ShadowCasting::Off;
    line->receiveShadows = false;
    line->SetSharedMaterial(material.Get());
    SetLineRenderWidth(data.ropeBeginWide, data.ropeBeginWide);
}

void RopeComponent::Destroy()
{
    if (line) line->SetPositionCount(0);
    line = nullptr;
    if (material && AppFacade::resManager) AppFacade::resManager->UnloadAsset(material, Manager::LoadSessionKey::InvalidKey);
}

void RopeComponent::RopePhysicUpdate(float deltaTime)
{
    if (!line) return;
    if (straightTarget) BlendToStraightLine(deltaTime);
    if (!IsStraight()) {
        // A sleeping rope leaves both ends where they are and lets the particles between them run
        // down without springs or gravity: a speed of 1 becomes 0.6, then 0.36. Returning before
        // `ChangeLength` loses nothing, as only a `STABLE` rope sleeps.
        if (FallsAsleep(deltaTime)) {
            for (RopeParticle& particle : std::span(particles_).subspan(1, particles_.size() - 2)) {
                particle.force = {};
                Integrate(particle, SLEEP_DAMP, Vector3::Zero, deltaTime);
            }
            return;
        }
        Simulate(deltaTime);
    }
    ChangeLength(deltaTime);
}

void RopeComponent::SetLerpToStraightLinelTarget(bool straight)
{
    // Without a blend the rope counts as slack, so asking for slack then does nothing. Repeating
    // the current target doesn't restart its blend either.
    if (straight == (straightTarget == 1.0f)) return;
    straightTarget = straight ? 1.0f : 0.0f;
    straightWeight = 1 - *straightTarget;
}

void RopeComponent::BlendToStraightLine(float deltaTime)
{
    // With steps of 0.02 s the weight covers a fifth of the remaining way each time: 0, 0.2, 0.36,
    // and so on. It only approaches its target, hence the tolerance, which it meets after about 31
    // steps.
    straightWeight = Mathx::Lerp(straightWeight, *straightTarget, 10 * deltaTime);
    const Vector3 first = particles_.front().position;
    const Vector3 step = (particles_.back().position - first) / static_cast<float>(restLengths.size());
    for (size_t i = 0; i < particles_.size(); ++i)
        particles_[i].position = Vector3::Lerp(particles_[i].position, first + step * static_cast<float>(i), straightWeight);
    // Only the blend to slack ends by itself. A straight target stays set, so the particles are
    // put back on the line at each update while the ends move.
    if (straightTarget == 0.0f && straightWeight < TO_STRAIGHTLINE_TOLERANCE) straightTarget.reset();
}

bool RopeComponent::IsStraight() const
{
    return straightTarget == 1.0f && 1 - straightWeight < TO_STRAIGHTLINE_TOLERANCE;
}

bool RopeComponent::FallsAsleep(float deltaTime)
{
    if (curRopeState != ROPE_STATE::STABLE || straightTarget) {
        stillTime = 0;
        return false;
    }
    RopeParticle &first = particles_.front(), &last = particles_.back();
    // Exact equality of the two ends is enough; the middle may still sway. Once asleep, the rope
    // no longer moves its last particle, so it wakes when the owner moves an end, changes the
    // state, starts a blend or calls `SetLength`.
    const bool still = first.position == first.prePosition && last.position == last.prePosition;
    stillTime = still ? stillTime + deltaTime : 0;
    if (still && stillTime > sleepTime) return true;
    first.prePosition = first.position;
    last.prePosition = last.position;
    return false;
}

void RopeComponent::Simulate(float deltaTime)
{
    ApplySprings();
    for (RopeParticle& particle : std::span(particles_).subspan(1))
        Integrate(particle, damp, isUseGravity ? gravity : Vector3::Zero, deltaTime);
    if (isUseSimplePenetrationResolve) return SimplePenetrationResolve();
    // One pass more than the setting: with 3, passes 0 to 3 run, and passes 0 and 2 correct
    // velocities as well as positions.
    for (int pass = 0; pass <= quality.ropeIterateMaxTime; ++pass) ResolveCollision(pass % 2 == 0);
}

void RopeComponent::ApplySprings()
{
    for (size_t i = 0; i < restLengths.size(); ++i) {
        // A segment just paid out has no length and its ends coincide, so it has no direction to
        // pull in.
        if (restLengths[i] <= 0) continue;
        RopeParticle &a = particles_[i], &b = particles_[i + 1];
        const float stiffness =
            property.partcileSpringStiffness + property.partcileSpringStiffnessDist * static_cast<float>(restLengths.size() - i);
        const Vector3 span = b.position - a.position;
        const Vector3 pull = span.Normalized() * (span.Length() - restLengths[i]) * stiffness;
        if (!a.isNotAffectByContactAndSpring) a.force += pull;
        if (!b.isNotAffectByContactAndSpring) b.force -= pull;
    }
}

void RopeComponent::Integrate(RopeParticle& particle, float damping, Vector3 acceleration, float deltaTime) const
{
    const Vector3 force = std::exchange(particle.force, {});  // it doesn't pile up while the owner holds the particle
    if (particle.isKinematic) return;
    acceleration += force / property.particleMass;
    if (!particle.isNotAffectByContactAndSpring) particle.velocity *= damping;
    // The new velocity moves the particle in the same step. The clamp bounds that move: at 20
    // units a second and a step of 0.016 s it is at most 0.32.
    particle.velocity = (particle.velocity + acceleration * deltaTime).ClampLength(property.particleMaxVelocity);
    particle.position += particle.velocity * deltaTime;
}

// The masses are equal and nothing bounces, so each end of a segment takes half of every correction.
void RopeComponent::ResolveCollision(bool resolveVelocity)
{
    // From the free end to the rod. A segment of rest length 0.2 stretched to 0.3 moves each end
    // by 0.05; if one end is held, only half the error goes, which is why several passes run.
    for (size_t i = restLengths.size(); i-- > 0;) {
        RopeParticle &a = particles_[i], &b = particles_[i + 1];
        const Vector3 span = b.position - a.position;
        const float excess = span.Length() - restLengths[i];
        const Vector3 normal = excess > 0 ? span.Normalized() : -span.Normalized();
        // The normal points the way in which `a` has to move, so a negative value means that the
        // error is growing. The impulse cancels just that part, and a segment already recovering
        // keeps its speed.
        const float separating = resolveVelocity ? Vector3::Dot(a.velocity - b.velocity, normal) : 0;
        const Vector3 impulse = normal * (std::max(-separating, 0.0f) / 2), shift = normal * (std::abs(excess) / 2);
        if (!a.isNotAffectByContactAndSpring) {
            a.velocity += impulse;
            a.position += shift;
        }
        if (!b.isNotAffectByContactAndSpring) {
            b.velocity -= impulse;
            b.position -= shift;
        }
    }
}

void RopeComponent::SimplePenetrationResolve()
{
    // From the rod outwards, so each leader already has its final place when its follower is set
    // at the rest length from it.
    for (size_t i = 0; i < restLengths.size(); ++i) {
        RopeParticle& follower = particles_[i + 1];
        if (follower.isNotAffectByContactAndSpring) continue;
        const Vector3 leader = particles_[i].position;
        const Vector3 place = leader + (follower.position - leader).Normalized() * restLengths[i];
        follower.velocity = place - follower.position;
        follower.position = place;
    }
}

void RopeComponent::ChangeLength(float deltaTime)
{
    float change = std::abs(ropeChangeSpeed) * deltaTime;
    // The last step is cut to land on the limit: at length 3 with limit 3.05, a change of 0.1
    // becomes 0.05. The state stays as the owner set it.
    if (ropeChangeLimit) change = std::min(change, std::abs(*ropeChangeLimit - actualRopeLength));
    if (curRopeState == ROPE_STATE::INCREASE) PayOut(change);
    if (curRopeState == ROPE_STATE::DECREASE) ReelIn(change);
}

void RopeComponent::SetLength(float length)
{
    stillTime = 0;  // it may sleep
    // Each turn adds or removes one particle, or stretches all segments.
    for (int turn = 0; turn <= quality.ropeParticleMaxCount; ++turn) {
        const float excess = actualRopeLength - length;
        // What the segments hold beyond their standard length has to go before particles do. With
        // 19 segments of 0.5 and a standard of 0.25, going from 9.5 to 4 first takes off 4.75, and
        // then three turns remove one particle each.
        const float stretch = (regularLength - quality.ropeParticleSegementLength) * static_cast<float>(restLengths.size());
        if (excess < 0) {
            PayOut(-excess);
        } else if (stretch > 0 && excess > stretch) {
            Stretch(-stretch);
            // Set exactly, since a rounding residue above the standard would make `ReelIn` shrink
            // all segments again instead of removing particles.
            regularLength = quality.ropeParticleSegementLength;
        } else if (excess > 0) {
            ReelIn(excess);
        }
    }
}

void RopeComponent::Stretch(float change)
{
    const float share = change / static_cast<float>(restLengths.size());
    actualRopeLength += change;
    regularLength += share;
    for (float& length : restLengths) length += share;
}

void RopeComponent::PayOut(float change)
{
    if (std::ssize(particles_) >= quality.ropeParticleMaxCount) return Stretch(change);
    // The first segment grows to the standard length, then a new particle starts at the rod with
    // an empty segment. What exceeds the room is dropped: with 0.15 of 0.2 filled, a change of 0.1
    // adds 0.05. `actualRopeLength` counts only what was added.
    const float room = quality.ropeParticleSegementLength - restLengths.front();
    actualRopeLength += std::min(change, room);
    restLengths.front() += std::min(change, room);
    if (change < room) return;
    particles_.insert(particles_.begin() + 1, RopeParticle(particles_.front().position));
    restLengths.insert(restLengths.begin(), 0);
}

void RopeComponent::ReelIn(float change)
{
    if (restLengths.size() < 2) return;
    if (regularLength > quality.ropeParticleSegementLength) return Stretch(-change);
    actualRopeLength -= std::min(change, restLengths.front());
    restLengths.front() -= change;
    if (restLengths.front() > 0) return;
    // The second particle goes, as the owner holds the first. At least three exist here, so the
    // free end survives.
    particles_.erase(particles_.begin() + 1);
    restLengths.erase(restLengths.begin());
}

void RopeComponent::AddOuterForce(Vector3 force)
{
    for (RopeParticle& particle : particles_) particle.force += force;
}

void RopeComponent::MoveAlong(Vector3 way)
{
    for (RopeParticle& particle : particles_)
        if (!particle.isKinematic) particle.position += way;
}

void RopeComponent::ResetAllParticleSpeedAndForce()
{
    for (RopeParticle& particle : particles_) particle.velocity = particle.force = gravity;
}

Vector3 RopeComponent::GetLastDir() const
{
    return particles_[particles_.size() - 2].position - particles_.back().position;
}

float RopeComponent::GetLastParticleFallOnGrounTimeCost(Vector3 throwTargetPos) const
{
    const float g = idleGravity * property.particleMass;
    const float v = particles_.back().velocity.y, drop = particles_.back().position.y - throwTargetPos.y;
    // Time to the peak plus the fall from it. With g = 10, v = 5 and a drop of 3.75, the peak is
    // 1.25 higher, which gives 0.5 s up and 1 s down.
    if (v > 0) return v / g + std::sqrt(std::abs(2 * g * (drop + v * v / (2 * g)))) / g;
    return std::sqrt(std::abs(v * v - 2 * g * drop)) / g - 0.05f;
}

void RopeComponent::ActiveLine(bool active)
{
    if (line) line->SetEnabled(active);
}

void RopeComponent::SetLineRenderWidth(float beginWidth, float endWidth)
{
    if (line) line->widthCurve = AnimationCurve{{0, beginWidth}, {1, endWidth}};
}

void RopeComponent::DrawLine()
{
    if (!line) return;
    // A straight line needs only its ends. The last point is set apart from the loop, so with two
    // points it is still the free end and not the second particle.
    const int count = IsStraight() ? 2 : static_cast<int>(particles_.size());
    line->SetPositionCount(count);
    for (int i = 0; i < count - 1; ++i) line->SetPosition(i, particles_[static_cast<size_t>(i)].position);
    line->SetPosition(count - 1, particles_.back().position);
}

}
