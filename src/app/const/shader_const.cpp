/*
 * Looks up the numbers of shader properties once, during static initialisation, and keeps them as
 * constants, so that code using them needs no further lookup by name. Within this file the lookups
 * run from top to bottom. The order between source files is not fixed, so static initialisers
 * elsewhere must not count on these values: a number that is not yet set reads as 0.
 * `PropertyToId` in turn has to work this early.
 */
#include "app/const/shader_const.h"

#include "host/render/materials/shader.h"

namespace Draxen::Const
{

const int ShaderConst::ID_SRC_BLEND = host::Shader::PropertyToId("_SrcBlend");
const int ShaderConst::ID_DST_BLEND = host::Shader::PropertyToId("_DstBlend");
const int ShaderConst::ID_ZWRITE = host::Shader::PropertyToId("_ZWrite");
const int ShaderConst::ID_MAINCOLOR = host::Shader::PropertyToId("_MainColor");
const int ShaderConst::ID_COLOR = host::Shader::PropertyToId("_Color");
// Goes to `_DyeColor0`, so neither `ID_COLOR` nor `ID_MAINCOLOR` can stand in for it.
const int ShaderConst::ID_HAIR_COLOR = host::Shader::PropertyToId("_DyeColor0");
const int ShaderConst::ID_ALPHA = host::Shader::PropertyToId("_Alpha");
const int ShaderConst::ID_FUR_ALPHA = host::Shader::PropertyToId("_FurAlpha");
const int ShaderConst::ID_VERTEXALPHA = host::Shader::PropertyToId("_VertexAlpha");
const int ShaderConst::ID_HIGHLIGHTCOLOR = host::Shader::PropertyToId("_HighlightColor");
const int ShaderConst::ID_DARK_CHARACTER_CTRL = host::Shader::PropertyToId("_DarkCharacterCtrl");
const int ShaderConst::ID_HAIR_CUTOFF = host::Shader::PropertyToId("_Cutoff");
// A property of its own beside `_Cutoff`: setting one of the two leaves the other as it is.
const int ShaderConst::ID_HAIR_CUSTOM_CUTOFF = host::Shader::PropertyToId("_CustomCutoff");
const int ShaderConst::ID_LOD_CROSSFADE_PARAM = host::Shader::PropertyToId("_LODFade");
const int ShaderConst::ID_OUTLINE_OFFSET = host::Shader::PropertyToId("_OutlineOffset");
const int ShaderConst::ID_MAINTEX = host::Shader::PropertyToId("_MainTex");
const int ShaderConst::ID_BUMPMAP = host::Shader::PropertyToId("_BumpMap");
const int ShaderConst::ID_USEALPHA = host::Shader::PropertyToId("_UseAlpha");
const int ShaderConst::ID_GPUSKIN_BONETEX = host::Shader::PropertyToId("_boneTexture");
const int ShaderConst::ID_GPUSKIN_BONETEX_WIDTH = host::Shader::PropertyToId("_boneTextureWidth");
const int ShaderConst::ID_GPUSKIN_BONETEX_HEIGHT = host::Shader::PropertyToId("_boneTextureHeight");
const int ShaderConst::ID_GPUSKIN_BONETEX_BLOCK_WIDTH = host::Shader::PropertyToId("_boneTextureBlockWidth");
const int ShaderConst::ID_GPUSKIN_BONETEX_BLOCK_HEIGHT = host::Shader::PropertyToId("_boneTextureBlockHeight");
const int ShaderConst::ID_GPUSKIN_FRAME_COUNT = host::Shader::PropertyToId("_boneAniFrameCount");

}
