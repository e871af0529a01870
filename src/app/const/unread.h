/*
 * Lists plain numbers and texts, grouped by subject, with neither functions nor state; `inline`
 * lets many sources include the header and share one definition of each.
 */
#pragma once

// Constants that nothing in the client reads, so that changing one changes nothing. Scripts, servers, assets or the phone go by
// the same names and values. What the client begins to read moves to the header of its subject.

namespace Draxen::Const::GameConst
{

// ---- Assets
inline constexpr char RES_SCENE_ROOT[] = "scene";
inline constexpr char RES_LEVEL_ROOT[] = "level";
inline constexpr char RES_EFFECT_ROOT[] = "effect";
// Ends in a slash, unlike the three roots above, so a file name can follow at once. After a root
// the slash has to be added.
inline constexpr char DYNAMIC_BONE_MAT_DIR[] = "adapter/dynamic_bone_mat/";
inline constexpr char PRELOAD_ANIMATOR_GO_PATH[] = "adapter/actors/PreloadAnimatorGo.prefab";
inline constexpr char ASSET_NAME_HAIR_AO_SUFFIX[] = "hair_AO.tga";
inline constexpr int ASSET_TYPE_OTHER = 0, ASSET_TYPE_UI = 1;

inline constexpr char ITEM_CLIP_PREFIX[] = "Item";
inline constexpr float OUTER_CLIP_DEFAULT_FADE_IN = 0.2f, OUTER_CLIP_DEFAULT_FADE_OUT = 0.2f;  // seconds
// The numbers are not in order of permission, as the forbidding value 1 lies between the other
// two. Compare them for equality, not with `<` or `>`.
inline constexpr int PLAYABLE_RUNTIME = 0, PLAYABLE_FORBID = 1, PLAYABLE_ALL_TIME = 2;

// ---- Branches of the version
inline constexpr char BRANCH_RC[] = "rc";
// Also the beginning of `release_pre` and `release2022`, so branches have to be compared whole. A
// test by prefix would take the three for one.
inline constexpr char BRANCH_RELEASE[] = "release";
inline constexpr char BRANCH_RELEASE_PRE[] = "release_pre";
inline constexpr char BRANCH_RELEASE_2022[] = "release2022";
inline constexpr char BRANCH_PTR[] = "ptr";
inline constexpr char BRANCH_OTHER[] = "other";
inline constexpr char BRANCH_CLOUD[] = "cloud";
inline constexpr char BRANCH_LITE[] = "lite";
inline constexpr char BRANCH_HMT[] = "hmt";
inline constexpr char BRANCH_JAPAN[] = "japan";
inline constexpr char BRANCH_KOREAN[] = "korean";

// ---- Entities, skills and the camera
inline constexpr int EQUIP_MODEL_PRIMARY_WEAPON = 0, EQUIP_MODEL_SECONDARY_WEAPON = 1;
inline constexpr int MAX_WEAPON_COUNT = 2;
inline constexpr int SPECIFIC_WEAPON_NUMBER = 100;
inline constexpr int MAX_ADDON_COUNT = 9;
// A bit mask: 1 and 2 are single bits, and 3 is 1 | 2, both weapons at once. The ids below are not
// masks, but lead to them by a shift: 1 << 0 gives 1 for the primary weapon, 1 << 1 gives 2 for
// the secondary.
inline constexpr int WEAPON_MASK_NO_WEAPON = 0, WEAPON_MASK_PRIMARY_WEAPON = 1, WEAPON_MASK_SECONDARY_WEAPON = 2,
                     WEAPON_MASK_ALL_WEAPON = 3;
inline constexpr int WEAPON_ID_PRIMARY_WEAPON = 0, WEAPON_ID_SECONDARY_WEAPON = 1;
inline constexpr int MONSTER_TYPE_PASSIVE = 1;
inline constexpr int DUNGEON_ANI_MECHANISM_PLAY_STATE = 2;
inline constexpr int BREATHINGLAMP_CLOSE = 0, BREATHINGLAMP_OPEN = 1;
// Counts from 1, so a number left at 0 means neither of the two.
inline constexpr int CLIENT_MECHANISM_EXIT = 1, CLIENT_MECHANISM_ENTER = 2;
inline constexpr int SKILL_SLOT_ATK = 32;
inline constexpr int COAS_SATAE_FREEDOM = 0, COAS_SATAE_PASTE = 1, COAS_SATAE_CROSS = 2;
inline constexpr int WALK_STATE_TYPE_INVALID = 0, WALK_STATE_TYPE_P = 1, WALK_STATE_TYPE_B = 2;
// The numbers jump from 1 to 5, so these names do not cover the whole range and a state can't be
// found by counting them.
inline constexpr int DIVE_ACTION_STATE_NONE = 0, DIVE_ACTION_STATE_PREPARE = 1, DIVE_ACTION_STATE_ASPHYXIA = 5;
inline constexpr int SETVER_TAG_BOOK = 1, SETVER_RECOMMEND_FLAG = 1;  // server-list flags
inline constexpr int ERROR_CODE_SUCCESS = 0;
inline constexpr float RUN_TO_END_TIME = 3.0f;  // seconds
// The literal is a float that is widened to double. The value is therefore the float nearest to
// 0.0001 and does not equal the double literal `0.0001`.
inline constexpr double CAMERA_EPS = 0.0001f;
inline constexpr float CAMERA_DISCERN_DISTANCE = 15.0f;
inline constexpr float INSCREEN_BOUND_RATIO = 0.8f;
inline constexpr float APPROXIMATELY_EPS = 0.001f;

// ---- Files
inline constexpr float KB = 1024, MB = 1048576;
inline constexpr char PROTOCOL_KEY_DEV_DZ_PATH_32[] = "lua_32/protocol_key_dev.pub";
inline constexpr char PROTOCOL_KEY_RELEASE_DZ_PATH_32[] = "lua_32/protocol_key_release.pub";

// Placed on the device by a cloud-gaming host.
inline constexpr char CLOUD_GAME_SESSION_UUID[] = "/data/local/tmp/session_uuid";
inline constexpr char CLOUD_GAME_PLAYER_INFO_PATH[] = "/data/local/tmp/player_info.json";
inline constexpr char CLOUD_GAME_WEBSOCKET_PATH[] = "/data/local/tmp/callback_url";

// ---- The interface
inline constexpr char PATH_SLASH[] = "/";
inline constexpr char UI_STATE_DAMAGE_NUMBER[] = "state_word_";  // followed by the word's name
inline constexpr int UI_OPEN_DONOTHING = 1, UI_OPEN_FIXED = 2;
inline constexpr int UI_PANEL_NORMAL = 0, UI_PANEL_HIDE = 1, UI_PANEL_BEHIDE = 2;
inline constexpr int LOWEST_PANEL_DEPTH = 12000, HIGHEST_PANEL_DEPTH = 15000;
inline constexpr int SCREEN_BRIGHTNESS = 127;
inline constexpr int CHANGE_SCREEN_BRIGHTNESS_TIME = 30;
inline constexpr int MIN_SCREEN_BRIGHTNESS = 10;
inline constexpr float TOPLOGO_SORT_OFFSET = -0.5f;
inline constexpr int TOPLOGO_SORTING_ORDER = 1, TOPLOGO_PLAYER_SORTING_ORDER = 1, TOPLOGO_DIALOG_SORTING_ORDER = 2;
inline constexpr int TOPLOGO_INTERACTIVE_MAX_COUNT = 3;
inline constexpr float TOPLOGO_ALPHA_APPROXIMATELY_EPS = 0.01f;
inline constexpr int TOPLOGO_HP_SHOW_TYPE_ONLY_TARGET = 0, TOPLOGO_HP_SHOW_TYPE_PLAYER_MONSTER = 1,
                     TOPLOGO_HP_SHOW_TYPE_IN_COMBAT = 2;

// ---- Services, sound and time
inline constexpr char SCREEN_SHOT_APP_ID[] = "7003";
inline constexpr int ASSET_UPLOAD_INTERVAL = 600;  // seconds
// Each builds on the one before: 60 * 60 is 3600, and 3600 * 24 is 86400.
inline constexpr int SECONDS_ONE_MINUTE = 60, SECONDS_ONE_HOUR = 3600, SECONDS_ONE_DAY = 86400;
inline constexpr int LOCAL_OPTIMIZE_MAX_TIME = 10;

}
