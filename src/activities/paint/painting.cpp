/*
 * Holds what painters share: a brush colour that drifts through a list, and helpers that copy
 * textures and read them back.
 */
#include "activities/paint/painting.h"

#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "render/utility/texture_baking.h"
#include "script/lua_table.h"

namespace Draxen::Painter
{

void BrushColor::SetColorList(const LuaTable& colors)
{
    colorfulColor.clear();
    for (const auto& [key, value] : colors.ToDictTable()) {
        if (value.kind == Kind::Color) colorfulColor.push_back(value.As<Color>());
    }
    // The drift goes on at the same place unless the new list is too short for it.
    if (colorfulCurIndex >= colorfulColor.size()) colorfulCurIndex = 0;
}

void BrushColor::AdvanceColor()
{
    if (!colorful || colorfulColor.empty()) return;
    const float step = Time::deltaTime * colorfulChangeRate;
    // Blends from the current colour, so a change of target causes no jump. At rate 2 and frames
    // of 0.02 seconds each call moves 0.04 of the remaining way, and the next colour's turn comes
    // after about 25 calls.
    brushColor = Color::Lerp(brushColor, colorfulColor[colorfulCurIndex], step);
    colorfulTime += step;
    if (colorfulTime <= 1) return;
    colorfulTime = 0;
    colorfulCurIndex = (colorfulCurIndex + 1) % colorfulColor.size();
}

Ref<Material> CreateMaterial(std::string_view shaderName)
{
    const Ref<Shader> shader = GraphicUtility::FindShader(shaderName);
    return shader ? New<Material>(shader.Get()) : nullptr;
}

void CopyInto(RenderTexture& target, Texture& source, Material* material)
{
    // Blit changes the active target; the scope puts the former one back.
    const ActiveTargetScope keepTarget;
    Graphics::Blit(&source, &target, material);
}

Ref<Texture2D> ReadBack(RenderTexture& painting, std::string_view copyName, bool gammaToLinear)
{
    Ref<RenderTexture> copy = New<RenderTexture>(painting.description);
    copy->name = copyName;
    Ref<Material> conversion = gammaToLinear ? CreateMaterial("Velmara Shaders/Util/GammaToLinear") : nullptr;
    // Without a conversion material this is a plain copy. The painting itself is only read.
    CopyInto(*copy, painting, conversion.Get());

    const Ref<Texture2D> picture = GraphicUtility::ReadBack(*copy);
    DestroyOwned(conversion);
    DestroyOwned(copy);
    return picture;
}

}
