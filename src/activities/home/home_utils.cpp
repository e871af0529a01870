/*
 * Builds meshes, colliders and voxel ground for a home, and registers the class by name. A tile's
 * mesh is put together on the CPU: constant tables of faces go through a builder that collects
 * vertices, normals, texture coordinates and triangles, and the finished lists go to the object's
 * mesh filter. The collider isn't touched by that, so a tile that must be hit by its new shape
 * needs its collider changed afterwards. Terrain bytes are checked and measured before their raw
 * pointer goes to the voxel runtime.
 */
#include "activities/home/home_utils.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/physics/mesh_collider.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/shared_assets.h"
#include "script/voxels/voxel_runtime.h"

namespace Draxen::Home
{

namespace
{

// The corners go round the face, so that Add can split it into two triangles along the diagonal
// from corner 0 to corner 2.
struct TileFace {
    Vector3 normal;
    Vector3 corners[4];
    Vector2 uvs[4];
};

// The tables below spell this height out as 0.1f. Add takes a strip's offset from here and its
// extent from the tables, so the two must change together or the strips gap or overlap.
constexpr float TILE_HEIGHT = 0.1f;
// At the limit, 4000 layers * 4 sides * 4 corners + 8 for the lids make 64008 vertices.
constexpr int MAX_TILE_LAYERS = 4000;  // their vertices still have 16-bit numbers

// clang-format off
constexpr TileFace TILE_LIDS[] = {
    {Vector3::Down,    {{1, 0, 1}, {0, 0, 1}, {0, 0, 0}, {1, 0, 0}},             {{0.25f, 0}, {0, 0}, {0, 0.25f}, {0.25f, 0.25f}}},
    {Vector3::Up,      {{1, 0.1f, 1}, {1, 0.1f, 0}, {0, 0.1f, 0}, {0, 0.1f, 1}}, {{0, 0}, {0, 0.25f}, {0.25f, 0.25f}, {0.25f, 0}}},
};
// A side takes 0.025 of the texture for its height of 0.1, and a lid 0.25 for a length of 1, so
// both show it at the same scale.
constexpr TileFace TILE_SIDES[] = {
    {Vector3::Forward, {{1, 0, 1}, {1, 0.1f, 1}, {0, 0.1f, 1}, {0, 0, 1}}, {{0, 0.225f}, {0, 0.25f}, {0.25f, 0.25f}, {0.25f, 0.225f}}},
    {Vector3::Left,    {{0, 0, 1}, {0, 0.1f, 1}, {0, 0.1f, 0}, {0, 0, 0}}, {{0.025f, 0}, {0, 0}, {0, 0.25f}, {0.025f, 0.25f}}},
    {Vector3::Back,    {{0, 0, 0}, {0, 0.1f, 0}, {1, 0.1f, 0}, {1, 0, 0}}, {{0.25f, 0.025f}, {0.25f, 0}, {0, 0}, {0, 0.025f}}},
    {Vector3::Right,   {{1, 0, 0}, {1, 0.1f, 0}, {1, 0.1f, 1}, {1, 0, 1}}, {{0.225f, 0.25f}, {0.25f, 0.25f}, {0.25f, 0}, {0.225f, 0}}},
};
// clang-format on

struct TileBuilder {
    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uvs;
    std::vector<int> triangles;

