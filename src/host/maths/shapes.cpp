/*
 * Answers geometric queries on planes, rays, boxes along the axes and 2D rectangles: building,
 * growing, hitting and nearest points. Boxes are stored as centre and half size, so overlap tests
 * compare centre distances, while growing goes through the corners and back. The end describes the
 * box and the rectangle field by field.
 */
#include "host/maths/shapes.h"

#include "host/object/describe.h"

namespace host
{

Plane Plane::Through(Vector3 point, Vector3 normal)
{
    normal = normal.Normalized();
    // Chosen so that DistanceTo gives 0 at the point: a normal of Up through height 5 stores -5.
    return {normal, -Vector3::Dot(normal, point)};
}

Plane Plane::Through(Vector3 a, Vector3 b, Vector3 c)
{
    return Through(a, Vector3::Cross(b - a, c - a));
}

bool Ray::Hits(const Plane& plane, float& distance) const
{
    const float approach = -Vector3::Dot(direction, plane.normal);
    if (std::abs(approach) < 1e-6f) {
        distance = 0;
        return false;
    }
    // `approach` is the height lost per unit of travel. From behind the plane both values are
    // negative, so the quotient is still positive when the ray heads for it.
    distance = plane.DistanceTo(origin) / approach;
    return distance > 0;
}

// Keeps what the box already covers, so a default box, a single point at the origin, will go on
// containing the origin.
void Bounds::Include(Vector3 point)
{
    *this = MinMax(Vector3::Min(min(), point), Vector3::Max(max(), point));
}

Bounds Bounds::Placed(const Matrix4& by) const
{
    // Absolute values pick the farthest corner for each axis. A cube of extents 1 turned by 45
    // degrees about y reaches 0.7071 + 0.7071 = 1.414 along x.
    const auto reach = [&](int row) {
        return std::fabs(by(row, 0)) * extents.x + std::fabs(by(row, 1)) * extents.y + std::fabs(by(row, 2)) * extents.z;
    };
    return {by.TransformPoint(center), {reach(0), reach(1), reach(2)}};
}

void Bounds::Merge(const Bounds& other)
{
    *this = MinMax(Vector3::Min(min(), other.min()), Vector3::Max(max(), other.max()));
}

bool Bounds::Contains(Vector3 point) const
{
    const Vector3 d = point - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

bool Bounds::Intersects(const Bounds& other) const
{
    const Vector3 d = other.center - center, reach = extents + other.extents;
    return std::abs(d.x) <= reach.x && std::abs(d.y) <= reach.y && std::abs(d.z) <= reach.z;
}

bool Bounds::Hits(const Ray& ray, float& distance) const
{
    float enter = -Mathx::Infinity, leave = Mathx::Infinity;
    for (int i = 0; i < 3; ++i) {
        const float low = min()[i] - ray.origin[i], high = max()[i] - ray.origin[i];
        // A ray parallel to this pair of faces never crosses them: it either starts between them
        // or misses the box.
        if (ray.direction[i] == 0) {
            if (low > 0 || high < 0) return false;
            continue;
        }
        const float a = low / ray.direction[i], b = high / ray.direction[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    // The ray must be inside all three slabs at once, and not wholly past the box. On a miss
    // `distance` stays untouched.
    if (enter > leave || leave < 0) return false;
    distance = enter;
    return true;
}

Vector3 Bounds::ClosestPoint(Vector3 point) const
{
    return Vector3::Min(Vector3::Max(point, min()), max());
}

float Bounds::SquaredDistance(Vector3 point) const
{
    return (ClosestPoint(point) - point).SquaredLength();
}

// May return a point on the far edges, which Contains leaves out.
Vector2 Rect::ClosestPoint(Vector2 point) const
{
    return {std::min(std::max(point.x, x), xMax()), std::min(std::max(point.y, y), yMax())};
}

static void Describe(TypeBuilder<Bounds>& t)
{
    t.Name("Host.Bounds");
    t.Saved("center", &Bounds::center);
    t.Saved("extents", &Bounds::extents);
}

static void Describe(TypeBuilder<Rect>& t)
{
    t.Name("Host.Rect");
    t.Saved("x", &Rect::x);
    t.Saved("y", &Rect::y);
    t.Saved("width", &Rect::width);
    t.Saved("height", &Rect::height);
}

static const Registered<Bounds, Rect> registered;

}
