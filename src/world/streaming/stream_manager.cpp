/*
 * Runs the life of one streamed scene, from the request through teleports to the release, and
 * supplies the centre that streaming follows. StartLoad ends the previous scene, creates the new
 * one and builds it once the loading scene has gone. `running` gates the work of each frame, while
 * `awaited` records which kind of load the request is waiting for. Stop is the common way out for
 * a new load, an unloaded scene and shutdown.
 */
#include "world/streaming/stream_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/chunk_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/position_system.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::JobStream
{

using Stream::StreamConst;

// Relies on `fsmSys` being declared before `chunkMgr` in the class: members are built in that
// order, and the chunk manager is given a reference to the finished state machine.
StreamManager::StreamManager() : fsmSys(std::make_unique<FSMSystem>(*this)), chunkMgr(std::make_unique<ChunkManager>(*fsmSys)) {}

// Defined here because the header only forward-declares the two owned classes, and `unique_ptr`
// needs the complete types to delete them.
StreamManager::~StreamManager() = default;

void StreamManager::Init()
{
    proxy = {};
    tickInterMgr = TickIntervalManager();
    FrameSystems::Ensure();
    Scenes::unloaded.Add(this, &StreamManager::OnSceneUnloaded);
}

// Unsubscribes first, so that no scene unloaded from here on calls back. The downgrade scale is
// static and would outlive this manager, hence the reset to 1.
void StreamManager::Destroy()
{
    Scenes::unloaded.Remove(this);
    Stop();
    NavWorld::RemoveAll();  // those of homes too
    DowngradeStream(1);
}

void StreamManager::CommonUpdate()
{
    if (!running) return;
    // A closed proxy has an expiry of 0, so this also runs without one, to no effect.
    if (Time::realtimeSinceStartup() > proxy.expireTime) proxy = {};
    UpdateProgress();
    LightmapUtils::UpdateMultiLightmap();
}

void StreamManager::UpdateProgress()
{
    // Completion is set by InvokeBaseLayerLoadDone, not by the count, and then holds the progress
    // at 1.
    if (request->isDone) {
        request->progress = 1;
        return;
    }
    const int total = fsmSys->GetLoadingAll();
    // With nothing to load yet the progress is 0, which also avoids dividing by zero; 30 of 120
    // give 0.25.
    request->progress = total == 0 ? 0 : static_cast<float>(fsmSys->GetLoadedCount()) / static_cast<float>(total);
}

bool StreamManager::CheckStreamScene(std::string_view sceneName) const
{
    return Manager::ResourcesManager::IsBundleExists(Format("Level/{0}/{0}_0.asset", sceneName));
}

Held<StreamRequest> StreamManager::StartLoad(std::string_view sceneName, Vector3 pos)
{
    // Has to precede the new request, since Stop drops the current one.
    Stop();
    GameLog::Debug("StreamMgr StartLoad {0}{1}", sceneName, pos);
    enableDupplicateError =
        AppFacade::gameManager && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_STREAM_DUPPLICATE_ERROR);
    request = Make<StreamRequest>();
    const Ref<Scene> loading = Scenes::ByName(StreamConst::LOADING_SCENE);
    activeScene = Scenes::Create(sceneName);
    Scenes::SetActive(*activeScene);
    startPos = pos;

    // Set before the unload starts, so that OnSceneUnloaded recognises the event however soon it
    // comes.
    awaitsLoadingScene = static_cast<bool>(loading);
    if (awaitsLoadingScene)
        Scenes::UnloadAsync(StreamConst::LOADING_SCENE);
    else
        CreateSceneAndLoadAsset();
    return request;
}

void StreamManager::OnSceneUnloaded(Scene& scene)
{
    chunkMgr->RemoveDynamicNavMeshData(scene);
    if (&scene == activeScene.Get()) return Stop();  // another level has replaced it
    // The exchange uses up the flag, so one load builds the scene once. Stop clears it too, so a
    // load cancelled while waiting is never built.
    if (scene.NameEquals(StreamConst::LOADING_SCENE) && std::exchange(awaitsLoadingScene, false)) CreateSceneAndLoadAsset();
}

