/*
 * Fixed values for the interface: the reference size of the canvas, addresses of atlases and
 * images, and tables that turn small numbers into ready text without formatting or allocating. The
 * tables are plain arrays without bounds checks, so a caller has to test its index first.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string_view>

namespace Draxen::Const::GameConst
{

inline constexpr int LANDSCAPE_25D = 1002, LANDSCAPE_3D = 1003;  // modes of view
// The division has to be in floats: 16.0f / 9.0f is about 1.778, while 16 / 9 in integers would
// give 1.
inline constexpr float RATIO_2_1 = 2.0f, RATIO_16_9 = 16.0f / 9.0f;
inline constexpr int DESIGN_LAND_W = 1920, DESIGN_LAND_H = 1080;
inline constexpr Vector2 DESIGN_PORTRAIT{1080, 1920};    // reference resolution of the canvas
// Zero factors cannot be inverted, so the former scale has to be kept elsewhere to show the object
// again.
inline constexpr Vector3 INVISIBLE_SCALE{0, 0.001f, 0};  // local scale of a hidden object

inline constexpr char UI_ATLAS_PATH[] = "GUI/atlas/";  // followed by the atlas name
inline constexpr char UI_IMAGE_SPRITE_PATH1[] = "GUI/images/";
// Follows `UI_IMAGE_SPRITE_PATH1` and a name: "a" gives "GUI/images/a.png".
inline constexpr char UI_IMAGE_SPRITE_PATH2[] = ".png";
inline constexpr char UI_ATLAS_EXPRESSION[] = "expression_atlas";
inline constexpr char UI_ATLAS_CHAT[] = "chat_atlas";
inline constexpr char UI_ATLAS_TOPLOGO[] = "toplogo_atlas";
inline constexpr char UI_ATLAS_DAMAGE_NUMBER[] = "damage_number_atlas";
inline constexpr char UI_EXPRESSION_BUNDLENAME[] = "GUI/atlas/expression_atlas";
// Repeats the bundle name above, so a moved atlas means changing both.
inline constexpr char UI_EXPRESSION_ASSETNAME[] = "GUI/atlas/expression_atlas/expression_atlas.spriteatlasv2";
inline constexpr char DEFAULT_FONT_PATH[] = "GUI/fonts/default.ttf";
inline constexpr int LOADING_IMAGE_ID_LIST[] = {11001};

// The highest number with a text, not the number of entries: the integer tables hold 31, so index
// 30 is valid and 31 reads past the end.
inline constexpr int INT2STRCOUNT = 30;
// Texts of small numbers: entry i of `INT2STR` is i, of `FLOAT2STR` i tenths.
inline constexpr std::string_view INT2STR[] = {"0",  "1",  "2",  "3",  "4",  "5",  "6",  "7",  "8",  "9",  "10",
                                               "11", "12", "13", "14", "15", "16", "17", "18", "19", "20", "21",
                                               "22", "23", "24", "25", "26", "27", "28", "29", "30"};
// Indexed like `INT2STR`: entry 7 is "(7)".
inline constexpr std::string_view INT2STR2[] = {"(0)",  "(1)",  "(2)",  "(3)",  "(4)",  "(5)",  "(6)",  "(7)",
                                                "(8)",  "(9)",  "(10)", "(11)", "(12)", "(13)", "(14)", "(15)",
                                                "(16)", "(17)", "(18)", "(19)", "(20)", "(21)", "(22)", "(23)",
                                                "(24)", "(25)", "(26)", "(27)", "(28)", "(29)", "(30)"};
// Indexes run from 0 to 10; the last text is "1", not "1.0".
inline constexpr std::string_view FLOAT2STR[] = {"0.0", "0.1", "0.2", "0.3", "0.4", "0.5", "0.6", "0.7", "0.8", "0.9", "1"};

// The atlas name inside repeats `UI_ATLAS_TOPLOGO`.
inline constexpr char TOPLOGO_INTERACTIVE_ICON_FORMAT[] = "<#toplogo_atlas/ui_toplogo_interaction_icon_{0}>";
inline constexpr float TOPLOGO_INTERACTIVE_MAX_HEIGHT_DIFF = 2.0f;

}
