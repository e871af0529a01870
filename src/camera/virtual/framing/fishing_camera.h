#pragma once

#include "camera/virtual/framing/prepare_fishing_camera.h"
#include "camera/virtual/noise_handler.h"

namespace Draxen::Game
{

/// The camera after the cast: it zooms in while the fish is hooked, and shakes while it struggles.
class FishingCamera : public PrepareFishingCamera
{
public:
    void BeginStruggle(float vector);  // only a positive one shakes
    void EndStruggle() { BeginStruggle(0); }
    /// Narrows the field of view by `rate` degrees a second, down to that share of the configured one.
    void BeginHook(float rate, float targetFovRate) { this->rate = rate, this->targetFovRate = targetFovRate; }
    void EndHook() { rate = 0; }

    void Tick() override;
    CameraState GetCameraState() const override;

    static void Describe(TypeBuilder<FishingCamera>& t);

private:
    void OnPrepared() override;
    bool isHooking() const { return rate > 0; }

    PCCameraTool::NoiseHandler noise;
    CameraState noised = CameraState::Default;
    float vector = 0;
    float rate = 0, targetFovRate = 0;
    float lastFov = 0;  // that is shown
    float lastConfigFov = 0;
};

}
