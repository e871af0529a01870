/*
 * Turns the type and member names of clip curves into shared descriptions, and reads and writes
 * what these stand for. Named picks the kind: a special member from a table, a shader value of a
 * renderer, or a field reached by its path. The other methods go by that kind. Their casts are
 * unchecked, so a target has to be what Find gave for the same property. Values travel as four
 * floats, where bit n of `lanes` stands for number n.
 */
#include "host/animation/animated_property.h"

#include "host/render/device/shader_values.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/ui_component.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <limits>

namespace host
{

using Animated = AnimatedProperty::Kind;

namespace
{

/// Members that aren't written by their description.
struct Special {
    std::string_view type, member;
    uint8_t lanes;  // that the curves must have; 0: any
    Animated kind;
};
// The first match wins, so the `localEulerAngles` entry for lanes 7 (x, y and z together) must
// stand before the one that takes any lanes. A `localRotation` without all four lanes fits no
// entry and goes on as a plain field.
constexpr Special specials[] = {
    {"Host.Transform", "localPosition", 0, Animated::Position},
    {"Host.Transform", "m_LocalPosition", 0, Animated::Position},  // its name in clips that are made while the game runs
    {"Host.Transform", "localRotation", 15, Animated::Rotation},
    {"Host.Transform", "localEulerAngles", 7, Animated::Rotation},
    {"Host.Transform", "localEulerAngles", 0, Animated::EulerAngles},
    {"Host.Transform", "localScale", 0, Animated::Scale},
    {"Host.GameObject", "active", 1, Animated::Active},
    {"Host.Animator", "rootPosition", 0, Animated::RootPosition},
    {"Host.Animator", "rootRotation", 0, Animated::RootRotation},
};

constexpr std::string_view OfMaterial = "material.";

}

/// One for each combination ever asked for. They stay.
const AnimatedProperty* AnimatedProperty::Named(std::string_view typeName, std::string_view member, uint8_t lanes, bool isPart)
{
    // A deque doesn't move its elements when it grows at the end, so addresses handed out earlier
    // stay good; a vector would break them.
    static auto& known = *new std::deque<AnimatedProperty>;
    AnimatedProperty property{Animated::Field, lanes, true, Type::Find(typeName), {}};
    if (!property.type) return nullptr;
    const auto special = std::find_if(std::begin(specials), std::end(specials), [&](const Special& s) {
        return s.type == property.type->name && s.member == member && (!s.lanes || s.lanes == lanes);
    });
    if (special != std::end(specials)) {
        property.kind = special->kind;
        // Three Euler curves have lanes 7, yet the value is a quaternion of four numbers. With 15
        // they share one description with `localRotation`.
        if (property.IsRotation()) property.lanes = 15;
        if (property.kind == Animated::RootPosition) property.lanes = 7;  // clips for different axes share a slot
        const bool isVector = special->kind == Animated::Position || special->kind == Animated::Scale;
        if (isVector || special->kind == Animated::EulerAngles) property.isWhole = lanes == 7;
    } else if (member.starts_with(OfMaterial) && property.type->Is(typeOf<Renderer>)) {
        property.kind = isPart ? Animated::ShaderVector : Animated::ShaderNumber;
        property.shaderValue = PropertyKey(member.substr(OfMaterial.size())).id;
        property.isWhole = !isPart || lanes == 15;
    } else {
        property.path = property.type->Path(member);
        const int count = property.path.floatCount();
        // A member of two floats refuses lanes 4, as 4 >> 2 leaves 1; lanes 3 pass and are whole,
        // being (1 << 2) - 1.
        if (!count || lanes >> count) return nullptr;
        property.isWhole = lanes == (1 << count) - 1;
    }
    // `isWhole` isn't compared, as it follows from the rest. Names aren't either: `localPosition`
    // and `m_LocalPosition` get the same address.
    for (const AnimatedProperty& other : known) {
        if (other.kind == property.kind && other.lanes == property.lanes && other.type == property.type &&
            other.path == property.path && other.shaderValue == property.shaderValue)
            return &other;
    }
    return &known.emplace_back(property);
}

Object* AnimatedProperty::Find(GameObject& object) const
{
    switch (kind) {
        case Animated::Active: return &object;
        case Animated::Field:
        case Animated::ShaderNumber:
        case Animated::ShaderVector: return object.GetComponent(*type).Get();
        // Root motion is named on the animator but moves the transform.
        default: return &object.transform();
    }
}

/// The first whose shader has it. Without any, that of the first slot.
static Ref<Material> MaterialWith(PropertyId value, const Renderer& renderer)
{
    for (const Ref<Material>& material : renderer.sharedMaterials()) {
        if (material && material->HasProperty(value)) return material;
    }
    return renderer.sharedMaterial();
}

/// What the renderer itself says, else its material.
Float4 AnimatedProperty::ReadShaderValue(const Renderer& renderer) const
{
    const Ref<Material> material = MaterialWith(shaderValue, renderer);
    ShaderValues shown;
    shown.places[ShaderValues::OfRenderer] = renderer.Block(-1);
    shown.places[ShaderValues::OfMaterial] = material.Get();
    if (material) shown.shader = material->shader().Get();
    if (kind == Animated::ShaderNumber) return Float4{shown.Float(shaderValue)};
    const Vector4 v = shown.Vector(shaderValue, material ? material->GetVector(shaderValue) : Vector4());
    return {v.x, v.y, v.z, v.w};
}

Float4 AnimatedProperty::Read(Object& target) const
{
    switch (kind) {
        case Animated::Position:
        case Animated::RootPosition: return ToFloat4(static_cast<Transform&>(target).localPosition());
        case Animated::Rotation:
        case Animated::RootRotation: return ToFloat4(static_cast<Transform&>(target).localRotation());
        case Animated::Scale: return ToFloat4(static_cast<Transform&>(target).localScale());
        case Animated::EulerAngles: {
            const Vector3 angles = static_cast<Transform&>(target).localEulerAngles();  // 348 for the -12 of a clip
            // Angles come out between -180 and 180, so 348 becomes -12. Halfway to 10 that blends
            // to -1, where 348 would give 179.
            return {std::remainder(angles.x, 360.0f), std::remainder(angles.y, 360.0f), std::remainder(angles.z, 360.0f)};
        }
        case Animated::Active: return Float4{static_cast<GameObject&>(target).activeSelf() ? 1.0f : 0.0f};
        case Animated::ShaderNumber:
        case Animated::ShaderVector: return ReadShaderValue(static_cast<Renderer&>(target));
        case Animated::Field: break;
    }
    // Members with fewer than four floats leave zeros behind, so two reads can be compared as a
    // whole.
    float values[4] = {};
    path.GetFloats(&target, values);
    return {values[0], values[1], values[2], values[3]};
}

Float4 AnimatedProperty::Replace(Float4 all, Float4 by) const
{
    // Lanes 5 are the first and third: (1, 2, 3, 4) by (9, 8, 7, 6) becomes (9, 2, 7, 4).
    for (int lane = 0; lane < 4; ++lane) {
        if (lanes >> lane & 1) all[lane] = by[lane];
    }
    return all;
}

void AnimatedProperty::Write(Object& target, Float4 value) const
{
    WriteAll(target, isWhole ? value : Replace(Read(target), value));
}

void AnimatedProperty::WriteAll(Object& target, Float4 value) const
{
    switch (kind) {
        case Animated::Position:
        case Animated::RootPosition: static_cast<Transform&>(target).SetLocalPosition(ToVector3(value)); return;
        case Animated::Rotation:
        case Animated::RootRotation: static_cast<Transform&>(target).SetLocalRotation(ToQuaternion(value)); return;
        case Animated::Scale: static_cast<Transform&>(target).SetLocalScale(ToVector3(value)); return;
        case Animated::EulerAngles: static_cast<Transform&>(target).SetLocalEulerAngles(ToVector3(value)); return;
        // Blending gives numbers between 0 and 1; on at weight 0.5 over off is just enough to turn
        // the object on.
        case Animated::Active: static_cast<GameObject&>(target).SetActive(value[0] >= 0.5f); return;
        case Animated::ShaderNumber: static_cast<Renderer&>(target).EditBlock().SetFloat(shaderValue, value[0]); return;
        case Animated::ShaderVector: {  // what it doesn't animate comes from each material that is drawn
            // For lane 0 alone, (0.2, 1, 1, 1) goes in as 0.2 and three NaN, whatever the other
            // lanes held.
            const Float4 own = Replace(Float4{} + std::numeric_limits<float>::quiet_NaN(), value);
            static_cast<Renderer&>(target).EditBlock().SetVector(shaderValue, {own[0], own[1], own[2], own[3]});
            return;
        }
        case Animated::Field: break;
    }
    const float values[4] = {value[0], value[1], value[2], value[3]};
    path.SetFloats(&target, values);
}

/// A renderer keeps no value of its own for what its material says, too: that would hide the next material's.
void AnimatedProperty::PutBack(Object& target, Float4 initial) const
{
    Write(target, initial);
    if (kind != Animated::ShaderNumber && kind != Animated::ShaderVector) return;
    PropertyValues& block = static_cast<Renderer&>(target).EditBlock();
    // The entry is taken out on trial. If the material's alpha is 1 and the initial value was 1,
    // it reads the same without the entry, which stays out. An initial 0.5 would now read as 1, so
    // the copy of the whole block goes back.
    const PropertyValues own = block;
    const Float4 whole = Read(target);
    block.RemoveNumbers(shaderValue);
    if (!Equal(Read(target), whole)) block = own;
}

void AnimatedProperty::TellWritten(Object& target) const
{
    // Has to be called after the write, so that a component refreshing itself sees the new value.
    // Transforms, activity and shader values aren't announced here.
    if (kind != Animated::Field) return;
    auto* component = dynamic_cast<UiComponent*>(&target);
    if (component && (component->hooks() & Hooks::OnAnimationApplied)) component->OnAnimationApplied();
}

}
