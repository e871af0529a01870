#include "activities/paint/painting.h"

#include "app/app_facade.h"
#include "host/render/graphics.h"
#include "host/render/immediate.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"

namespace Draxen::Painter
{

using GraphicUtility::ActiveTargetScope;

void BrushColor::SetColorList(const LuaTable& colors)
{
    colorfulColor.clear();
    for (const auto& [key, value] : colors.ToDictTable()) {
        if (value.kind == Kind::Color) colorfulColor.push_back(value.As<Color>());
    }
    if (colorfulCurIndex >= colorfulColor.size()) colorfulCurIndex = 0;
}

void BrushColor::AdvanceColor()
{
    if (!colorful || colorfulColor.empty()) return;
    const float step = Time::deltaTime * colorfulChangeRate;
    brushColor = Color::Lerp(brushColor, colorfulColor[colorfulCurIndex], step);
    colorfulTime += step;
    if (colorfulTime <= 1) return;
    colorfulTime = 0;
    colorfulCurIndex = (colorfulCurIndex + 1) % colorfulColor.size();
}

PixelSpace::PixelSpace(RenderTexture& target)
{
    RenderTexture::SetActive(&target);
    Immediate::PushMatrix();
    Immediate::LoadPixelMatrix(0, static_cast<float>(target.width()), static_cast<float>(target.height()), 0);
}

PixelSpace::~PixelSpace()
{
    Immediate::PopMatrix();
}

Ref<Material> CreateMaterial(std::string_view shaderName)
{
    const Ref<Shader> shader =
        AppFacade::resManager ? AppFacade::resManager->GetShaderByName(shaderName) : Shader::Find(shaderName);
    return shader ? New<Material>(shader.Get()) : nullptr;
}

void CopyInto(RenderTexture& target, Texture& source, Material* material)
{
    const ActiveTargetScope keepTarget;
    Graphics::Blit(&source, &target, material);
}

void Fill(RenderTexture& target, const Color& color)
{
    const ActiveTargetScope keepTarget;
    RenderTexture::SetActive(&target);
    Graphics::Clear(true, true, color);
}

Ref<Texture2D> ReadBack(RenderTexture& painting, std::string_view copyName, bool gammaToLinear)
{
    Ref<RenderTexture> copy = New<RenderTexture>(painting.description);
    copy->name = copyName;
    Ref<Material> conversion = gammaToLinear ? CreateMaterial("Velmara Shaders/Util/GammaToLinear") : nullptr;
    CopyInto(*copy, painting, conversion.Get());

    const Ref<Texture2D> picture = New<Texture2D>(copy->width(), copy->height(), TextureFormat::RGBA32, false, true);
    {
        const ActiveTargetScope keepTarget;
        RenderTexture::SetActive(copy.Get());
        picture->ReadPixels({0, 0, static_cast<float>(copy->width()), static_cast<float>(copy->height())}, 0, 0);
    }
    picture->Apply();
    DestroyOwned(conversion);
    DestroyOwned(copy);
    return picture;
}

}
