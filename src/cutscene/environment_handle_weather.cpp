/*
 * Gives a cutscene a weather profile of its own, installs it as the timeline's weather and passes
 * the screen on when the cutscene ends. `Switch` makes the copy and `RefereshProfile` installs it;
 * the `Modify` methods write to that copy through `OwnProfile`, which first makes one if none is
 * in use. `isInUse` tells both `OwnProfile` and `LastWeather` whether the set still claims the
 * weather.
 */
#include "cutscene/environment_handle.h"

#include "cutscene/references/data.h"
#include "host/assets/instantiate.h"
#include "weather/layers/character_component.h"
#include "weather/weather_lua.h"
#include "weather/weather_manager.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

namespace Draxen::StoryTelling
{

using namespace Weather;

static Ref<WeatherProfile> CopyOfShownWeather()
{
    const WeatherSystem& weather = WeatherSystem::instance();
    const Ref<WeatherProfile> copy = New<WeatherProfile>();
    weather.GetCurrentWeather(copy.Get());
    copy->character.enabled = weather.character->current.enabled;  // copying a preset's key enables it
    // The hour tells day from night, and volumes of cloud go by the name.
    if (const auto& shown = weather.currentProfile) {
        copy->hour = shown->hour;
        copy->weather = shown->weather;
        copy->name = shown->name;
    }
    return copy;
}

EnvironmentHandle::WeatherSet::WeatherSet(const Data* data)
{
    // With neither data nor a weather in it nothing is installed, and the game's weather stays
    // until the first change.
    if (data) originProfile = data->weather;
    if (originProfile) Switch(originProfile.Get(), 0);
}

void EnvironmentHandle::WeatherSet::Switch(WeatherProfile* weather, float fadeTime, const CharacterModel* characterModel)
{
    DestroyLater(std::exchange(profile, nullptr).Get());
    Clone(weather ? weather : originProfile.Get());
    // Reached with no profile only if neither a weather nor `originProfile` was there to clone,
    // because the old copy was dropped above.
    if (!profile) profile = CopyOfShownWeather();
    // Taken from the fresh copy, before `ModifyMianlight` can write to it.
    ownLight = profile->light.settings.scene;
    RefereshProfile(characterModel, fadeTime);
}

void EnvironmentHandle::WeatherSet::Clone(WeatherProfile* weather)
{
    if (weather) profile = Instantiate(weather);
}

void EnvironmentHandle::WeatherSet::RefereshProfile(const CharacterModel* characterModel, float fadeTime)
{
    isInUse = true;
    WeatherManager::SetTimelineWeather(profile.Get(), fadeTime, characterModel);
}

void EnvironmentHandle::WeatherSet::UseGameWeather(float fadeTime)
{
    // The profile is kept: together with the cleared flag it tells `OwnProfile` that the set was
    // used before.
    isInUse = false;
    WeatherManager::SetTimelineWeather(nullptr, fadeTime);
}

WeatherProfile& EnvironmentHandle::WeatherSet::OwnProfile()
{
    // The cutscene has gone back to the game's weather. Without this a fade to it would end here, where it has hardly begun.
    if (!isInUse && profile) UseGameWeather(0), originProfile = nullptr;
    // A set in use skips both steps. One never used copies `originProfile` or the shown weather.
    // One that went back has just lost its `originProfile`, so it copies what is shown now.
    if (!isInUse) Switch(nullptr, 0);
    return *profile;
}

void EnvironmentHandle::WeatherSet::ModifyFogNotSave(float fogStart, float fogDistanceWeight, float fogWeight)
{
    FogSettings& fog = OwnProfile().fog.settings.fog;
    fog.fogStart = fogStart;
    fog.fogDistanceWeight = fogDistanceWeight;
    fog.fogWeight = fogWeight;
}

void EnvironmentHandle::WeatherSet::ModifyMieScatterNotSave(Color mieScatterColor, float mieScatterFactor)
{
    SkyV2Settings& sky = OwnProfile().skyv2.settings;
    sky.mieScatterColor = mieScatterColor;
    sky.mieScatterFactor = mieScatterFactor;
}

void EnvironmentHandle::WeatherSet::ModifyMianlight(Vector3 euler, Color color, float intensity, float lightmapScale,
                                                    float emissionScale)
{
    SceneLightSettings& light = OwnProfile().light.settings.scene;
    light.rotation = Quaternion::Euler(euler);
    light.color = color;
    light.intensity = intensity;
    light.lightmapScale = lightmapScale;
    light.emissionScale = emissionScale;
    RefereshProfile(0);
}

void EnvironmentHandle::WeatherSet::Dispose()
{
    // Cleared first, so that `LastWeather` can't choose this set, even if its handle is still
    // registered.
    isInUse = false;
    const Ref<WeatherProfile> own = std::exchange(profile, nullptr);
    DestroyLater(own.Get());
    if (!WeatherSystem::ready()) return;  // a restart ends it first
    const Ref<WeatherSet> other = LastWeather();
    if (!other) return WeatherLua::CleanTimelineWeather(0);
    const Ref<WeatherProfile>& shown = WeatherSystem::instance().timelineProfile;
    // If A and B both use weather and B ends while its own shows, A's is installed again. If A
    // ends while B's shows, nothing changes.
    if (!shown || shown == own) other->RefereshProfile(0);
}

}
