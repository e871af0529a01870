/*
 * Tests whether a point of the world lies in a flat circle or polygon. Both shapes keep their
 * geometry relative to the object and bring it into the world through ToWorld at each call, so
 * moves count at once.
 */
#include "host/physics/colliders_2d.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace host
{

Vector2 Collider2D::ToWorld(Vector2 point) const
{
    // The offset is added before the transform, so it turns and scales with the object. The
    // resulting depth is dropped.
    return transform().TransformPoint((point + offset).WithZ()).XY();
}

bool CircleCollider2D::Contains(Vector2 point) const
{
    const Vector3 scale = transform().worldScale();
    // A circle stays round under uneven scale and follows the larger axis: radius 0.5 at scale (2,
    // -3) reaches 1.5. The border counts as inside.
    const float reach = radius * std::max(std::abs(scale.x), std::abs(scale.y));
    return (point - ToWorld({})).SquaredLength() <= reach * reach;
}

bool PolygonCollider2D::Contains(Vector2 point) const
{
    bool isInside = false;
    if (points.empty()) return false;
    // Starting at the last corner includes the edge that closes the outline.
    Vector2 from = ToWorld(points.back());
    for (const Vector2 corner : points) {
        const Vector2 to = ToWorld(corner);
        // Counts the edges to the right of the point; an odd number means inside. Corners exactly
        // at the point's height count as below, so a shared corner isn't counted twice, and level
        // edges are skipped, which also avoids a division by zero. At the centre of the default
        // square only the right edge counts.
        const bool isBeside = (from.y > point.y) != (to.y > point.y);
        if (isBeside && point.x < from.x + (to.x - from.x) * (point.y - from.y) / (to.y - from.y)) isInside = !isInside;
        from = to;
    }
    return isInside;
}

void Collider2D::Describe(TypeBuilder<Collider2D>& t)
{
    t.Name("Host.Collider2D").Base<Component>();
    t.Saved("offset", &Collider2D::offset);
    t.Saved("trigger", &Collider2D::trigger);
    t.Method("Contains", &Collider2D::Contains);
}

void CircleCollider2D::Describe(TypeBuilder<CircleCollider2D>& t)
{
    t.Name("Host.CircleCollider2D").Base<Collider2D>();
    t.Saved("radius", &CircleCollider2D::radius);
}

void PolygonCollider2D::Describe(TypeBuilder<PolygonCollider2D>& t)
{
    t.Name("Host.PolygonCollider2D").Base<Collider2D>();
    t.Saved("points", &PolygonCollider2D::points);
}

static const Registered<Collider2D, CircleCollider2D, PolygonCollider2D> registered;

}
