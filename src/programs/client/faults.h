#pragma once

#include "host/device/log.h"

#include <vector>

/// Whether a log line tells of something that went wrong. The virtual machine and the logic library report a script's
/// mistakes as mere warnings.
inline bool IsFault(host::LogType type, std::string_view text)
{
    if (type == host::LogType::Warning)
        return text.starts_with("Lua ") || text.starts_with("world.") || text.find("Draxen::LuaException") != text.npos;
    return type != host::LogType::Message;
}

/// Passes the log on to the standard error stream and keeps its faults, those of every thread.
namespace Faults
{

struct Line {
    host::LogType type;
    std::string text;
};

void Watch(bool showsOnlyFaults);
std::vector<Line> Take();  // those since the last call

}
