#pragma once

#include "core/engine/current.h"
#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Weather
{

/// While enabled, it makes the light on its object the one that the weather drives.
class WeatherLight : public Component
{
public:
    static inline Current<WeatherLight> target;  // of the enabled ones the last

    Ref<Light> light;

    static void Describe(TypeBuilder<WeatherLight>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// While enabled, its place selects the weather areas instead of the main player's.
class WeatherTarget : public Component
{
public:
    static inline Current<WeatherTarget> target;  // of the enabled ones the last

    bool refreshWeatherOnEnable = true;

    static void Describe(TypeBuilder<WeatherTarget>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}
