/*
 * Splits each frame's time into an area tick for the weather manager and low, normal and per-frame
 * ticks for the weather system, skipping whichever of the two isn't ready.
 */
#include "weather/weather_system_loop.h"

#include "host/scene/time.h"
#include "weather/weather_manager.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

std::optional<float> WeatherSystemLoop::Tick::Advance(float deltaTime)
{
    passed += deltaTime;
    // With frames of 0.02 s, the 0.03 s timer fires every second frame and hands on 0.04.
    if (passed < interval) return std::nullopt;
    return std::exchange(passed, 0);
}

void WeatherSystemLoop::OnUpdate()
{
    const float deltaTime = Time::deltaTime;
    if (WeatherManager::ready()) {
        if (const auto step = areaTick.Advance(deltaTime)) WeatherManager::instance->UpdateTick(*step);
    }
    if (!WeatherSystem::ready()) return;

    WeatherSystem& system = WeatherSystem::instance();
    const auto low = lowTick.Advance(deltaTime), normal = normalTick.Advance(deltaTime);
    system.PreUpdate();
    if (normal) system.FadeTick(*normal);
    if (low) system.LowTick(*low);
    if (normal) system.NormalTick(*normal);
    system.HighTick(deltaTime);
}

static const FrameSystems::Registered<WeatherSystemLoop> registered;

}
