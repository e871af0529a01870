/*
 * Flies a camera by keys, drags and the wheel, with optional handheld noise on top. OnDrag and
 * HeedKeys both add to drag, which Tick turns into rotation once a frame. The noise goes into a
 * separate copy, so pose stays steady and the shaking never adds up.
 */
#include "camera/virtual/explore/super_free_camera.h"

#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

static float KeyAxis(KeyCode positive, KeyCode negative)
{
    // Gives 1, 0 or -1; two opposite keys held together cancel out.
    return static_cast<float>(DeviceInput::key(positive) - DeviceInput::key(negative));
}

void SuperFreeCamera::SetNoiseStrength(float val)
{
    if (noiseHandler) noiseHandler->SetStrength(val);
}

void SuperFreeCamera::Active()
{
    if (syncCertainState) {
        const CameraState start = syncCertainState();
        pose.SetPose(start.position, start.rotation, start.fov);
    }
    DraggedCamera::Active();
}

float SuperFreeCamera::SpeedFactor(float seconds) const
{
    // A scale of 1 makes everything ten times as fast, and -1 a tenth as fast.
    return seconds * std::pow(10.0f, scale);
}

void SuperFreeCamera::OnDrag(Vector2 delta)
{
    drag += Vector3{-delta.y * rotateSpeed.w, delta.x * rotateSpeed.z, 0} * SpeedFactor(InputSeconds);
}

void SuperFreeCamera::Tick()
{
    scale = Mathx::Clamp(scale + DeviceInput::axis(AxisId::MouseScrollWheel) * InputSeconds, -1, 1);
    if (!ScreenKeyboard::isVisible) HeedKeys();  // or somebody types
    // The exchange empties drag, or the same turn would be applied again in the next tick.
    pose.rotation = Quaternion::Euler(pose.eulerAngles() + std::exchange(drag, Vector3::Zero));
    // Cleared each tick, so that the plain pose shows as soon as the noise is switched off.
    shaken.reset();
    if (enableHandheld && noiseHandler) shaken = noiseHandler->MutateCameraState(pose, Time::deltaTime);
}

CameraState SuperFreeCamera::GetCameraState() const
{
    CameraState shown = shaken.value_or(pose);
    // The weight comes from pose, so one set since the last tick counts at once.
    shown.weight = pose.weight;
    return shown;
}

void SuperFreeCamera::HeedKeys()
{
    using enum KeyCode;
    // Q and E move along the world's up axis, and do so even when canControl is off.
    Vector3 move = Vector3::Up * KeyAxis(Q, E) * moveSpeed.y;
    if (canControl) move += pose.rotation * Vector3{KeyAxis(D, A) * moveSpeed.x, 0, KeyAxis(W, S) * moveSpeed.y};
    pose.position += move * SpeedFactor(Time::deltaTime);

    drag += Vector3::Scale({KeyAxis(Up, Down), KeyAxis(Right, Left), KeyAxis(C, Z)}, rotateSpeed.XYZ()) *
            SpeedFactor(Time::deltaTime);
    if (DeviceInput::keyDown(C)) closeFunc();
    if (DeviceInput::keyDown(Tab)) stickFunc();
}

void SuperFreeCamera::Dispose()
{
    closeFunc = stickFunc = nullptr;
    noiseHandler.reset();
}

void SuperFreeCamera::Describe(TypeBuilder<SuperFreeCamera>& t)
{
    t.Name("Draxen.Game.SuperFreeCamera").Base<IVirtualCamera>();
    t.Constructor<>();
    t.Method("ControlSpeed", &SuperFreeCamera::ControlSpeed);
    t.Method("RegisterClose", &SuperFreeCamera::RegisterClose);
    t.Method("RegisterStickPlayer", &SuperFreeCamera::RegisterStickPlayer);
}

static const Registered<SuperFreeCamera> registered;

}
