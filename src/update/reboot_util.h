/*
 * Declares static calls for restarting and for listing processes; they need no object and keep no
 * state.
 */
#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Update
{

/// Has the phone start the application again.
class RebootUtil
{
public:
    static constexpr char LaunchActivityName[] = "com.kerrow.krhubsdk.external.protocol.ProtocolLauncher";

    static void FastReboot();
    static void Reboot(int delayMS, bool killProcess);
    static std::string GetRunningProcesses();
};

}
