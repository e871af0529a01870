#pragma once

#include "weather/weather_profile.h"

namespace Draxen::Weather
{

/// The default profile of each hour and weather.
class WeatherTemplate
{
public:
    static Ref<WeatherProfile> GetProfile(HourType hour, int weather) { return nullptr; }  // TODO(weather): look it up
};

}
