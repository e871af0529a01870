#pragma once

#include "core/names.h"
#include "weather/weather_context.h"

namespace Draxen::Weather
{

class WeatherProfile;

/// Directs the weather from an object of its own.
class WeatherSystem
{
public:
    static void DestroyInstance();  // at once

    // TODO(weather): be a component that is made on first use, fill the context, and fade to profiles
    static WeatherSystem& instance()
    {
        static WeatherSystem system;
        return system;
    }
    static bool ready() { return true; }
    static WeatherContext& context() { return instance().context_; }
    void ApplyValue(WeatherProfile* profile, float duration) {}

    Ref<WeatherProfile> currentProfile;

private:
    WeatherContext context_;
};

}
