// The tracks that change the weather. It fades on the weather's own clock, and stays until the cutscene is destroyed.

#include "core/text.h"
#include "cutscene/environment_handle.h"
#include "cutscene/tracks/field_clip.h"
#include "weather/effects/lightning_player.h"
#include "weather/weather_manager.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::StoryTelling
{

using namespace Weather;

/// A new clip of this kind lasts as long as its fade.
template <ClassName className, class Behaviour>
struct WeatherFadeClip : ClipOf<Behaviour, Can::Nothing> {
    double duration() override { return this->prototype.fadeTime; }

    static void Describe(TypeBuilder<WeatherFadeClip>& t)
    {
        // The name comes from the template argument, so each kind of clip is described under its
        // own.
        t.Name(className.text).template Base<TimelineClipAsset>();
        // The saved name is a C++ keyword, so the member has to be called something else.
        t.Saved("template", &WeatherFadeClip::prototype);
    }
};

// ---- To a weather of the clip's own

struct ChangeWeatherBehaviour : PlayableBehaviour, IRequireEnv, WeatherLayers {
    float fadeTime = 2;  // seconds
    // The only weather that OnPlay uses. Changes to the layers or the hour take effect only once
    // UpdateWeather has carried them over.
    Ref<WeatherProfile> profile;

    // What the authoring tools make `profile` of, with the layers.
    HourType hour = HourType::Morning;
    int weather = 0;
    CharacterModel characterModel;

    /// The clip leaves ray tracing as it is.
    template <class F>
    static void ForEachLayer(F&& visit)
    {
        // Each layer comes as its name and a pointer to member. The type of that pointer singles
        // out ray tracing at compile time. Describe and UpdateWeather both go through here, so
        // that layer is neither saved with the clip nor overridden in its profile.
        ForEach([&](const char* name, auto layer) {
            if constexpr (!std::is_same_v<decltype(layer), RayTracingModel WeatherLayers::*>) visit(name, layer);
        });
    }

    void OnPlay(Playable, const FrameData&) override
    {
        // A clip whose profile was never made leaves the weather as it is.
        if (profile) EnvironmentHandle::GetWeather(env)->Switch(profile.Get(), fadeTime, profile->character.Get());
    }

    // Carries the clip's hour, weather and layers over into the profile that OnPlay switches to.
    void UpdateWeather()
    {
        // An existing profile is filled again instead of replaced, so references to it stay good.
        if (!profile) profile = New<WeatherProfile>();
        profile->hour = hour;
        profile->weather = weather;

        ForEachLayer([&](const char*, auto layer) {
            // The same pointer to member picks the matching layer in the profile and in this clip,
            // as both have the layers of WeatherLayers.
            auto& model = profile.Get()->*layer;
            // Layers without settings are passed over here but still get their flag below.
            if constexpr (requires { model.settings; }) model.settings = (this->*layer).settings;
            // The second sky is the exception: it takes its enabled flag from the clip, and its
            // override flag isn't touched. Every other visited layer is marked as an override.
            if constexpr (std::is_same_v<decltype(layer), SkyV2Model WeatherLayers::*>)
                model.enabled = skyv2.enabled;
            else
                model.isOverride = true;
        });
        // Holds whatever the clip's own rain layer says, since the loop carries over settings and
        // override flags but not this one.
        profile->rain.enabled = true;

        // The key is chosen in `characterModel`, but the profile receives `character`, so that has
        // to be filled before it is handed over. OnPlay later passes the profile's character to
        // the weather beside the profile itself.
        character.refKey = characterModel.refKey;
        character.enabled = character.isOverride = characterModel.enabled = true;
        profile->character = character;
    }

    static void Describe(TypeBuilder<ChangeWeatherBehaviour>& t)
    {
        using Self = ChangeWeatherBehaviour;
        t.Name("Draxen.StoryTelling.ChangeWeatherBehaviour").Base<PlayableBehaviour>();
        t.Saved("fadeTime", &Self::fadeTime);
        t.Saved("hour", &Self::hour);
        t.Saved("weather", &Self::weather);
        // Saves each layer under the name that ForEachLayer gives, so a layer added there is saved
        // without a change here.
        ForEachLayer([&](const char* name, auto layer) { t.Saved(name, layer); });
        t.Saved("characterModel", &Self::characterModel);
        t.Saved("profile", &Self::profile);
        t.Method<Access::None>("UpdateWeather", &Self::UpdateWeather);
    }
};

using ChangeWeatherClip = WeatherFadeClip<"Draxen.StoryTelling.ChangeWeatherClip", ChangeWeatherBehaviour>;

/// Its operations let the authoring tools put the weather back after a preview.
struct ChangeWeatherTrack : CutsceneTrack {
    // Set by SaveCurrentWeatherProfile and read by ApplyCurrentWeatherProfile, which therefore has
    // to come second. It is saved with the track.
    Ref<WeatherProfile> profile;

    // Returns false if no profile is current. An earlier one is forgotten even then, and applying
    // will fail too.
    bool SaveCurrentWeatherProfile()
    {
        profile = WeatherSystem::instance().currentProfile;
        return static_cast<bool>(profile);
    }

    // Puts the remembered weather back without a fade, as the time is 0. Returns false and changes
    // nothing if none was remembered.
    bool ApplyCurrentWeatherProfile() const
    {
        if (!profile) return false;
        WeatherManager::SetTimelineWeather(profile.Get(), 0, profile->character.Get());
        return true;
    }

    static void Describe(TypeBuilder<ChangeWeatherTrack>& t)
    {
        t.Name("Draxen.StoryTelling.ChangeWeatherTrack").Base<CutsceneTrack>();
        t.Saved("_weatherTrackProfile", &ChangeWeatherTrack::profile);
        t.Method<Access::None>("SaveCurrentWeatherProfile", &ChangeWeatherTrack::SaveCurrentWeatherProfile);
        t.Method<Access::None>("ApplyCurrentWeatherProfile", &ChangeWeatherTrack::ApplyCurrentWeatherProfile);
    }
};

// ---- To a named weather, or back to the game's

struct SwitchWeatherBehaviour : PlayableBehaviour, IRequireEnv {
    // Without folder or extension: "storm" loads "Scene/weather/storm.asset". Empty means that no
    // named weather is wanted.
    std::string profileName;
    float fadeTime = 2;  // seconds
    bool useGameWeather = false;

    void OnPlay(Playable, const FrameData&) override
    {
        const auto weather = EnvironmentHandle::GetWeather(env);
        if (!profileName.empty()) {
            const auto profile = WeatherUtils::TryLoadResources<WeatherProfile>(Format("Scene/weather/{0}.asset", profileName));
            weather->Switch(profile.Get(), fadeTime);
        }
        // Not an alternative to the name: with both set, both requests are made and the game's
        // weather is asked for last. With neither, the clip changes nothing.
        if (useGameWeather) weather->UseGameWeather(fadeTime);
    }

    static void Describe(TypeBuilder<SwitchWeatherBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.SwitchWeatherBehaviour").Base<PlayableBehaviour>();
        t.Saved("profileName", &SwitchWeatherBehaviour::profileName);
        t.Saved("fadeTime", &SwitchWeatherBehaviour::fadeTime);
        t.Saved("useGameWeather", &SwitchWeatherBehaviour::useGameWeather);
    }
};

using SwitchWeatherClip = WeatherFadeClip<"Draxen.StoryTelling.SwitchWeatherClip", SwitchWeatherBehaviour>;
using SwitchWeatherTrack = SimpleTrack<"Draxen.StoryTelling.SwitchWeatherTrack">;

// ---- Fog and haze

/// Installs its values in every frame, whatever its weight. That ends a running fade.
struct WeatherExtraBehaviour : PlayableBehaviour, IRequireEnv {
    // Each flag decides whether the values after it are installed; with the flag off they are
    // ignored.
    bool isUseFog = false;
    float fogStart = 0, fogDistanceWeight = 0, fogWeight = 0;
    bool isUsemieScatter = false;
    Color mieScatterColor{0, 0, 0, 0};
    float mieScatterFactor = 0;

    void PrepareFrame(Playable, const FrameData&) override
    {
        const auto weather = EnvironmentHandle::GetWeather(env);
        if (isUseFog) weather->ModifyFogNotSave(fogStart, fogDistanceWeight, fogWeight);
        if (isUsemieScatter) weather->ModifyMieScatterNotSave(mieScatterColor, mieScatterFactor);
        // One refresh serves both changes, so it has to follow them. With both flags off the
        // weather isn't touched and a running fade goes on.
        if (isUseFog || isUsemieScatter) weather->RefereshProfile(0);
    }

    static void Describe(TypeBuilder<WeatherExtraBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.WeatherExtraBehaviour").Base<PlayableBehaviour>();
        t.Saved("isUseFog", &WeatherExtraBehaviour::isUseFog);
        t.Saved("fogStart", &WeatherExtraBehaviour::fogStart);
        t.Saved("fogDistanceWeight", &WeatherExtraBehaviour::fogDistanceWeight);
        t.Saved("fogWeight", &WeatherExtraBehaviour::fogWeight);
        t.Saved("isUsemieScatter", &WeatherExtraBehaviour::isUsemieScatter);
        t.Saved("mieScatterColor", &WeatherExtraBehaviour::mieScatterColor);
        t.Saved("mieScatterFactor", &WeatherExtraBehaviour::mieScatterFactor);
    }
};

using WeatherExtraClip = SimpleClip<"Draxen.StoryTelling.WeatherExtraClip", WeatherExtraBehaviour, Can::Blend>;
using WeatherExtraTrack = SimpleTrack<"Draxen.StoryTelling.WeatherExtraTrack">;

// ---- Lightning

struct PlayLightingFields {
    Vector3 start{8, 8, 8}, end;  // in the world
    int count = 3;                // of bolts

    static void Save(auto& t)
    {
        t.Saved("start", &PlayLightingFields::start);
        t.Saved("end", &PlayLightingFields::end);
        t.Saved("count", &PlayLightingFields::count);
    }
};

class PlayLightingBehaviour : public PlayableBehaviour, public PlayLightingFields
{
public:
    // The strike is kept so that OnPause can end it. Playing on after a pause starts a new one.
    void OnPlay(Playable, const FrameData&) override { strike = LightningPlayer::PlayLightning(start, end, count); }
    void OnPause(Playable, const FrameData&) override
    {
        // Nothing is held if OnPause comes before the first OnPlay.
        if (strike) strike->StopLightning();
    }

private:
    Held<LightningPlayer> strike;
};

using PlayLightingClip =
    FieldClip<"Draxen.StoryTelling.PlayLightingClip", PlayLightingBehaviour, PlayLightingFields, Can::Nothing>;
using PlayLightingTrack = SimpleTrack<"Draxen.StoryTelling.PlayLightingTrack">;

// A new clip or track has to be added to this list. PlayLightingBehaviour is left out because it
// has no Describe; its clip takes the fields from Save.
static const Registered<ChangeWeatherBehaviour, ChangeWeatherClip, ChangeWeatherTrack, SwitchWeatherBehaviour, SwitchWeatherClip,
                        SwitchWeatherTrack, WeatherExtraBehaviour, WeatherExtraClip, WeatherExtraTrack, PlayLightingClip,
                        PlayLightingTrack>
    registered;

}
