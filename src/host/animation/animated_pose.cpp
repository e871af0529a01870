#include "host/animation/animated_pose.h"

#include "host/animation/animated_property.h"
#include "host/animation/pose_layout.h"
#include "host/animation/pose_sum.h"
#include "host/scene/game_object.h"

namespace host
{

using Animated = AnimatedProperty::Kind;

static void AddTree(Transform& at, std::span<const Ref<Transform>> excluded, std::vector<Transform*>& found)
{
    if (std::find(excluded.begin(), excluded.end(), Ref<Transform>(&at)) != excluded.end()) return;
    found.push_back(&at);
    for (Transform* child : at.children()) AddTree(*child, excluded, found);
}

void AnimatedPose::Bind(GameObject& root, std::span<const Ref<Transform>> excluded)
{
    for (size_t i = 0; i < targets.size(); ++i) {
        const Target& target = targets[i];
        if (target.writer && target.object && !target.isLocked)
            layout_->slots()[i].property->Write(*target.object, target.initial);
    }
    std::vector<Transform*> found;
    AddTree(root.transform(), excluded, found);
    objects.assign(found.begin(), found.end());
    targets.clear();
    modes.clear();
    hasFields = false;
    bodySlot = -1;
    layout_ = found.empty() ? nullptr : PoseLayout::Of(found);
}

void AnimatedPose::SetWriteModes(std::span<const WriteMode> wanted)
{
    modes.assign(wanted.empty() ? 0 : objects.size(), WriteMode::All);
    for (const WriteMode& mode : wanted) {
        const Transform* root = mode.root.Get();
        for (size_t i = 0; root && i < objects.size(); ++i) {
            if (objects[i] && objects[i]->IsChildOf(*root)) modes[i] = static_cast<uint8_t>(mode.bits);
        }
    }
    for (size_t i = 0; i < targets.size(); ++i) targets[i].isLocked = IsLocked(i);
}

bool AnimatedPose::IsLocked(size_t slot) const
{
    const auto [object, property] = layout_->slots()[slot];
    const int allowed = modes.empty() ? WriteMode::All : modes[object];
    switch (property->kind) {
        case Animated::Position: return !(allowed & WriteMode::Position);
        case Animated::Rotation: return !(allowed & WriteMode::Rotation);
        case Animated::Scale: return !(allowed & WriteMode::Scale);
        default: return false;
    }
}

/// Clips that came since the last time have brought new slots.
void AnimatedPose::AddTargets()
{
    const auto& slots = layout_->slots();
    while (targets.size() < slots.size()) {
        const PoseLayout::Slot& slot = slots[targets.size()];
        Target& target = targets.emplace_back();
        const Transform* object = objects[slot.object].Get();
        Object* found = object ? slot.property->Find(object->gameObject()) : nullptr;
        if (!found) continue;
        target.object = found;
        target.initial = slot.property->Read(*found);
        target.isLocked = IsLocked(targets.size() - 1);
        hasFields |= !slot.property->MovesObject();
        if (bodySlot < 0 && slot.property->kind == Animated::Position && slot.object > 0) {
            bodySlot = static_cast<int>(targets.size() - 1);
            bodyAtRest = objects[0]->rotation().Inverse() * object->rotation();
        }
    }
}

Float4 AnimatedPose::Initial(size_t slot)
{
    AddTargets();
    return targets[slot].initial;
}

/// The object that the slot is to be written on, if the pose has anything to say about it.
Object* AnimatedPose::Claim(size_t slot, const PoseSum& pose, uint64_t writer)
{
    Target& target = targets[slot];
    const bool isShown = pose.weights[slot] > 0;
    if (target.isLocked || (!isShown && (keepsRest || target.writer != writer))) return nullptr;
    Object* const object = target.object.Get();
    if (object) target.writer = isShown ? writer : 0;
    return object;
}

/// What the clips show, over the value from before them as far as they leave it.
Float4 AnimatedPose::Mixed(size_t slot, const PoseSum& pose, const AnimatedProperty& property) const
{
    const Float4 initial = targets[slot].initial;
    const float weight = pose.weights[slot];
    if (weight <= 0) return initial;
    const Float4 animated = pose.values[slot] * (1 / weight);
    if (weight >= 0.99999f || keepsRest) return animated;
    return (property.IsRotation() ? Near(initial, animated) : initial) * (1 - weight) + animated * weight;
}

void AnimatedPose::Write(const PoseSum& pose, uint64_t writer, bool withRootMotion)
{
    if (std::none_of(pose.weights.begin(), pose.weights.end(), [](float weight) { return weight > 0; })) return;
    AddTargets();

    const PoseLayout::Slot* const slots = layout_->slots().data();
    for (size_t i = 0; i < pose.weights.size() && i < targets.size(); ++i) {
        const AnimatedProperty& property = *slots[i].property;
        if (!property.MovesObject() || (property.IsRootMotion() && !withRootMotion)) continue;
        if (Object* const object = Claim(i, pose, writer)) property.Write(*object, Mixed(i, pose, property));
    }
    if (hasFields) WriteFields(pose, writer);
}

/// Whether `value` has another number in one of the property's lanes.
static bool Differs(const AnimatedProperty& property, Float4 value, Float4 now)
{
    for (int lane = 0; lane < 4; ++lane) {
        if ((property.lanes >> lane & 1) && value[lane] != now[lane]) return true;
    }
    return false;
}

/// Last of all, as a listener may bind everything again.
void AnimatedPose::WriteFields(const PoseSum& pose, uint64_t writer)
{
    const std::shared_ptr<PoseLayout> layout = layout_;
    for (size_t i = 0; i < pose.weights.size() && i < targets.size() && layout == layout_; ++i) {
        const AnimatedProperty& property = *layout->slots()[i].property;
        Object* const object = property.MovesObject() ? nullptr : Claim(i, pose, writer);
        if (!object) continue;
        const Float4 value = Mixed(i, pose, property);
        if (!Differs(property, value, property.Read(*object))) continue;
        property.Write(*object, value);
        AnimatedProperty::TellWritten(*object);
    }
}

const Transform* AnimatedPose::body() const
{
    if (objects.empty()) return nullptr;
    const Transform* bone = bodySlot < 0 ? nullptr : objects[layout_->slots()[static_cast<size_t>(bodySlot)].object].Get();
    return bone ? bone : objects[0].Get();
}

Quaternion AnimatedPose::bodyRotation() const
{
    const Transform* bone = body();
    if (!bone) return {};
    return bone == objects[0].Get() ? bone->rotation() : bone->rotation() * bodyAtRest.Inverse();
}

}
