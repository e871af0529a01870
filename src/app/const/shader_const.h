#pragma once

#include <string_view>

namespace Draxen::Const
{

/// The shader properties that the client sets most often, by the number that setting them takes.
class ShaderConst
{
public:
    static constexpr std::string_view shaderPath = "shader/shaders/";  // where the bundles of shaders lie

    static const int ID_SRC_BLEND, ID_DST_BLEND, ID_ZWRITE, ID_MAINCOLOR, ID_COLOR, ID_HAIR_COLOR, ID_ALPHA, ID_FUR_ALPHA,
        ID_VERTEXALPHA, ID_HIGHLIGHTCOLOR, ID_DARK_CHARACTER_CTRL, ID_HAIR_CUTOFF, ID_HAIR_CUSTOM_CUTOFF, ID_LOD_CROSSFADE_PARAM,
        ID_OUTLINE_OFFSET, ID_MAINTEX, ID_BUMPMAP, ID_USEALPHA, ID_GPUSKIN_BONETEX, ID_GPUSKIN_BONETEX_WIDTH,
        ID_GPUSKIN_BONETEX_HEIGHT, ID_GPUSKIN_BONETEX_BLOCK_WIDTH, ID_GPUSKIN_BONETEX_BLOCK_HEIGHT, ID_GPUSKIN_FRAME_COUNT;
};

}
