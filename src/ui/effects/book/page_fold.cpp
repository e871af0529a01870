/*
 * Limits a dragged page corner to where paper can reach, and finds the fold as the line midway
 * between that corner and its resting place.
 */
#include "ui/effects/book/page_fold.h"

namespace Draxen::PageFold
{

static Vector2 WithinReach(Vector2 point, Vector2 of, float reach)
{
    return of + (point - of).ClampLength(reach);
}

float DirectionOf(Vector2 way)
{
    return std::atan2(way.y, way.x) * Mathx::RadiansToDegrees;
}

Vector2 CornerFor(Vector2 point, Vector2 bookCorner)
{
    const Vector2 nearEnd{0, bookCorner.y}, farEnd = -nearEnd;
    return WithinReach(WithinReach(point, nearEnd, std::abs(bookCorner.x)), farEnd, Vector2::Distance(farEnd, bookCorner));
}

// For bookCorner (100, -50) and corner (60, -30) the slope is -0.5 and the crossing (75, -50),
// which is 25 away from both.
Fold FoldFor(Vector2 corner, Vector2 bookCorner)
{
    const Vector2 middle = (corner + bookCorner) / 2, rest = bookCorner - middle;
    const float slope = std::tan(std::atan2(rest.y, rest.x));
    Vector2 crossing{middle.x - rest.y * slope, bookCorner.y};
    if (crossing.x * bookCorner.x < 0) crossing.x = 0;
    return {crossing, std::atan(slope) * Mathx::RadiansToDegrees};
}

}
