#pragma once

#include "camera/virtual/framing/bone_framing_camera.h"

namespace Draxen::Game
{

/// Frames a bone, and lets the player drag a limited way off the given angle.
class LimitAngleCamera : public BoneFramingCamera
{
public:
    /// `moveRange` holds the lowest and highest offset of the pitch, then those of the yaw; `moveSpeed` their two speeds.
    void EnableControl(Vector4 moveRange, Vector4 moveSpeed);
    void DisableControl() override { canControl = false, drag = Vector2::Zero; }
    void SetIsOrthographic(bool isOrthographic, float size) { projection.Set(isOrthographic, size); }  // from the next push

    void ShowProjection() override { projection.Apply(); }

    static void Describe(TypeBuilder<LimitAngleCamera>& t);

private:
    Shot Steer() override;
    Vector2 Limited(Vector2 wanted) const override;

    Vector4 moveRange;
    CameraProjection projection;
};

/// The same, with the angles measured from the bone: the camera turns with it.
class RotationFollowCamera : public LimitAngleCamera
{
public:
    static void Describe(TypeBuilder<RotationFollowCamera>& t);

private:
    Quaternion Frame(const Transform& bone) const override;
};

}
