/*
 * Publishes the light on characters as global shader values, apart from the scene's own light.
 * Scene area, portrait and close mode compete for the same values: sceneAreaLightDir keeps the
 * direction to fall back on, and a snapshot taken before the first portrait light is written back
 * when the portrait ends. SetLightColor overwrites the skin, eye, hair and clothing values
 * together, so special ones have to be set after it.
 */
#include "character/lighting/character_light_controller.h"

#include "app/const/res_const.h"
#include "character/face/separable_sss.h"
#include "core/math_util.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/scenes.h"
#include "render/shared_assets.h"
#include "weather/layers/character_component.h"
#include "weather/weather_lua.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

namespace Draxen
{

using Face::CharacterSSSLight;
using Weather::WeatherLua;
using Weather::WeatherSystem;

namespace
{

const PropertyKey lightColorId = "_CharacterLightColor";
const PropertyKey skinLightColorId = "_CharacterSkinLightColor";
const PropertyKey skinAddColorId = "_CharacterSkinAddColor";
const PropertyKey skinMainLightIntensityId = "_CharacterSkinMLIntensity";
const PropertyKey skinSpecIntensityId = "_CharacterSkinSpecIntensity";
const PropertyKey eyeLightColorId = "_CharacterEyeLightColor";
const PropertyKey hairLightColorId = "_CharacterHairLightColor";
const PropertyKey hairBaseColorId = "_CharacterHairBaseColor";
const PropertyKey clothingLightColorId = "_CharacterClothingLightColor";
const PropertyKey lightDirId = "_CharacterLightDir";
const PropertyKey hairLightDirId = "_HairLightDir";
const PropertyKey shadowDirId = "_CharacterShadowDir";
const PropertyKey shadowIntensityId = "_CharacterShadowIntensity";
const PropertyKey sssTexId = "_SSSTex";
const PropertyKey ambientId = "_CharacterAmbient";
const PropertyKey silkSpecIntensityId = "_SilkSpecularIntensity";
const PropertyKey metalSpecIntensityId = "_MetalSpecularIntensity";
// This class has no setter for the five scale keys from here on, but the snapshot holds them, so
// what other code writes to them during a portrait is undone too.
const PropertyKey skinScaleId = "_CharacterSkinColorScale";
const PropertyKey skinSpecularScaleId = "_CharacterGameSpecColor";
const PropertyKey environmentScaleId = "_CharacterEnvironmentScale";
const PropertyKey eyeScaleId = "_CharacterEyeLightScale";
const PropertyKey emissionScaleId = "_CharacterGlobalEmissionScale";

// mainLightFactor replaces the colour's own alpha: white with factor 0 arrives as (1, 1, 1, 0).
// The linear conversion happens here, so callers must pass unconverted colours.
void SetLightColorBase(PropertyKey key, const Color& color, float mainLightFactor)
{
    ShaderGlobals::SetColor(key, (QualitySettings::linearColors ? color.Linear() : color).WithAlpha(mainLightFactor));
}

/// Shaders want the direction towards the light.
void SetDirection(PropertyKey key, Vector3 dir)
{
    ShaderGlobals::SetVector(key, {-dir.x, -dir.y, -dir.z, 0});
}

}

// The position here is the index into LightValues::colors; ambientId is colors[7]. The loops run
// over this list while the header fixes that array at 11 entries, so a new key without a larger
// array would write past its end.
static const std::array lightColorIds{&lightColorId,     &skinLightColorId,    &skinAddColorId,       &eyeLightColorId,
                                      &hairLightColorId, &hairBaseColorId,     &clothingLightColorId, &ambientId,
                                      &skinScaleId,      &skinSpecularScaleId, &environmentScaleId};
// Paired in the same way with the 4 entries of LightValues::intensities.
static const std::array intensityIds{&skinMainLightIntensityId, &skinSpecIntensityId, &eyeScaleId, &emissionScaleId};

// Reads back values that are already converted and negated. Apply therefore writes them straight
// to ShaderGlobals; SetLightColorBase and SetDirection would do both a second time.
CharacterLightController::LightValues CharacterLightController::LightValues::Now()
{
    LightValues now;
    for (size_t i = 0; i < lightColorIds.size(); ++i) now.colors[i] = ShaderGlobals::GetColor(*lightColorIds[i]);
    for (size_t i = 0; i < intensityIds.size(); ++i) now.intensities[i] = ShaderGlobals::GetFloat(*intensityIds[i]);
    now.direction = ShaderGlobals::GetVector(lightDirId);
    now.hairDirection = ShaderGlobals::GetVector(hairLightDirId);
    now.ambientMode = RenderSettings::ambientMode;
    now.reflectionMode = RenderSettings::reflectionMode;
    now.reflection = RenderSettings::customReflection;
    return now;
}

// The shadow direction and the silk, metal and shadow intensities aren't part of the snapshot and
// stay as they are.
void CharacterLightController::LightValues::Apply() const
{
    for (size_t i = 0; i < lightColorIds.size(); ++i) ShaderGlobals::SetColor(*lightColorIds[i], colors[i]);
    for (size_t i = 0; i < intensityIds.size(); ++i) ShaderGlobals::SetFloat(*intensityIds[i], intensities[i]);
    ShaderGlobals::SetVector(lightDirId, direction);
    ShaderGlobals::SetVector(hairLightDirId, hairDirection);
    RenderSettings::ambientMode = ambientMode;
    RenderSettings::reflectionMode = reflectionMode;
    RenderSettings::customReflection = reflection;
}

// ---- Life

CharacterLightController& CharacterLightController::instance()
{
    if (!instance_) {
        const Ref<GameObject> object = GameObject::Create("_CharacterLight");
        object->hideFlags = HideFlags::NotSaved;
        Scenes::KeepAcrossLoads(object.Get());
        instance_ = object->AddComponent<CharacterLightController>();
        instance_->SetSceneAreaLightColor(Color::White, {}, 0);  // like the scene, until a weather comes
    }
    return *instance_;
}

void CharacterLightController::DestroyInstance()
{
    if (instance_) DestroyNow(&instance_->gameObject());
}

void CharacterLightController::Start()
{
    sssTex = SharedAssets::Load<Texture>(ResShaderConst::SSS_TEX_PATH);
    ShaderGlobals::SetTexture(sssTexId, sssTex.Get());
}

void CharacterLightController::OnDestroy()
{
    SharedAssets::Unload(std::exchange(sssTex, nullptr));
}

// ---- Modes

void CharacterLightController::SetSceneAreaLightColor(const Color& color, Vector3 dir, float mainLightFactor)
{
    // Stored before the test, because the modes fall back on it when they end. Colour and factor
    // aren't stored: they take effect at once or not at all.
    sceneAreaLightDir = dir;
    if (!uiAvatarModeLight && !closeMode) SetLightColor(color, dir, mainLightFactor);
}

void CharacterLightController::SetUIAvatarModeLight(Light* light, Vector3 sssLightDir, bool resetFog, bool useCharacterModel,
                                                    bool useDisplayMode)
{
    uiAvatarModeLight = light;
    if (!light) {
        const auto before = std::exchange(lightBeforeAvatar, std::nullopt);
        if (before) before->Apply();
        WeatherLua::ResetFog();
        SetNearModeLight(nullptr);
        const bool isLitByWeather =
            !WeatherSystem::context().useCustomCharacterLight && WeatherSystem::instance().character->isInForce();
        // SetNearModeLight has just replaced the restored light direction by that of the scene
        // area or of close mode. Where the weather's character settings are in force, that one
        // stands; otherwise the snapshot goes in again.
        if (before && !isLitByWeather) before->Apply();  // the directions were the weather's for a moment
        return;
    }
    // Only the first light takes the snapshot. A change from light A to light B keeps the values
    // from before A, so the end doesn't bring A back.
    if (!lightBeforeAvatar) lightBeforeAvatar = LightValues::Now();
    if (resetFog) WeatherLua::CloseFog();
    if (useCharacterModel) WeatherLua::SetUICharacterModel(true, useDisplayMode);
    // Intensity isn't passed on by itself, so it goes into the colour: (1, 0.5, 0.5) at intensity
    // 2 becomes (2, 1, 1). SetLightColor leaves CharacterSSSLight alone, hence the separate call
    // after it.
    SetLightColor(light->color * light->intensity, light->transform().forward(), 0);
    CharacterSSSLight::DoSetLight(sssLightDir);
}

void CharacterLightController::SetCloseModeLight(bool open)
{
    closeMode = open;
    open ? TurnLightToCamera() : SetNearModeLight(nullptr);
}

// Averages the level headings of the camera and of the scene area's light: a camera looking along
// (0, 0, 1) and a light along (1, 0, 0) give (0.707, 0, 0.707). Without a camera the light's
// heading alone is left.
void CharacterLightController::TurnLightToCamera()
{
    const Ref<Camera> camera = WeatherSystem::context().camera;
    const Vector3 view = camera ? Level(camera->transform().forward()).Normalized() : Vector3();
    Vector3 dir = (view * 0.5f + Level(sceneAreaLightDir).Normalized() * 0.5f).Normalized();
    // Goes first because it may change dir: with a weather light the example comes back as (0.5,
    // -0.4, 0.5), and the characters and their shadows then share it. Without such a light dir
    // stays level.
    SetRuntimeCharacterShadowDir(dir);
    SetLightDir(dir);
    SetShadowDir(dir);
}

void CharacterLightController::SetNearModeLight(Light*)
{
    WeatherLua::SetUICharacterModel(false, false);
    closeMode ? TurnLightToCamera() : SetLightDir(sceneAreaLightDir);
}

// Keeps the heading of lightDir and takes the steepness from base, whose level part is 0.707 long.
// (3, -5, 4) has the heading (0.6, 0, 0.8) and becomes (0.424, -0.4, 0.566). A direction straight
// up or down has no heading and gets base itself. The result is about 0.81 long, not a unit
// vector.
static Vector3 RuntimeLightDir(Vector3 lightDir)
{
    constexpr Vector3 base{0.5f, -0.4f, 0.5f};
    const Vector3 heading = Level(lightDir).Normalized();
    if (heading == Vector3()) return base;
    return heading * Level(base).Length() + Vector3{0, base.y, 0};
}

// The adjusted direction is also the one remembered for the scene area, so the end of a mode falls
// back on it. It is returned even while a mode holds the colour back.
Vector3 CharacterLightController::SetRuntimeCharacterLight(const Color& color, Vector3 lightDir)
{
    const Vector3 dir = RuntimeLightDir(lightDir);
    SetSceneAreaLightColor(color, dir, 0);
    return dir;
}

void CharacterLightController::SetRuntimeCharacterShadowDir(Vector3& lightDir)
{
    Light* light = WeatherSystem::context().light.Get();
    if (!light) return;
    lightDir = RuntimeLightDir(lightDir);
    light->useCustomShadowDirection = true;
    light->customShadowDirection = lightDir;
    light->transform().SetPosition(light->transform().position() + Vector3{0.01f, 0.01f, 0.01f});  // so the change is noticed
}

// ---- All values together

void CharacterLightController::SetLightColor(const Color& color, Vector3 dir, float mainLightFactor)
{
    SetLightColorBase(lightColorId, color, mainLightFactor);
    // Written directly, since SetLightDir would turn CharacterSSSLight as well.
    SetDirection(lightDirId, dir);
    SetSkinLightColor(Color::White, mainLightFactor);
    SetSkinMainLightIntensity(1);
    SetSkinSpecIntensity(1);
    SetSkinAddColor(Color::Black, mainLightFactor);
    SetEyeLightColor(color, mainLightFactor);
    SetHairLightColor(Color::White, mainLightFactor);
    SetHairBaseColor(Color::White, mainLightFactor);
    SetHairLightDir(dir);
    SetClothingLightColor(color, mainLightFactor);
}

// Enabled character settings of the weather's profile decide all three values. If they are there
// but disabled, the scene light's colour and ambient are used with the weather's direction;
// without a profile or such settings the light is white from that direction. The modes aren't
// asked, and sceneAreaLightDir stays as it is.
void CharacterLightController::ResetLightColor()
{
    Color color = Color::White, ambient = Color::White;
    Vector3 dir = WeatherSystem::context().lightDir;
    const Ref<Weather::WeatherProfile> profile = WeatherSystem::instance().currentProfile;
    const Weather::CharacterModel* character = profile ? profile->character.Get() : nullptr;
    if (character && character->enabled) {
        color = character->settings.light * character->settings.intensity;
        ambient = character->settings.ambient;
        dir = character->settings.customLightRotation * Vector3::Forward;
    } else if (character) {
        color = profile->light.settings.scene.color;
        ambient = profile->light.settings.scene.ambient;
    }
    SetLightColor(color, dir, 0);
    SetCharacterAmbient(ambient);
    SetSilkSpecIntensity(1);
    SetMetalSpecIntensity(1);
    SetCharacterShadowIntensity(1);
}

// The value as stored: linear if the quality settings ask for it, with mainLightFactor as its
// alpha. Passed back to SetLightColor, a linear one would be converted twice.
Color CharacterLightController::GetLightColor() const
{
    return ShaderGlobals::GetColor(lightColorId);
}

// ---- Single values

void CharacterLightController::SetLightDir(Vector3 dir)
{
    SetDirection(lightDirId, dir);
    // Negated here because SetDirection turns the sign only for the shader value. The hair and
    // shadow directions don't follow and have setters of their own.
    CharacterSSSLight::DoSetLight(-dir);
}

void CharacterLightController::SetHairLightDir(Vector3 dir)
{
    SetDirection(hairLightDirId, dir);
}

void CharacterLightController::SetShadowDir(Vector3 dir)
{
    SetDirection(shadowDirId, dir);
}

void CharacterLightController::SetShadowDir(const Light* light)
{
    // A custom shadow direction wins over the way the light points. The sign is turned in the
    // other overload, so both are passed as the light travels.
    if (light) SetShadowDir(light->useCustomShadowDirection ? light->customShadowDirection : light->transform().forward());
}

void CharacterLightController::SetSkinLightColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(skinLightColorId, color, mainLightFactor);
}

