#include "cutscene/environment_handle.h"

#include "cutscene/references/data.h"
#include "host/assets/instantiate.h"
#include "weather/weather_lua.h"
#include "weather/weather_manager.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

namespace Draxen::StoryTelling
{

using namespace Weather;

EnvironmentHandle::WeatherSet::WeatherSet(const Data* data)
{
    if (data) originProfile = data->weather;
    if (originProfile) Switch(originProfile.Get(), 0);
}

void EnvironmentHandle::WeatherSet::Switch(WeatherProfile* weather, float fadeTime, const CharacterModel* characterModel)
{
    DestroyLater(std::exchange(profile, nullptr).Get());
    Clone(weather ? weather : originProfile.Get());
    if (!profile) {
        profile = New<WeatherProfile>();
        // TODO(weather): fill it with what is on screen
    }
    if (characterModel)
        RefereshProfile(characterModel, fadeTime);
    else
        RefereshProfile(fadeTime);
}

void EnvironmentHandle::WeatherSet::Clone(WeatherProfile* weather)
{
    if (weather) profile = Instantiate(weather);
}

void EnvironmentHandle::WeatherSet::RefereshProfile(float fadeTime) const
{
    // TODO(weather): install it as the timeline weather
}

void EnvironmentHandle::WeatherSet::RefereshProfile(const CharacterModel* characterModel, float fadeTime) const
{
    // TODO(weather): install it as the timeline weather
}

WeatherProfile& EnvironmentHandle::WeatherSet::OwnProfile()
{
    if (!profile) Switch(nullptr, 0);
    return *profile;
}

void EnvironmentHandle::WeatherSet::ModifyFogNotSave(float fogStart, float fogDistanceWeight, float fogWeight)
{
    // TODO(weather): write the fog
}

void EnvironmentHandle::WeatherSet::ModifyMieScatterNotSave(Color mieScatterColor, float mieScatterFactor)
{
    // TODO(weather): write the sky
}

void EnvironmentHandle::WeatherSet::ModifyMianlight(Vector3 euler, Color color, float intensity, float lightmapScale,
                                                    float emissionScale)
{
    // TODO(weather): write the light
    RefereshProfile(0);
}

void EnvironmentHandle::WeatherSet::Dispose()
{
    DestroyLater(std::exchange(profile, nullptr).Get());
    // TODO(weather): clear the timeline weather
}

}
