/*
 * Owns the layer components and carries each new profile through them. ApplyValue hands the layers
 * their targets, StartFade sets the clock, and FadeTick moves the layers together until the time
 * is up. The look found before the first profile is kept in `before`, from which
 * GoBackToAuthoredLight restores it. Layer updates can call scripts that set another weather, so
 * `fadesBegun` lets a running update notice that it has been replaced. Awake builds the layers,
 * and nearly everything else relies on them.
 */
#include "weather/weather_system.h"

#include "app/app_facade.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/light.h"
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
#include "weather/weather_manager.h"
#include "weather/weather_transition_settings.h"

namespace Draxen::Weather
{

WeatherSystem::WeatherSystem() = default;
WeatherSystem::~WeatherSystem() = default;

WeatherSystem& WeatherSystem::instance()
{
    if (!instance_) {
        const Ref<GameObject> object = GameObject::Create("_WeatherSystem");
        instance_ = object->AddComponent<WeatherSystem>();
        // The object outlives its scene, so an avatar's or a cutscene's profile can go on in the
        // next one.
        Scenes::KeepAcrossLoads(object.Get());
    }
    return *instance_;
}

void WeatherSystem::DestroyInstance()
{
    if (!instance_) return;
    // Comes first because it needs the layers alive to reset what they have written.
    instance_->EndWeather();
    DestroyNow(&instance_->gameObject());
}

void WeatherSystem::ForgetScriptsChoices()
{
    WeatherContext::customWind = false;
    WeatherContext::cloudSunShaftOn = true;
}

/// The component of each layer, in the order of their ticks.
using LayerComponents = std::tuple<LightComponent, CharacterComponent, FogComponent, FogSubseaComponent, UnderWaterComponent,
                                   WindComponent, SkyComponent, SkyV2Component, PaintingSkyComponent, SunMoonStarryComponent,
                                   CloudComponent, CloudV2Component, RainComponent, PostProcessingComponent, RayTracingComponent>;
static_assert(std::tuple_size_v<LayerComponents> == std::tuple_size_v<decltype(weatherLayers)>,
              "a layer of the weather lacks its component or its model");

struct WeatherSystem::Layers {
    LayerComponents all;
};

void WeatherSystem::CreateLayers()
{
    // The tuple owns the components, while `components`, `fadeOrder` and the named members only
    // point into it. The pointers hold for as long as `layers` is neither replaced nor released.
    layers = std::make_unique<Layers>();
    std::apply([this](auto&... layer) { components = {&layer...}; }, layers->all);
    // Picks each component by the type of the pointer, so the order of names in the call below
    // does not matter. A type that occurred twice in the tuple would not compile.
    const auto find = [this]<class... Layer>(Layer*&... member) { ((member = &std::get<Layer>(layers->all)), ...); };
    find(light, character, fog, fogSubsea, underWater, sky, skyv2, paintingSky, sunMoonStarry, cloud, cloudv2, rain,
         postProcessing);
    for (ComponentBase* component : components) component->Init(context_);

    // Rain fades first: the light reads its amount.
    fadeOrder = components;
    const auto itsPlace = std::ranges::find(fadeOrder, rain);
    // Moves rain to the front and shifts those before it back by one: A, B, rain, C becomes rain,
    // A, B, C.
    std::rotate(fadeOrder.begin(), itsPlace, itsPlace + 1);
}

void WeatherSystem::Awake()
{
    context_.root = &transform();
    before = New<WeatherProfile>();
    CreateLayers();
    context_.PrepareContext();
    offscreenMgr = &OffscreenRenderManager::GetInstance();
    causticsMgr = &CausticsManager::instance();
    // ApplyQuality reaches into the rain component, so this has to follow CreateLayers.
    if (AppFacade::qualityManager && AppFacade::qualityManager->current)
        ApplyQuality(AppFacade::qualityManager->current->sceneMat.weatherQuality);
    Scenes::unloaded.Add(this, &WeatherSystem::OnSceneUnloaded);
    FrameSystems::Ensure();
}

void WeatherSystem::OnDestroy()
{
    Scenes::unloaded.Remove(this);
    DestroyLater(before.Get());
    offscreenMgr->Destroy();
    causticsMgr->OnDestroy();
    for (ComponentBase* component : components) component->OnDestroy();
    // What follows is shared by the whole process, so an object that is not the current instance
    // must leave it alone.
    if (instance_.Get() != this) return;

    if (context_.fakeGodRay) context_.fakeGodRay->ReleaseResources();
    LightningPlayer::DestroyAll();
    // Held by windows that have gone.
    WeatherContext::underWaterLock.reset();
    WeatherContext::closeCharacterComponent = false;
    WeatherContext::meteorShower = 0;
    WeatherTemplate::ClearStaticAssets();
    WeatherTransitionSettings::ClearStaticAssets();
    WeatherUtils::DestroyAllMaterial();
    WeatherUtils::ReleaseAllResources();
}

void WeatherSystem::OnSceneUnloaded(Scene& scene)
{
    offscreenMgr->OnSceneUnLoaded();
    if (WeatherManager::ready()) WeatherManager::instance->UpdateTick(0);  // no frame lacks a sky
    // Follows the tick, which has already found the area that shows once the custom profile is
    // gone.
    if (customProfile) WeatherManager::SetCustomWeather(nullptr, 0);
    if (WeatherManager::ready()) return;  // the weather of the scenes that stay goes on

    WeatherContext::lightningStrength = 0;
    fog->Reset();  // the edge of that scene's map has gone also where a cutscene's weather stays
    // No manager is ready here and the custom profile has been cleared, so only an avatar's or a
    // cutscene's profile can last, the avatar's first.
    if (const Ref<WeatherProfile> lasting = uiAvatarProfile ? uiAvatarProfile : timelineProfile)
        return ApplyValue(lasting.Get(), 0);

    context_.PrepareContext();  // another sun may have gone with that scene
    GoBackToAuthoredLight();
    causticsMgr->OnSceneUnloaded();
}

void WeatherSystem::EndWeather()
{
    WeatherContext::lightningStrength = 0;
    // Light and character run once more with no time passing, after the strength has dropped to 0
    // and before Reset, so their last update sees no lightning.
    light->UpdateHigh(0);
    character->UpdateNormal(0);
    // From here on PreUpdate no longer puts a weather's look on a new light.
    currentProfile = nullptr;
    inFade_ = false;
    for (ComponentBase* component : components) component->Reset();
    // The list is emptied as the loop takes it over. Cameras that have gone, or that use another
    // clear mode by now, are left as they are.
    for (const Ref<Camera>& camera : std::exchange(context_.skyCameras, {})) {
        if (camera && camera->clearFlags == CameraClear::SolidColor) camera->clearFlags = CameraClear::Sky;
    }
}

void WeatherSystem::GoBackToAuthoredLight()
{
    if (!isShown()) return;
    light->Reset();
    // The light may be another than the one from which `before` was taken, so its own look is read
    // anew, after Reset.
    light->CopyOwnLook(before->light.settings.scene);
    before->light.enabled = before->postProcessing.enabled = true;  // a disabled one would keep its look
    before->character.enabled = false;
    // A duration of 0 runs the whole fade within this call, so the old look is in place before
    // EndWeather resets the layers.
    ApplyValue(before.Get(), 0);
    if (currentProfile != before) return;  // a script that was told of the change has set another weather
    EndWeather();
}

// ---- Fades

void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration)
{
    if (!profile) return;
    // Has to precede the loop: it may still save the present look, and it may switch off the
    // profile's sky, which the layers are about to read.
    PrepareFade(*profile);
    for (ComponentBase* layer : fadeOrder) layer->FadeTo(*profile);
    StartFade(duration);
}

