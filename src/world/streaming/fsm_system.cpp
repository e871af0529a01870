/*
 * Moves the placed assets through their streaming states. A scan compares each asset's state with
 * its ranges and fires events; the handler looks up the pair of state and event, runs the side
 * effects and makes the transition, which also keeps the count of each state. The scan then
 * rebuilds the work lists from the resulting states, and the load system takes entries from their
 * ends. Each arrival in LOADED checks whether the pending request now has all the loads that it
 * waits for.
 */
#include "world/streaming/fsm_system.h"

#include "core/game_log.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/load_system.h"
#include "world/streaming/stream_manager.h"

#include <algorithm>

namespace Draxen::JobStream
{

using enum AssetState;
using enum AssetEvent;

namespace
{

constexpr size_t SortedFrom = 100;  // shorter lists are through in a few frames anyway

// Packs a pair into one integer that can serve as a case label. The event fits in the low eight
// bits: state 3 with event 2 gives 3 * 256 + 2 = 770. Listing a pair twice doesn't compile.
constexpr int On(AssetState state, AssetEvent event)
{
    return static_cast<int>(state) << 8 | static_cast<int>(event);
}

std::string_view NameOf(AssetEvent event)
{
    // The order must follow the enum, whose value is the index. A value past the end throws.
    constexpr std::array names{"PREPARE_LOAD", "PREPARE_UNLOAD", "ASYNC_DONE", "ASYNC_FAILED", "ASYNC_CANCEL", "CLEAR_ASSET"};
    return names.at(static_cast<size_t>(event));
}

EntityQuery BaseGroups()
{
    return EntityQuery::Of<DistanceInfo, LayerBase>();
}

EntityQuery NormalGroups()
{
    return EntityQuery::Of<DistanceInfo>().Without<LayerBase>();
}

/// Calls `visit(state, objId, extra records...)` for each asset. With `dueLayers`, other layers are skipped.
template <class... Extra, class F>
void RunOnGroup(const EntityQuery& query, const TickIntervalManager* dueLayers, F visit)
{
    query.EachBlock([&](const EntityBlock& block) {
        // A block belongs to one layer, so a layer that isn't due is skipped with a single test.
        if (dueLayers && !dueLayers->CheckChunkDirty(block.value())) return;
        const auto states = block.Column<FSMComponent>();
        const auto ids = block.Column<ObjectConfig>();
        // Gathers the extra columns into one pack of spans, so that each row can pass its element
        // of every column. With no extra types the pack is empty.
        const auto visitRows = [&](std::span<Extra>... extra) {
            for (size_t i = 0; i < states.size(); ++i) visit(states[i].state, ids[i].objId, extra[i]...);
        };
        visitRows(block.Column<Extra>()...);
    });
}

}

std::string_view NameOf(AssetState state)
{
    constexpr std::array names{"INIT", "LOADING", "ASYNC", "LOADED", "CROSSFADE", "UNLOADING"};
    return names.at(static_cast<size_t>(state));
}

// Events come first and the lists second, so an asset that has just gone to LOADING is already
// listed in the same scan.
void FSMSystem::FsmScan()
{
    const TickIntervalManager* const dueLayers = &stream.tickInterMgr;
    RunOnGroup(BaseGroups(), dueLayers, [&](AssetState state, const int& id) {
        // Assets of the base layer are loaded whatever their distance, and no range sends them
        // away again.
        if (state == INIT) FireEvent(PREPARE_LOAD, id);
    });
    RunOnGroup<RangeInfo>(NormalGroups(), dueLayers, [&](AssetState state, const int& id, const RangeInfo& range) {
        // An asset between the two ranges gets no event and keeps its state, so small movements at
        // a border don't load and unload it in turn.
        if (state == INIT || state == UNLOADING) {
            if (range.inLoadRange) FireEvent(PREPARE_LOAD, id);
        } else if (range.outUnloadRange) {
            FireEvent(PREPARE_UNLOAD, id);
        }
    });
    CollectLists();
}

void FSMSystem::CollectLists()
{
    // Must be read before the lists are cleared. Leftover entries may belong to layers that aren't
    // due, and those would be lost unless all layers are visited again.
    const bool hasWork =
        !loadingListBase.empty() || !loadingListNormal.empty() || !unloadingList.empty() || !refreshLodList.empty();
    const TickIntervalManager* const dueLayers = hasWork ? nullptr : &stream.tickInterMgr;  // the work may be of any layer
    ClearLists();
    RunOnGroup<LodInfo>(BaseGroups(), dueLayers, [&](AssetState state, const int& id, const LodInfo& lod) {
        if (state == LOADING) loadingListBase.push_back(id);
        if (state == LOADED && lod.CheckLodChanged()) refreshLodList.push_back(id);
    });
    RunOnGroup<LodInfo, DistanceInfo>(NormalGroups(), dueLayers,
                                      [&](AssetState state, const int& id, const LodInfo& lod, const DistanceInfo& info) {
                                          if (state == INIT) return;
                                          if (state == LOADING) loadingListNormal.push_back({id, Mathx::ToInt(info.distance)});
                                          if (state == UNLOADING) unloadingList.push_back(id);
                                          if (state == LOADED && lod.CheckLodChanged()) refreshLodList.push_back(id);
                                      });
    // The order and the totals below matter only to a request; otherwise the totals of the last
    // one stay.
    if (!stream.IsRequestPending()) return;

    // Farthest first, because work is taken from the end: of 300, 15 and 120 metres the list
    // becomes 300, 120, 15, and 15 is loaded first.
    if (loadingListNormal.size() >= SortedFrom) std::ranges::sort(loadingListNormal, std::greater(), &WaitingLoad::distance);
    baseLoadAllCount = static_cast<int>(loadingListBase.size());
    // A request doesn't wait for everything: with the limit at 800, 1000 waiting loads count as
    // 800.
    normalLoadAllCount = std::min(LoadSystem::NON_BASE_SYNC_LOAD_LIMIT, static_cast<int>(loadingListNormal.size()));
}

void FSMSystem::ClearLists()
{
    loadingListBase.clear();
    loadingListNormal.clear();
    unloadingList.clear();
    refreshLodList.clear();
}

// An event that the state doesn't expect changes nothing, and is logged only if the stream manager
// asks for it.
void FSMSystem::FireEvent(AssetEvent event, int objId)
{
    AssetObject& object = stream.GetAssetObjectById(objId);
    if (!Handle(event, object) && stream.enableDupplicateError)
        GameLog::Error("asset state error state {0} | event {1} | id {2}", NameOf(object.state()), NameOf(event), objId);
}

bool FSMSystem::Handle(AssetEvent event, AssetObject& object)
{
    switch (On(object.state(), event)) {
        case On(INIT, PREPARE_LOAD): TransTo(LOADING, object); break;
        // The asset was only waiting in a list, so there is no load to cancel.
        case On(LOADING, PREPARE_UNLOAD): TransTo(INIT, object); break;

        case On(ASYNC, PREPARE_UNLOAD):
            // The cancel fires ASYNC_CANCEL from inside, which may already have moved the asset to
            // INIT. The transition below then goes from INIT to INIT and leaves the counts as they
            // were.
            object.CancelLoad();
            TransTo(INIT, object);
            break;
        case On(ASYNC, ASYNC_DONE):
            // The state changes first, so that a transition made inside AsyncToLoaded starts from
            // LOADED and isn't overwritten afterwards.
            TransTo(LOADED, object);
            object.AsyncToLoaded();
            break;
        case On(ASYNC, ASYNC_FAILED):
            object.DiscardAsyncResult();
            TransTo(INIT, object);
            break;
        case On(ASYNC, ASYNC_CANCEL): TransTo(INIT, object); break;
        case On(ASYNC, CLEAR_ASSET): object.CancelLoad(); break;

        case On(LOADED, PREPARE_UNLOAD):
            object.CancelLoad();
            TransTo(UNLOADING, object);
            break;
        // A loaded asset can have another variant on its way. Its arrival or failure leaves the
        // state at LOADED.
        case On(LOADED, ASYNC_DONE): object.UpdateLoaded(); break;
        case On(LOADED, ASYNC_FAILED): object.DiscardAsyncResult(); break;
        // Expected, since the cancels in this state fire it; accepting it here keeps them from
        // being logged as errors.
        case On(LOADED, ASYNC_CANCEL): break;
        case On(LOADED, CLEAR_ASSET):
            object.CancelLoad();
            object.DestroyCurLod();
            break;

        case On(CROSSFADE, PREPARE_UNLOAD):
        case On(CROSSFADE, ASYNC_CANCEL):
            // The fade is stopped before the object that takes part in it is destroyed.
            object.InterruptCrossFade();
            object.DestroyCrossFadeObject();
            object.CancelLoad();
            TransTo(UNLOADING, object);
            break;
        case On(CROSSFADE, ASYNC_DONE):
            object.InterruptCrossFade();
            object.DestroyCrossFadeObject();
            TransTo(LOADED, object);
            object.UpdateLoaded();
            break;
        case On(CROSSFADE, CLEAR_ASSET):
            object.InterruptCrossFade();
            object.DestroyCrossFadeObject();
            object.CancelLoad();
            object.DestroyCurLod();
            break;

        // The instance hasn't been unloaded yet, so coming back into range needs no new load.
        case On(UNLOADING, PREPARE_LOAD): TransTo(LOADED, object); break;
        case On(UNLOADING, CLEAR_ASSET): object.DestroyCurLod(); break;

        default: return false;
    }
    return true;
}

void FSMSystem::TransTo(AssetState to, AssetObject& object)
{
    const AssetState from = std::exchange(EntityStore::Get<FSMComponent>(object.entity).state, to);
    ++stateCountAll[static_cast<size_t>(to)];
    --stateCountAll[static_cast<size_t>(from)];
    // Must precede OnLoaded, which compares this counter. A return from UNLOADING isn't counted,
    // as nothing was loaded.
    if (from == ASYNC && to == LOADED && sameSceneExtraLoaded >= 0) ++sameSceneExtraLoaded;  // not at the end of its fade
    if (to == LOADED) OnLoaded();
}

void FSMSystem::OnLoaded()
{
    // With 40 base and 25 other loads awaited, the notice goes out once the count is 65. After a
    // teleport the count starts from zero, so assets loaded before it don't satisfy the request.
    if (!stream.IsRequestPending() || GetLoadedCount() < GetLoadingAll()) return;
    stream.InvokeBaseLayerLoadDone();
    sameSceneExtraLoaded = -1;
}

void FSMSystem::ResetStateCount(int init)
{
    // The first entry is INIT and takes the whole number; the other entries become zero. A
    // negative number counts as zero.
    stateCountAll = {std::max(init, 0)};
    sameSceneExtraLoaded = -1;
    baseLoadAllCount = normalLoadAllCount = 0;
    ClearLists();
}

}
