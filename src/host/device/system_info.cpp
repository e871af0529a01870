#include "host/device/system_info.h"

namespace host
{

SystemInfo& SystemInfo::current()
{
    static SystemInfo info;
    return info;
}

}
