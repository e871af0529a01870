/*
 * Counts runs by name in a map; asking for an unknown name gives 0 and adds no entry.
 */
#include "host/device/profiler.h"

namespace host
{

int Profiler::count(std::string_view name)
{
    const auto found = counts.find(name);
    return found == counts.end() ? 0 : found->second;
}

void Profiler::Count(std::string_view name)
{
    const auto found = counts.find(name);
    if (found == counts.end())
        counts.emplace(name, 1);
    else
        ++found->second;
}

}
