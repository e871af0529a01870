#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::PageFold
{

// The geometry of a turning page, in the space of the open book: the origin is the middle of the spine.

/// Where the fold meets the book's edge, and how far it leans from upright, in degrees.
struct Fold {
    Vector2 crossing;
    float angle = 0;
};

float DirectionOf(Vector2 way);  // degrees

/// The nearest that the page's corner gets to `point` without tearing. `bookCorner` is where that corner rests.
Vector2 CornerFor(Vector2 point, Vector2 bookCorner);
Fold FoldFor(Vector2 corner, Vector2 bookCorner);

}
