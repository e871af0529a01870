#pragma once

#include "core/names.h"

namespace Draxen::GraphicUtility
{

/// The stencil layout that shaders and post-processing share: the top three bits say what kind of thing was drawn.
struct StencilConst {
    static constexpr int MAJOR_MASK = 0xE0, FULL_MASK = 0xF8;
    static constexpr int CHARACTER_MAJOR = 0x20, EFFECT_MAJOR = 0x40;
};

}
