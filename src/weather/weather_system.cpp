#include "weather/weather_system.h"

#include "host/scene/game_object.h"

namespace Draxen::Weather
{

void WeatherSystem::DestroyInstance()
{
    if (const Ref<GameObject> object = GameObject::Find("_WeatherSystem")) DestroyNow(object.Get());
}

}
