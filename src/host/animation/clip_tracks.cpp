#include "host/animation/clip_tracks.h"

#include "host/animation/animation_clip.h"
#include "host/render/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/ui_component.h"

#include <algorithm>
#include <cstring>
#include <deque>

namespace host
{

namespace
{

using Animated = AnimatedProperty::Kind;

int LaneNamed(std::string_view part)
{
    if (part.size() != 1) return -1;
    const size_t at = std::string_view("xyzwrgba").find(part[0]);
    return at == std::string_view::npos ? -1 : static_cast<int>(at % 4);
}

/// A member, and which of its numbers a curve is for.
struct Target {
    std::string_view member;
    int lane = 0;
    bool isPart = false;

    explicit Target(std::string_view name) : member(name)
    {
        const size_t dot = name.rfind('.');
        const int part = dot == std::string_view::npos ? -1 : LaneNamed(name.substr(dot + 1));
        if (part < 0) return;
        member = name.substr(0, dot);
        lane = part;
        isPart = true;
    }
};

/// Members that aren't written by their description.
struct Special {
    std::string_view type, member;
    uint8_t lanes;  // that the curves must have; 0: any
    Animated kind;
};
constexpr Special specials[] = {
    {"Host.Transform", "localPosition", 0, Animated::Position},
    {"Host.Transform", "m_LocalPosition", 0, Animated::Position},  // its name in clips that are made while the game runs
    {"Host.Transform", "localRotation", 15, Animated::Rotation},
    {"Host.Transform", "localEulerAngles", 7, Animated::Rotation},
    {"Host.Transform", "localScale", 0, Animated::Scale},
    {"Host.GameObject", "active", 1, Animated::Active},
    {"Host.Animator", "rootPosition", 0, Animated::RootPosition},
    {"Host.Animator", "rootRotation", 0, Animated::RootRotation},
};

constexpr std::string_view OfMaterial = "material.";

/// One for each combination ever asked for. They stay.
const AnimatedProperty* Property(std::string_view typeName, std::string_view member, uint8_t lanes, bool isVector = true)
{
    static auto& known = *new std::deque<AnimatedProperty>;
    AnimatedProperty property{Animated::Field, lanes, true, Type::Find(typeName), {}};
    if (!property.type) return nullptr;
    const auto special = std::find_if(std::begin(specials), std::end(specials), [&](const Special& s) {
        return s.type == property.type->name && s.member == member && (!s.lanes || s.lanes == lanes);
    });
    if (special != std::end(specials)) {
        property.kind = special->kind;
        if (property.IsRotation()) property.lanes = 15;
        if (special->kind == Animated::Position || special->kind == Animated::Scale) property.isWhole = lanes == 7;
    } else if (member.starts_with(OfMaterial) && property.type->Is(typeOf<Renderer>)) {
        property.kind = isVector ? Animated::ShaderVector : Animated::ShaderNumber;
        property.shaderValue = PropertyKey(member.substr(OfMaterial.size())).id;
        property.isWhole = !isVector || lanes == 15;
    } else {
        property.path = property.type->Path(member);
        const int count = property.path.floatCount();
        if (!count || lanes >> count) return nullptr;
        property.isWhole = lanes == (1 << count) - 1;
    }
    for (const AnimatedProperty& other : known) {
        if (other.kind == property.kind && other.lanes == property.lanes && other.type == property.type &&
            other.path == property.path && other.shaderValue == property.shaderValue)
            return &other;
    }
    return &known.emplace_back(property);
}

}

Object* AnimatedProperty::Find(GameObject& object) const
{
    switch (kind) {
        case Animated::Active: return &object;
        case Animated::Field:
        case Animated::ShaderNumber:
        case Animated::ShaderVector: return object.GetComponent(*type).Get();
        default: return &object.transform();
    }
}

/// What its first slot draws with.
Float4 AnimatedProperty::ReadShaderValue(const Renderer& renderer) const
{
    const PropertyValues* block = renderer.Block(-1);
    const Ref<Material> material = renderer.sharedMaterial();
    if (kind == Animated::ShaderNumber) {
        const float* own = block ? block->FindFloat(shaderValue) : nullptr;
        return Float4{own ? *own : material ? material->GetFloat(shaderValue) : 0};
    }
    const Vector4* own = block ? block->FindVector(shaderValue) : nullptr;
    const Vector4 v = own ? *own : material ? material->GetVector(shaderValue) : Vector4();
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
        case Animated::Active: return Float4{static_cast<GameObject&>(target).activeSelf() ? 1.0f : 0.0f};
        case Animated::ShaderNumber:
        case Animated::ShaderVector: return ReadShaderValue(static_cast<Renderer&>(target));
        case Animated::Field: break;
    }
    float values[4] = {};
    path.GetFloats(&target, values);
    return {values[0], values[1], values[2], values[3]};
}

