#include "weather/weather_profile.h"

#include "host/object/describe.h"

namespace Draxen::Weather
{

std::array<ModelBase*, 15> WeatherProfile::models()
{
    return {&light,         &fog,   &fogSubsea, &underWater, &wind,           &sky,       &skyv2,     &paintingSky,
            &sunMoonStarry, &cloud, &cloudv2,   &rain,       &postProcessing, &character, &rayTracing};
}

void WeatherProfile::Copy(WeatherProfile& profile)
{
    const auto own = models(), others = profile.models();
    for (size_t i = 0; i < own.size(); ++i) own[i]->Copy(others[i]);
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
    t.Saved("light", &WeatherProfile::light);
    t.Saved("fog", &WeatherProfile::fog);
    t.Saved("fogSubsea", &WeatherProfile::fogSubsea);
    t.Saved("underWater", &WeatherProfile::underWater);
    t.Saved("wind", &WeatherProfile::wind);
    t.Saved("sky", &WeatherProfile::sky);
    t.Saved("skyv2", &WeatherProfile::skyv2);
    t.Saved("paintingSky", &WeatherProfile::paintingSky);
    t.Saved("sunMoonStarry", &WeatherProfile::sunMoonStarry);
    t.Saved("cloud", &WeatherProfile::cloud);
    t.Saved("cloudv2", &WeatherProfile::cloudv2);
    t.Saved("rain", &WeatherProfile::rain);
    t.Saved("postProcessing", &WeatherProfile::postProcessing);
    t.Saved("character", &WeatherProfile::character);
    t.Saved("rayTracing", &WeatherProfile::rayTracing);
}

static const Registered<WeatherProfile> registered;

}
