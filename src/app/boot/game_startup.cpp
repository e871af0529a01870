/*
 * Holds the one-time setup steps of the process: engine switches, logging, crash reporting,
 * physics surfaces and the allocator choice. The steps do not call each other; the caller picks
 * their order.
 */
#include "app/boot/game_startup.h"

#include "app/const/physics.h"
#include "app/const/services.h"
#include "core/device/disk_utils.h"
#include "core/device/init_args_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/physics/collision_scene.h"
#include "host/ui/events/event_system.h"
#include "host/ui/text/text_generator.h"
#include "platform/kit/gm_bridge.h"
#include "platform/reporting/crash_warden.h"
#include "tools/log/client_log.h"

namespace Draxen
{

using KrHubSdk::CrashWarden;
using Utility::InitArgsUtil;

void GameStartup::InitEngineSetting()
{
    TextGenerator::trimVertices = false;  // text effects find a character by its vertices
    EventSystem::onOffSimpleMode = true;
    Plugin::DiskUtils::AddSkipBackupPath(Utility::PUtil::persistentDataPath());
}

void GameStartup::InitGameLog()
{
    // Switched on before the file is opened, so that the warning below can be logged if opening
    // fails.
    DZ::Utils::GameLog::enabled = true;
    // A file that cannot be opened costs only the log file. Other kinds of exceptions pass through
    // to the caller.
    try {
        Game::ClientLog::Instance().Open();
    } catch (const std::system_error& error) {  // a full disk
        DZ::Utils::GameLog::Warn("The game runs without a log file: {0}", error.what());
    }
    // Frequent messages and warnings go without a stack trace; only the kinds that report an error
    // carry one.
    for (const LogType type : {LogType::Message, LogType::Warning}) Log::SetTrace(type, Log::Trace::None);
    for (const LogType type : {LogType::Exception, LogType::Assertion, LogType::Error})
        Log::SetTrace(type, Log::Trace::ClientFrames);
}

void GameStartup::InitCrashWarden()
{
    CrashWarden::Start();
    CrashWarden::SetProjectInfo(Const::GameConst::CRASH_WARDEN_PROJECT_ID, Const::GameConst::CRASH_WARDEN_APP_KEY);
}

void GameStartup::InitGMBridge()
{
    GMBridge::InitGMBridge();
}

void GameStartup::InitPhysx()
{
    CollisionScene::RegisterSurfaces(Const::PhysxDef::PHYXS_MATERIALS);
}

void GameStartup::ToggleTLSFAllocator()
{
    // The bound is strict: 4096 MB gives 1, while 4095 MB gives 0. A device sold with 4 GB often
    // reports less and then gets 0.
    const char* value = SystemInfo::current().memoryMB > 4095 ? "1" : "0";
    InitArgsUtil::Set("force_tlsf_default", value, false);
    InitArgsUtil::Set("force_tlsf_core", value, false);
    InitArgsUtil::SaveArgs();  // for the next start
}

}
