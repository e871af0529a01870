#include "script/lua_file_utils.h"

#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

#include <algorithm>

namespace Draxen
{

LuaFileUtils& LuaFileUtils::Instance()
{
    static LuaFileUtils instance;
    return instance;
}

bool LuaFileUtils::AddSearchPath(std::string_view pattern, bool front)
{
    if (std::find(searchPaths.begin(), searchPaths.end(), pattern) != searchPaths.end()) return false;
    searchPaths.emplace(front ? searchPaths.begin() : searchPaths.end(), pattern);
    return true;
}

bool LuaFileUtils::RemoveSearchPath(std::string_view pattern)
{
    return std::erase(searchPaths, pattern) > 0;
}

std::optional<std::string> LuaFileUtils::ReadFile(std::string_view fileName)
{
    if (fileName.ends_with(".lua")) fileName.remove_suffix(4);
    for (std::string path : searchPaths) {
        path.replace(path.find('?'), 1, fileName);
        if (auto script = host::ReadWholeFile(host::HostPaths::persistentDataPath() + "/patch_res/lua/" + path)) return script;
    }
    return std::nullopt;
}

std::string LuaFileUtils::FindFileError(std::string_view fileName) const
{
    if (fileName.ends_with(".lua")) fileName.remove_suffix(4);
    std::string text;
    for (std::string path : searchPaths) {
        path.replace(path.find('?'), 1, fileName);
        text += "\n\tno file '" + path + "'";
    }
    return text;
}

void LuaFileUtils::Dispose()
{
    searchPaths.clear();
}

}