void CharacterLightController::SetSkinAddColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(skinAddColorId, color, mainLightFactor);
}

void CharacterLightController::SetEyeLightColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(eyeLightColorId, color, mainLightFactor);
}

void CharacterLightController::SetHairLightColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(hairLightColorId, color, mainLightFactor);
}

void CharacterLightController::SetHairBaseColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(hairBaseColorId, color, mainLightFactor);
}

void CharacterLightController::SetClothingLightColor(const Color& color, float mainLightFactor)
{
    SetLightColorBase(clothingLightColorId, color, mainLightFactor);
}

// Unlike the light colours, this one goes out without the linear conversion and with its own
// alpha.
void CharacterLightController::SetCharacterAmbient(const Color& color)
{
    ShaderGlobals::SetColor(ambientId, color);
}

void CharacterLightController::SetSkinMainLightIntensity(float intensity)
{
    ShaderGlobals::SetFloat(skinMainLightIntensityId, intensity);
}

void CharacterLightController::SetSkinSpecIntensity(float intensity)
{
    ShaderGlobals::SetFloat(skinSpecIntensityId, intensity);
}

void CharacterLightController::SetSilkSpecIntensity(float intensity)
{
    ShaderGlobals::SetFloat(silkSpecIntensityId, intensity);
}

void CharacterLightController::SetMetalSpecIntensity(float intensity)
{
    ShaderGlobals::SetFloat(metalSpecIntensityId, intensity);
}

void CharacterLightController::SetCharacterShadowIntensity(float intensity)
{
    ShaderGlobals::SetFloat(shadowIntensityId, intensity);
}

void CharacterLightController::Describe(TypeBuilder<CharacterLightController>& t)
{
    t.Name("CharacterLightController").Base<Component>();
}

void CharacterLight::Describe(TypeBuilder<CharacterLight>& t)
{
    t.Name("CharacterLight").Base<Component>();
    t.Saved("isSetCharacterLightInPlaying", &CharacterLight::isSetCharacterLightInPlaying);
}

static const Registered<CharacterLightController, CharacterLight> registered;

}
