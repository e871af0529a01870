#pragma once

#include "host/maths/vectors.h"

namespace host
{

/// A rotation. `a * b` applies b first.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static const Quaternion Identity;

    static Quaternion Euler(Vector3 degrees);  // pitch, yaw, roll: roll is applied first, yaw last
    static Quaternion Euler(float pitch, float yaw, float roll) { return Euler({pitch, yaw, roll}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion FromTo(Vector3 from, Vector3 to);  // the shortest turn
    /// Turns z to `forward` and y as near to `up` as that allows; identity for a zero direction.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up);
    static Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z);  // what turns into these, which stand at right angles

    Vector3 EulerAngles() const;  // each in [0, 360)
    void ToAngleAxis(float& degrees, Vector3& axis) const;
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;

    static constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    static float Angle(const Quaternion& a, const Quaternion& b);
    static Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion LerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees);
};

constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b)
{
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& q, Vector3 v)
{
    const Vector3 axis{q.x, q.y, q.z};
    const Vector3 t = 2 * Vector3::Cross(axis, v);
    return v + q.w * t + Vector3::Cross(axis, t);
}
constexpr bool operator==(const Quaternion& a, const Quaternion& b)
{
    return Quaternion::Dot(a, b) > 0.999999f;
}

inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

}
