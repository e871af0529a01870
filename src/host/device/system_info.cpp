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

int SystemInfo::usedMemoryMB()
{
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<int>(resident * sysconf(_SC_PAGESIZE) / (1024 * 1024));
}

void SystemInfo::ReturnFreeMemory()
{
    malloc_trim(0);
}

}
