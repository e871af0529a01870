/*
 * Turns a scene's map file and layer files into the flat list of asset objects that the state
 * machine streams, and loads the navigation mesh, lightmap volumes, camera areas and occlusion
 * data that belong to the scene. Loading only appends to the list, so ClearChunkInfo has to run
 * before another scene is read. The lightmap and navigation methods then work on what the load
 * left behind: the objects' current variants, and the mesh data that stays loaded while its handle
 * is taken out of the navigation world and put back.
 */
#include "world/streaming/chunk_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "host/navigation/nav_data.h"
#include "host/scene/scenes.h"
#include "render/environment/culling/visibility_runtime.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/pipeline/grab_command_buffer.h"
#include "resources/resources_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/chunk_helper.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::JobStream
{

using namespace Stream;
using VolumetricLightmap::VolumetricLightmapRuntime;

static constexpr int NoSession = Manager::LoadSessionKey::InvalidKey;

template <class T>
static Ref<T> LoadSceneFile(const std::string& sceneName, const char* fileFormat)
{
    // The scene name is used twice: the inner call makes the file name from it, and the outer one
    // puts that beside the scene name in the path.
    const std::string path = Format(StreamConst::PATH_FMT, sceneName, Format(fileFormat, sceneName));
    const Ref<T> file = AppFacade::resManager->LoadAsset<T>(path, NoSession);
    if (!file) throw std::runtime_error(path + " is missing or damaged");
    return file;
}

ChunkManager::ChunkManager(FSMSystem& fsm) : fsm(fsm) {}

ChunkManager::~ChunkManager() = default;

void ChunkManager::LoadChunkInfo(const std::string& sceneName)
{
    // The loading scene has no streamed assets, so the list and the state counts stay as they are.
    if (sceneName == StreamConst::LOADING_SCENE) return;
    const Ref<SceneAssetMap> map = LoadSceneFile<SceneAssetMap>(sceneName, StreamConst::MAP_FMT);
    StreamUtils::SetupSceneAssetMap(*map);
    for (const char* fileFormat : StreamConst::TYPE_FMT) {
        Ref<SceneChunks> layer = LoadSceneFile<SceneChunks>(sceneName, fileFormat);
        AddLayer(*map, *layer);
        AppFacade::resManager->UnloadAsset(layer, NoSession);
    }
    // Each new object starts in INIT, so the size of the list is the count of that state. The
    // total is known only after the last layer.
    fsm.ResetStateCount(static_cast<int>(objList.size()));

    LoadSideData(*map, sceneName);
    GameLog::Debug("chunk count of {0} is {1}", sceneName, static_cast<int>(chunkIds.size()));
    CommandBuf::GrabCommandBuffer::sceneGrabOn = map->grabOn;
}

// An object's id is its index in objList. A skipped asset uses up no id: of three assets with a
// faulty second one, the others get 0 and 1 in an empty list.
void ChunkManager::AddLayer(const SceneAssetMap& map, const SceneChunks& layer)
{
    for (const ChunkInfo& chunk : layer.chunks) {
        // A repeated id is only reported. The assets of the chunk are still added, while the set
        // counts the id once.
        if (!chunkIds.insert(chunk.chunkId).second) GameLog::Error("dupplicate chunkId!!!!");
        const int chunkType = ChunkHelper::GetChunkType(chunk.chunkId);
        const bool hasLayer = chunkType >= 0 && chunkType < ChunkConfig::CHUNK_TYPE_NUM;
        for (const AssetInfo& asset : chunk.assets) {
            // The type is checked first, so a chunk of an unknown layer has all its assets skipped
            // without the map being asked.
            const std::string_view fault = hasLayer ? map.FindFault(asset) : "unknown layer";
            if (fault.empty())
                objList.push_back(Make<AssetObject>(fsm, static_cast<int>(objList.size()), asset, chunk.chunkId));
            else
                GameLog::Error("skipped asset {0} of chunk {1} in {2}: {3}", asset.assetId, chunk.chunkId, map.sceneName, fault);
        }
    }
}

void ChunkManager::LoadSideData(const SceneAssetMap& map, const std::string& sceneName)
{
    const std::string base = Format(StreamConst::PATH_FMT, sceneName, sceneName);
    if (map.vsmOn) VolumetricLightmapRuntime::instance().LoadVsmData(sceneName);
    if (map.vLightmapOn || map.vShadowMaskOn)
        VolumetricLightmapRuntime::LoadVlmTex(base + StreamConst::VLIGHTMAP_TEX_FILE, base + StreamConst::VLIGHTMAP_CONFIG_FILE);
    LightmapUtils::LoadVolumetricLightmap(LightmapUtils::currentMode());

    if (map.cameraAreasOn && AppFacade::cameraManager)
        AppFacade::cameraManager->LoadCameraAreaConfig(base + StreamConst::CAMERA_CONFIG_SUFFIX);

    // The mesh is optional, hence the check before the load; a missing map or layer file throws
    // instead.
    if (const std::string path = Format(StreamConst::NAVMESH_FMT, base); Manager::ResourcesManager::IsAssetExists(path))
        navMeshData = AppFacade::resManager->LoadAsset<NavData>(path, NoSession);
    if (navMeshData) navMeshInstance = NavWorld::Add(navMeshData.Get());

    if (!map.ocPath.empty()) GameObject::Create("Occlusion")->AddComponent<VisibilityData>()->dataPath = map.ocPath;
}

// Also works after a load that threw halfway, since each step copes with data that was never
// loaded. The mesh leaves the navigation world before its data is unloaded.
void ChunkManager::ClearChunkInfo()
{
    RemoveStaticNavMeshData();
    navMeshInstance.reset();
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(navMeshData, NoSession);

    for (const Held<AssetObject>& object : objList) object->OnDestroy();
    objList.clear();
    chunkIds.clear();
    // Follows the destroy calls, so that no state change they may cause is carried into the next
    // scene's counts.
    fsm.ResetStateCount(0);

    if (VolumetricLightmapRuntime::ready()) {
        VolumetricLightmapRuntime::instance().UnloadVlmData();
        VolumetricLightmapRuntime::instance().UnloadVsmData();
    }
    VolumetricLightmapRuntime::UnloadVlmTex();
    if (AppFacade::cameraManager) AppFacade::cameraManager->UnloadCameraAreaConfig();
}

// Lightmaps are counted by user, so each renderer handle of a current variant gives back its own
// use, even where several share one index.
void ChunkManager::CleanUpLightmap()
{
    for (const Held<AssetObject>& object : objList) {
        for (const Held<IRender>& render : object->curLod().renders())
            LightmapUtils::UnloadLightmap(render.Get(), render->lightmapIndex());
    }
    LightmapUtils::CleanUp(false);
}

void ChunkManager::RefreshLightmap()
{
    for (const Held<AssetObject>& object : objList) object->curLod().OnLightmapSetChanged();
}

// The result tells whether the scene had a mesh of its own, not whether it was still in place: the
// handle is kept, so a second call returns true again. The data stays loaded for
// ReApplyStaticNavMeshData.
bool ChunkManager::RemoveStaticNavMeshData()
{
    if (navMeshInstance) navMeshInstance->Remove();
    return navMeshInstance.has_value();
}

bool ChunkManager::ReApplyStaticNavMeshData()
{
    // Comes before the check for data, so the other meshes go even when the scene has none of its
    // own and the result is false.
    NavWorld::RemoveAll();
    if (!navMeshData) return false;
    navMeshInstance = NavWorld::Add(navMeshData.Get());
    return navMeshInstance->IsValid();
}

NavHandle ChunkManager::ApplyDynamicNavMeshData(NavData* data)
{
    // The mesh is tied to the scene that is active at this moment; that entry is how the removal
    // by scene finds it later.
    return dynamicNavMeshes.emplace_back(&Scenes::active(), NavWorld::Add(data)).second;
}

void ChunkManager::RemoveDynamicNavMeshData(const Scene& scene)
{
    // The predicate runs exactly once for each entry, so it can remove the mesh as well as select
    // the entry.
    std::erase_if(dynamicNavMeshes, [&](const auto& mesh) {
        if (mesh.first.Get() == &scene) mesh.second.Remove();
        return mesh.first.Get() == &scene;
    });
}

bool ChunkManager::RemoveDynamicNavMeshData(const NavHandle& instance)
{
    // Read before the removal, because the answer is about the state that the caller found.
    const bool wasValid = instance.IsValid();
    if (wasValid) instance.Remove();
    return wasValid;
}

}
