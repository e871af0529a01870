/*
 * Lays the summed values of clips onto a hierarchy and can take them back. Bind must come first:
 * it gathers the transforms and gets their layout. A slot number then indexes the layout,
 * `writers` and `initials` alike, and a slot's object number indexes `objects` and `modes`. Write
 * takes in slots the layout has gained, noting their values from before, then sets the transforms
 * and last the other fields.
 */
#include "host/animation/animated_pose.h"

#include "host/animation/animated_property.h"
#include "host/animation/pose_layout.h"
#include "host/animation/pose_sum.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

using Animated = AnimatedProperty::Kind;

// Parents come ahead of their children, so the bound object is number 0, which Release and
// bodyRotation count on. An excluded transform takes its subtree out; if that is the root, the
// layout ends up null.
static void AddTree(Transform& at, std::span<const Ref<Transform>> excluded, std::vector<Transform*>& found)
{
    if (std::find(excluded.begin(), excluded.end(), Ref<Transform>(&at)) != excluded.end()) return;
    found.push_back(&at);
    for (Transform* child : at.children()) AddTree(*child, excluded, found);
}

void AnimatedPose::Bind(GameObject& root, std::span<const Ref<Transform>> excluded)
{
    // Has to run while `layout_`, `modes` and `writers` still belong to the old binding. Slots
    // marked Ended count as written here, as the mark isn't 0.
    const auto restore = [&](size_t slot, Object* object) {
        if (object && writers[slot] && !IsLocked(slot)) layout_->slots()[slot].property->PutBack(*object, initials[slot]);
    };
    for (size_t i = 0; i < writers.size(); ++i) {
        const PoseLayout::Slot& slot = layout_->slots()[i];
        if (slot.property->MovesObject()) restore(i, objects[slot.object].Get());
    }
    for (const Field& field : fields) restore(field.slot, field.object.Get());

    std::vector<Transform*> found;
    AddTree(root.transform(), excluded, found);
    objects.assign(found.begin(), found.end());
    modes.clear();
    writers.clear();
    initials.clear();
    fields.clear();
    bodySlot = -1;
    layout_ = found.empty() ? nullptr : PoseLayout::Of(found);
}

void AnimatedPose::SetWriteModes(std::span<const WriteMode> wanted)
{
    // An empty list clears the modes, so nothing is locked. Bind clears them too, so they have to
    // be set again after it. Where two roots overlap, the later entry wins.
    modes.assign(wanted.empty() ? 0 : objects.size(), WriteMode::All);
    for (const WriteMode& mode : wanted) {
        const Transform* root = mode.root.Get();
        for (size_t i = 0; root && i < objects.size(); ++i) {
            if (objects[i] && objects[i]->IsChildOf(*root)) modes[i] = static_cast<uint8_t>(mode.bits);
        }
    }
}

// Mode 2 lets a rotation through (2 & 2) but locks position (2 & 4 is 0) and scale. Fields and
// root motion aren't limited by modes.
bool AnimatedPose::IsLocked(size_t slot) const
{
    if (modes.empty()) return false;
    const auto [object, property] = layout_->slots()[slot];
    const int allowed = modes[object];
    switch (property->kind) {
        case Animated::Position: return !(allowed & WriteMode::Position);
        case Animated::Rotation: return !(allowed & WriteMode::Rotation);
        case Animated::Scale: return !(allowed & WriteMode::Scale);
        default: return false;
    }
}

/// What slots of the same member show, such as that for a single axis, isn't from before the clips.
Float4 AnimatedPose::FromBefore(size_t slot, size_t known, Object& object) const
{
    const auto& slots = layout_->slots();
    const AnimatedProperty& property = *slots[slot].property;
    // If a clip has moved x from 1 to 5 through its own slot, a new slot for the whole position
    // would take 5 as initial. So the older slots' initials go in for a moment, 1 is read, and 5
    // is written back.
    const Float4 shown = property.Read(object);
    for (size_t i = 0; i < known; ++i) {
        const bool isSame = slots[i].object == slots[slot].object && slots[i].property->SharesMember(property);
        if (writers[i] && isSame) slots[i].property->Write(object, initials[i]);
    }
    const Float4 initial = property.Read(object);
    if (!Equal(initial, shown)) property.WriteAll(object, shown);
    return initial;
}

