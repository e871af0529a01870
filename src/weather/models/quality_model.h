#pragma once

#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct WeatherQualitySettings {
    float rainDropReduce = 1;
    float rainMistReduce = 1;
    float rainSplashReduce = 1;
    float rainScreenReduce = 1;
    float snowDropReduce = 1;

    static void Fields(FieldList<WeatherQualitySettings>& list);
};

/// How much of each kind of weather particle a quality level keeps: 1 keeps all.
struct QualityModel : WeatherModel<WeatherQualitySettings> {
    static constexpr char TypeName[] = "Draxen.Weather.QualityModel";
};

}