void AnimatedProperty::Write(Object& target, Float4 value) const
{
    if (!isWhole) {
        const Float4 now = Read(target);
        for (int lane = 0; lane < 4; ++lane) {
            if (!(lanes >> lane & 1)) value[lane] = now[lane];
        }
    }
    switch (kind) {
        case Animated::Position:
        case Animated::RootPosition: static_cast<Transform&>(target).SetLocalPosition(ToVector3(value)); return;
        case Animated::Rotation:
        case Animated::RootRotation: static_cast<Transform&>(target).SetLocalRotation(ToQuaternion(value)); return;
        case Animated::Scale: static_cast<Transform&>(target).SetLocalScale(ToVector3(value)); return;
        case Animated::Active: static_cast<GameObject&>(target).SetActive(value[0] >= 0.5f); return;
        case Animated::ShaderNumber: static_cast<Renderer&>(target).EditBlock().SetFloat(shaderValue, value[0]); return;
        case Animated::ShaderVector:
            static_cast<Renderer&>(target).EditBlock().SetVector(shaderValue, {value[0], value[1], value[2], value[3]});
            return;
        case Animated::Field: break;
    }
    const float values[4] = {value[0], value[1], value[2], value[3]};
    path.SetFloats(&target, values);
}

void AnimatedProperty::TellWritten(Object& target)
{
    auto* component = dynamic_cast<UiComponent*>(&target);
    if (component && (component->hooks() & Hooks::OnAnimationApplied)) component->OnAnimationApplied();
}

/// The numbers of a member mostly have their keys at the same times.
static void AddTimes(std::span<const CurvePoint> keys, std::vector<float>& times)
{
    const auto same = [](const CurvePoint& key, float time) { return key.time == time; };
    if (std::equal(keys.begin(), keys.end(), times.begin(), times.end(), same)) return;
    for (const CurvePoint& key : keys) times.push_back(key.time);
    std::sort(times.begin(), times.end());
    times.erase(std::unique(times.begin(), times.end()), times.end());
}

static uint32_t lastNumber = 0;

ClipTracks::ClipTracks(std::span<const ClipCurve> curves) : number(++lastNumber)
{
    std::vector<bool> taken(curves.size());
    for (size_t i = 0; i < curves.size(); ++i) {
        if (curves[i].curve.length()) length = std::max(length, curves[i].curve[curves[i].curve.length() - 1].time);
        if (taken[i]) continue;

        // the numbers of one member, which content keeps together
        const Target first(curves[i].member);
        const AnimationCurve* lanes[4] = {};
        uint8_t mask = 0;
        std::vector<float> times;
        for (size_t j = i; j < curves.size(); ++j) {
            if (taken[j] || curves[j].path != curves[i].path || curves[j].type != curves[i].type) continue;
            const Target other(curves[j].member);
            if (other.member != first.member) continue;
            taken[j] = true;
            if (!curves[j].curve.length()) continue;
            lanes[other.lane] = &curves[j].curve;
            mask |= static_cast<uint8_t>(1 << other.lane);
            AddTimes(curves[j].curve.keys(), times);
        }
        const AnimatedProperty* property = mask ? Property(curves[i].type, first.member, mask, first.isPart) : nullptr;
        if (!property) continue;

        const size_t path = static_cast<size_t>(std::find(paths.begin(), paths.end(), curves[i].path) - paths.begin());
        if (path == paths.size()) paths.push_back(curves[i].path);
        const uint32_t stretch = static_cast<uint32_t>(stretches.size());
        AddStretches(times, lanes);
        const auto isAsAtTheEnd = [this](const Stretch& s) { return !std::memcmp(&s, &stretches.back(), sizeof s); };
        if (std::all_of(stretches.begin() + stretch, stretches.end(), isAsAtTheEnd)) {  // most bones only turn
            stretches.resize(stretch + 1);
            times.resize(1);
        }
        tracks.push_back(
            {property, static_cast<uint32_t>(path), AxisWith(std::move(times)), stretch, property->IsRotation() && mask == 7});
        hasRootMotion |= property->IsRootMotion();
    }
    if (hasRootMotion) CompleteRootMotion();
}

