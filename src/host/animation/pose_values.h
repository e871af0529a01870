#pragma once

#include "host/maths/values.h"

namespace host
{

/// Up to four numbers that are processed together.
using Float4 = float __attribute__((vector_size(16)));

inline Float4 ToFloat4(Vector3 v)
{
    return {v.x, v.y, v.z, 0};
}
inline Float4 ToFloat4(const Quaternion& q)
{
    return {q.x, q.y, q.z, q.w};
}
inline Vector3 ToVector3(Float4 v)
{
    return {v[0], v[1], v[2]};
}
inline Quaternion ToQuaternion(Float4 v)
{
    return {v[0], v[1], v[2], v[3]};
}
inline float Dot(Float4 a, Float4 b)
{
    const Float4 p = a * b;
    return (p[0] + p[2]) + (p[1] + p[3]);
}
inline bool Equal(Float4 a, Float4 b)
{
    return a[0] == b[0] && a[1] == b[1] && a[2] == b[2] && a[3] == b[3];
}
/// The same rotation on the side of `other`, so that the two can be mixed.
inline Float4 Near(Float4 rotation, Float4 other)
{
    return Dot(rotation, other) < 0 ? -rotation : rotation;
}

/// A place that root motion leads to.
struct RootPlace {
    Vector3 position;
    Quaternion rotation;

    RootPlace Inverse() const { return {rotation.Inverse() * -position, rotation.Inverse()}; }
    friend RootPlace operator*(const RootPlace& a, const RootPlace& b)  // b as seen from a
    {
        return {a.position + a.rotation * b.position, (a.rotation * b.rotation).Normalized()};
    }
};

}
