#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

#include <array>
#include <string>
#include <vector>

namespace host
{

/// How a chain of bones would swing.
struct DynamicBoneMaterial {
    float damping = 0.1f, elasticity = 0.1f, stiffness = 0.1f, inert = 0, friction = 0, radius = 0;
    Vector3 gravity, force;

    static void Describe(TypeBuilder<DynamicBoneMaterial>& t);
};

class DynamicBoneProperty : public DataAsset
{
public:
    DynamicBoneMaterial material;

    static void Describe(TypeBuilder<DynamicBoneProperty>& t);
};

/// Keeps chains from passing through a body.
class DynamicBoneCollider : public Component
{
public:
    int colliderType = 0;  // capsule 0, plane 1
    int direction = 1;     // x 0, y 1, z 2
    int bound = 0;         // outside 0, inside 1
    Vector3 center;
    float radius = 0.5f, radiusEnd = 0, height = 0;
    float radiuScale = 1;

    static void Describe(TypeBuilder<DynamicBoneCollider>& t);
};

/// What an outfit, water and the interface change about a chain.
struct DynamicBoneTuning {
    Ref<Transform> root;
    DynamicBoneMaterial material;  // as last copied from a property
    int vituralParticleCount = 0;
    float horiVituralParticleWidth = 0;
    Vector3 horiVirtualDirection;
    int horiVirtualCollisionType = 0;  // single 0, central 1, along y 2, along z 3
    float endLength = 0;
    Vector3 endOffset;
};

/// A chain of bones: hair, a ribbon, a panel of a skirt. It keeps what is written; the bones stay as they are animated.
class DynamicBoneBuiltin : public Component, public DynamicBoneTuning
{
public:
    inline static bool moduleEnabled = true;  // for all chains

    std::vector<std::string> exclusions;
    std::vector<Ref<DynamicBoneBuiltin>> linkCollisionList;
    bool linkCollisionEnable = false, virtualCollisionEnable = false;
    bool movesRoot = true;            // or only the bones below it
    Ref<Transform> avatarRenderRoot;  // what the chain is drawn with
    bool affectedByGlobalWind = false;
    int skipFrame = 1;
    bool colliderOn = true;

    float damping() const { return material.damping; }
    float inert() const { return material.inert; }
    void SetDamping(float damping) { material.damping = damping; }
    void SetInert(float inert) { material.inert = inert; }
    Ref<DynamicBoneProperty> materialProperty() const { return property; }
    void SetMaterialProperty(DynamicBoneProperty* property);  // copies its values; none keeps them

    const std::vector<Ref<DynamicBoneCollider>>& colliders() const { return colliders_; }
    void AddCollider(DynamicBoneCollider* collider);
    void RemoveCollider(DynamicBoneCollider* collider);
    void UpdateCollidersRaw() {}  // a simulation would read them anew
    void RebuildParticles() { ++rebuilds; }
    void RelocateColliders(Transform& skeletonRoot);  // to the bones of the same names
    int rebuilds = 0;                                 // for tests

    static void Describe(TypeBuilder<DynamicBoneBuiltin>& t);

private:
    Ref<DynamicBoneProperty> property;
    std::vector<Ref<DynamicBoneCollider>> colliders_;
};

struct DynamicBoneWind {
    float power = 0, fluctuation = 0, turbulenceIntensity = 0, turbulenceFrequency = 0;
};

/// The settings that all chains share.
class DynamicBoneSetting
{
public:
    enum WindLevel : int { Weak, Strong, Custom };

    inline static bool enabled = true;
    inline static bool globalWindEnabled = false;
    inline static WindLevel globalWindLevel = Weak;
    inline static Vector3 globalWindDirection;
    inline static std::array<DynamicBoneWind, 3> globalWind;  // by level
};

}
