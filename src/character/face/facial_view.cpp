/*
 * Binds the renderers of one character's face and eyeballs to the recorded bones and makeup, and
 * takes the changes back when a face or the whole view goes. SetInitializeData and Initialize
 * store the settings; SetFace and SetEyeballs then apply the records to the renderers they
 * receive. The records are kept apart from the renderer, so a replacement face can be given the
 * same look. LateUpdate advances the blend between merged faces and counts down to the release of
 * the makeup merge's inputs. The picking methods share one grid, which is made on first use.
 */
#include "character/face/facial_view.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/face/facial_merge_tex_view.h"
#include "character/face/picking/facial_grid_view.h"
#include "character/face/sculpting/facial_adjust_view.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::Game
{

using namespace Face;

FacialView::FacialView() : facialAdjustView(Make<FacialAdjustView>()), facialMergeTexView(Make<FacialMergeTexView>()) {}

FacialView::~FacialView() = default;

void FacialView::SetConstraintView(FacialConstraintView* view)
{
    constrainView = view;
}

void FacialView::SetInitializeData(bool facialMode, bool highFacial, bool defaultMakeup, bool defaultBone, bool forceSync,
                                   int textureSize)
{
    isFacialMode = facialMode;
    isHighFacial = highFacial;
    isDefaultMakeup = defaultMakeup;
    isDefaultBone = defaultBone;
    isForceSync = forceSync;
    combineTextureSize = textureSize;
    isNeedInitialize = shape.isBoneChange = true;
}

void FacialView::Initialize(ShaderView* sv, SkeletonView* skeleton, int physique, int faceModelId, int modelInstanceId)
{
    shaderView = sv;
    skeletonView = skeleton;
    physiqueId = physique;
    modelId = faceModelId;
    instanceID = modelInstanceId;
    makeup.textures.Finish();
    // OnDestroyView drops the merge view, so a view that is initialized again needs a new one.
    if (!facialMergeTexView) facialMergeTexView = Make<FacialMergeTexView>();
    if (!isDefaultBone && !facialAdjustView->isInit) InitAdjustView();
    isInitialize = shape.isBoneChange = true;
    isNeedInitialize = false;
}

void FacialView::SetFace(SkinnedMeshRenderer* face, int faceModelId)
{
    // The old face is cleared while faceRenderer still points to it, because ClearFaceRenderer
    // resets that renderer's materials and blend shapes.
    if (!face) {
        ClearFaceRenderer();
        faceRenderer = nullptr;
        return;
    }
    // Binding the same renderer again is a no-op: even a different faceModelId is not taken over.
    if (face == faceRenderer.Get()) return;

    // The comparison needs the previous id, so it comes before the assignment. Handles, merge view
    // and grid are destroyed only when the head model differs.
    if (faceModelId != modelId) DestroyHelpers();
    modelId = faceModelId;
    ClearFaceRenderer();
    faceRenderer = face;
    // The merge keyword sits on the materials, so a new face needs it switched on again although
    // merge.isOn has not changed.
    if (merge.isOn) SetIsInFacialMerge(true);
    ApplyColorAndTextureChange();
    ApplyBoneChange();
}

void FacialView::SetEyeballs(SkinnedMeshRenderer* eyeballs)
{
    if (eyeballs == eyeballRenderer.Get()) return;
    eyeballRenderer = eyeballs;
    // A null renderer just unbinds the eyeballs; nothing is written to them.
    if (!eyeballs) return;
    SetEyeballsColorAndTex();
    ApplyBoneChange();
}

/// Takes back what was written to the bound face. The records stay for the next one.
void FacialView::ClearFaceRenderer()
{
    // The materials let go of the decal and eyebrow textures before ReleaseAllTextures runs below.
    if (faceRenderer && ShaderConfigData::Valid()) {
        for (const Ref<Material>& material : faceMaterials()) {
            material->DisableKeyword(ShaderConfigData::DECAL_KEYWORLD);
            material->SetTexture(CharacterUtil::FACE_EYEBROW_MASK, nullptr);
            material->SetTexture(CharacterUtil::DECAL_TEX, nullptr);
        }
    }
    ReleaseAllTextures();
    if (facialMergeTexView) facialMergeTexView->DestroyView();

    const Mesh* mesh = faceRenderer ? faceRenderer->mesh() : nullptr;
    for (const auto& [name, index] : shape.blendShapeIndexDic) {
        // The recorded indices are checked against the mesh as it is now, which may be gone or
        // have fewer blend shapes.
        if (mesh && index < std::ssize(mesh->blendShapes)) faceRenderer->SetBlendShapeWeight(index, 0);
    }
    shape.blendShapeIndexDic.Clear();
    // Marks the bones as changed so that the next ApplyBoneChange does not take the new face for
    // one that is up to date.
    shape.isBoneChange = true;
    shape.isClearAvatar = false;
}

void FacialView::DestroyHelpers()
{
    // The adjust view is made in the constructor and stays after OnDestroyView, so it is used
    // without a check, unlike the other two.
    facialAdjustView->DestroyView();
    if (facialMergeTexView) facialMergeTexView->DestroyView();
    if (facialGridView) facialGridView->Destroy();
}

void FacialView::LateUpdate()
{
    if (facialGridView) facialGridView->LateUpdate();
    UpdateFacialMergeFactor();
    if (isFacialMode || isDefaultMakeup) return;  // the plain face shows its textures unmerged
    if (!isFaceAsyncReady || makeup.isClearMakeupCount < 0) return;
    // The test reads the count before lowering it. From 2, two updates return and leave 1 and then
    // 0; the third goes on to the release and leaves -1, which is idle. The count stands still
    // while the guards above return.
    if (makeup.isClearMakeupCount-- > 0) return;
    ReleaseMergedTextures();
    if (!facialMergeTexView) return;
    facialMergeTexView->UnloadUnuseResource();
    if (!facialMergeTexView->GetIsNeedNormal()) RestoreNormalMap();
}

void FacialView::OnDestroyView()
{
    eyeballRenderer = nullptr;
    // Must run before faceRenderer is reset and before the texture records are cleared, since it
    // works on the bound face.
    ClearFaceRenderer();
    faceRenderer = nullptr;
    facialInfo.sparkDic.Clear();
    facialInfo.textureDic.Clear();
    facialInfo.mergeTextureDic.Clear();
    facialInfo.boneDic.Clear();
    ReleaseReplacedTextures();
    DestroyHelpers();
    facialMergeTexView = nullptr;
    isInitialize = isNeedInitialize = false;
}

void FacialView::ClearCacheWhenChangeScene()
{
    FacialAdjustView::ClearAllCache();
}

void FacialView::SetShowDefaultMakeupAndBone(bool defaultMakeup, bool defaultBone)
{
    // std::exchange stores the new flag and returns the old one. Both flags are stored before
    // anything is applied, so ApplyBoneChange already sees the new makeup flag too.
    const bool hasMakeupChanged = std::exchange(isDefaultMakeup, defaultMakeup) != defaultMakeup;
    if (std::exchange(isDefaultBone, defaultBone) != defaultBone) {
        shape.isBoneChange = true;
        ApplyBoneChange();
    }
    if (hasMakeupChanged) ApplyColorAndTextureChange();
}

// ---- Materials

bool FacialView::IsInitRender(bool isFace) const
{
    return isInitialize && (isFace ? faceRenderer : eyeballRenderer);
}

std::span<const Ref<Material>> FacialView::RuntimeMaterials(Renderer* renderer) const
{
    if (!shaderView) return {};
    return shaderView->GetRuntimeMaterials(renderer);
}

bool FacialView::hasFaceMaterials() const
{
    // Counts slots, not materials: a list of empty slots still gives true, while faceMaterials()
    // then returns nothing. A true result also proves that shaderView is set.
    return !RuntimeMaterials(faceRenderer.Get()).empty();
}

FacialView::Materials FacialView::faceMaterials() const
{
    Materials materials;
    for (const Ref<Material>& material : RuntimeMaterials(faceRenderer.Get())) {
        if (material) materials.push_back(material);
    }
    return materials;
}

FacialView::Materials FacialView::skinMaterials() const
{
    Materials materials = faceMaterials();
    std::erase_if(materials, std::not_fn(IsSkinMaterial));
    return materials;
}

// ---- Picking

void FacialView::InitFacialGrid(SkeletonView* skeleton, int physicID)
{
    // The grid exists after this call even if skeleton is null, which is why the callers use
    // facialGridView without a check. When Init returns true the grid is hidden, so a caller that
    // wants it visible must activate it afterwards.
    if (!facialGridView) facialGridView = Make<FacialGridView>();
    if (skeleton &&
        facialGridView->Init(faceRenderer.Get(), skeleton->skeletonRoot.Get(), skeleton->headBnRoot.Get(), physicID, modelId))
        facialGridView->SetActive(false, false);
}

void FacialView::SetGridActive(bool active, bool isImediate)
{
    InitFacialGrid(skeletonView.Get(), physiqueId);
    if (isFacialMode) facialGridView->SetActive(active, isImediate);
}

void FacialView::SetGridValue(int value, Transform* avatarTran)
{
    InitFacialGrid(skeletonView.Get(), physiqueId);
    if (!isFacialMode) return;
    facialGridView->SetMaskValue(value);
    facialGridView->SetClickPoint(avatarTran);
}

int FacialView::GetGridValue(Vector2 screenPos)
{
    InitFacialGrid(skeletonView.Get(), physiqueId);
    return isFacialMode ? facialGridView->RayCast(screenPos) : -1;
}

Ref<Transform> FacialView::GetAvatarByID(int boneID, int leftRight) const
{
    return isFacialMode ? facialAdjustView->GetAvatarTran(boneID, leftRight) : nullptr;
}

int FacialView::GetClosetAvatarBoneID(Vector2 screenPos) const
{
    return isFacialMode ? facialAdjustView->GetClosetAvatarBoneID(screenPos) : -1;
}

int FacialView::GetDragLeftRightType(Vector2 screenPos)
{
    InitFacialGrid(skeletonView.Get(), physiqueId);
    const int side = facialGridView->GetScreenPosInColliderLeftRightType(screenPos);
    // A collider hit decides the side. Otherwise it is the last decimal digit of the closest
    // bone's id: 1042 gives 2, the right side. An id of -1 stays -1, because % keeps the sign.
    return side >= 0 ? side : facialAdjustView->GetClosetAvatarBoneID(screenPos) % 10;
}

Vector3 FacialView::DragAvatarWithBoneID(int boneID, int leftRight, Vector2 movePos) const
{
    return facialAdjustView->GetDragValue(boneID, leftRight, movePos);
}

}
