#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"

#include <array>
#include <span>

namespace Gazon
{

/// A volume that boxes are culled against.
class IFrustum
{
public:
    static constexpr int Outside = -1, Straddling = 0, Inside = 1;

    virtual ~IFrustum() = default;

    /// With `intersectAsOutbound`, a box that reaches beyond the far end counts as outside.
    virtual int TestAABB(const Bounds& bounds, bool intersectAsOutbound) const = 0;
};

/// A plane that looks into a frustum, prepared for tests of boxes.
struct CullingPlane {
    Plane plane;
    Vector3 positiveNormal;

    CullingPlane() = default;
    CullingPlane(const Plane& plane)
        : plane(plane), positiveNormal{std::abs(plane.normal.x), std::abs(plane.normal.y), std::abs(plane.normal.z)}
    {}

    int Test(const Bounds& box) const
    {
        const float distance = plane.DistanceTo(box.center), reach = Vector3::Dot(box.extents, positiveNormal);
        return distance < -reach ? IFrustum::Outside : distance > reach ? IFrustum::Inside : IFrustum::Straddling;
    }
};

/// Four sides, a near and a far plane.
class SixPlaneFrustum final : public IFrustum
{
public:
    void SetCone(std::span<const Plane> sides);  // takes the first four
    void SetFrontAndBack(const Plane& front, const Plane& back) { planes[4] = front, planes[5] = back; }
    int TestAABB(const Bounds& bounds, bool intersectAsOutbound) const override;

private:
    std::array<CullingPlane, 6> planes;
};

/// Four sides, cut by the shell between two spheres.
class FourPlaneTwoSphereFrustum final : public IFrustum
{
public:
    void SetCone(std::span<const Plane> sides);                // takes the first four
    void SetSpheres(Vector3 c, float radius0, float radius1);  // in any order
    int TestAABB(const Bounds& bounds, bool intersectAsOutbound) const override;

private:
    std::array<CullingPlane, 4> planes;
    Vector3 center;
    float radiusMinSqr = 0, radiusMaxSqr = 0;
};

}