void WeatherSystem::ApplyValue(WeatherProfile* profile, float duration, const CharacterModel* characterModel)
{
    if (!profile) return;
    PrepareFade(*profile);
    // Keeps the same order as the plain version; only light and character are singled out, to
    // receive the hour and weather and, for the character, the model.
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
    context_.PrepareContext();
    // Taken only while no weather shows, and before `currentProfile` changes. Otherwise a weather
    // would be saved as the scene's own look.
    if (!isShown()) GetCurrentWeather(before.Get());
    currentProfile = &profile;
    // With `night` at 0.4, a night profile gives Sunset and any other hour Sunrise. At 1 a night
    // profile gives Normal, as does a day profile at 0. The margins absorb rounding.
    if (profile.hour == HourType::Night)
        transitionMode = WeatherContext::night < 0.999f ? WeatherTransitionMode::Sunset : WeatherTransitionMode::Normal;
    else
        transitionMode = WeatherContext::night > 0.001f ? WeatherTransitionMode::Sunrise : WeatherTransitionMode::Normal;
    // The two skies exclude each other. This writes to the given profile itself, so the change
    // outlasts the fade.
    if (profile.skyv2.enabled) profile.sky.enabled = false;
}

void WeatherSystem::StartFade(float duration)
{
    inFade_ = true;
    ++fadesBegun;
    // NaN fails every comparison and would slip past the test for a short fade below.
    fadeTime = std::isnan(duration) ? 0 : duration;
    startFadeTime = Time::time;
    WeatherParticle::BeginFade();
    // With a duration of 0 the new look is complete before ApplyValue returns.
    if (fadeTime <= 0.001f) FadeTick(0);
}

