#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Weather
{

/// While enabled, it makes the light on its object the one that the weather drives.
class WeatherLight : public Component
{
public:
    // TODO(weather): register while enabled

    static void Describe(TypeBuilder<WeatherLight>& t);
};

/// While enabled, its place selects the weather areas instead of the main player's.
class WeatherTarget : public Component
{
public:
    // TODO(weather): register while enabled, and refresh the weather

    static void Describe(TypeBuilder<WeatherTarget>& t);
};

}
