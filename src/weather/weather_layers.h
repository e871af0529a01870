#pragma once

#include "weather/models/cloud_models.h"
#include "weather/models/fog_models.h"
#include "weather/models/light_models.h"
#include "weather/models/rain_model.h"
#include "weather/models/screen_models.h"
#include "weather/models/sky_models.h"
#include "weather/models/wind_model.h"

#include <tuple>

namespace Draxen::Weather
{

/// What each layer of the weather looks like. A new one gets its model here and in the list below, and its component in that of
/// weather_system.cpp.
struct WeatherLayers {
    LightModel light;
    FogModel fog;
    FogSubseaModel fogSubsea;
    UnderWaterModel underWater;
    WindModel wind;
    SkyModel sky;
    SkyV2Model skyv2;
    PaintingSkyModel paintingSky;
    SunMoonStarryModel sunMoonStarry;
    CloudModel cloud;
    CloudV2Model cloudv2;
    RainModel rain;
    PostProcessingModel postProcessing;
    CharacterRefModel character;
    RayTracingModel rayTracing;

    template <class Model>
    Model& GetModel();
    /// Calls `visit(name, model)` for each layer: the name under which it is stored, and the member.
    template <class F>
    static void ForEach(F&& visit);
};

template <class Model>
struct WeatherLayer {
    const char* name;
    Model WeatherLayers::* model;
};

inline constexpr std::tuple weatherLayers{
    WeatherLayer{"light", &WeatherLayers::light},
    WeatherLayer{"fog", &WeatherLayers::fog},
    WeatherLayer{"fogSubsea", &WeatherLayers::fogSubsea},
    WeatherLayer{"underWater", &WeatherLayers::underWater},
    WeatherLayer{"wind", &WeatherLayers::wind},
    WeatherLayer{"sky", &WeatherLayers::sky},
    WeatherLayer{"skyv2", &WeatherLayers::skyv2},
    WeatherLayer{"paintingSky", &WeatherLayers::paintingSky},
    WeatherLayer{"sunMoonStarry", &WeatherLayers::sunMoonStarry},
    WeatherLayer{"cloud", &WeatherLayers::cloud},
    WeatherLayer{"cloudv2", &WeatherLayers::cloudv2},
    WeatherLayer{"rain", &WeatherLayers::rain},
    WeatherLayer{"postProcessing", &WeatherLayers::postProcessing},
    WeatherLayer{"character", &WeatherLayers::character},
    WeatherLayer{"rayTracing", &WeatherLayers::rayTracing},
};

template <class Model>
Model& WeatherLayers::GetModel()
{
    return this->*std::get<WeatherLayer<Model>>(weatherLayers).model;
}

template <class F>
void WeatherLayers::ForEach(F&& visit)
{
    std::apply([&](const auto&... layer) { (visit(layer.name, layer.model), ...); }, weatherLayers);
}

}
