#pragma once

#include "host/maths/matrix4.h"

namespace host
{

struct Plane {
    Vector3 normal;
    float distance = 0;

    static Plane Through(Vector3 point, Vector3 normal);
    static Plane Through(Vector3 a, Vector3 b, Vector3 c);  // clockwise as seen from the normal's side

    constexpr float DistanceTo(Vector3 point) const
    {
        return Vector3::Dot(normal, point) + distance;
    }  // positive on the normal's side
    constexpr bool IsInFront(Vector3 point) const { return DistanceTo(point) > 0; }
    constexpr Vector3 ClosestPoint(Vector3 point) const { return point - normal * DistanceTo(point); }
};

struct Ray {
    Vector3 origin, direction = Vector3::Forward;

    Ray() = default;
    Ray(Vector3 origin, Vector3 direction) : origin(origin), direction(direction.Normalized()) {}

    constexpr Vector3 At(float distance) const { return origin + direction * distance; }
    /// The distance to the plane; false, with a negative one, when it lies behind, and with 0 when the ray runs along it.
    bool Hits(const Plane& plane, float& distance) const;
};

/// A box along the axes.
struct Bounds {
    Vector3 center, extents;

    static Bounds Of(Vector3 center, Vector3 size) { return {center, size * 0.5f}; }
    static Bounds MinMax(Vector3 min, Vector3 max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }

    constexpr Vector3 min() const { return center - extents; }
    constexpr Vector3 max() const { return center + extents; }
    constexpr Vector3 size() const { return extents * 2; }

    void Include(Vector3 point);
    void Merge(const Bounds& other);
    Bounds Placed(const Matrix4& by) const;                                   // the smallest around it once it has been moved
    void Expand(float amount) { extents += Vector3::One * (amount * 0.5f); }  // in all, half on each side
    bool Contains(Vector3 point) const;
    bool Intersects(const Bounds& other) const;
    bool Hits(const Ray& ray, float& distance) const;  // negative when the ray starts inside
    Vector3 ClosestPoint(Vector3 point) const;
    float SquaredDistance(Vector3 point) const;

    friend constexpr bool operator==(const Bounds& a, const Bounds& b) { return a.center == b.center && a.extents == b.extents; }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static constexpr Rect MinMax(float xMin, float yMin, float xMax, float yMax)
    {
        return {xMin, yMin, xMax - xMin, yMax - yMin};
    }

    constexpr float xMax() const { return x + width; }
    constexpr float yMax() const { return y + height; }
    constexpr Vector2 position() const { return {x, y}; }
    constexpr Vector2 size() const { return {width, height}; }
    constexpr Vector2 center() const { return {x + width / 2, y + height / 2}; }

    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < xMax() && p.y >= y && p.y < yMax(); }
    constexpr bool Overlaps(const Rect& r) const { return r.xMax() > x && r.x < xMax() && r.yMax() > y && r.y < yMax(); }
    Vector2 ClosestPoint(Vector2 point) const;

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

}
