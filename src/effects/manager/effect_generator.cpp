/*
 * Holds the part of the generator that deals with its owner's life, the lookup of effects and
 * their visibility. An owner is attached with Setup, detached with OnOwnerDestroy, and Recycle
 * resets the counters and flags for another one. Changes to all effects go through ForEachEffect,
 * which keeps ended effects in the list until the outermost walk is over; RemoveAllPredicate then
 * drops them. Lookups search the same list by id or key.
 */
#include "effects/manager/effect_generator.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "entities/managers/entity_manager.h"
#include "entities/records/effect_item_info.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

namespace EffectMemId = Entites::EffectMemId;

void EffectGenerator::Setup(Transform* posProvider, Transform* positionParent)
{
    posSyncTransform = posProvider;
    // A second call only replaces the provider, and the existing root is kept. When a parent is
    // given, the provider must not be null, because the new root takes its position.
    if (positionRoot || !positionParent) return;
    positionRoot = &GameObject::Create("PositionRoot")->transform();
    positionRoot->SetParent(positionParent);
    positionRoot->SetPositionAndRotation(posSyncTransform->position(), Quaternion::Identity);
}

void EffectGenerator::SetOverridePosSync(const Ref<Referable>& asker, Transform* provider)
{
    provider ? overridePosSyncTransform.Ask(asker, provider) : overridePosSyncTransform.Withdraw(asker);
}

void EffectGenerator::OnOwnerDestroy(bool ignoreEffectLifetime)
{
    StopFrameFreeze();
    ForEachEffect([](EffectData& effect) {  // nobody else would, and what outlives the owner must end
        if (effect.currentSpeed <= 0) InnerChangeSingleEffect(effect, effect.defaultSpeed);
    });
    // entityId is cleared below, so a second call would overwrite the remembered id with 0 without
    // this check.
    if (!ownerDestroyed) destroyedEntityId = entityId;
    DestroyAllEffect(ignoreEffectLifetime);
    if (AppFacade::resManager) AppFacade::resManager->StopInstantiateById(ownerId);

    if (positionRoot) DestroyLater(&positionRoot->gameObject());
    posSyncTransform = positionRoot = nullptr;
    skeletonView = nullptr;
    modelView = nullptr;
    entityId = 0;
    ownerDestroyed = true;
}

void EffectGenerator::PrepareForReuse()
{
    destroyedEntityId = 0;
    ownerDestroyed = false;
}

void EffectGenerator::Recycle()
{
    ForEachEffect([this](EffectData& effect) { DestroyEffect(effect, Report::Never); });
    RestoreBlendSettings();
    PrepareForReuse();
    ownerId = 0;
    currentEffectId = 1;
    isVisible = true;
    isKeptHidden = false;
    isInFrameFreeze = false;
    effectLightParam = nullptr;
    effectLightTime = 0;
    // Ids still waiting to be reported belong to the previous owner and must not reach the scripts
    // under the next one.
    deadEffectGuidList.clear();
    eventCanGetEffectTrans.Clear();
}

Ref<Entites::Entity> EffectGenerator::owner() const
{
    return entityId != 0 && AppFacade::entityManager ? AppFacade::entityManager->GetEntity(entityId) : nullptr;
}

/// The last effect that still plays takes the place of each ended one.
void EffectGenerator::RemoveAllPredicate()
{
    hasEndedEffects = false;
    for (size_t i = 0; i < effects.size();) {
        if (effects[i]->hasEnded()) {
            // The index stays put, because the effect swapped in hasn't been checked yet. With A,
            // B, C, D, where B and D have ended, D moves to B's place, is found ended too, and C
            // replaces it, leaving A, C. Indices and order change, so this must not run while a
            // Walk exists.
            std::swap(effects[i], effects.back());
            effects.pop_back();
        } else {
            ++i;
        }
    }
}

// ---- Queries

