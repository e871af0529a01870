/*
 * Binds the settings of the screen effects and of ray tracing to their stored names, and registers
 * both records with their models. The blending rule is chosen field by field, so a new setting
 * needs an entry here as well as a member in the header.
 */
#include "weather/models/screen_models.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void PostProcessingSettings::Fields(FieldList<PostProcessingSettings>& list)
{
    using S = PostProcessingSettings;
    list.Name("Draxen.Weather.PostProcessingModel.Settings");
    list.SwitchAtEnd("sunShaftsOn", &S::sunShaftsOn);
    // The numbers of the sun shafts use the clamped variant, whereas the vignette and exposure
    // below use the plain one.
    list.ClampedLerp("sunShaftsThreshold", &S::sunShaftsThreshold);
    list.ClampedLerp("sunShaftsColor", &S::sunShaftsColor);
    list.ClampedLerp("sunShaftsIntensity", &S::sunShaftsIntensity);
    list.ClampedLerp("sunShaftsFalloff", &S::sunShaftsFalloff);
    list.ClampedLerp("sunShaftsBlurSize", &S::sunShaftsBlurSize);
    list.Lerp("vignetteOn", &S::vignetteOn);
    list.Lerp("vignetteIntensity", &S::vignetteIntensity);
    list.Lerp("vignetteSmoothness", &S::vignetteSmoothness);
    list.Lerp("vignetteRoundness", &S::vignetteRoundness);
    list.Lerp("autoExposureOn", &S::autoExposureOn);
    list.Lerp("autoExposureIntensity", &S::autoExposureIntensity);
    list.Lerp("underWaterDistortionInstensity", &S::underWaterDistortionInstensity);
}

void RayTracingSettings::Fields(FieldList<RayTracingSettings>& list)
{
    using S = RayTracingSettings;
    list.Name("Draxen.Weather.RayTracingModel.Settings");
    list.Lerp("rtGlobalBrightness", &S::rtGlobalBrightness);
    // A path has no value between two others, so it switches while the numbers around it blend.
    list.SwitchAtHalf("bkgCubemapPth", &S::bkgCubemapPth);
    list.Lerp("bkgCubeIntensity", &S::bkgCubeIntensity);
}

// Both models need their own instantiation, since `LerpSettings` has no body in weather_model.h.
template class WeatherModel<PostProcessingSettings>;
template class WeatherModel<RayTracingSettings>;

static const Registered<PostProcessingSettings, PostProcessingModel, RayTracingSettings, RayTracingModel> registered;

}
