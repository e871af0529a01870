/*
 * Puts stored colour records onto the runtime materials of one body part, and an effect colour
 * also onto matching effects of its model. Body and beard setters store their values and apply
 * them at once, while SetEffectColor only stores and needs ApplyEffectColor after it. Because the
 * records stay here, the apply methods can be run again when the part has new materials. Dyed
 * effect materials are remembered with their earlier values, so that a later call can put those
 * back before it writes new ones.
 */
#include "character/model/body/part_colors.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/dyes.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "effects/manager/effect_generator.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "render/shader_values.h"
#include "render/utility/dye_color_swift.h"

#include <algorithm>
#include <numbers>

namespace Draxen::Game
{

using namespace Entites;
using GraphicUtility::DyeColorSwift;
using Ids = CharacterUtil;
using Shaders = ShaderConfigData;

namespace
{

bool HasCubemapLight(const Shader& shader)
{
    return Shaders::IsCharacterPBR(shader, true) || Shaders::IsCharacterPBRTransparent(shader);
}

// A material whose shader fails this test is skipped by ApplyDye altogether, so not even its dye
// keyword is touched.
bool TakesDye(const Shader& shader)
{
    return Shaders::IsCharacterPBR(shader, true) || shader.NameContains(Shaders::characterTransparentShader) ||
           Shaders::IsCharacterTwoPassBlendShader(shader) || Shaders::IsSkinCharacterPBR(shader) ||
           Shaders::IsChangeColorShader(shader);
}

bool TakesDecal(const Shader& shader)
{
    return Shaders::IsCharacterPBR(shader, false) || Shaders::IsCharacterPBRTransparent(shader) ||
           Shaders::IsCharacterTwoPassBlendShader(shader);
}

void ApplyParams(Material& material, const BodyParams& params, int modelInstanceId)
{
    const Shader& shader = *material.shader();
    if (Shaders::IsCharacterPBR(shader, true)) {
        if (!material.HasProperty(Ids::BODY_SILK_PARAMS)) return;
        // SetVector replaces all four components, so the present vector is read first and its z
        // and w are written back unchanged.
        const Vector4 own = material.GetVector(Ids::BODY_SILK_PARAMS);
        material.SetVector(Ids::BODY_SILK_PARAMS,
                           {OrOwn(params.silkHighLightIntensity, own.x), OrOwn(params.silkSmoothness, own.y), own.z, own.w});
    }
    if (HasCubemapLight(shader)) CubemapLight::Of(params).ApplyTo(material, modelInstanceId);
}

// Also runs with no colour, which is how the dye keyword gets switched off. The dye vectors then
// keep their last values.
void ApplyDye(Material& material, const std::optional<BodyColor>& color)
{
    const Shader& shader = *material.shader();
    const bool isFur = Shaders::IsFur(shader);
    // Fur is dyed without a mask. Other materials need a dye mask texture, and without one they
    // count as undyed even when a colour is given.
    const bool isDyed = color && (isFur || material.GetTexture(Ids::BODY_DYE_MASK));
    SwitchKeyword(material, Shaders::DYE_KEYWORLD, isDyed);
    if (!isDyed) return;

    material.SetVector(Ids::BODY_DYE_MASK_COLOR, color->dyeMaskColor);
    material.SetVector(Ids::BODY_DYE_0, color->dye0Vec4);
    material.SetVector(Ids::BODY_DYE_1, color->dye1Vec4);
    // Fur ends here with the mask colour and the first two dyes; the remaining values are written
    // only to masked materials.
    if (isFur) return;
    material.SetVector(Ids::BODY_DYE_2, color->dye2Vec4);
    material.SetVector(Ids::BODY_DYE_3, color->dye3Vec4);
    material.SetVector(Ids::BODY_HUD_DYE, color->hueDyeVec4);
    material.SetFloat(Ids::BODY_DYE_ALPHA_INTENSITY, color->alphaIntensity);
    if (HasCubemapLight(shader)) SetCubemapTint(material, color->lightDye);
}

/// Silk takes its decal by a keyword that stands in place of its own.
void SwitchDecal(Material& material, bool on)
{
    // Both keywords have to be read before any is switched. Once silk carries a decal only the
    // decal variant is on, so testing the plain keyword alone would mistake it for another
    // material when the decal is switched again.
    const bool isSilk =
        material.IsKeywordEnabled(Shaders::SILK_KEYWORLD) || material.IsKeywordEnabled(Shaders::SILK_DECAL_KEYWORLD);
    // At most one of the three is on afterwards. Silk with a decal has only the silk decal
    // keyword; with the decal taken off it has only the silk keyword again.
    SwitchKeyword(material, Shaders::SILK_KEYWORLD, isSilk && !on);
    SwitchKeyword(material, Shaders::SILK_DECAL_KEYWORLD, isSilk && on);
    SwitchKeyword(material, Shaders::DECAL_KEYWORLD, !isSilk && on);
}

void PlaceDecal(Material& material, const BodyDecal& decal)
{
    const BodyDecal::DecalInfo& info = decal.bodyDecalInfo;
    const bool tilesX = decal.arrangePara.z == 1, tilesY = decal.arrangePara.w == 1;
    // Both offsets must be negative and neither axis tiled. An offset of (-1, -1) with z and w at
    // 0 gets the huge scale below, while (-1, 0.2), or z at 1, keeps the scale of the record.
    const bool isOffBody = info.offset.x < 0 && info.offset.y < 0 && !tilesX && !tilesY;
    const bool coversAll = tilesX && tilesY;
    constexpr float Vanishing = std::numeric_limits<float>::max();
    // The rotation is stored in whole turns: 0.25 gives an angle of pi/2, hence a cosine of about
    // 0 and a sine of 1.
    const float angle = 2 * std::numbers::pi_v<float> * info.rotate;

    material.SetTextureScale(Ids::DECAL_TEX, isOffBody ? Vector2{Vanishing, Vanishing} : info.scale);
    // A decal tiled on both axes takes its own offset from preOffset, and further down its spacing
    // is forced to 0.
    material.SetTextureOffset(Ids::DECAL_TEX, coversAll ? Vector2{info.preOffset.x, info.preOffset.y} : info.offset);
    material.SetVector(Ids::BODY_DECAL_TILLING, decal.arrangePara);
    material.SetVector(Ids::DECAL_TRANSFORM, {std::cos(angle), std::sin(angle), info.rotate, coversAll ? 0 : decal.spacing});
    material.SetVector(Ids::BODY_DECAL_PARA, {decal.smoothness, decal.metal, decal.paramStrength, info.alpha});
}

}

// Replaces all four records together, so an empty argument clears what was stored before. The
// records are kept even when the part is outdated and nothing can be applied yet.
void PartColors::SetBodyDecalColor(const std::optional<BodyDecal>& decal, const std::optional<BodyColor>& color,
                                   const std::optional<BodyParams>& params, const std::optional<ColorfulColor>& colorful)
{
    // Must be done here, while the old record still tells that colours were cycling:
    // ApplyBodyDecalColor returns before its own switch when decal, colour and parameters are all
    // empty.
    if (bodyColorfulColor && !colorful) SetBodyColorSwift(false);
    bodyDecal = decal;
    bodyColor = color;
    bodyParams = params;
    bodyColorfulColor = colorful;
    // Applying writes only what the new records hold; without a decal, for one, it leaves the
    // decal keywords alone. What is to be taken off therefore has to go before the new values are
    // written.
    if (part->ShowsLatestRequest()) TakeOffDyes(*part->modelView, part->RuntimeMaterials());
    ApplyBodyDecalColor();
}

void PartColors::ApplyBodyDecalColor()
{
    if (!part->ShowsLatestRequest() || !part->modelObj) return;
    if (!(bodyDecal || bodyColor || bodyParams)) return;  // colours may cycle that a script has set

    const std::vector<Ref<Material>> materials = part->RuntimeMaterials();
    for (const Ref<Material>& material : materials) {
        if (bodyParams) ApplyParams(*material, *bodyParams, part->modelView->instanceId());
        if (TakesDye(*material->shader())) ApplyDye(*material, bodyColor);
    }
    if (bodyDecal) ApplyDecal(materials);

    // With a decal, dye or parameters stored but no cycling colour, this also switches off a
    // component that ApplyBodyColorSwift has set up.
    SetBodyColorSwift(bodyColorfulColor.has_value());
    if (!bodyColorfulColor) return;
    // The component can be used without a null test because modelObj was checked at the top, and
    // it is added if missing.
    dyeColorSwift()->Mat = materials;
    SetColorfulAreas(*dyeColorSwift(), *bodyColorfulColor);
}

void PartColors::ApplyDecal(const std::vector<Ref<Material>>& materials)
{
    const BodyDecal::DecalInfo& info = bodyDecal->bodyDecalInfo;
    // One differing path releases both textures, and both are then requested again under the same
    // holder id that the release uses.
    if (info.path != heldDecalPath || info.normalPath != heldDecalNormalPath) ReleaseDecalTextures();
    heldDecalPath = info.path;
    heldDecalNormalPath = info.normalPath;
    const int holder = part->modelView->instanceId();
    Texture* const texture = CharacterUtil::GetTextureByID(holder, info.path).Get();
    Texture* const normals = CharacterUtil::GetTextureByID(holder, info.normalPath).Get();

    bool texturesChanged = false;
    for (const Ref<Material>& material : materials) {
        if (!TakesDecal(*material->shader())) continue;
        // Without a loaded texture the decal is switched off, and its old placement values stay on
        // the material unused.
        SwitchDecal(*material, texture);
        if (!texture) continue;
        // The comparison has to come before the two SetTexture calls, after which no difference
        // could be seen. One changed material is enough to report the change for the renderer.
        texturesChanged |=
            material->GetTexture(Ids::DECAL_TEX).Get() != texture || material->GetTexture(Ids::DECAL_NORMAL_TEX).Get() != normals;
        material->SetTexture(Ids::DECAL_TEX, texture);
        material->SetTexture(Ids::DECAL_NORMAL_TEX, normals);
        PlaceDecal(*material, *bodyDecal);
    }
    if (texturesChanged) ShowMaterialChanges(*part->skinnedMeshRenderer);
}

// The held paths are emptied as they are read, so a second call does not name the same assets
// again.
void PartColors::ReleaseDecalTextures()
{
    const int holder = part->modelView->instanceId();
    CharacterUtil::RemoveAssetByID(holder, std::exchange(heldDecalPath, {}));
    CharacterUtil::RemoveAssetByID(holder, std::exchange(heldDecalNormalPath, {}));
}

Ref<DyeColorSwift> PartColors::dyeColorSwift() const
{
    return part->modelObj ? GameObjectEx::GetOrAddComponent<DyeColorSwift>(*part->modelObj) : nullptr;
}

// Switching off can add the component too, since dyeColorSwift creates it on an object that lacks
// it. Without an object nothing happens.
void PartColors::SetBodyColorSwift(bool colorSwiftEnable)
{
    if (const auto swift = dyeColorSwift()) swift->ColorSwiftEnable = colorSwiftEnable;
}

// Nothing given here is stored in this class, so it has to be set again after the part gets a new
// object.
void PartColors::ApplyBodyColorSwift(int index, bool enable, float speed, std::vector<Color> colorList, int dyeArea, int lerpType)
{
    const auto swift = dyeColorSwift();
    if (!swift) return;
    swift->Mat = part->RuntimeMaterials();
    swift->SetDyeNode(index, dyeArea, lerpType, enable, speed, std::move(colorList));
}

// The list must cover each property that SetEffectDyeColor can write; one left out would keep its
// dye after the colour is taken off.
static void RestoreEffectColors(Material& material, const PropertyValues& authored)
{
    RestoreNumbers(material, authored,
                   {Ids::EFFECT_MAIN_COLOR, Ids::EFFECT_MAIN_COLOR2, Ids::EFFECT_MAIN_COLOR3, Ids::EFFECT_ADD_COLOR,
                    Ids::EFFECT_FNL_COLOR, Ids::EFFECT_LINE_COLOR, Ids::EFFECT_OUTLINE_COLOR});
}

// Missing names empty the stored list, which limits the colour to the part's own materials.
void PartColors::SetEffectColor(const std::optional<EffectColor>& color, const std::optional<NameList>& particleNames)
{
    effectColor = color;
    effectParticleNames = particleNames.value_or(NameList()).names;
}

void PartColors::ApplyEffectColor()
{
    // An outdated part is left as it is, but a part without an object goes on, so that the model's
    // effects still get their colours back.
    if (part->modelObj && !part->ShowsLatestRequest()) return;
    TakeOffEffectColor();
    if (!effectColor || !part->modelObj || !part->skinnedMeshRenderer) return;
    for (const Ref<Material>& material : part->RuntimeMaterials()) SetEffectDyeColor(material.Get(), *effectColor);

    const Held<EffectGenerator> generator = part->modelView->GetEffectGenerator();
    if (!generator || effectParticleNames.empty()) return;
    for (const auto& effect : generator->GetAllEffects()) OnCanGetEffectTrans(effect.Get());
}

// The part's own materials go back to the values of their assets, the effect materials to those
// saved when they were first dyed.
void PartColors::TakeOffEffectColor()
{
    for (const Ref<Material>& material : part->RuntimeMaterials()) {
        const Ref<Material> authored = part->modelView->shaderView->AssetOf(material);
        if (authored && Shaders::IsDyeEffectShader(*material->shader())) RestoreEffectColors(*material, *authored);
    }
    // The list is emptied here, so the next dyeing saves fresh values. Entries whose material is
    // gone are skipped.
    for (const auto& [material, before] : std::exchange(dyedEffects, {})) {
        if (material) RestoreEffectColors(*material, before);
    }
}

void PartColors::OnCanGetEffectTrans(EffectData* effect)
{
    if (!effectColor || !effect || !effect->effectTrans) return;
    const GameObject& object = effect->effectTrans->gameObject();
    // Names match by prefix: "glow" takes in "glow_01" but not "big_glow".
    if (std::ranges::none_of(effectParticleNames, [&](const std::string& prefix) { return object.name.starts_with(prefix); }))
        return;

    std::erase_if(dyedEffects, [](const auto& dyed) { return !dyed.first; });
    for (const Ref<Renderer>& renderer : ComponentsBelow<Renderer>(object, Search::Active)) {
        const bool showsParticles = static_cast<bool>(renderer->gameObject().GetComponent<ParticleSystem>());
        if (!showsParticles && !renderer.As<MeshRenderer>() && !renderer.As<SkinnedMeshRenderer>()) continue;
        for (const Ref<Material>& material : renderer->materials()) {
            const auto isDyed = [&](const auto& dyed) { return dyed.first == material; };
            // Values are saved before the first dye only. Saving again on a repeated call would
            // record the dyed colours as the ones to restore.
            if (material && std::ranges::none_of(dyedEffects, isDyed)) dyedEffects.emplace_back(material, *material);
            SetEffectDyeColor(material.Get(), *effectColor);
        }
    }
}

// The main and fresnel colours go to different properties depending on the shader. The tests look
// for part of the shader name and the first match wins, so their order matters if one name
// contains another; a dye effect shader that matches none gets the final, widest set.
void PartColors::SetEffectDyeColor(Material* mat, const EffectColor& color)
{
    if (!mat || !mat->shader() || !Shaders::IsDyeEffectShader(*mat->shader())) return;
    const auto is = [&](std::string_view name) { return mat->shader()->NameContains(name); };

    if (is(Ids::EFFECT_BLENDDISTORTIONWITHSHADOW) || is(Ids::EFFECT_PARTICLEADDHDR) || is(Ids::EFFECT_PARTICLEBLENDDISTORTION)) {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR2, color.mainColor);
    } else if (is(Ids::EFFECT_UNIVERSAL)) {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR, color.mainColor);
        mat->SetVector(Ids::EFFECT_ADD_COLOR, color.addColor);
        mat->SetVector(Ids::EFFECT_FNL_COLOR, color.fresnelColor);
    } else if (is(Ids::EFFECT_VFX_MODULATE)) {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR3, color.mainColor);
    } else if (is(Ids::EFFECT_PARTICLECOMBLENDCUTOFF)) {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR3, color.mainColor);
        mat->SetVector(Ids::EFFECT_LINE_COLOR, color.fresnelColor);
    } else if (is(Ids::EFFECT_PARTICLEBLENDFRESNEL)) {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR2, color.mainColor);
        mat->SetVector(Ids::EFFECT_OUTLINE_COLOR, color.fresnelColor);
    } else {
        mat->SetVector(Ids::EFFECT_MAIN_COLOR, color.mainColor);
        mat->SetVector(Ids::EFFECT_MAIN_COLOR2, color.mainColor);
        mat->SetVector(Ids::EFFECT_ADD_COLOR, color.addColor);
        mat->SetVector(Ids::EFFECT_FNL_COLOR, color.fresnelColor);
    }
}

void PartColors::SetBeardColor(const Vector4& color)
{
    beardColor = color;
    ApplyBeardColor();
}

// There is no unset state: before any SetBeardColor, beard materials receive the default of {0, 0,
// 0, 1}.
void PartColors::ApplyBeardColor()
{
    if (!part->ShowsLatestRequest()) return;
    for (const Ref<Material>& material : part->RuntimeMaterials()) {
        if (Shaders::IsBeard(*material->shader())) material->SetVector(Ids::BEARD_DYE_HSV, beardColor);
    }
}

}
