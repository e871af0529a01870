#include "host/physics/dynamic_bone.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

void DynamicBoneBuiltin::SetMaterialProperty(DynamicBoneProperty* property)
{
    this->property = property;
    if (property) material = property->material;
}

void DynamicBoneBuiltin::AddCollider(DynamicBoneCollider* collider)
{
    if (collider && std::find(colliders_.begin(), colliders_.end(), collider) == colliders_.end()) colliders_.push_back(collider);
}

void DynamicBoneBuiltin::RemoveCollider(DynamicBoneCollider* collider)
{
    std::erase(colliders_, Ref<DynamicBoneCollider>(collider));
}

void DynamicBoneBuiltin::RelocateColliders(Transform& skeletonRoot)
{
    for (Ref<DynamicBoneCollider>& collider : colliders_) {
        if (!collider) continue;
        const Ref<Transform> bone = skeletonRoot.Indexed(collider->name());
        collider = bone ? bone->gameObject().GetComponent<DynamicBoneCollider>() : nullptr;
    }
    std::erase(colliders_, nullptr);
}

void DynamicBoneMaterial::Describe(TypeBuilder<DynamicBoneMaterial>& t)
{
    t.Name("Host.DynamicBoneMaterial");
    t.Saved("damping", &DynamicBoneMaterial::damping);
    t.Saved("elasticity", &DynamicBoneMaterial::elasticity);
    t.Saved("stiffness", &DynamicBoneMaterial::stiffness);
    t.Saved("inert", &DynamicBoneMaterial::inert);
    t.Saved("friction", &DynamicBoneMaterial::friction);
    t.Saved("radius", &DynamicBoneMaterial::radius);
    t.Saved("gravity", &DynamicBoneMaterial::gravity);
    t.Saved("force", &DynamicBoneMaterial::force);
}

void DynamicBoneProperty::Describe(TypeBuilder<DynamicBoneProperty>& t)
{
    t.Name("Host.DynamicBoneProperty").Base<DataAsset>();
    t.Saved("material", &DynamicBoneProperty::material);
}

void DynamicBoneCollider::Describe(TypeBuilder<DynamicBoneCollider>& t)
{
    t.Name("Host.DynamicBoneCollider").Base<Component>();
    t.Saved("colliderType", &DynamicBoneCollider::colliderType);
    t.Saved("direction", &DynamicBoneCollider::direction);
    t.Saved("bound", &DynamicBoneCollider::bound);
    t.Saved("center", &DynamicBoneCollider::center);
    t.Saved("radius", &DynamicBoneCollider::radius);
    t.Saved("radiusEnd", &DynamicBoneCollider::radiusEnd);
    t.Saved("height", &DynamicBoneCollider::height);
    t.Saved("radiuScale", &DynamicBoneCollider::radiuScale);
}

void DynamicBoneBuiltin::Describe(TypeBuilder<DynamicBoneBuiltin>& t)
{
    t.Name("Host.DynamicBoneBuiltin").Base<Component>();
    t.Saved("root", &DynamicBoneBuiltin::root);
    t.Saved("material", &DynamicBoneBuiltin::material);
    t.Saved("exclusions", &DynamicBoneBuiltin::exclusions);
    t.Saved("linkCollisionList", &DynamicBoneBuiltin::linkCollisionList);
    t.Saved("linkCollisionEnable", &DynamicBoneBuiltin::linkCollisionEnable);
    t.Saved("virtualCollisionEnable", &DynamicBoneBuiltin::virtualCollisionEnable);
    t.Saved("vituralParticleCount", &DynamicBoneBuiltin::vituralParticleCount);
    t.Saved("horiVituralParticleWidth", &DynamicBoneBuiltin::horiVituralParticleWidth);
    t.Saved("horiVirtualDirection", &DynamicBoneBuiltin::horiVirtualDirection);
    t.Saved("horiVirtualCollisionType", &DynamicBoneBuiltin::horiVirtualCollisionType);
    t.Saved("endLength", &DynamicBoneBuiltin::endLength);
    t.Saved("endOffset", &DynamicBoneBuiltin::endOffset);
    t.Saved("movesRoot", &DynamicBoneBuiltin::movesRoot);
    t.Saved("avatarRenderRoot", &DynamicBoneBuiltin::avatarRenderRoot);
    t.Saved("affectedByGlobalWind", &DynamicBoneBuiltin::affectedByGlobalWind);
    t.Saved("skipFrame", &DynamicBoneBuiltin::skipFrame);
    t.Saved("colliderOn", &DynamicBoneBuiltin::colliderOn);
    t.Saved<Access::None>("colliders", &DynamicBoneBuiltin::colliders_);
    t.Property("damping", &DynamicBoneBuiltin::damping, &DynamicBoneBuiltin::SetDamping);
    t.Property("inert", &DynamicBoneBuiltin::inert, &DynamicBoneBuiltin::SetInert);
    t.Property("materialProperty", &DynamicBoneBuiltin::materialProperty, &DynamicBoneBuiltin::SetMaterialProperty);
}

static const Registered<DynamicBoneMaterial, DynamicBoneProperty, DynamicBoneCollider, DynamicBoneBuiltin> registered;

}
