#pragma once

#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct WindSettings {
    Quaternion rotation;  // the wind blows along its forward axis
    float strength = 1;
    float frequency = 0.5f;          // seconds between gusts
    float dirVariantAngle = 30;      // degrees by which a gust may swing
    FloatToggle customDBWindOn = 0;  // a fixed wind on dynamic bones instead of gusts
    float customDBWindStrength = 0.5f;
    float grassWindScale = 1;
    float emissionBreath = 0;  // flicker of glowing materials

    static void Fields(FieldList<WindSettings>& list);
};

struct WindLayerSettings {
    WindSettings wind;

    static void Fields(FieldList<WindLayerSettings>& list);
};

/// The wind and its gusts.
struct WindModel : WeatherModel<WindLayerSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.WindModel";
};

}
