/*
 * Supplies the angles for a framing that can be dragged only a limited way. Limited bounds the
 * stored drag, and Steer adds it to the given angle. RotationFollowCamera changes nothing but the
 * frame in which those angles are measured.
 */
#include "camera/virtual/framing/limit_angle_camera.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void LimitAngleCamera::EnableControl(Vector4 moveRange, Vector4 moveSpeed)
{
    this->moveRange = moveRange;
    this->moveSpeed = {moveSpeed.x, moveSpeed.y};
    canControl = true;
}

BoneFramingCamera::Shot LimitAngleCamera::Steer()
{
    // The range bounds the drag before it is doubled: under control, a drag stopped at 10 turns
    // the view by 20 degrees.
    const Vector2 turned = angle + drag * (canControl ? 2.0f : 1.0f);  // under control a drag counts twice
    return {turned.x, turned.y};
}

Vector2 LimitAngleCamera::Limited(Vector2 wanted) const
{
    return {Mathx::Clamp(wanted.x, moveRange.x, moveRange.y), Mathx::Clamp(wanted.y, moveRange.z, moveRange.w)};
}

Quaternion RotationFollowCamera::Frame(const Transform& bone) const
{
    // Read anew at each solve, so the view follows the bone's turns as well as its position.
    return bone.rotation();
}

void LimitAngleCamera::Describe(TypeBuilder<LimitAngleCamera>& t)
{
    t.Name("Draxen.Game.LimitAngleCamera").Base<BoneFramingCamera>();
    t.Constructor<>();
    t.Method("EnableControl", &LimitAngleCamera::EnableControl);
    t.Method("SetIsOrthographic", &LimitAngleCamera::SetIsOrthographic);
}

void RotationFollowCamera::Describe(TypeBuilder<RotationFollowCamera>& t)
{
    t.Name("Draxen.Game.RotationFollowCamera").Base<LimitAngleCamera>();
    t.Constructor<>();
    t.Method("UpdateDistance", &RotationFollowCamera::UpdateDistance);
}

static const Registered<LimitAngleCamera, RotationFollowCamera> registered;

}