    /// The face, squeezed into one of so many strips of the tile's height.
    void Add(const TileFace& face, float strip = 0, float strips = 1)
    {
        // Faces share no vertices, so each keeps its own flat normal. The third face starts at 8
        // and gets the triangles 8, 9, 10 and 8, 10, 11.
        const int first = static_cast<int>(vertices.size());
        for (const int corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + corner);
        for (const Vector3 corner : face.corners) {
            // Strip 2 of 4 runs from 0.1 * 2 / 4 = 0.05 up to 0.05 + 0.1 / 4 = 0.075.
            vertices.push_back({corner.x, TILE_HEIGHT * strip / strips + corner.y / strips, corner.z});
            normals.push_back(face.normal);
        }
        uvs.insert(uvs.end(), std::begin(face.uvs), std::end(face.uvs));
    }
};

}

void HomeUtils::SetLightEnable(GameObject* object, bool enable)
{
    if (const auto light = object ? object->GetComponent<Light>() : nullptr) light->SetEnabled(enable);
}

Ref<Material> HomeUtils::GetLightMaterial(std::string_view matPath)
{
    return SharedAssets::Load<Material>(matPath);
}

void HomeUtils::ChangeMeshColliderWithMeshFilter(GameObject* object)
{
    if (!object) return;
    const Ref<MeshCollider> collider = object->GetComponent<MeshCollider>();
    const Ref<MeshFilter> filter = object->GetComponent<MeshFilter>();
    if (collider && filter) collider->SetMesh(filter->mesh().Get());
}

void HomeUtils::CreateMultilayerTile(GameObject* object)
{
    if (!object) return;
    MeshFilter& filter = *object->GetComponent<MeshFilter>();
    // The sides get as many strips as the scale stretches them: at a scale of 4 each is 0.1 * 4 /
    // 4 = 0.1 high again. With 0 layers only the lids remain.
    const int layers = Mathx::ToInt(std::abs(object->transform().localScale().y));
    if (layers > MAX_TILE_LAYERS) return GameLog::Error("The tile {0} can't have {1} layers", object->name, layers);

    TileBuilder tile;
    for (const TileFace& lid : TILE_LIDS) tile.Add(lid);
    for (const TileFace& side : TILE_SIDES) {
        for (int layer = 0; layer < layers; ++layer) tile.Add(side, static_cast<float>(layer), static_cast<float>(layers));
    }
    filter.SetMesh(nullptr);  // copies of the tile may show the one before
    const Ref<Mesh> mesh = filter.mesh();
    mesh->SetVertices(tile.vertices);
    mesh->SetNormals(tile.normals);
    mesh->SetUvs(0, std::span<const Vector2>(tile.uvs));
    mesh->SetTriangles(tile.triangles);
}

std::optional<std::string> HomeUtils::GetCompressedTerrainData(Bytes src)
{
    if (!src) return std::nullopt;
    std::string compressed(src->size(), '\0');
    // Goes in as the room in the buffer and comes back as the length of the result.
    int32_t size = GetArraySize(src);
    if (!VoxelRuntime::VoxelRuntime::GetCompressedTerrainData(src->data(), GetArraySize(src), compressed.data(), size))
        return std::nullopt;
    return compressed.substr(0, static_cast<size_t>(size));
}

int HomeUtils::AddOrChangeVoxelTerrain(int id, std::string_view name, Vector3 basePos, Bytes src, int srcSize, int src_x,
                                       int src_z, float terrain_x, float terrain_z, float underGroundHeight,
                                       float overGroundHeight, int sampleLevel)
{
    constexpr float cellSize = VoxelRuntime::VoxelDefineData::CellSize, unitsPerMetre = 100;
    // The native side gets a bare pointer, so a length beyond the buffer must stop here.
    if (!src || srcSize < 0 || srcSize > GetArraySize(src)) return -1;
    // The depth may come with either sign: -3 and 10 give (3 + 10) * 100 = 1300.
    const int maxHeight = Mathx::ToInt((std::abs(underGroundHeight) + std::abs(overGroundHeight)) * unitsPerMetre);
    return VoxelRuntime::VoxelRuntime::AddOrChangeVoxelTerrain(id, name, basePos.x, basePos.y, basePos.z, src->data(), srcSize,
                                                               src_x, src_z, Mathx::ToInt(terrain_x / cellSize),
                                                               Mathx::ToInt(terrain_z / cellSize), maxHeight, sampleLevel);
}

void HomeUtils::Describe(TypeBuilder<HomeUtils>& t)
{
    t.Name("Draxen.Home.HomeUtils");
    t.Method("SetNavMeshSurfaceLayer", &SetNavMeshSurfaceLayer);
    t.Method("SetBakeVolume", &SetBakeVolume);
    t.Method("BuildNavMeshDataAsync", &BuildNavMeshDataAsync);
    t.Method("StopBuildNavMeshDataAsync", &StopBuildNavMeshDataAsync);
    t.Method("CreateEmptyNavMeshData", &CreateEmptyNavMeshData);
    t.Method("ApplyHomeNavMesh", &ApplyHomeNavMesh);
    t.Method("ResetNaviMesh2Static", &ResetNaviMesh2Static);
    t.Method("AddOrUpdateBoxNavMeshObstacle", &AddOrUpdateBoxNavMeshObstacle);
    t.Method("ChangeMeshColliderWithMeshFilter", &ChangeMeshColliderWithMeshFilter);
    t.Method("CreateMultilayerTile", &CreateMultilayerTile);
    t.Method("AddOrChangeVoxelTerrain", &AddOrChangeVoxelTerrain);
}

static const Registered<HomeUtils> registered;

}
