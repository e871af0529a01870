#include "entities/player/entity_player.h"

#include "app/app_facade.h"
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
    if ((isInRide && !isMainPlayer()) || IsJumping() || isFly || InFreeFly() || AppFacade::cameraManager->IsInFPD()) return;
    if (!inCombat) {
        const Held<EntityPlayer> self = this;  // the scripts are asked for the effects, and may destroy it
        PlayFootstepEffects(right);
        if (isInRide || isTornDown()) return;
    }
    PlayFootSound();
}

void EntityPlayer::PlayFootstepEffects(int right)
{
    const auto manager = AppFacade::footstepsManager;
    const auto* steps =
        specialFootsteps ? &*specialFootsteps : manager->GetFootstepInfo(manager->GetMaterialIDWithWeather(materialId), isInRide);
    if (!steps) return;
    const std::string key = isInRide ? steps->rideFx : right == 1 ? steps->rightFx : steps->leftFx;
    for (const Held<EffectItemInfo>& item : GetFootStepInfo(key)) {
        if (isTornDown()) return;
        item->shareMem->SetInt(EffectMemId::effectGuid, EffectItemInfo::NO_GUID);
        item->useRideTrans = isInRide;
        item->rideTrans = isInRide ? GetFootstepRideTrans(right) : nullptr;
        if (item->rideTrans && !MoveUtil::CheckGetRideTransHeight(item->rideTrans->position())) return;
        if (item->Flag(EffectMemId::goMode) || !manager->EmitFootStep(item.Get(), GetEffectGenerator().Get()))
            PlayEffect(key, item.Get(), false);
    }
}

void EntityPlayer::SetSpecialFootsteps(bool isSpecial, int soundKey, std::string_view effectLeft, std::string_view effectRight)
{
    specialFootsteps.reset();
    if (!isSpecial) return;
    auto& steps = specialFootsteps.emplace(Manager::FootstepsManager::Footsteps{});
    steps.leftFx = effectLeft;
    steps.rightFx = effectRight;
    steps.surface = static_cast<float>(soundKey);
}

/// On ground without a record the parameters keep their values.
void EntityPlayer::RefreshGroundAudioParams(NameMap<float>& params) const
{
    const auto* steps = AppFacade::footstepsManager->GetFootstepInfo(materialId, false);
    if (!steps) return;
    params["Surface"] = steps->surface;
    params["ft_Rain"] = Weather::WeatherContext::underRain() ? 1.1f : 0.1f;
    params["ft_Snow"] = Weather::WeatherContext::coverSnow() ? 1.1f : 0.1f;
    params["3P"] = isMainPlayer() ? 0.8f : 1.1f;
}

void EntityPlayer::PlayJump()
{
    if (!AppFacade::footstepsManager) return;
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
