#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <map>
#include <optional>
#include <vector>

namespace Draxen
{

/// Where a script was found.
enum class LoadMethod { None, PatchFile, CodeFile, Dz };

/// Finds and reads script files: patches that the update brought, before those of the packages.
class LuaFileUtils : public Shared
{
public:
    static LuaFileUtils& Instance();

    /// A pattern has a "?" in place of the module's name. False when it is there already.
    bool AddSearchPath(std::string_view path, bool front = false);
    bool RemoveSearchPath(std::string_view path);
    void AddSearchBundle(std::string_view name, AssetBundle* bundle);  // kept open until `Dispose`

    LoadMethod FindFile(std::string_view fileName, std::string& loadPath) const;
    LoadMethod LuaFileExists(std::string_view relPath, std::string& loadPath) const;

    std::optional<std::string> ReadFile(std::string_view fileName) const;     // the plain script
    std::optional<std::string> ReadRawFile(std::string_view fileName) const;  // as it is stored
    std::string FindFileError(std::string_view fileName) const;

    void Dispose();

    /// Plain scripts in the folder of the `ExtraConfig` replace all other sources. Only tests and tools set it.
    bool IsDebugMode = false;

    static void Describe(TypeBuilder<LuaFileUtils>& t);

private:
    std::vector<std::string> searchPaths;
    std::map<std::string, Ref<AssetBundle>, std::less<>> zipMap;
};

}
