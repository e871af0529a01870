/*
 * Creates rotations from angles, axes and directions, converts them back, and blends between them.
 * The formulas work with half angles, because a unit quaternion holds the sine and cosine of half
 * the turn. A quaternion and its negative mean the same rotation, so the comparing and blending
 * methods look at the sign of the dot product to take the shorter way. Degenerate directions end
 * in Identity or in a substitute axis instead of a division by zero.
 */
#include "host/maths/quaternion.h"

#include <algorithm>

namespace host
{

// Adds at most one turn, which is enough for the results of asin and atan2 passed in here: -90
// becomes 270.
static float PositiveDegrees(float radians)
{
    const float degrees = radians * Mathx::RadiansToDegrees;
    const float positive = degrees < 0 ? degrees + 360 : degrees;
    return positive >= 360 ? 0 : positive;  // a tiny negative angle rounds up to the full turn
}

Quaternion Quaternion::Euler(Vector3 degrees)
{
    const Vector3 half = degrees * (Mathx::DegreesToRadians / 2);
    const Quaternion pitch{std::sin(half.x), 0, 0, std::cos(half.x)};
    const Quaternion yaw{0, std::sin(half.y), 0, std::cos(half.y)};
    const Quaternion roll{0, 0, std::sin(half.z), std::cos(half.z)};
    return yaw * pitch * roll;
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis)
{
    const float half = degrees * Mathx::DegreesToRadians / 2;
    const Vector3 n = axis.Normalized();
    // An axis too short to normalise gives no direction to turn about.
    if (n.SquaredLength() == 0) return Identity;
    const float s = std::sin(half);
    return {n.x * s, n.y * s, n.z * s, std::cos(half)};
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to)
{
    from = from.Normalized();
    to = to.Normalized();
    const float dot = Vector3::Dot(from, to);
    // For opposite directions the cross product and 1 + dot both approach zero, leaving nothing to
    // normalise, so any perpendicular axis serves for the half turn.
    if (dot < -0.999999f) return AngleAxis(180, from.Perpendicular());
    const Vector3 axis = Vector3::Cross(from, to);
    // The cross product has length sin(a) and the last part is 1 + cos(a), which is the half-angle
    // quaternion times 2 cos(a / 2). Normalising removes that factor: at 90 degrees, 1 and 1
    // become 0.7071 each.
    return Quaternion{axis.x, axis.y, axis.z, 1 + dot}.Normalized();
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up)
{
    const Vector3 z = forward.Normalized();
    if (z.SquaredLength() == 0) return Identity;
    const Vector3 x = Vector3::Cross(up, z).Normalized();
    // `up` is zero or parallel to the direction, so it can't fix the roll.
    if (x.SquaredLength() == 0) return FromTo(Vector3::Forward, z);
    // y is computed anew from z and x, because `up` need not be at right angles to the direction.
    return FromAxes(x, Vector3::Cross(z, x), z);
}

// Expects unit axes that aren't mirrored. Each branch solves first for a component that is sure to
// be large, so that the root it divides by stays away from zero. A half turn about y has trace -1
// and takes the y branch: the root is 2, s is 0.25 and the result is {0, 1, 0, 0}.
Quaternion Quaternion::FromAxes(Vector3 x, Vector3 y, Vector3 z)
{
    const float trace = x.x + y.y + z.z;
    if (trace > 0) {
        const float s = 0.5f / std::sqrt(trace + 1);
        return {(y.z - z.y) * s, (z.x - x.z) * s, (x.y - y.x) * s, 0.25f / s};
    }
    if (x.x > y.y && x.x > z.z) {
        const float s = 0.5f / std::sqrt(1 + x.x - y.y - z.z);
        return {0.25f / s, (y.x + x.y) * s, (z.x + x.z) * s, (y.z - z.y) * s};
    }
    if (y.y > z.z) {
        const float s = 0.5f / std::sqrt(1 + y.y - x.x - z.z);
        return {(y.x + x.y) * s, 0.25f / s, (z.y + y.z) * s, (z.x - x.z) * s};
    }
    const float s = 0.5f / std::sqrt(1 + z.z - x.x - y.y);
    return {(z.x + x.z) * s, (z.y + y.z) * s, 0.25f / s, (x.y - y.x) * s};
}

Vector3 Quaternion::EulerAngles() const
{
    const Quaternion q = Normalized();
    const Vector3 right = q * Vector3::Right, up = q * Vector3::Up, forward = q * Vector3::Forward;
    // Rounding may push the value just past 1, where asin has no result.
    const float sinPitch = Mathx::Clamp(-forward.y, -1, 1);
    float yaw, roll;
    if (std::abs(sinPitch) > 0.999999f) {  // straight up or down yaw and roll turn the same way: all of it is yaw
        yaw = std::atan2(-right.z, right.x);
        roll = 0;
    } else {
        yaw = std::atan2(forward.x, forward.z);
        // Both arguments carry the cosine of the pitch as a common factor. It cancels here, but
        // vanishes straight up or down, hence the other branch.
        roll = std::atan2(right.y, up.y);
    }
    return {PositiveDegrees(std::asin(sinPitch)), PositiveDegrees(yaw), PositiveDegrees(roll)};
}

void Quaternion::ToAngleAxis(float& degrees, Vector3& axis) const
{
    const Quaternion q = Normalized();
    const Vector3 v{q.x, q.y, q.z};
    const float length = v.Length();
    // atan2 keeps its precision for small turns, where acos would lose it. The angle lies between
    // 0 and 360, above 180 when w is negative.
    degrees = 2 * std::atan2(length, q.w) * Mathx::RadiansToDegrees;
    axis = length > 0 ? v / length : Vector3::Right;
}

Quaternion Quaternion::Normalized() const
{
    const float length = std::sqrt(Dot(*this, *this));
    return length > 1e-5f ? Quaternion{x / length, y / length, z / length, w / length} : Identity;
}

float Quaternion::Angle(const Quaternion& a, const Quaternion& b)
{
    const float dot = std::abs(Dot(a, b));
    // Guards acos against a dot above 1, and reports turns below about 0.16 degrees as 0.
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * Mathx::RadiansToDegrees;
}

Quaternion Quaternion::Lerp(const Quaternion& a, const Quaternion& b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}

Quaternion Quaternion::LerpUnclamped(const Quaternion& a, const Quaternion& b, float t)
{
    const float s = Dot(a, b) < 0 ? -t : t;  // the short way
    const float r = 1 - t;
    // The straight blend cuts through the sphere and comes out short, so it is normalised.
    return Quaternion{a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s}.Normalized();
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float t)
{
    return SlerpUnclamped(a, b, Mathx::Clamp01(t));
}

Quaternion Quaternion::SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t)
{
    const float dot = Dot(a, b);
    const float cosine = std::abs(dot);
    // The sine used as a divisor below nears zero for close rotations, where the straight blend is
    // practically the same.
    if (cosine > 0.9995f) return LerpUnclamped(a, b, t);
    const float angle = std::acos(cosine), sine = std::sin(angle);
    // The weights keep the turning speed even. Halfway to a 90 degree turn the angle here is 45,
    // so both are sin(22.5) / sin(45) = 0.5412.
    const float r = std::sin((1 - t) * angle) / sine;
    const float s = std::sin(t * angle) / (dot < 0 ? -sine : sine);
    return {a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s};
}

Quaternion Quaternion::RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees)
{
    const float angle = Angle(from, to);
    // Equal rotations would divide by zero. Otherwise the step is a share of the angle: 30 of 90
    // degrees gives t = 1/3, and the cap at 1 prevents overshooting.
    return angle == 0 ? to : SlerpUnclamped(from, to, std::min(1.0f, maxDegrees / angle));
}

}
