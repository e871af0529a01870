/*
 * Takes a variant from no instance to a copy in the scene in two steps: get the template, then
 * instantiate it. A template at hand skips the first wait but passes through the same function, so
 * both ways share the state checks. The Refs held by the callbacks turn null when a variant ends,
 * and the variant's state tells whether an answer is still wanted.
 */
#include "world/streaming/async_utils.h"

#include "app/app_facade.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::JobStream
{

using enum AsyncState;

/// An instance that wakes or is hidden may call a script, and the script may leave the scene, which ends the variant.
static void OnInstantiateDone(Ref<AssetLod> lod, Ref<GameObject> instance)
{
    if (lod && instance && lod->state() == AS_INSTANTIATE) StreamUtils::PrepareInstance(*instance, lod->assetObj);
    // The variant may have ended during PrepareInstance, which leaves the copy without an owner,
    // so both the variant and its state are tested after that call.
    if (!lod) return DestroyLater(instance.Get());
    if (instance && lod->state() == AS_INSTANTIATE) return lod->OnInstantiateDone(instance.Get());

    // Given back before the failure is reported, since the report reaches the asset and may lead
    // to another load.
    StreamUtils::ReleaseTemplate(*lod);
    DestroyLater(instance.Get());
    lod->OnInstantiateFailed(nullptr);
}

static void OnAssetLoadDone(Ref<AssetLod> lod, Ref<GameObject> source)
{
    if (!lod) return;
    // A repeated answer while the copy is being made must not count as a failed load.
    if (source && lod->state() == AS_INSTANTIATE) return;
    if (!source || lod->state() != AS_LOAD_ASSET) return lod->OnAssetLoadFailed(source.Get());

    lod->OnAssetLoadDone(source.Get());
    StreamUtils::IncAssetRef(lod->assetId(), source.Get());
    // Marks the reference just taken, which a failed copy or a cancel has to give back.
    lod->holdsTemplate = true;

    const Stream::AssetInfo& meta = lod->assetObj.meta;
    const int taskId = AppFacade::resManager->SceneResInstantiateAsync(source, meta.position, meta.rotation,
                                                                       &StreamUtils::FindOrCreateTransform(meta.parentId),
                                                                       [lod, source](Ref<GameObject> instance) {
                                                                           if (instance && source) instance->name = source->name;
                                                                           OnInstantiateDone(lod, instance);
                                                                       });
    if (taskId != 0) lod->OnInstantiateStart(taskId);
}

void AsyncUtils::LoadAssetAsync(AssetLod& lod)
{
    // A variant that is loading or has its instance ignores the request.
    if (lod.state() != AS_INIT && lod.state() != AS_CANCELED) return;
    if (const Ref<GameObject> source = StreamUtils::CheckRefObj(lod.assetId())) {
        lod.OnAssetLoadStart();
        return OnAssetLoadDone(&lod, source);
    }

    // Copies: the map may go within the load.
    const std::string path(StreamUtils::GetAssetPath(lod.assetId())), name(StreamUtils::GetAssetName(lod.assetId()));
    if (path.empty()) return lod.OnAssetLoadFailed(nullptr);
    lod.OnAssetLoadStart();
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(
        path, name, TypeOf<GameObject>(), taskId,
        [lod = Ref<AssetLod>(&lod)](Ref<Object> asset) { OnAssetLoadDone(lod, asset.As<GameObject>()); },
        Manager::LoadSessionKey::StreamLoad);
    lod.OnRegiserAsyncLoadId(taskId);
}

void AsyncUtils::CancelAsyncLoad(AssetLod* lod)
{
    if (!lod || (lod->state() != AS_LOAD_ASSET && lod->state() != AS_INSTANTIATE)) return;
    if (const auto& resources = AppFacade::resManager) {
        // The state decides which of the two ids is valid. OnCanceled clears both, so it comes
        // last.
        if (lod->state() == AS_LOAD_ASSET)
            resources->CancelAssetAsyncTask(lod->asyncLoadId());
        else
            resources->StopSceneInstantiateById(lod->asyncInstId());
    }
    StreamUtils::ReleaseTemplate(*lod);
    lod->OnCanceled();
}

}
