/*
 * Builds the writable patch folders at run time, the scripts' folder inside the general one.
 */
#include "app/const/scripts.h"

#include "host/device/host_paths.h"

namespace Draxen::Const
{

std::string LuaConst::luaPatchRootDir()
{
    // Gives the writable folder followed by "/patch_res/lua/", or "/patch_res/lua_32/" when
    // `usingLua32` is set.
    return GameConst::AssetsExtraPatchRootDir().append(luaDzRootDir);
}

std::string GameConst::AssetsExtraPatchRootDir()
{
    // The closing slash is needed because callers append directly.
    return host::HostPaths::persistentDataPath() + "/patch_res/";
}

}
