#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::GraphicUtility
{

/// Grades textures by colour look-up tables.
class LutUtility
{
public:
    static constexpr std::string_view LUT_SHADER_NAME = "Utils/Lut Shader";

    // Without a table they return `src` itself, else a new texture that the caller owns.
    static Ref<Texture> GetColorGradingTexture(Texture* src, std::string_view lutPath);
    static Ref<Texture> GetColorGradingTexture(Texture* src, Texture2D* lutTexture);

    static void Describe(TypeBuilder<LutUtility>& t);
};

}
