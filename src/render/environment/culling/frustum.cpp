/*
 * Sorts boxes into outside, straddling or inside for two kinds of view volume. Both fold their
 * plane tests with a minimum, which works because the results are ordered -1, 0, 1, so the worst
 * plane decides. The sphere variant then corrects that verdict with squared distances, so no root
 * is taken.
 */
#include "render/environment/culling/frustum.h"

namespace Gazon
{

template <size_t N>
static int TestPlanes(const std::array<CullingPlane, N>& planes, const Bounds& box)
{
    int result = IFrustum::Inside;
    for (const CullingPlane& plane : planes) {
        result = std::min(result, plane.Test(box));
        if (result == IFrustum::Outside) break;
    }
    return result;
}

void SixPlaneFrustum::SetCone(std::span<const Plane> sides)
{
    std::ranges::copy(sides.first<4>(), planes.begin());
}

int SixPlaneFrustum::TestAABB(const Bounds& bounds, bool intersectAsOutbound) const
{
    if (intersectAsOutbound && planes[5].Test(bounds) == Straddling) return Outside;
    return TestPlanes(planes, bounds);
}

void FourPlaneTwoSphereFrustum::SetCone(std::span<const Plane> sides)
{
    std::ranges::copy(sides.first<4>(), planes.begin());
}

void FourPlaneTwoSphereFrustum::SetSpheres(Vector3 c, float radius0, float radius1)
{
    const auto [inner, outer] = std::minmax(radius0, radius1);
    center = c;
    radiusMinSqr = inner * inner;
    radiusMaxSqr = outer * outer;
}

int FourPlaneTwoSphereFrustum::TestAABB(const Bounds& bounds, bool intersectAsOutbound) const
{
    const int sides = TestPlanes(planes, bounds);
    if (sides == Outside) return Outside;

    const Vector3 offset = bounds.center - center;
    const float nearSqr = bounds.SquaredDistance(center);
    // The farthest corner lies at the absolute offset plus the extents on each axis: offset (-3,
    // 0, 0) with extents of 1 gives (4, 1, 1), squared 18.
    const float farSqr = (Vector3::Max(offset, -offset) + bounds.extents).SquaredLength();
    if (farSqr < radiusMinSqr || nearSqr > radiusMaxSqr || (intersectAsOutbound && farSqr > radiusMaxSqr)) return Outside;
    return farSqr <= radiusMaxSqr && nearSqr >= radiusMinSqr ? sides : Straddling;
}

}
