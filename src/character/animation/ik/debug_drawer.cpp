/*
 * Draws the edges of a box as debug lines.
 */
#include "character/animation/ik/debug_drawer.h"

#include "host/render/debug_lines.h"

namespace Draxen::IK
{

void DebugDrawer::DrawBounds(const Bounds& bounds, const Color& color, float delay)
{
    // Each axis has four parallel edges, one per pair of signs on the other two axes. Along y (1),
    // the corner moves z (2) and x (0).
    for (int along = 0; along < 3; ++along) {
        for (const Vector2 corner : {Vector2{-1, -1}, Vector2{-1, 1}, Vector2{1, -1}, Vector2{1, 1}}) {
            Vector3 middle = bounds.center, half;
            middle[(along + 1) % 3] += corner.x * bounds.extents[(along + 1) % 3];
            middle[(along + 2) % 3] += corner.y * bounds.extents[(along + 2) % 3];
            half[along] = bounds.extents[along];
            DebugLines::Add(middle - half, middle + half, color, delay, true);
        }
    }
}

}
