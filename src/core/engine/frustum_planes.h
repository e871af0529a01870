#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <span>

namespace Draxen
{

enum class IntersectResult { Out, In, Partial };

/// Tests boxes against culling planes. A plane is its normal in x, y, z and its distance in w, positive on the inner side.
class FrustumPlanes
{
public:
    static void FromCamera(const Camera& camera, std::span<Vector4> planes);  // room for all six
    static IntersectResult Intersect(std::span<const Vector4> planes, Vector3 center, Vector3 extents);
    static bool SimpleIntersect(std::span<const Vector4> planes, Vector3 center, Vector3 extents);
};

}
