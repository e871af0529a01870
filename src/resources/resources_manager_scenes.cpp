/*
 * Hands instantiate work to one of two queues, and loads and unloads scenes. The push methods go
 * through ChooseQueue, which decides anew for each task, so one caller's tasks may be spread over
 * both queues; the stop methods therefore go through StopInBoth. Scenes come by two paths:
 * LoadLevel works with asset bundles and gives back a LevelRequest, while the JobStream methods
 * leave the work to jobStreamManager. LoadLevel and JobStreamLoadLevel both need the manager to be
 * initialised and record the name in sceneName.
 */
#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "core/game_log.h"
#include "host/scene/scenes.h"
#include "render/pipeline/grab_command_buffer.h"
#include "resources/bundles/asset_bundle_load_operation.h"
#include "resources/bundles/load_utils.h"
#include "resources/collect/dz_base_collect.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "resources/requests/level_request.h"
#include "resources/resources_manager.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::Manager
{

using Game::InstantiateQueue;
using Load::LevelRequest;
using Load::AssetBundles::AssetBundleManager;

bool ResourcesManager::useRealAsyncLoad() const
{
    return AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_ASYNC_INSTANTIATE);
}

// queueAsync is taken only when the config setting and ENABLE_MULTI_FRAME are both on; with either
// off the task goes to queueMultiFrame. The chosen queue is dereferenced, so it must exist before
// the first push.
InstantiateQueue& ResourcesManager::ChooseQueue() const
{
    return useRealAsyncLoad() && Game::InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME ? *queueAsync : *queueMultiFrame;
}

int ResourcesManager::ResInstantiateAsync(Component* behaviour, const Ref<GameObject>& source, AfterInstantiate afterInstantiate)
{
    return ResInstantiateAsync(behaviour, source, nullptr, false, std::move(afterInstantiate), 0);
}

int ResourcesManager::ResInstantiateAsync(Component* behaviour, const Ref<GameObject>& source, Transform* parent,
                                          bool worldPositionStays, AfterInstantiate afterInstantiate, int64_t entityId)
{
    // The queue takes both kinds of callback in one call: here the extension is nullptr, while
    // ResInstantiateAsyncExt passes nullptr for afterInstantiate and 0 as the entity id.
    return ChooseQueue().PushTask(behaviour, source, parent, worldPositionStays, std::move(afterInstantiate), nullptr, entityId);
}

int ResourcesManager::ResInstantiateAsyncExt(Component* behaviour, const Ref<GameObject>& source,
                                             ExtensionInstantiate extensionInstantiate)
{
    return ResInstantiateAsyncExt(behaviour, source, nullptr, false, std::move(extensionInstantiate));
}

int ResourcesManager::ResInstantiateAsyncExt(Component* behaviour, const Ref<GameObject>& source, Transform* parent,
                                             bool worldPositionStays, ExtensionInstantiate extensionInstantiate)
{
    return ChooseQueue().PushTask(behaviour, source, parent, worldPositionStays, nullptr, std::move(extensionInstantiate), 0);
}

int ResourcesManager::SceneResInstantiateAsync(const Ref<GameObject>& source, Vector3 position, Quaternion rotation,
                                               Transform* parent, AfterInstantiate afterInstantiate)
{
    return ChooseQueue().PushSceneTask(source, position, rotation, parent, std::move(afterInstantiate));
}

/// A task may be in either queue: the choice changes with the settings.
template <class... P, class... A>
void ResourcesManager::StopInBoth(void (InstantiateQueue::*stop)(P...), A... which)
{
    // The method's parameter types and the argument types are deduced separately, so the uint32_t
    // of OnDestroyEntity and the int64_t of StopInstantiateById can both reach
    // StopEntityInstantiateTask. A queue that hasn't been made is passed over.
    for (const Held<InstantiateQueue>& queue : {queueMultiFrame, queueAsync}) {
        if (queue) (*queue.*stop)(which...);
    }
}

void ResourcesManager::OnObjectDestroy(Component* behaviour)
{
    StopInBoth(&InstantiateQueue::StopInstantiateTask, behaviour);
}

void ResourcesManager::OnDestroyEntity(uint32_t entityId)
{
    StopInBoth(&InstantiateQueue::StopEntityInstantiateTask, entityId);
}

void ResourcesManager::StopInstantiateById(int64_t id)
{
    StopInBoth(&InstantiateQueue::StopEntityInstantiateTask, id);
}

void ResourcesManager::StopSceneInstantiateById(int instanceId)
{
    StopInBoth(&InstantiateQueue::StopSceneTaskById, instanceId);
}

void ResourcesManager::StopResInstantiateAsync(Component* behaviour, int taskId, int64_t entityId)
{
    StopInBoth(&InstantiateQueue::StopTask, behaviour, taskId, entityId);
}

Held<LevelRequest> ResourcesManager::LoadLevel(std::string_view levelName, bool additive)
{
    if (!initilized)
        GameLog::Debug("LoadLevel error, not initilized");
    else if (levelName.empty())
        GameLog::Error("LoadLevel: levelName is null!");
    // Either failure returns before any state is touched, so sceneName keeps its previous value.
    if (!initilized || levelName.empty()) return nullptr;

    sceneName = levelName;
    const std::string bundleName = Load::LoadUtils::GetLevelBundleName(levelName);
    CollectGamePlayResWrap(bundleName, {});
    LoadLevelBank(levelName);
    CommandBuf::GrabCommandBuffer::sceneGrabOn = true;
    CollectWrap(bundleName, {});
    if (DZBaseCollect::valid) DZBaseCollect::AddBundle(bundleName);

    const auto request = Make<LevelRequest>(bundleName, levelName, additive);
    // The request is made first because the callback captures it: that handle keeps it alive for
    // as long as the callback is kept, even if the caller drops the one returned here.
    AssetBundleManager::LoadLevelAsync(bundleName, levelName, false,
                                       [request](std::string_view) { request->OnSceneBundleLoaded(); });
    return request;
}

Held<JobStream::StreamRequest> ResourcesManager::JobStreamLoadLevel(std::string_view levelName, Vector3 position)
{
    if (!initilized) {
        GameLog::Debug("StreamLoadLevel error, not initilized");
        return nullptr;
    }
    // Unlike LoadLevel, this path collects no bundle and leaves sceneGrabOn as it was.
    sceneName = levelName;
    LoadLevelBank(levelName);
    if (DZBaseCollect::valid) DZBaseCollect::AddStreamLevel(levelName);
    return AppFacade::jobStreamManager->StartLoad(levelName, position);
}

Held<JobStream::StreamRequest> ResourcesManager::JobStreamLoadSameLevel(Vector3 position)
{
    return AppFacade::jobStreamManager->LoadInSameScene(position);
}

Held<AsyncOperation> ResourcesManager::UnloadActiveScene()
{
    return UnloadSceneByName(Scenes::active().name);
}

Held<AsyncOperation> ResourcesManager::UnloadSceneByName(std::string_view name)
{
    // Streaming for the scene is stopped before its unload begins, while the scene can still be
    // found by name. Without a stream manager only the unload remains.
    if (AppFacade::jobStreamManager) AppFacade::jobStreamManager->StopLoad(Scenes::ByName(name).Get());
    return Scenes::UnloadAsync(name);
}

}
