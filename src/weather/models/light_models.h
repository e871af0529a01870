#pragma once

#include "app/const/res_const.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct SceneLightSettings {
    std::string autoSetSetting = std::string(56, 'a');  // the author's note
    Color ambient{0.25f, 0.25f, 0.25f, 0.5f};
    Quaternion rotation;  // of the main light
    Color color = Color::White;
    float intensity = 1;
    std::string envPath = ResSceneConst::SCENE_ENV_PATH;
    std::string envCubeMapPath = "Scene/cube/cubemap/cubemap_default.exr";
    std::string envMatcapPath = ResSceneConst::SCENE_ENV_MATCAP_PATH;
    float envScale = 1;
    Color envColor{0.7f, 0.7f, 0.7f, 0.7f};  // partly replaces the reflection
    float lightmapScale = 1;
    float bakedSpecular = 1;
    Color lodGiColor{0, 0, 0};  // indirect light of far models without lightmaps
    float emissionScale = 1;
    float vlmScale = 1;  // of the volumetric lightmap on characters
    FloatToggle nightLightmap = 0;
    std::string envSeaPath = ResSceneConst::SCENE_ENVSEA_PATH;
    std::string env3DSeaPath = ResSceneConst::SCENE_ENV3DSEA_PATH;
    Color seaBackColor = Color::White;
    FloatToggle caustic = 1;
    FloatToggle newOcean = 0;  // the FFT ocean
    Color oceanShallowColor = Color::White;
    Color oceanDeepColor = Color::White;
    float oceanAlpha = 1;        // depth
    float oceanDye = 1;          // Fresnel term
    float oceanRefl = 1;         // tint of the reflection
    float oceanWeatherRefl = 1;  // strength of the reflection
    float oceanSpecScale = 1;
    float oceanWaveDataValue = 0;  // roughness of the waves
    Color oceanSSSColor{0, 1, 0};  // of the light that shines through waves
    float oceanSSSPower = 3.35f;
    float oceanSSSStrength = 1;
    float oceanFoamStrength = 0.17f;
    float oceanWaveSpeed = 1;
    float oceanWaveHeight = 3;
    float oceanTilleX = 1;
    float oceanTilleY = 1;
    float oceanCubeRotate = 0;
    Color riverColorScale = Color::White;
    float riverEnvScale = 1;
    float foliageTransmissionScale = 0.2f;
    std::string flareAsset = ResSceneConst::WEATHER_DEFAULT_FLARE_ASSET;  // empty: no lens flare
    Color flareColor = Color::White;
    float flareBrightness = 1;
    float autoExposure = 1;
    Color cloudSeaFacingLightColor = Color::White;
    Color cloudSeaBackingLightColor = Color::White;
    float brightenByLightning = 0.6f;       // how much a flash adds to the main light
    float ambientImpactByLightning = 0.6f;  // how much it takes from the ambient light

    static void Fields(FieldList<SceneLightSettings>& list);
};

struct LightSettings {
    SceneLightSettings scene;

    static void Fields(FieldList<LightSettings>& list);
};

/// The light of the scene: sun or moon, ambient, reflections, water and the lens flare.
struct LightModel : WeatherModel<LightSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.LightModel";
};

struct CharacterSettings {
    Color light = Color::White;
    float intensity = 1.5f;
    FloatToggle useCustomLightRotation = 0;  // else the heading is the scene light's
    Quaternion customLightRotation;
    FloatToggle disableShadowDirFix = 0;
    FloatToggle useCustomShadowRotation = 0;
    Quaternion customShadowRotation;
    float eyeIntensity = 0.7f;
    Color ambient{0.75f, 0.75f, 0.75f};
    std::string envPath = "Character/10000/cubemaps/cubemap_0.exr";
    Color envScale = Color::White;
    Color skinColorScale{0.4f, 0.4f, 0.4f};
    Color skinSpecColor = Color::White;
    float emissionScale = 0;
    float lightningFactor = 0.5f;  // how much a flash adds to the intensity

    static void Fields(FieldList<CharacterSettings>& list);
};

/// The light of characters, which is apart from that of the scene.
struct CharacterModel : WeatherModel<CharacterSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.CharacterModel";

    int refKey = 0;  // among the template's presets; `Copy` leaves it
};

/// What a profile has for the character light: the key of one of the template's presets.
struct CharacterRefModel : ModelBase {
    static constexpr char TypeName[] = "Draxen.Weather.CharacterRefModel";

    int refKey = 0;

    const CharacterModel* Get() const;            // null when the template has no presets
    void Reset() override;                        // not supported: throws
    void Copy(const ModelBase* source) override;  // of another reference, or of a preset
};

}
