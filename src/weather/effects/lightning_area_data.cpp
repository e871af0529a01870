/*
 * Runs an area's lightning as a state machine, one step for each call of UpdateLightning. A wait
 * is rolled and counted down, a strike begins, and when its LightningPlayer is over the next wait
 * is rolled. The strike is advanced by LightningPlayer::Update; here its strength is merely read,
 * to set how bright the cloud is. A strike is left through EndStrike, whether it ran out or
 * StopLightning cut it short.
 */
#include "weather/effects/lightning_area_data.h"

#include "app/const/res_const.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "weather/effects/lightning_player.h"
#include "weather/weather_const.h"
#include "weather/weather_context.h"

namespace Draxen::Weather
{

// The cloud asks for its own copy of the material, since Strike and FollowStrike write this area's
// alpha and tint into it.
LightningAreaData::LightningAreaData()
    : lightningCloud(ResSceneConst::WEATHER_LIGHTNING_CLOUD_PATH, Backdrop::MaterialUse::OwnCopy)
{}

void LightningAreaData::UpdateLightning(float deltaTime)
{
    switch (state) {
        case LightningState::LightningStopped: return Wait(1);
        case LightningState::PrepareNewLightning: return Wait(generation.settings.interval.x);
        case LightningState::LightningPending:
            lightningCountdown -= deltaTime;
            if (lightningCountdown > 0) return;
            [[fallthrough]];
        case LightningState::PlayNewLightning: return Strike();
        case LightningState::LightningPlaying: return FollowStrike();
    }
}

void LightningAreaData::Wait(float atLeast)
{
    // With an interval of 5 to 20 seconds, the first strike after a stop comes within 1 to 20 and
    // a later one within 5 to 20.
    lightningCountdown = Random::Range(atLeast, generation.settings.interval.y);
    state = LightningState::LightningPending;
}

void LightningAreaData::Strike()
{
    const LightningGenerationSettings& s = generation.settings;
    const int count = Mathx::RoundToInt(Random::Range(s.numberRange.x, s.numberRange.y));
    lightningPlayer = LightningPlayer::PlayLightning(s.start, s.end, lightning, count);
    state = LightningState::LightningPlaying;

    lightningCloud.Prepare();
    if (!lightningCloud.object) return;
    lightningCloud.Show(true);
    lightningCloudRot = Quaternion::Euler(-90, Random::Range(0.0f, 360.0f), 0);
    lightningCloud.object->transform().SetPositionAndRotation(s.start.bounds.center, lightningCloudRot);
    lightningCloud.object->transform().SetLocalScale(Vector3::One * (s.lightningCloudSize * 1000));
    if (!lightningCloud.material) return;
    // Transparent until FollowStrike brings in the strength of the bolts.
    lightningCloud.material->SetFloat(Ids::ALPHA, 0);
    lightningCloud.material->SetColor(Ids::TINT_COLOR, s.lightningCloudColor);
}

void LightningAreaData::FollowStrike()
{
    const float strength = lightningPlayer->lightningStrength;
    if (lightningCloud.material) lightningCloud.material->SetFloat(Ids::ALPHA, strength);
    // Strike places the cloud in world space, so a moving scene needs it placed anew at each step.
    // While it is as good as invisible this is left out.
    if (lightningCloud.object && strength > 0.0001f && WeatherContext::movingScene)
        lightningCloud.object->transform().SetPositionAndRotation(
            WeatherContext::WorldToMovingSceneSpace(generation.settings.start.bounds.center),
            WeatherContext::WorldToMovingSceneSpace(lightningCloudRot));
    // LightningPlayer::DestroyAll sets isScraped too, so a strike that was ended from outside is
    // also closed here.
    if (lightningPlayer->isScraped) EndStrike(LightningState::PrepareNewLightning);
}

void LightningAreaData::EndStrike(LightningState next)
{
    lightningPlayer = nullptr;
    lightningCloud.Show(false);
    state = next;
}

void LightningAreaData::StopLightning()
{
    // Between strikes there is no player to stop.
    if (lightningPlayer) lightningPlayer->StopLightning();
    EndStrike(LightningState::LightningStopped);
}

void LightningAreaData::RelaseLightning()
{
    StopLightning();
    lightningCloud.Destroy();
}

void LightningAreaData::Describe(TypeBuilder<LightningAreaData>& t)
{
    t.Name("Draxen.Weather.LightningAreaData").Base<AreaObject>();
    t.Saved("generation", &LightningAreaData::generation);
    t.Saved("lightning", &LightningAreaData::lightning);
}

static const Registered<LightningAreaData> registered;

}
