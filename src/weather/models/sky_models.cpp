/*
 * Binds the settings of the sky layers, and of the timing of sunrise and sunset, to their stored
 * names. Colours, sizes and toggles are blended, paths follow rules of their own, and the
 * transition timings switch. Two of the layers keep their values in nested records, which are
 * described separately and then attached with `Record`. At the end the models are instantiated and
 * all the types are registered.
 */
#include "weather/models/sky_models.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void SkyColorSettings::Fields(FieldList<SkyColorSettings>& list)
{
    using S = SkyColorSettings;
    list.Name("Draxen.Weather.SkyModel.SkyColorSettings");
    list.Lerp("skyColorBase", &S::skyColorBase);
    list.Lerp("skyColorDelta", &S::skyColorDelta);
    list.Lerp("skyColorScale", &S::skyColorScale);
    list.Lerp("skyColorOffset", &S::skyColorOffset);
    list.Lerp("rayleighInSattering", &S::rayleighInSattering);
    list.Lerp("mieInSattering", &S::mieInSattering);
    list.Lerp("scatteringStrength", &S::scatteringStrength);
    list.Lerp("exposureStrength", &S::exposureStrength);
    list.Lerp("skyLinePos", &S::skyLinePos);
    list.Lerp("miePhase1", &S::miePhase1);
    list.Lerp("miePhase2", &S::miePhase2);
}

void SkySettings::Fields(FieldList<SkySettings>& list)
{
    list.Name("Draxen.Weather.SkyModel.Settings");
    // The only member is a nested record, so the rules for its values are those in
    // `SkyColorSettings::Fields`.
    list.Record("color", &SkySettings::color);
}

void SkyV2Settings::Fields(FieldList<SkyV2Settings>& list)
{
    using S = SkyV2Settings;
    list.Name("Draxen.Weather.SkyV2Model.Settings");
    list.Lerp("zenithColor", &S::zenithColor);
    list.Lerp("horizonColor", &S::horizonColor);
    list.Lerp("horizonFalloff", &S::horizonFalloff);
    list.Lerp("mieScatterColor", &S::mieScatterColor);
    list.Lerp("scatterIntensity", &S::scatterIntensity);
    list.Lerp("maxLuminance", &S::maxLuminance);
    list.Lerp("mieScatterFactor", &S::mieScatterFactor);
}

void SunMoonStarrySettings::Fields(FieldList<SunMoonStarrySettings>& list)
{
    using S = SunMoonStarrySettings;
    list.Name("Draxen.Weather.SunMoonStarryModel.Settings");
    list.Lerp("sun", &S::sun);
    list.Lerp("sunColor", &S::sunColor);
    list.Lerp("sunBrightness", &S::sunBrightness);
    list.Lerp("sunSize", &S::sunSize);
    list.Lerp("moon", &S::moon);
    // A texture path can't be blended, so it is tied to the moon's toggle. `LerpProperty` in
    // weather_model.h holds the rule for such values: with the moon on only at the start, the
    // start's texture stays throughout; on only at the end, the end's is used at once; on at both,
    // it changes at 0.5.
    list.SwitchWith(&S::moon, "moonTex", &S::moonTex);
    list.Lerp("moonColor", &S::moonColor);
    list.Lerp("moonBrightness", &S::moonBrightness);
    list.Lerp("moonSize", &S::moonSize);
    list.Lerp("starry", &S::starry);
    list.Lerp("starryColor", &S::starryColor);
    list.Lerp("starryBrightness", &S::starryBrightness);
}

void PaintingSkySettings::Fields(FieldList<PaintingSkySettings>& list)
{
    using S = PaintingSkySettings;
    list.Name("Draxen.Weather.PaintingSkyModel.Settings");
    // The prefab is a string too, but has no toggle to follow; it is the one field here entered
    // with `Target`.
    list.Target("prefab", &S::prefab);
    list.Lerp("alphaAdd", &S::alphaAdd);
}

// One rule for all seven fields keeps times and angles together, so that a blend doesn't mix two
// schedules.
void SunriseSettings::Fields(FieldList<SunriseSettings>& list)
{
    using S = SunriseSettings;
    list.Name("Draxen.Weather.TransitionModel.SunriseSettings");
    list.SwitchAtEnd("lightFadeTime", &S::lightFadeTime);
    list.SwitchAtEnd("lightFadeAngle", &S::lightFadeAngle);
    list.SwitchAtEnd("sunRiseTime", &S::sunRiseTime);
    list.SwitchAtEnd("sunRiseAngle", &S::sunRiseAngle);
    list.SwitchAtEnd("moonHideTime", &S::moonHideTime);
    list.SwitchAtEnd("moonHideAngle", &S::moonHideAngle);
    list.SwitchAtEnd("starHideTime", &S::starHideTime);
}

// The default times mirror those of the sunrise around 0.5: the sun rises at 0.4 and goes down at
// 0.6, the moon hides at 0.6 and shows at 0.4, and the stars hide at 0.4 and show at 0.6.
void SunsetSettings::Fields(FieldList<SunsetSettings>& list)
{
    using S = SunsetSettings;
    list.Name("Draxen.Weather.TransitionModel.SunsetSettings");
    list.SwitchAtEnd("lightFadeTime", &S::lightFadeTime);
    list.SwitchAtEnd("lightFadeAngle", &S::lightFadeAngle);
    list.SwitchAtEnd("sunDownTime", &S::sunDownTime);
    list.SwitchAtEnd("sunDownAngle", &S::sunDownAngle);
    list.SwitchAtEnd("moonShowTime", &S::moonShowTime);
    list.SwitchAtEnd("moonShowAngle", &S::moonShowAngle);
    list.SwitchAtEnd("starShowTime", &S::starShowTime);
}

void TransitionSettings::Fields(FieldList<TransitionSettings>& list)
{
    list.Name("Draxen.Weather.TransitionModel.Settings");
    list.Record("sunrise", &TransitionSettings::sunrise);
    list.Record("sunset", &TransitionSettings::sunset);
}

// Only the records that a model wraps directly are instantiated; the sky colour, sunrise and
// sunset records are blended as parts of their owners.
template class WeatherModel<SkySettings>;
template class WeatherModel<SkyV2Settings>;
template class WeatherModel<SunMoonStarrySettings>;
template class WeatherModel<PaintingSkySettings>;
template class WeatherModel<TransitionSettings>;

// The nested records have to be listed as well, since each has a name and `Fields` of its own.
static const Registered<SkyColorSettings, SkySettings, SkyModel, SkyV2Settings, SkyV2Model, SunMoonStarrySettings,
                        SunMoonStarryModel, PaintingSkySettings, PaintingSkyModel, SunriseSettings, SunsetSettings,
                        TransitionSettings, TransitionModel>
    registered;

}
