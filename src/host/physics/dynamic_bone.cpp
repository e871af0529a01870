/*
 * Makes chains of bones swing about their animated pose, by turning bones towards simulated tips.
 * LateUpdate builds the joints when there are none, notes what animation has written to the bones
 * since, and has Swing move the tips by speed, push, elasticity and colliders. Joints stand parent
 * before child, and keep the turn with the swing apart from the one without it, or one frame's
 * swing would become the next frame's pose. Disabling or rebuilding drops the joints.
 */
#include "host/physics/dynamic_bone.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>
#include <cmath>
#include <ranges>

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
        // A collider stays only if the bone of that name has one too.
        const Ref<Transform> bone = skeletonRoot.Indexed(collider->name());
        collider = bone ? bone->gameObject().GetComponent<DynamicBoneCollider>() : nullptr;
    }
    std::erase(colliders_, nullptr);
}

// ---- Swinging

static constexpr float Step = 1 / 60.0f, MostSteps = 30;
static constexpr float Fastest = 50;  // metres per second; what moves faster has been put elsewhere

/// A power of 1 pushes like gravity.
static Vector3 WindAt(double time)
{
    const DynamicBoneWind& wind = DynamicBoneSetting::globalWind.at(DynamicBoneSetting::globalWindLevel);
    // With a power of 1 and a fluctuation of 0.5 the push goes between 5 and 15.
    const auto beat = static_cast<float>(std::sin(time * (1 + wind.turbulenceFrequency)));
    return DynamicBoneSetting::globalWindDirection.Normalized() * (10 * wind.power * (1 + wind.fluctuation * beat));
}

// An excluded child takes everything below it out of the chain. A parent is added before its
// children, as Swing reads a bone's place after those above it have turned.
void DynamicBoneBuiltin::AddJoints(Transform& bone, bool moves)
{
    auto next = bone.children() | std::views::filter([&](const Transform* child) {
                    return std::ranges::find(exclusions, child->name()) == exclusions.end();
                });
    const Quaternion turn = bone.localRotation();
    // A bone aims at its first child that isn't excluded. The last one goes on in the direction
    // that led to it from its parent: 0.2 away from that with an endLength of 0.5, its tip is 0.1
    // further on. With no endLength or endOffset it gets no joint.
    const Vector3 tip =
        next.empty() ? endOffset + turn.Inverse() * bone.localPosition() * endLength : next.front()->localPosition();
    if (moves && tip.Length() > 0.001f)
        joints.push_back({&bone, tip, bone.position(), bone.TransformPoint(tip) - bone.position(), Vector3::Zero, turn, turn});
    for (Transform* child : next) AddJoints(*child, true);
}

void DynamicBoneBuiltin::LateUpdate()
{
    if (joints.empty()) AddJoints(root ? *root : transform(), movesRoot);
    std::erase_if(joints, [](const Joint& joint) { return !joint.bone; });
    for (Joint& joint : joints) {  // what nobody has animated since is still as it swung
        if (const Quaternion turn = joint.bone->localRotation(); !(turn == joint.swung)) joint.animated = turn;
    }
    const float seconds = moduleEnabled && DynamicBoneSetting::enabled ? Time::deltaTime : 0;
    if (seconds <= 0) {
        // While time stands still or chains are switched off, the swing is held, even over a newly
        // animated turn.
        for (const Joint& joint : joints) joint.bone->SetLocalRotation(joint.swung);
        return;
    }
    const bool isWindy = affectedByGlobalWind && DynamicBoneSetting::globalWindEnabled;
    const Vector3 push = material.gravity + material.force + (isWindy ? WindAt(Time::time) : Vector3::Zero);
    for (Joint& joint : joints) Swing(joint, push, seconds);
}

