/*
 * Helps to bake textures on the GPU and fetch the result: callers check the size, draw with a
 * shader or material found here, and then read the target back.
 */
#include "render/utility/texture_baking.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "resources/resources_manager.h"

namespace Draxen::GraphicUtility
{

Ref<Shader> FindShader(std::string_view name)
{
    return AppFacade::resManager ? AppFacade::resManager->GetShaderByName(name) : Shader::Find(name);
}

Ref<Material> MakeOnce(Ref<Material>& material, std::string_view shaderName)
{
    if (material && material->shader()) return material;
    const Ref<Shader> shader = FindShader(shaderName);
    if (!shader) return nullptr;
    // An existing material that lost its shader is reused, so references to it elsewhere stay
    // valid.
    if (!material) material = New<Material>();
    material->SetShader(shader.Get());
    return material;
}

bool CheckTextureSize(std::string_view operation, int width, int height)
{
    constexpr int LargestSide = 16384;
    if (width >= 1 && height >= 1 && width <= LargestSide && height <= LargestSide) return true;
    DZ::Utils::GameLog::Error("{0}: invalid texture size {1} x {2}", operation, width, height);
    return false;
}

Ref<Texture2D> ReadBack(RenderTexture& target)
{
    // ReadPixels reads from whichever target is active, so this one must stay active until it is
    // done; Apply then sends the pixels on to the GPU.
    const ActiveTargetScope source(&target);
    const Ref<Texture2D> texture = New<Texture2D>(target.width(), target.height(), TextureFormat::RGBA32, false, true);
    texture->ReadPixels({0, 0, static_cast<float>(target.width()), static_cast<float>(target.height())}, 0, 0);
    texture->Apply();
    return texture;
}

}
