/*
 * Carries changes of the level of detail to a model's loaders, renderers, dynamic bones and
 * effects, and answers questions about its renderers, bounds and head. SetupLod connects the
 * handlers to the LOD view and registers the model; from then on each handler passes a change to
 * its own loaders first and to the effects last. The queries cover two kinds of model: one built
 * from separately loaded parts, and one whose face and body come with the physique.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/appearance/character_data.h"
#include "character/appearance/character_util.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/attachments/weapon_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_mesh_info.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/records/view_info_entity.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/scenes.h"
#include "render/environment/water/water_range_manager.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

#include <algorithm>

namespace Draxen::Game
{

void ModelView::SetupLod(LODType type)
{
    // The type and the handlers are set before the model is registered, so that a level change
    // coming from the manager finds them in place.
    lodView->lodType = type;
    lodView->lodSwitchAction = Call(this, &ModelView::OnLODChanged);
    lodView->weaponLodSwitchAction = Call(this, &ModelView::OnWeaponLODChanged);
    lodView->decorationLodSwitchAction = Call(this, &ModelView::OnDecorationLODChanged);
    lodView->rideflyLodSwitchAction = Call(this, &ModelView::OnRideFlyLODChanged);
    AppFacade::entityLodMgr->RegisterEntity(this, type);
}

int ModelView::GetLodLevel() const
{
    // Without a LOD view the answer is 0, the same number as for a real level 0.
    return lodView ? static_cast<int>(lodView->lodLevel) : 0;
}

void ModelView::OnLODChanged(bool syncLoad)
{
    physiqueModel->OnLODChanged(syncLoad);
    for (const auto& renderer : shaderView->GetRenderer()) {  // others change with their meshes
        if (!renderer->gameObject().GetComponent<LODMeshInfo>()) shaderView->SetRendererLod(renderer.Get(), lodView->lodLevel);
    }
    // The body stands for all three parts here: the face and hair loaders must exist whenever it
    // does.
    if (bodyPartModel) {
        bodyPartModel->OnLODChanged(syncLoad);
        facePartModel->OnLODChanged(syncLoad);
        hairPartModel->OnLODChanged(syncLoad);
    }
    if (dynamicBoneView)
        dynamicBoneView->UpdateLODState(lodView->lodLevel, lodView->lodType, DynamicBone::DYNAMIC_BONE_TYPE::ALL);
    // Told only after the loaders, renderers and bones have been given the new level.
    TellEffectsOfLod(EffectAppearanceLODType::Body);
    // The number of frames the bones skip also depends on the level. Without a quality manager
    // they keep their present one.
    if (AppFacade::qualityManager)
        SetDynamicBoneSkipFrame(AppFacade::qualityManager->GetDynamicSkipFrameByLodLevel(lodView->lodLevel));
}

void ModelView::OnWeaponLODChanged(bool syncLoad)
{
    if (weaponModel) weaponModel->OnLODChanged(syncLoad);
    // Sent even if there is no weapon, as effects are told of the level by kind and not by loader.
    TellEffectsOfLod(EffectAppearanceLODType::Weapon);
}

void ModelView::OnDecorationLODChanged(bool syncLoad)
{
    if (addonModel) addonModel->OnLODChanged(syncLoad);
    if (decorationModel) decorationModel->OnLODChanged(syncLoad);
    TellEffectsOfLod(EffectAppearanceLODType::Decoration);
}

void ModelView::OnRideFlyLODChanged(bool syncLoad)
{
    if (rideFlyModel) rideFlyModel->OnLODChanged(syncLoad);
    TellEffectsOfLod(EffectAppearanceLODType::RideFly);
}

void ModelView::SetDecorationCulled(bool culled)
{
    if (decorationModel) decorationModel->SetCulled(culled);
    // The effects learn of culling through the same call as of a level change.
    TellEffectsOfLod(EffectAppearanceLODType::Decoration);
}

void ModelView::TellEffectsOfLod(EffectAppearanceLODType type) const
{
    if (const auto generator = GetEffectGenerator()) generator->OnLodChanged(type);
}

void ModelView::SetHairForceLodHD(bool forceHD)
{
    constexpr std::string_view SceneWithFixedHair = "01_ysd_hdfj";
    // In such a scene the main player's hair stays as it is: neither the loader nor the ultra mode
    // is touched, whether the call turns HD on or off.
    if (isMainPlayer && Scenes::active().name.find(SceneWithFixedHair) != std::string::npos) return;
    // Hair with model ID 0 can't be forced to HD, but turning HD off still goes through, so an
    // earlier request can be undone after the hair is gone.
    if (!hairPartModel || (forceHD && hairPartModel->ModelID() == 0)) return;
    // When ray tracing is in effect the loader isn't forced, yet the ultra mode below still
    // follows the request.
    if (!Huawei::HuaweiRTCore::EnableRTFinalState()) hairPartModel->SetForceLodHD(forceHD, true, "hair");
    SetHairUltraMode(forceHD);
}

void ModelView::SetHairUltraMode(bool on)
{
    if (on)
        shaderView->SetHairUltraMode();
    else
        shaderView->ClearHairUltraMode();
}

// ---- Queries

Ref<SkinnedMeshRenderer> ModelView::GetFacePartSkinnedMeshRenderer() const
{
    return facePartModel ? facePartModel->skinnedMeshRenderer : nullptr;
}

Ref<SkinnedMeshRenderer> ModelView::GetBodyPartSkinnedMeshRenderer() const
{
    return bodyPartModel ? bodyPartModel->skinnedMeshRenderer : nullptr;
}

Ref<SkinnedMeshRenderer> ModelView::GetFacePartSkinnedMeshRendererInAllType() const
{
    const Ref<SkinnedMeshRenderer> part = GetFacePartSkinnedMeshRenderer();
    // A separately loaded part comes first; the mesh within the physique is the fallback and may
    // itself be null.
    return part ? part : physiqueModel->faceSkinMesh;
}

Ref<SkinnedMeshRenderer> ModelView::GetBodyPartSkinnedMeshRendererInAllType() const
{
    const Ref<SkinnedMeshRenderer> part = GetBodyPartSkinnedMeshRenderer();
    return part ? part : physiqueModel->bodySkinMesh;
}

bool ModelView::IsFaceRendererVisible() const
{
    const Ref<SkinnedMeshRenderer> face = GetFacePartSkinnedMeshRendererInAllType();
    // A model without a face renderer counts as not visible.
    return face && face->isVisible();
}

bool ModelView::IsBodyRendererVisible() const
{
    const Ref<SkinnedMeshRenderer> body = GetBodyPartSkinnedMeshRendererInAllType();
    return body && body->isVisible();
}

Bounds ModelView::GetBounds() const
{
    const Ref<SkinnedMeshRenderer> body = GetBodyPartSkinnedMeshRenderer();
    // Only a separate body part leads past this line. The box then covers the body and, if loaded,
    // the face, but not hair, weapons or a mount.
    if (!body) return physiqueModel->GetBounds();
    Bounds bounds = body->bounds();
    if (const auto face = GetFacePartSkinnedMeshRenderer()) bounds.Merge(face->bounds());
    return bounds;
}

Vector3 ModelView::GetHeadOffset(const Entites::ViewInfoEntity* viewInfo)
{
    const Ref<CharacterData> data = viewInfo ? CharacterUtil::GetCharacterData() : nullptr;
    if (!data) return Vector3::Zero;
    // A model ID other than 0 names the prefab directly; otherwise the physique among the parts
    // does.
    if (viewInfo->modelId != 0)
        return data->GetHeadOffset(PrefabLoadTask::GetAssetName(viewInfo->modelId, viewInfo->modelSubId, true));
    const Entites::ModelInfo* parts = viewInfo->modelInfo.Get();
    return data->GetHeadOffset(parts ? PrefabLoadTask::GetAssetName(parts->physique, parts->modelSubId, true) : "");
}

bool ModelView::CheckHeadUnderWater()
{
    using UnderWaterSpace::WaterRangeManager;
    // The call that looks up the bone answers false even if the head is under water, so a true
    // answer comes from the second call at the earliest. A bone that isn't found is looked up
    // again next time.
    if (!headboneTransform) {
        if (skeletonView) headboneTransform = skeletonView->GetBone(SkeletonView::HEAD_BONE_NAME);
        return false;
    }
    if (WaterRangeManager::waterRangeDataList.empty()) return false;
    const Vector3 head = headboneTransform->position();
    return std::ranges::any_of(WaterRangeManager::waterRangeDataList, [&](const auto& range) {
        // A width of zero or less marks water without sideways limits. Otherwise the edges are
        // excluded: a centre of 10 and a width of 20 cover x between 0 and 20, but neither 0 nor
        // 20 itself. A head exactly at the water's height counts as under water.
        const bool isEverywhere = range->sizeX <= 0;
        const bool isWithin =
            std::abs(head.x - range->centerX) < range->sizeX / 2 && std::abs(head.z - range->centerZ) < range->sizeZ / 2;
        return (isEverywhere || isWithin) && range->height >= head.y;
    });
}

}
