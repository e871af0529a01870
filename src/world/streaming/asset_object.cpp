/*
 * Keeps one placed asset showing the variant that its distance calls for. The wanted levels are
 * read from the asset's entity; Load and RefreshLod request a variant, whose outcome comes back
 * through the OnAssetAsync methods and goes as an event to the state machine, whose actions show
 * or discard it. curLv names the shown variant, loadingLod the one on its way and reserved the
 * last to end. The entity holds the state and the levels, so it is destroyed after the variants.
 */
#include "world/streaming/asset_object.h"

#include "core/game_log.h"
#include "render/environment/culling/visibility_runtime.h"
#include "world/streaming/async_utils.h"
#include "world/streaming/chunk_helper.h"
#include "world/streaming/crossfade_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/position_system.h"
#include "world/streaming/stream_utils.h"

#include <limits>

namespace Draxen::JobStream
{

using Stream::AssetInfo;

namespace
{

constexpr size_t MaxLevel = 2;  // distances choose no coarser one

template <class... Own>
int ArchetypeWith()
{
    return EntityStore::CreateArchetype<ObjectConfig, DistanceConfig, LodConfig, DistanceInfo, LodInfo, FSMComponent, Own...>();
}

template <int... layers>
std::array<int, sizeof...(layers) + 1> ArchetypesByLayer()
{
    // The position is the layer number: 0 is the base layer without range data, and each from 1 on
    // carries its layer's tag and range.
    return {ArchetypeWith<LayerBase>(), ArchetypeWith<LayerTag<layers>, RangeConfig, RangeInfo>()...};
}

template <class T>
float ScaledRange(const std::vector<T>& ranges, size_t index)
{
    // With a scale of 1.5 and a single range of 40, index 0 gives 60 and index 1 the largest
    // float, for a step that does not exist.
    return index < ranges.size() ? PositionSystem::totalScale * static_cast<float>(ranges[index])
                                 : std::numeric_limits<float>::max();
}

EntityId CreateEntity(int id, const AssetInfo& info, int chunkId)
{
    static const auto archeTypes = ArchetypesByLayer<1, 2, 3, 4, 5, 6>();
    const int layer = Stream::ChunkHelper::GetChunkType(chunkId);
    const EntityId entity = EntityStore::Create(archeTypes.at(static_cast<size_t>(layer)));
    EntityStore::SetBlockValue(entity, layer);
    EntityStore::Set(entity, ObjectConfig{id});
    EntityStore::Set(entity, DistanceConfig{info.center, chunkId});
    EntityStore::Set(entity, LodConfig{info.bounding, ScaledRange(info.lodRanges, 0), ScaledRange(info.lodRanges, 1),
                                       ScaledRange(info.shaderLods, 0), ScaledRange(info.shaderLods, 1)});
    // The base archetype has no RangeConfig to write to.
    if (layer != Stream::ChunkConfig::CHUNK_TYPE_BASE)
        EntityStore::Set(entity, RangeConfig{PositionSystem::totalScale * static_cast<float>(info.loadRange), info.important});
    return entity;
}

/// The shader gets simpler no later than the mesh does.
AssetInfo WithShaderLevelsAligned(AssetInfo info)
{
    // Mesh ranges 30 and 80 turn shader ranges 50 and 60 into 30 and 80. The first can only
    // shrink, while the second is replaced.
    if (!info.lodRanges.empty()) info.shaderLods[0] = std::min(info.shaderLods[0], static_cast<float>(info.lodRanges[0]));
    if (info.lodRanges.size() > 1) info.shaderLods[1] = static_cast<float>(info.lodRanges[1]);
    return info;
}

}

AssetObject::AssetObject(FSMSystem& fsm, int id, const AssetInfo& info, int chunkId)
    : id(id), meta(WithShaderLevelsAligned(info)), entity(CreateEntity(id, meta, chunkId)), fsm(fsm)
{
    lods.push_back(Make<AssetLod>(*this, 0, meta.assetId));
    // Range i leads to level i + 1 with lodAssets[i], so two ranges make three variants.
    for (size_t i = 0; i < std::min(meta.lodRanges.size(), MaxLevel); ++i)
        lods.push_back(Make<AssetLod>(*this, static_cast<int>(i) + 1, meta.lodAssets[i]));
    VisibilityRuntime::RegisterVisibilityObject(meta.ocObjId);
}

void AssetObject::OnDestroy()
{
    VisibilityRuntime::UnregisterVisibilityObject(meta.ocObjId);
    lods.clear();
    EntityStore::Destroy(entity);
}

uint8_t AssetObject::WantedLevel() const
{
    // An asset with two variants answers level 2 with 1, its coarsest.
    return std::min(lodInfo().assetLodLv, static_cast<uint8_t>(lods.size() - 1));
}

void AssetObject::Load()
{
    curLv = WantedLevel();
    lodInfo().MarkLodUpdated();
    // Set, like the state, before the request, as a template at hand can bring OnAssetAsyncDone
    // within it.
    loadingLod = &curLod();
    fsm.TransTo(AssetState::ASYNC, *this);
    AsyncUtils::LoadAssetAsync(*loadingLod);
}

void AssetObject::Unload()
{
    DestroyCurLod();
    fsm.TransTo(AssetState::INIT, *this);
}

void AssetObject::RefreshLod()
{
    lodInfo().MarkLodUpdated();
    if (loadingLod) return;
    AssetLod& wanted = *lods[WantedLevel()];
    // The variant fading out still has its instance, so a load request would be ignored and
    // loadingLod would stay set. FinishCrossFade asks again.
    const bool isFadingOut = crossFadeLast && wanted.assetId() == crossFadeLast->assetId();
    if (wanted.assetId() != curLod().assetId() && !isFadingOut) {
        loadingLod = &wanted;
        AsyncUtils::LoadAssetAsync(wanted);
    }
    if (!ended() && !loadingLod) ApplyShaderLevel(curLod());  // a new instance may have ended the scene
}

void AssetObject::ApplyShaderLevel(AssetLod& lod)
{
    lodInfo().lastShaderLodLv = lodInfo().shaderLodLv;
    lod.RefreshRenderState(lodInfo().lastShaderLodLv);
}

/// Keeps the shown variant. The layer's next evaluation requests the wanted level again.
void AssetObject::EndLoadInVain()
{
    loadingLod = nullptr;
    lodInfo().MarkLodOutdated();
}

void AssetObject::OnAssetAsyncDone(AssetLod& lod)
{
    loadingLod = nullptr;
    // The event's actions read this, so it is set first.
    reserved = &lod;
    fsm.FireEvent(AssetEvent::ASYNC_DONE, id);
}

void AssetObject::OnAssetAsyncFailed(AssetLod& lod)
{
    EndLoadInVain();
    reserved = &lod;
    fsm.FireEvent(AssetEvent::ASYNC_FAILED, id);
}

void AssetObject::OnAssetAsyncCanceled()
{
    EndLoadInVain();
    fsm.FireEvent(AssetEvent::ASYNC_CANCEL, id);
}

void AssetObject::DiscardAsyncResult()
{
    if (reserved) StreamUtils::DestroyAsset(*reserved);
}

void AssetObject::CancelLoad()
{
    AsyncUtils::CancelAsyncLoad(loadingLod.Get());
}

void AssetObject::DestroyCurLod()
{
    StreamUtils::DestroyAsset(curLod());
}

void AssetObject::UpdateLoaded()
{
    // If level 1 arrives while 0 shows and 0 is wanted again, it is discarded; if 2 is wanted by
    // now, 1 is shown and MakeReservedCurrent leads to a request for 2.
    if (WantedLevel() != curLv) return AsyncToLoaded();
    if (reserved && reserved->level != curLv) DiscardAsyncResult();
    ApplyShaderLevel(curLod());  // left alone while the other variant was loading
}

void AssetObject::AsyncToLoaded()
{
    if (!reserved) return;
    reserved->InitTarget();
    const AssetLod& finer = curLv < reserved->level ? curLod() : *reserved;
    if (CrossFadeUtils::CrossFadeEnabled() && VisibilityRuntime::QueryVisibility(meta.ocObjId) &&
        CrossFadeUtils::NeedCrossFade(&finer))
        AsyncToLoadedCrossFade();
    else
        AsyncToLoadedNoFade();
}

void AssetObject::AsyncToLoadedNoFade()
{
    ApplyShaderLevel(*reserved);
    // The new variant is set up before the old one goes. On a first load both are the same, so
    // nothing is destroyed. DestroyCurLod goes by curLv, which must therefore change only
    // afterwards.
    if (reserved->assetId() != curLod().assetId()) DestroyCurLod();
    MakeReservedCurrent();
}

void AssetObject::AsyncToLoadedCrossFade()
{
    if (crossFadeLast) {
        GameLog::Error("The previous crossfade still exists!!!");
        return AsyncToLoadedNoFade();
    }
    fsm.TransTo(AssetState::CROSSFADE, *this);
    crossFadeLast = &curLod();
    ApplyShaderLevel(*reserved);

    // The finer of the two reports the end.
    const Callback<void()> finish = Call(this, &AssetObject::FinishCrossFade);
    // From 0 to 1 the outgoing variant gets the callback, from 1 to 0 the incoming one. On a first
    // load the levels are equal and the only fade reports.
    const bool isToCoarser = curLv < reserved->level;
    reserved->StartCrossFade(true, isToCoarser ? nullptr : finish);
    if (crossFadeLast != reserved) crossFadeLast->StartCrossFade(false, isToCoarser ? finish : nullptr);
    MakeReservedCurrent();
}

void AssetObject::MakeReservedCurrent()
{
    VisibilityRuntime::RegisterTarget(meta.ocObjId, reserved.Get());
    curLv = static_cast<uint8_t>(reserved->level);
    RefreshLod();  // another level may be wanted by now
}

void AssetObject::FinishCrossFade()
{
    fsm.TransTo(AssetState::LOADED, *this);
    DestroyCrossFadeObject();
    RefreshLod();  // the variant that faded out may be wanted again
}

void AssetObject::DestroyCrossFadeObject()
{
    const Ref<AssetLod> faded = std::exchange(crossFadeLast, nullptr);
    // After a first load the faded variant is the current one and must stay; one that is being
    // loaded again also stays.
    if (faded && faded.Get() != &curLod() && faded != loadingLod) StreamUtils::DestroyAsset(*faded);
}

void AssetObject::InterruptCrossFade()
{
    if (!crossFadeLast) return;
    // Neither callback runs, and crossFadeLast stays set for DestroyCrossFadeObject to clear.
    crossFadeLast->InterruptCrossFade();
    curLod().InterruptCrossFade();
}

}
