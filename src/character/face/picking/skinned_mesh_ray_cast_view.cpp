/*
 * Bakes the current pose of a skinned mesh into a collider and casts screen rays at it to read
 * texture coordinates. Init loads the collider mesh and builds an undrawn object for it,
 * CommonUpdate rebakes at the chosen rate, and GetRaycastUV keeps its answer and hit point, which
 * GetLastRayCastPointScreenPos projects again. Nothing is baked before Init has succeeded.
 */
#include "character/face/picking/skinned_mesh_ray_cast_view.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "character/animation/cloth_physic_util.h"
#include "character/appearance/character_util.h"
#include "core/game_log.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/shared_assets.h"

#include <algorithm>

namespace Draxen::Game
{

// Collider meshes are looked up without LOD marks, so "face_lod" becomes "face". Null without a
// manager or a matching entry.
static Ref<Mesh> LoadColliderMesh(std::string_view assetName)
{
    if (!AppFacade::entityLodMgr) return nullptr;
    const auto* entry =
        AppFacade::entityLodMgr->GetColliderMesh(Replace(Replace(assetName, CharacterUtil::LODHD_MODEL_KEY, ""), "_lod", ""));
    return entry ? SharedAssets::Load(entry->path, TypeOf<Mesh>(), entry->mesh).As<Mesh>() : nullptr;
}

bool SkinnedMeshRayCastView::Init(Transform* modelTran, SkinnedMeshRenderer* skinnedMesh, std::string_view assetName, int rate,
                                  std::span<const std::string> shaderNameFilters)
{
    if (!skinnedMesh || assetName.empty()) return false;
    if (rate < 1 && rate != EveryUpdate) {
        GameLog::Error("SkinnedMeshRayCastView can't have the update rate {0}", rate);
        return false;
    }
    // A live collider for the same mesh name is kept, so a new rate or filter list has no effect
    // here.
    if (meshCollider && skinnedMesh->NameEquals(skinnedMeshName)) return true;

    // The refusals above leave an existing collider working; from here on it is gone, even if the
    // load fails.
    DestroyView();
    lodShareMesh = LoadColliderMesh(assetName);
    if (!lodShareMesh) return false;

    for (int slot = 0; slot < skinnedMesh->materialCount(); ++slot) {
        const Ref<Material> material = skinnedMesh->sharedMaterials()[slot];
        const auto isInName = [&](std::string_view word) { return material && material->NameContains(word); };
        // The material slot doubles as a submesh index of the collider mesh, so both meshes must
        // order their parts alike.
        if (isInName(ClothPhysicUtil::CLOTH_MAT_NAME) || std::ranges::any_of(shaderNameFilters, isInName))
            disableSubMeshIndexList.push_back(slot);
    }
    updateRate = rate;
    CreateCollider(modelTran, *skinnedMesh);
    skinnedMeshName = skinnedMesh->name();
    isInit = true;
    isHitted = false;
    return true;
}

void SkinnedMeshRayCastView::CreateCollider(Transform* modelTran, const SkinnedMeshRenderer& source)
{
    const Ref<GameObject> object = GameObject::Create("SkinMeshRayCastGO");
    object->layer = LayerDefine::LAYER_CAMERA_COLLISION;
    object->transform().SetParent(modelTran, false);
    meshCollider = object->AddComponent<MeshCollider>();
    newRayCastSkinMesh = object->AddComponent<SkinnedMeshRenderer>();
    newRayCastSkinMesh->SetEnabled(false);
    // Sharing the source's bones makes the bake follow the visible pose; the collider mesh needs
    // the same bone order.
    newRayCastSkinMesh->bones = source.bones;
    newRayCastSkinMesh->rootBone = source.rootBone;
    newRayCastSkinMesh->sharedMesh = lodShareMesh;
    lodBakeMesh = New<Mesh>();
}

void SkinnedMeshRayCastView::DestroyView()
{
    if (meshCollider) DestroyNow(&meshCollider->gameObject());
    DestroyLater(std::exchange(lodBakeMesh, nullptr).Get());
    SharedAssets::Unload(std::exchange(lodShareMesh, nullptr));
    disableSubMeshIndexList.clear();
    skinnedMeshName.clear();
    TimerCounter = 0;
    isInit = false;
}

void SkinnedMeshRayCastView::SetEnable(bool value)
{
    if (meshCollider) meshCollider->SetEnabled(value);
}

void SkinnedMeshRayCastView::CommonUpdate()
{
    if (!isInit) return;
    // With a rate of 10 the counter values 0, 10 and 20 rebake, so the first update does too.
    if (updateRate == EveryUpdate || TimerCounter % updateRate == 0) UpdateCollider();
    ++TimerCounter;
}

void SkinnedMeshRayCastView::UpdateCollider()
{
    if (!isInit || !meshCollider) return;
    newRayCastSkinMesh->BakeMesh(*lodBakeMesh, true);
    // Baking refills the mesh, so the pass-through parts are emptied after every bake. The
    // collider mesh may have fewer submeshes than the source has materials.
    for (const int subMesh : disableSubMeshIndexList) {
        if (subMesh < lodBakeMesh->subMeshCount()) lodBakeMesh->SetTriangles({}, subMesh);
    }
    meshCollider->SetMesh(lodBakeMesh.Get());
}

Vector2 SkinnedMeshRayCastView::GetRaycastUV(Vector2 mousePosition, bool isForceUpdate, const Camera* camera, bool isWorldCamera)
{
    if (isForceUpdate) UpdateCollider();
    // After a hit at (0.3, 0.6) in frame 7, frame 8 returns (0.3, 0.6) wherever the pointer has
    // gone.
    if (Time::frameCount % 2 == 0) return preUV;
    if (!camera && !AppFacade::cameraManager) return NoHit;

    const Ray ray =
        camera ? isWorldCamera ? ScreenPlaces::RayThrough(*camera, mousePosition) : camera->ScreenPointToRay(mousePosition)
               : AppFacade::cameraManager->ScreenPointToRayWithScale(mousePosition);
    RayHit hit;
    // The ray may meet another collider of this layer, which counts as a miss.
    isHitted = CollisionScene::CastRay(ray, hit, Mathx::Infinity, 1u << LayerDefine::LAYER_CAMERA_COLLISION) &&
               hit.collider.Get() == meshCollider.Get();
    if (isHitted) hitWorldPos = hit.point;
    return preUV = isHitted ? hit.uv : NoHit;
}

Vector2 SkinnedMeshRayCastView::GetLastRayCastPointScreenPos(const Camera* camera, bool isWorldCamera) const
{
    // The stored point is fixed in the world: the result follows the camera, not later movement of
    // the face.
    if (!isHitted) return NoHit;
    if (!camera) return AppFacade::cameraManager->WorldToScreenPositon(hitWorldPos);
    return (isWorldCamera ? ScreenPlaces::FromWorld(*camera, hitWorldPos) : camera->WorldToScreenPoint(hitWorldPos)).XY();
}

}
