#pragma once

#include "app/base_manager.h"

namespace Draxen::Weather
{

/// Decides which weather a scene shows. Scenes without weather have none.
class WeatherManager : public DZ::Core::DZBehaviour
{
public:
    static inline Ref<WeatherManager> instance;

    static void RefreshHourAndWeather(float fadeTime) {}  // TODO(weather): fade to the present hour and weather
};

}
