/*
 * Puts a function in place of the log's output that appends each line to a static list, and gives
 * the earlier output back at its end. The list outlives the object; the next one empties it.
 */
#pragma once

#include "host/device/log.h"

#include <mutex>
#include <string>
#include <vector>

/// Keeps what is logged while it lives, in place of writing it. One at a time.
class CapturedLog
{
public:
    CapturedLog()
    {
        lines.clear();
        before = host::Log::SetOutput(
            [](const host::Log::Line& line) { lines.push_back({line.type, std::string(line.text), std::string(line.tag)}); });
    }
    ~CapturedLog() { host::Log::SetOutput(before); }
    CapturedLog(const CapturedLog&) = delete;

    struct Line {
        host::LogType type;
        std::string text, tag;
    };
    inline static std::vector<Line> lines;

    // An empty `part` is found in any text, so then the type alone decides.
    static int Count(host::LogType type, std::string_view part = {})
    {
        int count = 0;
        for (const Line& line : lines) count += line.type == type && line.text.find(part) != std::string::npos;
        return count;
    }

private:
    host::Log::Output before;
};
