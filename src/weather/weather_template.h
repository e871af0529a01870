#pragma once

#include "host/object/callback.h"
#include "weather/models/lightning_models.h"
#include "weather/profile_list.h"
#include "weather/weather_profile.h"

#include <optional>

namespace Draxen::Weather
{

/// With `Reference` and `Disabled`, an hour without a profile borrows that of `refHour`.
enum class WeatherModeType : int { Default, Necessary, Reference, Disabled };

struct WeatherMode {
    WeatherModeType modeType = WeatherModeType::Default;
    HourType refHour = HourType::Morning;

    static void Describe(TypeBuilder<WeatherMode>& t);
};

struct WeatherTag {
    std::string name;  // empty: there is no weather of this number
    std::vector<WeatherMode> modes = std::vector<WeatherMode>(ProfileList::HOUR_TYPE_COUNT);

    static void Describe(TypeBuilder<WeatherTag>& t);
};

/// The game's default profile of each hour and weather, with the presets that all scenes share.
class WeatherTemplate : public DataAsset, public ProfileList
{
public:
    static constexpr int DefaultWeather = 0;

    std::vector<Ref<WeatherProfile>> extraProfiles;  // for the authoring tools
    std::vector<CharacterModel> characterPresets;
    CharacterModel uiCharacterModel, uiCharacterDisplayModel;
    FogModel outmapFogModel;                         // at the edge of the map
    LightningProceduralModel defaultLightningModel;  // for the authoring tools
    std::vector<std::string> particleLayers, wonderTags;
    std::vector<WeatherTag> weatherTags;  // by weather

    // ---- Of the default template. All are null without one.
    static Ref<WeatherTemplate> defaultTemplate();
    static Ref<WeatherProfile> GetProfile(HourType hour, int weather);  // falls back to the default weather
    static const CharacterModel* GetCharacterPreset(int refKey);        // falls back to the first

    /// There is only one: each call with an hour and a weather overwrites it with the template's profile.
    static Ref<WeatherProfile> GetTemporaryWritableProfile();
    static Ref<WeatherProfile> GetTemporaryWritableProfile(HourType hour, int weather);

    static void ClearStaticAssets();  // when the weather's resources are released

    // ---- Tags and labels. A number that can't be one has no label.
    WeatherMode GetWeatherMode(HourType hour, int weather) const;
    std::optional<std::string> GetWeatherLabel(int weather) const;
    std::optional<std::string> GetParticleLayerLabel(int layer) const;
    std::optional<std::string> GetWonderTagLabel(int tag) const;
    void ForeachWeather(const Callback<void(int)>& visit) const;  // the labelled ones
    void ForeachHourAndWeather(const Callback<void(HourType, int)>& visit) const;
    void ForeachWeatherAndHour(const Callback<void(HourType, int)>& visit) const;

    // ---- For tools: show a model at once
    void PreviewCharacterModel(const CharacterModel& model) const;
    void PreviewFogModel(const FogModel& model) const;

    static void Describe(TypeBuilder<WeatherTemplate>& t);

private:
    static inline Ref<WeatherTemplate> defaultTemplate_;
    static inline Ref<WeatherProfile> tempProfile;
};

}
