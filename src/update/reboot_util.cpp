/*
 * Passes each request to start the application again, or to list processes, on to a Java helper
 * class. The version of the installed application decides which Java method is called: newer ones
 * are also given the name of the activity to launch.
 */
#include "update/reboot_util.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/kits/java.h"
#include "update/config/version_manager.h"

namespace Draxen::Update
{

/// Whose Java side finds the activity to launch by itself.
static bool IsOldVersion()
{
    const auto& version = VersionManager::Instance().AppVersion;
    // An unknown version counts as old. 0.109.0 is still old, and 0.109.1 is the first to be given
    // the name.
    return !version || version->Compare(*Version::Create(0, 109, 0)) <= 0;
}

void RebootUtil::FastReboot()
{
    Log::Write(LogType::Message, "FastReboot app");
    const JavaClass helper("com.draxen.RebootUtil");
    if (IsOldVersion())
        helper.CallStatic("FastReboot");
    else
        helper.CallStatic("FastRebootWithName", LaunchActivityName);
}

void RebootUtil::Reboot(int delayMS, bool killProcess)
{
    Log::Write(LogType::Message, Format("Reboot app delayMS {0} killProcess {1}", delayMS, killProcess));
    const JavaClass helper("com.draxen.RebootUtil");
    if (IsOldVersion())
        helper.CallStatic("Reboot", delayMS, killProcess);
    else
        helper.CallStatic("RebootWithName", delayMS, killProcess, LaunchActivityName);
}

std::string RebootUtil::GetRunningProcesses()
{
    return JavaClass("com.draxen.RebootUtil").CallStatic<std::string>("GetRunningProcesses");
}

}
