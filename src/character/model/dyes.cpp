/*
 * Writes dye, cube map and colour-area values into materials, and takes them off again. Taking off
 * copies numbers, the cube map and keywords back from the authored material that the shader view
 * knows for each one. The setters work on a single material or colour swift and hold no state of
 * their own.
 */
#include "character/model/dyes.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/cubemap.h"
#include "render/shader_values.h"
#include "render/utility/dye_color_swift.h"

namespace Draxen::Game
{

using Ids = CharacterUtil;
using Shaders = ShaderConfigData;

void RestoreNumbers(Material& material, const PropertyValues& authored, std::initializer_list<PropertyKey> keys)
{
    for (const PropertyKey key : keys) {
        // Removed first, so that a key without an authored value doesn't keep the dyed one. A key
        // may be authored as a float or as a vector, hence both lookups.
        material.RemoveNumbers(key);
        if (const float* value = authored.FindFloat(key.id)) material.SetFloat(key, *value);
        if (const Vector4* value = authored.FindVector(key.id)) material.SetVector(key, *value);
    }
}

static void RestoreKeywords(Material& material, const Material& authored, std::initializer_list<std::string_view> keywords)
{
    if (material.keywords() == authored.keywords()) return;  // the usual case
    // Only the listed keywords are set back; others that differ are left as they are.
    for (const std::string_view keyword : keywords) SwitchKeyword(material, keyword, authored.IsKeywordEnabled(keyword));
}

void TakeOffDyes(const ModelView& model, const std::vector<Ref<Material>>& materials)
{
    for (const Ref<Material>& material : materials) {
        const Ref<Material> authored = model.shaderView->AssetOf(material);
        // Without an authored material there is nothing to restore from, so this one stays as it
        // is.
        if (!authored) continue;
        RestoreNumbers(*material, *authored,
                       {Ids::BODY_DYE_MASK_COLOR, Ids::BODY_DYE_0, Ids::BODY_DYE_1, Ids::BODY_DYE_2, Ids::BODY_DYE_3,
                        Ids::BODY_HUD_DYE, Ids::BODY_DYE_ALPHA_INTENSITY, Ids::BODY_SILK_PARAMS, Ids::HAIR_DYE_MASK_RANGE,
                        Ids::HAIR_TANFA_PARA, Ids::ROTATION_CUBEMAP_SWITCH, Ids::ROTATION_CUBEMAP_PARAMS,
                        Ids::ROTATION_CUBEMAP_RATIO, Ids::ROTATION_CUBEMAP_COLOR});
        if (const auto cubemap = authored->GetTexture(Ids::ROTATION_CUBEMAP);
            cubemap != material->GetTexture(Ids::ROTATION_CUBEMAP))
            material->SetTexture(Ids::ROTATION_CUBEMAP, cubemap.Get());
        if (Shaders::IsHair(*material->shader()) ||
            Shaders::IsHairSimple(*material->shader()))  // on clothes it belongs to their variant
            RestoreNumbers(*material, *authored, {Ids::HAIR_SPECULAR_COLOR});
        RestoreKeywords(*material, *authored,
                        {Shaders::DYE_KEYWORLD, Shaders::DECAL_KEYWORLD, Shaders::SILK_KEYWORLD, Shaders::SILK_DECAL_KEYWORLD,
                         Shaders::HAIR_FASHION_KEYWORLD, Shaders::HAIR_HAT_KEYWORLD, Shaders::HAIR_EFFECT_KEYWORD});
    }
}

void CubemapLight::ApplyTo(Material& material, int modelInstanceId) const
{
    const Vector4 own =
        material.HasProperty(Ids::ROTATION_CUBEMAP_PARAMS) ? material.GetVector(Ids::ROTATION_CUBEMAP_PARAMS) : Vector4::Zero;
    // Negative values fall back to the material's own: a colorStrength of -1 over an own 0.6 gives
    // 0.6, while 0 is written as 0. The record has nothing for w, which is carried over.
    material.SetVector(Ids::ROTATION_CUBEMAP_PARAMS,
                       {OrOwn(colorStrength, own.x), OrOwn(changeSpeed, own.y), OrOwn(vague, own.z), own.w});

    // A material without the property starts from ones here, not zeros, so the components that the
    // record doesn't set stay at 1.
    const Vector4 own1 =
        material.HasProperty(Ids::ROTATION_CUBEMAP_RATIO) ? material.GetVector(Ids::ROTATION_CUBEMAP_RATIO) : Vector4::One;
    material.SetVector(Ids::ROTATION_CUBEMAP_RATIO, {OrOwn(lightStrength, own1.x), own1.y, own1.z, own1.w});

    // If no map is found, the material keeps the one it has.
    if (const Ref<Cubemap> map = CharacterUtil::GetCubemapByID(modelInstanceId, texPath))
        material.SetTexture(Ids::ROTATION_CUBEMAP, map.Get());
}

void SetCubemapTint(Material& material, const Vector4& lightDye)
{
    // All four components count, so {0, 0, 0, 1} is lit. When switched off, the old colour stays
    // in the material, and only the switch changes.
    const bool isLit = lightDye != Vector4::Zero;
    material.SetFloat(Ids::ROTATION_CUBEMAP_SWITCH, isLit ? 1 : 0);
    if (isLit) material.SetVector(Ids::ROTATION_CUBEMAP_COLOR, lightDye);
}

bool TakesFurColor(const Shader& shader)
{
    const Ref<Const::ShaderConfigData> config = Const::ShaderConfigData::instance();
    // Without the configuration no shader qualifies.
    return config && (shader.NameContains(config->fur1Shader) || shader.NameContains(config->characterShader));
}

void SetColorfulAreas(GraphicUtility::DyeColorSwift& swift, const Entites::ColorfulColor& color)
{
    // The order matters: an area that is switched off but also listed is cleared here and then
    // enabled by the second loop. One that is switched on but not listed keeps its node.
    for (int area = 0; area < Entites::ColorfulColor::AreaCount; ++area) {
        if (!color.isEnable[area]) swift.SetDyeNode(area, area, 0, false, 0, {});
    }
    for (const Entites::OneAreaColorfulColor& area : color.allAreaColorfulColor)
        swift.SetDyeNode(area.dyeArea, area.dyeArea, area.lerpType, true, area.speed, area.colorList);
}

}
