/*
 * Implements what all solid colliders share: a cached placement, membership in the CollisionScene,
 * a surface name with its id, and queries against one collider. Enabling takes the placement and
 * enters the scene; later moves count only when SyncPlacement notices a new transform version. The
 * shapes supply bounds, casts and triangles through virtual methods, which are given the placement
 * or read the cached one.
 */
#include "host/physics/collider.h"

#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/physics/shapes.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

Collider::Placement::Placement(const Transform& transform)
    : toWorld(transform.localToWorld()), toLocal(transform.worldToLocal()), rotation(transform.rotation()),
      scale(transform.worldScale())
{}

Collider::Collider()
{
    // Numbers rise from 1 in order of creation. The scene uses them to decide between hits at
    // equal distance.
    static uint32_t created = 0;
    number = ++created;
}

Collider::~Collider() = default;

void Collider::OnEnable()
{
    placedVersion = transform().version();
    // Has to come before Add, which computes the bounds for the tree from this placement.
    placement = Placement(transform());
    CollisionScene::Add(*this);
}

void Collider::OnDisable()
{
    CollisionScene::Remove(*this);
}

void Collider::SyncPlacement()
{
    // Comparing versions keeps colliders that stand still cheap, as the matrices and the tree are
    // left alone.
    if (transform().version() == placedVersion) return;
    placedVersion = transform().version();
    placement = Placement(transform());
    Changed();
}

void Collider::Changed()
{
    // Without a leaf the collider isn't in the tree; its current bounds are taken when it is
    // added.
    if (leaf) CollisionScene::Update(*this);
}

void Collider::SetSurface(std::string_view name)
{
    surface_ = name;
    const auto& known = CollisionScene::surfaces;
    const auto found = std::find(known.begin(), known.end(), name);
    // The id is the position among the registered names: of two, the second gets 1. An unknown
    // name keeps its text but gets 0, the id of the first. RegisterSurfaces repeats this lookup
    // when the names change.
    materialId_ = found == known.end() ? 0 : static_cast<int>(found - known.begin());
}

Bounds Collider::bounds() const
{
    return BoundsAt(placement);
}

bool Collider::Cast(const RoundedLine& moving, Vector3 direction, const Triangle& face, Contact& contact)
{
    if (!Shapes::Cast(moving, direction, face, contact.distance)) return false;
    const Vector3 way = direction * contact.distance;
    float distance;
    // The line is first moved to where it meets the face; the contact is the point of the face
    // nearest to it there.
    contact.point = Shapes::ClosestToLine(moving.a + way, moving.b + way, face, distance);
    const Vector3 out = Shapes::ClosestOnLine(contact.point, moving.a + way, moving.b + way) - contact.point;
    // The normal points from the face to the core of the moving shape. If the two are within about
    // 0.00001 of each other, that direction is unreliable, and the face's own normal serves.
    contact.normal = Shapes::Direction(out.SquaredLength() > 1e-10f ? out : face.Normal());
    return true;
}

Vector3 Collider::ClosestPoint(Vector3 point) const
{
    const Vector3 closest = ClosestAt(Placement(transform()), point);
    return closest == point ? point : closest;  // on the surface, as exactly as points compare
}

bool Collider::CastRay(const Ray& ray, RayHit& hit, float length) const
{
    Contact contact{.distance = length};
    const Ray straight(ray.origin, ray.direction);
    // A ray without direction hits nothing. Fill runs either way, so a miss clears the old hit.
    if (straight.direction.SquaredLength() > 0 && Cast(straight, contact)) contact.collider = this;
    CollisionScene::Fill(contact, hit);
    return contact.collider;
}

void Collider::AddBlocks(std::vector<Block>& to, const Bounds& within) const
{
    // Shared by all colliders to reuse its memory, so AddTriangles must not lead back here.
    static std::vector<Triangle>& triangles = *new std::vector<Triangle>;
    triangles.clear();
    AddTriangles(triangles, within);
    for (const Triangle& triangle : triangles) to.emplace_back(triangle);
}

void Collider::Describe(TypeBuilder<Collider>& t)
{
    t.Name("Host.Collider").Base<Component>().RunsWhileEditing();
    t.Saved("trigger", &Collider::trigger);
    t.SavedProperty("surface", &Collider::surface, &Collider::SetSurface);
    t.Method("ClosestPoint", &Collider::ClosestPoint);
}

static const Registered<Collider> registered;

}
