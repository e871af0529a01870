#include "weather/weather_markers.h"

#include "host/object/describe.h"

namespace Draxen::Weather
{

void WeatherLight::Describe(TypeBuilder<WeatherLight>& t)
{
    t.Name("Draxen.Weather.WeatherLight").Base<Component>();
}

void WeatherTarget::Describe(TypeBuilder<WeatherTarget>& t)
{
    t.Name("Draxen.Weather.WeatherTarget").Base<Component>();
}

static const Registered<WeatherLight, WeatherTarget> registered;

}
