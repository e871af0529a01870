#pragma once

#include "weather/area_object.h"
#include "weather/profile_list.h"

namespace Draxen::Weather
{

/// An `Interior` area counts only while the player is in a shelter, and then before all others.
enum class AreaType : int { Normal, Interior };

/// A part of a scene with a weather of its own.
class WeatherAreaData : public AreaObject, public ProfileList
{
public:
    float fadeTime = 10;           // seconds
    int particleLayerMask = 1023;  // which weather particles show in it
    AreaType areaType = AreaType::Normal;

    /// With `queryTemplate`, a missing profile is the template's, lit from this area's direction of the sun. That one is
    /// the temporary profile, which the next such call overwrites.
    Ref<WeatherProfile> GetProfile(HourType hour, int weather, bool queryTemplate) const;

    void Apply(HourType hour, int weather, float seconds) const { Show(GetProfile(hour, weather, true), seconds); }
    void Apply(HourType hour, int weather, bool fade) const { Apply(hour, weather, fade ? fadeTime : 0); }
    void Apply(float seconds) const { Show(At(0), seconds); }  // for simple scenes
    void Apply(bool fade) const { Apply(fade ? fadeTime : 0); }

    static void Describe(TypeBuilder<WeatherAreaData>& t);

private:
    void Show(Ref<WeatherProfile> profile, float seconds) const;
};

/// A place that shelters from rain and snow.
class InteriorAreaData : public AreaObject
{
public:
    std::vector<Vector3> points;  // outside its windows, in the world

    void ApplyValue() const;  // the player enters it

    static void Describe(TypeBuilder<InteriorAreaData>& t);
};

}
