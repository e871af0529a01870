/*
 * Tests axis-aligned boxes, given by center and half size, against culling planes. For each plane
 * the center's signed distance is compared with the box's reach along the normal, which spares
 * testing eight corners. FromCamera fills planes in the form that both tests expect.
 */
#include "core/engine/frustum_planes.h"

#include "host/render/camera.h"

namespace Draxen
{

namespace
{

float Distance(const Vector4& plane, Vector3 center)
{
    return Vector3::Dot(plane.XYZ(), center) + plane.w;
}

/// How far the box reaches along the plane's normal.
float Reach(const Vector4& plane, Vector3 extents)
{
    return extents.x * std::abs(plane.x) + extents.y * std::abs(plane.y) + extents.z * std::abs(plane.z);
}

}

void FrustumPlanes::FromCamera(const Camera& camera, std::span<Vector4> planes)
{
    const auto culling = camera.FrustumPlanes();
    if (planes.size() < culling.size()) throw std::invalid_argument("a camera has six planes");
    for (size_t i = 0; i < culling.size(); ++i) {
        const Vector3 normal = culling[i].normal;
        planes[i] = {normal.x, normal.y, normal.z, culling[i].distance};
    }
}

IntersectResult FrustumPlanes::Intersect(std::span<const Vector4> planes, Vector3 center, Vector3 extents)
{
    IntersectResult result = IntersectResult::In;
    for (const Vector4& plane : planes) {
        const float distance = Distance(plane, center), reach = Reach(plane, extents);
        // One plane with the whole box behind it settles the answer; a box that only touches it
        // from behind is out too.
        if (distance + reach <= 0) return IntersectResult::Out;
        // Distance 1 with reach 2 spans -1 to 3, hence Partial. The loop goes on, as a later plane
        // may still say Out.
        if (!(distance > reach)) result = IntersectResult::Partial;
    }
    return result;
}

bool FrustumPlanes::SimpleIntersect(std::span<const Vector4> planes, Vector3 center, Vector3 extents)
{
    for (const Vector4& plane : planes) {
        if (Distance(plane, center) + Reach(plane, extents) <= 0) return false;
    }
    return true;
}

}
