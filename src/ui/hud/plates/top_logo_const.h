#pragma once

#include "app/const/interface.h"

#include <string_view>

namespace Draxen::TopLogos::TopLogoConst
{

inline constexpr int TOPLOGO_SET_LIST_MAX_COUNT = 10;   // plates in a set
inline constexpr int TEXTMESH_SET_LIST_MAX_COUNT = 30;  // text meshes in a set
inline constexpr char TOPLOGO_ROOT_NAME[] = "TopLogoRoot";
inline constexpr char TOPLOGO_ITEM_PATH[] = "GUI/prefabs/toplogo_panel/toplogo.prefab";
inline constexpr int SORTING_ORDER_NORMAL = 1;

// ---- Interactions. {0} is the number of items, or the id of the icon.
inline constexpr char INTERACTION_ITEM_PATH[] = "GUI/prefabs/toplogo_panel/interaction_prefab.prefab";
inline constexpr char NEAR_ITEM_PATH[] = "GUI/prefabs/toplogo_panel/near_prefab.prefab";
inline constexpr char INTERACTIVE_ITEM_PATH_FORMAT[] = "GUI/prefabs/toplogo_panel/interactive_prefab_{0}.prefab";
inline constexpr char INTERACTIVE_TO_NEAR_ANI_NAME_FORMAT[] = "toplogo_interactive_to_near_{0}";
inline constexpr char INTERACTIVE_FROM_NEAR_ANI_NAME_FORMAT[] = "toplogo_interactive_from_near_{0}";
inline constexpr char INTERACTIVE_HIDE_ANI_NAME_FORMAT[] = "toplogo_interactive_hide_{0}";
inline constexpr char INTERACTION_ANI_NAME_NEAR_SHOW[] = "toplogo_near_show";
inline constexpr char INTERACTION_ANI_NAME_NEAR_HIDE[] = "toplogo_near_hide";
inline constexpr char INTERACTION_ANI_NAME_NEAR_TO_INTERACTIVE[] = "toplogo_near_to_interactive";
inline constexpr char INTERACTION_ANI_NAME_NEAR_FROM_INTERACTIVE[] = "toplogo_near_from_interactive";
inline constexpr auto& TOPLOGO_INTERACTION_ICON_FORMAT = GameConst::TOPLOGO_INTERACTIVE_ICON_FORMAT;
inline constexpr int INTERACTIVE_MAX_COUNT = 3;
inline constexpr float TOPLOGO_INTERACTIVE_MAX_HEIGHT_DIFF = 2;  // metres; beyond it an object is on another floor

// ---- The photograph badge
inline constexpr float PHOTOGRAPH_REMOVE_TIME = 10;  // seconds
inline constexpr char PHOTOGRAPH_ROOT_NAME[] = "PhotographOffset";
inline constexpr char PHOTOGRAPH_ITEM_PATH[] = "Effect/prefabs/ui/toplogo/ef_ui_toplogo_photopragh_{0}.prefab";

// ---- Lifetime numbers. {0} is the type, {1} the number.
inline constexpr char LIFETIME_TEX_PATH_BUNDLE[] = "Effect/textures/ui/toplogo.nm";
inline constexpr char LIFETIME_TEX_NAME_BUNDLE[] = "ef_ui_toplogo_num_{0}_{1}.png";
inline constexpr char LIFETIME_MAT_PATH_BUNDLE[] = "Effect/textures/ui/materials.nm";
inline constexpr char LIFETIME_MAT_NAME_BUNDLE[] = "ef_ui_toplogo_num.mat";
inline constexpr char LIFETIME_ITEM_PATH[] = "Effect/prefabs/ui/toplogo/ef_ui_toplogo_num_{0}.prefab";
inline constexpr char LIFETIME_ROOT_NAME[] = "LifetimeOffset";
inline constexpr std::string_view LIFETIME_ITEM_NUM_PARTICLE_PATHS[] = {"NumStart/Num", "NumStart/Begin"};

// ---- The alpha arrays
inline constexpr float ALPHA_APPROXIMATELY_EPS = 0.01f;
inline constexpr int ALPHA_ARRAY_LENGTH = 50, ALPHA_ARRAY_NUMBER = 4;
inline constexpr int ALPHA_VALUE_DATA_COUNT = 4;   // alphas in one float
inline constexpr int ALPHA_VALUE_STEP = 32;        // the base in which they are its digits
inline constexpr int ALPHA_VALUE_SINGLE_MAX = 30;  // the digit of alpha 1
inline constexpr int ALPHA_MAX_COUNT = 3200;
inline constexpr int ALPHA_GROUP_UNCHANGE = 0;  // in no group

/// Punctuation that doesn't begin a wrapped line.
inline constexpr std::u16string_view changeLineSpecialCharSet = u"，,。？?'\"！!、；：:》";

// ---- The name ids under which nodes are attached to a plate
inline constexpr int TOPLOGO_NODE_NAME_INFO = 28;
inline constexpr int TOPLOGO_NODE_NAME_DIALOG = 29;
inline constexpr int TOPLOGO_NODE_NAME_BATTLE_FIELD_FLAG_INFO = 31;
inline constexpr int TOPLOGO_NODE_NAME_WARNING_INFO = 32;
inline constexpr int TOPLOGO_NODE_NAME_FISH_POINT_INFO = 37;
inline constexpr int TOPLOGO_NODE_NAME_BOARD = 38;
inline constexpr int TOPLOGO_NODE_NAME_HOME_FARM_INFO = 50;

// ---- The keys of the elements in those nodes that the plate drives itself
inline constexpr int TOPLOGO_INFO_NODE_NAME = 1;
inline constexpr int TOPLOGO_INFO_NODE_HP_PROGRESS = 5;
inline constexpr int TOPLOGO_INFO_NODE_BUFF = 6;
inline constexpr int TOPLOGO_INFO_NODE_BUFF_ICON = 7;
inline constexpr int TOPLOGO_INFO_NODE_BUFF_PROGRESS = 8;
inline constexpr int TOPLOGO_INFO_NODE_HP = 22;
inline constexpr int TOPLOGO_INFO_NODE_SHIELD_PROGRESS = 42;
inline constexpr int TOPLOGO_INFO_NODE_HEAL_REDUCE_SHIELD_PROGRESS = 60;
inline constexpr int TOPLOGO_BATTLE_FILE_FLAG_INFO_NODE_FORE_CAMP = 13;
inline constexpr int TOPLOGO_BATTLE_FILE_FLAG_INFO_NODE_HANDLE = 27;
inline constexpr int TOPLOGO_HOME_FARM_INFO_NODE_STATE = 49;

}
