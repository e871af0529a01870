/*
 * Bakes the home's navigation mesh and swaps it with the world's. A single hidden object carries
 * the baker, whose settings persist from one bake to the next, so layers and volume are set before
 * a build. The data of a build is then applied through the chunk manager of world streaming, and
 * the reset asks that manager for the static mesh again. Furniture takes part separately, as
 * obstacles on its own objects.
 */
#include "activities/home/home_utils.h"
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/object/hide_flags.h"
#include "host/scene/async_operation.h"
#include "host/scene/game_object.h"
#include "world/streaming/chunk_manager.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::Home
{

namespace
{

using namespace LayerDefine;

constexpr int GROUND_LAYERS = MaskOf(LAYER_DEFAULT, LAYER_WATER, LAYER_GROUND, LAYER_AIR_WALL, LAYER_OCEAN_WATER);
// The baker starts with GROUND_LAYERS alone; what lies on LAYER_HOME is baked only after
// SetNavMeshSurfaceLayer or SetNavMeshSurfaceConfig has let it in.
constexpr int HOME_LAYERS = GROUND_LAYERS | MaskOf(LAYER_HOME);
constexpr float VOXEL_SIZE = 0.25f;

JobStream::ChunkManager* Chunks()
{
    return AppFacade::jobStreamManager ? AppFacade::jobStreamManager->chunkMgr.get() : nullptr;
}

// Reuses the object's obstacle, so a second call reshapes it instead of adding another. One that
// was disabled isn't enabled by this.
NavObstacle& ObstacleOn(GameObject& object, NavObstacle::Shape shape, Vector3 center, bool carve)
{
    Ref<NavObstacle> obstacle = object.GetComponent<NavObstacle>();
    if (!obstacle) obstacle = object.AddComponent<NavObstacle>();
    obstacle->shape = shape;
    obstacle->center = center;
    obstacle->carve = carve;
    return *obstacle;
}

}

Ref<GameObject> HomeUtils::NavMeshHelperGO()
{
    static Ref<GameObject> helper;
    if (!helper) {
        helper = GameObject::Create("HomeNavMeshHelper");
        helper->hideFlags = HideFlags::HiddenAndNotSaved;
        InitNavMeshSurfaceConfig(helper->AddComponent<NavBaker>().Get());
    }
    return helper;
}

NavBaker& HomeUtils::Surface()
{
    const Ref<GameObject> helper = NavMeshHelperGO();
    // A baker added again starts from the default settings; an earlier volume or layer mask is
    // gone.
    if (!helper->GetComponent<NavBaker>()) InitNavMeshSurfaceConfig(helper->AddComponent<NavBaker>().Get());
    return *helper->GetComponent<NavBaker>();
}

void HomeUtils::InitNavMeshSurfaceConfig(NavBaker* surface)
{
    if (!surface) return;
    surface->collect = NavBaker::Everything;
    surface->geometry = NavBaker::Colliders;
    surface->overrideVoxelSize = true;
    surface->voxelSize = VOXEL_SIZE;
    surface->layerMask = GROUND_LAYERS;
}

void HomeUtils::SetNavMeshSurfaceConfig(int geoType, float voxelSize, int layerMask)
{
    NavBaker& surface = Surface();
    surface.geometry = geoType;
    surface.overrideVoxelSize = voxelSize > 0;
    surface.voxelSize = voxelSize;
    surface.layerMask = layerMask;
}

void HomeUtils::SetNavMeshSurfaceLayer(bool useDefault, int layerMask)
{
    Surface().layerMask = useDefault ? HOME_LAYERS : layerMask;
}

void HomeUtils::SetBakeVolume(Vector3 center, Vector3 size)
{
    NavBaker& surface = Surface();
    surface.center = center;
    surface.size = size;
    // Later bakes keep to this box, since the other setters don't touch the collect mode.
    surface.collect = NavBaker::Volume;
}

Ref<NavData> HomeUtils::CreateEmptyNavMeshData()
{
    return New<NavData>();
}

Ref<NavData> HomeUtils::BuildNavMeshData()
{
    Surface().Build();
    return GetSurfaceNavMeshData();
}

Ref<NavData> HomeUtils::GetSurfaceNavMeshData()
{
    return Surface().data;
}

Held<AsyncOperation> HomeUtils::BuildNavMeshDataAsync(NavData* data)
{
    return data ? Surface().BuildAsync(*data) : nullptr;
}

bool HomeUtils::StopBuildNavMeshDataAsync(NavData* data)
{
    if (data) NavBaker::Cancel(*data);
    // The result says only that there was data, not that a build was running.
    return data != nullptr;
}

NavHandle HomeUtils::ApplyHomeNavMesh(NavData* data)
{
    JobStream::ChunkManager* const chunks = Chunks();
    // Checked before anything is removed, so a refused call leaves the world's mesh in place and
    // returns an empty handle.
    if (!chunks || !data) return {};
    chunks->RemoveStaticNavMeshData();
    NavBaker::ShowAll(false);
    return chunks->ApplyDynamicNavMeshData(data);
}

void HomeUtils::RemoveHomeNavMesh(const NavHandle& handle)
{
    handle.Remove();
}

bool HomeUtils::ResetNaviMesh2Static()
{
    const bool isApplied = Chunks() && Chunks()->ReApplyStaticNavMeshData();
    // Undoes the ShowAll(false) of ApplyHomeNavMesh, even when there is no chunk manager to bring
    // the static mesh back.
    NavBaker::ShowAll(true);
    return isApplied;
}

void HomeUtils::AddOrUpdateBoxNavMeshObstacle(GameObject* object, Vector3 center, Vector3 size, bool carve)
{
    if (object) ObstacleOn(*object, NavObstacle::Box, center, carve).size = size;
}

void HomeUtils::AddOrUpdateCapsuleNavMeshObstacle(GameObject* object, Vector3 center, float radius, float height, bool carve)
{
    if (!object) return;
    NavObstacle& obstacle = ObstacleOn(*object, NavObstacle::Capsule, center, carve);
    obstacle.radius = radius;
    obstacle.height = height;
}

void HomeUtils::SetNavmeshObstacleEnable(GameObject* object, bool enable)
{
    if (const auto obstacle = object ? object->GetComponent<NavObstacle>() : nullptr) obstacle->SetEnabled(enable);
}

}
