/*
 * Fixes the numbers of platforms and display qualities and the words that go with them.
 * USER_LEVELS and USER_LEVEL_NAMES run in step with the DISPLAY_QUALITY numbers by index, so an
 * entry moved in one has to move in the others.
 */
#pragma once

#include "update/language.h"

#include <string_view>

// The words in which the scripts' tables name devices and levels.

namespace Draxen::Quality::QualityConst
{

enum class Platformlevel : int { PC, SUPER, HIGH, LOW };

// PLATFORM_DEFAULT is one past LOW, which is 3, so it is neither a Platformlevel nor an index
// among four platforms.
inline constexpr int PLATFORM_LEVEL_COUNT = 4, PLATFORM_DEFAULT = 4;
inline constexpr int DISPLAY_QUALITY_MINI = 0, DISPLAY_QUALITY_LOW = 1, DISPLAY_QUALITY_FAST = 2, DISPLAY_QUALITY_GOOD = 3,
                     DISPLAY_QUALITY_HIGH = 4, DISPLAY_QUALITY_SUPER = 5;

inline constexpr std::string_view LUA_IOS_NAME = "IOS", LUA_DPI_NAME = "iOSDPI", LUA_ANDROID_NAME = "Android",
                                  LUA_GPU_NAME = "GPUName", LUA_CPU_NAME = "CPUPowerLine";

// Nothing here reads these; the scripts' tables go by them.
inline constexpr std::string_view LOCK_LEVELES[] = {"high_5_super", "low_5_super"};
// The extra second word shifts those after it: SUPER is 1 in Platformlevel, but "super" is at
// index 2.
inline constexpr std::string_view LEVEL_TYPES[] = {"pc", "very_super_high", "super", "high", "low"};
// The digit in each word is its index. DISPLAY_QUALITY_HIGH is 4 and so meets "4_hd", while
// "3_high" belongs to DISPLAY_QUALITY_GOOD.
inline constexpr std::string_view USER_LEVELS[] = {"0_low", "1_fast", "2_good", "3_high", "4_hd", "5_super"};
inline constexpr Const::LanguageText USER_LEVEL_NAMES[] = {
    Const::Language::FREE_WALK_LOGIN_QUALITY_MINIMALIST, Const::Language::FREE_WALK_LOGIN_QUALITY_POWER_SAVING,
    Const::Language::FREE_WALK_LOGIN_QUALITY_SMOOTH,     Const::Language::FREE_WALK_LOGIN_QUALITY_DELICATE,
    Const::Language::FREE_WALK_LOGIN_QUALITY_HD,         Const::Language::FREE_WALK_LOGIN_QUALITY_EXTREME};
inline constexpr std::string_view DETAIL_LEVEL_TYPES[] = {
    "resolution_screen",   "resolution_shadow", "character_count", "character_meshtex", "character_mat",
    "character_anim",      "scene_count",       "scene_tex",       "scene_mat",         "effect_default",
    "postProcess_default", "other_default",     "cache_default"};

}
