#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::GraphicUtility
{

/// Through the resources manager while the game runs, else among the built-in shaders.
Ref<Shader> FindShader(std::string_view name);

/// Makes the material at its first use, and gives it its shader again when a restart has unloaded that. Null without the shader.
Ref<Material> MakeOnce(Ref<Material>& material, std::string_view shaderName);

/// Logs an error for a size that no texture can have.
bool CheckTextureSize(std::string_view operation, int width, int height);

/// Reads a whole target back into a new linear texture, which the caller owns.
Ref<Texture2D> ReadBack(RenderTexture& target);

}
