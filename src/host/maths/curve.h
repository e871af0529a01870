#pragma once

#include "host/maths/color.h"

#include <initializer_list>
#include <span>
#include <vector>

namespace host
{

template <class T>
class TypeBuilder;

/// How a curve or clip goes on beyond its ends. Content stores the numbers.
enum class WrapMode : int { Default, Once, Loop = 2, PingPong = 4, ClampForever = 8 };

struct CurvePoint {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // value per unit of time; an infinite one makes a step

    friend bool operator==(const CurvePoint&, const CurvePoint&) = default;
};

/// A value over time through keys in order of time, no two at the same one.
class AnimationCurve
{
public:
    WrapMode preWrapMode = WrapMode::Default, postWrapMode = WrapMode::Default;  // all but Loop and PingPong hold the end value

    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<CurvePoint> keys);
    static AnimationCurve Linear(float t0, float v0, float t1, float v1);  // a single key when the times are equal

    int AddKey(const CurvePoint& key);       // its place, or -1 when a key has exactly that time
    int AddKey(float time, float value);     // smooths it and its neighbours
    int MoveKey(int index, CurvePoint key);  // keeps the old time when another key has the new one
    void RemoveKey(int index);
    void SetKeys(std::vector<CurvePoint> keys);  // throws `std::invalid_argument` unless they stand in order of time

    int length() const { return static_cast<int>(points.size()); }
    const CurvePoint& operator[](int index) const { return points[static_cast<size_t>(index)]; }
    std::span<const CurvePoint> keys() const { return points; }

    float Evaluate(float time) const;  // 0 without keys

    friend bool operator==(const AnimationCurve&, const AnimationCurve&) = default;
    static void Describe(TypeBuilder<AnimationCurve>& t);

private:
    void Smooth(int index);

    std::vector<CurvePoint> points;
};

/// Colours from 0 to 1, linear between the keys; opaque white without any. The keys stand in order of time.
class Gradient
{
public:
    struct ColorKey {
        Color color;
        float time = 0;
    };
    struct AlphaKey {
        float alpha = 1, time = 0;
    };

    std::vector<ColorKey> colorKeys;  // their own alpha doesn't count
    std::vector<AlphaKey> alphaKeys;

    Color Evaluate(float time) const;

    static void Describe(TypeBuilder<Gradient>& t);
};

}
