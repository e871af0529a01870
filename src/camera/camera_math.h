#pragma once

#include "core/math_util.h"
#include "host/maths/curve.h"

namespace Draxen::Game
{

/// The same angle in (-180, 180].
inline float SignedDegrees(float degrees)
{
    return Mathx::DeltaAngle(0, degrees);
}

inline Vector3 NormalizeRot(Vector3 rot)
{
    return {SignedDegrees(rot.x), SignedDegrees(rot.y), SignedDegrees(rot.z)};
}

/// Each component within 0.001. A quaternion and its negative are the same rotation.
inline bool SameRotation(const Quaternion& a, const Quaternion& b)
{
    using Utility::MathUtil;
    return MathUtil::Approximately(a, b) || MathUtil::Approximately(a, Quaternion{-b.x, -b.y, -b.z, -b.w});
}

// A curve without keys begins and ends at time 0 with value 0.
inline CurvePoint FirstKey(const AnimationCurve& curve)
{
    return curve.keys().empty() ? CurvePoint{} : curve.keys().front();
}

inline CurvePoint LastKey(const AnimationCurve& curve)
{
    return curve.keys().empty() ? CurvePoint{} : curve.keys().back();
}

/// Holds the last value beyond the curve's end, whatever its wrap mode.
inline float EvaluateUpToEnd(const AnimationCurve& curve, float time)
{
    return curve.Evaluate(std::min(time, LastKey(curve).time));
}

}
