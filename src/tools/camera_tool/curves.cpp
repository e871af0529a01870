/*
 * Stores a camera value over time as one animation curve per component, and samples, edits and
 * saves them together. The X component leads: key times, segments and the choice between bent and
 * straight sampling are read from it, so edits have to keep the components in step. Lookups by
 * time go through one helper that accepts nearly equal times but prefers an exact match. Positions
 * may follow the curves' tangents, while angles are blended as rotations between two neighbouring
 * keys.
 */
#include "tools/camera_tool/curves.h"

#include "core/text.h"
#include "host/object/json.h"

#include <limits>

namespace Draxen::PCCameraTool
{

namespace
{

// Goes on both sides of every key that SetKeyFrame writes.
constexpr float FreshTangent = 0.45f;
// Indexed by component, so the order must be that of the axes. The names are also the keys in
// saved files: after a renaming, FromJson would skip the curves of older files.
constexpr std::string_view componentNames[] = {"XCurve", "YCurve", "ZCurve", "WCurve"};

std::optional<int> FirstKeyAt(const AnimationCurve& curve, float time)
{
    for (int i = 0; i < curve.length(); ++i) {
        if (CurveBase::IsSameTime(curve[i].time, time)) return i;
    }
    return std::nullopt;
}

/// Where two keys stand that close, the one at exactly this time is meant.
std::optional<int> KeyMeantBy(const AnimationCurve& curve, float time)
{
    const auto exact = std::ranges::find(curve.keys(), time, &CurvePoint::time);
    return exact == curve.keys().end() ? FirstKeyAt(curve, time) : static_cast<int>(exact - curve.keys().begin());
}

// Takes out all the keys first and only then adds them at their new times, so keys can move into
// each other's places. With the moves 1 to 2 and 2 to 3, adding at once would put the first key
// where the second still stands.
bool MoveKeysOf(AnimationCurve& curve, std::span<const CurveBase::Move> moves)
{
    std::vector<CurvePoint> moved;
    for (const auto& [oldTime, newTime] : moves) {
        const std::optional<int> index = KeyMeantBy(curve, oldTime);
        // A component without a key at this time is no failure; the move is just skipped for it.
        if (!index) continue;
        moved.emplace_back(curve[*index]).time = newTime;
        curve.RemoveKey(*index);
    }
    for (const CurvePoint& key : moved) {
        // A negative index means that the curve didn't take the key. `curve` has lost keys by
        // then, which is why MoveKeys hands in a copy.
        if (curve.AddKey(key) < 0) return false;
    }
    return true;
}

float ReadReal(const Json& key, std::string_view name)
{
    const Json& number = key[name];
    // Only the Double kind is accepted, and ToJson makes each number a double to match.
    if (number.kind() != Json::Kind::Double) Json::ThrowOther(number.kind(), "a number with a fraction");
    // Checked before the cast, as converting a double beyond float's range is undefined: 1e39
    // throws here.
    if (std::abs(number.AsDouble()) > std::numeric_limits<float>::max()) throw JsonError(Format("\"{0}\" is out of range", name));
    return static_cast<float>(number.AsDouble());
}

}

bool CurveBase::HasKey() const
{
    return std::ranges::any_of(components_, [](const AnimationCurve& curve) { return curve.length() > 0; });
}

// One component with a key near this time is enough.
bool CurveBase::IsKeyFram(float time) const
{
    return std::ranges::any_of(components_, [time](const AnimationCurve& curve) { return FirstKeyAt(curve, time).has_value(); });
}

// Takes the last key of each curve as its latest, which relies on keys being sorted by time.
// Without keys the length is 0.
float CurveBase::GetLenght() const
{
    float length = 0;
    for (const AnimationCurve& curve : components_) {
        if (curve.length() > 0) length = std::max(length, curve.keys().back().time);
    }
    return length;
}

Vector4 CurveBase::GetValue(float time) const
{
    Vector4 value;
    for (int axis = 0; const AnimationCurve& curve : components_) value[axis++] = curve.Evaluate(time);
    return value;
}

// Both ends of the range count, and the times come out in the order of the X keys.
std::vector<float> CurveBase::GetKeyTimes(float startTime, float endTime) const
{
    std::vector<float> times;
    for (const CurvePoint& key : components_[X].keys()) {
        if (key.time >= startTime && key.time <= endTime) times.push_back(key.time);
    }
    return times;
}

std::optional<std::array<CurvePoint, 4>> CurveBase::GetXYZWKeyframes(float time) const
{
    if (!IsKeyFram(time)) return std::nullopt;
    std::array<CurvePoint, 4> keys;
    for (size_t axis = 0; axis < components_.size(); ++axis) {
        // A component without a key at this time leaves a default point in its slot, so the result
        // has four entries whenever one component has a key.
        if (const auto index = KeyMeantBy(components_[axis], time)) keys[axis] = components_[axis][*index];
    }
    return keys;
}

// Finds the X keys around a time. With keys at 0, 2 and 5, time 3 gives 1 and 2, and time 2 gives
// 0 and 1. Before the first key both are 0, after the last both are 2. Without keys both are -1,
// so callers have to check for that first.
void CurveBase::GetTimeIndex(float time, int& lastIndex, int& nextIndex) const
{
    const std::span<const CurvePoint> keys = components_[X].keys();
    nextIndex = static_cast<int>(std::ranges::lower_bound(keys, time, {}, &CurvePoint::time) - keys.begin());
    if (nextIndex == std::ssize(keys))
        lastIndex = --nextIndex;
    else
        lastIndex = std::max(nextIndex - 1, 0);
}

CurveBase::Segment CurveBase::SegmentAt(float time) const
{
    const AnimationCurve& keys = components_[X];
    // No pair of keys to stand between, so both ends are the same value and any part of the way
    // gives it.
    if (keys.length() < 2) return {GetValue(time), GetValue(time), 0};
    int last, next;
    GetTimeIndex(time, last, next);
    const float start = keys[last].time, end = keys[next].time;
    // Outside the keys both indices are equal and the division would be by zero. Between keys at 2
    // and 5, time 3 gives a part of 1/3.
    return {GetValue(start), GetValue(end), last == next ? 0 : (time - start) / (end - start)};
}

Vector4 CurveBase::SampleStraight(float time) const
{
    const Segment segment = SegmentAt(time);
    return Vector4::Lerp(segment.from, segment.to, segment.part);
}

Vector3 PositionCurve::GetPosition(float time, ESamplingType samplingType) const
{
    // With two keys or fewer the way is straight whatever the sampling type, so tangents matter
    // only from the third key on.
    const bool bends = samplingType != ESamplingType::Line && components()[X].length() > 2;
    return (bends ? GetValue(time) : SampleStraight(time)).XYZ();
}

// Turns the angles at both keys into rotations before blending, so the curves' tangents play no
// part between keys. The fourth component is ignored.
Quaternion AngleCurve::GetAngle(float time) const
{
    const Segment segment = SegmentAt(time);
    return Quaternion::Slerp(Quaternion::Euler(segment.from.XYZ()), Quaternion::Euler(segment.to.XYZ()), segment.part);
}

// ---- editing

void CurveBase::SetKeyFrame(float time, const Vector4& value)
{
    for (int axis = 0; AnimationCurve & curve : components_) {
        // Removes the old key first so that the new one doesn't meet it. A key at a nearly equal
        // time is replaced too and lands on exactly `time`; its tangents are lost.
        if (const auto index = KeyMeantBy(curve, time)) curve.RemoveKey(*index);
        curve.AddKey({time, value[axis++], FreshTangent, FreshTangent});
    }
}

void CurveBase::RemoveKey(float time)
{
    for (AnimationCurve& curve : components_) {
        if (const auto index = KeyMeantBy(curve, time)) curve.RemoveKey(*index);
    }
}

bool CurveBase::MoveKeys(std::span<const Move> moves)
{
    // Works on a copy, so if one component refuses a key, none of them changes and they stay in
    // step.
    std::vector<AnimationCurve> changed = components_;
    for (AnimationCurve& curve : changed) {
        if (!MoveKeysOf(curve, moves)) return false;
    }
    components_ = std::move(changed);
    return true;
}

bool CurveBase::TryGetKeyTangent(float time, float& inTangent, float& outTangent) const
{
    const std::optional<int> index = KeyMeantBy(components_[X], time);
    // Without a key the tangents of a default point are handed out, and only the result tells the
    // difference.
    const CurvePoint key = index ? components_[X][*index] : CurvePoint();
    inTangent = key.inTangent;
    outTangent = key.outTangent;
    return index.has_value();
}

void CurveBase::SetTangent(Axis axis, Tangent side, float time, float tangent)
{
    // Lets the setters below run through all four axes even when the curve has fewer components.
    if (axis >= components_.size()) return;
    AnimationCurve& curve = components_[axis];
    const std::optional<int> index = KeyMeantBy(curve, time);
    if (!index) return;
    CurvePoint key = curve[*index];
    key.*side = tangent;
    // The time is unchanged, so the key keeps its place among the others.
    curve.MoveKey(*index, key);
}

void CurveBase::SetCurveInTangent(float time, float tangent)
{
    for (const Axis axis : {X, Y, Z, W}) SetTangent(axis, &CurvePoint::inTangent, time, tangent);
}

void CurveBase::SetCurveOutTangent(float time, float tangent)
{
    for (const Axis axis : {X, Y, Z, W}) SetTangent(axis, &CurvePoint::outTangent, time, tangent);
}

void CurveBase::SetCurveTangent(float tangent)
{
    // Only tangents change here, so the order of the keys and the index `i` hold during the loop.
    for (AnimationCurve& curve : components_) {
        for (int i = 0; i < curve.length(); ++i) curve.MoveKey(i, {curve[i].time, curve[i].value, tangent, tangent});
    }
}

// ---- files

Json CurveBase::ToJson() const
{
    Json json = Json::Object();
    for (size_t axis = 0; axis < components_.size(); ++axis) {
        Json keys = Json::List();
        for (const CurvePoint& key : components_[axis].keys()) {
            keys.Add(Json::Object({{"time", double{key.time}},
                                   {"value", double{key.value}},
                                   {"inTangent", double{key.inTangent}},
                                   {"outTangent", double{key.outTangent}}}));
        }
        json.Set(componentNames[axis], std::move(keys));
    }
    return json;
}

void CurveBase::FromJson(const Json& json)
{
    if (json.kind() != Json::Kind::Object) Json::ThrowOther(json.kind(), "an object");
    for (size_t axis = 0; axis < components_.size(); ++axis) {
        const Json* keys = json.Find(componentNames[axis]);
        // A component that the file doesn't name keeps the keys it has.
        if (!keys) continue;
        // Emptied before reading, so the file's keys replace the old ones instead of joining them.
        AnimationCurve& curve = components_[axis] = {};
        for (const Json& key : keys->Items())
            curve.AddKey(
                {ReadReal(key, "time"), ReadReal(key, "value"), ReadReal(key, "inTangent"), ReadReal(key, "outTangent")});
    }
}

}