void DynamicBoneBuiltin::Swing(Joint& joint, Vector3 push, float seconds) const
{
    Transform& bone = *joint.bone;
    // The rest is measured with the swing taken off this bone but left on those above it.
    bone.SetLocalRotation(joint.animated);
    const Vector3 anchor = bone.position(), rest = bone.TransformPoint(joint.tip) - anchor;
    // The tip is kept relative to the bone, so the bone's motion reaches it as lag: a move of 0.1
    // with an inert of 0.3 leaves it 0.07 behind.
    Vector3 lag = (anchor - std::exchange(joint.anchor, anchor)) * (1 - material.inert);
    if (lag.Length() > Fastest * seconds) lag = joint.speed = Vector3::Zero, joint.end = rest;

    // A frame of 1/30 s takes two steps, one of 1/144 s a single shorter one, and a whole second
    // 30 steps of 1/30 s.
    const float steps = std::clamp(std::round(seconds / Step), 1.0f, MostSteps), time = seconds / steps;
    // The shares are meant for 1/60 s: a loss of 0.1 leaves 0.949 in a step of 1/120 s, and so 0.9
    // after two.
    const auto left = [&](float lost) { return std::pow(1 - Mathx::Clamp01(lost), time / Step); };
    const float slowed = left(material.damping), apart = left(material.elasticity);
    // Two points at this length from the anchor are at most twice the length apart, so a stiffness
    // of 0 hardly limits the tip, and 1 pins it to its rest.
    const float length = rest.Length(), reach = 2 * length * (1 - Mathx::Clamp01(material.stiffness));
    for (float step = 0; step < steps; ++step) {
        const Vector3 before = joint.end - lag / steps;
        const Vector3 free = before + (joint.speed * slowed + push * time) * time;
        const Vector3 pull = (free - rest) * (1 - apart);
        Vector3 end = rest + ((free - rest) * apart).ClampLength(reach);
        for (const Ref<DynamicBoneCollider>& collider : colliders_) {
            if (colliderOn && collider && collider->enabled()) end = collider->Push(anchor + end, material.radius) - anchor;
        }
        // Colliders may have changed the distance to the anchor, and a bone doesn't stretch. The
        // speed comes from where the tip ended up, so whatever stopped it slows it too.
        joint.end = end.Normalized() * length;
        joint.speed = (joint.end - before + pull) / time - pull / Step;  // else shorter steps would make it stiffer
    }
    bone.SetRotation(Quaternion::FromTo(rest, joint.end) * bone.rotation());
    // Read back from the bone, as LateUpdate and OnDisable compare it for equality.
    joint.swung = bone.localRotation();
}

void DynamicBoneBuiltin::OnDisable()
{
    // Bones that were animated since keep their new turn. The list has to end up empty, so that
    // the next LateUpdate builds joints from the pose without the swing.
    for (const Joint& joint : std::exchange(joints, {})) {
        if (joint.bone && joint.bone->localRotation() == joint.swung) joint.bone->SetLocalRotation(joint.animated);
    }
}

void DynamicBoneBuiltin::RebuildParticles()
{
    ++rebuilds;
    OnDisable();
}

Vector3 DynamicBoneCollider::Push(Vector3 point, float margin) const
{
    const Transform& place = transform();
    const Vector3 axes[] = {Vector3::Right, Vector3::Up, Vector3::Forward};
    const Vector3 axis = place.TransformDirection(axes[std::clamp(direction, 0, 2)]), middle = place.TransformPoint(center);
    const float along = Vector3::Dot(point - middle, axis), side = bound == 0 ? 1.0f : -1.0f;
    // With a margin of 0.1, a point 0.04 in front of the plane moves by 0.06. Inside keeps it on
    // the other side.
    if (colliderType == 1) return point + axis * (side * std::max(margin - side * along, 0.0f));

    // The height includes the round ends: 2 with a radius of 0.5 leaves a line of 0.5 to either
    // side of the middle, and 0 makes a ball.
    const float scale = place.worldScale().x, half = std::max(height / 2 - radius, 0.0f) * scale;
    const Vector3 nearest = middle + axis * std::clamp(along, -half, half);
    const float end = radiusEnd > 0 && half > 0 ? std::clamp(along / half / 2 + 0.5f, 0.0f, 1.0f) : 0;
    // With a radius of 0.5 and a margin of 0.1, the point stays at least 0.6 from the line
    // outside, or at most 0.4 inside.
    const float reach = Mathx::Lerp(radius, radiusEnd, end) * radiuScale * scale + side * margin;
    const Vector3 away = point - nearest;
    return (away.Length() - reach) * side < 0 ? nearest + away.Normalized() * reach : point;
}

// ---- As assets and scripts know them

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

void DynamicBoneJoint::Describe(TypeBuilder<DynamicBoneJoint>& t)
{
    t.Name("Host.DynamicBoneJoint");
    t.Saved("bone", &DynamicBoneJoint::bone);
    t.Saved("tip", &DynamicBoneJoint::tip);
    t.Saved("anchor", &DynamicBoneJoint::anchor);
    t.Saved("end", &DynamicBoneJoint::end);
    t.Saved("speed", &DynamicBoneJoint::speed);
    t.Saved("animated", &DynamicBoneJoint::animated);
    t.Saved("swung", &DynamicBoneJoint::swung);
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
    // Without its joints, a copy of a swinging chain would take the swung turns of its bones for
    // the animated pose.
    t.Saved<Access::None>("joints", &DynamicBoneBuiltin::joints);
    t.Property("damping", &DynamicBoneBuiltin::damping, &DynamicBoneBuiltin::SetDamping);
    t.Property("inert", &DynamicBoneBuiltin::inert, &DynamicBoneBuiltin::SetInert);
    t.Property("materialProperty", &DynamicBoneBuiltin::materialProperty, &DynamicBoneBuiltin::SetMaterialProperty);
}

static const Registered<DynamicBoneMaterial, DynamicBoneProperty, DynamicBoneCollider, DynamicBoneJoint, DynamicBoneBuiltin>
    registered;

}
