#include "weather/weather_system.h"

#include "app/app_facade.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/environment/water/caustics_manager.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/effects/lightning_player.h"
#include "weather/effects/weather_object.h"
#include "weather/effects/weather_particle.h"
#include "weather/layers/character_component.h"
#include "weather/layers/cloud_components.h"
#include "weather/layers/fog_components.h"
#include "weather/layers/light_component.h"
#include "weather/layers/rain_component.h"
#include "weather/layers/screen_components.h"
#include "weather/layers/sky_components.h"
#include "weather/layers/sun_moon_starry_component.h"
#include "weather/layers/under_water_component.h"
#include "weather/layers/wind_component.h"
#include "weather/weather_transition_settings.h"

namespace Draxen::Weather
{

WeatherSystem::WeatherSystem() = default;
WeatherSystem::~WeatherSystem() = default;

WeatherSystem& WeatherSystem::instance()
{
    if (!_instance) {
        const Ref<GameObject> object = GameObject::Create("_WeatherSystem");
        _instance = object->AddComponent<WeatherSystem>();
        Scenes::KeepAcrossLoads(object.Get());
    }
    return *_instance;
}

void WeatherSystem::DestroyInstance()
{
    if (_instance) DestroyNow(&_instance->gameObject());
    _instance = nullptr;
}

/// The component of each layer, in the order of their ticks.
using LayerComponents = std::tuple<LightComponent, CharacterComponent, FogComponent, FogSubseaComponent, UnderWaterComponent,
                                   WindComponent, SkyComponent, SkyV2Component, PaintingSkyComponent, SunMoonStarryComponent,
                                   CloudComponent, CloudV2Component, RainComponent, PostProcessingComponent, RayTracingComponent>;
static_assert(std::tuple_size_v<LayerComponents> == std::tuple_size_v<decltype(weatherLayers)>,
              "a layer of the weather lacks its component or its model");

template <class... C>
void WeatherSystem::CreateLayers(std::type_identity<std::tuple<C...>>)
{
    const auto create = [this](std::unique_ptr<ComponentBase> component) {
        component->Init(context_);
        components.push_back(std::move(component));
    };
    (create(std::make_unique<C>()), ...);
}

template <class C>
void WeatherSystem::FindLayer(C*& layer) const
{
    for (const auto& component : components) {
        if (const ComponentBase& each = *component; typeid(each) == typeid(C)) layer = static_cast<C*>(component.get());
    }
}

void WeatherSystem::Awake()
{
    context_.root = &transform();
    CreateLayers(std::type_identity<LayerComponents>());
    FindLayer(light);
    FindLayer(character);
    FindLayer(fog);
    FindLayer(fogSubsea);
    FindLayer(underWater);
    FindLayer(sky);
    FindLayer(skyv2);
    FindLayer(paintingSky);
    FindLayer(sunMoonStarry);
    FindLayer(cloud);
    FindLayer(cloudv2);
    FindLayer(rain);
    FindLayer(postProcessing);

    // Rain fades first: the light reads its amount.
    fadeOrder = {rain};
    for (const auto& component : components) {
        if (component.get() != rain) fadeOrder.push_back(component.get());
    }

    offscreenMgr = &OffscreenRenderManager::GetInstance();
    causticsMgr = &CausticsManager::instance();
    if (AppFacade::qualityManager && AppFacade::qualityManager->current)
        ApplyQuality(AppFacade::qualityManager->current->sceneMat.weatherQuality);
    Scenes::unloaded.Add(this, &WeatherSystem::OnSceneUnloaded);
    FrameSystems::Ensure();
}

/// Resets what only scripts set: the next session's scripts expect the defaults.
static void DropScriptsOverrides()
{
    using C = WeatherContext;
    C::underWaterLock = C::closeCharacterComponent = C::customWind = false;
    C::cloudSunShaftOn = true;
    C::meteorShower = 0;
}

void WeatherSystem::OnDestroy()
{
    Scenes::unloaded.Remove(this);
    offscreenMgr->Destroy();
    causticsMgr->OnDestroy();
    for (const auto& component : components) component->OnDestroy();
    if (_instance.Get() != this) return;

    if (context_.fakeGodRay) context_.fakeGodRay->ReleaseResources();
    LightningPlayer::DestroyAll();
    DropScriptsOverrides();
    WeatherTemplate::ClearStaticAssets();
    WeatherTransitionSettings::ClearStaticAssets();
    WeatherUtils::DestroyAllMaterial();
    WeatherUtils::ReleaseAllResources();
}

void WeatherSystem::OnSceneUnloaded(Scene& scene)
{
    offscreenMgr->OnSceneUnLoaded();
    const bool layBesideMain = Scenes::count() > 0 && &scene != &Scenes::active();
    if (layBesideMain) return;

    currentProfile = customProfile = nullptr;
    fog->Reset();  // the edge of that scene's map has gone also where a cutscene's weather stays
    if (const Ref<WeatherProfile> lasting = uiAvatarProfile ? uiAvatarProfile : timelineProfile)
        return ApplyValue(lasting.Get(), 0);

    for (const auto& component : components) component->Reset();
    inFade_ = false;
    causticsMgr->OnSceneUnloaded();
}

// ---- Fades

void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration)
{
    if (!profile) return;
    PrepareFade(*profile);
    for (ComponentBase* layer : fadeOrder) layer->FadeTo(*profile);
    StartFade(duration);
}

