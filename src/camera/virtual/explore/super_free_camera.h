#pragma once

#include "camera/virtual/noise_handler.h"
#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Flies freely. W, A, S, D, Q and E move it; the arrows, C, Z and drags turn it; the wheel scales all speeds.
class SuperFreeCamera : public DraggedCamera
{
public:
    bool canControl = true;  // by W, A, S and D
    bool enableHandheld = false;

    /// `moveSpeed` is sideways, then forward and up. `rotateSpeed` is pitch, yaw, roll with horizontal drags, vertical drags.
    void ControlSpeed(Vector2 moveSpeed, Vector4 rotateSpeed) { this->moveSpeed = moveSpeed, this->rotateSpeed = rotateSpeed; }
    void RegisterClose(Callback<void()> closeFunc) { this->closeFunc = std::move(closeFunc); }        // for C
    void RegisterStickPlayer(Callback<void()> stickFunc) { this->stickFunc = std::move(stickFunc); }  // for Tab
    void SetNoiseStrength(float val);
    void EnableHandheld(bool val) { enableHandheld = val; }

    void SetCameraWeight(float weight) { pose.weight = weight; }
    void SetCameraStatePos(Vector3 pos) { pose.position = pos; }
    void SetCameraStateQuat(Quaternion angle) { pose.rotation = angle; }
    void SetCameraStateFov(float fov) { pose.fov = fov; }
    void OnDrag(Vector2 delta) override;

    void Active() override;  // it starts at the view's own pose
    void Tick() override;
    void Dispose() override;
    CameraState GetCameraState() const override;
    const CameraState& steadyState() const { return pose; }  // without the noise

    static void Describe(TypeBuilder<SuperFreeCamera>& t);

private:
    float SpeedFactor(float seconds) const;
    void HeedKeys();

    Vector3 drag;  // Euler angles gathered in this frame
    Vector2 moveSpeed = Vector2::One;
    Vector4 rotateSpeed = Vector4::One;
    float scale = 0;  // the speeds' power of ten, from -1 to 1
    Callback<void()> closeFunc, stickFunc;
    std::optional<PCCameraTool::NoiseHandler> noiseHandler{std::in_place};  // until `Dispose`
    std::optional<CameraState> shaken;                                      // the pose with this tick's noise
};

}