void StreamManager::CreateSceneAndLoadAsset()
{
    try {
        StreamUtils::SetupSceneRoot(&GameObject::Create("root")->transform());
        chunkMgr->LoadChunkInfo(AppFacade::resManager->sceneName);
        tickInterMgr.ResetPositionCheck();
        awaited = Awaited::Scene;
        // Set last: if a step above throws, `running` is still false and the updates ignore the
        // half-built scene.
        running = true;
    } catch (const std::exception& error) {
        GameLog::DevError("Draxen.Stream.StreamManager.CreateSceneAndLoadAsset error {0}", error.what());
        // Stop wouldn't do here: it would drop the request, and return before the release because
        // `running` is false.
        ReleaseScene();
    }
}

Held<StreamRequest> StreamManager::LoadInSameScene(Vector3 pos)
{
    // Without a running scene nothing changes, and the caller gets the current request, which may
    // be null or still waiting for its scene.
    if (!running) return request;
    startPos = pos;
    request->isDone = false;
    request->progress = 0;
    tickInterMgr.ResetPositionCheck();
    fsmSys->EnableSameSceneExtraLoaded();
    // Also replaces a scene load that is still awaited, so its completion is then reported as a
    // teleport.
    awaited = Awaited::Teleport;
    return request;
}

void StreamManager::InvokeBaseLayerLoadDone()
{
    // Repeated calls are harmless: only the first one after a load or teleport began has an
    // effect.
    if (awaited == Awaited::Nothing) return;
    request->isDone = true;
    if (std::exchange(awaited, Awaited::Nothing) == Awaited::Teleport) isTeleportUnreported = true;
}

void StreamManager::NotifyScripts()
{
    // The flag is cleared before the call, so a script that re-enters the manager can't trigger
    // the same report twice.
    if (std::exchange(isTeleportUnreported, false)) AppFacade::instance().CallLuaFunc("dz.cmd.sameSceneComplete");
}

void StreamManager::StopLoad(Scene* scene)
{
    if (scene == activeScene.Get()) Stop();
}

void StreamManager::Stop()
{
    // These are reset even when nothing is running, because a load may still be waiting for the
    // loading scene to go.
    awaitsLoadingScene = isTeleportUnreported = false;
    awaited = Awaited::Nothing;
    request = nullptr;
    // Cleared before the release, so a nested Stop returns here instead of releasing twice.
    if (!std::exchange(running, false)) return;

    if (activeScene) GameLog::Debug("StreamMgr StopLoad {0}", activeScene->name);
    proxy = {};
    ReleaseScene();
}

void StreamManager::ReleaseScene()
{
    for (const Held<AssetObject>& object : chunkMgr->objList) {
        // Relies on the order of AssetState: INIT and LOADING have nothing under way, the states
        // from ASYNC on are cleared. Events name objects by their id, an index into `objList`, so
        // this comes before the chunk data is cleared.
        if (object->state() > AssetState::LOADING) fsmSys->FireEvent(AssetEvent::CLEAR_ASSET, object->id);
    }
    chunkMgr->ClearChunkInfo();
    StreamUtils::ClearUp();
    if (std::exchange(lightmapMode, 0) != 0) LightmapUtils::SetShaderParameter(0);
    nightLightmap = 0;
}

// Multiplies with the view scale: a downgrade of 0.5 and a view scale of 1.2 give a total of 0.6.
void StreamManager::DowngradeStream(float scale)
{
    PositionSystem::downgradeScale = scale;
    PositionSystem::ScaleChanged();
}

void StreamManager::RefreshAssetShadowReceiver()
{
    for (const Held<AssetObject>& object : chunkMgr->objList) object->curLod().RefreshShadowQuality();
}

// Not a plain getter, as it may close the proxy. The camera's look-at point in `isSlgMode` goes
// before all else. Next comes the player, or `startPos` while the player is missing, loading or
// without a position agent. An open proxy replaces that position only while it stays within the
// threshold of where it was at opening.
Vector3 StreamManager::TickPosition()
{
    if (const auto& camera = AppFacade::cameraManager; camera && camera->isSlgMode) return camera->GetSlgLookAtPosition();

    const auto me = AppFacade::me();
    const Vector3 pos = me && !me->inLoadingFlag && me->positionAgent ? me->positionAgent->position() : startPos;
    if (!proxy.enabled) return pos;
    if (tickInterMgr.InThreshold(pos, proxy.mainPosition)) return proxy.position;
    CloseProxy();
    return pos;
}

