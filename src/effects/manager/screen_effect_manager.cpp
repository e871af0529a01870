/*
 * Shows full-screen effects through the main player's effect generator and remembers up to two of
 * them in layers. PlayEffect chooses the layer, clears it if the newcomer may replace what plays,
 * and fills it with what Start returns. Start fades the effect in and, if its time is limited,
 * leaves StopAfter running, which comes back through StopEffect. StopEffect fades out and ends in
 * KillEffect, which empties the layer and stops the effect through the player.
 */
#include "effects/manager/screen_effect_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "effects/components/playback/effect_fade.h"
#include "effects/manager/effect_generator.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/effect_item_info.h"
#include "host/object/describe.h"

namespace Draxen
{

using Entites::EffectItemInfo;
namespace EffectMemId = Entites::EffectMemId;

constexpr int NoPriority = -1;

std::vector<const Type*> ScreenEffectManager::GetDeps()
{
    // Start hands its timers to this manager.
    return {&typeOf<Manager::CoroutineManager>};
}

bool ScreenEffectManager::ScreenEffectData::isPlaying() const
{
    return effect && !effect->hasEnded();
}

bool ScreenEffectManager::PlayEffect(std::string_view key, EffectItemInfo* effect)
{
    const std::string ownKey(key);
    if (effect && effect->shareMem) {
        const int priority = effect->Int(EffectMemId::priority);
        Layer& layer = priority == NoPriority ? basicLayer : additiveLayer;
        if (layer && layer->isPlaying()) {
            // With priority 5 playing in the additive layer, 4 is refused and 5 or 6 replaces it.
            // A refusal isn't logged, unlike a failed start.
            if (priority == NoPriority || priority < layer->priority) return false;
            // The old effect goes before the new one has started, so a failed start leaves the
            // layer empty.
            KillEffect(layer->key);
        }
        if (Layer started = Start(ownKey, *effect)) {
            layer = std::move(started);
            return true;
        }
    }
    if (GameLog::ErrorEnabled()) GameLog::LogError(TAG, "Invalid screen effect! " + ownKey);
    return false;
}

ScreenEffectManager::Layer ScreenEffectManager::Start(const std::string& key, EffectItemInfo& effect)
{
    const auto me = AppFacade::me();
    const Held<Game::EffectGenerator> generator = me ? me->GetEffectGenerator() : nullptr;
    if (!generator) return std::nullopt;
    const int id = generator->PlayEffect(key, &effect, true, true);
    const Held<Game::EffectData> played = generator->GetEffectDataById(id);
    if (!played || !played->effectTrans) {
        // The template may still be loading for another effect. This one must not show later, when no layer would end it.
        for (int times = 0; times < 2; ++times) generator->StopEffectById(id, true);  // the second doesn't wait for the load
        return std::nullopt;
    }

    const auto fade = ComponentEx::GetOrAddComponent<Utility::EffectFade>(*played->effectTrans);
    const float fadeInTime = effect.Float(EffectMemId::fadeinTime), lastTime = effect.Float(EffectMemId::lastTime);
    fade->Play(0, 1, fadeInTime, nullptr);
    // A lastTime of 3 with a fade-in of 0.5 begins the fade-out after 3.5 seconds. Zero or less
    // sets no timer here.
    if (lastTime > 0) AppFacade::coroutineManager->BeginCoroutine(StopAfter(played, lastTime + fadeInTime));
    return ScreenEffectData{key, played, fade, effect.Int(EffectMemId::priority), effect.Float(EffectMemId::fadeoutTime)};
}

// The Ref comes by value so that the coroutine's frame keeps its own; a reference could dangle
// once Start has returned.
Routine ScreenEffectManager::StopAfter(Ref<Game::EffectData> effect, float seconds)
{
    co_await WaitSeconds{seconds};
    if (effect && !effect->hasEnded()) StopEffect(effect->key);  // a later effect of that key has a timer of its own
}

void ScreenEffectManager::StopEffect(std::string_view key)
{
    for (Layer* layer : {&basicLayer, &additiveLayer}) {
        if (!*layer || (*layer)->key != key) continue;
        // May run only when the fade ends, after this method has returned. It holds the layer's
        // address, not its contents, and looks again, since the layer may have been emptied
        // meanwhile.
        const auto kill = [this, layer] {
            if (*layer) KillEffect((*layer)->key);
        };
        ScreenEffectData& shown = **layer;
        if (!shown.isPlaying() || !shown.fadeCtrl || !shown.fadeCtrl->IsActiveAndEnabled())  // a hidden fade would never end
            kill();
        else if (!std::exchange(shown.isFadingOut, true))  // its timer may run out meanwhile
            shown.fadeCtrl->Play(1, 0, shown.fadeOutTime, kill);
    }
}

void ScreenEffectManager::KillEffect(std::string_view key)
{
    const std::string wanted(key);  // it may be a layer's own
    for (Layer* layer : {&basicLayer, &additiveLayer}) {
        if (!*layer || (*layer)->key != wanted) continue;
        // Emptied before the calls below, so that whatever comes back here from them finds nothing
        // left to kill, and an exception can't leave the layer occupied.
        const ScreenEffectData killed = *std::exchange(*layer, std::nullopt);
        try {
            if (killed.isPlaying()) {
                if (killed.fadeCtrl) killed.fadeCtrl->ResetFade();
                killed.effect->effectFade = nullptr;  // the generator would show it again, to fade it once more
            }
            AppFacade::me()->StopEffect(wanted, true);
        } catch (const std::exception& error) {
            GameLog::DevError("ScreenEffectManager.KillEffect error {0}", error.what());
        }
    }
}

void ScreenEffectManager::KillAllEffect()
{
    if (basicLayer) KillEffect(basicLayer->key);
    // Checked only now, because the first call empties both layers when they hold the same key.
    if (additiveLayer) KillEffect(additiveLayer->key);
}

void ScreenEffectManager::Describe(TypeBuilder<ScreenEffectManager>& t)
{
    t.Name("ScreenEffectManager").Base<DZ::Core::BaseManager>();
    t.Method("PlayEffect", &ScreenEffectManager::PlayEffect);
    t.Method("StopEffect", &ScreenEffectManager::StopEffect);
    t.Method("KillEffect", &ScreenEffectManager::KillEffect);
    t.Method("KillAllEffect", &ScreenEffectManager::KillAllEffect);
}

static const Registered<ScreenEffectManager> registered;

}
