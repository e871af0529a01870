/*
 * Carries one set of light settings into the scene: shader globals for ambient light, water and
 * reflections, and the scene's own main light and flare. A fade step blends `from` and `to` into
 * `current`, lets the sunrise or sunset transition work on it, and ends in ApplyValue, which
 * writes everything out. A lightning flash goes through the same ApplyValue from UpdateHigh. Since
 * the main light belongs to the scene, its look is recorded before the first change and given back
 * by Reset.
 */
#include "weather/layers/light_component.h"

#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/cubemap.h"
#include "host/scene/transform.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/ocean/fft_focean_lod.h"
#include "weather/effects/lens_flare.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_transition_settings.h"

namespace Draxen::Weather
{

LightComponent::LightComponent() : LightComponent(SceneLightSettings()) {}

// The asset caches start with the paths of default settings, which the public constructor passes
// in so that they are built once.
LightComponent::LightComponent(const SceneLightSettings& defaults)
    : envTex(defaults.envPath), envMatcapTex(defaults.envMatcapPath), envSeaTex(defaults.envSeaPath),
      envCubemapTex(defaults.envCubeMapPath), env3DSeaTex(defaults.env3DSeaPath), flareAsset(defaults.flareAsset)
{}

void LightComponent::SetFadeTarget(const LightModel& model, HourType hour, int weather)
{
    LightModel target = OrTemplate(model, hour, weather);
    target.settings.scene.rotation = model.settings.scene.rotation;
    BeginLightFade(target);
}

void LightComponent::SetFadeTarget_ByData(const LightModel& model, HourType hour, int weather)
{
    LightModel target = OrTemplate(model, hour, weather);
    target.settings = model.settings;
    BeginLightFade(target);
}

// The transition reads the rotations of `from` and `to`, so the fade has to begin before
// PrepareFade is called.
void LightComponent::BeginLightFade(const LightModel& target)
{
    BeginFade(&target);
    if (const auto isSunrise = WeatherTransitionSettings::IsSunrise())
        WeatherTransitionSettings::instance().PrepareFade(*isSunrise, from.settings.scene.rotation, to.settings.scene.rotation);
}

void LightComponent::UpdateFade(float t)
{
    // The result has three cases: true for sunrise, false for sunset, and empty when neither is
    // under way at `t`.
    const auto isSunrise = WeatherTransitionSettings::IsSunriseAt(t);
    followsSunOrMoon = isSunrise.has_value();
    current.Lerp(from, to, t);
    if (isSunrise) {
        // The plain blend comes first, because UpdateLight works on `current`. The water and flare
        // directions must be stored before ApplyValue at the end, which reads them.
        WeatherTransitionSettings& transition = WeatherTransitionSettings::instance();
        transition.PreUpdate(*isSunrise, t);
        transition.UpdateLight(*isSunrise, current, from, to, t);
        customOceanDir = transition.UpdateWaterLight();
        customFlareDir = transition.UpdateFlareLight(*isSunrise, t);
        // After a fade that was cut off, night goes on from its value: otherwise lamps would go out and come on again. The sun,
        // the moon and the stars do likewise in `WeatherTransitionSettings::PrepareFade`.
        float& night = WeatherContext::night;
        // If a sunrise begins at a night of 0.6, night stays there until `t` passes 0.4 and then
        // falls. A sunset that begins at 0.3 likewise holds until `t` passes 0.3.
        night = *isSunrise ? std::min(night, 1 - t) : std::max(night, t);
    } else {
        // The fade may belong to a sunrise or sunset that is not under way at this `t`; night then
        // takes its end value, 0 for day or 1 for night.
        if (const auto wasSunrise = WeatherTransitionSettings::IsSunrise()) WeatherContext::night = *wasSunrise ? 0 : 1;
        ShaderGlobals::DisableKeyword(WeatherConst::KEYWORD_MOON_SCATTERING);
    }
    ApplyValue(1);
}

void LightComponent::ApplyValue(float amount)
{
    const SceneLightSettings& s = current.settings.scene;
    // Stored before the steps below, since dimming and brightening use this copy. UpdateHigh
    // compares against it to notice the next change.
    lightningStrength = WeatherContext::lightningStrength;
    WeatherContext::nightLightmap = s.nightLightmap;
    WeatherContext::caustic = s.caustic;

    ApplyAmbient(s);
    ApplyWater(s);
    ApplyEnvironment(s);
    ApplyMainLight(s);

    ShaderGlobals::SetColor(Ids::CLOUD_SEA_FACING_LIGHT_COLOR, s.cloudSeaFacingLightColor);
    ShaderGlobals::SetColor(Ids::CLOUD_SEA_BACKING_LIGHT_COLOR, s.cloudSeaBackingLightColor);
    CloudRenderPipeline::SetPropertyOverride(s.cloudSeaBackingLightColor, s.cloudSeaFacingLightColor);  // also for later clouds
}

void LightComponent::ApplyAmbient(const SceneLightSettings& s) const
{
    // Half-way between the day's and the night's lightmaps neither shows, and the ambient light is this grey.
    constexpr Color grey{0.3f, 0.3f, 0.3f};
    // A `nightLightmap` of 0 or 1 gives full weight and 0.5 gives none; 0.25 gives 0.5 before
    // smoothing.
    const float lightmapWeight = WeatherUtils::SmoothStep(std::abs(s.nightLightmap - 0.5f) * 2);
    // Lightning reaches its full effect at a strength of 3. With an impact of 0.4, a strength of
    // 1.5 dims the light to 0.8.
    const float dimming = 1 - s.ambientImpactByLightning * Mathx::Clamp01(lightningStrength / 3);
    const float brightness = s.intensity * WeatherUtils::Luminance(s.color);

    ShaderGlobals::SetFloat(Ids::SCENE_NIGHT_SCALE, s.nightLightmap);
    ShaderGlobals::SetColor(Ids::SCENE_AMBIENT_COLOR, Color::Lerp(grey, s.ambient, lightmapWeight) * dimming);
    ShaderGlobals::SetColor(Ids::FOLIAGE_COLOR_SCALE, Color::White.WithAlpha(1 - s.foliageTransmissionScale));
    // A brightness of 1 gives 0.36, and from about 1.67 upwards the scale stays at 1.
    ShaderGlobals::SetFloat(Ids::PARTICLE_ALPHA_SCALE, std::min(1.0f, brightness * brightness * 0.36f));
    ShaderGlobals::SetColor(Ids::LOD_GI_COLOR, s.lodGiColor * dimming);
    ShaderGlobals::SetVector(Ids::SCENE_LIGHT_GLOBAL_PARAMS,
                             {s.emissionScale, s.lightmapScale * lightmapWeight * dimming, s.bakedSpecular, 0});
    ShaderGlobals::SetFloat(Ids::VOLUMETRIC_LIGHTMAP_SCALE, s.vlmScale);
    ShaderGlobals::SetFloat(Ids::HDR_TEX_ENABLE, 1);
}

void LightComponent::ApplyWater(const SceneLightSettings& s) const
{
    // The second value is the w of the transition's water direction during sunrise and sunset, and
    // 1 otherwise.
    ShaderGlobals::SetVector(Ids::WATER_GLOBAL_PARAMS,
                             {Brightening() * 0.1f + 1, followsSunOrMoon ? customOceanDir.w : 1, 1, s.riverEnvScale});
    ShaderGlobals::SetColor(Ids::OCEAN_SHALLOW_COLOR, s.oceanShallowColor);
    ShaderGlobals::SetColor(Ids::OCEAN_DEEP_COLOR, s.oceanDeepColor);
    ShaderGlobals::SetVector(Ids::OCEAN_GLOBAL_PARAMS, {s.oceanAlpha, s.oceanDye, s.oceanRefl, s.oceanSpecScale});
    ShaderGlobals::SetFloat(Ids::OCEAN_WEATHER_REFLECT, s.oceanWeatherRefl);
    ShaderGlobals::SetColor(Ids::RIVER_COLOR_SCALE, s.riverColorScale);
    ShaderGlobals::SetVector(Ids::OCEAN_NEW_GLOBAL_PARAMS,
                             {s.oceanSSSPower, s.oceanSSSStrength, s.oceanFoamStrength, s.oceanWaveHeight});
    ShaderGlobals::SetVector(Ids::OCEAN_NEW_GLOBAL_TILECUBEROTATEPARAMS, {s.oceanTilleX, s.oceanTilleY, s.oceanCubeRotate, 0});
    ShaderGlobals::SetColor(Ids::OCEAN_SSS_COLOR, s.oceanSSSColor);
    ShaderGlobals::SetColor(Ids::SCENE_ENVIRONMENT_SEABACKCOLOR, s.seaBackColor);
    FastOcean::FFTFoceanLod::waveSpeed = s.oceanWaveSpeed;
}

void LightComponent::ApplyEnvironment(const SceneLightSettings& s)
{
    ShaderGlobals::SetTexture(Ids::SCENE_ENVIRONMENT_TEXTURE, envTex.Get(s.envPath));
    ShaderGlobals::SetTexture(Ids::SCENE_ENVIRONMENT_CUBEMAP_TEXTURE, envCubemapTex.Get(s.envCubeMapPath));
    ShaderGlobals::SetTexture(Ids::SCENE_ENVIRONMENT_MATCAP_TEXTURE, envMatcapTex.Get(s.envMatcapPath));
    ShaderGlobals::SetTexture(Ids::SCENE_ENVIRONMENT_SEATEXTURE, envSeaTex.Get(s.envSeaPath));
    ShaderGlobals::SetTexture(Ids::SCENE_ENVIRONMENT_SEA3DTEXTURE, env3DSeaTex.Get(s.env3DSeaPath));

    // The change amount matters just when the two ends have different sea cubemaps; with the same
    // one it stays 0.
    const bool seaChanges = from.settings.scene.env3DSeaPath != to.settings.scene.env3DSeaPath;
    ShaderGlobals::SetFloat(Ids::SCENE_ENVIRONMENT_WEATHERCHANGEAMOUNT, seaChanges ? WeatherContext::weatherChangeAmount : 0);
    ShaderGlobals::SetFloat(Ids::SCENE_ENVIRONMENT_SCALE, Mathx::Clamp(s.envScale, 0.3f, 1.5f));
    ShaderGlobals::SetColor(Ids::SCENE_ENVIRONMENT_COLOR, s.envColor.WithAlpha(WeatherContext::rainAmount));
    ShaderGlobals::SetFloat(Ids::SCENE_ENVIRONMENT_AUTO_EXPOSURE, s.autoExposure);
}

// Once a light is borrowed it wears the weather's look, so nothing is copied then. `to` is left
// untouched in that case and when there is no main light. The parameter hides the fade's member of
// the same name.
void LightComponent::CopyOwnLook(SceneLightSettings& to) const
{
    const Light* light = borrowed.empty() ? context->light.Get() : nullptr;
    if (!light) return;
    to.rotation = light->transform().rotation();
    to.color = light->color;
    to.intensity = light->intensity;
}

// Records a light the first time it is met. A second record would save the weather's look as the
// light's own, and Reset would then restore the wrong one.
void LightComponent::Borrow(Light& light)
{
    if (std::ranges::count(borrowed, Ref(&light), &Look::light) > 0) return;
    // Lights that have since gone are dropped here, so the list doesn't grow as main lights come
    // and go.
    std::erase_if(borrowed, [](const Look& look) { return !look.light; });
    borrowed.push_back({&light, light.transform().rotation(), light.color, light.intensity, light.shadows, light.shadowBias});
}

void LightComponent::Reset()
{
    // The exchange empties the list before restoring, so the next apply records the light afresh
    // and CopyOwnLook works again.
    for (const Look& own : std::exchange(borrowed, {})) {
        if (!own.light) continue;
        own.light->transform().SetRotation(own.rotation);
        own.light->color = own.color;
        own.light->intensity = own.intensity;
        own.light->shadows = own.shadows;
        own.light->shadowBias = own.shadowBias;
        own.light->useCustomShadowDirection = false;
    }
}

void LightComponent::ApplyMainLight(const SceneLightSettings& s)
{
    // Readers of `lightDir` get a valid direction even when there is no main light.
    context->lightDir = Vector3::Forward;
    Light* light = context->light.Get();
    if (!light) return;

    // This must come before the first write to the light, or its own look is lost.
    Borrow(*light);
    light->transform().SetRotation(s.rotation);
    const Vector3 dir = context->lightDir = light->transform().forward();
    light->intensity = s.intensity + Brightening();
    light->color = s.color;
    // A light without shadows gets hard ones; other modes stay as they are. Borrow has saved the
    // mode, so Reset can undo this.
    if (light->shadows == LightShadows::None) light->shadows = LightShadows::Hard;
    if (WeatherContext::lockShadowBias) light->shadowBias = 0.03f;

    if (LensFlare* flare = context->flare.Get()) {
        flare->flare = s.flareAsset.empty() ? nullptr : flareAsset.Get(s.flareAsset);
        flare->color = s.flareColor;
        flare->brightness = s.flareBrightness;
        flare->useCustomDir = followsSunOrMoon;
        flare->customDir = customFlareDir;
    }
    // The light's forward points away from it, so the negated vector points towards it.
    ShaderGlobals::SetVector(Ids::WATER_LIGHT_DIR, followsSunOrMoon ? customOceanDir : Vector4{-dir.x, -dir.y, -dir.z, 0});
}

void LightComponent::UpdateHigh(float deltaTime)
{
    // ApplyValue stores the new strength, so a steady strength causes no further applies. Without
    // a profile, a flash doesn't make this layer take hold of the light.
    const bool hasFlashed = std::abs(lightningStrength - WeatherContext::lightningStrength) > 0.001f;
    if (hasFlashed && WeatherSystem::instance().currentProfile) ApplyValue(1);

    // The sine of the camera's roll: 0 when level or without a camera, 1 at 90 degrees.
    const float roll = context->camera ? context->camera->transform().eulerAngles().z : 0;
    ShaderGlobals::SetFloat(Ids::SCENE_ENVIRONMENT_CAMERASLOPE, std::sin(roll * Mathx::DegreesToRadians));
}

}
