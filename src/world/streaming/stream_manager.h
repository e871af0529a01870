#pragma once

#include "app/base_manager.h"
#include "world/lightmaps/lightmap_mode.h"
#include "world/streaming/tick_interval_manager.h"

#include <memory>

namespace Draxen::JobStream
{

class AssetObject;
class ChunkManager;
class FSMSystem;

/// Tells how far the streaming around a position has got.
class StreamRequest : public Shared
{
public:
    bool isDone = false;
    float progress = 0;  // 0 to 1

    static void Describe(TypeBuilder<StreamRequest>& t);
};

/// Streams one open-world scene at a time, around the main player or a cutscene's proxy. In each frame the `PositionSystem`
/// finds what is in range, the `FSMSystem` turns that into lists of work, and the `LoadSystem` works them off.
class StreamManager : public DZ::Core::BaseManager
{
public:
    bool running = false;
    Held<StreamRequest> request;  // null while there is no scene
    Ref<Scene> activeScene;
    Vector3 startPos;                    // the centre while there is no main player
    bool enableDupplicateError = false;  // log what the state machine doesn't expect

    int lightmapMode = 0;     // index of the current lightmap configuration
    float nightLightmap = 0;  // the weather's night weight, as last seen

    const std::unique_ptr<FSMSystem> fsmSys;
    const std::unique_ptr<ChunkManager> chunkMgr;
    TickIntervalManager tickInterMgr;

    StreamManager();
    ~StreamManager() override;
    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    // ---- Scenes
    bool CheckStreamScene(std::string_view sceneName) const;
    /// The scene is built once the scene "loading" has gone. When its files are damaged the request is never done.
    Held<StreamRequest> StartLoad(std::string_view sceneName, Vector3 pos);
    Held<StreamRequest> LoadInSameScene(Vector3 pos);  // a teleport: the same request begins again
    void StopLoad(Scene* scene);                       // if that is the streamed one

    // ---- Quality
    void DowngradeStream(float scale);                               // of the ranges, from the next scene on
    void RefreshSceneAsset() { tickInterMgr.ResetPositionCheck(); }  // the next frame evaluates every layer
    void RefreshAssetShadowReceiver();

    // ---- The centre. A proxy ends with its time, or when the player moves away from where it was opened.
    Vector3 TickPosition();
    void OpenProxy(float duration, Vector3 pos);
    void UpdateProxyPosition(Vector3 pos) { proxy.position = pos; }
    void CloseProxy();
    bool ProxyEnabled() const { return proxy.enabled; }

    LightmapMode curMode() const { return static_cast<LightmapMode>(lightmapMode); }
    void SetCurMode(LightmapMode mode);  // swaps the lightmaps of all that is loaded

    // ---- For the systems
    AssetObject& GetAssetObjectById(int objId) const;
    bool IsRequestPending() const { return request && !request->isDone; }
    void InvokeBaseLayerLoadDone();
    /// Reports a finished teleport. The script may leave the scene, so this waits until no asset is being worked on.
    void NotifyScripts();

    static void Describe(TypeBuilder<StreamManager>& t);

private:
    struct StreamProxy {
        bool enabled = false;
        double expireTime = 0;  // real time
        Vector3 position;
        Vector3 mainPosition;  // the centre when it was opened
    };
    enum class Awaited { Nothing, Scene, Teleport };

    void OnSceneUnloaded(Scene& scene);
    void CreateSceneAndLoadAsset();
    void Stop();
    void ReleaseScene();
    void UpdateProgress();

    StreamProxy proxy;
    Awaited awaited = Awaited::Nothing;
    bool awaitsLoadingScene = false;
    bool isTeleportUnreported = false;
};

}
