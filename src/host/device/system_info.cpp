#include "host/device/system_info.h"

#include <malloc.h>
#include <unistd.h>
#include <fstream>

namespace host
{

SystemInfo& SystemInfo::current()
{
    static SystemInfo info;
    return info;
}

/// The process's own figures: pages of its whole size, then of what lies in memory.
static int64_t MemoryFigure(int which)
{
    int64_t pages[2] = {};
    std::ifstream("/proc/self/statm") >> pages[0] >> pages[1];
    return pages[which] * sysconf(_SC_PAGESIZE);
}

int64_t SystemInfo::usedMemory()
{
    return MemoryFigure(1);
}

int64_t SystemInfo::reservedMemory()
{
    return MemoryFigure(0);
}

void SystemInfo::ReturnFreeMemory()
{
    malloc_trim(0);
}

}
