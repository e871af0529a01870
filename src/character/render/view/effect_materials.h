#pragma once

#include "character/render/shader_view.h"

namespace Draxen::Game
{

/// Half transparent parts and ghosts are drawn with other materials. Light and marks that change must be written to these too.
template <class F>
void ForEachEffectMaterial(const ShaderView& view, F&& visit)
{
    for (const auto& [renderer, info] : view.rendererTable) {
        ForEachMaterial(info.transparentMaterials, visit);
        ForEachMaterial(info.ghostMaterials, visit);
    }
}

}
