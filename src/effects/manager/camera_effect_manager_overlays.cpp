/*
 * Starts, updates and stops the full-screen camera effects, from the screen crack and the water
 * ripple to blindness, vignette and glitch. The methods write values into settings objects through
 * Override and switch an effect with the active flag of its object. The crack and the ripple run
 * as coroutines that clear the flag themselves, whereas the others stay until they are called
 * again. Blindness and chromatic aberration also have update methods that move their values while
 * they are on. The crack's template and the blindness mask are loaded on demand and released when
 * their effect ends.
 */
#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/clip_player.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/ocean/focean_culling.h"
#include "render/environment/water/under_water_set.h"
#include "render/postprocess/effects/capture_effects.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/effects/sun_shafts.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/weather_lua.h"
#include "weather/weather_system.h"

namespace Draxen
{

using Manager::LoadSessionKey;
using PostProcessing::VignetteMode;

// ---- The crack and the ripple

void CameraEffectManager::PlayScreenCrushLoop()
{
    // A request during a running crack is dropped. The flag alone can't tell, because it lives in
    // the settings, while the object and the template are in use until the coroutine has ended.
    if (!crushSettings || !targetCamera || crushSettings->active || !crushCoroutine.finished()) return;
    if (!SharedAssets::LoadOnce(crushTemplate, PLANE_PATH))
        return GameLog::Error("CameraEffectManager.PlayScreenCrushLoop: {0} is missing", PLANE_PATH);
    const Transform& camera = targetCamera->transform();
    crushObj = Manager::ResourcesManager::ResInstantiate(crushTemplate);
    crushObj->transform().SetParent(camera.parent());

    if (const auto shards = crushObj->InChildren<ClipPlayer>()) {
        shards->Play();
        shards->transform().SetLocalScale({9, 9, 1});
        // The shards stand one unit in front of the camera and face back to it: with the camera at
        // z 0 looking along +z, they are at z 1 and look along -z.
        shards->transform().SetPositionAndRotation(camera.position() + camera.forward(),
                                                   Quaternion::LookRotation(-camera.forward(), camera.up()));
    }
    crushSettings->screenEffectObjRoot.Override(&crushObj->transform());
    crushSettings->active = true;
    crushObj->SetActive(false);  // the effect shows it, once it has its picture
    crushCoroutine = AppFacade::coroutineManager->BeginCoroutine(CrushEffectWaiting());
}

Routine CameraEffectManager::CrushEffectWaiting()
{
    constexpr float crushTime = 2;
    co_await EndOfFrame{};
    co_await WaitSeconds{crushTime};
    // The object and the template must go even if the settings have vanished during the wait, so
    // this comes before the check.
    EndScreenCrush();
    if (crushSettings) crushSettings->active = false;
}

/// Its material goes with the template.
void CameraEffectManager::EndScreenCrush()
{
    DestroyLater(crushObj.Get());
    // Emptying the member makes the next crack load the template again instead of using a released
    // one.
    SharedAssets::Unload(std::exchange(crushTemplate, nullptr));
}

void CameraEffectManager::PlayWaterWaveLoop()
{
    if (!waveSettings || waveSettings->active) return;
    waveSettings->active = true;
    AppFacade::coroutineManager->BeginCoroutine(WaveEffectWaiting());
}

Routine CameraEffectManager::WaveEffectWaiting()
{
    const Ref<PostProcessing::Wave> wave = waveSettings;  // a new view has another
    wave->distanceFactor.Override(30);
    wave->timeFactor.Override(30);
    wave->totalFactor.Override(0.8f);
    wave->waveWidth.Override(0.8f);
    wave->waveSpeed.Override(0.75f);
    // Without this reset, the 1.5 or more left by the previous ripple would end the loop below
    // before its first step.
    wave->progress.Override(0);
    const double start = Time::time;
    while (wave && wave->progress < 1.5f) {
        // Progress runs from -0.5 to 1.5, which takes two seconds: 0 s gives -0.5, 0.5 s gives 0
        // and 2 s gives 1.5, where the loop ends.
        wave->progress.Override(Time::time - start - 0.5f);
        co_await NextFrame{};
    }
    if (wave) wave->active = false;
}

// ---- Under water

void CameraEffectManager::SetUnderWater(bool enabled)
{
    using Weather::WeatherSystem;
    if (!underWaterSettings) return;
    UnderWaterSpace::UnderWaterSet::isUnderWater = enabled;
    FoceanCulling::ChangeOceanRend();
    // The context is asked for only once the weather system is ready; before that, the god ray is
    // skipped and the rest still switches.
    if (const auto fakeGodRay = WeatherSystem::ready() ? WeatherSystem::context().fakeGodRay : nullptr)
        fakeGodRay->SetGodRayEnable(enabled);
    underWaterSettings->active = sunShafts->active = enabled;
    sunShafts->enabled.Override(false);
    Weather::WeatherLua::SetUnderWater(enabled);
}

// ---- Blindness

void CameraEffectManager::PlayBlindness(Entites::Entity* target)
{
    if (!blindnessSettings) return;
    if (!blindnessMaskTex)
        blindnessMaskTex =
            AppFacade::resManager->LoadAsset<Texture>(ResShaderConst::BLINDNESS_MASK_TEX, LoadSessionKey::InvalidKey);
    // White stands in for a mask that failed to load. It is kept like a loaded one, so no new
    // attempt is made until StopBlindness has emptied the member.
    if (!blindnessMaskTex) blindnessMaskTex = Texture2D::white();
    blindnessSettings->maskTex.Override(blindnessMaskTex);
    // The target isn't remembered here, so StopBlindness must be given the same entity to undo
    // this.
    if (target) target->SetBlindnessBool();
    blindnessSettings->active = true;
    blindnessSettings->center.Override({0, 0, 1.5f, 1});
}

void CameraEffectManager::StopBlindness(Entites::Entity* target)
{
    if (!blindnessSettings) return;
    Ref<Texture> mask = std::exchange(blindnessMaskTex, nullptr);
    if (AppFacade::resManager && mask.Get() != Texture2D::white().Get())
        AppFacade::resManager->UnloadAsset(mask, LoadSessionKey::InvalidKey);
    blindnessSettings->maskTex.Override(nullptr);
    if (target) target->RestoreBlindnessBool();
    blindnessSettings->active = false;
}

void CameraEffectManager::SetSimpleBlindness(bool simple)
{
    if (blindnessSettings) blindnessSettings->useLowVersion.Override(simple);
}

// Must be called only while blindnessSettings exists, as it is used here without a check.
void CameraEffectManager::UpdateBlindnessScale()
{
    if (!blindnessSettings->active) return;
    const auto me = AppFacade::me();
    const bool isKnown = me && me->positionAgent && targetCamera;
    // The scale is a tenth of the distance between camera and player, so 10 units give 1. It falls
    // to 0 while either position is unknown.
    const float scale =
        isKnown ? 0.1f * Vector3::Distance(targetCamera->transform().position(), me->positionAgent->position()) : 0;
    blindnessSettings->cameraDistance.Override(scale);
    blindnessSettings->maskScale.Override(scale);
}

// ---- Vignette, chromatic aberration and glitch

void CameraEffectManager::SetVignette(bool enabled, float intensity, float smoothness, float roundness)
{
    if (!vignetteSettings) return;
    vignetteSettings->active = enabled;
    vignetteSettings->mode.Override(VignetteMode::Classic);
    vignetteSettings->intensity.Override(intensity);
    vignetteSettings->smoothness.Override(smoothness);
    vignetteSettings->roundness.Override(roundness);
}

void CameraEffectManager::SetVignetteColor(Color color, float colorInstensity)
{
    if (!vignetteSettings) return;
    vignetteSettings->color.Override(color);
    vignetteSettings->colorIntensity.Override(colorInstensity);
}

// Shares one settings object with SetVignette, so the last call decides the mode, and switching
// either kind off also switches off the other.
void CameraEffectManager::SetEyeVignette(bool enabled, float intensity)
{
    if (!vignetteSettings) return;
    vignetteSettings->active = enabled;
    vignetteSettings->mode.Override(VignetteMode::Eye);
    vignetteSettings->yIntensity.Override(intensity);
    vignetteSettings->width.Override(0.5f);
}

void CameraEffectManager::PlayChromaticAberration(bool enabled, float speed, float strength)
{
    if (!chromaticAberrationSettings) return;
    chromaticAberrationSettings->active = enabled;
    chromaticAberrationSettings->strength.Override(strength);
    chromaticAberrationSpeed = speed;
}

void CameraEffectManager::UpdateChromaticAberration(float deltaTime)
{
    if (!chromaticAberrationSettings->active) return;
    const float progress = chromaticAberrationSettings->progress;
    // Progress swings between about -1 and 1. The sign is set against progress rather than just
    // flipped, because a short frame may not bring it back inside: at 1.2 with speed 2 and a step
    // of 0.05 s it reaches 1.1, where a second flip would send it outwards again.
    if (std::abs(progress) >= 1) chromaticAberrationSpeed = std::copysign(chromaticAberrationSpeed, -progress);
    chromaticAberrationSettings->progress.Override(progress + deltaTime * chromaticAberrationSpeed);
}

void CameraEffectManager::SetGlitchEnabled(bool enabled)
{
    if (glitch) glitch->active = enabled;
}

void CameraEffectManager::SetGlitchIntensity(float intensity)
{
    if (!glitch) return;
    // Values outside 0 to 1 are cut, so 1.7 acts as 1. This doesn't switch the glitch on;
    // SetGlitchEnabled does.
    glitch->intensity.Override(Mathx::Clamp01(intensity));
    glitch->speed.Override(0.4f);
    glitch->blockLayerU.Override(12);
    glitch->blockLayerV.Override(12);
}

}
