#include "weather/weather_markers.h"

#include "host/object/describe.h"
#include "host/render/light.h"
#include "host/scene/game_object.h"
#include "weather/weather_manager.h"

namespace Draxen::Weather
{

/// Makes `marker` the last of those enabled, or takes it away, and returns the one that counts now.
template <class T>
static Ref<T> LastOf(std::vector<Ref<T>>& enabledOnes, T* marker, bool enabled)
{
    std::erase(enabledOnes, marker);
    if (enabled) enabledOnes.emplace_back(marker);
    return enabledOnes.empty() ? nullptr : enabledOnes.back();
}

void WeatherLight::OnEnable()
{
    light = gameObject().GetComponent<Light>();
    target = LastOf(enabledOnes, this, true);
}

void WeatherLight::OnDisable()
{
    target = LastOf(enabledOnes, this, false);
}

void WeatherTarget::OnEnable()
{
    target = LastOf(enabledOnes, this, true);
    if (refreshWeatherOnEnable && WeatherManager::ready()) WeatherManager::instance->UpdateTick(0);
}

void WeatherTarget::OnDisable()
{
    target = LastOf(enabledOnes, this, false);
}

void WeatherLight::Describe(TypeBuilder<WeatherLight>& t)
{
    t.Name("Draxen.Weather.WeatherLight").Base<Component>();
}

void WeatherTarget::Describe(TypeBuilder<WeatherTarget>& t)
{
    t.Name("Draxen.Weather.WeatherTarget").Base<Component>();
    t.Saved("refreshWeatherOnEnable", &WeatherTarget::refreshWeatherOnEnable);
}

static const Registered<WeatherLight, WeatherTarget> registered;

}
