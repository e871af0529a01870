#pragma once

#include "core/names.h"
#include "host/maths/matrix4.h"

namespace Draxen::Hud
{

/// From the world camera's view space to the point that the interface camera shows at the same place on the screen. It
/// includes the jitter of temporal antialiasing. Results are to be divided by w, the depth in front of the world camera.
Matrix4 ViewToUi(const Camera& worldCamera, const Camera& uiCamera);

/// A point of the world as the interface shows it.
struct UiPoint {
    Vector3 position;  // meaningless unless the depth is positive
    float depth;

    UiPoint(const Matrix4& worldToUi, Vector3 point)
    {
        const Matrix4& m = worldToUi;
        depth = m(3, 0) * point.x + m(3, 1) * point.y + m(3, 2) * point.z + m(3, 3);
        if (depth != 0) position = m.TransformPoint(point) / depth;
    }
};

}
