/*
 * Looks up the mesh entry for a level, turns it into a load task and puts the loaded mesh on the
 * renderer of the same object. `CreateLoadTask` comes first; when its load has ended,
 * `ApplyLoadTask` gives up the previous task and keeps the new one in `task` until `Destroy`. An
 * optional cache holds further loads of the applied meshes, which `ReleaseMeshCache` gives back.
 */
#include "character/model/lod_mesh_info.h"

#include "app/app_facade.h"
#include "character/model/tasks/lod_mesh_load_task.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "render/quality/frame_rate/frc_controller.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

using Manager::LoadSessionKey;

// The result points into `lodMeshes`, so it must not be kept across a change of that vector.
const LODMeshInfo::LODMesh* LODMeshInfo::GetLodMesh(LODLevel lodLevel) const
{
    const auto found = std::ranges::find(lodMeshes.rbegin(), lodMeshes.rend(), lodLevel, &LODMesh::level);
    return found == lodMeshes.rend() ? nullptr : &*found;
}

const LODMeshInfo::LODMesh* LODMeshInfo::GetLodMeshOrNearest(LODLevel lodLevel) const
{
    const LODMesh* entry = GetLodMesh(lodLevel);
    // With entries for levels 0 and 1, a request for level 2 gives that of level 1. A missing
    // level 0 or 1 stays null.
    return entry || lodLevel != LODLevel::LODLevel2 ? entry : GetLodMesh(LODLevel::LODLevel1);
}

int LODMeshInfo::GetLodSubmeshMask(LODLevel lodLevel) const
{
    const LODMesh* entry = GetLodMesh(lodLevel);
    // -1 has all bits set, so a level without an entry of its own draws all submeshes.
    return entry ? entry->submeshMask : -1;
}

Ref<Renderer> LODMeshInfo::GetRenderer() const
{
    const GameObject& object = gameObject();
    if (const auto skinned = object.GetComponent<SkinnedMeshRenderer>()) return skinned;
    // A plain renderer counts only together with a `MeshFilter`, because that is where `SetMesh`
    // puts its mesh.
    if (const auto plain = object.GetComponent<MeshRenderer>(); plain && object.GetComponent<MeshFilter>()) return plain;
    GameLog::Error("[EntityLod] {0} renderer not found!", name());
    return nullptr;
}

void LODMeshInfo::SetMesh(const Ref<Mesh>& mesh)
{
    if (const auto filter = gameObject().GetComponent<MeshFilter>()) filter->sharedMesh = mesh;
    if (const auto skinned = gameObject().GetComponent<SkinnedMeshRenderer>()) {
        skinned->sharedMesh = mesh;
        FRCController::SetNotRender(skinned.Get());
    }
}

Held<LodMeshLoadTask> LODMeshInfo::CreateLoadTask(LODLevel level, bool forceSync)
{
    const LODMesh* entry = GetLodMeshOrNearest(level);
    if (!entry) return nullptr;

    const auto load = Make<LodMeshLoadTask>();
    load->SetAssetInfo(entry->meshPath, entry->meshName, forceSync);
    // `ModelPiece::OnLodMeshLoaded` finds its way back to this component through the task.
    load->info = this;
    return load;
}

bool LODMeshInfo::ApplyLoadTask(const Held<LodMeshLoadTask>& loaded, bool setMesh)
{
    // Must come before the assignment: `Destroy` ends whatever `task` holds, which would otherwise
    // be the new load.
    Destroy(setMesh);
    task = loaded;
    const Ref<Mesh> mesh = task->asset();
    if (setMesh) SetMesh(mesh);
    // The cache takes a load of its own, so the mesh outlasts the task. A mesh already listed
    // isn't loaded again, which keeps one load for one later unload.
    if (cachedMesh && mesh && std::ranges::find(*cachedMesh, mesh) == cachedMesh->end())
        cachedMesh->push_back(
            AppFacade::resManager->LoadAsset<Mesh>(task->bundlePath, task->assetName, LoadSessionKey::InvalidKey));
    return static_cast<bool>(mesh);
}

void LODMeshInfo::Destroy(bool setMeshNull)
{
    if (setMeshNull) SetMesh(nullptr);
    // The member is emptied first, so a second call finds nothing to destroy. Without a resource
    // manager the task is merely dropped.
    if (const auto applied = std::exchange(task, nullptr); applied && AppFacade::resManager) applied->Destroy();
}

void LODMeshInfo::EnableMeshCache()
{
    // `emplace` would discard an older list without unloading its meshes.
    ReleaseMeshCache();
    cachedMesh.emplace();
}

void LODMeshInfo::ReleaseMeshCache()
{
    // An empty optional means that caching is off; a cache that is on may still hold no meshes.
    if (!cachedMesh) return;
    for (Ref<Mesh>& mesh : *cachedMesh) {
        if (mesh) AppFacade::resManager->UnloadAsset(mesh, LoadSessionKey::InvalidKey);
    }
    cachedMesh.reset();
}

void LODMeshInfo::LODMesh::Describe(TypeBuilder<LODMesh>& t)
{
    t.Name("Draxen.Game.LODMeshInfo.LODMesh");
    t.Saved("level", &LODMesh::level);
    t.Saved("meshPath", &LODMesh::meshPath);
    t.Saved("meshName", &LODMesh::meshName);
    t.Saved("submeshMask", &LODMesh::submeshMask);
}

void LODMeshInfo::Describe(TypeBuilder<LODMeshInfo>& t)
{
    t.Name("Draxen.Game.LODMeshInfo").Base<Component>();
    t.Saved("lodMeshes", &LODMeshInfo::lodMeshes);
}

static const Registered<LODMeshInfo::LODMesh, LODMeshInfo> registered;

}
