/*
 * Finds profiles and shared presets in one default template, and answers questions about weather
 * numbers, hours and labels. The static lookups go through `defaultTemplate()`, which loads the
 * asset on first need and keeps it, while the label and visiting functions read only the template
 * they are called on. One scratch profile, also static, is refilled from those lookups. After
 * `ClearStaticAssets` the next lookup fetches the template again.
 */
#include "weather/weather_template.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "weather/layers/character_component.h"
#include "weather/layers/fog_components.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

Ref<WeatherTemplate> WeatherTemplate::defaultTemplate()
{
    if (!defaultTemplate_)
        defaultTemplate_ = WeatherUtils::LoadResources<WeatherTemplate>(ResSceneConst::WEATHER_DEFAULT_TEMPLATE_PATH);
    return defaultTemplate_;
}

Ref<WeatherProfile> WeatherTemplate::GetProfile(HourType hour, int weather)
{
    const Ref<WeatherTemplate> defaults = defaultTemplate();
    if (!defaults) return nullptr;
    const Ref<WeatherProfile> profile = defaults->OwnOrBorrowed(hour, weather);
    // The second try keeps the hour and changes only the weather, to 0. It can find nothing too,
    // so callers must still expect null.
    return profile ? profile : defaults->OwnOrBorrowed(hour, DefaultWeather);
}

const CharacterModel* WeatherTemplate::GetCharacterPreset(int refKey)
{
    const Ref<WeatherTemplate> defaults = defaultTemplate();
    if (!defaults || defaults->characterPresets.empty()) return nullptr;
    for (const CharacterModel& preset : defaults->characterPresets) {
        if (preset.refKey == refKey) return &preset;
    }
    GameLog::DevError("[WeatherSystem] CharacterModel ref {0} not found!", refKey);
    // An unknown key is logged but still gets a preset, so null means no template or an empty
    // list. The pointer leads into the template's own vector and must not be kept across a change
    // to it.
    return &defaults->characterPresets.front();
}

Ref<WeatherProfile> WeatherTemplate::GetTemporaryWritableProfile()
{
    if (!tempProfile) tempProfile = New<WeatherProfile>();
    return tempProfile;
}

Ref<WeatherProfile> WeatherTemplate::GetTemporaryWritableProfile(HourType hour, int weather)
{
    const Ref<WeatherProfile> source = GetProfile(hour, weather);
    // A failed lookup returns before the scratch profile is touched, so that keeps its last
    // contents.
    if (!source) return nullptr;
    const Ref<WeatherProfile> profile = GetTemporaryWritableProfile();
    profile->hour = source->hour;
    profile->weather = source->weather;
    profile->Copy(*source);
    profile->name = source->name;
    return profile;
}

void WeatherTemplate::ClearStaticAssets()
{
    defaultTemplate_ = nullptr;
    // The scratch profile was made here with `New`, so it is destroyed. The template came from the
    // asset cache, so above only the reference is dropped.
    WeatherUtils::DestroyObject(tempProfile);
}

WeatherMode WeatherTemplate::GetWeatherMode(HourType hour, int weather) const
{
    // Numbers out of range give a default `WeatherMode`, that is `Default` with `Morning`. The
    // hour is checked against the list's real size, as a tag's `modes` can be shorter than the
    // number of hours.
    if (weather < 0 || weather >= std::ssize(weatherTags)) return {};
    const std::vector<WeatherMode>& modes = weatherTags[weather].modes;
    const int index = static_cast<int>(hour);
    return index >= 0 && index < std::ssize(modes) ? modes[index] : WeatherMode();
}

std::optional<std::string> WeatherTemplate::GetWeatherLabel(int weather) const
{
    if (weather < 0 || weather >= std::ssize(weatherTags)) return std::nullopt;
    return weatherTags[weather].name;
}

std::optional<std::string> WeatherTemplate::GetParticleLayerLabel(int layer) const
{
    if (layer < 0 || layer > 31) return std::nullopt;
    // With five names, layer 7 gives an empty label, but layer 32 gives none at all.
    return layer < std::ssize(particleLayers) ? particleLayers[layer] : "";
}

std::optional<std::string> WeatherTemplate::GetWonderTagLabel(int tag) const
{
    if (tag < 0) return std::nullopt;
    return tag < std::ssize(wonderTags) ? wonderTags[tag] : "";
}

void WeatherTemplate::ForeachWeather(const Callback<void(int)>& visit) const
{
    for (int weather = 0; weather < std::ssize(weatherTags); ++weather) {
        // The index is the weather's number, so gaps are skipped without renumbering: the names
        // "a", "" and "c" visit 0 and 2.
        if (!weatherTags[weather].name.empty()) visit(weather);
    }
}

void WeatherTemplate::ForeachHourAndWeather(const Callback<void(HourType, int)>& visit) const
{
    // Goes through all weathers of one hour before the next hour; `ForeachWeatherAndHour` nests
    // them the other way round.
    for (int hour = 0; hour < HOUR_TYPE_COUNT; ++hour)
        ForeachWeather([&](int weather) { visit(static_cast<HourType>(hour), weather); });
}

void WeatherTemplate::ForeachWeatherAndHour(const Callback<void(HourType, int)>& visit) const
{
    ForeachWeather([&](int weather) {
        for (int hour = 0; hour < HOUR_TYPE_COUNT; ++hour) visit(static_cast<HourType>(hour), weather);
    });
}

void WeatherTemplate::PreviewCharacterModel(const CharacterModel& model) const
{
    // The model goes to the live character layer and leaves this template as it is. `instance()`
    // creates the weather system if there is none.
    WeatherSystem::instance().character->ApplyValue(model);
}

void WeatherTemplate::PreviewFogModel(const FogModel& model) const
{
    FogComponent::ApplyValue(model, false);
}

void WeatherMode::Describe(TypeBuilder<WeatherMode>& t)
{
    t.Name("Draxen.Weather.WeatherTemplate.WeatherMode");
    t.Saved("modeType", &WeatherMode::modeType);
    t.Saved("refHour", &WeatherMode::refHour);
}

void WeatherTag::Describe(TypeBuilder<WeatherTag>& t)
{
    t.Name("Draxen.Weather.WeatherTemplate.WeatherTag");
    t.Saved("name", &WeatherTag::name);
    t.Saved("modes", &WeatherTag::modes);
}

void WeatherTemplate::Describe(TypeBuilder<WeatherTemplate>& t)
{
    // Only `DataAsset` is declared as a base, so the inherited `profiles` is described here beside
    // the template's own fields.
    t.Name("Draxen.Weather.WeatherTemplate").Base<DataAsset>();
    t.Saved("profiles", &WeatherTemplate::profiles);
    t.Saved("extraProfiles", &WeatherTemplate::extraProfiles);
    t.Saved("characterPresets", &WeatherTemplate::characterPresets);
    t.Saved("uiCharacterModel", &WeatherTemplate::uiCharacterModel);
    t.Saved("uiCharacterDisplayModel", &WeatherTemplate::uiCharacterDisplayModel);
    t.Saved("outmapFogModel", &WeatherTemplate::outmapFogModel);
    t.Saved("defaultLightningModel", &WeatherTemplate::defaultLightningModel);
    t.Saved("particleLayers", &WeatherTemplate::particleLayers);
    t.Saved("wonderTags", &WeatherTemplate::wonderTags);
    t.Saved("weatherTags", &WeatherTemplate::weatherTags);
}

static const Registered<WeatherMode, WeatherTag, WeatherTemplate> registered;

}
