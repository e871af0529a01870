#pragma once

#include "weather/layers/weather_component.h"

#include <optional>

namespace Draxen::Weather
{

/// Blows: publishes the wind of the settings, draws gusts around it, and reports each change of level or direction.
class WindComponent : public WeatherComponent<WindModel>
{
public:
    void ApplyValue(float amount) override;
    void UpdateLow(float deltaTime) override;
    void Reset() override;

    static WindLevel GetWindLevel(float strength);
    static WindCompass GetWindCompass(Vector3 direction);  // never `DEFAULT`

private:
    void DrawGust();
    static void BlowOnBones(std::optional<float> steadyStrength);  // none leaves them to the gusts

    float targetWind = 0;  // the present gust's strength
    float smoothVelocity = 0;
    float windTurbulenceTick = 0;  // seconds since it was drawn
};

}
