#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::IK
{

/// Shapes of debug lines.
struct DebugDrawer {
    static void DrawBounds(const Bounds& bounds, const Color& color, float delay);  // its twelve edges, for `delay` seconds
};

}
