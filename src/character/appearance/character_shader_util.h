#pragma once

#include "core/names.h"
#include "host/render/materials/property_values.h"

namespace Draxen::Game
{

/// The four values that the skin shader takes in "_FacialParams".
class CharacterShaderUtil
{
public:
    static constexpr float SHADER_MAIN_COLOR_BLOCK = 1, SHADER_MAIN_COLOR_NOT_BLOCK = 0;

    static void SetLipSmoothnessFromNormal(Material& mat, float value);
    static void SetLipSmoothness(Material& mat, float value);
    static float GetLipSmoothness(const Material& mat);
    static void SetBlockMainColor(Material& mat, float value);  // only where the shader has the property
    static void SetEnableDecalMask(Material& mat, float value);
};

/// Replaces one component of a vector property.
void SetChannel(Material& material, PropertyKey property, float Vector4::* channel, float value);

// False for a missing material or shader.
bool IsSkinMaterial(const Ref<Material>& material);
bool IsEyelashMaterial(const Ref<Material>& material);

/// Switches the renderer off and on, so that the engine takes up its materials' new textures at once.
void ShowMaterialChanges(Renderer& renderer);

}
