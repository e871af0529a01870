#include "character/model/dyes.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/cubemap.h"
#include "render/shader_values.h"
#include "render/utility/dye_color_swift.h"

namespace Draxen::Game
{

using Ids = CharacterUtil;

void CubemapLight::ApplyTo(Material& material, int modelInstanceId) const
{
    const Vector4 own =
        material.HasProperty(Ids::ROTATION_CUBEMAP_PARAMS) ? material.GetVector(Ids::ROTATION_CUBEMAP_PARAMS) : Vector4::Zero;
    material.SetVector(Ids::ROTATION_CUBEMAP_PARAMS,
                       {OrOwn(colorStrength, own.x), OrOwn(changeSpeed, own.y), OrOwn(vague, own.z), own.w});

    const Vector4 own1 =
        material.HasProperty(Ids::ROTATION_CUBEMAP_RATIO) ? material.GetVector(Ids::ROTATION_CUBEMAP_RATIO) : Vector4::One;
    material.SetVector(Ids::ROTATION_CUBEMAP_RATIO, {OrOwn(lightStrength, own1.x), own1.y, own1.z, own1.w});

    if (const Ref<Cubemap> map = CharacterUtil::GetCubemapByID(modelInstanceId, texPath))
        material.SetTexture(Ids::ROTATION_CUBEMAP, map.Get());
}

void SetCubemapTint(Material& material, const Vector4& lightDye)
{
    const bool isLit = lightDye != Vector4::Zero;
    material.SetFloat(Ids::ROTATION_CUBEMAP_SWITCH, isLit ? 1 : 0);
    if (isLit) material.SetVector(Ids::ROTATION_CUBEMAP_COLOR, lightDye);
}

bool TakesFurColor(const Shader& shader)
{
    const Ref<Const::ShaderConfigData> config = Const::ShaderConfigData::instance();
    return config && (shader.NameContains(config->fur1Shader) || shader.NameContains(config->characterShader));
}

void SetColorfulAreas(GraphicUtility::DyeColorSwift& swift, const Entites::ColorfulColor& color)
{
    for (int area = 0; area < Entites::ColorfulColor::AreaCount; ++area) {
        if (!color.isEnable[area]) swift.SetDyeNode(area, area, 0, false, 0, {});
    }
    for (const Entites::OneAreaColorfulColor& area : color.allAreaColorfulColor)
        swift.SetDyeNode(area.dyeArea, area.dyeArea, area.lerpType, true, area.speed, area.colorList);
}

}
