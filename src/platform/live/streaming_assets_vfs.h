#pragma once

#include <optional>
#include <string>

namespace Live::Engine::Utils
{

/// Reads the assets of the installed application, be that an archive or a folder. It never throws.
class StreamingAssetsVFS
{
public:
    /// The name is relative to the assets' folder, or a full path below it.
    static std::optional<std::string> ReadAllBytes(std::string_view fileName);
    static std::optional<std::string> ReadAllText(std::string_view fileName) { return ReadAllBytes(fileName); }
    static bool Exist(std::string_view fullPath);
};

}
