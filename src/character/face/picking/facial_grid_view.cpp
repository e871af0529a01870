/*
 * Draws an animated copy of a face's mesh over the face and finds the face part under a point of
 * the screen. Init loads the assets and builds the part colliders, the copy and, if quality
 * allows, a collider of the skinned face; Destroy gives them all back. SetMaskValue chooses the
 * highlighted part and its colliders, and LateUpdate then animates the strength in touchPara.z and
 * bakes the current pose into the copy. RayCast names the part and side under a point, while
 * GetScreenPosInColliderLeftRightType uses the chosen colliders to settle the side alone.
 */
#include "character/face/picking/facial_grid_view.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "character/appearance/character_util.h"
#include "character/face/picking/skinned_mesh_ray_cast_view.h"
#include "character/face/picking/touch_shader_ids.h"
#include "character/face/sculpting/facial_data.h"
#include "core/text.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Face
{

using Game::CharacterUtil;
using Manager::LoadSessionKey;

namespace
{

constexpr int PartLayer = LayerDefine::LAYER_MAIN_PLAYER, SkinLayer = LayerDefine::LAYER_CAMERA_COLLISION;
constexpr int NoPart = -1, Left = CharacterUtil::FACIAL_LEFT_TYPE, Right = CharacterUtil::FACIAL_RIGHT_TYPE;
constexpr float SideDistance = 120;  // pixels around a selected collider that count as its side
constexpr float FadeFactor = 3;      // the grid fades so much faster than it pulses
// One percent larger along x and z, so that the copy's surface doesn't coincide with that of the
// face.
constexpr Vector3 GridScale{1.01f, 1, 1.01f};

const PropertyKey MinTouchAlpha("_minTouchAlpha"), MaxTouchAlpha("_maxTouchAlpha"), FlowSpeed("_flowSpeed"),
    FlowAcceSpeed("_flowAcceSpeed"), FlowAcceMul("_flowAcceMul"), FlowMin("_flowMin");

/// "7_l" is 71, "7_r" 72 and "7" 70.
int ValueOfCollider(const Collider& collider)
{
    const std::string& name = collider.name();
    // A name without an underscore is parsed whole, and one that isn't a number gives part 0.
    const int part = ParseInt(name.substr(0, name.find('_'))).value_or(0);
    // The letters are looked for in the whole name and "l" is tried first, so beyond their suffix
    // the collider names must be free of both.
    return Mathx::ToInt(part * 10.0 + (collider.NameContains("l") ? Left : collider.NameContains("r") ? Right : 0));
}

}

// ---- Life

bool FacialGridView::Init(SkinnedMeshRenderer* skinMeshRender, Transform* skeletonRoot, Transform* headRoot, int physicID,
                          int modelID)
{
    if (!skinMeshRender || !skinMeshRender->rootBone || !skeletonRoot || !CharacterUtil::IsEnableFacialCustom(physicID, modelID))
        return false;
    // The same face is already built; false tells the caller that nothing changed.
    if (isInit && physicID == curPhysicID && modelID == curModelID && skinMeshRender == faceRender.Get()) return false;

    // Has to run before skeletonInstanceID is replaced below, because the former textures are
    // given back under the former id.
    Destroy();
    const auto path = [&](std::string_view pattern) { return Format(pattern, physicID, modelID); };
    loadMat = SharedAssets::Load<Material>(path("Character/{0}/models/face/{1}/materials/{0}_{1}_grid.mat"));
    loadCollider = SharedAssets::Load<GameObject>(path("Character/{0}/prefabs/{0}_{1}_facial_touch.prefab"));
    skeletonInstanceID = skeletonRoot->Id();
    Texture2D* const lines = HoldTexture(path("Character/{0}/models/face/{1}/textures/{0}_{1}_facial_line.tga"));
    Texture2D* const mask = HoldTexture(path("Character/{0}/models/face/{1}/textures/{0}_{1}_facial_mask.tga"));
    Texture2D* const flow = HoldTexture("Character/10000/models/face/10000/textures/10000_10000_facial_flow.png");
    // The grid can't be drawn without its mask and material. What was loaded up to here stays held
    // until the next Destroy.
    if (!mask || !loadMat) return false;

    // The parameters change every frame, so they go into a copy and leave the loaded asset as it
    // is.
    gridMat = New<Material>(*loadMat);
    gridMat->SetTexture(TouchIds::Lines, lines);
    gridMat->SetTexture(TouchIds::Mask, mask);
    gridMat->SetTexture(TouchIds::Flow, flow);
    touchPara = gridMat->GetVector(TouchIds::Params);
    // The strength starts at zero until SetMaskValue sets it.
    touchPara.z = 0;
    gridMat->SetVector(TouchIds::Params, touchPara);

    // Must be set before the grid and the collision are created, since both read it.
    faceRender = skinMeshRender;
    if (loadCollider) CreateColliders(headRoot, physicID, modelID);
    CreateGrid(*skeletonRoot);
    InitHighQualityCollision(*skeletonRoot, *mask);
    curPhysicID = physicID;
    curModelID = modelID;
    return isInit = true;
}

Texture2D* FacialGridView::HoldTexture(std::string path)
{
    // The path is noted before the texture is asked for, so Destroy gives back each request,
    // whether or not it brought a texture.
    return CharacterUtil::GetTextureByID(skeletonInstanceID, texturePaths.emplace_back(std::move(path))).Get();
}

void FacialGridView::CreateColliders(Transform* headRoot, int physicID, int modelID)
{
    const Ref<FacialData> data = CharacterUtil::GetFacialData(physicID, modelID);
    meshColliderGO = Manager::ResourcesManager::ResInstantiate(loadCollider, headRoot, false);
    // RayCast asks this layer for the part colliders, so the children have to be on it as well.
    meshColliderGO->Visit(true, [](GameObject& object) { object.layer = PartLayer; });
    Transform& root = meshColliderGO->transform();
    root.SetLocalPosition(data ? data->facialTouchcolliderPos : Vector3::Zero);
    root.SetLocalEulerAngles({0, 90, 90});
    // UpdateCurColliderByValue looks the parts up by name through this index.
    root.BuildNameIndex();
}

void FacialGridView::CreateGrid(Transform& skeletonRoot)
{
    bakeRenderMesh = New<Mesh>();
    faceRender->BakeMesh(*bakeRenderMesh, true);
    bakeFaceGO = GameObject::Create("FacialTouchFlow");
    // The filter shares the mesh that LateUpdate bakes into, so a new pose shows without assigning
    // it again.
    bakeFaceGO->AddComponent<MeshFilter>()->sharedMesh = bakeRenderMesh;
    bakeFaceGO->AddComponent<MeshRenderer>()->SetSharedMaterial(gridMat.Get());
    bakeFaceGO->transform().SetParent(&skeletonRoot, false);
    bakeFaceGO->transform().SetLocalScale(GridScale);
}

void FacialGridView::InitHighQualityCollision(Transform& skeletonRoot, const Texture2D& mask)
{
    // Replaces whatever SetHighQualityCollision chose before; without a quality manager that
    // choice stands.
    if (AppFacade::qualityManager) isHighQualityCollision = AppFacade::qualityManager->GetZOVIHighQualityCollision();
    // The part numbers are read from the mask's pixels, which needs a readable texture.
    if (!mask.isReadable()) isHighQualityCollision = false;
    if (!isHighQualityCollision) return;

    skinnedMeshRayCastView = Make<Game::SkinnedMeshRayCastView>();
    // If the skinned collider can't be built, picking falls back on the part colliders.
    isHighQualityCollision = skinnedMeshRayCastView->Init(&skeletonRoot, faceRender.Get(), faceRender->name(), 1, {});
    if (!isHighQualityCollision) return;
    // The pixels lie row after row, so the width is enough to find one; ValueOfTexel works out the
    // number of rows from it.
    maskColors = mask.GetPixels32();
    textureSize = mask.width();
}

void FacialGridView::Destroy()
{
    // Init comes here before anything was built, so each step has to cope with an empty reference.
    // The instances go before the assets they were made from.
    DestroyNow(meshColliderGO.Get());
    DestroyNow(bakeFaceGO.Get());
    DestroyNow(bakeRenderMesh.Get());
    DestroyNow(gridMat.Get());
    if (const auto view = std::exchange(skinnedMeshRayCastView, nullptr)) view->DestroyView();
    CharacterUtil::ForceUnloadAsset(std::exchange(loadMat, nullptr), LoadSessionKey::InvalidKey);
    CharacterUtil::ForceUnloadAsset(std::exchange(loadCollider, nullptr), LoadSessionKey::InvalidKey);
    for (const std::string& path : std::exchange(texturePaths, {})) CharacterUtil::RemoveAssetByID(skeletonInstanceID, path);
    maskColors = {};
    isInit = false;
}

// ---- Showing

void FacialGridView::SetLayer(int layer)
{
    if (isInit && bakeFaceGO) bakeFaceGO->layer = layer;
}

void FacialGridView::SetActive(bool value, bool isImediate)
{
    if (!isInit || !bakeFaceGO) return;
    if (meshColliderGO) meshColliderGO->SetActive(value);
    if (skinnedMeshRayCastView) skinnedMeshRayCastView->SetEnable(value);
    // When closing slowly, the copy stays active so that Fade can be seen, and Fade hides it at
    // the end.
    if (value || isImediate) bakeFaceGO->SetActive(value);
    isPlaying = value;
    isClosing = !value;
}

void FacialGridView::SetMaskValue(int value)
{
    if (!isInit || !gridMat) return;
    // Read from the material anew, because AdvanceFlow has changed the speed and acceleration
    // since the last selection.
    minTouchAlpha = gridMat->GetFloat(MinTouchAlpha);
    maxTouchAlpha = gridMat->GetFloat(MaxTouchAlpha);
    curSpeed = gridMat->GetFloat(FlowSpeed);
    flowAccelerate = gridMat->GetFloat(FlowAcceSpeed);

    // The mask holds bytes as 0 to 1: part 51 gives 0.2 and a window from 0.199 to 0.201.
    // Neighbouring parts lie about 0.004 apart, so the window holds just one. Zero or less gives
    // -1, which no mask value reaches, so nothing is highlighted.
    const float level = value > 0 ? static_cast<float>(value) / 255 : -1;
    touchPara = {level - FACIAL_TOUCH_STEP, level + FACIAL_TOUCH_STEP, maxTouchAlpha, gridMat->GetVector(TouchIds::Params).w};
    flowPara = gridMat->GetVector(TouchIds::FlowParams);
    flowPara.x = gridMat->GetFloat(FlowMin);
    gridMat->SetVector(TouchIds::Params, touchPara);
    gridMat->SetVector(TouchIds::FlowParams, flowPara);
    isPlaying = true;
    isClosing = false;
    UpdateCurColliderByValue(value);
}

void FacialGridView::LateUpdate()
{
    if (!isInit || !faceRender || !bakeFaceGO) return;
    // isPlaying and isClosing are never both true. When Fade ends it lowers both, and the costly
    // baking below is skipped.
    if (isClosing) Fade();
    if (isPlaying) Pulse();
    if (!isPlaying && !isClosing) return;
    bakeFaceGO->GetComponent<MeshRenderer>()->SetEnabled(faceRender->IsActiveAndEnabled());
    // Baked every frame, so that the grid follows the face as it moves.
    faceRender->BakeMesh(*bakeRenderMesh, true);
    if (curAvatar) AdvanceFlow();
    gridMat->SetVector(TouchIds::FlowParams, flowPara);
}

void FacialGridView::Fade()
{
    // The sign only tells the direction of the pulse, so it is dropped here. The strength falls by
    // 0.1667 * 3 = 0.5 a second: from 0.5 the fade takes about one second.
    touchPara.z -= std::abs(touchSpeed) * Time::deltaTime * FadeFactor;
    gridMat->SetVector(TouchIds::Params, touchPara);
    if (touchPara.z >= 0) return;
    if (bakeFaceGO) bakeFaceGO->SetActive(false);
    isPlaying = isClosing = false;
}

void FacialGridView::Pulse()
{
    if (curAvatar) {
        const Vector3 touched = curAvatar->position();
        gridMat->SetVector(TouchIds::Position, {touched.x, touched.y, touched.z, 0});
    }
    // With limits of 0.2 and 0.8, a strength of 0.803 is set back to 0.8 and the speed turns, so
    // the next frame goes down. Without the clamp, a large overshoot could still be outside on the
    // next frame, and the direction would turn again and again.
    if (minTouchAlpha <= touchPara.z && touchPara.z <= maxTouchAlpha) {
        touchPara.z += touchSpeed * Time::deltaTime;
    } else {
        touchSpeed = -touchSpeed;
        touchPara.z = Mathx::Clamp(touchPara.z, minTouchAlpha, maxTouchAlpha);
    }
    gridMat->SetVector(TouchIds::Params, touchPara);
}

void FacialGridView::AdvanceFlow()
{
    // The flow moves by the speed before this frame's acceleration is added to it.
    flowPara.x += curSpeed * Time::deltaTime;
    curSpeed += flowAccelerate * Time::deltaTime;
    flowAccelerate *= gridMat->GetFloat(FlowAcceMul);
}

// ---- Picking

void FacialGridView::UpdateCurColliderByValue(int value)
{
    if (!meshColliderGO) return;
    const auto find = [&](std::string_view suffix) {
        return meshColliderGO->transform().Indexed(Format("{0}{1}", value, suffix));
    };
    const auto colliderOf = [](const Ref<Transform>& node) {
        return node ? node->gameObject().GetComponent<MeshCollider>() : nullptr;
    };
    // Part 7 looks for "7_l" and then for "7", so a part in the middle is held as the left one.
    // The right one becomes empty if there is no "7_r".
    const Ref<Transform> left = find("_l");
    curSelectMeshColliderLeft = colliderOf(left ? left : find(""));
    curSelectMeshColliderRight = colliderOf(find("_r"));
}

int FacialGridView::RayCast(Vector2 screenPos)
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!isInit || !camera) return NoPart;
    // The skinned collider and the placements are brought up to date first, or the ray would meet
    // an earlier pose.
    if (skinnedMeshRayCastView) skinnedMeshRayCastView->CommonUpdate();
    CollisionScene::SyncPlacements();

    RayHit hit;
    const Ray ray = ScreenPlaces::RayThrough(*camera, screenPos);
    if (!CollisionScene::CastRay(ray, hit, Mathx::Infinity, 1u << (isHighQualityCollision ? SkinLayer : PartLayer)))
        return NoPart;
    return isHighQualityCollision ? ValueOfTexel(hit) : ValueOfCollider(*hit.collider);
}

