/*
 * Updates the generators once a frame and drops each when it has no more to do. A generator asks
 * CheckCanAddSkillEffect before it loads a skill effect, reports it with OnAddSkillEffect once it
 * has an instance, and with OnDeleteSkillEffect when it ends. Casts are turned away at that first
 * question, while a hit over the limit gets in and pushes out the oldest. Stopping that one leads
 * back through its entity into a generator, so the budgets are brought up to date first.
 */
#include "effects/manager/effect_manager.h"

#include "app/app_facade.h"
#include "app/const/scene_objects.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/effect_item_info.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::EffectGenerator;

void EffectManager::Init()
{
    if (worldEffectRoot) return;
    // A root that exists already is taken over, so that there is no second one. Only a root made
    // here is marked to survive scene loads.
    Ref<GameObject> root = GameObject::Find(GameConst::WORLD_EFFECT_ROOT);
    if (!root) {
        root = GameObject::Create(GameConst::WORLD_EFFECT_ROOT);
        Scenes::KeepAcrossLoads(root.Get());
    }
    worldEffectRoot = &root->transform();
}

void EffectManager::CommonUpdate()
{
    for (const auto& [ownerId, generator] : generators) {
        // Each generator is guarded by itself, and the release check stands outside the guard.
        // That check may remove the current entry, so the loop depends on OrderedMap allowing
        // removal during a walk.
        Guarded("EffectGenerator.CommonUpdate Error ", [&] { generator->CommonUpdate(); });
        ReleaseIfDone(ownerId, *generator);
    }
}

template <class T>
static void GiveBack(NoCaseMap<Ref<T>>& cache)
{
    for (auto& [path, asset] : cache) {
        // Uses the same session key as LoadOnce. If the resources manager is gone already, the
        // references are merely dropped.
        if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);
    }
    cache.clear();
}

// Effects end while their generators are still in the map, since ending them can lead back here.
// The budgets are emptied after that, and the limits return to their defaults of 20 casts and 6
// hits.
void EffectManager::Destroy()
{
    for (const auto& [ownerId, generator] : generators) {
        generator->DestroyAllEffect(true);
        generator->Recycle();
    }
    generators.Clear();
    casts = hits = {};
    limits = {};
    GiveBack(path2Texture);
    GiveBack(path2Material);
}

// ---- Generators

Held<EffectGenerator> EffectManager::CreateGenerator(int ownerId)
{
    Held<EffectGenerator>& generator = generators[ownerId];
    // An existing generator is made ready again instead of replaced, so handles to it stay good.
    if (!generator) generator = Make<EffectGenerator>();
    generator->ownerId = ownerId;
    generator->PrepareForReuse();
    return generator;
}

Held<EffectGenerator> EffectManager::GetGenerator(int id) const
{
    return generators.Get(id);
}

void EffectManager::OnOwnerDestroy(int generatorId, bool ignoreEffectLifetime)
{
    // This handle keeps the generator alive if scripts cause its removal from the map during the
    // call.
    const Held<EffectGenerator> generator = GetGenerator(generatorId);
    if (!generator) return;
    generator->OnOwnerDestroy(ignoreEffectLifetime);
    ReleaseIfDone(generatorId, *generator);
}

void EffectManager::ClearGeneratorsOnChangeScene()
{
    const auto me = AppFacade::me();
    // Without a main player this is 0. The loop skips generators with a destroyedEntityId of 0
    // anyway, so then no destroyed entity is spared.
    const uint32_t mainPlayerId = me ? me->id : 0;
    for (const auto& [ownerId, generator] : generators) {
        if (generator->destroyedEntityId == 0 || generator->destroyedEntityId == mainPlayerId) continue;
        generator->DestroyAllEffect(true);
        ReleaseIfDone(ownerId, *generator);
    }
}

// Needs the owner gone and no effect left. The last condition guards against scripts that have
// already removed the generator or put another under the same id, which must not be thrown out in
// its place.
void EffectManager::ReleaseIfDone(int ownerId, EffectGenerator& generator)
{
    if (!generator.ownerDestroyed || !generator.IsEmpty() || GetGenerator(ownerId) != &generator) return;
    generator.Recycle();
    generators.Remove(ownerId);
}

// ---- Skill effects

void EffectManager::Budget::Add(uint32_t entityId, SkillEffectInfo effect)
{
    std::vector<SkillEffectInfo>& effects = byEntity[entityId];
    // Effects that share an id take one place together: the entry is renewed and count stays the
    // same.
    if (const auto known = std::ranges::find(effects, effect.effectId, &SkillEffectInfo::effectId); known != effects.end()) {
        *known = effect;
    } else {
        effects.push_back(effect);
        ++count;
    }
}

void EffectManager::Budget::Remove(uint32_t entityId, int effectId)
{
    // count falls by what was really erased, so removing an unknown or already removed effect
    // changes nothing.
    if (auto* effects = byEntity.Find(entityId))
        count -= static_cast<int>(std::erase_if(*effects, [&](SkillEffectInfo each) { return each.effectId == effectId; }));
}

