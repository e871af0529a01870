#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

/// A way or a direction without its height.
constexpr Vector3 Level(Vector3 vector)
{
    return {vector.x, 0, vector.z};
}

}

namespace Draxen::Utility
{

/// Comparisons with a tolerance, tests for broken numbers, and bit flags.
class MathUtil
{
public:
    static constexpr float EPS = 0.001f;

    // All compare each component, so a rotation and its negative differ.
    static bool Approximately(float a, float b, float eps = EPS) { return std::abs(a - b) < eps; }
    static bool Approximately(Vector2 a, Vector2 b, float eps = EPS);
    static bool Approximately(Vector3 a, Vector3 b, float eps = EPS);
    static bool Approximately(const Quaternion& a, const Quaternion& b, float eps = EPS);
    static bool Approximately(const Color& a, const Color& b, float eps = EPS);
    static bool ApproximatelyWithoutScale(const Transform& a, const Transform& b, float eps = EPS);  // in the world

    static bool IsInfinityOrNaN(float v) { return !std::isfinite(v); }
    static bool IsInfinityOrNaN(Vector3 v) { return IsInfinityOrNaN(v.x) || IsInfinityOrNaN(v.y) || IsInfinityOrNaN(v.z); }
    static bool IsInfinityOrNaN(const Vector4& v) { return IsInfinityOrNaN(v.XYZ()) || IsInfinityOrNaN(v.w); }
    static bool IsInfinityOrNaN(const Quaternion& q) { return IsInfinityOrNaN(Vector4{q.x, q.y, q.z, q.w}); }

    // A position counts modulo the width of the flags.
    static constexpr bool BitToBool(uint32_t flag, int pos) { return flag >> (pos & 31) & 1; }
    static constexpr bool BitToBool(uint64_t flag, int pos) { return flag >> (pos & 63) & 1; }
    static constexpr uint32_t BoolToBit(uint32_t flag, int pos, bool on)
    {
        const uint32_t bit = 1u << (pos & 31);
        return on ? flag | bit : flag & ~bit;
    }
    static constexpr void UpdateBit(uint32_t& flag, int pos, bool on) { flag = BoolToBit(flag, pos, on); }
};

/// Squared distances between points and segments, for capsule-shaped triggers.
class TriggerUtil
{
public:
    static float SqrDistPoint2Segment(Vector3 sa, Vector3 sb, Vector3 c);
    static float ClosestPointSegment2Segment(Vector3 p1, Vector3 q1, Vector3 p2, Vector3 q2);
};

}
