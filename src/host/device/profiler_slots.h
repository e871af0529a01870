#pragma once

#include <map>

namespace host
{

/// Numbers that the game attaches to the engine profiler's frames, by slot. There is no profiler here: they are recorded.
struct ProfilerSlots {
    inline static std::map<int, int> integers;
    inline static std::map<int, float> floats;
};

}
