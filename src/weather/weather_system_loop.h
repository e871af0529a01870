#pragma once

#include "core/names.h"
#include "host/jobs/frame_system.h"

#include <optional>

namespace Draxen::Weather
{

/// Ticks the weather manager and the weather system at their rates. It creates neither.
class WeatherSystemLoop : public FrameSystem
{
public:
    WeatherSystemLoop() : FrameSystem(FramePoint::Update, 0) {}

    void OnUpdate() override;

private:
    struct Tick {
        float interval;  // seconds
        float passed = 0;

        std::optional<float> Advance(float deltaTime);  // the gathered time when it fires; the remainder is dropped
    };

    Tick areaTick{0.03f * 3}, lowTick{0.03f * 1.25f}, normalTick{0.03f};
};

}
