/*
 * Shrinks the offset from target to socket along three axes turned by yaw alone, each at its own
 * speed, and adds what is left to the target; the curve version looks the speeds up first.
 */
#include "camera/view/camera_socket_sping_solver.h"

#include "camera/camera_math.h"
#include "core/math_util.h"

namespace Draxen::Game
{

using Utility::MathUtil;

Vector3 CameraSocketSpingSolver::Calculate(Vector3 socket, Vector3 target, float yaw, Vector3 speeds, float multi,
                                           float timeDelta)
{
    constexpr float Tolerance = 0.00001f;
    if (MathUtil::Approximately(socket, target, Tolerance) || MathUtil::Approximately(speeds, Vector3::Zero, Tolerance))
        return target;
    // Turning the lag and not the two points keeps the precision far from the world's origin.
    const Quaternion heading = Quaternion::AngleAxis(yaw, Vector3::Up);
    Vector3 lag = heading.Inverse() * (socket - target);
    // Each axis stops at 0 and can't overshoot: a lag of 2 with speed 3, multi 1 and 0.1 seconds
    // becomes 1.7, a lag of 0.2 becomes 0.
    for (int axis = 0; axis < 3; ++axis)
        lag[axis] = std::abs(lag[axis]) < Tolerance ? 0 : Mathx::MoveTowards(lag[axis], 0, multi * speeds[axis] * timeDelta);
    return target + heading * lag;
}

Vector3 CameraSocketSpingSolver::Calculate(Vector3 socket, Vector3 target, float yaw, const AnimationCurve& curveX,
                                           const AnimationCurve& curveY, const AnimationCurve& curveZ, float multi,
                                           float timeDelta)
{
    // One straight-line distance feeds the three curves, so lag along one axis also changes the
    // others' speeds.
    const float lag = Vector3::Distance(socket, target);
    const Vector3 speeds{EvaluateUpToEnd(curveX, lag), EvaluateUpToEnd(curveY, lag), EvaluateUpToEnd(curveZ, lag)};
    return Calculate(socket, target, yaw, speeds, multi, timeDelta);
}

}
