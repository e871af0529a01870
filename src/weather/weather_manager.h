#pragma once

#include "core/engine/current.h"
#include "host/scene/component.h"
#include "weather/names.h"

#include <vector>

namespace Draxen::Weather
{

/// The areas in which the weather's target stands.
struct WeatherState {
    bool isSimpleScene = false;
    Ref<WeatherAreaData> area;
    Ref<InteriorAreaData> interior;
    std::vector<Ref<LightningAreaData>> lightnings;
};

/// Decides which profile a scene shows. The strongest source wins: the interface's avatar, a cutscene, the scripts' custom
/// profile, a special weather, and last the player's area at the present hour and weather. Scenes without weather have none.
class WeatherManager : public Component
{
public:
    static inline Current<WeatherManager> instance;  // of several scenes that of the last one

    Ref<WeatherSceneData> data;
    WeatherState state;

    static bool ready() { return instance && instance->data; }
    static HourType hour() { return hour_; }
    static int weather() { return weather_; }
    static float GetFadeTime(bool fade);  // the present area's, or 0

    // ---- Hour and weather outlive scenes. Setting either ends a special weather.
    static void SetHour(HourType hour, float fadeTime) { SetHourAndWeather(hour, weather_, true, fadeTime); }
    static void SetHour(HourType hour, bool fade) { SetHour(hour, GetFadeTime(fade)); }
    static void SetWeather(int weather, float fadeTime) { SetHourAndWeather(hour_, weather, true, fadeTime); }
    static void SetWeather(int weather, bool fade) { SetWeather(weather, GetFadeTime(fade)); }
    static void SetHourAndWeather(HourType hour, int weather, bool apply, float fadeTime);
    static void SetHourAndWeather(HourType hour, int weather, bool apply, bool fade)
    {
        SetHourAndWeather(hour, weather, apply, GetFadeTime(fade));
    }
    static void RefreshHourAndWeather(float fadeTime);  // leaves overrides undisturbed

    /// Shows the scene's profile whose name contains `weatherRes`; an empty one ends it. It waits for a manager to be ready.
    static void SetSpecialWeather(std::string weatherRes, float fadeTime);
    static void SetSpecialWeather(std::string weatherRes, bool fade)
    {
        SetSpecialWeather(std::move(weatherRes), GetFadeTime(fade));
    }

    // ---- The overrides. Null clears one, and the strongest source left shows. Any scene's end also clears the custom one.
    static void SetCustomWeather(WeatherProfile* profile, float fadeTime);
    static void SetTimelineWeather(WeatherProfile* profile, float fadeTime);
    static void SetTimelineWeather(WeatherProfile* profile, float fadeTime, const CharacterModel* characterModel);
    static void SetUIAvatarWeather(WeatherProfile* profile, float fadeTime);

    void UpdateTick(float deltaTime);  // follows the target through the areas
    bool UpdateTarget();               // false when there is none

    static void Describe(TypeBuilder<WeatherManager>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend Current<WeatherManager>;

    void OnCurrent();
    static void ClearSpecialWeather();
    void ShowArea(float fadeTime) const;
    void LeaveInterior();

    static inline Ref<Transform> target;
    static inline HourType hour_ = HourType::Daytime;
    static inline int weather_ = 0;
    static inline std::string pendingSpecialWeather;
    static inline Ref<WeatherProfile> specialWeather;
    static inline Ref<WeatherManager> specialWeatherOwner;  // it ends with that one
};

}
