#pragma once

#include "app/const/res_const.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct CloudSettings {
    Color color = Color::White;
    Color shadowColor{0.5f, 0.5f, 0.5f};
    float cutout = 0.52f;  // amount of cloud
    float thick = 1;
    float tiling = 0.5f;  // makes the clouds seem higher
    Vector2 soft{0.4f, 0.55f};
    Color sunColor = Color::White;
    float sunBrightness = 1;
    float sunRange = 32;
    float sunBase = 0.5f;
    float sunRange1 = 1;  // extent of the rim light
    float sunRange2 = 1;  // strength of the shadow texture
    float moveDir = 0;    // degrees
    float moveSpeed = 0.01f;

    static void Fields(FieldList<CloudSettings>& list);
};

/// The scrolling cloud dome.
struct CloudModel : WeatherModel<CloudSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.CloudModel";
};

struct CloudV2Settings {
    std::string cloudMap = ResSceneConst::WEATHER_CLOUD_DEFAULT_TEX;
    Color ambientColor{0.5686f, 0.6823f, 0.8235f};
    Color lightColor{2, 2, 2};
    float cloudAlpha = 2;  // amount of cloud
    float cloudMask = 1;   // thickness
    float scatterStep = 0.004f;
    float scatterMultiplier = 1;
    float attenuation = 0.6f;
    float rotateSpeed = 0;  // degrees a second

    static void Fields(FieldList<CloudV2Settings>& list);
};

/// The rotating cloud dome with scattered light.
struct CloudV2Model : WeatherModel<CloudV2Settings> {
    static constexpr char TypeName[] = "Draxen.Weather.CloudV2Model";
};

}