/// Clips that came since the last time have brought new slots.
void AnimatedPose::AddTargets()
{
    const auto& slots = layout_->slots();
    const size_t known = writers.size();
    if (known == slots.size()) return;
    writers.reserve(slots.size());
    initials.reserve(slots.size());
    while (writers.size() < slots.size()) {
        const size_t place = writers.size();
        const auto [number, property] = slots[place];
        writers.push_back(0);
        initials.emplace_back();
        const Transform* object = objects[number].Get();
        Object* found = object ? property->Find(object->gameObject()) : nullptr;
        if (!found) continue;
        initials[place] = FromBefore(place, known, *found);
        if (!property->MovesObject()) fields.push_back({place, found});
        if (bodySlot < 0 && property->kind == Animated::Position && number > 0) {
            bodySlot = static_cast<int>(place);
            bodyAtRest = objects[0]->rotation().Inverse() * object->rotation();
        }
    }
}

void AnimatedPose::Release(uint32_t writer)
{
    for (size_t i = 0; i < writers.size(); ++i) {
        // A slot of object 0 gets writer 0, so that neither Bind nor a later pose without weight
        // there puts it back.
        if (writers[i] == writer) writers[i] = layout_->slots()[i].object > 0 ? Ended : 0;  // the object stays where it was led
    }
}

Float4 AnimatedPose::Initial(size_t slot)
{
    AddTargets();
    return initials[slot];
}

// With weight, any writer takes an unlocked slot over. Without, it is written once more to restore
// it: writer 5 showed it, its next pose has weight 0 there, Mixed gives the initial value and the
// writer becomes 0, so the pose after that is refused.
bool AnimatedPose::Claim(size_t slot, const PoseSum& pose, uint32_t writer, bool isTimeline)
{
    const bool isShown = pose.weights[slot] > 0;
    const bool isOwn = writers[slot] == writer || (writers[slot] == Ended && !isTimeline);
    if ((!isShown && (keepsRest || !isOwn)) || IsLocked(slot)) return false;
    writers[slot] = isShown ? writer : 0;
    return true;
}

/// What the clips show, over the value from before them as far as they leave it.
Float4 AnimatedPose::Mixed(size_t slot, const PoseSum& pose, const AnimatedProperty& property) const
{
    // The values are already multiplied by their weights. A clip showing 10 at weight 0.25 has the
    // sum 2.5, which gives 10 again; over an initial 2 the result is 2 * 0.75 + 10 * 0.25 = 4.
    const float weight = pose.weights[slot];
    if (weight <= 0) return initials[slot];
    const Float4 animated = pose.values[slot] * (1 / weight);
    if (weight >= 0.99999f || keepsRest) return animated;
    const Float4 initial = initials[slot];  // only now: most poses do without it, and a crowd's don't fit the cache
    return (property.IsRotation() ? Near(initial, animated) : initial) * (1 - weight) + animated * weight;
}

void AnimatedPose::Write(const PoseSum& pose, uint32_t writer, bool isTimeline)
{
    if (std::none_of(pose.weights.begin(), pose.weights.end(), [](float weight) { return weight > 0; })) return;
    AddTargets();

    const PoseLayout::Slot* const slots = layout_->slots().data();
    for (size_t i = 0; i < pose.weights.size() && i < writers.size(); ++i) {
        const AnimatedProperty& property = *slots[i].property;
        if (!property.MovesObject() || (property.IsRootMotion() && !isTimeline)) continue;
        Transform* const object = objects[slots[i].object].Get();
        if (object && Claim(i, pose, writer, isTimeline)) property.Write(*object, Mixed(i, pose, property));
    }
    WriteFields(pose, writer, isTimeline);
}

/// Last of all, as a listener may bind everything again.
void AnimatedPose::WriteFields(const PoseSum& pose, uint32_t writer, bool isTimeline)
{
    // The copy keeps the layout alive through the loop and ends it once Bind has exchanged
    // `layout_`.
    const std::shared_ptr<PoseLayout> layout = layout_;
    for (size_t i = 0; i < fields.size() && layout == layout_; ++i) {
        const size_t slot = fields[i].slot;
        Object* const object = fields[i].object.Get();
        if (!object || slot >= pose.weights.size() || !Claim(slot, pose, writer, isTimeline)) continue;
        const AnimatedProperty& property = *layout->slots()[slot].property;
        const Float4 before = property.Read(*object), after = property.Replace(before, Mixed(slot, pose, property));
        if (Equal(before, after)) continue;
        property.WriteAll(*object, after);
        property.TellWritten(*object);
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
    // A bone still at rest has the rotation root * rest; times the inverse of rest, that gives the
    // root's own rotation.
    return bone == objects[0].Get() ? bone->rotation() : bone->rotation() * bodyAtRest.Inverse();
}

}
