/*
 * Numbers the layers and turns sets of them into masks. A layer is a bit position from 0 to 31, a
 * mask is the set of those bits; both are plain `int`, so the compiler does not notice when one is
 * passed for the other.
 */
#pragma once

#include <concepts>

/// The layers of scene objects. Some numbers have two names: cutscenes reuse them.
namespace Draxen::Const::LayerDefine
{

inline constexpr int LAYER_DEFAULT = 0;
inline constexpr int LAYER_TRANSPARENT_FX = 1;
inline constexpr int LAYER_IGNORE_RAYCAST = 2;
inline constexpr int LAYER_WATER = 4;
inline constexpr int LAYER_UI = 5;
inline constexpr int LAYER_UI_3D = 8;
inline constexpr int LAYER_UI_3D_MODEL = 9;
inline constexpr int LAYER_GROUND = 10;
inline constexpr int LAYER_UI_HIDE = 11;
inline constexpr int LAYER_CUT_PLAYER = 11;
inline constexpr int LAYER_CUT_CHARACTER1 = 12;
inline constexpr int LAYER_SKYBOX = 13;
// A mask for this layer, 1 << 13 = 8192, selects the skybox as well.
inline constexpr int LAYER_CUT_CHARACTER2 = 13;
inline constexpr int LAYER_WATER_REFL = 14;
inline constexpr int LAYER_NO_LIGHT = 15;
inline constexpr int LAYER_AIR_WALL = 16;
inline constexpr int LAYER_CUT_COMMON = 16;
inline constexpr int LAYER_OCEAN_WATER = 17;
inline constexpr int LAYER_NO_CAMERA_COLLISION = 18;
inline constexpr int LAYER_HOME = 19;
inline constexpr int LAYER_MAIN_PLAYER = 20;
inline constexpr int LAYER_PLAYER = 21;
inline constexpr int LAYER_NPC = 22;
inline constexpr int LAYER_PET = 23;
inline constexpr int LAYER_CAMERA_COLLISION = 24;
inline constexpr int LAYER_NPC_COLLISION = 25;
inline constexpr int LAYER_EYEBALL = 26;
inline constexpr int LAYER_UI_TOPLOGO = 27;
inline constexpr int LAYER_UI_3D_MODEL_EYE = 28;
inline constexpr int LAYER_VIRTUAL_OCCLUSION = 29;
inline constexpr int LAYER_MONSTER = 30;
// The top bit: as an `int` its mask is negative, so test masks with `!= 0`, not `> 0`.
inline constexpr int LAYER_HIDE_ENTITY = 31;

/// The mask with the bits of these layers.
constexpr int MaskOf(std::same_as<int> auto... layers)
{
    // Unsigned shifts keep layer 31 from overflowing. `MaskOf(10, 16)` is 1024 | 65536 = 66560. An
    // empty list does not compile, and layers must lie within 0 to 31.
    return static_cast<int>(((1u << layers) | ...));
}

}
