#pragma once

#include <string>
#include <string_view>

namespace Draxen::Const
{

namespace DllConst
{
inline constexpr char CLIENT_WORLD_FILE_NAME[] = "clientworld";
}

/// Where the scripts lie: in the packed resources, and below the writable folder those that patch them.
namespace LuaConst
{

inline constexpr bool usingLua32 = false;
inline constexpr std::string_view luaDzRootDir = usingLua32 ? "lua_32/" : "lua/";
inline constexpr std::string_view luaResDir = luaDzRootDir;
std::string luaPatchRootDir();

inline constexpr std::string_view searchPaths[] = {"", "share/", "share/settings", "tolua/", "data/flowchart"};

namespace LuaDataMode
{
inline constexpr int Normal = 0, Fashion_B = 1, Common_B = 2;
}

}

/// The same for the other files of the native library.
namespace GameConst
{
inline constexpr char AssetsExtraDzRootDir[] = "";
std::string AssetsExtraPatchRootDir();
}

}
