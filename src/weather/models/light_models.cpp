/*
 * Says how scene light and character light are stored and blended, and how a profile's reference
 * finds its character preset. A blend of LightSettings passes through its single field into the
 * long list of the scene, with the same t. Results overwrite the model's own settings, so the
 * start record must be a different one, or each step would begin at the last result. A
 * CharacterRefModel holds no settings, just a key that is looked up in the template.
 */
#include "weather/models/light_models.h"

#include "weather/models/field_list.h"
#include "weather/weather_context.h"
#include "weather/weather_template.h"

namespace Draxen::Weather
{

void SceneLightSettings::Fields(FieldList<SceneLightSettings>& list)
{
    using S = SceneLightSettings;
    list.Name("Draxen.Weather.LightModel.SceneLightSettings");
    // Stored but left alone by a blend: the result keeps the note it already had.
    list.Unblended("autoSetSetting", &S::autoSetSetting);
    list.Lerp("ambient", &S::ambient);
    // Mix sends quaternions to Quaternion::LerpUnclamped instead of using a + (b - a) * t on them.
    list.Lerp("rotation", &S::rotation);
    list.Lerp("color", &S::color);
    list.Lerp("intensity", &S::intensity);
    // While fading to rain, the default rain texture stands in for the target's from t = 0.5 on,
    // and still does at t = 1. The flag is read anew at each step, so a change of it in mid-blend
    // shows at the next one. Describing ignores the replacement, as there is no result to write
    // to.
    list.SwitchAtHalf("envPath", &S::envPath,
                      WeatherContext::isFadingToRain ? ResSceneConst::WEATHER_DEFAULT_RAIN_ENVTEX_PATH : nullptr);
    list.SwitchAtHalf("envCubeMapPath", &S::envCubeMapPath);
    list.SwitchAtHalf("envMatcapPath", &S::envMatcapPath);
    list.Lerp("envScale", &S::envScale);
    list.Lerp("envColor", &S::envColor);
    list.Lerp("lightmapScale", &S::lightmapScale);
    list.Lerp("bakedSpecular", &S::bakedSpecular);
    list.Lerp("lodGiColor", &S::lodGiColor);
    list.Lerp("emissionScale", &S::emissionScale);
    list.Lerp("vlmScale", &S::vlmScale);
    list.Lerp("nightLightmap", &S::nightLightmap);
    list.SwitchAtHalf("envSeaPath", &S::envSeaPath);
    list.SwitchAtHalf("env3DSeaPath", &S::env3DSeaPath);
    list.Lerp("seaBackColor", &S::seaBackColor);
    list.Lerp("caustic", &S::caustic);
    list.Lerp("newOcean", &S::newOcean);
    list.Lerp("oceanShallowColor", &S::oceanShallowColor);
    list.Lerp("oceanDeepColor", &S::oceanDeepColor);
    list.Lerp("oceanAlpha", &S::oceanAlpha);
    list.Lerp("oceanDye", &S::oceanDye);
    list.Lerp("oceanRefl", &S::oceanRefl);
    list.Lerp("oceanWeatherRefl", &S::oceanWeatherRefl);
    list.Lerp("oceanSpecScale", &S::oceanSpecScale);
    list.Lerp("oceanWaveDataValue", &S::oceanWaveDataValue);
    list.Lerp("oceanSSSColor", &S::oceanSSSColor);
    list.Lerp("oceanSSSPower", &S::oceanSSSPower);
    list.Lerp("oceanSSSStrength", &S::oceanSSSStrength);
    list.Lerp("oceanFoamStrength", &S::oceanFoamStrength);
    list.Lerp("oceanWaveSpeed", &S::oceanWaveSpeed);
    list.Lerp("oceanWaveHeight", &S::oceanWaveHeight);
    list.Lerp("oceanTilleX", &S::oceanTilleX);
    list.Lerp("oceanTilleY", &S::oceanTilleY);
    list.Lerp("oceanCubeRotate", &S::oceanCubeRotate);
    list.Lerp("riverColorScale", &S::riverColorScale);
    list.Lerp("riverEnvScale", &S::riverEnvScale);
    list.Lerp("foliageTransmissionScale", &S::foliageTransmissionScale);
    // The flare is exchanged at t = 0.5 while its colour and brightness go on blending: from
    // brightness 0 to 2, the new flare comes in at 1.
    list.SwitchAtHalf("flareAsset", &S::flareAsset);
    list.Lerp("flareColor", &S::flareColor);
    list.Lerp("flareBrightness", &S::flareBrightness);
    list.Lerp("autoExposure", &S::autoExposure);
    list.Lerp("cloudSeaFacingLightColor", &S::cloudSeaFacingLightColor);
    list.Lerp("cloudSeaBackingLightColor", &S::cloudSeaBackingLightColor);
    list.Lerp("brightenByLightning", &S::brightenByLightning);
    list.Lerp("ambientImpactByLightning", &S::ambientImpactByLightning);
}

void LightSettings::Fields(FieldList<LightSettings>& list)
{
    list.Name("Draxen.Weather.LightModel.Settings");
    list.Record("scene", &LightSettings::scene);
}

void CharacterSettings::Fields(FieldList<CharacterSettings>& list)
{
    using S = CharacterSettings;
    list.Name("Draxen.Weather.CharacterModel.Settings");
    list.Lerp("light", &S::light);
    list.Lerp("intensity", &S::intensity);
    list.Lerp("useCustomLightRotation", &S::useCustomLightRotation);
    // Blended whatever the toggle says, so a rotation that one record holds but does not use still
    // shapes the steps in between. The same goes for the shadow rotation below.
    list.Lerp("customLightRotation", &S::customLightRotation);
    list.Lerp("disableShadowDirFix", &S::disableShadowDirFix);
    list.Lerp("useCustomShadowRotation", &S::useCustomShadowRotation);
    list.Lerp("customShadowRotation", &S::customShadowRotation);
    list.Lerp("eyeIntensity", &S::eyeIntensity);
    list.Lerp("ambient", &S::ambient);
    list.SwitchAtHalf("envPath", &S::envPath);
    list.Lerp("envScale", &S::envScale);
    list.Lerp("skinColorScale", &S::skinColorScale);
    list.Lerp("skinSpecColor", &S::skinSpecColor);
    list.Lerp("emissionScale", &S::emissionScale);
    list.Lerp("lightningFactor", &S::lightningFactor);
}

// Looks the key up at each call and keeps no pointer, so a new refKey takes effect with the next
// call.
const CharacterModel* CharacterRefModel::Get() const
{
    return WeatherTemplate::GetCharacterPreset(refKey);
}

void CharacterRefModel::Reset()
{
    throw std::logic_error("CharacterRefModel.Reset is not implemented");
}

// Picks the case by the source's dynamic type. A null source fails both casts and ends in the last
// branch, like a model of another kind. The name and the override flag stay as they were in each
// case.
void CharacterRefModel::Copy(const ModelBase* source)
{
    if (const auto* reference = dynamic_cast<const CharacterRefModel*>(source)) {
        enabled = reference->enabled;
        refKey = reference->refKey;
    } else if (const auto* preset = dynamic_cast<const CharacterModel*>(source)) {
        // The preset's own enabled flag is not consulted: pointing at a preset switches the
        // reference on.
        enabled = true;
        refKey = preset->refKey;
    } else {
        // The old refKey stays, so the reference is merely off, not cleared.
        enabled = false;
    }
}

template class WeatherModel<LightSettings>;
template class WeatherModel<CharacterSettings>;

// SceneLightSettings is listed though it is no model's settings, since it has a stored name and
// fields of its own. CharacterRefModel needs no instantiation above, as it derives from ModelBase
// directly.
static const Registered<SceneLightSettings, LightSettings, LightModel, CharacterSettings, CharacterModel, CharacterRefModel>
    registered;

}
