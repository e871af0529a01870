/*
 * Tells the type system under which string keys the tuning of rods and lines is saved. Each
 * `Describe` names its type and pairs keys with member pointers, and `FishRodData` holds members
 * of the two smaller types, which are described separately. A static object at the end registers
 * all three types together.
 */
#include "movement/rope/fish_rod_data.h"

#include "host/object/describe.h"

namespace Draxen::PhysicRod
{

void ParticleProperty::Describe(TypeBuilder<ParticleProperty>& t)
{
    t.Name("Draxen.PhysicRod.ParticleProperty");
    t.Saved("particleMass", &ParticleProperty::particleMass);
    t.Saved("particleMaxVelocity", &ParticleProperty::particleMaxVelocity);
    // Key and member are spelled alike, but the compiler checks only the member pointer: a typo in
    // the string still builds, and renaming the member leaves the key behind.
    t.Saved("partcileSpringStiffness", &ParticleProperty::partcileSpringStiffness);
    t.Saved("partcileSpringStiffnessDist", &ParticleProperty::partcileSpringStiffnessDist);
}

void RopeQualitySetting::Describe(TypeBuilder<RopeQualitySetting>& t)
{
    t.Name("Draxen.PhysicRod.RopeQualitySetting");
    t.Saved("ropeIterateMaxTime", &RopeQualitySetting::ropeIterateMaxTime);
    t.Saved("ropeParticleMaxCount", &RopeQualitySetting::ropeParticleMaxCount);
    t.Saved("ropeParticleSegementLength", &RopeQualitySetting::ropeParticleSegementLength);
}

void FishRodData::Describe(TypeBuilder<FishRodData>& t)
{
    t.Name("Draxen.PhysicRod.FishRodData").Base<DataAsset>();
    t.Saved("MIN_SIMULATE_STEP", &FishRodData::MIN_SIMULATE_STEP);
    t.Saved("rodSpringK", &FishRodData::rodSpringK);
    t.Saved("rodSpringFric", &FishRodData::rodSpringFric);
    t.Saved("rodOuterForce", &FishRodData::rodOuterForce);
    t.Saved("rodBendSpeed", &FishRodData::rodBendSpeed);
    t.Saved("ropeDistanceDivWhenFishTigh", &FishRodData::ropeDistanceDivWhenFishTigh);
    t.Saved("ropeBeginWide", &FishRodData::ropeBeginWide);
    t.Saved("ropeThrowEndWide", &FishRodData::ropeThrowEndWide);
    t.Saved("ropeChangeSpeed", &FishRodData::ropeChangeSpeed);
    t.Saved("ropeSleepMaxTime", &FishRodData::ropeSleepMaxTime);
    t.Saved("ropeParticleIdleDamp", &FishRodData::ropeParticleIdleDamp);
    t.Saved("ropeParticleFishDamp", &FishRodData::ropeParticleFishDamp);
    t.Saved("ropeParticleIdleGravity", &FishRodData::ropeParticleIdleGravity);
    t.Saved("ropeParticleFishGravity", &FishRodData::ropeParticleFishGravity);
    // `RopeComponent` copies one of these three settings in its `Init`, so a later change to them
    // reaches a line only at its next `Init`.
    t.Saved("ropeQualityHigh", &FishRodData::ropeQualityHigh);
    t.Saved("ropeQualityMedian", &FishRodData::ropeQualityMedian);
    t.Saved("ropeQualityLow", &FishRodData::ropeQualityLow);
    t.Saved("particleProperty", &FishRodData::particleProperty);
}

// A namespace-scope object, so it is built during static initialization without a call. A further
// type described here has to join the list.
static const Registered<ParticleProperty, RopeQualitySetting, FishRodData> registered;

}
