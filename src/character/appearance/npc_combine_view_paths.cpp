/*
 * Builds the asset paths for an NPC's record and its face, eye and decal textures. All of it is
 * plain text work that touches no state and doesn't check whether an asset exists. Most functions
 * fill one pattern, while FacePathsOf and DecalPathsOf read the record and choose between
 * patterns. Textures are requested and later looked up by these strings, so the same input must
 * keep giving the same path.
 */
#include "character/appearance/npc_combine_view.h"

#include "core/text.h"

#include <algorithm>

namespace Draxen::NPC
{

// A decal's resource id packs physique and face: 1200345 splits into physique 12 and face 345.
static constexpr int DecalPhysiqueFactor = 100000;

// Sub id 0 is the base model and has a name of its own: (12, 0) gives
// Character/12/models/12_skeleton/12_skeleton.asset, and (12, 3) gives
// Character/12/models/12_3/12_3.asset.
std::string NPCCombineView::GetNPCDataPath(int modelID, int modelSubID)
{
    const std::string name = modelSubID == 0 ? Format("{0}_skeleton", modelID) : Format("{0}_{1}", modelID, modelSubID);
    return Format("Character/{0}/models/{1}/{1}.asset", modelID, name);
}

std::string NPCCombineView::GetNPCAbedoTexPathByName(std::string_view name, int physicID, int baseFaceID)
{
    // The placeholders follow the argument list, not the path: physique 12, face 5 and name "a"
    // give Character/12/models/face/5/npc_mask/textures/a.tga.
    return Format("Character/{0}/models/face/{2}/npc_mask/textures/{1}.tga", physicID, name, baseFaceID);
}

std::string NPCCombineView::GetNPCNormalTexPathByName(std::string_view normalTexName, int physicID, int baseFaceID)
{
    return GetNPCAbedoTexPathByName(normalTexName, physicID, baseFaceID);  // the same folder
}

// Used for a record that names no normal map; the file is then told by physique and face alone, as
// in 12_5_head_n_lod.tga.
std::string NPCCombineView::GetNPCNormalDefaultTexPathByName(int physicID, int baseFaceID)
{
    return Format("Character/{0}/models/face/{1}/npc_mask/textures/{0}_{1}_head_n_lod.tga", physicID, baseFaceID);
}

std::string NPCCombineView::GetNPCFaceAlbedoTexPathById(int makeupId, int physicID, int baseFaceId)
{
    return Format("Character/{0}/models/face/{1}/npc_makeup/textures/{0}_{1}_npcmakeup_{2}.tga", physicID, baseFaceId, makeupId);
}

std::string NPCCombineView::GetEyeLashTexPathById(int index, int physicID, int baseFaceID)
{
    // Face and index are easily swapped here: index 2 for physique 12 and face 5 ends in
    // face/5/eyeLash/textures/12_5_eyelash_d_2.tga.
    return Format("Character/{0}/models/face/{2}/eyeLash/textures/{0}_{2}_eyelash_d_{1}.tga", physicID, index, baseFaceID);
}

std::string NPCCombineView::GetEyeBrowTexPathById(int index, int physicID, int baseFaceID)
{
    return Format("Character/{0}/models/face/{2}/mask/eyebrow/textures/{0}_{2}_eyebrow_{1}.tga", physicID, index, baseFaceID);
}

// Eyeballs lie beside the face folder, not in it, though the base face still picks the subfolder.
std::string NPCCombineView::GetEyeBallTexPathById(int index, int physicID, int baseFaceID)
{
    return Format("Character/{0}/models/eyeball/{2}/textures/{0}_{2}_eyeball_d_{1}.tga", physicID, index, baseFaceID);
}

std::string NPCCombineView::GetEyeLashTexPathByNPCData(const NPCRenderData& npcData)
{
    // Numbering starts at 1, so an unset index of 0 falls back to the first texture. Eyebrows and
    // pupils do the same.
    return GetEyeLashTexPathById(std::max<int>(npcData.eyeLashIndex, 1), npcData.physicId, npcData.baseFaceId);
}

std::string NPCCombineView::GetEyeBrowTexPathByNPCData(const NPCRenderData& npcData)
{
    return GetEyeBrowTexPathById(std::max<int>(npcData.eyebrowIndex, 1), npcData.physicId, npcData.baseFaceId);
}

std::string NPCCombineView::GetEyeBallTexPathNPCData(const NPCRenderData& npcData)
{
    return GetEyeBallTexPathById(std::max<int>(npcData.eyePupilIndex, 1), npcData.physicId, npcData.baseFaceId);
}

NPCCombineView::FacePaths NPCCombineView::FacePathsOf(const NPCRenderData& npc)
{
    return {.albedo = GetNPCAbedoTexPathByName(npc.faceAlbedoPath, npc.physicId, npc.baseFaceId),
            .normal = npc.faceNormalPath.empty() ? GetNPCNormalDefaultTexPathByName(npc.physicId, npc.baseFaceId)
                                                 : GetNPCNormalTexPathByName(npc.faceNormalPath, npc.physicId, npc.baseFaceId),
            .eyeLash = GetEyeLashTexPathByNPCData(npc),
            .eyebrow = GetEyeBrowTexPathByNPCData(npc)};
}

// ---- Decals

std::string NPCCombineView::GetDecalTex(int resID, std::string_view name)
{
    return Format("Character/{0}/models/face/{1}/decal/textures/{0}_{1}_{2}.png", resID / DecalPhysiqueFactor,
                  resID % DecalPhysiqueFactor, name);
}

std::string NPCCombineView::GetDecalTex(int resID, int index)
{
    // Index 7 becomes the name decal_7, without the d or n that marks the files of a pair.
    return GetDecalTex(resID, Format("decal_{0}", index));
}

void NPCCombineView::GetDecalAlbedoNormalTex(int resID, std::string_view albedoName, std::string_view normalName,
                                             std::string& albedoPath, std::string& normalPath)
{
    // A pair differs in more than the letter: for id 1200345 and the name 3 the albedo is
    // 12_345_decal_d_3.png, but the normal is 12_345_decal_n_3.tga.
    albedoPath = GetDecalTex(resID, Format("decal_d_{0}", albedoName));
    normalPath = Format("Character/{0}/models/face/{1}/decal/textures/{0}_{1}_decal_n_{2}.tga", resID / DecalPhysiqueFactor,
                        resID % DecalPhysiqueFactor, normalName);
}

void NPCCombineView::GetDecalAlbedoNormalTex(int resID, int albedoIndex, int normalIndex, std::string& albedoPath,
                                             std::string& normalPath)
{
    GetDecalAlbedoNormalTex(resID, ToText(albedoIndex), ToText(normalIndex), albedoPath, normalPath);
}

// Names win over indices, and an id of 0 or less means no decal, with both paths left empty. Equal
// positive indices stand for a pair, so 4 and 4 give decal_d_4 and decal_n_4; 4 and 2 give just
// the single texture decal_4 and no normal path.
NPCCombineView::DecalPaths NPCCombineView::DecalPathsOf(const NPCRenderData::DecalData& decal)
{
    DecalPaths paths;
    const int id = decal.decalResID;
    if (id <= 0) return paths;
    if (!decal.decalAlbedoName.empty() && !decal.decalNormalName.empty())
        GetDecalAlbedoNormalTex(id, decal.decalAlbedoName, decal.decalNormalName, paths.albedo, paths.normal);
    else if (!decal.decalAlbedoName.empty() || !decal.decalNormalName.empty())
        paths.albedo = GetDecalTex(id, decal.decalAlbedoName);
    else if (decal.decalAlbedoIndex > 0 && decal.decalAlbedoIndex == decal.decalNormalIndex)
        GetDecalAlbedoNormalTex(id, decal.decalAlbedoIndex, decal.decalNormalIndex, paths.albedo, paths.normal);
    else
        paths.albedo = GetDecalTex(id, decal.decalAlbedoIndex);
    return paths;
}

}
