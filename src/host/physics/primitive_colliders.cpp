/*
 * Answers ray casts, sweeps, overlaps and nearest-point queries for balls, capsules and boxes.
 * Round shapes are first reduced to one RoundedLine in the world, and Shapes does the rest; a box
 * handles rays and points in its own space, but sweeps and overlaps through its twelve world
 * triangles. In a cast, the contact's distance comes in as the limit and goes out shortened on a
 * hit. Shapes are worked out from the fields and the placement on every query, so none can go
 * stale. At the end the types are registered and new primitive objects get their colliders.
 */
#include "host/physics/primitive_colliders.h"

#include "host/object/describe.h"
#include "host/physics/mesh_collider.h"
#include "host/physics/shapes.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

// ---- balls and capsules

RoundedLine SphereCollider::Shape(const Placement& place) const
{
    const Vector3 at = place.toWorld.TransformPoint(center_);
    // The largest scale counts for all directions, so the ball stays round: radius 0.5 under scale
    // (1, -3, 2) becomes 1.5.
    const float scale = std::max({std::abs(place.scale.x), std::abs(place.scale.y), std::abs(place.scale.z)});
    return {at, at, std::abs(radius_) * scale};
}

RoundedLine CapsuleCollider::Shape(const Placement& place) const
{
    // SetDirection stores any number, so it is brought into range here before it is used as an
    // index.
    const int axis = std::clamp(direction_, 0, 2);
    const Vector3 scale{std::abs(place.scale.x), std::abs(place.scale.y), std::abs(place.scale.z)};
    // The larger scale across the axis widens the capsule. For axis 2 the remainders pick 0 and 1.
    const float radius = std::abs(radius_) * std::max(scale[(axis + 1) % 3], scale[(axis + 2) % 3]);
    Vector3 along;
    // Half the straight part, without the round ends: height 2 and radius 0.5 at scale 1 leave 0.5
    // each way. A height below twice the radius gives 0, which is a ball.
    along[axis] = std::max(std::abs(height_) * scale[axis] * 0.5f - radius, 0.0f);
    // The scale is already in the length, so only the rotation may be applied here.
    along = place.rotation * along;
    const Vector3 at = place.toWorld.TransformPoint(center_);
    return {at - along, at + along, radius};
}

Bounds RoundCollider::BoundsAt(const Placement& place) const
{
    return Shape(place).bounds();
}

Vector3 RoundCollider::ClosestAt(const Placement& place, Vector3 point) const
{
    const RoundedLine shape = Shape(place);
    const Vector3 middle = Shapes::ClosestOnLine(point, shape.a, shape.b), out = point - middle;
    // A point inside is its own nearest point. This also keeps a zero vector from being normalised
    // below.
    if (out.SquaredLength() <= shape.radius * shape.radius) return point;
    return middle + out.Normalized() * shape.radius;
}

bool RoundCollider::Cast(const Ray& ray, Contact& contact) const
{
    const RoundedLine shape = Shape(placement);
    // Until this succeeds the contact stays as it was; a ray that starts inside the shape misses.
    if (!Shapes::CastRay(ray.origin, ray.direction, shape, contact.distance)) return false;
    contact.point = ray.At(contact.distance);
    contact.normal = (contact.point - Shapes::ClosestOnLine(contact.point, shape.a, shape.b)).Normalized();
    return true;
}

bool RoundCollider::Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const
{
    const RoundedLine shape = Shape(placement);
    if (!Shapes::Cast(moving, direction, shape, contact.distance)) return false;
    // The moving line is put where it stops, and the nearest points of both centre lines then give
    // the normal, from this shape towards the moving one.
    const Vector3 way = direction * contact.distance;
    Vector3 onMoving, onShape;
    Shapes::Closest(moving.a + way, moving.b + way, shape.a, shape.b, onMoving, onShape);
    contact.normal = (onMoving - onShape).Normalized();
    contact.point = onShape + contact.normal * shape.radius;
    return true;
}

bool RoundCollider::Touches(const RoundedLine& line) const
{
    const RoundedLine shape = Shape(placement);
    Vector3 onLine, onShape;
    Shapes::Closest(line.a, line.b, shape.a, shape.b, onLine, onShape);
    const float reach = line.radius + shape.radius;
    // Squared lengths save the root. Shapes that just touch, at exactly the sum of the radii,
    // don't count.
    return (onLine - onShape).SquaredLength() < reach * reach;
}

bool RoundCollider::IsRound(RoundedLine& shape) const
{
    shape = Shape(placement);
    return true;
}

