/*
 * Switches logging and the crash and lag reporting at run time, mostly by forwarding to the
 * classes that own them. The two debug level methods share EnableLogs, which keeps the three log
 * switches in step. The class holds no state of its own.
 */
#include "tools/qa/debug_controller.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/random.h"
#include "platform/hub_sdk_manager.h"
#include "platform/reporting/crash_warden.h"
#include "platform/reporting/warden_4cs.h"
#include "script/logic/core_dll.h"
#include "tools/qa/gdb_util.h"

namespace Draxen::Utility
{

using Core::CoreDll;
using DZ::Utils::GameLog;
using KrHubSdk::LagWarden;
using KrHubSdk::Warden4CS;

static void EnableLogs(bool enable)
{
    Log::enabled = enable;
    CoreDll::LogSetEnable(enable);
    // MuteLog takes the opposite sense, hence the negation.
    GameLog::MuteLog(!enable);
}

void DebugController::SetDebugLevel(int lvl)
{
    // Out-of-range levels are pulled in, so 7 acts as 2 and -1 as 0. The same level then goes to
    // log types 0 to 4.
    const auto trace = static_cast<Log::Trace>(std::clamp(lvl, 0, 2));
    for (int type = 0; type < 5; ++type) Log::SetTrace(static_cast<LogType>(type), trace);
    EnableLogs(true);
}

bool DebugController::SetDebugLevelGlobal(float hitRate)
{
    // Logs go off first, so a miss leaves them off.
    EnableLogs(false);
    // The rate is a percentage: 25 hits about one time in four. The lower limit stops a draw of 0
    // from hitting a rate of 0.
    const bool isHit = hitRate >= 0.0001f && Random::Range(0.0f, 100.0f) <= hitRate;
    if (isHit) EnableLogs(true);
    return isHit;
}

void DebugController::SetCrashWardenActive(bool active)
{
    Warden4CS::SetCrashWardenEnabled(active);
}

void DebugController::SetCrashWardenConfig(bool active, int numLimit)
{
    Warden4CS::SetCrashWardenConfig(active, numLimit);
}

void DebugController::SetLagWardenActive(bool active)
{
    if (active)
        LagWarden::StartLagWarden();
    else
        LagWarden::StopLagWarden();
}

void DebugController::InitGdbAttach()
{
    // A missing manager counts as no emulator, and the null test must come first.
    if (!AppFacade::hubSdkManager || !AppFacade::hubSdkManager->IsEmulator()) GdbUtil::Stop();
}

void DebugController::Describe(TypeBuilder<DebugController>& t)
{
    t.Name("Draxen.Utility.DebugController");
    t.Method("SetDebugLevel", &DebugController::SetDebugLevel);
    t.Method("SetDebugLevelGlobal", &DebugController::SetDebugLevelGlobal);
    t.Method("SetCrashWardenActive", &DebugController::SetCrashWardenActive);
    t.Method("SetCrashWardenConfig", &DebugController::SetCrashWardenConfig);
    t.Method("SetLagWardenActive", &DebugController::SetLagWardenActive);
    t.Method("InitGdbAttach", &DebugController::InitGdbAttach);
    t.Method("CloseMTLPanel", &DebugController::CloseMTLPanel);
}

static const Registered<DebugController> registered;

}
