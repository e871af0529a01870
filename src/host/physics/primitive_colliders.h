/*
 * Declares colliders for balls, capsules and boxes. RoundCollider implements all its queries on
 * top of the virtual Shape, so a derived class only has to turn its fields into a RoundedLine.
 * BoxCollider has queries of its own, based on its local bounds. Setters store the raw value and
 * then call Changed(), so a field must not be written without that call; odd values are dealt with
 * when a shape is worked out.
 */
#pragma once

#include "host/physics/collider.h"

namespace host
{

/// A ball, or one drawn out along a line.
class RoundCollider : public Collider
{
public:
    Vector3 center() const { return center_; }
    float radius() const { return radius_; }
    void SetCenter(Vector3 center) { center_ = center, Changed(); }
    void SetRadius(float radius) { radius_ = radius, Changed(); }
    void AddTriangles(std::vector<Triangle>& to, const Bounds& within) const override;

protected:
    Bounds BoundsAt(const Placement& place) const override;
    Vector3 ClosestAt(const Placement& place, Vector3 point) const override;
    bool Cast(const Ray& ray, Contact& contact) const override;
    bool Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const override;
    bool Touches(const RoundedLine& line) const override;
    // Hands out the world shape itself, so that a caller can calculate with it directly.
    bool IsRound(RoundedLine& shape) const override;

    Vector3 center_;
    float radius_ = 0.5f;

private:
    // In world space, with scale applied and a radius that isn't negative.
    virtual RoundedLine Shape(const Placement& place) const = 0;
};

class SphereCollider : public RoundCollider
{
public:
    static void Describe(TypeBuilder<SphereCollider>& t);

private:
    RoundedLine Shape(const Placement& place) const override;
};

class CapsuleCollider : public RoundCollider
{
public:
    float height() const { return height_; }  // with its round ends
    int direction() const { return direction_; }
    void SetHeight(float height) { height_ = height, Changed(); }
    // Stored unchecked: 5 is returned as 5 by direction(), but acts as 2.
    void SetDirection(int axis) { direction_ = axis, Changed(); }  // x 0, y 1, z 2

    static void Describe(TypeBuilder<CapsuleCollider>& t);

private:
    RoundedLine Shape(const Placement& place) const override;

    // With the default radius of 0.5 this is just a ball.
    float height_ = 1;
    int direction_ = 1;
};

class BoxCollider : public Collider
{
public:
    Vector3 center() const { return center_; }
    Vector3 size() const { return size_; }
    void SetCenter(Vector3 center) { center_ = center, Changed(); }
    void SetSize(Vector3 size) { size_ = size, Changed(); }
    void AddTriangles(std::vector<Triangle>& to, const Bounds& within) const override;

    static void Describe(TypeBuilder<BoxCollider>& t);

protected:
    Bounds BoundsAt(const Placement& place) const override;
    Vector3 ClosestAt(const Placement& place, Vector3 point) const override;
    bool Cast(const Ray& ray, Contact& contact) const override;
    bool Cast(const RoundedLine& moving, Vector3 direction, Contact& contact) const override;
    bool Touches(const RoundedLine& line) const override;
    void AddBlocks(std::vector<Block>& to, const Bounds& within) const override;

private:
    Bounds Shape() const;
    // Calls visit with two outward triangles for each of the six sides; defined in the source
    // file, the only place that can use it.
    template <class F>
    void VisitFaces(const Placement& place, F&& visit) const;

    Vector3 center_, size_ = Vector3::One;
};

}
