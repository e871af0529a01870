#pragma once

#include "host/device/log.h"

#include <string_view>

namespace DZ
{

/// Lets the crash reporter report an engine error that repeats in bulk only once.
class LogProcessUtil
{
public:
    /// False for a line to drop. Called from one thread at a time.
    static bool CheckLogFreq(std::string_view logString, std::string_view stackTrace, host::LogType type);

    /// True when a broken pack of that resource type was told before. A new type is noted for repair at the next start.
    static bool ArchiveFileReadErrorHashFunc(std::string_view log);
};

}
