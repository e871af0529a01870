#pragma once

#include "camera/names.h"
#include "host/maths/quaternion.h"

namespace Draxen::Game
{

/// Where the player's view itself stands and how wide it sees. While a virtual camera shows on the view's holder, that is on
/// record only, so the frame and whoever moves the view go by this, never by the holder.
class OwnPose
{
public:
    explicit OwnPose(CameraView& view) : view(view) {}

    Vector3 position() const;
    Quaternion rotation() const;
    Vector3 eulerAngles() const { return rotation().EulerAngles(); }
    Vector3 forward() const { return rotation() * Vector3::Forward; }
    Vector3 right() const { return rotation() * Vector3::Right; }
    Vector3 up() const { return rotation() * Vector3::Up; }
    float fov() const;

    void SetPosition(Vector3 position);
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(Vector3 position, const Quaternion& rotation);
    void SetEulerAngles(Vector3 degrees) { SetRotation(Quaternion::Euler(degrees)); }
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void SetFov(float fov);

private:
    bool IsCovered(int part) const;  // by the virtual camera; `part` is a `CameraState::ControlState`

    CameraView& view;
};

}