void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration, const CharacterModel* characterModel)
{
    if (!profile) return;
    PrepareFade(*profile);
    for (ComponentBase* layer : fadeOrder) {
        if (layer == light)
            light->SetFadeTarget_ByData(profile->light, profile->hour, profile->weather);
        else if (layer == character)
            character->SetFadeTarget(profile->character, characterModel, profile->hour, profile->weather);
        else
            layer->FadeTo(*profile);
    }
    StartFade(duration);
}

void WeatherSystem::PrepareFade(WeatherProfile& profile)
{
    currentProfile = &profile;
    if (profile.hour == HourType::Night)
        transitionMode = WeatherContext::night < 0.999f ? WeatherTransitionMode::Sunset : WeatherTransitionMode::Normal;
    else
        transitionMode = WeatherContext::night > 0.001f ? WeatherTransitionMode::Sunrise : WeatherTransitionMode::Normal;
    if (profile.skyv2.enabled) profile.sky.enabled = false;
    context_.PrepareContext();
}

void WeatherSystem::StartFade(float duration)
{
    inFade_ = true;
    ++fadesBegun;
    fadeTime = std::isnan(duration) ? 0 : duration;
    startFadeTime = Time::time;
    WeatherParticle::BeginFade();
    if (fadeTime <= 0.001f) FadeTick(0);
}

void WeatherSystem::FadeTick(float deltaTime)
{
    WeatherContext::weatherChanging = inFade_;
    if (!inFade_) return;

    const float t = fadeTime < 0.001f ? 1 : Mathx::Clamp01(static_cast<float>(Time::time - startFadeTime) / fadeTime);
    inFade_ = t < 1;
    UpdateFade(t);
    WeatherObject::OnWeatherUpdateFade();
    WeatherParticle::UpdateAllParticleFade(WeatherContext::weatherChangeAmount);
    if (WeatherContext::weatherChangeAmount > 0.999f) Huawei::HuaweiRTCore::weatherChanged = true;
}

void WeatherSystem::UpdateFade(float t)
{
    WeatherContext::weatherChangeAmount = t;
    const float smoothed = WeatherUtils::SmoothStep(t);
    const uint32_t fade = fadesBegun;
    for (ComponentBase* layer : fadeOrder) {
        layer->UpdateFade(smoothed);
        if (fade != fadesBegun) return;  // a script that was told of a change has set another weather
    }
}

void WeatherSystem::GetCurrentWeather(WeatherProfile* profile) const
{
    if (!profile) return;
    for (const auto& component : components) component->CopyCurrentTo(*profile);
}

void WeatherSystem::ApplyQuality(const QualityModel& quality)
{
    rain->ApplyQuality(quality);
}

// ---- Ticks

void WeatherSystem::LowTick(float deltaTime)
{
    for (const auto& component : components) component->UpdateLow(deltaTime);
}

void WeatherSystem::NormalTick(float deltaTime)
{
    WeatherContext::lightningStrength = LightningPlayer::Update(deltaTime);
    for (const auto& component : components) component->UpdateNormal(deltaTime);
    causticsMgr->Update();
}

void WeatherSystem::HighTick(float deltaTime)
{
    WeatherObject::OnWeatherUpdate(deltaTime);
    WeatherParticle::UpdateAllParticle(deltaTime);
    for (const auto& component : components) component->UpdateHigh(deltaTime);
    offscreenMgr->CommonUpdate();
}

void WeatherSystem::Describe(TypeBuilder<WeatherSystem>& t)
{
    t.Name("Draxen.Weather.WeatherSystem").Base<Component>();
}

static const Registered<WeatherSystem> registered;

}
