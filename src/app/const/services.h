/*
 * Settings for the services that the program talks to. Keys, tokens and addresses are
 * `BuildSetting` objects made from a setting's name, so that the source holds the name and not the
 * value; ports, prefixes and size limits are plain constants. Where text is needed, a setting
 * converts to a `std::string_view`, as the two accessors for the script key show.
 */
#pragma once

#include "app/build_settings.h"

#include <cstdint>

namespace Draxen::Const::GameConst
{

inline constexpr BuildSetting AES_KEY{"AES_KEY"}, AES_IV{"AES_IV"};  // update configuration, scores, inner-network check
// Copies of the settings above, not settings of their own: a new `AES_KEY` changes the musician
// data as well.
inline constexpr BuildSetting MUSICIAN_AES_KEY = AES_KEY, MUSICIAN_AES_IV = AES_IV;
inline constexpr BuildSetting AES_LUA_KEY{"AES_LUA_KEY"}, AES_LUA_IV{"AES_LUA_IV"};  // script files
inline constexpr BuildSetting PC_CHANNEL_KEY{"PC_CHANNEL_KEY"}, PC_CHANNEL_IV{"PC_CHANNEL_IV"};
inline constexpr BuildSetting DOWNLOADER_WEB_AES_KEY{"DOWNLOADER_WEB_AES_KEY"}, DOWNLOADER_WEB_AES_IV{"DOWNLOADER_WEB_AES_IV"};

// Relies on the implicit conversion from `BuildSetting`. The view does not own its text.
inline std::string_view GetAESLuaKey()
{
    return AES_LUA_KEY;
}
// Belongs with `GetAESLuaKey`: script files decrypt correctly only with the pair they were
// encrypted with.
inline std::string_view GetAESLuaIV()
{
    return AES_LUA_IV;
}

inline constexpr char CRASH_WARDEN_PROJECT_ID[] = "qz3hmt";
inline constexpr BuildSetting CRASH_WARDEN_APP_KEY{"CRASH_WARDEN_APP_KEY"};
inline constexpr BuildSetting JF_LOG_KEY{"JF_LOG_KEY"};  // log collection of the platform kit

inline constexpr char SCREEN_SHOT_SERVER_NAME[] = "zvkServer";

inline constexpr BuildSetting INNER_WEB_TELNET_TOKEN_URL{"INNER_WEB_TELNET_TOKEN_URL"};
inline constexpr BuildSetting INNER_WEB_TELNET_TOKEN{"INNER_WEB_TELNET_TOKEN"};

inline constexpr BuildSetting REVIEW_MODE_BACK_UP_IP{"REVIEW_MODE_BACK_UP_IP"};
// Goes with the address setting above, but is fixed here while the address comes from the build.
inline constexpr int REVIEW_MODE_BACK_UP_PORT = 45000;
inline constexpr int REVIEW_MODE_BACK_UP_REGION_ID = 20002, REVIEW_MODE_BACK_UP_SERVER_ID = 20010;

// Collected records of asset use.
inline constexpr BuildSetting ASSET_UPLOAD_URL_TEMPLATE{"ASSET_UPLOAD_URL_TEMPLATE"};  // {0}: the file's name
inline constexpr BuildSetting ASSET_UPLOAD_ACCESS_KEY{"ASSET_UPLOAD_ACCESS_KEY"};
inline constexpr BuildSetting ASSET_UPLOAD_ACCESS_SECRET{"ASSET_UPLOAD_ACCESS_SECRET"};
inline constexpr char ASSET_UPLOAD_COLLECT_FILE_PREFIX[] = "asset_";
// Neither prefix begins with the other, so the start of a file's name is enough to tell the two
// kinds of record apart.
inline constexpr char ASSET_RES_LEVEL_UPLOAD_COLLECT_FILE_PREFIX[] = "res_level_";
// 10 * 1024 * 1024, that is 10 MiB.
inline constexpr int ASSET_UPLOAD_MAX_SIZE = 10485760;  // bytes

inline constexpr BuildSetting VULKAN_WHITELIST_URL{"VULKAN_WHITELIST_URL"};
inline constexpr BuildSetting CLOUD_GAME_API_DOMAIN{"CLOUD_GAME_API_DOMAIN"};

// Makes facial animations of texts.
inline constexpr BuildSetting TEXT_TO_FACE_URL{"TEXT_TO_FACE_URL"}, TEXT_TO_FACE_APP_KEY{"TEXT_TO_FACE_APP_KEY"};

// The platform's downloader: speeds as it takes them, sizes in bytes.
inline constexpr char ZentroDefaultLowSpeed[] = "2097152";
inline constexpr char ZentroNormalSpeed[] = "0";
// 1 GiB and 2 MiB. The 64-bit type leaves room for sums: twice the first value is 2147483648,
// already too large for a 32-bit `int`.
inline constexpr int64_t SmallPatchDefaultSize = 1073741824, SmallPatchCarrierDefaultSize = 2097152;

// The fields themselves must not contain this text, or a server's entry would split in the wrong
// place.
inline constexpr std::string_view SERVER_LIST_SPLIT_KEY[] = {"$_$"};  // between the fields of one server

/// The optional packages of resources.
enum class FuncType { Scene = 1, Character, Pet, Dancer, Musician, Appearance, FaceAnim, QuestAudio, CutScene };

enum class ProtocolKeyType { Dev, Release };

}
