#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

#include <array>
#include <string>
#include <vector>

namespace host
{

/// How a chain of bones swings. The first four are shares from 0 to 1.
struct DynamicBoneMaterial {
    float damping = 0.1f;     // of its speed that it loses in 1/60 s
    float elasticity = 0.1f;  // of the way back to the animated pose in 1/60 s
    float stiffness = 0.1f;   // 1 keeps it in that pose
    float inert = 0;          // of its wearer's motion that it follows at once
    float friction = 0, radius = 0;
    Vector3 gravity, force;  // metres per second that each second adds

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

    Vector3 Push(Vector3 point, float margin) const;  // to where a ball of that radius may be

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

/// A bone that swings. It is described so that a copy of somebody who runs swings on.
struct DynamicBoneJoint {
    Ref<Transform> bone;
    Vector3 tip;                 // in the bone's space, where the next one begins
    Vector3 anchor, end, speed;  // the bone's place in the world, and the tip's from there
    Quaternion animated, swung;  // the bone's own turn without and with the swing

    static void Describe(TypeBuilder<DynamicBoneJoint>& t);
};

/// A chain of bones: hair, a ribbon, a panel of a skirt. It swings about the pose that its bones are animated to.
/// Chains don't collide with each other, and skip no frames.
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
    void UpdateCollidersRaw() {}                      // they are read in each frame
    void RebuildParticles();                          // it hangs still, and swings anew from there
    void RelocateColliders(Transform& skeletonRoot);  // to the bones of the same names
    int rebuilds = 0;                                 // for tests

    static void Describe(TypeBuilder<DynamicBoneBuiltin>& t);

protected:
    void LateUpdate() override;
    void OnDisable() override;

private:
    using Joint = DynamicBoneJoint;
    void AddJoints(Transform& bone, bool moves);
    void Swing(Joint& joint, Vector3 push, float seconds) const;

    Ref<DynamicBoneProperty> property;
    std::vector<Ref<DynamicBoneCollider>> colliders_;
    std::vector<Joint> joints;  // from the root on; none before the first frame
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