int FacialGridView::ValueOfTexel(const RayHit& hit) const
{
    // The ray may also meet another collider on the skin's layer, which has no place in the mask.
    if (maskColors.empty() || hit.collider != skinnedMeshRayCastView->meshCollider) return NoPart;
    const Vector2 uv = hit.uv2;
    const int rows = static_cast<int>(maskColors.size()) / textureSize;
    // A coordinate of exactly 1 would land one past the last pixel, so it is clamped.
    const int x = std::clamp(Mathx::ToInt(uv.x * static_cast<float>(textureSize)), 0, textureSize - 1);
    const int y = std::clamp(Mathx::ToInt(uv.y * static_cast<float>(textureSize)), 0, rows - 1);
    const int part = maskColors[x + textureSize * y].r;
    // Red values of 0 and 1 mean no part. Red 7 at u = 0.7 gives 71, the left side; exactly 0.5
    // counts as right.
    return part <= 1 ? NoPart : part * 10 + (uv.x > 0.5f ? Left : Right);
}

/// The nearer of the selected colliders decides; further away, the side that was hit, if it belongs to the selected part.
int FacialGridView::GetScreenPosInColliderLeftRightType(Vector2 screenPos)
{
    const int value = RayCast(screenPos);
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    const auto distanceTo = [&](const Ref<MeshCollider>& collider) {
        // A missing collider counts as just too far away. Both comparisons below are strict, so it
        // can't win, and a tie between two near ones goes to the left.
        if (!collider || !camera) return SideDistance;
        return std::min(SideDistance,
                        Vector2::Distance(ScreenPlaces::FromWorld(*camera, collider->bounds().center).XY(), screenPos));
    };
    const float left = distanceTo(curSelectMeshColliderLeft);
    if (distanceTo(curSelectMeshColliderRight) < left) return Right;
    if (left < SideDistance) return Left;

    // The remainder keeps the sign, so RayCast's -1 stays -1 and is returned below as nothing.
    const int side = value % 10;
    const Ref<MeshCollider> selected = side == Right ? curSelectMeshColliderRight : curSelectMeshColliderLeft;
    if (side < 0 || !selected) return side;
    if (!selected->NameContains(ToText(value / 10))) return NoPart;
    // A hit without a side counts as left, just as its collider is held as the left one.
    return side == Right ? Right : Left;
}

}
