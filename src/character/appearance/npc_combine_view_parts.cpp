/*
 * Dresses the face and eyes of an NPC whose parts load separately, and puts makeup over the
 * record's face. SetPartCombineNPCProperty comes first, as it sets the ids and the flag that the
 * later calls work from. An asynchronous call stores its paths and requests the textures; the
 * callbacks ignore the object they receive and look the textures up again by path. Face and makeup
 * each wait on a counter of their own, while the pupil is a single texture and needs none.
 */
#include "character/appearance/npc_combine_view.h"

#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"

namespace Draxen::NPC
{

using Game::CharacterUtil;
using Game::ShaderView;

std::vector<Ref<Material>> NPCCombineView::WaitingPart::materials() const
{
    if (!shaderView) return {};
    return shaderView->GetRuntimeMaterials(renderer.Get());
}

void NPCCombineView::SetPartCombineNPCProperty(int npcModelIDAndSubID, bool needDefaultFace)
{
    // The quotient is the model and the remainder the sub id: were the multiplier 100, 1203 would
    // give 12 and 3.
    SetIds(npcModelIDAndSubID / CharacterUtil::NPC_MODELID_MUL, npcModelIDAndSubID % CharacterUtil::NPC_MODELID_MUL);
    isNPCNeedDefaultFace = needDefaultFace;
    isPartLoaderNPC = true;
    // The record's own albedo and eyebrows are wanted again, so a wait for makeup ends here.
    if (needDefaultFace) makeup.textures.Finish();
}

// ---- Face and eyes

void NPCCombineView::SetNPCFaceMaterialAsync(int instanceID, ShaderView* shaderView, Renderer* face, bool isAsync)
{
    const Ref<NPCRenderData> npc = GetCurNPCData();
    // A repeated call for the face already being waited for is dropped. Another renderer takes its
    // place, since only one face part is remembered.
    if (!npc || (facePart.textures.isWaiting() && facePart.part.renderer == Ref(face))) return;

    instanceId = instanceID;
    facePart.part = {shaderView, face};
    facePaths = FacePathsOf(*npc);
    if (!isAsync) return WriteFace(facePart.part);

    std::vector<std::string> paths{facePaths.normal, facePaths.eyeLash};
    // Two textures are awaited, or four when the record's albedo and eyebrows are wanted too.
    if (isNPCNeedDefaultFace) paths.insert(paths.end(), {facePaths.albedo, facePaths.eyebrow});
    // The count is set before the first request, so that a callback arriving during the loop is
    // already expected.
    facePart.textures.Expect(static_cast<int>(paths.size()));
    for (const std::string& path : paths)
        CharacterUtil::GetTextureByIDAsync(instanceId, path, Call(this, &NPCCombineView::OnFinishFaceTextureLoad));
}

void NPCCombineView::OnFinishFaceTextureLoad(Ref<Object>)
{
    // Nothing is written until the last texture is in, so the face changes in one go.
    if (!facePart.textures.Arrive()) return;
    facePart.textures.Finish();
    WriteFace(facePart.part);
}

void NPCCombineView::WriteFace(const WaitingPart& face)
{
    const std::vector<Ref<Material>> materials = face.materials();
    const Ref<NPCRenderData> npc = GetCurNPCData();
    // A null shader view yields no materials, so this test also covers the use of the view below.
    if (!npc || materials.empty()) return;
    SetNPCFaceMaterial(instanceId, materials, *npc, this, isNPCNeedDefaultFace);
    face.shaderView->RefreshTransparentMaterials();
}

void NPCCombineView::SetNPCEyeballMaterialAsync(int newInstanceId, ShaderView* shaderView, Renderer* eyeballs, bool isAsync)
{
    const Ref<NPCRenderData> npc = GetCurNPCData();
    if (!npc) return;
    instanceId = newInstanceId;
    pupilPath = GetEyeBallTexPathNPCData(*npc);
    // The part travels with the callback, so each request keeps its own renderer; path and
    // instance id are read from this object on arrival, so the latest ones count.
    const WaitingPart part{shaderView, eyeballs};
    if (isAsync)
        CharacterUtil::GetTextureByIDAsync(instanceId, pupilPath, Call(this, &NPCCombineView::OnPupilTextureLoaded, part));
    else
        OnPupilTextureLoaded(part, nullptr);
}

void NPCCombineView::OnPupilTextureLoaded(const WaitingPart& eyeballs, Ref<Object>)
{
    const Ref<NPCRenderData> npc = GetCurNPCData();
    if (!npc || !eyeballs.shaderView) return;
    SetNPCEyeballMaterial(instanceId, pupilPath, eyeballs.materials(), *npc);
    eyeballs.shaderView->RefreshTransparentMaterials();
}

// ---- Makeup

void NPCCombineView::ChangeNPCFaceTexture(ShaderView* shaderView, Renderer* faceRender, std::string albedoPath,
                                          std::string eyebrowTex, Vector4 eyebrowHSV)
{
    // Stored before the check for a renderer, so RefreshNPCChangeFaceTexture can put the makeup on
    // a face that comes later.
    makeup.albedo.path = albedoPath;
    makeup.eyebrow.path = eyebrowTex;
    makeup.eyebrowHSV = eyebrowHSV;
    if (!faceRender) return makeup.textures.Finish();  // the face that comes gets them, and the one that leaves keeps its own

    const WaitingPart face{shaderView, faceRender};
    makeup.textures.Expect(2);
    for (const std::string& path : {albedoPath, eyebrowTex})
        CharacterUtil::GetTextureByIDAsync(instanceId, path, Call(this, &NPCCombineView::OnNPCFaceTextureLoaded, face));
}

void NPCCombineView::OnNPCFaceTextureLoaded(const WaitingPart& face, Ref<Object>)
{
    if (!face.shaderView || !face.renderer || !makeup.textures.Arrive()) return;
    const std::vector<Ref<Material>> materials = face.materials();
    if (materials.empty()) return;

    const Ref<Texture2D> albedo = TakeMakeup(makeup.albedo), eyebrow = TakeMakeup(makeup.eyebrow);
    for (const Ref<Material>& material : materials) {
        if (!Game::IsSkinMaterial(material)) continue;
        // Each texture counts by itself: if only the albedo loaded, the eyebrow mask keeps its
        // texture and its HSV.
        if (albedo) material->SetTexture(CharacterUtil::SHADER_MAIN_TEX, albedo.Get());
        if (!eyebrow) continue;
        material->SetTexture(CharacterUtil::FACE_EYEBROW_MASK, eyebrow.Get());
        material->SetVector(CharacterUtil::FACE_EYEBROW_HSV, makeup.eyebrowHSV);
    }
    Game::ShowMaterialChanges(*face.renderer);
    face.shaderView->RefreshTransparentMaterials();
}

Ref<Texture2D> NPCCombineView::TakeMakeup(MakeupTexture& wanted) const
{
    const Ref<Texture2D> texture = CharacterUtil::GetTextureByID(instanceId, wanted.path);
    // With A shown and B wanted, A is released and B noted as shown once B is there. Until then A
    // stays held, and a second call with B shown releases nothing.
    if (texture && wanted.shown != wanted.path)
        CharacterUtil::RemoveAssetByID(instanceId, std::exchange(wanted.shown, wanted.path));
    return texture;
}

void NPCCombineView::RefreshNPCChangeFaceTexture(ShaderView* shaderView, Renderer* faceRender)
{
    if (!isNPCNeedDefaultFace)
        ChangeNPCFaceTexture(shaderView, faceRender, makeup.albedo.path, makeup.eyebrow.path, makeup.eyebrowHSV);
}

void NPCCombineView::RemoveNPCChangeFaceTexture()
{
    makeup.textures.Finish();
    // Emptying what is shown keeps a second call from releasing the same path again. The wanted
    // paths and the HSV stay stored.
    for (MakeupTexture* texture : {&makeup.albedo, &makeup.eyebrow})
        CharacterUtil::RemoveAssetByID(instanceId, std::exchange(texture->shown, {}));
}

}
