#pragma once

#include <string>
#include <string_view>

namespace host
{

/// The application's folders, as on an Android device: absolute paths without a slash at the end, fixed for the run.
class HostPaths
{
public:
    /// Makes the folders below one folder of the run. The programs call it first, tests through `RunFolder`.
    static void Use(std::string_view runFolder);

    static const std::string& dataPath();             // the installed application
    static const std::string& streamingAssetsPath();  // its assets
    static const std::string& persistentDataPath();
    static const std::string& temporaryCachePath();
    static std::string desktopPath();     // the developer's; made when asked for
    static std::string deviceTempPath();  // "/data/local/tmp", where a cloud host leaves files; it may not exist
    static std::string initArgsPath();    // what the engine reads before it starts
    static const char* applicationId();

    /// For paths from files, servers and scripts: false for an absolute one, and for one that leads out of its folder.
    static bool StaysBelow(std::string_view relativePath);
};

}
