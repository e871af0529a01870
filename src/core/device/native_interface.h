#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Utility
{

/// Files inside the application package, through the application's own Java class.
class NativeInterface
{
public:
    struct FileCopyErrorCode {
        static constexpr int Success = 0, Error = 1, EngineUnInit = 2;
    };

    /// From a file or folder of the package, relative to its assets, to a path in the file system.
    static int CopyFile(const std::string& from, const std::string& to);
    static bool IsStreamingAssetsExists(const std::string& relPath);  // false also when the phone can't tell, which is logged
};

}
