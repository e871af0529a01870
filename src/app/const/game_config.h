/*
 * Compile-time keys into a configuration table whose values are kept elsewhere. A constant here is
 * the number to look up, not the setting itself, so using one directly as a condition would be
 * true whatever the server has set. Being `inline constexpr`, the keys can be included by many
 * source files without duplicate definitions and can serve as case labels.
 */
#pragma once

namespace Draxen::Const::GameConfig
{

// Switches and numbers that the server sets and the scripts know, for `GameManager::GetGameConfig`.
inline constexpr int CONFIG_ENABLE_CLIENT_DEBUG = 25001;
inline constexpr int CONFIG_ENABLE_STATICRENDER = 25014;
inline constexpr int CONFIG_GRASS_DENSITY_FRONT = 25048;  // a number
inline constexpr int CONFIG_ENABLE_SPROFILER_GAME_DATA = 25089;
inline constexpr int CONFIG_ENABLE_BAKED_ANIM_BINDING = 25156;
inline constexpr int CONFIG_ENABLE_TARNVOICE_LOG = 25361;
inline constexpr int CONFIG_FORBID_UNLOAD_CLIP = 25382;
inline constexpr int CONFIG_ENABLE_FPS_MONITOR = 25398;
inline constexpr int CONFIG_ENABLE_DYNAMICBONE_HIGH_COLLISION = 25583;
inline constexpr int CONFIG_ENABLE_SHADOW_MAP_DECAL = 25596;
inline constexpr int CONFIG_ENABLE_CROSSFADE_LOAD = 25623;
inline constexpr int CONFIG_ENABLE_RAY_TRACING = 25730;
inline constexpr int CONFIG_ENABLE_GRASS_OCCLUSION = 25801;
inline constexpr int CONFIG_ENABLE_BOIDS_OCCLUSION = 25802;
inline constexpr int CONFIG_ENABLE_HOME_OCCLUSION = 25803;
inline constexpr int CONFIG_ENABLE_HOME_HIZ_DEPTH_OCCLUSION = 25804;
inline constexpr int CONFIG_ENABLE_HTTP_MANAGER_USE_ENGINE_WEB_REQUEST = 26086;
inline constexpr int CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION = 30079;
inline constexpr int CONFIG_SHARED_MEMORY = 41576;  // call the scripts by numbered messages, not by path
// The lookup depends on the number alone, but callers have to write the name with its double P.
inline constexpr int CONFIG_ENABLE_STREAM_DUPPLICATE_ERROR = 47167;
inline constexpr int CONFIG_ENABLE_NEW_FLY_COMBAT_MODE = 47175;
inline constexpr int CONFIG_ENABLE_ASYNC_INSTANTIATE = 47211;
inline constexpr int CONFIG_ENABLE_TOPLOGO_ECS = 47225;

}
