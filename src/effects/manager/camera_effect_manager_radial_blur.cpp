/*
 * Plays the radial blur in three ways: for the length of a camera clip, in a loop until it is
 * stopped, or with fixed values. All three share the single radialBlur object, so the methods take
 * care that the end of one doesn't switch off another. Clips have to be added with LoadCameraClip
 * before they can be played by name, and RemoveCameraClip gives them back.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "render/postprocess/radial_blur_fx.h"
#include "resources/resources_manager.h"

namespace Draxen
{

using Manager::LoadSessionKey;

void CameraEffectManager::SetRadialBlurAvailable(bool available)
{
    isRadialBlurAvailable = available;
    if (available) return;
    KillRadialBlur();
    KillRadialBlurLoop();
}

bool CameraEffectManager::MayBlur() const
{
    const bool isLimited = AppFacade::cameraManager && AppFacade::cameraManager->shakeLimitFovAndBlur;
    return radialBlur && isRadialBlurAvailable && !isLimited;
}

void CameraEffectManager::LoadCameraClip(std::string_view clipPath, std::string_view clipName)
{
    auto clip = AppFacade::resManager->LoadAsset<AnimationClip>(clipPath, clipName, LoadSessionKey::InvalidKey);
    if (!clip) return GameLog::Warn("Load Radial Blur Failed {0}", clipPath);
    // With no animation to hold the clip, nobody could release it later, so it goes back at once.
    // Otherwise it stays loaded until RemoveCameraClip.
    if (!cameraEffectAnim) return AppFacade::resManager->UnloadAsset(clip, LoadSessionKey::InvalidKey);
    cameraEffectAnim->AddClip(clip.Get(), clipName);
}

void CameraEffectManager::RemoveCameraClip(std::string_view clipName)
{
    const ClipState* const state = cameraEffectAnim ? cameraEffectAnim->State(clipName) : nullptr;
    if (!state) return;
    // The clip is taken out of the state first, because RemoveClip ends the state's hold on it and
    // the unload still needs it.
    Ref<AnimationClip> clip = state->clip;
    cameraEffectAnim->RemoveClip(clipName);
    AppFacade::resManager->UnloadAsset(clip, LoadSessionKey::InvalidKey);
}

bool CameraEffectManager::PlayRadialBlurClip(std::string_view key)
{
    KillRadialBlur();  // the end of a running blur would switch the new one off
    if (!cameraEffectAnim || !cameraEffectAnim->State(key)) return false;
    radialBlur->SetEnabled(true);
    cameraEffectAnim->PlayQueued(key, QueueMode::PlayNow);
    return true;
}

void CameraEffectManager::PlayRadialBlur(std::string_view key, float speed)
{
    if (!MayBlur() || isRadialBlurStatic) return;
    // Written as a negation so that NaN is refused too. A speed of 0 would make the division below
    // give an endless wait.
    if (!(speed > 0)) return GameLog::Error("CameraEffectManager.PlayRadialBlur: the speed {0} is not above 0", speed);
    if (!PlayRadialBlurClip(key)) return;
    const auto me = AppFacade::me();
    // The id is stored because the coroutine must be ended under the id it began with, even if the
    // player has changed since.
    radialBlurEntityId = me ? me->Id() : 0;
    // A clip of 1.5 s at speed 2 keeps the blur on for 0.75 s.
    radialBlurRoutine = AppFacade::coroutineManager->BeginEntityCoroutine(
        TimeRadialBlur(cameraEffectAnim->State(key)->length() / speed), radialBlurEntityId);
}

Routine CameraEffectManager::TimeRadialBlur(float seconds)
{
    co_await WaitSeconds{seconds};
    if (radialBlur) radialBlur->SetEnabled(false);
    // An empty handle tells KillRadialBlur that no timed blur is left, so it won't switch off a
    // blur that was started later in another way.
    radialBlurRoutine = {};
}

void CameraEffectManager::KillRadialBlur()
{
    if (!radialBlurRoutine) return;
    if (radialBlur) radialBlur->SetEnabled(false);
    AppFacade::coroutineManager->EndEntityCoroutine(std::exchange(radialBlurRoutine, {}), radialBlurEntityId);
}

// Starts no timer, so the blur stays on until KillRadialBlurLoop or another call switches it off.
void CameraEffectManager::PlayRadialBlurLoop(std::string_view key)
{
    if (MayBlur()) PlayRadialBlurClip(key);
}

void CameraEffectManager::KillRadialBlurLoop()
{
    if (radialBlur) radialBlur->SetEnabled(false);
    if (cameraEffectAnim) cameraEffectAnim->Stop();
}

void CameraEffectManager::PlayRadialBlurStatic(bool enabled, float strength, Vector2 movingCenter)
{
    // Switching off is possible even while the blur is unavailable; only switching on is refused.
    if (!radialBlur || (enabled && !isRadialBlurAvailable)) return;
    if (enabled) {
        KillRadialBlur();
        radialBlur->blurStrength = strength;
        radialBlur->movingCenter = movingCenter;
    }
    radialBlur->SetEnabled(enabled);
    // While this flag is set, PlayRadialBlur does nothing, since its timer would switch the static
    // blur off.
    radialBlur->activeFX = isRadialBlurStatic = enabled;
}

void CameraEffectManager::PlayRadialBlurStatic(bool enabled, float strength, float distance, float colorImpact, float mask,
                                               Vector2 movingCenter)
{
    // Stricter than the shorter overload, which ignores the camera's shake limit. Passing this
    // check also means that radialBlur exists for the writes below.
    if (enabled && !MayBlur()) return;
    PlayRadialBlurStatic(enabled, strength, movingCenter);
    if (!enabled) return;
    radialBlur->sampleDistance = distance;
    radialBlur->ColorImpact = colorImpact;
    radialBlur->radiusMask = mask;
}

}
