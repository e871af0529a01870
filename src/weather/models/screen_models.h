/*
 * Holds the defaults of two settings records and the models that wrap them. `WeatherModel::Reset`
 * assigns a fresh record, so the initialisers here are also the values that a reset model returns
 * to.
 */
#pragma once

#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct PostProcessingSettings {
    // Entered with `SwitchAtEnd` in `Fields`, unlike the other two toggles of this record, which
    // use `Lerp`.
    FloatToggle sunShaftsOn = 0;
    Color sunShaftsThreshold = Color::White;
    Color sunShaftsColor = Color::White;
    float sunShaftsIntensity = 1;
    float sunShaftsFalloff = 0.8f;
    float sunShaftsBlurSize = 6;
    FloatToggle vignetteOn = 0;
    float vignetteIntensity = 0.5f;
    float vignetteSmoothness = 1;
    float vignetteRoundness = 0.75f;
    FloatToggle autoExposureOn = 0;  // eye adaptation
    float autoExposureIntensity = 0;
    float underWaterDistortionInstensity = 1;

    static void Fields(FieldList<PostProcessingSettings>& list);
};

/// The weather's share of the screen effects.
struct PostProcessingModel : WeatherModel<PostProcessingSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.PostProcessingModel";
};

struct RayTracingSettings {
    float rtGlobalBrightness = 1;
    std::string bkgCubemapPth = "Scene/cube/cubemap/cubemap_default.exr";  // for rays that hit nothing
    float bkgCubeIntensity = 1;

    static void Fields(FieldList<RayTracingSettings>& list);
};

/// Reflections on devices that trace rays.
struct RayTracingModel : WeatherModel<RayTracingSettings> {
    // Names the model; the record has a name of its own, this one with ".Settings" added.
    static constexpr char TypeName[] = "Draxen.Weather.RayTracingModel";
};

}
