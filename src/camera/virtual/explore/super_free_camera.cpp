#include "camera/virtual/explore/super_free_camera.h"

#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

static float KeyAxis(KeyCode positive, KeyCode negative)
{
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
        _state.SetPose(start.position, start.rotation, start.fov);
    }
    DraggedCamera::Active();
}

float SuperFreeCamera::SpeedFactor(float seconds) const
{
    return seconds * std::pow(10.0f, _scale);
}

void SuperFreeCamera::OnDrag(Vector2 delta)
{
    _drag += Vector3{-delta.y * _rotateSpeed.w, delta.x * _rotateSpeed.z, 0} * SpeedFactor(InputSeconds);
}

void SuperFreeCamera::Tick()
{
    _scale = Mathx::Clamp(_scale + DeviceInput::axis(AxisId::MouseScrollWheel) * InputSeconds, -1, 1);
    if (!ScreenKeyboard::isVisible) HeedKeys();  // or somebody types
    _state.rotation = Quaternion::Euler(_state.eulerAngles() + std::exchange(_drag, Vector3::Zero));
    _shaken.reset();
    if (enableHandheld && noiseHandler) _shaken = noiseHandler->MutateCameraState(_state, Time::deltaTime);
}

CameraState SuperFreeCamera::GetCameraState() const
{
    CameraState shown = _shaken.value_or(_state);
    shown.weight = _state.weight;
    return shown;
}

void SuperFreeCamera::HeedKeys()
{
    using enum KeyCode;
    Vector3 move = Vector3::Up * KeyAxis(Q, E) * _moveSpeed.y;
    if (canControl) move += _state.rotation * Vector3{KeyAxis(D, A) * _moveSpeed.x, 0, KeyAxis(W, S) * _moveSpeed.y};
    _state.position += move * SpeedFactor(Time::deltaTime);

    _drag += Vector3::Scale({KeyAxis(Up, Down), KeyAxis(Right, Left), KeyAxis(C, Z)}, _rotateSpeed.XYZ()) *
             SpeedFactor(Time::deltaTime);
    if (DeviceInput::keyDown(C)) _closeFunc();
    if (DeviceInput::keyDown(Tab)) _stickFunc();
}

void SuperFreeCamera::Dispose()
{
    _closeFunc = _stickFunc = nullptr;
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
