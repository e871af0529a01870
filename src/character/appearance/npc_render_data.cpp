/*
 * Tells the type system how an NPC's look is saved. Each `Describe` gives its type a full name and
 * pairs saved names with members. `NPCRenderData` is the root: it holds the nested types by value,
 * in vectors or, for the hair, through a `Held` reference, and their own descriptions cover what
 * lies inside them. The static object at the end lists these types for registration. Apart from
 * that, only `assetPath` computes anything.
 */
#include "character/appearance/npc_render_data.h"

#include "character/appearance/character_names.h"
#include "core/text.h"
#include "host/object/describe.h"

namespace Draxen::NPC
{

std::string NPCRenderData::RotationCubeMapNode::assetPath() const
{
    // Strips the editor's resource prefix on each call and leaves the member as it is, so data
    // that is saved again keeps the path the editor knows.
    return Replace(rotationCubeMapPath, Game::CharacterNames::EDITOR_RES_PREFIX, "");
}

// The strings are the saved names and the member pointers are where the values live. A member can
// be renamed freely, but a changed string no longer matches data saved under the old one.
void NPCRenderData::DecalData::Describe(TypeBuilder<DecalData>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.DecalData");
    t.Saved("decalResID", &DecalData::decalResID);
    t.Saved("decalAlbedoIndex", &DecalData::decalAlbedoIndex);
    t.Saved("decalNormalIndex", &DecalData::decalNormalIndex);
    t.Saved("decalAlbedoName", &DecalData::decalAlbedoName);
    t.Saved("decalNormalName", &DecalData::decalNormalName);
    t.Saved("typePara", &DecalData::typePara);
    t.Saved("rotatePara", &DecalData::rotatePara);
    t.Saved("offsetScale", &DecalData::offsetScale);
    t.Saved("color", &DecalData::color);
}

void NPCRenderData::MopherData::Describe(TypeBuilder<MopherData>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.MopherData");
    // The position and the name of the shape are both saved, and an entry without a position keeps
    // -1.
    t.Saved("index", &MopherData::index);
    t.Saved("name", &MopherData::name);
    t.Saved("value", &MopherData::value);
}

void NPCRenderData::FacialAnimationConstraintData::Describe(TypeBuilder<FacialAnimationConstraintData>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.FacialAnimationConstraintData");
    // The spelling is part of the saved name, so it has to stay as it is even if the member is
    // renamed.
    t.Saved("avatrID", &FacialAnimationConstraintData::avatrID);
    t.Saved("isLeft", &FacialAnimationConstraintData::isLeft);
    t.Saved("localToHeadRootMatrix", &FacialAnimationConstraintData::localToHeadRootMatrix);
}

// Used by value in both the hair and the body colours, so a change to these names affects both.
void NPCRenderData::RotationCubeMapNode::Describe(TypeBuilder<RotationCubeMapNode>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.RotationCubeMapNode");
    t.Saved("rotationCubeMapPath", &RotationCubeMapNode::rotationCubeMapPath);
    t.Saved("rotationCubeMapOn", &RotationCubeMapNode::rotationCubeMapOn);
    t.Saved("rotationCubemapParams", &RotationCubeMapNode::rotationCubemapParams);
    t.Saved("rotationCubemapParams1", &RotationCubeMapNode::rotationCubemapParams1);
    t.Saved("cubemapColor", &RotationCubeMapNode::cubemapColor);
}

void NPCRenderData::NPCHairColor::Describe(TypeBuilder<NPCHairColor>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.NPCHairColor");
    t.Saved("isFashionOn", &NPCHairColor::isFashionOn);
    t.Saved("hairMainColor", &NPCHairColor::hairMainColor);
    t.Saved("dye1Color", &NPCHairColor::dye1Color);
    t.Saved("dyeMaskColor", &NPCHairColor::dyeMaskColor);
    t.Saved("hairSpecColor", &NPCHairColor::hairSpecColor);
    // Here the saved name differs from the member's: data holds `_LengthAndPermParams`, the code
    // says `lengthAndPerm`.
    t.Saved("_LengthAndPermParams", &NPCHairColor::lengthAndPerm);
    t.Saved("hairDyeMaskRange", &NPCHairColor::hairDyeMaskRange);
    // A nested value, whose fields come from the node's own `Describe`. That is why the node's
    // type is registered too.
    t.Saved("rotationCubeMapNode", &NPCHairColor::rotationCubeMapNode);
}

void NPCRenderData::NPCBodyColor::Describe(TypeBuilder<NPCBodyColor>& t)
{
    t.Name("Draxen.NPC.NPCRenderData.NPCBodyColor");
    t.Saved("isBodyDyeOn", &NPCBodyColor::isBodyDyeOn);
    t.Saved("isAdvanceDyeOn", &NPCBodyColor::isAdvanceDyeOn);
    t.Saved("bodyDyeAffectsFur", &NPCBodyColor::bodyDyeAffectsFur);
    t.Saved("bodyDyeAffectsTransparent", &NPCBodyColor::bodyDyeAffectsTransparent);
    t.Saved("dyeColor", &NPCBodyColor::dyeColor);
    t.Saved("dyeColor1", &NPCBodyColor::dyeColor1);
    t.Saved("dyeMaskColor", &NPCBodyColor::dyeMaskColor);
    t.Saved("dyeGradient", &NPCBodyColor::dyeGradient);
    t.Saved("hueDyeVec4", &NPCBodyColor::hueDyeVec4);
    t.Saved("dyeMask2", &NPCBodyColor::dyeMask2);
    t.Saved("dyeMask3", &NPCBodyColor::dyeMask3);
    t.Saved("alphaIntensity", &NPCBodyColor::alphaIntensity);
    t.Saved("rotationCubeMapNode", &NPCBodyColor::rotationCubeMapNode);
}

void NPCRenderData::Describe(TypeBuilder<NPCRenderData>& t)
{
    // The one type here with a described base: it is a `DataAsset` of its own, while the others
    // exist only as parts of it.
    t.Name("Draxen.NPC.NPCRenderData").Base<DataAsset>();
    // The member pointer also carries the type, so the header sets the range: these four ids are
    // 16 bits wide and end at 65535, while the resource ids below are plain ints.
    t.Saved("physicId", &NPCRenderData::physicId);
    t.Saved("baseFaceId", &NPCRenderData::baseFaceId);
    t.Saved("modelId", &NPCRenderData::modelId);
    t.Saved("modelSubId", &NPCRenderData::modelSubId);
    t.Saved("faceResID", &NPCRenderData::faceResID);
    t.Saved("bodyResID", &NPCRenderData::bodyResID);
    t.Saved("hairResID", &NPCRenderData::hairResID);
    t.Saved("eyeballResID", &NPCRenderData::eyeballResID);
    t.Saved("faceAlbedoPath", &NPCRenderData::faceAlbedoPath);
    t.Saved("faceNormalPath", &NPCRenderData::faceNormalPath);
    t.Saved("lipSmoothness", &NPCRenderData::lipSmoothness);
    t.Saved("lipCubeIntensity", &NPCRenderData::lipCubeIntensity);
    t.Saved("eyebrowIndex", &NPCRenderData::eyebrowIndex);
    t.Saved("eyeLashIndex", &NPCRenderData::eyeLashIndex);
    t.Saved("eyePupilIndex", &NPCRenderData::eyePupilIndex);
    t.Saved("eyeIrisSize", &NPCRenderData::eyeIrisSize);
    t.Saved("eyeDilatSize", &NPCRenderData::eyeDilatSize);
    t.Saved("eyeballLightScale", &NPCRenderData::eyeballLightScale);
    t.Saved("isHeadCustomEnable", &NPCRenderData::isHeadCustomEnable);
    t.Saved("isGhost", &NPCRenderData::isGhost);
    t.Saved("decalData", &NPCRenderData::decalData);
    // Held by reference, unlike the decal and body data around it, so it can be absent and readers
    // must check it before use.
    t.Saved("hairData", &NPCRenderData::hairData);
    t.Saved("bodyData", &NPCRenderData::bodyData);
    t.Saved("eyebrowHSV", &NPCRenderData::eyebrowHSV);
    t.Saved("eyeLeftColor", &NPCRenderData::eyeLeftColor);
    t.Saved("eyeRightColor", &NPCRenderData::eyeRightColor);
    t.Saved("beardColor", &NPCRenderData::beardColor);
    t.Saved("skinColor", &NPCRenderData::skinColor);
    t.Saved("skinSpecIntensity", &NPCRenderData::skinSpecIntensity);
    // A list of any length, empty by default. Each element is laid out by `MopherData::Describe`.
    t.Saved("mopherDatas", &NPCRenderData::mopherDatas);
    t.Saved("leftEyeRotateOffset", &NPCRenderData::leftEyeRotateOffset);
    t.Saved("rightEyeRotateOffset", &NPCRenderData::rightEyeRotateOffset);
    t.Saved("facialAnimationConstraints", &NPCRenderData::facialAnimationConstraints);
}

// Constructed during static initialisation, with nothing in this code calling it. A new nested
// type that is saved needs a `Describe` and a place in this list.
static const Registered<NPCRenderData::DecalData, NPCRenderData::MopherData, NPCRenderData::FacialAnimationConstraintData,
                        NPCRenderData::RotationCubeMapNode, NPCRenderData::NPCHairColor, NPCRenderData::NPCBodyColor,
                        NPCRenderData>
    registered;

}
