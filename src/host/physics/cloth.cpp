/*
 * Describes the cloth types to the type system and registers them together. The two collider
 * structs name no base, as they are plain values in the lists of a Cloth, while the classes name
 * theirs.
 */
#include "host/physics/cloth.h"

#include "host/object/describe.h"

namespace host
{

// The quoted names are spelled apart from the members, so renaming a member in C++ leaves the
// described name as it was.
void ClothSphereCollider::Describe(TypeBuilder<ClothSphereCollider>& t)
{
    t.Name("Host.ClothSphereCollider");
    t.Saved("transform", &ClothSphereCollider::transform);
    t.Saved("center", &ClothSphereCollider::center);
    t.Saved("radius", &ClothSphereCollider::radius);
    t.Saved("boneChecksum", &ClothSphereCollider::boneChecksum);
    t.Saved("boneName", &ClothSphereCollider::boneName);
    t.Saved("priority", &ClothSphereCollider::priority);
    t.Saved("pinchRadius", &ClothSphereCollider::pinchRadius);
    t.Saved("sharable", &ClothSphereCollider::sharable);
    t.Saved("shareIndex", &ClothSphereCollider::shareIndex);
}

void ClothCubeCollider::Describe(TypeBuilder<ClothCubeCollider>& t)
{
    t.Name("Host.ClothCubeCollider");
    t.Saved("transform", &ClothCubeCollider::transform);
    t.Saved("boneChecksum", &ClothCubeCollider::boneChecksum);
    t.Saved("boneName", &ClothCubeCollider::boneName);
    t.Saved("center", &ClothCubeCollider::center);
    t.Saved("size", &ClothCubeCollider::size);
    t.Saved("rotation", &ClothCubeCollider::rotation);
    t.Saved("frictionScale", &ClothCubeCollider::frictionScale);
}

void ClothCollider::Describe(TypeBuilder<ClothCollider>& t)
{
    t.Name("Host.ClothCollider").Base<Component>();
}

// None of its fields are listed, so the material, blending and attached colliders aren't described
// as saved.
void ClothPhysics::Describe(TypeBuilder<ClothPhysics>& t)
{
    t.Name("Host.ClothPhysics").Base<Shared>();
}

// Only the root and the two collider lists are listed; the physics and the count of rebuilds stay
// out.
void Cloth::Describe(TypeBuilder<Cloth>& t)
{
    t.Name("Host.Cloth").Base<Component>();
    t.Saved("referenceRoot", &Cloth::referenceRoot);
    t.Saved("sphereColliders", &Cloth::sphereColliders);
    t.Saved("cubeColliders", &Cloth::cubeColliders);
}

static const Registered<ClothSphereCollider, ClothCubeCollider, ClothCollider, ClothPhysics, Cloth> registered;

}
