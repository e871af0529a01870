/*
 * Keeps loaded clips by name with a shared reference count, next to the record that each owner
 * keeps of its own references. Adding a clip raises both counts and releasing it lowers both, but
 * a clip that falls to zero stays in the cache. It leaves in two timed steps: one pass marks
 * unreferenced clips, a later one drops those whose mark is old enough. Adding a clip again in
 * between takes its mark away.
 */
#include "character/animation/manager/clip_ref_cache.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

// Indexed by the value of `ClipCacheReason`, so both lists must keep the same order: PetDrawCard
// is 3 in each.
static constexpr const char* clipCacheReasons[] = {"Timeline", "AnimatorLoader", "PlayableController", "PetDrawCard", "Preload"};

static bool IsUnloadingForbidden()
{
    return AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_FORBID_UNLOAD_CLIP);
}

Ref<AnimationClip> ClipRefCache::TryGetClipCache(std::string_view name) const
{
    const auto* entry = clipCacheDict.Find(std::string(name));
    return entry ? entry->refObj() : nullptr;
}

void ClipRefCache::AddClipCache(std::string_view clipName, const Ref<AnimationClip>& clip, ClipRefDict& owner)
{
    if (!clip) return;
    const std::string name(clipName);
    if (auto* entry = clipCacheDict.Find(name); entry && entry->refObj())
        entry->IncRef();
    else
        clipCacheDict.Set(name, DZ::Utils::ReferenceCount(clip));  // also in place of a destroyed one, which nobody can release
    clipIdToName.emplace(clip.Id(), name);
    // A mark left behind would let `TryUnloadCache` drop the clip although it is in use again.
    toUnloadClipDict.Remove(name);
    ++owner[clip];
}

void ClipRefCache::RemoveClipRef(const Ref<AnimationClip>& clip, ClipRefDict& owner, ClipCacheReason reason)
{
    if (!clip) return;
    // The owner's record is checked first, so a surplus release never lowers the count that other
    // owners rely on.
    const auto held = owner.find(clip);
    if (held == owner.end()) {
        if (!IsUnloadingForbidden())
            GameLog::Error("RemoveClipCache Error {0}, clip {1}", clipCacheReasons[static_cast<int>(reason)], clip->name);
        return;
    }
    if (--held->second < 1) owner.erase(held);

    const auto name = clipIdToName.find(clip.Id());
    if (name == clipIdToName.end()) return;
    if (auto* entry = clipCacheDict.Find(name->second)) entry->DecRef();
}

void ClipRefCache::TryFreeCache(int freeSize)
{
    if (count() <= freeSize || Time::time - lastFreeTime <= CACHE_FREE_INTERVAL) return;
    lastFreeTime = Time::time;
    for (const auto& [name, entry] : clipCacheDict) {
        // A clip that is already marked keeps its first time, so repeated passes don't prolong its
        // delay.
        if (!entry.HasRef()) toUnloadClipDict.TryAdd(name, Time::time);
    }
}

void ClipRefCache::TryUnloadCache()
{
    if (Time::time - lastUnloadTime <= UNLOAD_TICK_INTERVAL) return;
    lastUnloadTime = Time::time;
    int unloaded = 0;
    for (const auto& [name, markTime] : toUnloadClipDict) {
        // A clip marked at 100 seconds can go once the time is past 108, at the next tick that has
        // room for it.
        if (Time::time - markTime <= UNLOAD_CACHE_DELAY) continue;
        const Ref<AnimationClip> clip = TryGetClipCache(name);
        clipIdToName.erase(clip.Id());
        const auto me = AppFacade::me();
        // In a dungeon, without a main player or with unloading forbidden, only the records go and
        // the asset itself isn't unloaded.
        if (me && !me->inDungeon && !IsUnloadingForbidden()) AssetBundleEx::UnloadAsset(clip.Get());
        clipCacheDict.Remove(name);
        toUnloadClipDict.Remove(name);
        if (++unloaded == UNLOAD_COUNT_PER_TICK) break;
    }
}

int ClipRefCache::aliveCount() const
{
    int alive = 0;
    for (const auto& [name, entry] : clipCacheDict) alive += entry.HasRef();
    return alive;
}

void ClipRefCache::DebugPrint()
{
    constexpr float debugInterVal = 8;  // seconds
    if (Time::time - lastDebugPrint < debugInterVal) return;
    lastDebugPrint = Time::time;
    for (const auto& [name, entry] : clipCacheDict)
        GameLog::Debug("{0} {1} {2}", name, entry.refObj() ? entry.refObj()->name : "null", entry.GetRefCount());
    GameLog::Debug("=========print AnimationClipCache========, count: {0} aliveCount:{1}", count(), aliveCount());
}

}
