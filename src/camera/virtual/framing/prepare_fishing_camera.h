#pragma once

#include "camera/virtual/camera_input_module.h"
#include "camera/virtual/framing/camera_damping.h"
#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Looks over the angler's shoulder at the spot of the cast, which the player moves by dragging and by tilting the device.
class PrepareFishingCamera : public DraggedCamera
{
public:
    void Prepare(Vector3 playerPos, Vector3 targetPos, Vector3 zoom);  // `zoom` holds height, composition and field of view
    /// `moveRange` holds the lowest and highest offset of the yaw, then the lowest and highest pitch; `moveSpeed` the two
    /// speeds of drags, then those of the gyroscope.
    void EnableControl(Vector4 moveRange, Vector4 moveSpeed);
    void DisableControl() { canControl = false, CentreAim(); }
    void Damping(float damping, bool reset) { this->damping.Set(damping, reset); }
    Vector3 targetPosition() const { return TargetPost(targetPos, lookPos); }

    void Tick() override;
    void ForceTick() override;

    static void Describe(TypeBuilder<PrepareFishingCamera>& t);

protected:
    virtual void OnPrepared() {}
    float configuredFov() const { return zoom.z; }

private:
    Vector3 TargetPost(Vector3 target, Vector3 player) const;
    void ControlOffset();
    void CentreAim() { offset = {0.5f, 0.5f}, dragDelta = Vector2::Zero; }
    void OnDrag(Vector2 delta) override;

    Vector3 lookPos, targetPos, zoom;
    CameraDamping damping{.rate = 1};

    bool canControl = false;
    Vector4 moveRange = Vector4::One, moveSpeed = Vector4::One;
    Vector2 offset;  // the aim within the ranges of yaw and pitch, from 0 to 1
    Vector2 dragDelta;
    GyroReader gyro;
};

}
