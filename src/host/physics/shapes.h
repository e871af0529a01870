#pragma once

#include "host/maths/values.h"

// Distances and sweeps between plain shapes in the world. A sweep only answers what lies nearer than `distance`, which it
// then shortens. Directions have length 1.

namespace host
{

/// All points within `radius` of the line between `a` and `b`; a ball where they are one.
struct RoundedLine {
    Vector3 a, b;
    float radius = 0;

    Bounds bounds() const;
};

struct Triangle {
    Vector3 a, b, c;

    Vector3 Normal() const { return Vector3::Cross(b - a, c - a); }  // outwards; its length is twice the area
    Triangle Placed(const Matrix4& by, bool isMirrored) const        // a mirrored one still faces outwards
    {
        const Vector3 second = by.TransformPoint(b), third = by.TransformPoint(c);
        return {by.TransformPoint(a), isMirrored ? third : second, isMirrored ? second : third};
    }
};

struct Shapes {
    /// With length 1, however short it is: normals of fine meshes are tiny.
    static Vector3 Direction(Vector3 way)
    {
        const float length = way.Length();
        return length > 0 ? way / length : way;
    }
    static Vector3 ClosestOnLine(Vector3 point, Vector3 a, Vector3 b);
    static Vector3 ClosestOnTriangle(Vector3 point, const Triangle& triangle);
    static void Closest(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3& onFirst, Vector3& onSecond);  // of two lines
    /// The nearest point of the triangle to the line.
    static Vector3 ClosestToLine(Vector3 a, Vector3 b, const Triangle& triangle, float& squaredDistance);

    /// A ray that starts inside doesn't hit.
    static bool CastRay(Vector3 from, Vector3 direction, const RoundedLine& at, float& distance);
    static bool Cast(const RoundedLine& moving, Vector3 direction, const RoundedLine& at, float& distance);
    static bool Cast(const RoundedLine& moving, Vector3 direction, const Triangle& at, float& distance);  // not from behind
};

/// A box in any position, or a triangle.
class Block
{
public:
    explicit Block(const Triangle& triangle);
    Block(Vector3 middle, const Vector3 (&toSides)[3]);  // to three sides that share a corner

    bool Meets(const Block& other) const;
    Vector3 corner() const { return corners[0]; }

private:
    bool IsBeside(const Block& other, Vector3 axis) const;  // a gap lies between them, seen along the axis

    Vector3 corners[8], edges[3], normals[4];
    int cornerCount, normalCount;
};

/// The way of a box that moves along a line, for the search in trees of boxes. `direction` may have any length.
struct BoxPath {
    Vector3 from, direction, extents;
    Vector3 low, high, inverse;  // the box where it starts, and 1 / direction

    BoxPath(Vector3 from, Vector3 direction, Vector3 extents);

    /// Where it enters, at least 0, as a multiple of `direction`; beyond `limit` there is no way to it.
    bool Enters(Vector3 min, Vector3 max, float limit, float& at) const;
    bool Enters(Vector3 min, Vector3 max, float limit) const
    {
        float at;
        return Enters(min, max, limit, at);
    }
};

inline bool BoxPath::Enters(Vector3 min, Vector3 max, float limit, float& at) const
{
    const auto smaller = [](float a, float b) { return a < b ? a : b; };
    const auto larger = [](float a, float b) { return a > b ? a : b; };
    const float x1 = (min.x - high.x) * inverse.x, x2 = (max.x - low.x) * inverse.x;
    const float y1 = (min.y - high.y) * inverse.y, y2 = (max.y - low.y) * inverse.y;
    const float z1 = (min.z - high.z) * inverse.z, z2 = (max.z - low.z) * inverse.z;
    at = larger(larger(smaller(x1, x2), smaller(y1, y2)), larger(smaller(z1, z2), 0));
    return at <= smaller(smaller(larger(x1, x2), larger(y1, y2)), smaller(larger(z1, z2), limit));
}

}
