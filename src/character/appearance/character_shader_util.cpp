/*
 * Changes single components of a material's packed vector property while the other three keep
 * their values. The setters of the class all go through SetChannel, which reads the vector,
 * replaces one component and writes it back. The two material tests lean on ShaderConfigData for
 * the shader's kind.
 */
#include "character/appearance/character_shader_util.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"

namespace Draxen::Game
{

void CharacterShaderUtil::SetLipSmoothnessFromNormal(Material& mat, float value)
{
    SetChannel(mat, CharacterUtil::FACIAL_PARAMS, &Vector4::x, value);
}

void CharacterShaderUtil::SetLipSmoothness(Material& mat, float value)
{
    SetChannel(mat, CharacterUtil::FACIAL_PARAMS, &Vector4::y, value);
}

float CharacterShaderUtil::GetLipSmoothness(const Material& mat)
{
    return mat.GetVector(CharacterUtil::FACIAL_PARAMS).y;
}

void CharacterShaderUtil::SetBlockMainColor(Material& mat, float value)
{
    // A material without the property is left untouched here; the other setters write without
    // asking.
    if (mat.HasProperty(CharacterUtil::FACIAL_PARAMS)) SetChannel(mat, CharacterUtil::FACIAL_PARAMS, &Vector4::z, value);
}

void CharacterShaderUtil::SetEnableDecalMask(Material& mat, float value)
{
    SetChannel(mat, CharacterUtil::FACIAL_PARAMS, &Vector4::w, value);
}

void SetChannel(Material& material, PropertyKey property, float Vector4::* channel, float value)
{
    Vector4 vector = material.GetVector(property);
    // With &Vector4::y and 0.5, a vector (1, 2, 3, 4) becomes (1, 0.5, 3, 4).
    vector.*channel = value;
    material.SetVector(property, vector);
}

bool IsSkinMaterial(const Ref<Material>& material)
{
    return material && material->shader() && ShaderConfigData::IsCharacterSkin(*material->shader());
}

bool IsEyelashMaterial(const Ref<Material>& material)
{
    const Ref<Shader> shader = material ? material->shader() : nullptr;
    return shader && (ShaderConfigData::IsCharacterPBRTransparent(*shader) || ShaderConfigData::IsEyelash(*shader));
}

void ShowMaterialChanges(Renderer& renderer)
{
    // Without this return, the toggle would leave a disabled renderer switched on.
    if (!renderer.enabled()) return;
    renderer.SetEnabled(false);
    renderer.SetEnabled(true);
}

}
