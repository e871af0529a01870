#pragma once

namespace Draxen::Weather
{

/// The scripts' way to the weather.
struct WeatherLua {
    // TODO(weather): set them through the weather manager
    static void SetHour(int hour, float fadeTime) {}
    static void SetWeather(int weather, float fadeTime) {}

    // TODO(weather): switch the fog, and the light of characters in the interface
    static void CloseFog() {}
    static void ResetFog() {}
    static void SetUICharacterModel(bool on, bool useDisplayMode) {}
};

}
