#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/data_asset.h"

namespace Draxen::PhysicRod
{

/// What the particles and springs of a rope are like.
struct ParticleProperty {
    float particleMass = 1;
    float particleMaxVelocity = 20;
    float partcileSpringStiffness = 100;
    float partcileSpringStiffnessDist = 100;  // added for each spring from the free end to the rod

    static void Describe(TypeBuilder<ParticleProperty>& t);
};

/// How finely a rope is simulated.
struct RopeQualitySetting {
    int ropeIterateMaxTime = 3;  // constraint passes after the first
    int ropeParticleMaxCount = 20;
    float ropeParticleSegementLength = 0.2f;

    static void Describe(TypeBuilder<RopeQualitySetting>& t);
};

/// The tuning of all fishing rods and their lines.
class FishRodData : public DataAsset
{
public:
    float MIN_SIMULATE_STEP = 0.016666f;  // the longest step of the rope, in seconds
    float rodSpringK = 200, rodSpringFric = 0.6f;
    float rodOuterForce = 1;                // of the line's inertia
    float rodBendSpeed = 5;                 // not read
    float ropeDistanceDivWhenFishTigh = 2;  // the distance to the float, over this, is the line's length
    float ropeBeginWide = 0.006f, ropeThrowEndWide = 0.015f;
    float ropeChangeSpeed = 5;
    float ropeSleepMaxTime = 2;
    float ropeParticleIdleDamp = 0.95f, ropeParticleFishDamp = 0.65f;
    Vector3 ropeParticleIdleGravity{0, -10, 0}, ropeParticleFishGravity{0, -10, 0};
    RopeQualitySetting ropeQualityHigh, ropeQualityMedian, ropeQualityLow;
    ParticleProperty particleProperty;

    static void Describe(TypeBuilder<FishRodData>& t);
};

}
