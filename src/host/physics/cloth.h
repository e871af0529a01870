#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <string>
#include <vector>

namespace host
{

struct ClothSphereCollider {
    Ref<Transform> transform;  // without one it doesn't count
    Vector3 center;
    float radius = 0;
    uint32_t boneChecksum = 0;
    std::string boneName;
    int priority = 0;
    float pinchRadius = 0;
    bool sharable = false;
    int shareIndex = -1;

    static void Describe(TypeBuilder<ClothSphereCollider>& t);
};

struct ClothCubeCollider {
    Ref<Transform> transform;
    uint32_t boneChecksum = 0;
    std::string boneName;
    Vector3 center, size, rotation;
    float frictionScale = 0;

    static void Describe(TypeBuilder<ClothCubeCollider>& t);
};

/// The colliders of a mount, for the clothes of its rider.
class ClothCollider : public Component
{
public:
    static void Describe(TypeBuilder<ClothCollider>& t);
};

/// What the simulation of a cloth lets others change while it runs.
class ClothPhysics : public Shared
{
public:
    int materialCount = 0, activeMaterial = 0, stabilityLevel = 0;
    float blendTime = 0;
    std::vector<Ref<ClothCollider>> attachedColliders;

    static void Describe(TypeBuilder<ClothPhysics>& t);
};

/// A garment or hair that a simulation would move. It keeps what is written, and has no physics unless a test gives it one.
class Cloth : public Component
{
public:
    Ref<Transform> referenceRoot;
    std::vector<ClothSphereCollider> sphereColliders;
    std::vector<ClothCubeCollider> cubeColliders;
    Held<ClothPhysics> physics;

    void AcquireReferences() {}  // a simulation would read them anew
    void MarkDirty() { ++rebuilds; }
    int rebuilds = 0;  // for tests

    static void Describe(TypeBuilder<Cloth>& t);
};

}