void RoundCollider::AddTriangles(std::vector<Triangle>& to, const Bounds&) const
{
    constexpr int Rings = 6, Sides = 12;  // the rings of both halves, from pole to pole
    const RoundedLine shape = Shape(placement);
    const Vector3 along = shape.b - shape.a;
    // The rings are laid out around the up axis and then turned along the line. A ball has no such
    // direction, so it keeps up.
    const Quaternion turn = Quaternion::FromTo(Vector3::Up, along.SquaredLength() > 0 ? along : Vector3::Up);
    const auto at = [&](int ring, int side) {
        const float up = (static_cast<float>(ring) / Rings - 0.5f) * Mathx::Pi;
        const float around = static_cast<float>(side) * 2 * Mathx::Pi / Sides;
        const Vector3 out{std::cos(up) * std::cos(around), std::sin(up), std::cos(up) * std::sin(around)};
        // Rings 0 to 3 belong to the end a and 4 to 6 to b, so the strip between rings 3 and 4
        // also spans the straight part.
        return (ring * 2 > Rings ? shape.b : shape.a) + turn * out * shape.radius;
    };
    // Gives 6 * 12 * 2 = 144 triangles wound to face outwards, whatever bounds were asked for. At
    // the poles half of them have practically no area.
    for (int ring = 0; ring < Rings; ++ring) {
        for (int side = 0; side < Sides; ++side) {
            to.push_back({at(ring, side), at(ring + 1, side), at(ring + 1, side + 1)});
            to.push_back({at(ring, side), at(ring + 1, side + 1), at(ring, side + 1)});
        }
    }
}

void SphereCollider::Describe(TypeBuilder<SphereCollider>& t)
{
    // The described base is Collider and not RoundCollider, so center and radius are listed here
    // and again for the capsule. These protected fields must be named through the derived class
    // for C++ to allow access.
    t.Name("Host.SphereCollider").Base<Collider>().RunsWhileEditing();
    t.SavedProperty("center", &SphereCollider::center_, &SphereCollider::center, &SphereCollider::SetCenter);
    t.SavedProperty("radius", &SphereCollider::radius_, &SphereCollider::radius, &SphereCollider::SetRadius);
}

void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& t)
{
    t.Name("Host.CapsuleCollider").Base<Collider>().RunsWhileEditing();
    t.SavedProperty("center", &CapsuleCollider::center_, &CapsuleCollider::center, &CapsuleCollider::SetCenter);
    t.SavedProperty("radius", &CapsuleCollider::radius_, &CapsuleCollider::radius, &CapsuleCollider::SetRadius);
    t.SavedProperty("height", &CapsuleCollider::height_, &CapsuleCollider::height, &CapsuleCollider::SetHeight);
    t.SavedProperty("direction", &CapsuleCollider::direction_, &CapsuleCollider::direction, &CapsuleCollider::SetDirection);
}

// ---- boxes

Bounds BoxCollider::Shape() const
{
    // In the collider's own space, before scale and rotation. A negative size gives the same box
    // as a positive one.
    return Bounds::Of(center_, {std::abs(size_.x), std::abs(size_.y), std::abs(size_.z)});
}

Bounds BoxCollider::BoundsAt(const Placement& place) const
{
    return Shape().Placed(place.toWorld);
}

Vector3 BoxCollider::ClosestAt(const Placement& place, Vector3 point) const
{
    const Bounds shape = Shape();
    const Vector3 local = place.toLocal.TransformPoint(point);
    // A point inside is returned as it came, without the rounding of a way there and back.
    return shape.Contains(local) ? point : place.toWorld.TransformPoint(shape.ClosestPoint(local));
}

bool BoxCollider::Cast(const Ray& ray, Contact& contact) const
{
    const Bounds shape = Shape();
    const Vector3 from = placement.toLocal.TransformPoint(ray.origin) - shape.center;
    // Not normalised on purpose: distances along the ray then stay those of the world. At scale 2,
    // a ray from x = -6 along x starts at -3 with direction 0.5; with a reach of 0.5 it enters at
    // 6 - 1 = 5.
    const Vector3 direction = placement.toLocal.TransformVector(ray.direction);
    float enters = -Mathx::Infinity, leaves = Mathx::Infinity;
    int side = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const float reach = shape.extents[axis];
        // Parallel to these two sides, the ray either misses the box for good or isn't limited by
        // them; dividing would fail.
        if (direction[axis] == 0) {
            if (std::abs(from[axis]) > reach) return false;
            continue;
        }
        const float middle = -from[axis] / direction[axis], half = std::abs(reach / direction[axis]);
        // The box is entered where the last pair of sides is entered, and that pair provides the
        // normal.
        if (middle - half > enters) enters = middle - half, side = axis;
        leaves = std::min(leaves, middle + half);
    }
    // Negative where the ray starts inside or the box lies behind it; both are misses.
    if (enters > leaves || enters < 0 || enters > contact.distance) return false;

    contact.distance = enters;
    contact.point = ray.At(enters);
    // A row of the inverse matrix is at right angles to the face even under uneven scale, where a
    // transformed axis need not be. The sign then turns it against the ray.
    const Vector3 normal = placement.toLocal.Row(side).XYZ().Normalized();
    contact.normal = direction[side] > 0 ? -normal : normal;
    return true;
}

