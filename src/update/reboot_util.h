#pragma once

#include "core/names.h"

namespace Draxen::Update
{

/// Has the phone start the application again.
class RebootUtil
{
public:
    static void Reboot(int delayMS, bool killProcess);
};

}
