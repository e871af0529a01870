#pragma once

#include "camera/virtual/camera_state.h"
#include "core/ease_util.h"

namespace Draxen::Game
{

/// Blends from a recorded pose to the one that its owner wants to show. It runs on the wall clock, so also in a pause.
class BlendState
{
public:
    enum class Orbit : int {
        Linear = 0,
        ArrowForward = 2,  // arrives along its own line of sight
        EaseInOut = 3,
    };  // any other number shows the new pose at once
    static constexpr float MAGIC_MERGE_NUMBER = 1.383f;  // how far `ArrowForward` pulls back, in lengths of the way

    bool isBlending() const { return blendIn > 0 || blendOut > 0; }

    void RecordCamera(const CameraState& state) { cache = state; }
    void ChangeBlendBehavior(Orbit orbit, Utility::Easing easing) { this->orbit = orbit, this->easing = easing; }
    void BlendIn(float time);  // both end a running blend, also with a time of 0
    void BlendOut(float time);

    void Update();
    /// The pose to show. While no blend runs, a weight below 1 mixes `calculator` with the recorded pose.
    CameraState ProcessBlend(CameraState calculator) const;
    static void Blend(CameraState& calculator, CameraState& current, float interval, Orbit mode);
    float GetBlendInterval() const;

private:
    float Progress(float whileIdle) const;

    float blendIn = 0, blendOut = 0;  // seconds left
    float duration = 0;
    int64_t startTicks = 0;
    Orbit orbit = Orbit::Linear;
    Utility::Easing easing = Utility::Easing::Linear;
    CameraState cache;
};

}
