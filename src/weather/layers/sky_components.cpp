/*
 * Feeds three kinds of sky from their blended models: a scattering dome, a gradient dome and a
 * painted backdrop. For the domes, a fade step first runs the base blend, which calls ApplyValue
 * to prepare and show the dome, and then adjusts its material, with special handling while the sun
 * rises or sets. The painted sky hands progress, amount and target to its own effect, and can be
 * held off through a flag in WeatherContext.
 */
#include "weather/layers/sky_components.h"

#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "weather/weather_const.h"
#include "weather/weather_transition_settings.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

SkyComponent::SkyComponent()
    : dome(ResSceneConst::WEATHER_SKYBOX_LEGACY_PREFAB_PATH, Backdrop::MaterialUse::OwnCopy, WeatherConst::SKYBOX_RENDERQUEUE)
{}

void SkyComponent::UpdateFade(float t)
{
    // Must come first: it ends in ApplyValue, which writes the plain blended colors and would
    // otherwise overwrite those of the sunrise or sunset.
    WeatherComponent::UpdateFade(t);
    if (const auto isSunrise = WeatherTransitionSettings::IsSunriseAt(t))
        WeatherTransitionSettings::UpdateSkyMaterial(*isSunrise, dome.material.Get(), current, from, to);
}

void SkyComponent::ApplyValue(float amount)
{
    if (!current.enabled) return Reset();
    PrepareSkyResources();
    WeatherUtils::RefreshCameraSkyboxSettings();
    Material* material = dome.material.Get();
    if (!material) return;

    dome.Show(true);
    const SkyColorSettings& s = current.settings.color;
    material->SetFloat(Ids::ALPHA, amount);  // it lies before the newer sky
    // Each color's alpha carries a separate number for the shader, such as a scale or a strength,
    // not opacity.
    material->SetColor(Ids::SKYBOX_COLOR_BASE, s.skyColorBase.WithAlpha(s.skyColorScale));
    material->SetColor(Ids::SKYBOX_COLOR_DELTA, s.skyColorDelta.WithAlpha(s.skyColorOffset));
    material->SetColor(Ids::SKYBOX_RAYLEIGH_SCATTERING, s.rayleighInSattering.WithAlpha(s.scatteringStrength));
    material->SetColor(Ids::SKYBOX_MIE_SCATTERING, s.mieInSattering.WithAlpha(s.exposureStrength));
    material->SetFloat(Ids::SKYBOX_SKYLINE_POS, s.skyLinePos);
    // The second component is the difference of the two phases: 0.25 and 1 give 1 and 0.75.
    material->SetVector(Ids::SKYBOX_MIE_PHASE_FUNCTION, {s.miePhase2, s.miePhase2 - s.miePhase1, 0, 0});
    material->DisableKeyword(WeatherConst::KEYWORD_MOON_SCATTERING);
}

SkyV2Component::SkyV2Component()
    : dome(ResSceneConst::WEATHER_SKYBOX_PREFAB_PATH, Backdrop::MaterialUse::OwnCopy, WeatherConst::SKYBOX_RENDERQUEUE)
{}

void SkyV2Component::UpdateFade(float t)
{
    // Prepares the dome through ApplyValue, so the material is fetched only afterwards. A disabled
    // layer may still have none.
    WeatherComponent::UpdateFade(t);
    Material* material = dome.material.Get();
    if (!material) return;

    if (const auto isSunrise = WeatherTransitionSettings::IsSunriseAt(t)) {
        // At sunrise the fade goes from night to day, at sunset from day to night. Sun and moon
        // each get the unblended values of their own side.
        const SkyV2Settings &day = (*isSunrise ? to : from).settings, &night = (*isSunrise ? from : to).settings;
        const Color &ofSun = day.mieScatterColor, &ofMoon = night.mieScatterColor;
        material->SetVector(Ids::SKYBOX_MIE_SCATTER_COLOR, {ofSun.r, ofSun.g, ofSun.b, ofSun.a});
        material->SetVector(Ids::SKYBOX_MOON_MIE_SCATTER_COLOR, {ofMoon.r, ofMoon.g, ofMoon.b, ofMoon.a});
        material->SetFloat(Ids::SKYBOX_MIE_SCATTER_FACTOR, day.mieScatterFactor);
        material->SetFloat(Ids::SKYBOX_MOON_MIE_SCATTER_FACTOR, night.mieScatterFactor);
    } else {
        material->SetColor(Ids::SKYBOX_MIE_SCATTER_COLOR, current.settings.mieScatterColor);
        material->SetFloat(Ids::SKYBOX_MIE_SCATTER_FACTOR, current.settings.mieScatterFactor);
        material->SetFloat(Ids::SKYBOX_SCATTER_INTENSITY, current.settings.scatterIntensity);
        material->SetFloat(Ids::SKYBOX_MAX_LUMINANCE, current.settings.maxLuminance);
    }
}

void SkyV2Component::ApplyValue(float amount)
{
    if (!current.enabled) return ResetSkyboxResources();
    WeatherUtils::RefreshCameraSkyboxSettings();
    PrepareSkyboxResources();
    if (!dome.material) return;

    dome.Show(true);
    // The gradient goes to shader globals, while UpdateFade writes the scattering to the dome's
    // own material.
    ShaderGlobals::SetColor(Ids::SKYBOX_ZENITH_COLOR, current.settings.zenithColor.Linear());
    ShaderGlobals::SetColor(Ids::SKYBOX_HORIZON_COLOR, current.settings.horizonColor.Linear());
    ShaderGlobals::SetFloat(Ids::SKYBOX_HORIZON_FALLOFF, current.settings.horizonFalloff);
}

void PaintingSkyComponent::ApplyValue(float amount)
{
    if (WeatherContext::disablePaintingSky) return;
    // The target decides, not the blend: when the new weather has no painted sky, the present one
    // is given nothing to fade to.
    if (!to.enabled) return paintingSky.UpdateFade(WeatherContext::weatherChangeAmount, amount, std::nullopt);
    paintingSky.UpdateFade(WeatherContext::weatherChangeAmount, amount, current.settings.prefab);
    ShaderGlobals::SetFloat(Ids::PAINTING_SKY_ALPHA_ADD, current.settings.alphaAdd);
}

void PaintingSkyComponent::SetPaintingSkyOn(bool on)
{
    // Set first and kept, so that later fade steps in ApplyValue don't bring back a sky that was
    // switched off.
    WeatherContext::disablePaintingSky = !on;
    paintingSky.UpdateFade(1, 1, on && current.enabled ? PaintingSky::Path(current.settings.prefab) : std::nullopt);
}

}
