#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Weather
{

/// While enabled, it makes the light on its object the one that the weather drives.
class WeatherLight : public Component
{
public:
    static inline Ref<WeatherLight> target;  // of the enabled ones the last

    Ref<Light> light;

    static void Describe(TypeBuilder<WeatherLight>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static inline std::vector<Ref<WeatherLight>> enabledOnes;
};

/// While enabled, its place selects the weather areas instead of the main player's.
class WeatherTarget : public Component
{
public:
    static inline Ref<WeatherTarget> target;  // of the enabled ones the last

    bool refreshWeatherOnEnable = true;

    static void Describe(TypeBuilder<WeatherTarget>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static inline std::vector<Ref<WeatherTarget>> enabledOnes;
};

}
