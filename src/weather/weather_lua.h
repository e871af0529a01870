#pragma once

namespace Draxen::Weather
{

/// The scripts' way to the weather.
struct WeatherLua {
    // TODO(weather): set them through the weather manager
    static void SetHour(int hour, float fadeTime) {}
    static void SetWeather(int weather, float fadeTime) {}
};

}
