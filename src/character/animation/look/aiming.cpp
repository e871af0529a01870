/*
 * Computes the rotations that turn a direction towards a target, whole or within limits.
 * ClampAngle splits a turn into a sideways and a vertical part, using NormalizeWithY to find the
 * direction between them and ClampRotation to measure and cut each part. The clamped flag tells a
 * caller that some of the way is left, and RemainingAim expresses that rest for another bone.
 * Nothing here changes a transform.
 */
#include "character/animation/look/aiming.h"

#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::IK
{

Vector3 GetForwardVector(const Transform* bone, LookAtData::FwdDirection axis)
{
    if (!bone) return Vector3::Zero;
    switch (axis) {
        using enum LookAtData::FwdDirection;
        case X_AXIS: return bone->right();
        case Y_AXIS: return bone->up();
        case MINUS_X_AXIS: return -bone->right();
        case MINUS_Y_AXIS: return -bone->up();
        case MINUS_Z_AXIS: return -bone->forward();
        default: return bone->forward();
    }
}

Vector3 GetFaceForward(Vector3 direction, float angleOffset)
{
    const Vector3 axis = Vector3::Cross(Vector3::Up, direction);
    // A vertical direction has no sideways axis and is returned as it is. An offset of 30 turns
    // (0, 0, 1) into about (0, -0.5, 0.87).
    return axis == Vector3::Zero ? direction : Quaternion::AngleAxis(angleOffset, axis) * direction;
}

Aim RemainingAim(const Transform& head, LookAtData::FwdDirection headAxis, const Transform& next, Vector3 targetPos)
{
    const Vector3 toHead = head.position() - next.position();
    const Vector3 sight = targetPos - head.position();
    // Both vectors start at `next`. Once the head looks at the target they are equal, and no turn
    // is left.
    return {.forward = toHead + GetForwardVector(&head, headAxis) * sight.Length(), .target = toHead + sight};
}

std::optional<Vector3> NormalizeWithY(Vector3 direction, float y)
{
    const float level = direction.XZ().SquaredLength();
    if (!(level > 1e-12f)) return std::nullopt;
    // Scales x and z to fill what y leaves of the unit length: (3, 9, 4) with y = 0.6 becomes
    // (0.48, 0.6, 0.64).
    const float scale = std::sqrt(std::max(1 - y * y, 0.0f) / level);
    return Vector3{direction.x * scale, y, direction.z * scale};
}

Turn ClampRotation(Vector3 forward, Vector3 target, Vector3 axis, float limit)
{
    const float angle = Vector3::Angle(forward, target);
    // The angle is unsigned, so the axis must already point the right way round. An angle of 50
    // with a limit of 30 gives a turn of 30, clamped.
    return {Quaternion::AngleAxis(Mathx::Clamp(angle, 0, limit), axis), angle > limit};
}

Turn ClampRotation(Vector3 forward, Vector3 target, float limit)
{
    const Vector3 axis = Vector3::Cross(forward, target);
    if (axis != Vector3::Zero) return ClampRotation(forward, target, axis, limit);
    // Parallel directions have no cross product: equal ones need no turn, and opposite ones take
    // Up as their axis.
    return Vector3::Dot(forward, target) < 0 ? ClampRotation(forward, target, Vector3::Up, limit) : Turn{};
}

Quaternion GetWorldLookAtRotation(Vector3 forward, Vector3 target)
{
    return ClampRotation(forward, target, Mathx::Infinity).rotation;
}

Turn ClampAngle(const Aim& aim, Yaw yaw, std::optional<float> horizontalLimit, std::optional<float> verticalLimit)
{
    const Vector3 forward = aim.forward.Normalized(), target = aim.target.Normalized();
    std::optional<Vector3> level = NormalizeWithY(target, forward.y);
    if (!level) return {};

    Turn sideways;
    if (horizontalLimit) {
        const Vector3 vertical = Vector3::Cross(forward, *level).y > 0 ? Vector3::Up : Vector3::Down;
        sideways = yaw == Yaw::AboutWorldUp ? ClampRotation(forward, *level, vertical, *horizontalLimit)
                                            : ClampRotation(forward, *level, *horizontalLimit);
        // The vertical part must start where the sideways turn really ended, not at the target's
        // heading.
        if (sideways.clamped) level = sideways.rotation * forward;
    }
    if (!verticalLimit) return sideways;

    const std::optional<Vector3> raised = NormalizeWithY(*level, target.y);
    if (!raised) return {};
    const Turn upwards = ClampRotation(*level, *raised, *verticalLimit);
    // The right-hand rotation applies first, so sideways comes before upwards.
    return {upwards.rotation * sideways.rotation, sideways.clamped || upwards.clamped};
}

float FactorAt(const AnimationCurve& curve, float time)
{
    return curve.length() > 0 ? curve.Evaluate(time) : 1;
}

}
