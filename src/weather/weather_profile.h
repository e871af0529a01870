#pragma once

#include "host/object/data_asset.h"
#include "weather/names.h"
#include "weather/weather_layers.h"

namespace Draxen::Weather
{

/// The look of every weather layer at one hour and weather.
class WeatherProfile : public DataAsset, public WeatherLayers
{
public:
    HourType hour = HourType::Morning;
    int weather = 0;  // one of the template's tags; 0 is sunny

    void Copy(const WeatherProfile& profile);        // the models, not `hour` and `weather`
    void InheritSunny(const WeatherProfile& sunny);  // takes over its sun's direction

    static void Describe(TypeBuilder<WeatherProfile>& t);
};

}