void StreamManager::OpenProxy(float duration, Vector3 pos)
{
    // Clearing first makes TickPosition skip the proxy branch.
    proxy = {};
    const Vector3 mainPosition = TickPosition();  // the player's, also when another proxy was open
    proxy = {
        .enabled = true, .expireTime = Time::realtimeSinceStartup() + duration, .position = pos, .mainPosition = mainPosition};
}

void StreamManager::CloseProxy()
{
    proxy = {};
    // The centre jumps back to the player, so all layers have to be evaluated again.
    tickInterMgr.ResetPositionCheck();
}

void StreamManager::SetCurMode(LightmapMode mode)
{
    // Leaves `lightmapMode` as it is, since there is no configuration to index.
    if (LightmapUtils::GetLightmapConfigCount() == 0) return LightmapUtils::LoadVolumetricLightmap(mode);  // all that it has
    const int index = LightmapUtils::ModeToIndex(mode);
    // Stores the new index before the refresh, and curMode below already reads it. Choosing the
    // current mode again does no work.
    if (std::exchange(lightmapMode, index) == index) return;
    chunkMgr->CleanUpLightmap();
    chunkMgr->RefreshLightmap();
    LightmapUtils::StopLightmapWarmUp();
    LightmapUtils::SetShaderParameter(index);
    LightmapUtils::LoadVolumetricLightmap(curMode());
}

AssetObject& StreamManager::GetAssetObjectById(int objId) const
{
    // An id is an index into `objList`. A negative one becomes a huge `size_t`, so `at` throws
    // `std::out_of_range` for it as for one past the end.
    return *chunkMgr->objList.at(static_cast<size_t>(objId));
}

void StreamManager::Describe(TypeBuilder<StreamManager>& t)
{
    t.Name("Draxen.JobStream.StreamManager").Base<DZ::Core::BaseManager>();
    t.Field<Access::Read>("running", &StreamManager::running);
    t.Field<Access::Read>("request", &StreamManager::request);
    t.Field<Access::Read>("activeScene", &StreamManager::activeScene);
    t.Field("startPos", &StreamManager::startPos);
    t.Field("nightLightmap", &StreamManager::nightLightmap);
    t.Field("enableDupplicateError", &StreamManager::enableDupplicateError);
    t.Property("curMode", &StreamManager::curMode, &StreamManager::SetCurMode);
    // Exposes the mode as the enumeration rather than the raw index; the null setter leaves
    // `curMode` as the property to write.
    t.Property("lightmapMode", &StreamManager::curMode, nullptr);
    t.Method("CheckStreamScene", &StreamManager::CheckStreamScene);
    t.Method("StartLoad", &StreamManager::StartLoad);
    t.Method("LoadInSameScene", &StreamManager::LoadInSameScene);
    t.Method("StopLoad", &StreamManager::StopLoad);
    t.Method("DowngradeStream", &StreamManager::DowngradeStream);
    t.Method("RefreshSceneAsset", &StreamManager::RefreshSceneAsset);
    t.Method("TickPosition", &StreamManager::TickPosition);
    t.Method("OpenProxy", &StreamManager::OpenProxy);
    t.Method("UpdateProxyPosition", &StreamManager::UpdateProxyPosition);
    t.Method("CloseProxy", &StreamManager::CloseProxy);
    t.Method("ProxyEnabled", &StreamManager::ProxyEnabled);
}

void StreamRequest::Describe(TypeBuilder<StreamRequest>& t)
{
    t.Name("Draxen.JobStream.StreamRequest").Base<Shared>();
    t.Field("isDone", &StreamRequest::isDone);
    t.Field("progress", &StreamRequest::progress);
}

static const Registered<StreamManager, StreamRequest> registered;

}