template <class K, class T>
static EffectData* FirstWith(const std::vector<Held<EffectData>>& effects, K EffectData::* member, const T& value)
{
    // With several matches the first in the list wins, which needn't be the oldest, since removal
    // reorders the list. Effects that have ended but are not yet removed are found as well.
    const auto found = std::ranges::find_if(effects, [&](const auto& effect) { return (*effect).*member == value; });
    return found == effects.end() ? nullptr : found->Get();
}

template <class K, class T>
static std::vector<Ref<Transform>> InstancesWith(const std::vector<Held<EffectData>>& effects, K EffectData::* member,
                                                 const T& value)
{
    std::vector<Ref<Transform>> instances;
    for (const Held<EffectData>& effect : effects) {
        if ((*effect).*member == value) instances.push_back(effect->effectTrans);
    }
    return instances;
}

bool EffectGenerator::HasEffect(std::string_view key) const
{
    return FirstWith(effects, &EffectData::key, key);
}

Held<EffectData> EffectGenerator::GetEffectDataById(int instanceId) const
{
    return FirstWith(effects, &EffectData::effectId, instanceId);
}

Ref<Transform> EffectGenerator::GetEffectTransform(int instanceId) const
{
    const EffectData* effect = FirstWith(effects, &EffectData::effectId, instanceId);
    // Null means either that there is no such effect or that its instance isn't there; HasEffect
    // tells these apart by key.
    return effect ? effect->effectTrans : nullptr;
}

Ref<Transform> EffectGenerator::GetEffectTransformByKey(std::string_view key) const
{
    const EffectData* effect = FirstWith(effects, &EffectData::key, key);
    return effect ? effect->effectTrans : nullptr;
}

std::vector<Ref<Transform>> EffectGenerator::GetAllEffectTransform(int instanceId) const
{
    return InstancesWith(effects, &EffectData::effectId, instanceId);
}

std::vector<Ref<Transform>> EffectGenerator::GetAllEffectTransformsByKey(std::string_view key) const
{
    return InstancesWith(effects, &EffectData::key, key);
}

// ---- Visibility

void EffectGenerator::KeepHidden(bool hidden)
{
    // The flag must be set first, since SetAllVisible reads it. Ending the hold shows all effects,
    // even if HideAllEffects was called before it.
    isKeptHidden = hidden;
    SetAllVisible(!hidden);
}

void EffectGenerator::SetAllVisible(bool visible)
{
    visible = visible && !isKeptHidden;
    isVisible = visible;
    ForEachEffect([&](EffectData& effect) { SetEffectVisibleByKey(effect, visible, EffectVisibleKey::Custom); });
}

void EffectGenerator::SetEffectVisibleByKey(EffectData& effect, bool visible, EffectVisibleKey key)
{
    // Effects marked neverHide refuse only hiding; a request to show them still passes.
    if (!effect.IsValid() || (!visible && effect.effectInfo->Flag(EffectMemId::neverHide))) return;
    const bool staysBehind = effect.mountType == EffectMountType::Local || effect.mountType == EffectMountType::World;
    // Skill effects that are mounted locally or in the world keep their visibility, whoever asks.
    if (effect.skillEffectType != 0 && staysBehind) return;
    if (key != EffectVisibleKey::Custom && key != EffectVisibleKey::EffectView)
        return GameLog::Warn("SetEffectVisibleByKey key {0} not support", static_cast<int>(key));

    // Each key owns one bit, and the effect shows only when both are set. Hiding by Custom turns 3
    // into 2, and hiding by EffectView then gives 0. Showing by Custom gives 1, still hidden,
    // until EffectView brings back 3.
    const uint32_t bit = 1u << static_cast<int>(key);
    effect.visible = visible ? effect.visible | bit : effect.visible & ~bit;
    // The bits are already stored here, so a request that comes before the instance has loaded
    // isn't lost.
    if (!effect.effectTrans || effect.effectTrans->gameObject().activeSelf() == effect.IsVisible()) return;
    if (effect.IsVisible() && effect.needLight) SetEffectLight(effect.effectTrans->gameObject());  // hiding put it out
    effect.effectTrans->gameObject().SetActive(effect.IsVisible());
}

}
