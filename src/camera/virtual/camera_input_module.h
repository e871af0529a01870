#pragma once

#include "camera/names.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Turns the tilting of the device into a movement for each frame.
class GyroReader
{
public:
    /// How far the device's forward axis has moved since the last frame, times `InputSeconds` and `speed`. The first
    /// reading after a frame without one only sets the reference.
    Vector2 Read(Vector2 speed);

private:
    Quaternion lastGyro;
    int lastFrame = -2;
};

/// A source of control values for a virtual camera.
class ICameraInputModule : public Shared
{
public:
    Event<float> horizontal, vertical;  // the sums since its creation
    Event<float> zoom;                  // this frame's amount
    bool enableGyro = false, enableDrag = false;

    /// `control` holds the horizontal and vertical sensitivity to drags, then those to the gyroscope.
    virtual void ControlSensity(Vector4 control, float zoom) = 0;
    virtual void OnActive() = 0;
    virtual void OnDisactive() = 0;
    virtual void UpdateControl() = 0;  // raises the three events
};

/// Takes the control values from the player's drags and pinches and from the gyroscope.
class CameraInputModule : public ICameraInputModule
{
public:
    void ControlSensity(Vector4 control, float zoom) override { controlSpeed = control, zoomSpeed = zoom; }
    void OnActive() override;
    void OnDisactive() override;
    void UpdateControl() override;

    void OnDrag(Vector2 delta);
    void OnZoom(float delta);
    Vector2 GetInputGyro() { return gyro.Read({controlSpeed.z, controlSpeed.w}); }

private:
    Vector4 controlSpeed = Vector4::One;
    float zoomSpeed = 1;
    float pinched = 0;
    Vector2 control, dragDelta;
    int lastUpdate = 0;  // a frame
    GyroReader gyro;
};

}
