/*
 * Keeps the strikes that are playing and advances them together. PlayLightning builds the bolts
 * from pooled renderers and puts the strike in lightningTasks, whose reference keeps it alive when
 * the caller drops its own. Update adds the time to each strike, sums the strengths and removes
 * those that are over. The bolts return to the pool together, once the last has gone dark or when
 * StopLightning is called. Thunder runs apart in a coroutine, which can outlast the bolts unless
 * StopLightning ends it.
 */
#include "weather/effects/lightning_player.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "app/coroutine_manager.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

#include <algorithm>

namespace Draxen::Weather
{

static std::vector<Held<LightningPlayer>> lightningTasks;
static Ref<LightningAsset> defaultLightning;

static const LightningProceduralModel& DefaultModel()
{
    static const LightningProceduralModel withoutAsset;
    // Loaded at first use and again after DestroyAll. If loading fails, the model's built-in
    // defaults serve, and the next call tries again.
    if (!defaultLightning)
        defaultLightning = WeatherUtils::TryLoadResources<LightningAsset>(ResSceneConst::WEATHER_DEFAULT_LIGHTNING_MODEL);
    return defaultLightning ? defaultLightning->model : withoutAsset;
}

static int GetRandomSeed()
{
    return Mathx::RoundToInt(Time::sinceSceneLoad() * 1000);
}

static Vector3 PointOf(Vector3 point)
{
    return point;
}

// Called anew for each bolt, so the bolts of one strike between boxes get different ends.
static Vector3 PointOf(const OrientedBounds& box)
{
    return box.RandomPoint();
}

template <class Place>
Held<LightningPlayer> LightningPlayer::Strike(const Place& start, const Place& end, const LightningProceduralModel& model,
                                              int count)
{
    if (count > MaxBolts) GameLog::Error("[WeatherSystem] A strike has at most {0} bolts, not {1}", MaxBolts, count);
    const Vector3 cameraPos = WeatherSystem::context().cameraPos;
    // Milliseconds since the scene was loaded, one more for each bolt: a strike at 12.345 seconds
    // uses 12345, 12346 and so on, so its bolts differ. Being unsigned, it can be counted up
    // without overflow.
    auto seed = static_cast<uint32_t>(GetRandomSeed());
    const Held<LightningPlayer> player = Make<LightningPlayer>();
    // Too large a count is logged and cut to MaxBolts. With zero or less the strike has no bolts
    // and is over at its first update.
    for (int i = 0; i < std::min(count, MaxBolts); ++i) {
        const Vector3 from = PointOf(start), to = PointOf(end);
        player->lightnings.push_back(LightningRenderer::GetTemporary());
        player->lightnings.back().BuildLightning(from, to, model, static_cast<int>(seed++), cameraPos);
    }
    lightningTasks.push_back(player);
    return player;
}

Held<LightningPlayer> LightningPlayer::PlayLightning(Vector3 start, Vector3 end, int count)
{
    return PlayLightning(start, end, DefaultModel(), count);
}

Held<LightningPlayer> LightningPlayer::PlayLightning(Vector3 start, Vector3 end, const LightningProceduralModel& model, int count)
{
    return Strike(start, end, model, count);
}

Held<LightningPlayer> LightningPlayer::PlayLightning(const OrientedBounds& start, const OrientedBounds& end, int count)
{
    return PlayLightning(start, end, DefaultModel(), count);
}

Held<LightningPlayer> LightningPlayer::PlayLightning(const OrientedBounds& start, const OrientedBounds& end,
                                                     const LightningProceduralModel& model, int count)
{
    const Held<LightningPlayer> player = Strike(start, end, model, count);
    if (model.settings.audioOn && AppFacade::coroutineManager) {
        const float delay = Random::Range(model.settings.audioDelay.x, model.settings.audioDelay.y);
        player->audioDelay = AppFacade::coroutineManager->BeginCoroutine(PlayAudio(start.bounds.center, delay));
    }
    return player;
}

Routine LightningPlayer::PlayAudio(Vector3 pos, float delay)
{
    // Position and delay are the coroutine's own copies, so it needs nothing from the strike while
    // it waits.
    co_await WaitSeconds{delay};
    Audio::RuntimeManager::PlayOneShot(WeatherConst::THUNDER_AUDIO_EVENT, pos);
}

void LightningPlayer::StopLightning()
{
    ReleaseBolts();
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(audioDelay);
    audioDelay = {};
    isScraped = true;
    // Comes last because the list may hold the last reference to this strike; no member may be
    // touched after it.
    std::erase(lightningTasks, this);
}

void LightningPlayer::ReleaseBolts()
{
    for (const LightningRenderer& bolt : lightnings) LightningRenderer::ReleaseTemporary(bolt);
    lightnings.clear();
}

float LightningPlayer::Update(float deltaTime)
{
    float strength = 0;
    for (const Held<LightningPlayer>& player : lightningTasks) strength += player->UpdateLightning(deltaTime);
    std::erase_if(lightningTasks, [](const Held<LightningPlayer>& player) { return player->isScraped; });
    return strength;
}

float LightningPlayer::UpdateLightning(float deltaTime)
{
    lightningTime += deltaTime;
    lightningStrength = 0;
    // Over unless a bolt still shows. Bolts that finish early stay with the strike, hidden, until
    // the last one is done.
    isScraped = true;
    for (const LightningRenderer& bolt : lightnings) {
        float strength = 0;
        if (bolt.DrawLightning(lightningTime, strength)) isScraped = false;
        lightningStrength += strength;
    }
    if (isScraped) ReleaseBolts();
    return lightningStrength;
}

void LightningPlayer::DestroyAll()
{
    // The list is emptied first, since StopLightning erases from it and would upset a loop over
    // it. The exchanged copy keeps the strikes alive meanwhile.
    for (const Held<LightningPlayer>& player : std::exchange(lightningTasks, {})) player->StopLightning();
    // Has to follow the loop above, which puts the bolts of running strikes into the pool.
    while (LightningRenderer::ReduceLightningPool()) {}
    defaultLightning = nullptr;
    WeatherContext::lightningStrength = 0;
}

void LightningAsset::Describe(TypeBuilder<LightningAsset>& t)
{
    t.Name("Draxen.Weather.LightningAsset").Base<DataAsset>();
    t.Saved("model", &LightningAsset::model);
}

static const Registered<LightningAsset> registered;

}
