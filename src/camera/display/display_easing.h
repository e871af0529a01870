#pragma once

#include "core/math_util.h"

// When a value that covers `share` of its way in each frame counts as arrived: within a tolerance, or once a step has become
// too small to change a float.

namespace Draxen::DisplayEasing
{

inline bool Stalls(float value, float target, float share)
{
    return share > 0 && Mathx::Lerp(value, target, share) == value;
}

/// Within a millionth.
inline bool Equals(float value, float target, float share)
{
    return Mathx::Approximately(value, target) || Stalls(value, target, share);
}

inline bool Reached(float value, float target, float share, float tolerance = 0.001f)
{
    return Utility::MathUtil::Approximately(value, target, tolerance) || Stalls(value, target, share);
}

inline bool Reached(Vector3 value, Vector3 target, float share)
{
    return Reached(value.x, target.x, share) && Reached(value.y, target.y, share) && Reached(value.z, target.z, share);
}

inline bool Reached(const Color& value, const Color& target, float share)
{
    return Reached(Vector3{value.r, value.g, value.b}, Vector3{target.r, target.g, target.b}, share) &&
           Reached(value.a, target.a, share);
}

}
