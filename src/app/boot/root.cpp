/*
 * Takes the game from its first object to its first state. `StartGame` stores the mode and the
 * device texts and starts a coroutine, which loads the version info and then picks the state.
 * `Update` drives the state machine, and without it a change requested with `ChangeStateAsync`
 * would never happen.
 */
#include "app/boot/root.h"

#include "app/boot/offline_game.h"
#include "app/boot/plugin_init.h"
#include "app/const/sound.h"
#include "core/date.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "ui/framework/window_size_manager.h"
#include "update/config/version_manager.h"

namespace Draxen::GameState
{

using Utility::PUtil;

int64_t Root::BootTime()
{
    // The static keeps the time of the first call. `Awake` makes that call early, so that later
    // callers don't get their own time instead.
    static const int64_t time = Clock::Now();
    return time;
}

void Root::Awake()
{
    BootTime();
}

void Root::StartGame(GameMode mode)
{
    CurrentGameMode = mode;
    Application::targetFrameRate = DefaultFPS;
    CachedDeviceModel = SystemInfo::current().deviceModel;
    CachedOperatingSystem = SystemInfo::current().operatingSystem;
    StartCoroutineJob(LoadAppVersionInfo());
}

Routine Root::LoadAppVersionInfo()
{
    co_await Update::VersionManager::Instance().LoadAppVersionInfo();
    if (CurrentGameMode != GameMode::Online) {
        ChangeState<OfflineGame>();
        co_return;
    }
    Application::quitting.Add(this, &Root::OnGameQuit);
    ChangeState<PluginInit>();
}

void Root::Update()
{
    rootMachine.Update(Time::deltaTime);
}

void Root::OnGameQuit()
{
    PUtil::isGameShutdown = true;
}

void Root::SetWindowTitle()
{
    try {
        Manager::WindowSizeManager::SetWindowTitle(GameConst::TITLE_HMT);
    } catch (const std::exception& error) {
        Log::Write(LogType::Error, "SetWindowTitle " + Log::TextOf(error));
    }
}

std::string Root::GetEventLogFilePath(std::string_view prefix, int64_t time)
{
    // The time is exact to the second and defaults to the boot, so calls with the same prefix in
    // one run name the same file.
    const std::string path =
        Format("{0}/event_logs/{1}{2}.csv", PUtil::persistentDataPath(), prefix, FormatDate(time, "yyyyMMddHHmmss"));
    Utility::FileUtil::CreateParentDirectory(path);
    return path;
}

void Root::Describe(TypeBuilder<Root>& t)
{
    t.Name("Draxen.GameState.Root").Base<Component>();
}

static const Registered<Root> registered;

}
