/*
 * Colours the hair part and its ornaments and sets the line at which a hat cuts the hair. The
 * setters store their values first and touch materials only if the part of the latest request is
 * shown, so values that come during a load wait for a later ApplyHairColor. That method walks the
 * runtime materials and splits them by shader: hair takes the hat line, dyes, cubemap light and
 * balayage, while the rest is treated as ornament. The hair materials are then gathered for the
 * colorful dye, which works on all of them together.
 */
#include "character/model/body/hair_part_model_loader.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "character/model/body/part_colors.h"
#include "character/model/dyes.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "render/shader_values.h"
#include "render/utility/dye_color_swift.h"

namespace Draxen::Game
{

using namespace Entites;
using Ids = CharacterUtil;
using Shaders = ShaderConfigData;

// An eighth of the range, so indexes 1 to 8 cover 0 to 1 without a gap.
static constexpr float StreakAreaWidth = 0.125f;  // of the dye mask's range

void HairPartModelLoader::SetHairColor(const std::optional<HairColor>& color, const std::optional<ColorfulColor>& colorful,
                                       const std::optional<HairBalayageColor>& balayage)
{
    hairColor = color;
    hairColorfulColor = colorful;
    // Unlike the other two values, which an absent argument clears.
    if (balayage) hairBalayageColor = balayage;
    if (!ShowsLatestRequest() || !modelObj) return;
    // The old dyes come off first, so what the new colour doesn't set isn't left over from the
    // last one.
    TakeOffDyes(*modelView, RuntimeMaterials());
    if (hairColor) return ApplyHairColor();
    // Without a colour nothing is dyed again, so the colorful dye is switched off here and the
    // hair materials are refreshed in their bare state.
    colors->SetBodyColorSwift(false);
    modelView->shaderView->RefreshHairMaterials();
}

void HairPartModelLoader::SetHairHatLine(const HairInfo& hatLine)
{
    hairInfo = hatLine;
    ApplyHairColor();
    modelView->shaderView->RefreshTransparentMaterials();
}

void HairPartModelLoader::SetForceHideHairDress(bool forceHide)
{
    forceHideHairDress = forceHide;
    ApplyForceHideHairDress();
}

void HairPartModelLoader::ApplyForceHideHairDress()
{
    // The hat's own wish counts only while there is a hat line: with a height cut of 0 and a zero
    // direction, hideHairDress is ignored. The forced flag needs no hat.
    const bool hide = forceHideHairDress || (HasHatLine() && hairInfo.hideHairDress);
    if (skinnedMeshRenderer) modelView->shaderView->SetHairDressHide(skinnedMeshRenderer.Get(), hide);
}

void HairPartModelLoader::ApplyHairColor()
{
    if (!ShowsLatestRequest() || !Shaders::Valid()) return;
    const std::vector<Ref<Material>> materials = RuntimeMaterials();
    if (materials.empty()) return;
    // Placed before the colour check, so hair dress is hidden or shown on undyed hair as well.
    ApplyForceHideHairDress();
    if (!hairColor) return;

    // Switched before the loop, because ApplyColorfulDye uses the swift object at the end whenever
    // a colorful colour is set.
    colors->SetBodyColorSwift(hairColorfulColor.has_value());
    std::vector<Ref<Material>> hairMaterials;
    for (const Ref<Material>& material : materials) {
        // Can't be null, since RuntimeMaterials leaves out materials without a shader.
        const Shader& shader = *material->shader();
        if (!Shaders::IsHair(shader) && !Shaders::IsHairSimple(shader)) {
            DyeOrnament(*material);
            continue;
        }
        hairMaterials.push_back(material);
        ApplyHatLine(*material);
        DyeHair(*material);
        SetCubemapTint(*material, hairColor->lightDye);
        CubemapLight::Of(*hairColor).ApplyTo(*material, modelView->instanceId());
        ApplyBalayage(*material);
    }
    ApplyColorfulDye(std::move(hairMaterials));
}

void HairPartModelLoader::ApplyHatLine(Material& material) const
{
    // The keyword is switched both ways, so taking the hat off ends the cut although the old line
    // stays in the material.
    SwitchKeyword(material, Shaders::HAIR_HAT_KEYWORLD, HasHatLine());
    if (!HasHatLine()) return;
    const Vector3 direction = hairInfo.hairRotateDir;
    // The direction fills x, y and z, and the height of the cut travels in w.
    material.SetVector(Ids::HAIR_HAT_LINE, {direction.x, direction.y, direction.z, hairInfo.hairHeightCut});
    material.SetInt(Ids::HAIR_BRAID_CUT, hairInfo.hairBraidCutType);
}

void HairPartModelLoader::DyeHair(Material& material) const
{
    const HairColor& color = *hairColor;
    // One keyword serves three features, so it stays on until the gradient, the waves and the
    // streaks are all off.
    SwitchKeyword(material, Shaders::HAIR_FASHION_KEYWORLD, color.isOpenGradual || color.isOpenTanfa || color.isOpenTiaoRan);
    material.SetVector(Ids::HAIR_DYE_COLOR_0, color.dye0Color);
    // With the gradient off both ends get the same colour, which leaves the hair in one tone.
    material.SetVector(Ids::HAIR_DYE_COLOR_1, color.isOpenGradual ? color.dye1Color : color.dye0Color);
    material.SetColor(Ids::HAIR_SPECULAR_COLOR, color.hairSpecColor);

    Color streaks = color.dyeMaskColor;
    // Alpha serves as the switch of the streaks, so the alpha that came with the colour is
    // discarded.
    streaks.a = color.isOpenTiaoRan ? 1 : 0;
    material.SetColor(Ids::HAIR_DYE_COLOR_MASK, streaks);
    const float area = static_cast<float>(color.tiaoRanAreaIndex);
    // Index 0 spans the whole mask. Index 3 gives (3 - 1) * 0.125 = 0.25 up to 3 * 0.125 = 0.375,
    // with the index itself in w.
    Vector4 range = area == 0 ? Vector4{0, 1, 0, 0} : Vector4{(area - 1) * StreakAreaWidth, area * StreakAreaWidth, 0, area};
    // z belongs to the material and is read back, as setting the vector would otherwise overwrite
    // it with 0.
    range.z = material.GetVector(Ids::HAIR_DYE_MASK_RANGE).z;
    material.SetVector(Ids::HAIR_DYE_MASK_RANGE, range);

    // With the waves off, x stays 1 and z stays 0, while w takes its value either way. y is read
    // back from the material as above.
    Vector4 waves{1, 0, 0, color.tanFaBochang};
    if (color.isOpenTanfa) waves.x = color.tanFaLong, waves.z = color.tanFaFrequen;
    waves.y = material.GetVector(Ids::HAIR_TANFA_PARA).y;
    material.SetVector(Ids::HAIR_TANFA_PARA, waves);
}

void HairPartModelLoader::ApplyBalayage(Material& material) const
{
    SwitchKeyword(material, Shaders::HAIR_EFFECT_KEYWORD, hairBalayageColor.has_value());
    if (!hairBalayageColor) return;
    const HairBalayageColor& color = *hairBalayageColor;
    material.SetColor(Ids::HAIR_EFFECT_COLOR_0, color.balayageColor1);
    material.SetColor(Ids::HAIR_EFFECT_COLOR_1, color.balayageColor2);
    material.SetVector(Ids::HAIR_EFFECT_PARAMS_0, {color.speed1, color.speed2, color.colorWeight1, color.colorWeight2});
    material.SetVector(Ids::HAIR_EFFECT_PARAMS_1, {color.tilepos1, color.tilepos1, 0, 0});  // both take the first position
    material.SetVector(Ids::HAIR_EFFECT_DYE, {color.hue, color.saturation, color.lightness, color.range});
    // If no texture is found, the material keeps the one it has.
    if (const Ref<Texture> texture = CharacterUtil::GetTextureByID(modelView->instanceId(), color.balayageTexPath))
        material.SetTexture(Ids::HAIR_EFFECT_TEX, texture.Get());
}

void HairPartModelLoader::DyeOrnament(Material& material) const
{
    const Shader& shader = *material.shader();
    // Fur takes the dyes but no hue, and a shader that is none of these kinds is left alone.
    const bool hasHue = Shaders::IsCharacterPBR(shader, true) || Shaders::IsCharacterPBRTransparent(shader);
    if (!hasHue && !Shaders::IsFur(shader)) return;
    material.SetVector(Ids::BODY_DYE_0, hairColor->ornateDye0);
    material.SetVector(Ids::BODY_DYE_1, hairColor->ornateDye1);
    material.SetVector(Ids::BODY_DYE_MASK_COLOR, hairColor->ornateMask);
    if (hasHue) material.SetVector(Ids::BODY_HUD_DYE, hairColor->ornateHue);
}

void HairPartModelLoader::ApplyColorfulDye(std::vector<Ref<Material>> hairMaterials)
{
    ShaderView& shaderView = *modelView->shaderView;
    // The refresh comes before the copies are collected, so the list holds those that exist after
    // it. It is also needed without a colorful dye, hence its place before the return.
    shaderView.RefreshHairMaterials();
    if (!hairColorfulColor) return;
    const std::vector<Ref<Material>>& copies = shaderView.FindRenderer(skinnedMeshRenderer.Get())->ultraHairCopies;
    hairMaterials.insert(hairMaterials.end(), copies.begin(), copies.end());
    GraphicUtility::DyeColorSwift& swift = *colors->dyeColorSwift();
    // The materials must be in place before the areas are set. The copies are among them, so they
    // are dyed like their originals.
    swift.Mat = std::move(hairMaterials);
    SetColorfulAreas(swift, *hairColorfulColor);
}

}
