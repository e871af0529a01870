/*
 * Declares flat colliders that answer whether they contain a point of the world. The base holds
 * the offset and the conversion to the world, and each shape adds its geometry and its test.
 */
#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace host
{

/// A flat shape in the x-y plane of the world.
class Collider2D : public Component
{
public:
    Vector2 offset;
    bool trigger = false;

    virtual bool Contains(Vector2 point) const = 0;

    static void Describe(TypeBuilder<Collider2D>& t);

protected:
    Vector2 ToWorld(Vector2 point) const;
};

class CircleCollider2D : public Collider2D
{
public:
    float radius = 0.5f;

    bool Contains(Vector2 point) const override;

    static void Describe(TypeBuilder<CircleCollider2D>& t);
};

class PolygonCollider2D : public Collider2D
{
public:
    // A square of side 1 around the offset, listed in order along its outline.
    std::vector<Vector2> points{{-0.5f, -0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}};

    bool Contains(Vector2 point) const override;

    static void Describe(TypeBuilder<PolygonCollider2D>& t);
};

}