/// Whoever moves by it gets a position and a rotation.
void ClipTracks::CompleteRootMotion()
{
    for (const Animated kind : {Animated::RootPosition, Animated::RootRotation}) {
        const auto same = [kind](const Track& track) { return track.property->kind == kind; };
        if (std::any_of(tracks.begin(), tracks.end(), same)) continue;
        const Track other =
            *std::find_if(tracks.begin(), tracks.end(), [](const Track& t) { return t.property->IsRootMotion(); });
        const bool isPosition = kind == Animated::RootPosition;
        const AnimatedProperty* property =
            isPosition ? Property("Animator", "rootPosition", 7) : Property("Animator", "rootRotation", 15);
        tracks.push_back({property, other.path, AxisWith({0}), static_cast<uint32_t>(stretches.size()), false});
        stretches.emplace_back().start = isPosition ? Float4{} : Float4{0, 0, 0, 1};
    }
}

uint32_t ClipTracks::AxisWith(std::vector<float> times)
{
    for (size_t i = 0; i < axes.size(); ++i) {
        if (axes[i].times == times) return static_cast<uint32_t>(i);
    }
    const float span = times.back() - times.front();
    const float perSecond = span > 0 ? static_cast<float>(times.size() - 1) / span : 0;
    axes.push_back({std::move(times), perSecond});
    return static_cast<uint32_t>(axes.size() - 1);
}

/// One from each time to the next, and one for all that comes after the last.
void ClipTracks::AddStretches(const std::vector<float>& times, const AnimationCurve* const (&lanes)[4])
{
    size_t after[4] = {};  // the first key of each lane that comes later
    for (const float time : times) {
        Stretch& stretch = stretches.emplace_back();
        for (int lane = 0; lane < 4; ++lane) {
            if (!lanes[lane]) continue;
            const auto keys = lanes[lane]->keys();
            size_t& next = after[lane];
            while (next < keys.size() && keys[next].time <= time) ++next;
            const CurvePoint& from = keys[next ? next - 1 : 0];
            stretch.start[lane] = from.value;
            if (next == 0 || next == keys.size() || std::isinf(from.outTangent) || std::isinf(keys[next].inTangent)) continue;
            const CurvePoint& to = keys[next];

            // the polynomial of the whole stretch between the two keys, then the same seen from `time`
            const double d = static_cast<double>(to.time) - from.time, rise = (static_cast<double>(to.value) - from.value) / d;
            const double square = (3 * rise - 2.0 * from.outTangent - to.inTangent) / d;
            const double cubic = (static_cast<double>(from.outTangent) + to.inTangent - 2 * rise) / (d * d);
            const double s = static_cast<double>(time) - from.time;
            stretch.start[lane] = static_cast<float>(from.value + s * (from.outTangent + s * (square + s * cubic)));
            stretch.linear[lane] = static_cast<float>(from.outTangent + s * (2 * square + 3 * s * cubic));
            stretch.square[lane] = static_cast<float>(square + 3 * s * cubic);
            stretch.cubic[lane] = static_cast<float>(cubic);
        }
    }
}

const ClipTracks::Spot* ClipTracks::Seek(float time) const
{
    static std::vector<Spot>& spots = *new std::vector<Spot>;
    if (spots.size() < axes.size()) spots.resize(axes.size());
    for (size_t i = 0; i < axes.size(); ++i) {
        const std::vector<float>& times = axes[i].times;
        const size_t last = times.size() - 1;
        if (!(time > times[0])) {
            spots[i] = {0, 0};
            continue;
        }
        if (time >= times[last]) {
            spots[i] = {static_cast<uint32_t>(last), 0};
            continue;
        }
        size_t at = std::min(static_cast<size_t>((time - times[0]) * axes[i].perSecond), last - 1);
        if (at && time < times[at]) --at;
        if (time >= times[at + 1]) ++at;
        if (time < times[at] || time >= times[at + 1])  // the keys aren't evenly spaced
            at = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin()) - 1;
        spots[i] = {static_cast<uint32_t>(at), time - times[at]};
    }
    return spots.data();
}

Float4 ClipTracks::FromEuler(Float4 degrees)
{
    return ToFloat4(Quaternion::Euler(ToVector3(degrees)));
}

RootPlace ClipTracks::RootAt(float time) const
{
    RootPlace place;
    const Spot* spots = Seek(time);
    for (const Track& track : tracks) {
        if (track.property->kind == Animated::RootPosition) place.position = ToVector3(Value(track, spots));
        if (track.property->kind == Animated::RootRotation) place.rotation = ToQuaternion(Value(track, spots)).Normalized();
    }
    return place;
}

}
