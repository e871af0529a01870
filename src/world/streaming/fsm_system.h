#pragma once

#include "world/streaming/stream_components.h"

#include <array>
#include <vector>

namespace Draxen::JobStream
{

class AssetObject;
class StreamManager;

enum class AssetEvent : uint8_t { PREPARE_LOAD, PREPARE_UNLOAD, ASYNC_DONE, ASYNC_FAILED, ASYNC_CANCEL, CLEAR_ASSET };

/// The state machine of the placed assets, with the lists of work that the load system takes from.
class FSMSystem
{
public:
    struct WaitingLoad {
        int objId;
        int distance;  // metres
    };

    // Object ids. Work is taken from the end.
    std::vector<int> loadingListBase, unloadingList, refreshLodList;
    std::vector<WaitingLoad> loadingListNormal;

    std::array<int, static_cast<size_t>(AssetState::Count)> stateCountAll{};
    int sameSceneExtraLoaded = -1;                     // loads since a teleport; -1 while they aren't counted
    int baseLoadAllCount = 0, normalLoadAllCount = 0;  // the loads that the request waits for

    explicit FSMSystem(StreamManager& stream) : stream(stream) {}

    void FsmScan();  // turns the ranges of the layers just evaluated into events, and rebuilds the lists

    /// A cancel fires `ASYNC_CANCEL` from inside the event that caused it.
    void FireEvent(AssetEvent event, int objId);
    void TransTo(AssetState to, AssetObject& object);

    int CountOf(AssetState state) const { return stateCountAll[static_cast<size_t>(state)]; }
    int loadedAll() const { return CountOf(AssetState::LOADED); }
    int asyncCount() const { return CountOf(AssetState::ASYNC); }
    int GetLoadedCount() const { return sameSceneExtraLoaded >= 0 ? sameSceneExtraLoaded : loadedAll(); }
    int GetLoadingAll() const { return baseLoadAllCount + normalLoadAllCount; }

    void ResetStateCount(int init);  // for a scene of so many assets; drops the work of the last one
    void EnableSameSceneExtraLoaded() { sameSceneExtraLoaded = 0; }

private:
    bool Handle(AssetEvent event, AssetObject& object);  // false when the state doesn't expect the event
    void OnLoaded();
    void CollectLists();
    void ClearLists();

    StreamManager& stream;
};

std::string_view NameOf(AssetState state);

}
