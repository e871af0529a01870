#pragma once

// Plain values of space and colour. Left-handed: x right, y up, z forward. Angles are degrees.
// `==` of floating-point values allows for rounding; compare the fields where every bit counts.

#include "host/maths/color.h"
#include "host/maths/mathx.h"
#include "host/maths/matrix4.h"
#include "host/maths/quaternion.h"
#include "host/maths/shapes.h"
#include "host/maths/vectors.h"

namespace host
{

/// A set of layers, one bit each.
struct LayerMask {
    int value = 0;

    constexpr LayerMask(int value = 0) : value(value) {}
    constexpr operator int() const { return value; }
    constexpr bool Contains(int layer) const { return (static_cast<uint32_t>(value) >> (layer & 31) & 1) != 0; }
};

}
