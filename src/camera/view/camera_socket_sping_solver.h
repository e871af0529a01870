#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

namespace Draxen::Game
{

/// Moves a point after its target at a speed of its own along each of the camera's axes: sideways, up and ahead.
class CameraSocketSpingSolver
{
public:
    /// Returns the new place of `socket`. If all three speeds are 0 that is the target.
    static Vector3 Calculate(Vector3 socket, Vector3 target, float yaw, Vector3 speeds, float multi, float timeDelta);
    /// The curves give the speeds by the distance between the two points.
    static Vector3 Calculate(Vector3 socket, Vector3 target, float yaw, const AnimationCurve& curveX,
                             const AnimationCurve& curveY, const AnimationCurve& curveZ, float multi, float timeDelta);
};

}
