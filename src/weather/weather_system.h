#pragma once

#include "host/scene/component.h"
#include "weather/weather_context.h"

#include <memory>

namespace Draxen
{
class CausticsManager;
class OffscreenRenderManager;
}

namespace Draxen::Weather
{

enum class WeatherTransitionMode : int { Normal, Sunrise, Sunset };

/// Owns the layers of the weather, fades them from what they show to a profile, and ticks them. Which profile that is,
/// `WeatherManager` decides. It lives on an object of its own that outlives scenes.
class WeatherSystem : public Component
{
public:
    static WeatherSystem& instance();  // created on first use
    static bool ready() { return static_cast<bool>(instance_); }
    static WeatherContext& context() { return instance().context_; }
    static void DestroyInstance();       // at once
    static void ForgetScriptsChoices();  // what they set once, at their start, outlives all but a restart

    WeatherSystem();
    ~WeatherSystem() override;

    Ref<WeatherProfile> currentProfile;                                   // the target of the last fade
    Ref<WeatherProfile> customProfile, timelineProfile, uiAvatarProfile;  // the manager's overrides, the weakest first
    WeatherTransitionMode transitionMode = WeatherTransitionMode::Normal;

    // The layers that others speak to.
    LightComponent* light = nullptr;
    CharacterComponent* character = nullptr;
    FogComponent* fog = nullptr;
    FogSubseaComponent* fogSubsea = nullptr;
    UnderWaterComponent* underWater = nullptr;
    SkyComponent* sky = nullptr;
    SkyV2Component* skyv2 = nullptr;
    PaintingSkyComponent* paintingSky = nullptr;
    SunMoonStarryComponent* sunMoonStarry = nullptr;
    CloudComponent* cloud = nullptr;
    CloudV2Component* cloudv2 = nullptr;
    RainComponent* rain = nullptr;
    PostProcessingComponent* postProcessing = nullptr;

    /// Starts a fade of `duration` seconds. Null is ignored. Later changes to the profile are not seen.
    void ApplyValue(WeatherProfile* profile, float duration);
    /// For cutscenes: characters are lit by `characterModel`, and the light is the profile's even if that is no override.
    void ApplyValue(WeatherProfile* profile, float duration, const CharacterModel* characterModel);
    void GetCurrentWeather(WeatherProfile* profile) const;  // copies what the layers show into it
    void EndWeather();                                      // and a flash with it
    void GoBackToAuthoredLight();  // at once, in a scene without weather, after that of a cutscene or the like
    void ApplyQuality(const QualityModel& quality);
    bool inFade() const { return inFade_; }
    bool isShown() const { return currentProfile.Id() != 0; }  // one that has gone with its scene still shows

    // ---- For `WeatherSystemLoop`
    void PreUpdate();
    void FadeTick(float deltaTime);
    void UpdateFade(float t);
    void LowTick(float deltaTime);
    void NormalTick(float deltaTime);
    void HighTick(float deltaTime);

    static void Describe(TypeBuilder<WeatherSystem>& t);

protected:
    void Awake() override;  // `instance_` is still empty
    void OnDestroy() override;

private:
    struct Layers;

    void CreateLayers();
    void PrepareFade(WeatherProfile& profile);
    void StartFade(float duration);
    void OnSceneUnloaded(Scene& scene);

    static inline Ref<WeatherSystem> instance_;

    Ref<WeatherProfile> before;  // what the layers showed without weather, such as the sky of the scene before
    WeatherContext context_;
    std::unique_ptr<Layers> layers;
    std::vector<ComponentBase*> components;  // in the order of the ticks
    std::vector<ComponentBase*> fadeOrder;
    OffscreenRenderManager* offscreenMgr = nullptr;
    CausticsManager* causticsMgr = nullptr;
    bool inFade_ = false;
    uint32_t fadesBegun = 0;
    float fadeTime = 0;
    double startFadeTime = 0;
};

}
