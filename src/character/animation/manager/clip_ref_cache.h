#pragma once

#include "core/containers/ordered_map.h"
#include "core/containers/reference_count.h"
#include "host/object/object.h"

namespace Draxen::Manager
{

/// How many references one owner holds on each clip.
using ClipRefDict = std::unordered_map<Ref<AnimationClip>, int>;

/// The user that releases a clip, for log messages.
enum class ClipCacheReason : int { Timeline, AnimatorLoader, PlayableController, PetDrawCard, Preload };

/// The clips in use, by name. Those that nobody references stay until there are many, and then go a few at a time.
class ClipRefCache
{
public:
    // Seconds of game time.
    static constexpr float CACHE_FREE_INTERVAL = 17, UNLOAD_TICK_INTERVAL = 3, UNLOAD_CACHE_DELAY = 8;
    static constexpr int UNLOAD_COUNT_PER_TICK = 8;

    Ref<AnimationClip> TryGetClipCache(std::string_view name) const;
    void AddClipCache(std::string_view name, const Ref<AnimationClip>& clip, ClipRefDict& owner);  // ignores a missing clip
    void RemoveClipRef(const Ref<AnimationClip>& clip, ClipRefDict& owner, ClipCacheReason reason);

    void TryFreeCache(int freeSize);  // with more clips than that, marks the unreferenced ones
    void TryUnloadCache();
    void DebugPrint();

    int count() const { return clipCacheDict.Count(); }
    int aliveCount() const;  // those with references

private:
    OrderedMap<std::string, DZ::Utils::ReferenceCount<Ref<AnimationClip>>> clipCacheDict;
    std::unordered_map<int, std::string> clipIdToName;
    OrderedMap<std::string, float> toUnloadClipDict;  // when each was marked
    double lastFreeTime = 0, lastUnloadTime = 0, lastDebugPrint = 0;
};

}
