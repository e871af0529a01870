#pragma once

#include "core/names.h"
#include "host/navigation/nav_world.h"

#include <optional>
#include <unordered_set>
#include <vector>

namespace Draxen::Stream
{
class SceneAssetMap;
class SceneChunks;
}

namespace Draxen::JobStream
{

class AssetObject;
class FSMSystem;

/// Reads a streamed scene's files into asset objects, and loads and releases what comes with the scene.
class ChunkManager
{
public:
    std::vector<Held<AssetObject>> objList;  // by object id

    explicit ChunkManager(FSMSystem& fsm);
    ~ChunkManager();

    /// Throws when the map or a layer file is missing or damaged. `ClearChunkInfo` then releases what was built so far.
    void LoadChunkInfo(const std::string& sceneName);
    void AddLayer(const Stream::SceneAssetMap& map, const Stream::SceneChunks& layer);  // logs and skips faulty assets
    void ClearChunkInfo();

    // Around a change of the lightmap configuration.
    void CleanUpLightmap();
    void RefreshLightmap();

    // Home building swaps the scene's own navigation mesh for one that it bakes.
    bool RemoveStaticNavMeshData();
    bool ReApplyStaticNavMeshData();                   // removes all others
    NavHandle ApplyDynamicNavMeshData(NavData* data);  // until the active scene is unloaded, at the latest
    static bool RemoveDynamicNavMeshData(const NavHandle& instance);
    void RemoveDynamicNavMeshData(const Scene& scene);

private:
    void LoadSideData(const Stream::SceneAssetMap& map, const std::string& sceneName);

    FSMSystem& fsm;
    std::unordered_set<int> chunkIds;
    Ref<NavData> navMeshData;
    std::optional<NavHandle> navMeshInstance;
    std::vector<std::pair<Ref<Scene>, NavHandle>> dynamicNavMeshes;
};

}
