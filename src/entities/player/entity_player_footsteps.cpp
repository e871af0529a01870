/*
 * Turns a player's steps, jumps and landings into effects and sounds. PlayFootsteps filters out
 * steps that shouldn't show, plays effects through PlayFootstepEffects when out of combat, and
 * leaves the sound to PlayFootSound. Jumps and falls instead fill audio parameters from the ground
 * under materialId and pass them on with weightLevel.
 */
#include "entities/player/entity_player.h"

#include "app/app_facade.h"
#include "app/const/sound.h"
#include "audio/audio_manager.h"
#include "camera/camera_manager.h"
#include "effects/manager/effect_generator.h"
#include "entities/records/effect_item_info.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "render/quality/quality_manager.h"
#include "weather/weather_context.h"

namespace Draxen::Entites
{

using Utility::MoveUtil;

void EntityPlayer::PlayFootsteps(int right)
{
    if (!AppFacade::footstepsManager || !AppFacade::qualityManager || AppFacade::qualityManager->LowDeviceMode()) return;
    // Mounted steps count for the main player only, and nobody leaves steps in the air or while
    // the camera is in FPD.
    if ((isInRide() && !isMainPlayer()) || IsJumping() || isFly() || InFreeFly() || AppFacade::cameraManager->IsInFPD()) return;
    if (!inCombat) {
        const Held<EntityPlayer> self = this;  // the scripts are asked for the effects, and may destroy it
        PlayFootstepEffects(right);
        // Out of combat a rider gets effects but no step sound from here.
        if (isInRide() || isTornDown()) return;
    }
    PlayFootSound();
}

void EntityPlayer::PlayFootstepEffects(int right)
{
    const auto manager = AppFacade::footstepsManager;
    // Special footsteps replace the ground's record altogether. Otherwise the material is first
    // adjusted for the weather, then looked up for riding or walking.
    const auto* steps = specialFootsteps ? &*specialFootsteps
                                         : manager->GetFootstepInfo(manager->GetMaterialIDWithWeather(materialId), isInRide());
    if (!steps) return;
    // Only 1 means the right foot; other values count as left. On a mount both feet share one
    // effect.
    const std::string key = isInRide() ? steps->rideFx : right == 1 ? steps->rightFx : steps->leftFx;
    for (const Held<EffectItemInfo>& item : GetFootStepInfo(key)) {
        // Asked again for each item, since playing the one before may have torn the player down.
        if (isTornDown()) return;
        item->PrepareStep(isInRide(), isInRide() ? GetFootstepRideTrans(right) : nullptr);
        // A mount's foot that fails the height check ends the step, including the items still to
        // come.
        if (item->rideTrans && !MoveUtil::CheckGetRideTransHeight(item->rideTrans->position())) return;
        // Items with goMode are played directly. The rest are offered to the manager first, and
        // PlayEffect takes over when it doesn't emit them.
        if (item->Flag(EffectMemId::goMode) || !manager->EmitFootStep(item.Get(), GetEffectGenerator().Get()))
            PlayEffect(key, item.Get(), false);
    }
}

void EntityPlayer::SetSpecialFootsteps(bool isSpecial, int soundKey, std::string_view effectLeft, std::string_view effectRight)
{
    // Starting from nothing means that switching off returns to the ground's record, and switching
    // on keeps no value of an earlier special set.
    specialFootsteps.reset();
    if (!isSpecial) return;
    auto& steps = specialFootsteps.emplace(Manager::FootstepsManager::Footsteps{});
    steps.leftFx = effectLeft;
    steps.rightFx = effectRight;
    steps.surface = static_cast<float>(soundKey);
}

float EntityPlayer::WeatherAudioParam(bool on)
{
    return on ? GameConst::FOOTSTEP_PARAM_VALUE_WEATHER_ON : GameConst::FOOTSTEP_PARAM_VALUE_WEATHER_OFF;
}

/// On ground without a record the parameters keep their values.
void EntityPlayer::RefreshGroundAudioParams(NameMap<float>& params) const
{
    // Uses the plain material, not the one adjusted for weather, because rain and snow are passed
    // as parameters of their own.
    const auto* steps = AppFacade::footstepsManager->GetFootstepInfo(materialId, false);
    if (!steps) return;
    params[GameConst::FOOTSTEP_PARAM_NAME_SURFACE] = steps->surface;
    params[GameConst::FOOTSTEP_PARAM_NAME_WEATHER_RAIN] = WeatherAudioParam(Weather::WeatherContext::underRain());
    params[GameConst::FOOTSTEP_PARAM_NAME_WEATHER_SNOW] = WeatherAudioParam(Weather::WeatherContext::coverSnow());
    params[GameConst::AUDIO_3P_PARAM_NAME] =
        isMainPlayer() ? GameConst::AUDIO_3P_PARAM_VALUE_1P : GameConst::AUDIO_3P_PARAM_VALUE_3P;
}

void EntityPlayer::PlayJump()
{
    if (!AppFacade::footstepsManager) return;
    // Jumps and falls have separate maps, so on ground without a record each repeats its own last
    // values. Both maps start out empty.
    RefreshGroundAudioParams(jumpAudioParams);
    AppFacade::audioManager->PlayJumpSound(weightLevel, positionAgent->position(), jumpAudioParams);
}

void EntityPlayer::PlayFall()
{
    if (!AppFacade::footstepsManager) return;
    RefreshGroundAudioParams(fallAudioParams);
    AppFacade::audioManager->PlayFallSound(weightLevel, positionAgent->position(), fallAudioParams);
}

}
