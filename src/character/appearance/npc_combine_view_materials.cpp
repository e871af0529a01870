/*
 * Turns the values of an NPC's record into material properties for face, body, hair, eyeballs and
 * beard. The small writers at the top fill one feature each; the setters below them pick the
 * materials and fetch face and eye textures by instance id and path. A decal, dye or cubemap that
 * is off has its switch cleared and its other properties left as they were, so stale values may
 * remain behind a closed switch. GetHairColorByCurNPCData writes to no material and repacks the
 * same hair values as a HairColor.
 */
#include "character/appearance/npc_combine_view.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/cubemap.h"
#include "render/shader_values.h"

namespace Draxen::NPC
{

using Game::CharacterShaderUtil;
using Game::CharacterUtil;

namespace
{

// Null stands for a missing material as well as a missing shader, so callers need only one test
// before they dereference either.
const Shader* ShaderOf(const Ref<Material>& material)
{
    return material ? material->shader().Get() : nullptr;
}

// The fourth component is ignored on purpose: it is no alpha in every field, so a caller that
// wants it as alpha passes it explicitly.
Color RgbOf(const Vector4& hsv, float alpha = 1)
{
    return Color::FromHsv(hsv.x, hsv.y, hsv.z).WithAlpha(alpha);
}

// The albedo alone decides whether the decal shows. Without one the keyword goes off and nothing
// else is written.
void WriteDecal(Material& skin, const NPCRenderData::DecalData& decal, Texture* albedo, Texture* normal)
{
    SwitchKeyword(skin, ShaderConfigData::DECAL_KEYWORLD, albedo);
    if (!albedo) return;
    skin.SetTexture(CharacterUtil::DECAL_TEX, albedo);
    skin.SetTexture(CharacterUtil::DECAL_NORMAL_TEX, normal);
    // One vector packs both: an offsetScale of (0.1, 0.2, 2, 3) gives a scale of (2, 3) and an
    // offset of (0.1, 0.2).
    skin.SetTextureScale(CharacterUtil::DECAL_TEX, {decal.offsetScale.z, decal.offsetScale.w});
    skin.SetTextureOffset(CharacterUtil::DECAL_TEX, {decal.offsetScale.x, decal.offsetScale.y});
    skin.SetColor(CharacterUtil::FACE_DECAL_COLOR, decal.color);
    skin.SetVector(CharacterUtil::FACE_DECAL_TYPE_PARA, decal.typePara);
    skin.SetVector(CharacterUtil::DECAL_TRANSFORM, decal.rotatePara);
}

// The switch here is a float property, not a keyword as for decals and dyes, and it is written in
// both cases so that a reused material can lose its cubemap.
void WriteCubemap(int instanceId, Material& material, const NPCRenderData::RotationCubeMapNode& node)
{
    material.SetFloat(CharacterUtil::ROTATION_CUBEMAP_SWITCH, node.rotationCubeMapOn ? 1 : 0);
    if (!node.rotationCubeMapOn) return;
    material.SetVector(CharacterUtil::ROTATION_CUBEMAP_PARAMS, node.rotationCubemapParams);
    material.SetVector(CharacterUtil::ROTATION_CUBEMAP_RATIO, node.rotationCubemapParams1);
    material.SetColor(CharacterUtil::ROTATION_CUBEMAP_COLOR, node.cubemapColor);
    // When the cubemap can't be had, the material keeps the one it holds, while the parameters
    // above already apply.
    if (const Ref<Cubemap> map = CharacterUtil::GetCubemapByID(instanceId, node.assetPath()))
        material.SetTexture(CharacterUtil::ROTATION_CUBEMAP, map.Get());
}

void WriteBodyDye(Material& material, const NPCRenderData::NPCBodyColor& body)
{
    SwitchKeyword(material, ShaderConfigData::DYE_KEYWORLD, body.isBodyDyeOn);
    if (!body.isBodyDyeOn) return;
    // The gradient travels in the fourth component, next to the three of the first dye colour.
    material.SetVector(CharacterUtil::BODY_DYE_0, {body.dyeColor.x, body.dyeColor.y, body.dyeColor.z, body.dyeGradient});
    material.SetVector(CharacterUtil::BODY_DYE_1, body.dyeColor1);
    material.SetVector(CharacterUtil::BODY_DYE_MASK_COLOR, body.dyeMaskColor);
    material.SetFloat(CharacterUtil::BODY_ADVANCE_DYE_SWITCH, body.isAdvanceDyeOn ? 1 : 0);
    // The advanced dye builds on the plain one: it is reached only with both flags on, and its
    // switch is cleared when just the plain dye is wanted.
    if (!body.isAdvanceDyeOn) return;
    material.SetVector(CharacterUtil::BODY_HUD_DYE, body.hueDyeVec4);
    material.SetVector(CharacterUtil::BODY_DYE_2, body.dyeMask2);
    material.SetVector(CharacterUtil::BODY_DYE_3, body.dyeMask3);
    material.SetFloat(CharacterUtil::BODY_DYE_ALPHA_INTENSITY, body.alphaIntensity);
}

void WriteHairDye(Material& material, const NPCRenderData::NPCHairColor& hair)
{
    // Main and specular colour apply to any hair record; the second dye, the mask and the perm
    // need isFashionOn.
    material.SetColor(CharacterUtil::HAIR_DYE_COLOR_0, RgbOf(hair.hairMainColor));
    material.SetColor(CharacterUtil::HAIR_SPECULAR_COLOR, hair.hairSpecColor);
    SwitchKeyword(material, ShaderConfigData::HAIR_FASHION_KEYWORLD, hair.isFashionOn);
    if (!hair.isFashionOn) return;
    const Vector4& perm = hair.lengthAndPerm;
    material.SetColor(CharacterUtil::HAIR_DYE_COLOR_1, RgbOf(hair.dye1Color, hair.dye1Color.w));
    material.SetColor(CharacterUtil::HAIR_DYE_COLOR_MASK, RgbOf(hair.dyeMaskColor, hair.dyeMaskColor.w));
    // The last component of lengthAndPerm isn't sent to the shader, but GetHairColorByCurNPCData
    // does use it.
    material.SetVector(CharacterUtil::HAIR_TANFA_PARA, {perm.x, perm.y, perm.z, 0});
    material.SetVector(CharacterUtil::HAIR_DYE_MASK_RANGE, hair.hairDyeMaskRange);
}

}

void NPCCombineView::SetNPCFaceMaterial(int instanceID, Materials headMats, const NPCRenderData& npcData,
                                        const NPCCombineView* combineView, bool isNeedDefaultFace)
{
    // The raw pointer outlives the temporary Ref because the asset stays held under the instance
    // id. An unwanted texture isn't fetched at all.
    const auto textureIf = [&](bool isWanted, std::string_view path) -> Texture* {
        return isWanted ? CharacterUtil::GetTextureByID(instanceID, path).Get() : nullptr;
    };
    // A view brings the paths it filled in when it asked for the loads, so the lookup finds those
    // same assets. Its facePaths must therefore be set before this call; without a view they are
    // worked out from the record.
    const FacePaths paths = combineView ? combineView->facePaths : FacePathsOf(npcData);
    // Two flags share out the face. With isHeadCustomEnable on and isNeedDefaultFace off, normal
    // and eyelashes come from the record while albedo and eyebrows stay untouched, which leaves
    // them to the makeup.
    const bool hasOwnFace = isNeedDefaultFace && npcData.isHeadCustomEnable;
    Texture* const albedo = textureIf(hasOwnFace, paths.albedo);
    Texture* const eyebrow = textureIf(hasOwnFace, paths.eyebrow);
    Texture* const normal = textureIf(npcData.isHeadCustomEnable, paths.normal);
    Texture* const eyeLash = textureIf(npcData.isHeadCustomEnable, paths.eyeLash);

    const DecalPaths decalPaths = DecalPathsOf(npcData.decalData);
    Texture* const decalAlbedo = CharacterUtil::GetTextureByID(instanceID, decalPaths.albedo).Get();
    Texture* const decalNormal = CharacterUtil::GetTextureByID(instanceID, decalPaths.normal).Get();

    for (const Ref<Material>& material : headMats) {
        // Index 0 keeps the lashes the material already has, even though the path helper turns 0
        // into 1 and a texture was fetched for it.
        if (npcData.eyeLashIndex > 0 && Game::IsEyelashMaterial(material))
            material->SetTexture(CharacterUtil::SHADER_MAIN_TEX, eyeLash);
        if (!Game::IsSkinMaterial(material)) continue;

        WriteDecal(*material, npcData.decalData, decalAlbedo, decalNormal);
        material->DisableKeyword(ShaderConfigData::SPARK_KEYWORD);
        CharacterShaderUtil::SetLipSmoothness(*material, npcData.lipSmoothness);
        CharacterShaderUtil::SetLipSmoothnessFromNormal(*material, 1);
        material->SetFloat(CharacterUtil::FACE_LIP_CUBE_INTENSITY, npcData.lipCubeIntensity);
        material->SetTexture(CharacterUtil::SHADER_BUMP_TEX, normal);
        if (!hasOwnFace) continue;
        material->SetTexture(CharacterUtil::SHADER_MAIN_TEX, albedo);
        material->SetTexture(CharacterUtil::FACE_EYEBROW_MASK, eyebrow);
        // A record with no eyebrow values gets (0, 0, 0, 1) in place of four zeros. Makeup writes
        // its own vector without this replacement.
        material->SetVector(CharacterUtil::FACE_EYEBROW_HSV,
                            npcData.eyebrowHSV == Vector4::Zero ? Vector4{0, 0, 0, 1} : npcData.eyebrowHSV);
    }
}

void NPCCombineView::SetNPCBodyMaterial(int instanceID, Materials bodyMats, const NPCRenderData::NPCBodyColor& body)
{
    for (const Ref<Material>& material : bodyMats) {
        const Shader* shader = ShaderOf(material);
        if (!shader) continue;
        const bool isPlain = ShaderConfigData::IsCharacterPBR(*shader, true);
        const bool isTransparent = ShaderConfigData::IsCharacterPBRTransparent(*shader);
        // Dye and cubemap reach different materials. A transparent one with
        // bodyDyeAffectsTransparent off gets the cubemap but no dye, and one that is only fur gets
        // the dye if bodyDyeAffectsFur is on, but no cubemap.
        if (isPlain || (body.bodyDyeAffectsFur && ShaderConfigData::IsFur(*shader)) ||
            (body.bodyDyeAffectsTransparent && isTransparent))
            WriteBodyDye(*material, body);
        if (isPlain || isTransparent) WriteCubemap(instanceID, *material, body.rotationCubeMapNode);
    }
}

void NPCCombineView::SetNPCHairMaterial(int instanceID, Materials hairMats, const NPCRenderData& curRenderData,
                                        Game::ShaderView* shaderView)
{
    const Held<NPCRenderData::NPCHairColor>& hair = curRenderData.hairData;
    // Hair data is optional in a record; without it the materials keep their look and the view
    // isn't refreshed.
    if (!hair) return;
    for (const Ref<Material>& material : hairMats) {
        const Shader* shader = ShaderOf(material);
        if (!shader || !(ShaderConfigData::IsHair(*shader) || ShaderConfigData::IsHairSimple(*shader))) continue;
        WriteHairDye(*material, *hair);
        WriteCubemap(instanceID, *material, hair->rotationCubeMapNode);
    }
    // Comes after the loop so that the refresh sees the finished values. The shader view may be
    // null.
    if (shaderView) shaderView->RefreshHairMaterials();
}

void NPCCombineView::SetNPCEyeballMaterial(int instanceID, std::string_view pupilPath, Materials materials,
                                           const NPCRenderData& npcData)
{
    if (!npcData.isHeadCustomEnable) return;
    // Both eyes share one pupil texture and the same iris and dilation sizes, which is why these
    // are passed twice below; just the colours differ from left to right.
    Texture* const pupil = CharacterUtil::GetTextureByID(instanceID, pupilPath).Get();
    CharacterUtil::RefreshEyeballMaterial(materials, pupil, pupil, npcData.eyeLeftColor, npcData.eyeRightColor,
                                          npcData.eyeballLightScale);
    CharacterUtil::RefreshEyeballIrisDiatMaterial(materials, npcData.eyeIrisSize, npcData.eyeDilatSize, npcData.eyeIrisSize,
                                                  npcData.eyeDilatSize);
}

void NPCCombineView::SetNPCBeardMaterial(Materials materials, const NPCRenderData& npcData)
{
    for (const Ref<Material>& material : materials) {
        const Shader* shader = ShaderOf(material);
        if (!shader || !(ShaderConfigData::IsHair(*shader) || ShaderConfigData::IsHairSimple(*shader))) continue;
        material->SetColor(CharacterUtil::HAIR_DYE_COLOR_0, npcData.beardColor);
        // The record has no specular colour for beards, so it is derived from the main one,
        // whereas hair brings its own.
        material->SetColor(CharacterUtil::HAIR_SPECULAR_COLOR, CharacterUtil::CalculateSpecColorByMainColor(npcData.beardColor));
    }
}

std::optional<Entites::HairColor> NPCCombineView::GetHairColorByCurNPCData(const NPCRenderData* npcData)
{
    // An empty result means there is no hair record; a record without fashion still gives a
    // colour, with just main and specular set.
    if (!npcData || !npcData->hairData) return std::nullopt;
    const NPCRenderData::NPCHairColor& hair = *npcData->hairData;
    Entites::HairColor color;
    color.SetMainColor(RgbOf(hair.hairMainColor));
    color.SetSpecColor(hair.hairSpecColor);
    if (!hair.isFashionOn) return color;

    const Vector4 &streaks = hair.dyeMaskColor, &perm = hair.lengthAndPerm;
    color.isOpenGradual = true;
    // The flags are derived, as the record has none: a mask colour whose w is 0 leaves
    // isOpenTiaoRan off, and a lengthAndPerm of (0.5, 0, 0, 0) is enough to turn isOpenTanfa on.
    color.isOpenTiaoRan = streaks.w > 0;
    color.isOpenTanfa = perm != Vector4::Zero;
    color.SetGradColor(RgbOf(hair.dye1Color));
    // Here w is a position along the hair, while WriteHairDye hands the same number to the shader
    // as the colour's alpha.
    color.SetHairGradPos(hair.dye1Color.w);
    color.SetTiaoRanColor(RgbOf(streaks, streaks.w));
    color.SetHairTanfa(perm.z, perm.w, perm.x);
    return color;
}

}
