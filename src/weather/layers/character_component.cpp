/*
 * Blends the settings by which characters are lit and writes them to the light controller, the
 * render settings and the shader globals. `SetFadeTarget` chooses where a fade leads and
 * `UpdateFade` moves `current` there. `ApplyValue` with an amount then picks the source, the
 * weather's blend or a fixed model for the UI, and the overload with a model writes it out. While
 * the UI model is on, changes of lightning or light don't cause a new write.
 */
#include "weather/layers/character_component.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/lighting/character_light_controller.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/cubemap.h"
#include "host/scene/transform.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

void CharacterComponent::SetFadeTarget(const CharacterRefModel& model, HourType hour, int weather)
{
    const CharacterRefModel& reference = OrTemplate(model, hour, weather);
    BeginPresetFade(reference, reference.enabled ? reference.Get() : nullptr);
}

void CharacterComponent::SetFadeTarget(const CharacterRefModel& model, const CharacterModel* characterModel, HourType hour,
                                       int weather)
{
    BeginPresetFade(OrTemplate(model, hour, weather), characterModel);
}

void CharacterComponent::BeginPresetFade(const CharacterRefModel& reference, const CharacterModel* preset)
{
    // A disabled reference wins even over a model that the caller supplied. The key below is the
    // reference's in both cases.
    BeginFade(reference.enabled ? preset : nullptr);
    from.refKey = current.refKey;
    to.refKey = reference.refKey;
}

void CharacterComponent::UpdateFade(float t)
{
    // With both ends disabled the key stays as it is.
    if (from.enabled || to.enabled) current.refKey = LerpProperty(from.enabled, to.enabled, from.refKey, to.refKey, t);
    WeatherComponent::UpdateFade(t);
}

void CharacterComponent::ApplyUIModel(bool on, bool useDisplayMode)
{
    useUIModel = on;
    if (on) useUIDisplayMode = useDisplayMode;
    if (on || WeatherSystem::instance().isShown()) ApplyValue(1);  // else it would be that of the last scene
}

void CharacterComponent::ApplyValue(float amount)
{
    // `amount` isn't read, as the blend is already in `current`; callers that just want a new
    // write pass 1. In UI mode without a default template nothing is written.
    if (!useUIModel)
        WeatherSystem::instance().isShown() ? ApplyValue(current) : Reset();
    else if (const Ref<WeatherTemplate> defaults = WeatherTemplate::defaultTemplate())
        ApplyValue(useUIDisplayMode ? defaults->uiCharacterDisplayModel : defaults->uiCharacterModel);
}

bool CharacterComponent::isInForce() const
{
    // An open stage holds the settings back, except for the UI model; the context's switch holds
    // back both. No camera manager counts as no stage.
    const bool isOnStage = !useUIModel && AppFacade::cameraManager && AppFacade::cameraManager->isStageOpen();
    return !isOnStage && !WeatherContext::closeCharacterComponent;
}

void CharacterComponent::ApplyValue(const CharacterModel& model)
{
    if (!model.enabled || !isInForce()) return;
    const CharacterSettings& s = model.settings;
    // Remembered as the strength last written, which `UpdateNormal` compares with. The UI gets no
    // flashes.
    lightningStrength = useUIModel ? 0 : WeatherContext::lightningStrength;
    const float flash = s.lightningFactor * lightningStrength;

    const bool hasOwnLight = context->useCustomCharacterLight || CharacterLightController::instance().closeMode;
    // A factor of 0.5 at strength 0.6 makes a flash of 0.3, so an intensity of 1 becomes 1.3.
    // Characters with a light of their own skip this, but still get the ambient and reflection
    // below.
    if (WeatherSystem::instance().isShown() && !hasOwnLight) ApplyLightAndShadow(s, s.light * (s.intensity + flash));

    // From the second call on the mode is usually our own `Custom`; storing that would leave
    // `Reset` nothing to go back to.
    if (RenderSettings::ambientMode != AmbientMode::Custom) scenesAmbient = RenderSettings::ambientMode;
    RenderSettings::ambientMode = AmbientMode::Custom;
    RenderSettings::reflectionMode = ReflectionMode::Custom;
    RenderSettings::customReflection = envTex.Get(s.envPath);
    RenderSettings::reflectionIntensity = 1;
    ShaderGlobals::SetColor(Ids::CHARACTER_AMBIENT_COLOR, s.ambient);
    ShaderGlobals::SetColor(Ids::CHARACTER_ENVIRONMENT_SCALE, s.envScale);
    ShaderGlobals::SetColor(Ids::CHARACTER_SKIN_SCALE, s.skinColorScale);
    ShaderGlobals::SetColor(Ids::CHARACTER_GAME_SPEC_COLOR, s.skinSpecColor);
    ShaderGlobals::SetFloat(Ids::CHARACTER_GLOBA_EMISSION_SCALE, s.emissionScale);
    ShaderGlobals::SetFloat(Ids::CHARACTER_EYE_LIGHT_SCALE, s.eyeIntensity);
    ShaderGlobals::SetFloat(Ids::CHARACTER_LIGHTNING_STRENGTH, flash);
}

void CharacterComponent::ApplyLightAndShadow(const CharacterSettings& s, const Color& color) const
{
    CharacterLightController& controller = CharacterLightController::instance();
    // Both start at the weather's direction, and each branch below replaces one of them. Without a
    // custom rotation and without a light both stay.
    Vector3 fixedShadow = context->lightDir, unfixedShadow = context->lightDir;
    if (s.useCustomLightRotation > 0.5f) {
        unfixedShadow = s.customLightRotation * Vector3::Forward;
        controller.SetSceneAreaLightColor(color, unfixedShadow, 0);
    } else if (context->light) {
        const Vector3 lightDir = context->light->transform().forward();  // scripts may have turned it
        fixedShadow = controller.SetRuntimeCharacterLight(color, lightDir);
    }

    Vector3 shadowDir = s.disableShadowDirFix > 0.5f ? unfixedShadow : fixedShadow;
    // A custom shadow rotation overrides either direction. The switches are compared with a half,
    // so 0.6 counts as on.
    if (s.useCustomShadowRotation > 0.5f) shadowDir = s.customShadowRotation * Vector3::Forward;
    if (context->light) {
        context->light->useCustomShadowDirection = true;
        context->light->customShadowDirection = shadowDir;
    }
    controller.SetShadowDir(shadowDir);
}

void CharacterComponent::UpdateNormal(float deltaTime)
{
    if (!current.enabled || useUIModel || !WeatherSystem::instance().currentProfile) return;
    // Compares with the strength last written, not with the last frame's, so slow changes add up
    // until they pass the threshold. A step from 0.5 to 0.5005 alone is skipped.
    if (std::abs(lightningStrength - WeatherContext::lightningStrength) > 0.001f) ApplyValue(1);
}

void CharacterComponent::OnLightChanged()
{
    if (!useUIModel) ApplyValue(1);
}

void CharacterComponent::Reset()
{
    // If something else has changed the mode meanwhile, its choice is kept.
    if (RenderSettings::ambientMode == AmbientMode::Custom) RenderSettings::ambientMode = scenesAmbient;
    CharacterLightController::instance().SetSceneAreaLightColor(Color::White, {}, 0);  // people are lit like the scene
    CharacterLightController::instance().SetCharacterAmbient(Color::Black);
}

}
