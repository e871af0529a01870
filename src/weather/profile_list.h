#pragma once

#include "host/object/ref.h"
#include "weather/names.h"

#include <vector>

namespace Draxen::Weather
{

/// Profiles by hour and weather, as areas and the template store them. Any of them may be missing.
class ProfileList
{
public:
    static constexpr int HOUR_TYPE_COUNT = 4;
    static constexpr int WEATHER_TYPE_COUNT = 10;  // these lie hour by hour; each further weather appends its four hours

    std::vector<Ref<WeatherProfile>> profiles;

    static int HourAndWeatherToIndex(HourType hour, int weather);  // -1 when either is out of range
    static HourType GetHourFromIndex(int index);

    Ref<WeatherProfile> At(int index) const;
    Ref<WeatherProfile> At(HourType hour, int weather) const { return At(HourAndWeatherToIndex(hour, weather)); }
    void Set(int index, Ref<WeatherProfile> profile);  // a negative index is ignored
    void Set(HourType hour, int weather, Ref<WeatherProfile> profile) { Set(HourAndWeatherToIndex(hour, weather), profile); }

protected:
    /// The hour's own profile, or that of the hour which the default template lets it borrow from.
    Ref<WeatherProfile> OwnOrBorrowed(HourType hour, int weather) const;
};

}
