#pragma once

#include "app/const/res_const.h"
#include "core/names.h"

namespace Draxen::UIMiniMap::UIMiniMapConst
{

// The numbers of slots: for the rectangles of sprites, for icons, and for their rotations.
inline constexpr int QUAD_MAX_SIZE = 40, ITEM_MAX_SIZE = 240, ITEM_ROT_MAX_SIZE = 40;

// What slot 0 means.
inline constexpr int MAP_UV_RECT_INDEX = 0;        // the rectangle of the map's picture
inline constexpr int HIDE_ITEM_UV_INDEX = 0;       // as an icon's rectangle: it is hidden
inline constexpr int OVERLOAD_ITEM_INDEX = 0;      // an icon for which no slot was left
inline constexpr int OVERLOAD_ITEM_ROT_INDEX = 0;  // no rotation

// The factors by which two numbers share a float.
inline constexpr int UV_INDEX_VALUE_STEP = 100;         // of the rectangle slot of the odd icon in a pair
inline constexpr int SIZE_VALUE_STEP = 1000;            // of a sprite's width
inline constexpr int VERT_QUAD_INDEX_VALUE_STEP = 100;  // of the icon's slot, beside its rotation slot
inline constexpr int VERT_VALUE_STEP = 10;              // of these two, beside the corner

inline constexpr const auto& IMAGE_MATERIAL_PATH = ResShaderConst::MINIMAP_IMAGE_MATERIAL;
inline constexpr const auto& RAW_IMAGE_MATERIAL_PATH = ResShaderConst::MINIMAP_RAW_IMAGE_MATERIAL;

}