void EffectManager::Budget::RemoveAll(uint32_t entityId)
{
    if (const auto* effects = byEntity.Find(entityId)) count -= static_cast<int>(effects->size());
    byEntity.Remove(entityId);
}

void EffectManager::InitMaxSkillEffect(int maxCast, int maxHit, bool isPlayImportantInUpperLimit)
{
    limits = {maxCast, maxHit, isPlayImportantInUpperLimit};
}

// Only asks and counts nothing. At the default limit the cast that finds 19 plays and the one that
// finds 20 is refused, unless it is important and the limits let such effects through. Effects
// still loading are not counted yet, so casts.count can go past the limit.
bool EffectManager::CheckCanAddSkillEffect(int effectType, const Entites::EffectItemInfo& effectInfo) const
{
    const bool mayBeRefused = IsSkillCastEffect(effectType) && effectType <= 9;  // type 1: 11, 21 and so on always play
    if (!mayBeRefused || casts.count < limits.casts) return true;
    return limits.playImportantInUpperLimit && effectInfo.Flag(Entites::EffectMemId::isImportant);
}

void EffectManager::OnAddSkillEffect(int effectType, uint32_t entityId, int effectId)
{
    // Casts get the time 0, because only hits are ever compared by age. Type 12 is a hit, while 13
    // lands among the casts.
    if (!IsSkillHitEffect(effectType)) return casts.Add(entityId, {effectId, 0});
    if (hits.count >= limits.hits) return StopOverMaxHitEffect(entityId, effectId);
    hits.Add(entityId, {effectId, Time::time});
}

/// The new effect takes the oldest one's place before that is stopped, because scripts hear of the stop.
void EffectManager::StopOverMaxHitEffect(uint32_t newEntityId, int newEffectId)
{
    uint32_t oldestEntityId = 0;
    SkillEffectInfo oldest;
    for (const auto& [entityId, effects] : hits.byEntity) {
        for (const SkillEffectInfo& effect : effects) {
            // An oldestEntityId of 0 means that none was found yet. On equal times the first one
            // met stays: of 3.0, 1.5 and 1.5 the second is chosen.
            if (oldestEntityId != 0 && oldest.time <= effect.time) continue;
            oldestEntityId = entityId;
            oldest = effect;
        }
    }
    // At a limit of 6 the count goes from 6 to 5 and back to 6. When the old effect later reports
    // its own end, its entry is gone and nothing is subtracted twice.
    hits.Remove(oldestEntityId, oldest.effectId);
    hits.Add(newEntityId, {newEffectId, Time::time});
    if (oldestEntityId == 0 || !AppFacade::entityManager) return;
    if (const auto entity = AppFacade::entityManager->GetEntity(oldestEntityId)) entity->StopEffectById(oldest.effectId, true);
}

void EffectManager::OnDeleteSkillEffect(int effectType, uint32_t entityId, int effectId)
{
    (IsSkillHitEffect(effectType) ? hits : casts).Remove(entityId, effectId);
}

void EffectManager::OnDeleteAllEffect(uint32_t entityId)
{
    hits.RemoveAll(entityId);
    casts.RemoveAll(entityId);
}

// ---- Assets

template <class T>
static Ref<T> LoadOnce(NoCaseMap<Ref<T>>& cache, std::string_view path)
{
    const auto cached = cache.find(path);
    // An entry whose object no longer exists is not used, and the asset is loaded anew. A failed
    // load is not stored, so the next call tries again.
    if (cached != cache.end() && cached->second) return cached->second;
    const Ref<T> loaded = AppFacade::resManager->LoadAsset<T>(path, LoadSessionKey::InvalidKey);
    if (loaded && !cache.emplace(path, loaded).second)
        GameLog::Error("EffectManager: the cached object and the one from the resources manager differ: {0}", path);
    return loaded;
}

Ref<Texture> EffectManager::LoadTexture(std::string_view path)
{
    return LoadOnce(path2Texture, path);
}

Ref<Material> EffectManager::LoadMaterial(std::string_view path)
{
    return LoadOnce(path2Material, path);
}

void EffectManager::Describe(TypeBuilder<EffectManager>& t)
{
    // The texts are the names under which these methods are registered, separate from the C++
    // names, so renaming one here does not rename the other.
    t.Name("Draxen.Manager.EffectManager").Base<DZ::Core::BaseManager>();
    t.Method("InitMaxSkillEffect", &EffectManager::InitMaxSkillEffect);
    t.Method("ClearGeneratorsOnChangeScene", &EffectManager::ClearGeneratorsOnChangeScene);
    t.Method("LoadTexture", &EffectManager::LoadTexture);
    t.Method("LoadMaterial", &EffectManager::LoadMaterial);
}

static const Registered<EffectManager> registered;

}
