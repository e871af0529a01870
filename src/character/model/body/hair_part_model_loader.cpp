#include "character/model/body/hair_part_model_loader.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "character/model/body/part_colors.h"
#include "character/model/dyes.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "host/render/material.h"
#include "host/render/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/texture.h"
#include "render/utility/dye_color_swift.h"

namespace Draxen::Game
{

using namespace Entites;
using Shaders = ShaderConfigData;

namespace
{

constexpr float StreakAreaWidth = 0.125f;  // of the dye mask's range

const PropertyKey HatLine("_HatLine"), HatBraidCut("_HatBraidCut"), SpecularColor("_SpecularColor");
const PropertyKey DyeMaskRange("_DyeMaskRange"), LengthAndPerm("_LengthAndPermParams");
const PropertyKey EffectColor0("_HairEffectColor"), EffectColor1("_HairEffectColor1"), EffectDye("_HairEffectDye");
const PropertyKey EffectParams("_HairEffectParams"), EffectParams1("_HairEffectParams1"), EffectTex("_HairEffectTex");

bool IsUltraHair(const Shader& shader)
{
    return Shaders::IsHairUltraOpaque(shader) || Shaders::IsHairUltraTransparent(shader);
}

}

void HairPartModelLoader::SetHairColor(const std::optional<HairColor>& color, const std::optional<ColorfulColor>& colorful,
                                       const std::optional<HairBalayageColor>& balayage)
{
    hairColor = color;
    hairColorfulColor = colorful;
    if (balayage) hairBalayageColor = balayage;
    ApplyHairColor();
}

void HairPartModelLoader::SetHairHatLine(const HairInfo& hatLine)
{
    hairInfo = hatLine;
    ApplyHairColor();
}

void HairPartModelLoader::SetForceHideHairDress(bool forceHide)
{
    forceHideHairDress = forceHide;
    ApplyForceHideHairDress();
}

void HairPartModelLoader::ApplyForceHideHairDress()
{
    const bool hide = forceHideHairDress || (HasHatLine() && hairInfo.hideHairDress);
    if (skinnedMeshRenderer) modelView->shaderView->SetHairDressHide(skinnedMeshRenderer.Get(), hide);
}

void HairPartModelLoader::ApplyHairColor()
{
    if (!ShowsLatestRequest() || !hairColor || !Shaders::Valid()) return;
    const std::vector<Ref<Material>> materials = RuntimeMaterials();
    if (materials.empty()) return;

    std::vector<Ref<Material>> hairMaterials;
    for (const Ref<Material>& material : materials) {
        const Shader& shader = *material->shader();
        if (!Shaders::IsHair(shader) && !Shaders::IsHairSimple(shader)) {
            DyeOrnament(*material);
            continue;
        }
        hairMaterials.push_back(material);
        ApplyHatLine(*material);
        ApplyForceHideHairDress();
        DyeHair(*material);
        if (!Shaders::IsHair(shader) && !IsUltraHair(shader)) continue;
        SetCubemapTint(*material, hairColor->lightDye);
        CubemapLight::Of(*hairColor).ApplyTo(*material, modelView->instanceId());
        ApplyBalayage(*material);
    }
    ApplyColorfulDye(std::move(hairMaterials));
}

void HairPartModelLoader::ApplyHatLine(Material& material) const
{
    SwitchKeyword(material, Shaders::HAIR_HAT_KEYWORLD, HasHatLine());
    if (!HasHatLine()) return;
    const Vector3 direction = hairInfo.hairRotateDir;
    material.SetVector(HatLine, {direction.x, direction.y, direction.z, hairInfo.hairHeightCut});
    material.SetInt(HatBraidCut, hairInfo.hairBraidCutType);
}

void HairPartModelLoader::DyeHair(Material& material) const
{
    const HairColor& color = *hairColor;
    SwitchKeyword(material, Shaders::HAIR_FASHION_KEYWORLD, color.isOpenGradual || color.isOpenTanfa || color.isOpenTiaoRan);
    material.SetVector(DyeIds::Color0, color.dye0Color);
    material.SetVector(DyeIds::Color1, color.isOpenGradual ? color.dye1Color : color.dye0Color);
    material.SetColor(SpecularColor, color.hairSpecColor);

    Color streaks = color.dyeMaskColor;
    streaks.a = color.isOpenTiaoRan ? 1 : 0;
    material.SetColor(DyeIds::MaskColor, streaks);
    const float area = static_cast<float>(color.tiaoRanAreaIndex);
    const float ownZ = material.GetVector(DyeMaskRange).z;
    material.SetVector(DyeMaskRange, area == 0 ? Vector4{0, 1, ownZ, 0}
                                               : Vector4{(area - 1) * StreakAreaWidth, area * StreakAreaWidth, ownZ, area});

    const float ownY = material.GetVector(LengthAndPerm).y;
    material.SetVector(LengthAndPerm, color.isOpenTanfa ? Vector4{color.tanFaLong, ownY, color.tanFaFrequen, color.tanFaBochang}
                                                        : Vector4{1, ownY, 0, color.tanFaBochang});
}

void HairPartModelLoader::ApplyBalayage(Material& material) const
{
    SwitchKeyword(material, Shaders::HAIR_EFFECT_KEYWORD, hairBalayageColor.has_value());
    if (!hairBalayageColor) return;
    const HairBalayageColor& color = *hairBalayageColor;
    material.SetColor(EffectColor0, color.balayageColor1);
    material.SetColor(EffectColor1, color.balayageColor2);
    material.SetVector(EffectParams, {color.speed1, color.speed2, color.colorWeight1, color.colorWeight2});
    material.SetVector(EffectParams1, {color.tilepos1, color.tilepos1, 0, 0});  // both colours take the first position
    material.SetVector(EffectDye, {color.hue, color.saturation, color.lightness, color.range});
    if (const Ref<Texture> texture = CharacterUtil::GetTextureByID(modelView->instanceId(), color.balayageTexPath))
        material.SetTexture(EffectTex, texture.Get());
}

void HairPartModelLoader::DyeOrnament(Material& material) const
{
    const Shader& shader = *material.shader();
    const bool hasHue = Shaders::IsCharacterPBR(shader, true) || Shaders::IsCharacterPBRTransparent(shader);
    if (!hasHue && !Shaders::IsFur(shader)) return;
    material.SetVector(DyeIds::Color0, hairColor->ornateDye0);
    material.SetVector(DyeIds::Color1, hairColor->ornateDye1);
    material.SetVector(DyeIds::MaskColor, hairColor->ornateMask);
    if (hasHue) material.SetVector(DyeIds::Color2, hairColor->ornateHue);
}

void HairPartModelLoader::ApplyColorfulDye(std::vector<Ref<Material>> hairMaterials)
{
    GraphicUtility::DyeColorSwift& swift = *colors->dyeColorSwift();
    swift.ColorSwiftEnable = hairColorfulColor.has_value();
    if (hairColorfulColor) {
        swift.Mat = std::move(hairMaterials);
        SetColorfulAreas(swift, *hairColorfulColor);
    }
    ShaderView& shaderView = *modelView->shaderView;
    shaderView.RefreshHairMaterials();
    if (!hairColorfulColor || !shaderView.hairUltraMode) return;
    for (const Ref<Material>& material : shaderView.FindRenderer(skinnedMeshRenderer.Get())->ultraHairMaterials) {
        if (material && material->shader() && IsUltraHair(*material->shader())) swift.Mat.push_back(material);
    }
}

}
