/*
 * Handles the layers of a profile as one list, so copying and saving both cover whatever ForEach
 * visits.
 */
#include "weather/weather_profile.h"

#include "host/object/describe.h"

namespace Draxen::Weather
{

void WeatherProfile::Copy(const WeatherProfile& profile)
{
    // `model` is a pointer to a member, so it picks the same layer from both profiles.
    ForEach([&](const char*, auto model) { (this->*model).Copy(&(profile.*model)); });
}

void WeatherProfile::InheritSunny(const WeatherProfile& sunny)
{
    light.settings.scene.rotation = sunny.light.settings.scene.rotation;
}

void WeatherProfile::Describe(TypeBuilder<WeatherProfile>& t)
{
    t.Name("Draxen.Weather.WeatherProfile").Base<DataAsset>();
    t.Saved("hour", &WeatherProfile::hour);
    t.Saved("weather", &WeatherProfile::weather);
    ForEach([&](const char* name, auto model) { t.Saved(name, model); });
}

static const Registered<WeatherProfile> registered;

}
