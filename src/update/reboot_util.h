#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Update
{

/// Has the phone start the application again.
class RebootUtil
{
public:
    static void Reboot(int delayMS, bool killProcess);
    static std::string GetRunningProcesses();
};

}
