#pragma once

namespace Draxen::Weather
{

/// Chooses which weather a scene shows.
class WeatherManager
{
public:
    static void RefreshHourAndWeather(float fadeTime) {}  // scenes without weather show none
};

}
