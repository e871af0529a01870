#pragma once

#include "app/const/res_const.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct SkyColorSettings {
    Color skyColorBase{0, 0.7f, 1};
    Color skyColorDelta{0.6f, 0.75f, 0.82f};  // laid over the base colour
    float skyColorScale = 1;
    float skyColorOffset = 0.4f;
    Color rayleighInSattering = Color::White;
    Color mieInSattering{0.15f, 0.15f, 0.15f};
    float scatteringStrength = 0.1f;
    float exposureStrength = 0.8f;
    float skyLinePos = 0;  // height of the horizon
    float miePhase1 = 1;
    float miePhase2 = 1;

    static void Fields(FieldList<SkyColorSettings>& list);
};

struct SkySettings {
    SkyColorSettings color;

    static void Fields(FieldList<SkySettings>& list);
};

/// The scattering sky.
struct SkyModel : WeatherModel<SkySettings> {
    static constexpr char TypeName[] = "Draxen.Weather.SkyModel";
};

struct SkyV2Settings {
    Color zenithColor = Color::Clear;
    Color horizonColor = Color::Clear;
    float horizonFalloff = 4;
    Color mieScatterColor = Color::Clear;
    float scatterIntensity = 1;
    float maxLuminance = 200;
    float mieScatterFactor = 0.715f;

    static void Fields(FieldList<SkyV2Settings>& list);
};

/// The gradient sky, which replaces the scattering one.
struct SkyV2Model : WeatherModel<SkyV2Settings> {
    static constexpr char TypeName[] = "Draxen.Weather.SkyV2Model";
};

struct SunMoonStarrySettings {
    FloatToggle sun = 1;
    Color sunColor{0.5f, 0.5f, 0.5f};
    float sunBrightness = 1;
    float sunSize = 100;
    FloatToggle moon = 0;
    std::string moonTex = ResSceneConst::WEATHER_MOON_TEX_PATH;
    Color moonColor{0.5f, 0.5f, 0.5f};
    float moonBrightness = 1;
    float moonSize = 100;
    FloatToggle starry = 0;
    Color starryColor = Color::White;
    float starryBrightness = 1;

    static void Fields(FieldList<SunMoonStarrySettings>& list);
};

/// The discs of sun and moon, and the stars.
struct SunMoonStarryModel : WeatherModel<SunMoonStarrySettings> {
    static constexpr char TypeName[] = "Draxen.Weather.SunMoonStarryModel";
};

struct PaintingSkySettings {
    std::string prefab;
    float alphaAdd = 0;  // extra opacity

    static void Fields(FieldList<PaintingSkySettings>& list);
};

/// A painted backdrop in front of the sky.
struct PaintingSkyModel : WeatherModel<PaintingSkySettings> {
    static constexpr char TypeName[] = "Draxen.Weather.PaintingSkyModel";
};

struct SunriseSettings {
    float lightFadeTime = 0.5f;  // when the main light changes between sun and moon
    float lightFadeAngle = 0;    // its angle below the horizon then
    float sunRiseTime = 0.4f;
    float sunRiseAngle = 10;
    float moonHideTime = 0.6f;
    float moonHideAngle = 10;
    float starHideTime = 0.4f;

    static void Fields(FieldList<SunriseSettings>& list);
};

struct SunsetSettings {
    float lightFadeTime = 0.5f;  // when the main light changes between sun and moon
    float lightFadeAngle = 0;    // its angle below the horizon then
    float sunDownTime = 0.6f;
    float sunDownAngle = 10;
    float moonShowTime = 0.4f;
    float moonShowAngle = 10;
    float starShowTime = 0.6f;

    static void Fields(FieldList<SunsetSettings>& list);
};

struct TransitionSettings {
    SunriseSettings sunrise;
    SunsetSettings sunset;

    static void Fields(FieldList<TransitionSettings>& list);
};

/// The timing of sunrise and sunset. Times are fractions of the fade, angles are degrees.
struct TransitionModel : WeatherModel<TransitionSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.TransitionModel";
};

}
