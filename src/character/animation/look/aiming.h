#pragma once

#include "character/animation/look/look_at_data.h"
#include "host/maths/values.h"

#include <optional>

// The geometry of turning a chain of bones to a target. Angles are degrees.

namespace Draxen::IK
{

/// A bone is to turn `forward` into `target`.
struct Aim {
    Vector3 forward, target;
};

struct Turn {
    Quaternion rotation;
    bool clamped = false;  // a limit kept it from the target
};

Vector3 GetForwardVector(const Transform* bone, LookAtData::FwdDirection axis);  // zero without a bone
Vector3 GetFaceForward(Vector3 direction, float angleOffset);                    // pitched down by the offset

/// What is left for `next` to do: to turn the point on the head's line of sight at the target's distance to the target.
Aim RemainingAim(const Transform& head, LookAtData::FwdDirection headAxis, const Transform& next, Vector3 targetPos);

/// The unit vector at the height `y` that has the heading of `direction`. None for a vertical or zero direction.
std::optional<Vector3> NormalizeWithY(Vector3 direction, float y);

Turn ClampRotation(Vector3 forward, Vector3 target, Vector3 axis, float limit);
Turn ClampRotation(Vector3 forward, Vector3 target, float limit);  // the shortest way
Quaternion GetWorldLookAtRotation(Vector3 forward, Vector3 target);

/// The axis of the sideways part of a turn.
enum class Yaw { AboutWorldUp, ShortestWay };

/// A turn sideways, then up or down; each is left out without its limit. No turn for a direction without a heading.
Turn ClampAngle(const Aim& aim, Yaw yaw, std::optional<float> horizontalLimit, std::optional<float> verticalLimit);

float FactorAt(const AnimationCurve& curve, float time);  // 1 for a curve without keys

}
