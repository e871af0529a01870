/*
 * Moves a camera from the pose in `cache` to a wanted one over a span of wall-clock time.
 * `BlendIn` or `BlendOut` starts the span, `Update` refreshes the seconds left, and `ProcessBlend`
 * turns them into an eased share and mixes the poses. Without calls to `Update` the share stands
 * still.
 */
#include "camera/virtual/blend_state.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using Utility::EaseUtil;

void BlendState::BlendIn(float time)
{
    blendOut = 0;
    blendIn = duration = time;
    startTicks = Clock::UtcNow();
}

void BlendState::BlendOut(float time)
{
    blendIn = 0;
    blendOut = duration = time;
    startTicks = Clock::UtcNow();
}

void BlendState::Update()
{
    if (!isBlending()) return;
    float& left = blendIn > 0 ? blendIn : blendOut;
    const int64_t now = Clock::UtcNow();
    if (now < startTicks)  // the device's clock was set back
        startTicks = now - static_cast<int64_t>((duration - left) * Clock::TicksPerSecond);
    const double elapsed = static_cast<double>(now - startTicks) / Clock::TicksPerSecond;
    left = std::max(0.0f, static_cast<float>(duration - elapsed));
}

float BlendState::Progress(float whileIdle) const
{
    if (!isBlending()) return whileIdle;
    // Both directions give the share that has passed, 0.75 for 0.5 seconds left of 2. The division
    // is sound because a running blend has a duration above 0.
    return blendOut > 0 ? 1 - blendOut / duration : (duration - blendIn) / duration;
}

float BlendState::GetBlendInterval() const
{
    return EaseUtil::Ease(0, 1, Progress(1), easing);
}

CameraState BlendState::ProcessBlend(CameraState calculator) const
{
    const float progress = Progress(calculator.weight);
    if (progress < 1) {
        // `Blend` changes its second argument, so it gets a copy and the recorded pose survives
        // for the next frame.
        CameraState from = cache;
        Blend(calculator, from, EaseUtil::Ease(0, 1, progress, easing), orbit);
    }
    return calculator;
}

void BlendState::Blend(CameraState& calculator, CameraState& current, float interval, Orbit mode)
{
    switch (mode) {
        case Orbit::Linear: break;
        case Orbit::ArrowForward:
            // The pull back shrinks to nothing as `interval` reaches 1. Over a distance of 10 it
            // is 6.915 at half way.
            calculator.position -= calculator.forward() * Vector3::Distance(calculator.position, current.position) *
                                   MAGIC_MERGE_NUMBER * (1 - interval);
            break;
        case Orbit::EaseInOut: interval = Mathx::SmoothStep(0, 1, interval); break;
        default: return;
    }
    current.weight = 0;
    calculator = CameraSolverUtility::Lerp(current, calculator, interval);
    calculator.weight = 1;
}

}
