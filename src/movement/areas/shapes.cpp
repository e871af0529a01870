/*
 * Decides whether a point lies in a polygon or in a collider. Both try a cheap box first and do
 * the exact test after it. A collider shape either makes its own disabled collider or looks one up
 * in the scene by path; the lookup may fail at first and is repeated by later queries. What the
 * box means depends on this: local space for a made collider, world space for one that is looked
 * up.
 */
#include "movement/areas/shapes.h"

#include "app/const/layer_define.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "host/physics/mesh_collider.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Area
{

void Polygon::SetPoints(std::vector<Vector2> points)
{
    points_ = std::move(points);
    // An inverted box, so that the first corner sets both ends. The box is relative to `position`,
    // like the corners.
    min = Vector2::One * Mathx::Infinity;
    max = -min;
    for (const Vector2 corner : points_) {
        min = Vector2::Min(min, corner);
        max = Vector2::Max(max, corner);
    }
}

// The products of floats are exact in double, so the comparison needs no tolerance. A dot product
// above 0 means beyond an end: for the edge (0,0) to (4,0), point (1,0) gives -3 and lies on it,
// while (5,0) gives 5 and doesn't.
static bool LiesOnEdge(Vector2 point, Vector2 a, Vector2 b)
{
    const Vector2 toA = a - point, toB = b - point;
    return double{toA.x} * toB.y == double{toA.y} * toB.x && Vector2::Dot(toA, toB) <= 0;
}

bool Polygon::OverlapPoint(Vector3 point)
{
    const Vector2 p = (point - position).XZ();
    if (points_.size() < 3 || p.x < min.x || p.x > max.x || p.y < min.y || p.y > max.y) return false;
    bool inside = false;
    Vector2 a = points_.back();
    for (const Vector2 b : points_) {
        if (LiesOnEdge(p, a, b)) return true;
        // Counts the edges that cross the point's height to its right; an odd number means inside.
        // The first condition also rules out level edges, so the division is never by zero. In a
        // square from (0,0) to (4,4), point (1,2) has only the edge at x = 4 on its right.
        if ((a.y > p.y) != (b.y > p.y) && a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y) > p.x) inside = !inside;
        a = b;
    }
    return inside;
}

static Ref<Collider> MakeCylinder()
{
    const Ref<GameObject> object = GameObject::CreatePrimitive(Primitive::Cylinder);
    DestroyNow(object->GetComponent<Collider>().Get());
    DestroyNow(object->GetComponent<MeshRenderer>().Get());
    const Ref<MeshCollider> collider = object->AddComponent<MeshCollider>();  // takes the filter's mesh
    collider->SetConvex(true);
    // The filter has to stay until the mesh collider has been added.
    DestroyNow(object->GetComponent<MeshFilter>().Get());
    return collider;
}

static Ref<Collider> MakeCollider(AreaColliderType type)
{
    switch (type) {
        case AreaColliderType::Sphere: return GameObject::Create({})->AddComponent<SphereCollider>();
        case AreaColliderType::Box: return GameObject::Create({})->AddComponent<BoxCollider>();
        case AreaColliderType::Cylinder: return MakeCylinder();
        default: return nullptr;
    }
}

std::unique_ptr<ShapeCollider> ShapeCollider::Create(AreaColliderType coType, Vector3 pos, Vector3 eul, Vector3 scale,
                                                     Vector3 boundMin, Vector3 boundMax, std::string_view path)
{
    auto shape = std::make_unique<ShapeCollider>();
    if (coType == AreaColliderType::Mesh) {
        shape->meshPath = "root" + std::string(path);
        shape->box = Bounds::MinMax(boundMin, boundMax);
        // A failed search doesn't matter here: the shape is returned anyway and OverlapPoint
        // searches again.
        shape->TryFindMeshColliderIns();
        return shape;
    }
    try {
        const Ref<Collider> made = MakeCollider(coType);
        if (!made) return nullptr;
        shape->Adopt(*made, pos, eul, scale);
        return shape;
    } catch (const std::exception& error) {
        constexpr const char* names[] = {"Sphere", "Box", "Mesh", "Cylinder"};
        GameLog::Error("Create Shape Collider Failed.  Type:{0} Msg:{1},Stack:{2}", names[static_cast<int>(coType) - 1],
                       error.what(), "");
        return nullptr;
    }
}

Ref<Transform> ShapeCollider::ShapeRoot()
{
    static Ref<Transform> root;
    // Made on first use, and again once the old root is gone.
    if (!root) root = &GameObject::Create("AreaShapeColliderRoot")->transform();
    return root;
}

void ShapeCollider::Adopt(Collider& made, Vector3 pos, Vector3 eul, Vector3 scale)
{
    // Measured before the placement below, so the box stays in the collider's own space, where
    // CheckAABB brings the point.
    box = made.bounds();  // it still stands at the origin
    made.SetEnabled(false);
    collider = &made;

    GameObject& object = made.gameObject();
    object.name = "AreaColliderTrigger";
    object.layer = LayerDefine::LAYER_IGNORE_RAYCAST;
    object.transform().SetPositionAndRotation(pos, Quaternion::Euler(eul));
    object.transform().SetLocalScale(scale);
    object.transform().SetParent(ShapeRoot().Get());
}

bool ShapeCollider::CheckAABB(Vector3 point) const
{
    if (!collider) return box.Contains(point);
    // A scene collider goes straight to the exact test; its box only limits where the search is
    // worthwhile.
    return !meshPath.empty() || box.Contains(collider->transform().InverseTransformPoint(point));
}

void ShapeCollider::TryFindMeshColliderIns()
{
    if (meshPath.empty()) return;
    const Ref<GameObject> object = GameObject::Find(meshPath);
    if (!object) return Log::Write(LogType::Message, "Can not FIND!!!!:" + meshPath);
    collider = object->GetComponent<Collider>();
    if (collider) collider->SetEnabled(false);
}

bool ShapeCollider::OverlapPoint(Vector3 point)
{
    if (!CheckAABB(point)) return false;
    if (!collider) {
        // A collider found now is used from the next query on; this one still answers false.
        TryFindMeshColliderIns();
        return false;
    }
    // For a point inside, the closest point is the point itself.
    const Vector3 closest = collider->ClosestPoint(point);
    return Mathx::Approximately(closest.x, point.x) && Mathx::Approximately(closest.y, point.y) &&
           Mathx::Approximately(closest.z, point.z);
}

}
