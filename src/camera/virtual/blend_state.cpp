#include "camera/virtual/blend_state.h"

#include "camera/virtual/camera_solver_utility.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using Utility::EaseUtil;

void BlendState::BlendIn(float time)
{
    _blendOut = 0;
    _blendIn = _duration = time;
    _startTicks = Clock::UtcNow();
}

void BlendState::BlendOut(float time)
{
    _blendIn = 0;
    _blendOut = _duration = time;
    _startTicks = Clock::UtcNow();
}

void BlendState::Update()
{
    if (!isBlending()) return;
    float& left = _blendIn > 0 ? _blendIn : _blendOut;
    const int64_t now = Clock::UtcNow();
    if (now < _startTicks)  // the device's clock was set back
        _startTicks = now - static_cast<int64_t>((_duration - left) * Clock::TicksPerSecond);
    const double elapsed = static_cast<double>(now - _startTicks) / Clock::TicksPerSecond;
    left = std::max(0.0f, static_cast<float>(_duration - elapsed));
}

float BlendState::Progress(float whileIdle) const
{
    if (!isBlending()) return whileIdle;
    return _blendOut > 0 ? 1 - _blendOut / _duration : (_duration - _blendIn) / _duration;
}

float BlendState::GetBlendInterval() const
{
    return EaseUtil::Ease(0, 1, Progress(1), _easing);
}

CameraState BlendState::ProcessBlend(CameraState calculator) const
{
    const float progress = Progress(calculator.weight);
    if (progress < 1) {
        CameraState from = _cache;
        Blend(calculator, from, EaseUtil::Ease(0, 1, progress, _easing), _orbit);
    }
    return calculator;
}

void BlendState::Blend(CameraState& calculator, CameraState& current, float interval, Orbit mode)
{
    switch (mode) {
        case Orbit::Linear: break;
        case Orbit::ArrowForward:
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
