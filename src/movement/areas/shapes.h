#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

#include <memory>
#include <string>
#include <vector>

namespace Draxen::Area
{

/// A part of the world that a position lies in or not.
class IShape
{
public:
    virtual ~IShape() = default;
    virtual bool OverlapPoint(Vector3 point) = 0;
};

/// A disc in the horizontal plane, of any height. The rim is outside.
class Circle : public IShape
{
public:
    Circle(Vector3 position, float radius) : position(position), radius(radius) {}
    bool OverlapPoint(Vector3 point) override { return (point - position).XZ().SquaredLength() < radius * radius; }

    Vector3 position;
    float radius;
};

/// A ball. Its surface is outside.
class Sphere : public IShape
{
public:
    Sphere(Vector3 position, float radius) : position(position), radius(radius) {}
    bool OverlapPoint(Vector3 point) override { return (point - position).SquaredLength() < radius * radius; }

    Vector3 position;
    float radius;
};

/// A polygon in the horizontal plane, of any height. The outline is inside; with fewer than three corners nothing is.
class Polygon : public IShape
{
public:
    Polygon(Vector3 position, std::vector<Vector2> points) : position(position) { SetPoints(std::move(points)); }
    bool OverlapPoint(Vector3 point) override;

    const std::vector<Vector2>& points() const { return points_; }
    void SetPoints(std::vector<Vector2> points);  // x and z, from `position`

    Vector3 position;

private:
    std::vector<Vector2> points_;
    Vector2 min, max;
};

enum class AreaColliderType : int { Sphere = 1, Box, Mesh, Cylinder };

/// The inside of a collider: one made for the purpose, or one that comes with the scene. Either ends with its scene.
class ShapeCollider : public IShape
{
public:
    /// Null for an unknown type. `Mesh` uses only the bounds and the path, the other types only the placement.
    static std::unique_ptr<ShapeCollider> Create(AreaColliderType coType, Vector3 pos, Vector3 eul, Vector3 scale,
                                                 Vector3 boundMin, Vector3 boundMax, std::string_view path);
    static Ref<Transform> ShapeRoot();

    bool OverlapPoint(Vector3 point) override;

private:
    void Adopt(Collider& made, Vector3 pos, Vector3 eul, Vector3 scale);
    bool CheckAABB(Vector3 point) const;
    void TryFindMeshColliderIns();

    Ref<Collider> collider;
    std::string meshPath;  // empty unless the collider is the scene's
    Bounds box;            // the collider's own, in its space; or where in the world the scene's is looked for
};

}
