/*
 * Says how the fog above water, the fog below it and the underwater effects are stored and
 * blended. The two fogs share one list of common fields, to which each adds its own. In a blend,
 * LerpSettings passes its list to the Fields of the model's settings, and results go straight into
 * those settings. Numbers, colours and toggles are mixed, while paths jump halfway.
 */
#include "weather/models/fog_models.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

// Takes auto& because the lists of the two fogs are unrelated types. The pointers are to members
// of the base, AnyFogSettings, which works because Lerp has a template parameter of its own for
// the class; SwitchAtHalf, for one, could not deduce its type from them.
static void CommonFields(auto& list)
{
    using S = AnyFogSettings;
    list.Lerp("fogStart", &S::fogStart);
    list.Lerp("fogDistanceWeight", &S::fogDistanceWeight);
    list.Lerp("fogHeightStart", &S::fogHeightStart);
    list.Lerp("fogHeightDistance", &S::fogHeightDistance);
    list.Lerp("fogCurve", &S::fogCurve);
    list.Lerp("fogWeight", &S::fogWeight);
    list.Lerp("fogSkyColor", &S::fogSkyColor);
    list.Lerp("fogBaseColor", &S::fogBaseColor);
    list.Lerp("fogSunColor", &S::fogSunColor);
    list.Lerp("fogColorHeight", &S::fogColorHeight);
    list.Lerp("fogColorDuration", &S::fogColorDuration);
    list.Lerp("sunFogWeight", &S::sunFogWeight);
    list.Lerp("fogNoColor", &S::fogNoColor);
    list.Lerp("fogNoColorBright", &S::fogNoColorBright);
}

void FogSettings::Fields(FieldList<FogSettings>& list)
{
    using S = FogSettings;
    list.Name("Draxen.Weather.FogModel.FogSettings");
    CommonFields(list);
    list.Lerp("fogWeightLimit", &S::fogWeightLimit);
    list.Lerp("skyboxFogHeight", &S::skyboxFogHeight);
    list.Lerp("skyboxFogFade", &S::skyboxFogFade);
}

void AirFogSettings::Fields(FieldList<AirFogSettings>& list)
{
    list.Name("Draxen.Weather.FogModel.Settings");
    // When blending, this runs FogSettings::Fields on an inner list with the same t. When
    // describing, it records just this one field, and the inner ones come from the description of
    // FogSettings itself.
    list.Record("fog", &AirFogSettings::fog);
}

void FogSubseaSettings::Fields(FieldList<FogSubseaSettings>& list)
{
    using S = FogSubseaSettings;
    list.Name("Draxen.Weather.FogSubseaModel.Settings");
    CommonFields(list);
    list.Lerp("underWaterColor", &S::underWaterColor);
    list.Lerp("underWaterColorScale", &S::underWaterColorScale);
}

void UnderWaterSettings::Fields(FieldList<UnderWaterSettings>& list)
{
    using S = UnderWaterSettings;
    list.Name("Draxen.Weather.UnderWaterModel.Settings");
    list.Lerp("useParticleGodRay", &S::useParticleGodRay);
    list.Lerp("fakeGodRayBrightness", &S::fakeGodRayBrightness);
    list.Lerp("fakeGodRaySunColorAmount", &S::fakeGodRaySunColorAmount);
    list.Lerp("fakeGodRayColor", &S::fakeGodRayColor);
    // Below t = 0.5 the start's path holds, from exactly 0.5 on the target's. The brightness keeps
    // moving meanwhile: going from 0.3 to 0.5, it is at 0.4 when the texture changes.
    list.SwitchAtHalf("fakeGodRayMainTexturePath", &S::fakeGodRayMainTexturePath);
    list.SwitchAtHalf("fakeGodRayMaskTexturePath", &S::fakeGodRayMaskTexturePath);
    list.Lerp("fakeGodRayDistortionSpeed", &S::fakeGodRayDistortionSpeed);
    list.Lerp("fakeGodRayDistortion", &S::fakeGodRayDistortion);
    list.Lerp("fakeGodRayFadeMaxHeight", &S::fakeGodRayFadeMaxHeight);
    list.Lerp("fakeGodRayFadeMinHeight", &S::fakeGodRayFadeMinHeight);
    // The particle fields blend along with those of the quad, whatever useParticleGodRay says.
    list.Lerp("particleGodRayWitdh", &S::particleGodRayWitdh);
    list.Lerp("particleGodRayLength", &S::particleGodRayLength);
    list.Lerp("particleGodRayDensityPerQuad", &S::particleGodRayDensityPerQuad);
    list.Lerp("particleGodRayBrightness", &S::particleGodRayBrightness);
    list.Lerp("particleGodRaySunColorAmount", &S::particleGodRaySunColorAmount);
    list.Lerp("particleGodRayColor", &S::particleGodRayColor);
    list.SwitchAtHalf("particleGodRayMainTexturePath", &S::particleGodRayMainTexturePath);
    list.SwitchAtHalf("particleGodRayMaskTexturePath", &S::particleGodRayMaskTexturePath);
    list.Lerp("particleGodRayDistortionSpeed", &S::particleGodRayDistortionSpeed);
    list.Lerp("particleGodRayDistortion", &S::particleGodRayDistortion);
    list.Lerp("particleGodRayFadeMaxHeight", &S::particleGodRayFadeMaxHeight);
    list.Lerp("particleGodRayFadeMinHeight", &S::particleGodRayFadeMinHeight);
    list.Lerp("particleGodRayEmitterHoverOffset", &S::particleGodRayEmitterHoverOffset);
    list.Lerp("particleGodRayEmitterHoverHeight", &S::particleGodRayEmitterHoverHeight);
    list.Lerp("particleGodRayEmitterMaxHeight", &S::particleGodRayEmitterMaxHeight);
    list.Lerp("particleGodRayEmitterRadius", &S::particleGodRayEmitterRadius);
    list.Lerp("particleGodRayPivotY", &S::particleGodRayPivotY);
    list.Lerp("causticsScale", &S::causticsScale);
    list.Lerp("causticsIntensity", &S::causticsIntensity);
    list.Lerp("causticsColor", &S::causticsColor);
    list.Lerp("causticsFadeDistance", &S::causticsFadeDistance);
    list.Lerp("causticsUsesMainLight", &S::causticsUsesMainLight);
    // Mixed by component, so the length is not kept: halfway from (0, 1, 0) to (1, 0, 0) it is
    // (0.5, 0.5, 0), about 0.71 long.
    list.Lerp("causticsLightDir", &S::causticsLightDir);
    list.Lerp("causticsRimIntensity", &S::causticsRimIntensity);
    list.Lerp("causticsShadowIntensity", &S::causticsShadowIntensity);
    list.SwitchAtHalf("screenParticlePaths", &S::screenParticlePaths);
}

// LerpSettings is defined in field_list.h, which is meant for the .cpp files of the models alone.
// These lines emit it for code that sees just the model headers and would otherwise fail to link.
template class WeatherModel<AirFogSettings>;
template class WeatherModel<FogSubseaSettings>;
template class WeatherModel<UnderWaterSettings>;

static const Registered<FogSettings, AirFogSettings, FogModel, FogSubseaSettings, FogSubseaModel, UnderWaterSettings,
                        UnderWaterModel>
    registered;

}
