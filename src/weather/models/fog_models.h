#pragma once

#include "app/const/res_const.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

/// What the fogs above and below water have in common.
struct AnyFogSettings {
    float fogStart = -48;  // distance
    float fogDistanceWeight = 0.2f;
    float fogHeightStart = -90;
    float fogHeightDistance = 300;  // extent of the height fog
    float fogCurve = -24;
    float fogWeight = 0.04f;
    Color fogSkyColor{0.105f, 0.286f, 0.647f};
    Color fogBaseColor{1, 0.69f, 0.69f};  // near the ground
    Color fogSunColor{0.403f, 0.486f, 0.553f};
    float fogColorHeight = 0.64f;  // of the line between the upper and the lower colour
    float fogColorDuration = 1;    // softness of that line
    float sunFogWeight = 1.5f;
    float fogNoColor = 0;  // desaturation with distance
    float fogNoColorBright = 1;
};

struct FogSettings : AnyFogSettings {
    float fogWeightLimit = 1;
    float skyboxFogHeight = 0.5f;
    float skyboxFogFade = 0;

    static void Fields(FieldList<FogSettings>& list);
};

struct AirFogSettings {
    FogSettings fog;

    static void Fields(FieldList<AirFogSettings>& list);
};

/// Distance and height fog above water.
struct FogModel : WeatherModel<AirFogSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.FogModel";
};

struct FogSubseaSettings : AnyFogSettings {
    Color underWaterColor{0.3f, 1, 1};
    float underWaterColorScale = 1;

    static void Fields(FieldList<FogSubseaSettings>& list);
};

/// Fog and tint below the surface.
struct FogSubseaModel : WeatherModel<FogSubseaSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.FogSubseaModel";
};

struct UnderWaterSettings {
    FloatToggle useParticleGodRay = 0;  // shafts as particles instead of one quad
    float fakeGodRayBrightness = 0.3f;
    float fakeGodRaySunColorAmount = 0.2f;
    Color fakeGodRayColor{0.8662f, 0.9696f, 0.9716f};
    std::string fakeGodRayMainTexturePath = ResSceneConst::SCENE_UNDERWATER_GODRAY_TEXTURE;
    std::string fakeGodRayMaskTexturePath = ResSceneConst::SCENE_UNDERWATER_GODRAY_MASKTEXTURE;
    float fakeGodRayDistortionSpeed = 0.08f;
    float fakeGodRayDistortion = 0;
    float fakeGodRayFadeMaxHeight = 0;
    float fakeGodRayFadeMinHeight = -200;
    float particleGodRayWitdh = 1.8f;
    float particleGodRayLength = 20;
    float particleGodRayDensityPerQuad = 0.5f;
    float particleGodRayBrightness = 0.86f;
    float particleGodRaySunColorAmount = 0.2f;
    Color particleGodRayColor{0.8662f, 0.9696f, 0.9716f};
    std::string particleGodRayMainTexturePath = ResSceneConst::SCENE_UNDERWATER_PARTICLE_GODRAY_TEXTURE;
    std::string particleGodRayMaskTexturePath = ResSceneConst::SCENE_UNDERWATER_GODRAY_MASKTEXTURE;
    float particleGodRayDistortionSpeed = 0.05f;
    float particleGodRayDistortion = 0;
    float particleGodRayFadeMaxHeight = 0;
    float particleGodRayFadeMinHeight = -200;
    float particleGodRayEmitterHoverOffset = 6;
    float particleGodRayEmitterHoverHeight = 4;
    float particleGodRayEmitterMaxHeight = 8.8f;  // the water's surface
    float particleGodRayEmitterRadius = 7;
    float particleGodRayPivotY = 0.04f;
    float causticsScale = 1;
    float causticsIntensity = 1;
    Color causticsColor = Color::White;
    float causticsFadeDistance = 60;
    FloatToggle causticsUsesMainLight = 0;
    Vector3 causticsLightDir{0, 1, 0};  // when the main light is not used
    float causticsRimIntensity = 1;
    float causticsShadowIntensity = 1;
    std::vector<std::string> screenParticlePaths{std::begin(ResSceneConst::SCENE_UNDERWATER_PARTICLE_PATHS),
                                                 std::end(ResSceneConst::SCENE_UNDERWATER_PARTICLE_PATHS)};

    static void Fields(FieldList<UnderWaterSettings>& list);
};

/// Light shafts, caustics and floating particles below the surface.
struct UnderWaterModel : WeatherModel<UnderWaterSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.UnderWaterModel";
};

}
