/*
 * Lets scene objects offer themselves to the weather: each marker joins a shared `target` while
 * enabled and leaves it when disabled.
 */
#include "weather/weather_markers.h"

#include "host/object/describe.h"
#include "host/render/light.h"
#include "host/scene/game_object.h"
#include "weather/weather_manager.h"

namespace Draxen::Weather
{

void WeatherLight::OnEnable()
{
    light = gameObject().GetComponent<Light>();
    target.Join(this);
}

void WeatherLight::OnDisable()
{
    target.Leave(this);
}

void WeatherTarget::OnEnable()
{
    target.Join(this);
    // Selects the areas at the new place without waiting for the next tick. Join has to come
    // first, because UpdateTarget reads `target`.
    if (refreshWeatherOnEnable && WeatherManager::ready()) WeatherManager::instance->UpdateTick(0);
}

void WeatherTarget::OnDisable()
{
    target.Leave(this);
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
