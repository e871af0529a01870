/*
 * Sets the shader values of the character display: global ones for the show mode, per-material
 * ones for the eyeballs, and each renderer's mask of excluded materials. Entering and leaving the
 * show mode share SetShowMode, so both touch the same globals. The eyeball methods pass over null
 * materials and ask ExpectShader before they write values that belong to certain shaders. The
 * three DisableRender methods differ only in the test they hand to ExcludeMaterials.
 */
#include "character/appearance/character_util.h"

#include "app/app_facade.h"
#include "app/const/shader_config_data.h"
#include "character/appearance/character_shader_util.h"
#include "core/game_log.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/renderer.h"
#include "render/quality/quality_manager.h"
#include "render/quality/special_scene_quality.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

void SetShowMode(bool on)
{
    // Zero in both directions, so leaving the mode doesn't bring back an earlier value.
    ShaderGlobals::SetVector("_ToneMappingParam", Vector4::Zero);
    ShaderGlobals::SetFloat("CharacterShadowAdd", on ? -0.5f : 0);
    ShaderGlobals::keywords().Set(ShaderConfigData::SHOW_MODE_KEYWORD, on);
    // Without a quality manager the light count stays as it is, and the keyword below follows that
    // count.
    if (const auto quality = AppFacade::qualityManager)
        QualitySettings::pixelLightCount = on ? quality->GetShowModePointLightCount()
                                              : Quality::SpecialSceneQuality::LightCountOr(quality->GetNativePointLightCount());
    // Has to come after the new light count, which it reads: a count of 0 turns the keyword on,
    // any other turns it off.
    ShaderGlobals::keywords().Set(ShaderConfigData::LOW_EYE_KEYWORD, QualitySettings::pixelLightCount == 0);
}

/// Logs a material that has none of these shaders.
bool ExpectShader(const Material& material, std::initializer_list<std::string ShaderConfigData::*> shaderNames)
{
    const Ref<Shader> shader = material.shader();
    // Without a shader there is no name to log, so this case fails silently.
    if (!shader) return false;
    // The callers pass member pointers, so the names are read from the instance at the time of the
    // call; it must exist by then.
    const ShaderConfigData& config = *ShaderConfigData::instance();
    if (std::ranges::any_of(shaderNames, [&](auto name) { return ShaderConfigData::IsShader(*shader, config.*name, true); }))
        return true;
    GameLog::DevError("当前材质的shader为:{0}", shader->name);
    return false;
}

void SetIris(Material& material, PropertyKey property, float irisSize, float dilation)
{
    // The vector's z and w are written back unchanged, so whatever else it holds survives.
    const Vector4 own = material.GetVector(property);
    material.SetVector(property, {irisSize, dilation, own.z, own.w});
}

template <class Test>
void ExcludeMaterials(Renderer* renderer, Test isExcluded)
{
    if (!renderer) return;
    uint32_t mask = 0;
    // Shifting a 32-bit value by 32 or more is undefined, hence the limit. Excluding slots 0 and 2
    // gives the mask 1 + 4 = 5.
    for (int slot = 0; slot < std::min(renderer->materialCount(), 32); ++slot) {
        if (isExcluded(renderer->sharedMaterials()[slot])) mask |= 1u << slot;
    }
    // Assigned even when nothing matched, so such a call clears what an earlier one excluded.
    renderer->excludedMaterialMask = mask;
}

}

void CharacterUtil::EnableShowMode()
{
    SetShowMode(true);
}

void CharacterUtil::DisableShowMode()
{
    SetShowMode(false);
}

void CharacterUtil::EnableEyeballSpecialShowMode(bool value)
{
    ShaderGlobals::keywords().Set(ShaderConfigData::EYEBALL_SPECIAL_SHOW_MODE_KEYWORD, value);
}

void CharacterUtil::SetGlobalLightingParams(const Vector4& lightingParams)
{
    ShaderGlobals::SetVector(LIGHTING_GLOBAL_PARAMS, lightingParams);
}

void CharacterUtil::RefreshEyeballMaterial(Materials eyeballMats, Texture* pupilTexture, Texture* pupilTexture2,
                                           const Color& leftPupilColor, const Color& rightPupilColor, float eyeballLightIntensity)
{
    // One texture serves both eyes unless a second is given. With only the second, the left eye
    // keeps the texture it has.
    Texture* const rightTexture = pupilTexture2 ? pupilTexture2 : pupilTexture;
    for (const Ref<Material>& material : eyeballMats) {
        if (!material) continue;
        // The textures are set ahead of the shader test, so a material with some other shader
        // still gets them, but neither the intensity nor the colors.
        if (pupilTexture) material->SetTexture(SHADER_MAIN_TEX, pupilTexture);
        if (rightTexture) material->SetTexture(SHADER_RIGHT_MAIN_TEX, rightTexture);
        if (!ExpectShader(*material, {&ShaderConfigData::eyeballShader, &ShaderConfigData::characterHolographicShader,
                                      &ShaderConfigData::characterGhost}))
            continue;
        if (eyeballLightIntensity >= 0) SetChannel(*material, EYE_COMBINED_PROPS4, &Vector4::z, eyeballLightIntensity);
        material->SetColor(EYE_LEFT_COLOR, leftPupilColor);
        material->SetColor(EYE_RIGHT_COLOR, rightPupilColor);
    }
}

void CharacterUtil::RefreshEyeballIrisDiatMaterial(Materials eyeballMats, float eyeIrisSize, float eyeDialtSize,
                                                   float eyeRightIrisSize, float eyeRightDialtSize)
{
    for (const Ref<Material>& material : eyeballMats) {
        // Narrower than RefreshEyeballMaterial: the holographic and ghost shaders don't pass here.
        if (!material || !ExpectShader(*material, {&ShaderConfigData::eyeballShader})) continue;
        SetIris(*material, EYE_COMBINED_PROPS0, eyeIrisSize, eyeDialtSize);
        SetIris(*material, EYE_COMBINED_PROPS3, eyeRightIrisSize, eyeRightDialtSize);
    }
}

Color CharacterUtil::CalculateSpecColorByMainColor(const Color& mainColor)
{
    float hue, saturation, value;
    mainColor.ToHsv(hue, saturation, value);
    // Saturation is halved and value scaled by 0.49. A value of 1 gives 0.49, and 0.2 gives 0.098,
    // which is raised to 0.1. The upper bound of 0.7 takes effect only for inputs above about
    // 1.43.
    return Color::FromHsv(hue, saturation / 2, Mathx::Clamp(value * 0.7f * 0.7f, 0.1f, 0.7f));
}

void CharacterUtil::DisableRenderAllMaterial(Renderer* render)
{
    // Empty slots are excluded as well, unlike in the two methods below.
    ExcludeMaterials(render, [](const Ref<Material>&) { return true; });
}

void CharacterUtil::DisableRenderByMaterialName(Renderer* render, std::string_view materialName)
{
    ExcludeMaterials(render, [&](const Ref<Material>& material) { return material && material->NameContains(materialName); });
}

void CharacterUtil::DisableRenderByShaderName(Renderer* render, std::span<const std::string> shaderNames)
{
    ExcludeMaterials(render, [&](const Ref<Material>& material) {
        const Ref<Shader> shader = material ? material->shader() : nullptr;
        // One matching name is enough. An empty list excludes nothing and so clears the mask.
        return shader && std::ranges::any_of(shaderNames, [&](const std::string& name) { return shader->NameContains(name); });
    });
}

}
