#pragma once

#include "character/render/shader_view.h"

namespace Draxen::Game
{

/// Half transparent parts are drawn with copies, which otherwise keep the light and the marks that they were made with.
template <class F>
void ForEachTransparentCopy(const ShaderView& view, F&& visit)
{
    for (const auto& [renderer, info] : view.rendererTable) ForEachMaterial(info.transparentMaterials, visit);
}

}