void WeatherSystem::FadeTick(float deltaTime)
{
    // Set from the state before this step, so the flag still holds in the tick that finishes a
    // fade and drops in the next.
    WeatherContext::weatherChanging = inFade_;
    if (!inFade_) return;

    // A fade of 2 seconds gives 0.25 after half a second; the clamp holds a late tick at 1.
    const float t = fadeTime < 0.001f ? 1 : Mathx::Clamp01(static_cast<float>(Time::time - startFadeTime) / fadeTime);
    // Settled before UpdateFade, because a script called from there may begin another fade, which
    // a later write would end.
    inFade_ = t < 1;
    UpdateFade(t);
    WeatherObject::OnWeatherUpdateFade();
    WeatherParticle::UpdateAllParticleFade(WeatherContext::weatherChangeAmount);
    if (WeatherContext::weatherChangeAmount > 0.999f) Huawei::HuaweiRTCore::weatherChanged = true;
}

void WeatherSystem::UpdateFade(float t)
{
    WeatherContext::weatherChangeAmount = t;
    // The layers get the smoothed progress, while the shared amount stays linear.
    const float smoothed = WeatherUtils::SmoothStep(t);
    const uint32_t fade = fadesBegun;
    for (ComponentBase* layer : fadeOrder) {
        layer->UpdateFade(smoothed);
        // The new fade has already given the layers their targets. Going on with an old progress
        // of 1 would push the remaining layers to the end of a fade that has just begun.
        if (fade != fadesBegun) return;  // a script that was told of a change has set another weather
    }
}

void WeatherSystem::GetCurrentWeather(WeatherProfile* profile) const
{
    if (!profile) return;
    light->CopyOwnLook(light->current.settings.scene);
    for (ComponentBase* component : components) component->CopyCurrentTo(*profile);
}

void WeatherSystem::ApplyQuality(const QualityModel& quality)
{
    rain->ApplyQuality(quality);
}

// ---- Ticks

void WeatherSystem::PreUpdate()
{
    // Hides the member of the same name: this is the light in use until now, not the saved
    // profile.
    const Ref<Light> before = context_.light;
    context_.PrepareContext();
    // Goes on only if a weather is set and PrepareContext has found a different light; losing the
    // light altogether needs no work.
    if (!currentProfile || !context_.light || context_.light == before) return;
    light->ApplyValue(1);  // it may still have the look of another hour
    character->OnLightChanged();
}

void WeatherSystem::LowTick(float deltaTime)
{
    // The ticks follow the order of LayerComponents; rain goes first only in fades.
    for (ComponentBase* component : components) component->UpdateLow(deltaTime);
}

void WeatherSystem::NormalTick(float deltaTime)
{
    // Updated ahead of the layers, so that they find this tick's strength and not the last one's.
    WeatherContext::lightningStrength = LightningPlayer::Update(deltaTime);
    for (ComponentBase* component : components) component->UpdateNormal(deltaTime);
    causticsMgr->Update();
}

void WeatherSystem::HighTick(float deltaTime)
{
    WeatherObject::OnWeatherUpdate(deltaTime);
    WeatherParticle::UpdateAllParticle(deltaTime);
    for (ComponentBase* component : components) component->UpdateHigh(deltaTime);
    offscreenMgr->CommonUpdate();
}

void WeatherSystem::Describe(TypeBuilder<WeatherSystem>& t)
{
    t.Name("Draxen.Weather.WeatherSystem").Base<Component>();
}

static const Registered<WeatherSystem> registered;

}
