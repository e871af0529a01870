#pragma once

#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct RainSettings {
    Quaternion rotation;  // rain falls along its down axis
    float rainMistRate = 8;
    Vector2 rainMistSpeed{10, 30};
    Vector2 rainMistSize{40, 50};
    Color rainMistColor{1, 1, 1, 0.02f};
    FloatToggle rainOn = 1;
    float rainDropRate = 1500;
    float rainDropLength = 35;
    Vector2 rainDropSpeed{60, 80};
    Color rainDropColorMin{0.05333f, 0.05333f, 0.05333f};
    Color rainDropColorMax{0.06588f, 0.06588f, 0.06588f};
    float rainDropDirDisturb = 1;
    float rainSplashRate = 10;
    Color rainSplashColor{1, 1, 1, 0.5f};
    float screenDropRate = 50;
    float screenDropRateBackReduce = 0.3f;  // share kept while the camera looks against the rain
    float rippleStrength = 1;
    float albedoFactor = 0.15f;  // darkening of wet materials
    FloatToggle snowOn = 0;
    Color snowDropColor{1, 1, 1, 0.2f};
    float snowDropBrightness = 1;
    float snowDropRate = 500;
    Vector2 snowDropSpeed{2, 5};
    Vector2 snowDropSize{0.1f, 0.2f};
    FloatToggle snowStrength = 0;  // snow lies on the ground
    FloatToggle lightningOn = 0;
    FloatToggle thunderStormOn = 0;

    static void Fields(FieldList<RainSettings>& list);
};

/// Rain, snow and mist, what they do to the ground and the screen, and whether there is lightning.
struct RainModel : WeatherModel<RainSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.RainModel";
};

}
