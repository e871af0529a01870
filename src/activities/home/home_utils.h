#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/navigation/nav_world.h"

#include <memory>
#include <optional>

namespace Draxen::Home
{

/// What the scripts need while they build a home. All operations on an object do nothing for null.
class HomeUtils
{
public:
    // ---- The home's navigation mesh, which is baked again when furniture moves
    static Ref<GameObject> NavMeshHelperGO();  // made on first use
    static NavBaker& Surface();
    static void InitNavMeshSurfaceConfig(NavBaker* surface);
    static void SetNavMeshSurfaceConfig(int geoType, float voxelSize, int layerMask);  // a size of 0 is the engine's own
    static void SetNavMeshSurfaceLayer(bool useDefault, int layerMask);
    static void SetBakeVolume(Vector3 center, Vector3 size);

    static Ref<NavData> CreateEmptyNavMeshData();
    static Ref<NavData> BuildNavMeshData();
    static Ref<NavData> GetSurfaceNavMeshData();
    static Held<AsyncOperation> BuildNavMeshDataAsync(NavData* data);
    static bool StopBuildNavMeshDataAsync(NavData* data);

    static NavHandle ApplyHomeNavMesh(NavData* data);  // takes the world's own mesh away
    static void RemoveHomeNavMesh(const NavHandle& handle);
    static bool ResetNaviMesh2Static();  // removes the home's, too

    static void AddOrUpdateBoxNavMeshObstacle(GameObject* object, Vector3 center, Vector3 size, bool carve);
    static void AddOrUpdateCapsuleNavMeshObstacle(GameObject* object, Vector3 center, float radius, float height, bool carve);
    static void SetNavmeshObstacleEnable(GameObject* object, bool enable);

    // ---- Furniture
    static void SetLightEnable(GameObject* object, bool enable);
    static Ref<Material> GetLightMaterial(std::string_view matPath);
    static void ChangeMeshColliderWithMeshFilter(GameObject* object);
    /// Gives it a slab whose sides repeat their texture once for each whole unit of its vertical scale.
    static void CreateMultilayerTile(GameObject* object);

    // ---- Bytes for the native library
    using Bytes = std::optional<std::string_view>;
    using PinnedBytes = std::shared_ptr<const std::string>;  // stays where it is while it is held
    static PinnedBytes AllocMemForCPP(Bytes bytes) { return bytes ? std::make_shared<std::string>(*bytes) : nullptr; }
    static const void* GetRawPtr(const PinnedBytes& handle) { return handle ? handle->data() : nullptr; }
    static void ReleaseGCHandle(PinnedBytes& handle) { handle.reset(); }
    static int GetArraySize(Bytes bytes) { return bytes ? static_cast<int>(bytes->size()) : 0; }

    static std::optional<std::string> GetCompressedTerrainData(Bytes src);  // none unless it gets no longer
    /// Makes the home's ground that of the voxel world. Lengths are in metres. -1 without `srcSize` bytes in `src`.
    static int AddOrChangeVoxelTerrain(int id, std::string_view name, Vector3 basePos, Bytes src, int srcSize, int src_x,
                                       int src_z, float terrain_x, float terrain_z, float underGroundHeight,
                                       float overGroundHeight, int sampleLevel);

    static void Describe(TypeBuilder<HomeUtils>& t);
};

}
