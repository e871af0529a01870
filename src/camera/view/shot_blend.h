#pragma once

#include "camera/camera_math.h"
#include "host/maths/quaternion.h"

namespace Draxen::Game
{

/// The share of a timed move that has passed, from 0 to 1. A move without a duration is at its end at once.
constexpr float MoveProgress(float elapsed, float duration)
{
    return duration > 0 ? Mathx::Clamp01(elapsed / duration) : 1;
}

/// Where a camera stands and how wide it sees. `Rotation` is a quaternion, or Euler angles in (-180, 180].
template <class Rotation>
struct Shot {
    Vector3 position;
    Rotation rotation;
    float fov = 0;
};

inline Quaternion TurnedBy(float share, const Quaternion& from, const Quaternion& to)
{
    return Quaternion::Lerp(from, to, share);
}

/// Each angle moves by itself.
inline Vector3 TurnedBy(float share, Vector3 from, Vector3 to)
{
    return from + NormalizeRot(to - from) * share;
}

/// A timed, linear move between two shots, the short way round.
template <class Rotation>
struct ShotBlend {
    Shot<Rotation> from, to;
    float duration = 0;

    bool IsOver(float elapsed) const { return elapsed >= duration; }
    Shot<Rotation> At(float elapsed) const
    {
        if (IsOver(elapsed)) return to;
        const float t = MoveProgress(elapsed, duration);
        return {Vector3::Lerp(from.position, to.position, t), TurnedBy(t, from.rotation, to.rotation),
                Mathx::Lerp(from.fov, to.fov, t)};
    }
};

using EulerShot = Shot<Vector3>;
using EulerBlend = ShotBlend<Vector3>;
using QuaternionShot = Shot<Quaternion>;
using QuaternionBlend = ShotBlend<Quaternion>;

}
