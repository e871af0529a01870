/*
 * Finds the profile that an area shows for an hour and a weather, and passes it to the weather
 * system. The area's own or borrowed profile comes first, then the template's if the caller allows
 * it. `Apply` in the header chains `GetProfile` and `Show`.
 */
#include "weather/weather_area_data.h"

#include "host/object/describe.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/rain_component.h"
#include "weather/weather_system.h"
#include "weather/weather_template.h"

namespace Draxen::Weather
{

Ref<WeatherProfile> WeatherAreaData::GetProfile(HourType hour, int weather, bool queryTemplate) const
{
    // Ends an invalid hour or weather before the template is asked.
    if (HourAndWeatherToIndex(hour, weather) < 0) return nullptr;
    const Ref<WeatherProfile> own = OwnOrBorrowed(hour, weather);
    if (own || !queryTemplate) return own;

    const Ref<WeatherProfile> profile = WeatherTemplate::GetTemporaryWritableProfile(hour, weather);
    Ref<WeatherProfile> sunny = OwnOrBorrowed(hour, WeatherTemplate::DefaultWeather);
    // The same hour's default weather is preferred, then that of daytime. With neither, the
    // template's profile is returned as it came.
    if (!sunny) sunny = OwnOrBorrowed(HourType::Daytime, WeatherTemplate::DefaultWeather);
    if (profile && sunny) profile->InheritSunny(*sunny);
    return profile;
}

void WeatherAreaData::Show(Ref<WeatherProfile> profile, float seconds) const
{
    // Without a profile, both the mask and the current weather stay as they are.
    if (!profile) return;
    // Set first, so that the mask is in place when the new values are applied.
    WeatherParticle::SetFadeParticleLayerMask(particleLayerMask);
    WeatherSystem::instance().ApplyValue(profile.Get(), seconds);
}

void InteriorAreaData::ApplyValue() const
{
    WeatherSystem::instance().rain->OnEnterShelter(points);
}

void WeatherAreaData::Describe(TypeBuilder<WeatherAreaData>& t)
{
    t.Name("Draxen.Weather.WeatherAreaData").Base<AreaObject>();
    t.Saved("fadeTime", &WeatherAreaData::fadeTime);
    t.Saved("particleLayerMask", &WeatherAreaData::particleLayerMask);
    t.Saved("areaType", &WeatherAreaData::areaType);
    t.Saved("profiles", &WeatherAreaData::profiles);
}

void InteriorAreaData::Describe(TypeBuilder<InteriorAreaData>& t)
{
    t.Name("Draxen.Weather.InteriorAreaData").Base<AreaObject>();
    t.Saved("points", &InteriorAreaData::points);
}

static const Registered<WeatherAreaData, InteriorAreaData> registered;

}
