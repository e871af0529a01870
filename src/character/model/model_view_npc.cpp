/*
 * Dresses models of combined NPCs with the parts, colours, face textures and eye offsets from the
 * NPC's data. There are two ways in: SetNPCCombineDefaultModel builds the NPC from separately
 * loaded parts, while InitilializeNPCFace works on the renderers of a whole model. Both share
 * npcCombineView, which is made on first need and holds the current NPC's data. Materials may
 * arrive later than meshes, so the setters check that a part shows its latest request before they
 * touch it.
 */
#include "character/model/model_view.h"

#include "character/animation/view/animator_view.h"
#include "character/appearance/character_util.h"
#include "character/appearance/npc_combine_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "entities/records/view_info_entity.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::Game
{

using namespace Entites;
using NPC::NPCCombineView;
using NPC::NPCRenderData;

// Fills the gaps in the requested parts. With a requested face of 0 and body of 12, and NPC data
// of 7 and 9, the face becomes 7 and the body stays 12. Eyeballs go the other way: the NPC's own
// replace the requested ones whenever it has any.
static void FillOpenParts(ModelInfo& parts, const NPCRenderData& npc)
{
    if (parts.face == 0) parts.face = npc.faceResID;
    if (parts.body == 0) parts.body = npc.bodyResID;
    if (parts.hair == 0) parts.hair = npc.hairResID;
    if (npc.eyeballResID > 0) parts.eyeball = npc.eyeballResID;
}

bool ModelView::SetNPCCombineDefaultModel(ViewInfoEntity& viewInfo)
{
    viewInfo.InflateModelInfo(true, false);
    const Held<ModelInfo> parts = viewInfo.modelInfo;
    // These copies keep the steps after DoChangeModel independent of what it does to viewInfo.
    const int modelId = viewInfo.modelId, subId = viewInfo.modelSubId;
    const std::optional<NpcMakeUp> makeUp = parts->npcMakeUp;
    const int key = NPCCombineView::KeyOf(modelId, subId);
    const Ref<NPCRenderData> npc = NPCCombineView::GetNPCData(instanceId(), key);
    // Without NPC data the model isn't changed at all, and the caller learns so from the result.
    if (!npc) return false;

    FillOpenParts(*parts, *npc);
    // Compared before DoChangeModel, while the loaders still hold the old body and hair.
    // UpdateCombineNPCBodyAdditionBone acts on the flag once the new meshes are there.
    if (npcCombineView && bodyPartModel &&
        (!bodyPartModel->IsModelIdSame(parts->body) || !hairPartModel->IsModelIdSame(parts->hair)))
        npcCombineView->isNeedRebindNPCAnimator = true;
    const bool result = DoChangeModel(viewInfo);

    // A face without make-up counts as the default one. This call also makes sure that
    // npcCombineView exists for the lines below.
    CreateNPCCombineView().SetPartCombineNPCProperty(key, !makeUp);
    // A hair colour in the request takes precedence over the NPC's.
    if (!parts->hairColor && hairPartModel)
        hairPartModel->SetHairColor(npcCombineView->GetHairColorByCurNPCData(npc.Get()), {}, {});
    // The marker tells that a skin colour has been set already; the NPC's mustn't replace it.
    if (!shaderView->IsSetSkinColorMarker()) SetSkinColorInner(npc->skinColor, npc->skinSpecIntensity);
    SetNPCEyeballMaterials();
    if (makeUp) ChangeNPCFaceAlbedoTex(modelId, subId, makeUp->albedoTexId, makeUp->eyebrowId, makeUp->eyebrowColor);
    SetNPCFaceMaterials();
    UpdateNPCEyeballFacialAnimationRotateOffset();
    OnFaceMeshChanged();
    OnFaceBoneChange();
    UpdateCombineNPCBodyAdditionBone();
    return result;
}

NPCCombineView& ModelView::CreateNPCCombineView()
{
    if (!npcCombineView) npcCombineView = Make<NPCCombineView>(instanceId());
    return *npcCombineView;
}

void ModelView::SetNPCFaceMaterials()
{
    // While a newer face is loading, the renderer still shows the old mesh, which must not get the
    // new NPC's materials. The last argument asks for asynchronous loading unless the model is
    // forced to load at once.
    if (const auto face = GetFacePartSkinnedMeshRenderer(); face && facePartModel->ShowsLatestRequest())
        npcCombineView->SetNPCFaceMaterialAsync(instanceId(), shaderView.Get(), face.Get(), !forceSyncLoad);
}

void ModelView::SetNPCEyeballMaterials()
{
    // The eyes follow the same rule as the face, but their loader can be missing.
    if (const auto eyes = eyeballPartModel ? eyeballPartModel->skinnedMeshRenderer : nullptr;
        eyes && eyeballPartModel->ShowsLatestRequest())
        npcCombineView->SetNPCEyeballMaterialAsync(instanceId(), shaderView.Get(), eyes.Get(), !forceSyncLoad);
}

void ModelView::InitilializeNPCFace(int modelId, int modelSubId, const std::vector<Ref<Renderer>>& renderers)
{
    // Done before the early return, so that a model that isn't a combined NPC doesn't keep the
    // data of the one before. A view that belongs to separately loaded parts stays.
    if (npcCombineView && !npcCombineView->isPartLoaderNPC) npcCombineView = nullptr;
    if (!CharacterUtil::IsCombineNPC(modelId) || !NPCCombineView::PreCheckNPC(renderers)) return;

    SkinnedMeshRenderer* face = physiqueModel->faceSkinMesh.Get();
    SkinnedMeshRenderer* body = physiqueModel->bodySkinMesh.Get();
    NPCCombineView& view = CreateNPCCombineView();
    const bool isAccepted =
        view.SetNPCRendererAsync(instanceId(), modelId, modelSubId, renderers, shaderView.Get(), !forceSyncLoad);
    // The colour is set only if the view took the request and no other skin colour has been set.
    if (const auto npc = view.GetCurNPCData(); npc && isAccepted && !shaderView->IsSetSkinColorMarker())
        shaderView->SetSkinColor(face, body, npc->skinColor, npc->skinSpecIntensity);
    UpdateNPCEyeballFacialAnimationRotateOffset();
    shaderView->RefreshSSSStencilPassEnabled(face, body);
    UpdateFacialConstrainViewData();
}

void ModelView::ChangeNPCFaceAlbedoTex(int modelID, int subID, int albedoTexId, int eyebrowTexId, const Vector4& eyebrowHSV)
{
    NPCCombineView& view = CreateNPCCombineView();
    // Comes before the lookup, so the face stops counting as default even if there is no data for
    // this NPC.
    view.SetPartCombineNPCIsDefaultFace(false);
    const Ref<NPCRenderData> npc = NPCCombineView::GetNPCData(instanceId(), modelID, subID);
    if (!npc) return;
    const bool isFaceShown = facePartModel && facePartModel->ShowsLatestRequest();  // else it gets them when it comes
    view.ChangeNPCFaceTexture(shaderView.Get(), isFaceShown ? GetFacePartSkinnedMeshRenderer().Get() : nullptr,
                              NPCCombineView::GetNPCFaceAlbedoTexPathById(albedoTexId, physiqueId, npc->baseFaceId),
                              NPCCombineView::GetEyeBrowTexPathById(eyebrowTexId, physiqueId, npc->baseFaceId), eyebrowHSV);
}

void ModelView::RemoveNPCFaceTexture()
{
    if (npcCombineView) npcCombineView->RemoveNPCChangeFaceTexture();
}

void ModelView::UpdateNPCFaceRoot(LODLevel level)
{
    // The view serves only as a sign that this is a combined NPC; the update itself is static and
    // takes whichever face renderer the model has.
    if (npcCombineView)
        NPCCombineView::UpdateFaceSkinnedMeshRootBone(skeletonView.Get(), GetFacePartSkinnedMeshRendererInAllType().Get(), level);
}

void ModelView::GetNpcDefaultHairColor(int modelId, int modelSubId)
{
    std::optional<HairColor> color;
    if (npcCombineView)
        color = npcCombineView->GetHairColorByCurNPCData(NPCCombineView::GetNPCData(instanceId(), modelId, modelSubId).Get());
    color.value_or(HairColor()).Deflate();
}

Color ModelView::GetNPCSkinColor(int modelId, int modelSubId) const
{
    const Ref<NPCRenderData> npc = NPCCombineView::GetNPCData(instanceId(), modelId, modelSubId);
    // An NPC without data gives zeros throughout, alpha included.
    return npc ? npc->skinColor : Color{0, 0, 0, 0};
}

void ModelView::UpdateCombineNPCBodyAdditionBone()
{
    if (!npcCombineView || !npcCombineView->isNeedRebindNPCAnimator || !animatorView()) return;
    // Leaving here keeps the flag set, so a later call can rebind once both meshes are loaded.
    if (!GetBodyPartSkinnedMeshRenderer() || !hairPartModel->skinnedMeshRenderer) return;
    // If neither part brought extra bones, the animator has nothing new to bind.
    if (bodyPartModel->preAddTranList().empty() && hairPartModel->preAddTranList().empty()) return;
    RebindAnimator(ANIMATOR_TYPE::CHARACTER);
    // Cleared only after a rebind, so that one change of parts leads to one rebind.
    npcCombineView->isNeedRebindNPCAnimator = false;
}

void ModelView::UpdateNPCEyeballFacialAnimationRotateOffset()
{
    const Ref<NPCRenderData> npc = npcCombineView && facialAnimationComponent ? npcCombineView->GetCurNPCData() : nullptr;
    if (!npc) return;
    // The defaults go in first and the NPC's offsets second; the other way round, the defaults
    // would replace the offsets.
    SetDefaultEyesOfFacialAnimation();
    SetEyesOfFacialAnimation(npc->leftEyeRotateOffset, npc->rightEyeRotateOffset);
}

}
