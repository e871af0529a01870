#pragma once

#include "camera/virtual/virtual_camera.h"
#include "tools/camera_tool/noise_handler.h"

namespace Draxen::Game
{

/// Flies freely. W, A, S, D, Q and E move it; the arrows, C, Z and drags turn it; the wheel scales all speeds.
class SuperFreeCamera : public DraggedCamera
{
public:
    bool canControl = true;  // by W, A, S and D
    bool enableHandheld = false;

    /// `moveSpeed` is sideways, then forward and up. `rotateSpeed` is pitch, yaw, roll with horizontal drags, vertical drags.
    void ControlSpeed(Vector2 moveSpeed, Vector4 rotateSpeed) { _moveSpeed = moveSpeed, _rotateSpeed = rotateSpeed; }
    void RegisterClose(Callback<void()> closeFunc) { _closeFunc = std::move(closeFunc); }        // for C
    void RegisterStickPlayer(Callback<void()> stickFunc) { _stickFunc = std::move(stickFunc); }  // for Tab
    void SetNoiseStrength(float val);
    void EnableHandheld(bool val) { enableHandheld = val; }

    void SetCameraWeight(float weight) { _state.weight = weight; }
    void SetCameraStatePos(Vector3 pos) { _state.position = pos; }
    void SetCameraStateQuat(Quaternion angle) { _state.rotation = angle; }
    void SetCameraStateFov(float fov) { _state.fov = fov; }
    void OnDrag(Vector2 delta) override;

    void Active() override;  // it starts at the view's own pose
    void Tick() override;
    void Dispose() override;
    CameraState GetCameraState() const override;
    const CameraState& steadyState() const { return _state; }  // without the noise

    static void Describe(TypeBuilder<SuperFreeCamera>& t);

private:
    float SpeedFactor(float seconds) const;
    void HeedKeys();

    Vector3 _drag;  // Euler angles gathered in this frame
    Vector2 _moveSpeed = Vector2::One;
    Vector4 _rotateSpeed = Vector4::One;
    float _scale = 0;  // the speeds' power of ten, from -1 to 1
    Callback<void()> _closeFunc, _stickFunc;
    std::optional<PCCameraTool::NoiseHandler> noiseHandler{std::in_place};  // until `Dispose`
    std::optional<CameraState> _shaken;                                     // the pose with this tick's noise
};

}
