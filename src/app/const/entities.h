/*
 * Gives names to the numbers that describe weapons, entities, scenes and actions, so that code can
 * compare them without bare literals. Slots and ids count from 0, while the weapon mask is made of
 * bits, so the two kinds must not be mixed. `Doing` at the end is shared with the native library,
 * which makes its numbering part of a data format.
 */
#pragma once

#include <cstdint>

namespace Draxen::Const::GameConst
{

inline constexpr int EQUIP_MODEL_PRIMARY_WEAPON = 0, EQUIP_MODEL_SECONDARY_WEAPON = 1;
inline constexpr int MAX_WEAPON_COUNT = 2;
inline constexpr int SPECIFIC_WEAPON_NUMBER = 100;
inline constexpr int MAX_ADDON_COUNT = 9;
// Bits, so both weapons together are 1 | 2 = 3. A weapon's bit is 1 shifted by its `WEAPON_ID_`
// number: 1 << 0 = 1 for the primary, 1 << 1 = 2 for the secondary.
inline constexpr int WEAPON_MASK_NO_WEAPON = 0, WEAPON_MASK_PRIMARY_WEAPON = 1, WEAPON_MASK_SECONDARY_WEAPON = 2,
                     WEAPON_MASK_ALL_WEAPON = 3;
inline constexpr int WEAPON_ID_PRIMARY_WEAPON = 0, WEAPON_ID_SECONDARY_WEAPON = 1;
inline constexpr int TRIGGER_INVALID_RANGE = 1, TRIGGER_GUIDE_WAY = 30, TRIGGER_MINIGAME_OBJECTS = 32;
inline constexpr int MONSTER_TYPE_PASSIVE = 1;
inline constexpr int DUNGEON_ANI_MECHANISM_PLAY_STATE = 2;
inline constexpr int BREATHINGLAMP_CLOSE = 0, BREATHINGLAMP_OPEN = 1;
inline constexpr int CLIENT_MECHANISM_EXIT = 1, CLIENT_MECHANISM_ENTER = 2;
inline constexpr int SKILL_SLOT_ATK = 32;
inline constexpr int DODGE_JUMP_LEFT = 0, DODGE_JUMP_RIGHT = 1, DODGE_JUMP_START = 2, DODGE_JUMP_LAST = 3;
inline constexpr int COAS_SATAE_FREEDOM = 0, COAS_SATAE_PASTE = 1, COAS_SATAE_CROSS = 2;
inline constexpr int MODEL_OUTLINE_OFF = 0, MODEL_OUTLINE_OBJECT = 1, MODEL_OUTLINE_CHARACTER = 2;
inline constexpr int WALK_STATE_TYPE_INVALID = 0, WALK_STATE_TYPE_P = 1, WALK_STATE_TYPE_B = 2;
inline constexpr int VEHICLE_CONTROL_FLY = 1, VEHICLE_CONTROL_DIVING = 2;
// Not consecutive: 2 to 4 have no name here.
inline constexpr int DIVE_ACTION_STATE_NONE = 0, DIVE_ACTION_STATE_PREPARE = 1, DIVE_ACTION_STATE_ASPHYXIA = 5;
inline constexpr int WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE = 0, WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN = 1,
                     WARP_CLOTH_MATERIAL_TYPE_INDEX_RIDE = 2, WARP_CLOTH_MATERIAL_TYPE_INDEX_OTHER = 3,
                     WARP_CLOTH_MATERIAL_TYPE_INDEX_FLYING = 4;
inline constexpr int SCENE_INIT_ID = 1, SCENE_FREEWALK_INIT_ID = 5, SCENE_LOGIN_RENDER_ID = 6;
inline constexpr int SETVER_TAG_BOOK = 1, SETVER_RECOMMEND_FLAG = 1;  // server-list flags
inline constexpr int ERROR_CODE_SUCCESS = 0;
inline constexpr int VOICE_MODE_NOT_PLAY = 0, VOICE_MODE_QUEUE = 1, VOICE_MODE_BREAK = 2;
inline constexpr float JUMP_CAMERA_SPEED = 10.0f, SWIM_CAMERA_SPEED = 5.0f;
inline constexpr float RUN_TO_END_TIME = 3.0f;  // seconds
// The literal is a `float` widened to `double`, so it isn't exactly equal to the `double` 0.0001.
inline constexpr double CAMERA_EPS = 0.0001f;
inline constexpr float CAMERA_DISCERN_DISTANCE = 15.0f;
inline constexpr float INSCREEN_BOUND_RATIO = 0.8f;
inline constexpr float APPROXIMATELY_EPS = 0.001f;
inline constexpr float DEFAULT_PHOTO_BOUNDS_SIZE = 50.0f;

// What an entity is doing, in the data that it shares with the native library.
enum Doing : int32_t {
    // The values follow from the position, starting with 0. Inserting or moving an entry shifts
    // the later ones, and the native library would take them for other actions.
    DOING_NONE,
    DOING_RUN_STAND,
    DOING_RUN,
    DOING_FLY_STAND,
    DOING_FLY,
    DOING_SWIM_STAND,
    DOING_SWIM,
    DOING_JUMP,
    DOING_FALL,
    DOING_SKILL,
    DOING_DEATH,
    DOING_REVIVE,
    DOING_DRAG,
    DOING_KNOCKBACK,
    DOING_KNOCKFLY,
    DOING_RUN_ATTACK,
    DOING_ROLL,
    DOING_FLASH,
    DOING_CTRL_RUN_ATTACK,
    DOING_CTRL_DIR_ATTACK,
    // Not an action but their number, 20; the last action is 19. It has to stay at the end.
    DOING_COUNT
};

}
