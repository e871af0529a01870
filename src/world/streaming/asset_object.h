#pragma once

#include "host/jobs/entity_store.h"
#include "world/streaming/asset_lod.h"
#include "world/streaming/scene_asset_map.h"
#include "world/streaming/stream_components.h"

namespace Draxen::JobStream
{

class FSMSystem;

/// One placed asset. It chooses which of its variants shows, and swaps them at once or by a cross-fade.
class AssetObject : public Shared
{
public:
    const int id;
    const Stream::AssetInfo meta;
    const EntityId entity;

    /// The record must have passed `SceneAssetMap::FindFault`.
    AssetObject(FSMSystem& fsm, int id, const Stream::AssetInfo& info, int chunkId);
    void OnDestroy();  // with the scene, after its instances

    AssetState state() const { return EntityStore::Get<FSMComponent>(entity).state; }
    AssetLod& curLod() const { return *lods[curLv]; }

    // ---- The load system's work. With a cached template a load may finish within the call.
    void Load();
    void Unload();
    void RefreshLod();

    // ---- From the variants
    void OnAssetAsyncDone(AssetLod& lod);
    void OnAssetAsyncFailed(AssetLod& lod);
    void OnAssetAsyncCanceled();

    // ---- The state machine's actions
    void AsyncToLoaded();  // shows the variant that has arrived
    void UpdateLoaded();   // the same unless the level has gone back meanwhile
    void DiscardAsyncResult();
    void CancelLoad();
    void DestroyCurLod();
    void InterruptCrossFade();
    void DestroyCrossFadeObject();  // unless it is still in use

private:
    LodInfo& lodInfo() const { return EntityStore::Get<LodInfo>(entity); }
    uint8_t WantedLevel() const;
    void ApplyShaderLevel(AssetLod& lod);
    void EndLoadInVain();
    void AsyncToLoadedNoFade();
    void AsyncToLoadedCrossFade();
    void MakeReservedCurrent();
    void FinishCrossFade();

    FSMSystem& fsm;
    std::vector<Held<AssetLod>> lods;  // by level
    Ref<AssetLod> loadingLod;
    Ref<AssetLod> reserved;       // the one whose load ended last
    Ref<AssetLod> crossFadeLast;  // the one that fades out; on a first load, the one that fades in
    uint8_t curLv = 0;
};

}
