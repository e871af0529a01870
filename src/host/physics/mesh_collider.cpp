/*
 * Answers rays, sweeps, touches and searches for the closest point on the triangles of a mesh or
 * of its convex hull. Triangles fetches the tree when it is first needed and again once the mesh
 * or its version differs, and Prepare shares one tree among the colliders of a mesh. Trees are in
 * the mesh's own space: queries go there to pick triangles, while sweeps and distances are
 * measured on triangles placed in the world, where an uneven scale can't distort them.
 */
#include "host/physics/mesh_collider.h"

#include "host/object/describe.h"
#include "host/physics/ray_hit.h"
#include "host/physics/shapes.h"
#include "host/physics/triangle_tree.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>
#include <unordered_map>

namespace host
{

namespace
{

/// All colliders of one mesh share its triangles.
struct Prepared {
    // Held weakly, so that a tree lives only as long as somebody uses it.
    std::weak_ptr<const TriangleTree> triangles;
    uint32_t version = 0;
};

std::shared_ptr<const TriangleTree> Prepare(const Ref<Mesh>& mesh, bool convex)
{
    static std::unordered_map<int64_t, Prepared>& all = *new std::unordered_map<int64_t, Prepared>;
    static size_t many = 256;
    // A mesh and its hull have separate keys: the id 7 gives 14 and 15.
    Prepared& known = all[int64_t(mesh.Id()) * 2 + convex];
    std::shared_ptr<const TriangleTree> triangles = known.triangles.lock();
    if (triangles && known.version == mesh->version()) return triangles;

    const auto made = std::make_shared<TriangleTree>();
    if (convex) made->BuildHull(mesh->vertices());
    if (!made->count()) made->Build(mesh->vertices(), mesh->AllTriangles());  // a flat one has no hull
    known = {made, mesh->version()};
    if (all.size() > many) {
        // The entry just made survives this, as its tree is still held here. With 100 entries
        // left, the next sweep comes after 456.
        std::erase_if(all, [](const auto& entry) { return entry.second.triangles.expired(); });
        many = all.size() * 2 + 256;
    }
    return made;
}

/// The way of a shape as the mesh sees it.
BoxPath LocalPath(const RoundedLine& shape, Vector3 direction, const Matrix4& toLocal)
{
    // The box of a turned box is larger than the shape, so the tree may offer triangles that an
    // exact test then refuses.
    const Bounds box = shape.bounds().Placed(toLocal);
    return BoxPath(box.center, toLocal.TransformVector(direction), box.extents);
}

}

void MeshCollider::Awake()
{
    if (mesh_) return;
    if (const Ref<MeshFilter> shown = gameObject().GetComponent<MeshFilter>()) mesh_ = shown->sharedMesh;
}

void MeshCollider::SetMesh(Mesh* mesh)
{
    mesh_ = mesh;
    Changed();
}

void MeshCollider::SetConvex(bool convex)
{
    // Triangles compares only the mesh's id and version, so a change of convex has to drop the
    // tree here.
    if (convex_ != convex) triangles = nullptr;
    convex_ = convex;
}

const TriangleTree& MeshCollider::Triangles() const
{
    static const TriangleTree none;
    const Mesh* mesh = mesh_.Get();
    if (!mesh) return none;
    if (!triangles || meshId != mesh->Id() || meshVersion != mesh->version()) {
        triangles = Prepare(mesh_, convex_);
        meshId = mesh->Id();
        meshVersion = mesh->version();
    }
    return *triangles;
}

Bounds MeshCollider::BoundsAt(const Placement& place) const
{
    const Mesh* mesh = mesh_.Get();
    return mesh ? mesh->bounds.Placed(place.toWorld) : Bounds{place.toWorld.position(), {}};
}

/// Both ways lead out more often than in. One that meets an edge counts both its triangles.
bool MeshCollider::IsInside(const TriangleTree& tree, Vector3 localPoint) const
{
    static constexpr Vector3 Askew{0.3127f, 0.9011f, 0.1913f};  // along no edge of a tidy mesh
    // A point beside a lone floor meets it one way and nothing the other way, so it isn't inside.
    return tree.CountCrossings(localPoint, Askew) && tree.CountCrossings(localPoint, -Askew);
}

Vector3 MeshCollider::ClosestAt(const Placement& place, Vector3 point) const
{
    const TriangleTree& tree = Triangles();
    const Vector3 local = place.toLocal.TransformPoint(point);
    if (IsInside(tree, local)) return point;

    // how much a length of the mesh shrinks at most: beyond that no triangle can be nearer
    const float smallest = std::min({std::abs(place.scale.x), std::abs(place.scale.y), std::abs(place.scale.z)});
    Vector3 closest = point;
    float nearest = Mathx::Infinity, localLimit = Mathx::Infinity;
    tree.VisitNear(local, localLimit, [&](int i) {
        const Vector3 candidate = Shapes::ClosestOnTriangle(point, tree.At(i).Placed(place.toWorld, false));
        const float distance = (candidate - point).Length();
        if (distance >= nearest) return;
        nearest = distance;
        closest = candidate;
        // At a scale of (2, 0.5, 1), what is 3 away in the world is at most 6 away in the mesh. A
        // scale of 0 on an axis allows no such limit, so it stays infinite.
        if (smallest > 0) localLimit = distance / smallest;
    });
    return closest;
}

bool MeshCollider::Cast(const Ray& ray, Contact& contact) const
{
    const TriangleTree& tree = Triangles();
    const Vector3 from = placement.toLocal.TransformPoint(ray.origin);
    // The direction isn't brought back to a length of 1, so that distances stay those of the
    // world: at a scale of 2 it is half as long, and 4 times it is still 4 in the world.
    const int triangle = tree.CastRay(from, placement.toLocal.TransformVector(ray.direction), contact.distance);
    if (triangle < 0) return false;
    contact.triangle = triangle;
    contact.point = ray.At(contact.distance);
    // The transposed inverse keeps a normal square to its surface: at a scale of (2, 1, 1), (1, 1,
    // 0) becomes (0.5, 1, 0) while the slope (1, -1, 0) becomes (2, -1, 0).
    contact.normal = Shapes::Direction(placement.toLocal.Transposed().TransformVector(tree.At(triangle).Normal()));
    return true;
}

bool MeshCollider::Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const
{
    const TriangleTree& tree = Triangles();
    // Mirroring reverses the order of a triangle's corners, and with it the front.
    const bool isMirrored = placement.toWorld.Determinant() < 0;
    bool hit = false;
    tree.Visit(LocalPath(moving, direction, placement.toLocal), contact.distance, [&](int i) {
        if (!Collider::Cast(moving, direction, tree.At(i).Placed(placement.toWorld, isMirrored), contact)) return;
        contact.triangle = i;
        hit = true;
    });
    return hit;
}

bool MeshCollider::Touches(const RoundedLine& line) const
{
    const TriangleTree& tree = Triangles();
    // A hull is solid, so a shape wholly inside touches it. One end is enough: if only the other
    // is inside, the line crosses a triangle.
    bool touches = convex_ && IsInside(tree, placement.toLocal.TransformPoint(line.a));
    float limit = touches ? -1.0f : 0.0f;
    tree.Visit(LocalPath(line, {}, placement.toLocal), limit, [&](int i) {
        float distance;
        Shapes::ClosestToLine(line.a, line.b, tree.At(i).Placed(placement.toWorld, false), distance);
        // The distance is squared: a radius of 0.5 needs less than 0.25.
        if (distance >= line.radius * line.radius) return;
        touches = true;
        limit = -1;  // no need to look further
    });
    return touches;
}

void MeshCollider::AddTriangles(std::vector<Triangle>& to, const Bounds& within) const
{
    const TriangleTree& tree = Triangles();
    const bool isMirrored = placement.toWorld.Determinant() < 0;
    const Bounds box = within.Placed(placement.toLocal);
    float limit = 0;
    // Picked by boxes, so some triangles may lie outside the bounds.
    tree.Visit(BoxPath(box.center, {}, box.extents), limit,
               [&](int i) { to.push_back(tree.At(i).Placed(placement.toWorld, isMirrored)); });
}

void MeshCollider::AddDetails(const Contact& contact, RayHit& hit) const
{
    const Mesh* mesh = mesh_.Get();
    // A hull's corners aren't the mesh's, so no uvs can be looked up by them.
    if (!mesh || convex_ || contact.triangle < 0) return;
    const TriangleTree& tree = Triangles();
    const Triangle t = tree.At(contact.triangle);
    const Vector3 point = placement.toLocal.TransformPoint(contact.point), normal = t.Normal();
    const float area = normal.SquaredLength();
    if (area == 0) return;
    // The shares of b and c, with the rest for a: in the triangle (0, 0, 0), (1, 0, 0), (0, 1, 0)
    // the point (0.25, 0.5, 0) gives 0.25 and 0.5.
    const float ofB = Vector3::Dot(Vector3::Cross(t.a - t.c, point - t.c), normal) / area;
    const float ofC = Vector3::Dot(Vector3::Cross(t.b - t.a, point - t.a), normal) / area;
    const auto interpolate = [&](int channel) {
        const std::span<const Vector4> uvs = mesh->uvs(channel);
        const int* corners = tree.Corners(contact.triangle);
        const auto at = [&](int i) {
            return static_cast<size_t>(corners[i]) < uvs.size() ? uvs[static_cast<size_t>(corners[i])] : Vector4();
        };
        const Vector4 a = at(0), b = at(1), c = at(2);
        return Vector2{a.x + (b.x - a.x) * ofB + (c.x - a.x) * ofC, a.y + (b.y - a.y) * ofB + (c.y - a.y) * ofC};
    };
    hit.uv = interpolate(0);
    hit.uv2 = mesh->uvs(1).empty() ? hit.uv : interpolate(1);
}

void MeshCollider::Describe(TypeBuilder<MeshCollider>& t)
{
    t.Name("Host.MeshCollider").Base<Collider>().RunsWhileEditing();
    // Both go through their setters, which keep the tree in step with the values.
    t.SavedProperty("mesh", &MeshCollider::mesh, &MeshCollider::SetMesh);
    t.SavedProperty("convex", &MeshCollider::convex, &MeshCollider::SetConvex);
}

static const Registered<MeshCollider> registered;

}
