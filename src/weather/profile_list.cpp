/*
 * Maps an hour and a weather to a slot in a flat list, and reads or fills that list. A missing
 * profile may be borrowed from another hour if the default template says so.
 */
#include "weather/profile_list.h"

#include "weather/weather_template.h"

#include <climits>

namespace Draxen::Weather
{

int ProfileList::HourAndWeatherToIndex(HourType hour, int weather)
{
    const int hourIndex = static_cast<int>(hour);
    // The upper limit prevents overflow: at the highest weather allowed, Night lands exactly on
    // `INT_MAX`.
    if (hourIndex < 0 || hourIndex >= HOUR_TYPE_COUNT || weather < 0 || weather > INT_MAX / HOUR_TYPE_COUNT) return -1;
    // Night with weather 3 is 3 + 3 * 10 = 33; Dusk with weather 12 is 2 + 12 * 4 = 50. The
    // appended part starts at 40.
    return weather < WEATHER_TYPE_COUNT ? weather + hourIndex * WEATHER_TYPE_COUNT : hourIndex + weather * HOUR_TYPE_COUNT;
}

HourType ProfileList::GetHourFromIndex(int index)
{
    // Reverses both layouts: 33 / 10 = 3 and 50 % 4 = 2.
    return static_cast<HourType>(index < HOUR_TYPE_COUNT * WEATHER_TYPE_COUNT ? index / WEATHER_TYPE_COUNT
                                                                              : index % HOUR_TYPE_COUNT);
}

Ref<WeatherProfile> ProfileList::At(int index) const
{
    return index >= 0 && index < std::ssize(profiles) ? profiles[index] : nullptr;
}

void ProfileList::Set(int index, Ref<WeatherProfile> profile)
{
    if (index < 0) return;
    if (index >= std::ssize(profiles)) profiles.resize(static_cast<size_t>(index) + 1);
    profiles[index] = profile;
}

Ref<WeatherProfile> ProfileList::OwnOrBorrowed(HourType hour, int weather) const
{
    if (const Ref<WeatherProfile> own = At(hour, weather)) return own;
    const Ref<WeatherTemplate> defaults = WeatherTemplate::defaultTemplate();
    if (!defaults) return nullptr;
    const WeatherMode mode = defaults->GetWeatherMode(hour, weather);
    const bool borrows = mode.modeType == WeatherModeType::Reference || mode.modeType == WeatherModeType::Disabled;
    // Looks up the slot directly, so borrowing goes one step and can't run in a circle.
    return borrows ? At(mode.refHour, weather) : nullptr;
}

}
