#pragma once

#include <map>
#include <string>
#include <string_view>

namespace host
{

/// Marks parts of the frame for measuring. It counts how often each one runs while it is on.
class Profiler
{
public:
    inline static bool enabled = false;

    static void Begin(std::string_view name)
    {
        if (enabled) Count(name);
    }
    static void End() {}

    static int count(std::string_view name);
    static void Clear() { counts.clear(); }

private:
    static void Count(std::string_view name);

    inline static std::map<std::string, int, std::less<>> counts;
};

}