template <class F>
void BoxCollider::VisitFaces(const Placement& place, F&& visit) const
{
    const Bounds shape = Shape();
    Vector3 corners[8];
    // Bits 0, 1 and 2 of the number choose the sides in x, y and z: corner 5 is +x, -y, +z.
    // Corners 0 and 7 are therefore opposite, and their mean is the middle.
    for (int i = 0; i < 8; ++i) {
        const Vector3 side{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        corners[i] = place.toWorld.TransformPoint(shape.center + Vector3::Scale(side, shape.extents));
    }
    static constexpr int faces[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
    const Vector3 middle = (corners[0] + corners[7]) * 0.5f;
    for (const auto& [a, b, c, d] : faces) {
        Triangle first{corners[a], corners[b], corners[c]}, second{corners[a], corners[c], corners[d]};
        // The table winds the faces outwards, but a mirroring placement turns them inwards. Both
        // halves lie in one plane, so the first decides for the second too.
        if (Vector3::Dot(first.Normal(), first.a - middle) < 0) std::swap(first.b, first.c), std::swap(second.b, second.c);
        visit(first);
        visit(second);
    }
}

bool BoxCollider::Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const
{
    bool hit = false;
    // No stop at the first hit, as a later face may be nearer.
    VisitFaces(placement, [&](const Triangle& face) { hit |= Collider::Cast(moving, direction, face, contact); });
    return hit;
}

bool BoxCollider::Touches(const RoundedLine& line) const
{
    // A line wholly inside may be further than its radius from every face. One end is enough to
    // test: if only the other is inside, the line crosses a face and the distance is 0.
    if (Shape().Contains(placement.toLocal.TransformPoint(line.a))) return true;
    float nearest = Mathx::Infinity;
    VisitFaces(placement, [&](const Triangle& face) {
        float distance;
        Shapes::ClosestToLine(line.a, line.b, face, distance);
        nearest = std::min(nearest, distance);
    });
    // ClosestToLine gives squared distances, hence the squared radius.
    return nearest < line.radius * line.radius;
}

void BoxCollider::AddTriangles(std::vector<Triangle>& to, const Bounds&) const
{
    VisitFaces(placement, [&](const Triangle& face) { to.push_back(face); });
}

void BoxCollider::AddBlocks(std::vector<Block>& to, const Bounds&) const
{
    const Bounds shape = Shape();
    // Half an edge of the box in the world, with scale and rotation, as Block expects it.
    const auto side = [&](int axis) { return placement.toWorld.Column(axis).XYZ() * shape.extents[axis]; };
    to.push_back(Block(placement.toWorld.TransformPoint(shape.center), {side(0), side(1), side(2)}));
}

void BoxCollider::Describe(TypeBuilder<BoxCollider>& t)
{
    t.Name("Host.BoxCollider").Base<Collider>().RunsWhileEditing();
    t.SavedProperty("center", &BoxCollider::center_, &BoxCollider::center, &BoxCollider::SetCenter);
    t.SavedProperty("size", &BoxCollider::size_, &BoxCollider::size, &BoxCollider::SetSize);
}

static const Registered<SphereCollider, CapsuleCollider, BoxCollider> registered;

static const int primitives = GameObject::primitiveCreated.Add([](GameObject* object, Primitive kind) {
    switch (kind) {
        case Primitive::Sphere: object->AddComponent<SphereCollider>(); break;
        case Primitive::Capsule:
        // Height 2 with the default radius 0.5 reaches from -1 to 1 along y. Cylinders get the
        // same capsule, round ends included.
        case Primitive::Cylinder: object->AddComponent<CapsuleCollider>()->SetHeight(2); break;
        case Primitive::Cube: object->AddComponent<BoxCollider>(); break;
        case Primitive::Plane:
        case Primitive::Quad: object->AddComponent<MeshCollider>()->SetMesh(Mesh::Primitive(kind).Get()); break;
    }
});

}
