#pragma once

#include "character/render/shader_view.h"

namespace Draxen::Game
{

/// Half transparent parts and ghosts are drawn with copies of their materials. Light and marks that change must be written to
/// these too.
template <class F>
void ForEachTransparentCopy(const ShaderView& view, F&& visit)
{
    for (const auto& [renderer, info] : view.rendererTable) {
        ForEachMaterial(info.transparentMaterials, visit);
        ForEachMaterial(info.ghostMaterials, visit);
    }
}

}
