/*
 * Dresses a combined NPC, whose head, body, hair, eyes and beard are separate meshes, from one
 * data record. SetNPCRendererAsync sets the ids, fetches the record and either applies it at once
 * or requests the textures first; the callback then calls SetNPCRender when the awaited arrivals
 * are complete. Parts are recognized by key words in the renderers' names. UnloadNPCRender works
 * out the same paths from the record and releases them, so it needs the ids that were used for
 * loading. The remaining methods look after the head's blend shapes and root bone.
 */
#include "character/appearance/npc_combine_view.h"

#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"

#include <algorithm>

namespace Draxen::NPC
{

using Game::CharacterUtil;
using Game::ShaderView;

namespace
{

constexpr int RequiredParts = 4;

bool NameContainsAny(const Renderer& renderer, std::initializer_list<std::string_view> words)
{
    return std::ranges::any_of(words, [&](std::string_view word) { return renderer.NameContains(word); });
}

}

// ---- The record

int NPCCombineView::KeyOf(int modelId, int subId)
{
    // Joins what GetNPCData splits by division and remainder. A sub id must be smaller than the
    // multiplier, or it would spill into the model id. The unsigned arithmetic keeps an overflow
    // defined.
    return static_cast<int>(uint32_t(modelId) * CharacterUtil::NPC_MODELID_MUL + uint32_t(subId));
}

Ref<NPCRenderData> NPCCombineView::GetNPCData(int instanceId, int npcModelIDAndSubID)
{
    return GetNPCData(instanceId, npcModelIDAndSubID / CharacterUtil::NPC_MODELID_MUL,
                      npcModelIDAndSubID % CharacterUtil::NPC_MODELID_MUL);
}

Ref<NPCRenderData> NPCCombineView::GetNPCData(int instanceId, int modelId, int modelSubId)
{
    return CharacterUtil::GetNPCRenderDataByPath(instanceId, GetNPCDataPath(modelId, modelSubId));
}

Ref<NPCRenderData> NPCCombineView::GetCurNPCData()
{
    // The ids aren't compared with the kept record, so whoever changes them must clear it, as
    // SetIds does. After a failed load the next call tries again.
    if (!curNPCData) curNPCData = GetNPCData(instanceId, modelId, modelSubId);
    return curNPCData;
}

int NPCCombineView::GetFaceModelId()
{
    const Ref<NPCRenderData> npc = GetCurNPCData();
    return npc ? npc->baseFaceId : 0;
}

/// Another NPC has another record, and doesn't wait for the textures of the last one.
void NPCCombineView::SetIds(int newModelId, int newSubId)
{
    // With unchanged ids the record is kept and running waits go on.
    if (newModelId == modelId && newSubId == modelSubId) return;
    modelId = newModelId;
    modelSubId = newSubId;
    curNPCData = nullptr;
    combined.textures.Finish();
    facePart.textures.Finish();
}

// ---- Combined models

bool NPCCombineView::IsCombineNPCRenderer(const Renderers& renderers)
{
    const auto isPart = [](const Ref<Renderer>& renderer) {
        return renderer && NameContainsAny(*renderer, {CharacterUtil::BODY_MODEL_KEY, CharacterUtil::FACE_MODEL_KEY,
                                                       CharacterUtil::HAIR_MODEL_KEY, CharacterUtil::EYEBALL_MODEL_KEY});
    };
    // A renderer whose name holds several of the words counts once. The beard isn't among the
    // words, so it doesn't help to reach the number.
    return std::ranges::count_if(renderers, isPart) >= RequiredParts;
}

NPCCombineView::PartMeshes NPCCombineView::GetPartSkinnedMesh(const Renderers& skinMeshArray)
{
    PartMeshes parts;
    if (skinMeshArray.size() < RequiredParts) return parts;
    for (const Ref<Renderer>& renderer : skinMeshArray) {
        const auto skin = renderer.As<SkinnedMeshRenderer>();
        if (!skin) continue;
        // These tests are independent: a name with two key words fills two parts, and if several
        // renderers match the same word, the last one wins.
        if (skin->NameContains(CharacterUtil::FACE_MODEL_KEY)) parts.head = skin;
        if (skin->NameContains(CharacterUtil::BODY_MODEL_KEY)) parts.body = skin;
        if (skin->NameContains(CharacterUtil::HAIR_MODEL_KEY)) parts.hair = skin;
        if (skin->NameContains(CharacterUtil::EYEBALL_MODEL_KEY)) parts.eye = skin;
        if (skin->NameContains(CharacterUtil::BEARD_MODEL_KEY)) parts.beard = skin;
    }
    return parts;
}

bool NPCCombineView::SetNPCRendererAsync(int newInstanceId, int newModelId, int newSubId, const Renderers& skinMeshArray,
                                         ShaderView* shaderView, bool isAsync)
{
    // Turned away before any member changes, so the view keeps its present NPC.
    if (newModelId > CharacterUtil::LastCombinedNpcId || !PreCheckNPC(skinMeshArray)) return false;
    // This NPC's textures are already on their way. The running request goes on with the renderers
    // and shader view it was started with.
    if (newModelId == modelId && newSubId == modelSubId && combined.textures.isWaiting()) return true;

    instanceId = newInstanceId;
    SetIds(newModelId, newSubId);
    const Ref<NPCRenderData> npc = GetCurNPCData();
    if (!npc || npc->isGhost) return false;

    // Both paths are set ahead of the branch, because SetNPCRender reads pupilPath from the view
    // in either case.
    facePaths = FacePathsOf(*npc);
    pupilPath = GetEyeBallTexPathNPCData(*npc);
    if (!isAsync) {
        SetNPCRender(instanceId, modelId, modelSubId, skinMeshArray, shaderView, false, this);
        return true;
    }

    // Must be stored before the requests: a texture that this instance already holds runs the
    // callback within the call, and the callback reads these members.
    combined.renderers = skinMeshArray;
    combined.shaderView = shaderView;
    // Kept apart from the pointer, so the callback can tell a request without a shader view from
    // one whose view no longer yields materials for the head.
    combined.hasShaderView = shaderView;
    const std::string paths[] = {facePaths.albedo, facePaths.normal, facePaths.eyeLash, facePaths.eyebrow, pupilPath};
    combined.textures.Expect(std::ssize(paths));
    for (const std::string& path : paths)
        CharacterUtil::GetTextureByIDAsync(instanceId, path, Call(this, &NPCCombineView::OnFinishLoadNPCTexture));
    return true;
}

void NPCCombineView::OnFinishLoadNPCTexture(Ref<Object>)
{
    if (!combined.textures.Arrive()) return;
    // The wait ends before the rendering, so a later call for the same NPC starts anew and isn't
    // answered as still loading.
    combined.textures.Finish();
    const WaitingPart head{combined.shaderView, GetPartSkinnedMesh(combined.renderers).head};
    // With a shader view but no head materials there is nothing to dress, so the result of the
    // loads isn't applied.
    if (combined.hasShaderView && head.materials().empty()) return;
    SetNPCRender(instanceId, modelId, modelSubId, combined.renderers, combined.shaderView.Get(), false, this);
}

bool NPCCombineView::SetNPCRender(int instanceID, int modelId, int modelSubId, const Renderers& skinMeshArray,
                                  ShaderView* shaderView, bool isNeedInstantiateMat, NPCCombineView* combinewView)
{
    const PartMeshes parts = GetPartSkinnedMesh(skinMeshArray);
    if (modelId > CharacterUtil::LastCombinedNpcId || !parts.isComplete()) return false;
    // With a view, its kept record is used, and the model id given here serves only for the range
    // check. Without one, the ids pick the record.
    const Ref<NPCRenderData> npc = combinewView ? combinewView->GetCurNPCData() : GetNPCData(instanceID, modelId, modelSubId);
    if (!npc) return false;

    for (const NPCRenderData::MopherData& shape : npc->mopherDatas)
        parts.head->SetBlendShapeWeight(GetMorpherIndexByNData(parts.head.Get(), shape), shape.value);
    // Stands after the shapes, so a ghost gets its face shape but none of the materials below, and
    // the caller gets false.
    if (npc->isGhost) return false;

    // A shader view's runtime materials come first, and isNeedInstantiateMat then has no effect. A
    // part that wasn't found yields an empty list, so the setters below can be called for it as
    // well.
    const auto materialsOf = [&](const Ref<SkinnedMeshRenderer>& part) -> std::vector<Ref<Material>> {
        if (!part) return {};
        if (shaderView) return shaderView->GetRuntimeMaterials(part.Get());
        return isNeedInstantiateMat ? part->materials() : part->sharedMaterials();
    };
    SetNPCFaceMaterial(instanceID, materialsOf(parts.head), *npc, combinewView, true);
    SetNPCBodyMaterial(instanceID, materialsOf(parts.body), npc->bodyData);
    SetNPCHairMaterial(instanceID, materialsOf(parts.hair), *npc, shaderView);
    SetNPCEyeballMaterial(instanceID, combinewView ? combinewView->pupilPath : GetEyeBallTexPathNPCData(*npc),
                          materialsOf(parts.eye), *npc);
    SetNPCBeardMaterial(materialsOf(parts.beard), *npc);
    // Comes after the setters, once the new textures are in place. Only the head's renderer is
    // toggled.
    Game::ShowMaterialChanges(*parts.head);
    if (shaderView) shaderView->RefreshTransparentMaterials();  // an NPC often fades in while its textures load
    return true;
}

void NPCCombineView::UnloadNPCRender(int instanceId, int modelID, int modelSubID, const Renderers& renders, bool isNeedDestroyMat)
{
    if (modelID > CharacterUtil::LastCombinedNpcId) return;
    for (const Ref<Renderer>& renderer : renders) {
        // The loop serves only to destroy materials; without the flag it passes over each
        // renderer, and just the assets are released.
        if (!isNeedDestroyMat || !renderer.As<SkinnedMeshRenderer>()) continue;
        if (!NameContainsAny(*renderer,
                             {CharacterUtil::FACE_MODEL_KEY, CharacterUtil::HAIR_MODEL_KEY, CharacterUtil::EYEBALL_MODEL_KEY}))
            continue;
        for (const Ref<Material>& material : renderer->sharedMaterials()) {
            // A material that is an asset may be in use elsewhere, so only those made at run time
            // are destroyed.
            if (material && !material->isAsset) DestroyLater(material.Get());
        }
    }
    // The paths to release come from the record, so it is loaded again if this instance doesn't
    // hold it.
    if (const Ref<NPCRenderData> npc = GetNPCData(instanceId, modelID, modelSubID)) {
        const FacePaths face = FacePathsOf(*npc);
        const DecalPaths decal = DecalPathsOf(npc->decalData);
        for (const std::string& path :
             {GetEyeBallTexPathNPCData(*npc), face.albedo, face.normal, face.eyebrow, face.eyeLash, decal.albedo, decal.normal,
              npc->hairData ? npc->hairData->rotationCubeMapNode.assetPath() : "", npc->bodyData.rotationCubeMapNode.assetPath()})
            CharacterUtil::RemoveAssetByID(instanceId, path);
    }
    // Released last, as the paths above were read from it. An instance holds a path once, so one
    // call undoes both the load at rendering and the one above.
    CharacterUtil::RemoveAssetByID(instanceId, GetNPCDataPath(modelID, modelSubID));
}

// ---- The face's mesh

int NPCCombineView::GetMorpherIndexByNData(const SkinnedMeshRenderer* skinMesh, const NPCRenderData::MopherData& morpherData)
{
    const Mesh* mesh = skinMesh ? skinMesh->mesh() : nullptr;
    if (!mesh) return -1;
    const int hint = morpherData.index;
    // The stored index is only a hint and counts if the shape there has the stored name. Index 12
    // on a mesh with 10 shapes fails the range test, which must come before the access, and the
    // name is searched instead.
    if (hint >= 0 && hint < std::ssize(mesh->blendShapes) && mesh->blendShapes[hint].name == morpherData.name) return hint;
    return mesh->FindBlendShape(morpherData.name);
}

/// Gives the head its authored shapes, and only these.
void NPCCombineView::UpdateMorpherChannelScale(FacialAnimation::FacialAnimationComponent* component,
                                               SkinnedMeshRenderer* headSkinMesh)
{
    const Mesh* mesh = headSkinMesh ? headSkinMesh->mesh() : nullptr;
    // Uses the kept record without loading one, so nothing changes until a record is there.
    if (!curNPCData || !mesh) return;
    // All weights start at 0, which resets the shapes that the record doesn't name. On a mesh with
    // five shapes, a record with 40 for index 3 gives 0, 0, 0, 40, 0.
    std::vector<float> weights(mesh->blendShapes.size());
    for (const NPCRenderData::MopherData& shape : curNPCData->mopherDatas) {
        // A shape that this mesh lacks comes back as -1 and would write outside the vector.
        if (const int index = GetMorpherIndexByNData(headSkinMesh, shape); index >= 0) weights[index] = shape.value;
    }
    for (int index = 0; index < std::ssize(weights); ++index) {
        headSkinMesh->SetBlendShapeWeight(index, weights[index]);
        // The component is given the zeros too, so that it agrees with the mesh.
        if (component) component->SetOwnShape(index, weights[index]);
    }
}

void NPCCombineView::UpdateFaceSkinnedMeshRootBone(Game::SkeletonView* skeletonView, SkinnedMeshRenderer* face, LODLevel lodLevel)
{
    if (!skeletonView || !face || lodLevel < LODLevel::LODLevelHD || lodLevel > LODLevel::LODLevel2) return;
    // Levels up to LODLevel0 hang on the neck bone, the others up to LODLevel2 on the head bone.
    // This relies on the order of the enum's values.
    const std::string_view wanted =
        lodLevel <= LODLevel::LODLevel0 ? CharacterUtil::BN_NECK_BIP_NAME : CharacterUtil::BN_HEAD_BIP_NAME;
    // Spares the bone search when the root is already right.
    if (face->rootBone && face->rootBone->NameEquals(wanted)) return;
    // If the skeleton lacks the bone, the face keeps its present root.
    if (const Ref<Transform> bone = skeletonView->GetBoneInMainRoot(wanted)) face->rootBone = bone;
}

}
