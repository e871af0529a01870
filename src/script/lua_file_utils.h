#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Draxen
{

/// Finds and reads script files.
class LuaFileUtils
{
public:
    static LuaFileUtils& Instance();

    bool AddSearchPath(std::string_view pattern, bool front);
    bool RemoveSearchPath(std::string_view pattern);
    std::optional<std::string> ReadFile(std::string_view fileName);
    std::string FindFileError(std::string_view fileName) const;
    void Dispose();

private:
    std::vector<std::string> searchPaths;
};

}
