/*
 * Plays, stops and finds an entity's effects, and handles its sound. Effect calls fetch the
 * generator anew through `GetEffectGenerator` and become harmless no-ops or empty answers when
 * there is none. Sound goes to the audio manager, and `InitAnimAudio` turns two Lua tables into
 * the native maps for animation audio.
 */
#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/entity.h"
#include "host/animation/clip_player.h"
#include "host/scene/game_object.h"
#include "script/lua_table.h"

namespace Draxen::Entites
{

using Audio::AudioManager;

// Null when there is no effect manager, so a caller has to test the result before using it. The
// `Held` result is kept in a local for the length of each call.
Held<Game::EffectGenerator> Entity::GetEffectGenerator() const
{
    return AppFacade::effectManager ? AppFacade::effectManager->GetGenerator(effectGeneratorId) : nullptr;
}

bool Entity::IsEffectGeneratorAvailable() const
{
    return static_cast<bool>(GetEffectGenerator());
}

int Entity::PlayEffect(std::string_view key, EffectItemInfo* effect, bool newId)
{
    const auto generator = GetEffectGenerator();
    // Without a generator the id returned is 0.
    return generator ? generator->PlayEffect(key, effect, newId, false) : 0;
}

void Entity::StopEffect(std::string_view key, bool reclaim)
{
    if (const auto generator = GetEffectGenerator()) generator->StopEffect(key, reclaim);
}

void Entity::StopEffectById(int effectId, bool reclaim)
{
    if (const auto generator = GetEffectGenerator()) generator->StopEffectById(effectId, reclaim);
}

Ref<Transform> Entity::GetEffectByKey(std::string_view key) const
{
    const auto generator = GetEffectGenerator();
    return generator ? generator->GetEffectTransformByKey(key) : nullptr;
}

// An empty optional means that there is no generator, which a caller can tell apart from a list
// with no effects in it.
std::optional<Entity::Transforms> Entity::GetAllEffects(int instanceId) const
{
    const auto generator = GetEffectGenerator();
    if (!generator) return std::nullopt;
    return generator->GetAllEffectTransform(instanceId);
}

std::optional<Entity::Transforms> Entity::GetAllEffectsByKey(std::string_view key) const
{
    const auto generator = GetEffectGenerator();
    if (!generator) return std::nullopt;
    return generator->GetAllEffectTransformsByKey(key);
}

void Entity::PauseAllEffect(bool pause)
{
    const auto generator = GetEffectGenerator();
    if (!generator) return;
    // Pausing sets the speed to 0 and leaves the effects in place; resuming calls
    // `RestoreEffectSpeed` instead of assuming a speed of 1.
    if (pause)
        generator->ChangeEffectSpeed(0);
    else
        generator->RestoreEffectSpeed();
}

void Entity::ShowEffect()
{
    if (const auto generator = GetEffectGenerator()) generator->KeepHidden(false);
}

void Entity::HideEffect()
{
    if (const auto generator = GetEffectGenerator()) generator->KeepHidden(true);
}

void Entity::PlayEffectAnim(std::string_view key, std::string_view anim)
{
    // Both the effect and its clip player may be missing, and either case ends the call quietly.
    const Ref<Transform> effect = GetEffectByKey(key);
    if (!effect) return;
    if (const auto player = effect->gameObject().GetComponent<ClipPlayer>()) player->Play(anim);
}

void Entity::SetEffectSkillYDir(float yDir)
{
    if (const auto generator = GetEffectGenerator()) generator->SetEffectSkillYDir(id, yDir, skillYDirVersionId);
}

// ---- Sound

int Entity::PlayAudioBind(std::string_view audio)
{
    // The main player's sounds are requested under a type of their own.
    const int type = isMainPlayer() ? AudioManager::SE_TYPE_MAIN_PLAYER : AudioManager::SE_TYPE_NORMAL;
    return AppFacade::audioManager->PlayAudioBind(audio, positionAgent.Get(), 0, nullptr, type);
}

void Entity::InitAnimAudio(LuaTable* indexData, LuaTable* prefabAudioData)
{
    // Both tables are required: if either is null, the former maps stay. Empty tables are accepted
    // and clear them.
    if (!indexData || !prefabAudioData) return;

    // A value of the wrong type throws, and leaves the former tables as they are.
    decltype(audioIndexDict) events;
    for (const auto& [audioId, event] : indexData->ToDictTable()) events[audioId.As<int>()] = event.As<std::string>();
    decltype(prefabAnimAudioDict) templates;
    for (const auto& [prefab, table] : prefabAudioData->ToDictTable()) {
        // Taken before the inner loop, so a prefab with an empty table still gets an entry. A
        // table such as {a = {[1] = 10}} yields `templates["a"][1]` equal to 10.
        auto& replacements = templates[prefab.As<std::string>()];
        for (const auto& [from, to] : table.As<Held<LuaTable>>()->ToDictTable()) replacements[from.As<int>()] = to.As<int>();
    }
    // Both maps are replaced only after all conversions have succeeded, so they change together.
    audioIndexDict = std::move(events);
    prefabAnimAudioDict = std::move(templates);
}

}
