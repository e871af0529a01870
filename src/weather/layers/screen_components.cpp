/*
 * Turns the blended screen settings into overrides on one post-process volume, which is created
 * when first needed. ApplyValue runs for each fade step and writes vignette, sun shafts, exposure
 * and underwater distortion into that volume's profile. The fade amount weighs only the sun
 * shafts; the rest relies on settings that are already blended. Whether shafts are on is also
 * published in WeatherContext.
 */
#include "weather/layers/screen_components.h"

#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/effects/sun_shafts.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::Weather
{

using namespace PostProcessing;

PostProcessVolume& PostProcessingComponent::ppv()
{
    if (!ppv_) ppv_ = PostProcessManager::instance().QuickVolume(PostProcessPriority::WEATHER_SYSTEM);
    return *ppv_;
}

void PostProcessingComponent::ApplyValue(float amount)
{
    PostProcessProfile& profile = *ppv().profile();
    const PostProcessingSettings& s = current.settings;
    ApplyVignette(profile);
    ApplySunShafts(profile, amount);

    // Whether there is bloom or distortion at all, other volumes decide.
    const Ref<Bloom> bloom = profile.GetOrAddSettings<Bloom>();
    bloom->autoExposureIntensity.Override(s.autoExposureOn > 0.001f ? s.autoExposureIntensity : 0);
    bloom->enabled.overrideState = false;

    // The switch is written only when the effect is first added; later calls change just the
    // distortion amount.
    if (!profile.HasSettings<UnderWater>()) profile.AddSettings<UnderWater>()->enabled.Override(false);
    profile.GetSettings<UnderWater>()->NoiseAmount.Override(s.underWaterDistortionInstensity);
}

void PostProcessingComponent::ApplyVignette(PostProcessProfile& profile) const
{
    const PostProcessingSettings& s = current.settings;
    const float intensity = s.vignetteOn * s.vignetteIntensity;
    const bool on = intensity > 0.001f;
    // Settings are created only for a visible vignette. When it is off, existing ones are fetched
    // to be switched off, and if there are none, nothing needs doing.
    const Ref<Vignette> vignette = on ? profile.GetOrAddSettings<Vignette>() : profile.GetSettings<Vignette>();
    if (!vignette) return;

    vignette->active = on;
    vignette->enabled.Override(on);
    if (!on) return;
    vignette->intensity.Override(intensity);
    vignette->smoothness.Override(s.vignetteSmoothness);
    vignette->roundness.Override(s.vignetteRoundness);
}

void PostProcessingComponent::ApplySunShafts(PostProcessProfile& profile, float amount)
{
    const PostProcessingSettings& s = current.settings;
    // Fades the shafts with the layer: a switch of 1, an amount of 0.5 and an intensity of 2 give
    // an intensity of 1. At a weight of 0.001 or less they are turned off instead.
    const float weight = s.sunShaftsOn * amount;
    WeatherContext::sunShaftOn = weight > 0.001f;
    if (!WeatherContext::sunShaftOn) return ResetSunShafts();

    const Ref<SunShafts> shafts = profile.GetOrAddSettings<SunShafts>();
    shafts->active = true;
    shafts->enabled.Override(true);
    shafts->sunThreshold.Override(s.sunShaftsThreshold);
    shafts->sunColor.Override(s.sunShaftsColor);
    shafts->sunShaftIntensity.Override(weight * s.sunShaftsIntensity);
    shafts->maxRadius.Override(1 - s.sunShaftsFalloff);
    shafts->sunShaftBlurRadius.Override(s.sunShaftsBlurSize);
}

void PostProcessingComponent::ResetSunShafts()
{
    const Ref<SunShafts> shafts = ppv().profile()->GetOrAddSettings<SunShafts>();
    // The settings stay active and carry an explicit "off", unlike the vignette, which is made
    // inactive.
    shafts->active = true;
    shafts->enabled.Override(false);
}

void PostProcessingComponent::OnDestroy()
{
    // Tests the field, not ppv(), which would create a volume just to destroy it.
    if (ppv_) RuntimeUtilities::DestroyVolume(ppv_, true, true);
    ppv_ = nullptr;
}

}
