/*
 * Holds length limits for paths and the fixed names and resource paths of a few files.
 */
#pragma once

namespace Draxen::Const::GameConst
{

inline constexpr int MAX_FILE_PATH_LENGTH = 256, MAX_FILE_NAME_LENGTH = 64;

inline constexpr char INSTALL_RES_PACK_FILE_NAME[] = "install_res_pack.txt";
inline constexpr char UNINSTALL_RES_PACK_FILE_NAME[] = "uninstall_res_pack.txt";
inline constexpr char UNINSTALL_FASHION_FILE_NAME[] = "uninstall_fashion.txt";
inline constexpr char UNINSTALL_FASHION_SAVE_FILE_NAME[] = "uninstall_fashion_save.txt";

// Public keys of the game protocol, in the packed resources.
inline constexpr char PROTOCOL_KEY_DEV_DZ_PATH[] = "lua/protocol_key_dev.pub";
// A public key fits only the private key of its own pair, so this path and the development one
// aren't interchangeable.
inline constexpr char PROTOCOL_KEY_RELEASE_DZ_PATH[] = "lua/protocol_key_release.pub";

inline constexpr char VULKAN_WHITELIST_PATH[] = "vulkan_whitelist.txt";

}
