/*
 * Evaluates keyed curves and colour gradients, and edits the keys of curves. AddKey and SetKeys
 * keep curve keys in strictly rising order of time; the binary searches and the divisions by time
 * differences depend on that. A curve first folds a time beyond its ends back into range if its
 * wrap mode asks for it, then interpolates between two keys with their tangents. Gradients blend
 * linearly and find their keys by a plain scan.
 */
#include "host/maths/curve.h"

#include "host/object/describe.h"

#include <algorithm>
#include <stdexcept>

namespace host
{

namespace
{

float Slope(const CurvePoint& a, const CurvePoint& b)
{
    // The times must differ, or this divides by zero.
    return (b.value - a.value) / (b.time - a.time);
}

float Hermite(const CurvePoint& a, const CurvePoint& b, float time)
{
    // Holds the earlier value up to the next key. It also keeps infinity out of the sum below,
    // where multiplied by zero it would give NaN.
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
    // Tangents are per unit of time but s runs from 0 to 1, hence the factor d. From (0, 0) to (2,
    // 4) with tangents of 2, time 1 gives 2 + 0.5 - 0.5 = 2.
    const float d = b.time - a.time;
    const float s = (time - a.time) / d, s2 = s * s, s3 = s2 * s;
    return a.value + (3 * s2 - 2 * s3) * (b.value - a.value) +  // exactly `a.value` between two equal keys
           (s3 - 2 * s2 + s) * d * a.outTangent + (s3 - s2) * d * b.inTangent;
}

/// The keys before and after a time, both the same one beyond the ends, and how far the time is between them.
template <class Key>
std::pair<const Key&, const Key&> Around(const std::vector<Key>& keys, float time, float& share)
{
    // The first key that isn't before the time. The callers make sure there is at least one key,
    // which back() below needs.
    const auto next = std::find_if(keys.begin(), keys.end(), [time](const Key& key) { return key.time >= time; });
    share = 0;
    if (next == keys.end()) return {keys.back(), keys.back()};
    if (next == keys.begin()) return {*next, *next};
    const auto previous = next - 1;
    // The previous key lies before the time and the next one doesn't, so the divisor is above
    // zero.
    share = (time - previous->time) / (next->time - previous->time);
    return {*previous, *next};
}

}

AnimationCurve::AnimationCurve(std::initializer_list<CurvePoint> keys)
{
    for (const CurvePoint& key : keys) AddKey(key);
}

AnimationCurve AnimationCurve::Linear(float t0, float v0, float t1, float v1)
{
    // Equal times would make the slope a division by zero.
    if (t0 == t1) return {{t0, v0}};
    const float slope = (v1 - v0) / (t1 - t0);
    return {{t0, v0, slope, slope}, {t1, v1, slope, slope}};
}

int AnimationCurve::AddKey(const CurvePoint& key)
{
    const auto place =
        std::lower_bound(points.begin(), points.end(), key.time, [](const CurvePoint& p, float time) { return p.time < time; });
    if (place != points.end() && place->time == key.time) return -1;
    return static_cast<int>(points.insert(place, key) - points.begin());
}

int AnimationCurve::AddKey(float time, float value)
{
    const int index = AddKey(CurvePoint{time, value});
    if (index >= 0) {
        // The new key changes the slopes beside its neighbours, so they are smoothed again as
        // well, replacing tangents set earlier.
        for (int i = std::max(0, index - 1); i <= std::min(length() - 1, index + 1); ++i) Smooth(i);
    }
    return index;
}

void AnimationCurve::Smooth(int index)
{
    const size_t i = static_cast<size_t>(index), last = points.size() - 1;
    if (last == 0) return;
    // A key takes the mean of the slopes on its two sides: 1 and 3 give 2. An end key has one side
    // only and uses that slope twice.
    const float before = i > 0 ? Slope(points[i - 1], points[i]) : Slope(points[0], points[1]);
    const float after = i < last ? Slope(points[i], points[i + 1]) : before;
    points[i].inTangent = points[i].outTangent = (before + after) / 2;
}

int AnimationCurve::MoveKey(int index, CurvePoint key)
{
    // A bad index throws here, before anything is removed.
    const float oldTime = points.at(static_cast<size_t>(index)).time;
    RemoveKey(index);
    const int place = AddKey(key);
    if (place >= 0) return place;
    // The old time is free again because the key itself was just taken out, so this second try
    // finds room.
    key.time = oldTime;
    return AddKey(key);
}

void AnimationCurve::RemoveKey(int index)
{
    if (index < 0 || index >= length()) throw std::out_of_range("curve key");
    points.erase(points.begin() + index);
}

void AnimationCurve::SetKeys(std::vector<CurvePoint> keys)
{
    // Negated so that a NaN time beside another key is refused as well as equal or falling times.
    const auto isWrong = [](const CurvePoint& a, const CurvePoint& b) { return !(a.time < b.time); };
    if (std::adjacent_find(keys.begin(), keys.end(), isWrong) != keys.end())
        throw std::invalid_argument("The keys of a curve aren't in order of time");
    // Reached only after the check, so a refused list leaves the curve as it was.
    points = std::move(keys);
}

float AnimationCurve::Evaluate(float time) const
{
    if (points.empty()) return 0;

    const CurvePoint &first = points.front(), &last = points.back();
    if (time < first.time || time > last.time) {
        const WrapMode wrap = time < first.time ? preWrapMode : postWrapMode;
        const float length = last.time - first.time;
        // With keys from 1 to 3, time 3.5 becomes 1.5 when looping and 2.5 when going back and
        // forth. A length of zero is left out, as Repeat divides by it.
        if (wrap == WrapMode::Loop && length > 0) time = first.time + Mathx::Repeat(time - first.time, length);
        if (wrap == WrapMode::PingPong && length > 0) time = first.time + Mathx::PingPong(time - first.time, length);
    }
    // Written this way round so that NaN gives the first value. Past both checks the time is
    // strictly inside, so the search below finds a key that has another before it.
    if (!(time > first.time)) return first.value;
    if (time >= last.time) return last.value;
    const auto next =
        std::upper_bound(points.begin(), points.end(), time, [](float t, const CurvePoint& point) { return t < point.time; });
    return Hermite(next[-1], *next, time);
}

Color Gradient::Evaluate(float time) const
{
    Color color = Color::White;
    float share;
    if (!colorKeys.empty()) {
        const auto& [from, to] = Around(colorKeys, time, share);
        color = Color::Lerp(from.color, to.color, share);
    }
    color.a = 1;
    if (!alphaKeys.empty()) {
        const auto& [from, to] = Around(alphaKeys, time, share);
        color.a = Mathx::Lerp(from.alpha, to.alpha, share);
    }
    return color;
}

static void Describe(TypeBuilder<CurvePoint>& t)
{
    t.Name("Host.CurvePoint");
    t.Saved("time", &CurvePoint::time);
    t.Saved("value", &CurvePoint::value);
    t.Saved("inTangent", &CurvePoint::inTangent);
    t.Saved("outTangent", &CurvePoint::outTangent);
}

void AnimationCurve::Describe(TypeBuilder<AnimationCurve>& t)
{
    // A member, unlike the description of CurvePoint, because it needs the private points.
    t.Name("Host.AnimationCurve");
    t.Saved("keys", &AnimationCurve::points);
    t.Saved("preWrapMode", &AnimationCurve::preWrapMode);
    t.Saved("postWrapMode", &AnimationCurve::postWrapMode);
}

static void Describe(TypeBuilder<Gradient::ColorKey>& t)
{
    t.Name("Host.GradientColorKey");
    t.Saved("color", &Gradient::ColorKey::color);
    t.Saved("time", &Gradient::ColorKey::time);
}

static void Describe(TypeBuilder<Gradient::AlphaKey>& t)
{
    t.Name("Host.GradientAlphaKey");
    t.Saved("alpha", &Gradient::AlphaKey::alpha);
    t.Saved("time", &Gradient::AlphaKey::time);
}

void Gradient::Describe(TypeBuilder<Gradient>& t)
{
    t.Name("Host.Gradient");
    t.Saved("colorKeys", &Gradient::colorKeys);
    t.Saved("alphaKeys", &Gradient::alphaKeys);
}

static const Registered<CurvePoint, AnimationCurve, Gradient::ColorKey, Gradient::AlphaKey, Gradient> registered;

}
