#pragma once

#include "core/names.h"

namespace Draxen::Weather
{

/// How much of each kind of weather particle a quality level keeps: 1 keeps all.
class QualityModel  // TODO(weather/models): derive from `WeatherModel<Settings>`
{
public:
    struct Settings {
        float rainDropReduce = 1, rainMistReduce = 1, rainSplashReduce = 1, rainScreenReduce = 1, snowDropReduce = 1;

        static void Describe(TypeBuilder<Settings>& t);
    };

    bool enabled = false;
    Settings settings;

    static void Describe(TypeBuilder<QualityModel>& t);
};

}
