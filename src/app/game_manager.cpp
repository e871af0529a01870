/*
 * Looks after what concerns the running game as a whole: idle time, charging, preferences, server
 * settings, the size of the window and quitting. `Awake` takes the starting values, `CommonUpdate`
 * follows input and battery, and both `OnApplicationPause` and `OnDestroy` save the preferences.
 * `lastInputTime` is shared by the methods for input and pause. `InitScreenScale` has to run
 * before `SetScreenScale`, which scales from the size recorded there.
 */
#include "app/game_manager.h"

#include "app/app_facade.h"
#include "app/boot/root.h"
#include "app/const/entities.h"
#include "app/coroutine_manager.h"
#include "audio/audio_manager.h"
#include "core/date.h"
#include "core/device/device_util.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/physics/physics_settings.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "platform/device/device_info.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/gm_bridge.h"
#include "platform/reporting/crash_warden.h"
#include "platform/reporting/warden_4cs.h"
#include "resources/collect/asset_uploader.h"
#include "resources/collect/dz_base_collect.h"
#include "script/logic/core_dll.h"
#include "script/lua_message.h"
#include "script/lua_utils.h"
#include "ui/framework/screen_ori_manager.h"
#include "update/download/download_proxy.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"

#include <filesystem>

namespace Draxen::Manager
{

using Update::DzManager;
using Utility::FileUtil;
using Utility::PrefsKey;
using Utility::PrefsUtil;

void GameManager::Awake()
{
    BaseMonoManager::Awake();
    // Counts as input, so that idle time begins here and not with the start of the program.
    lastInputTime = Time::realtimeSinceStartup();
    ScreenInfo::sleepTimeout = ScreenInfo::NeverSleep;
    InitScreenScale();
    // Taken as the starting point, so that `NotifyBatteryCharging` reports a change and not the
    // state it finds first.
    lastChargeStatus = DeviceInfo::IsBatteryCharging();
}

void GameManager::Destroy()
{
    CloseAutoWhisperAFk();
    isLoginQueueWaiting = false;
    currentSceneId = GameConst::SCENE_INIT_ID;  // in any other one, quitting asks the scripts
    Utility::PUtil::EnablePhysicsSimulation(true);
}

void GameManager::CommonUpdate()
{
    UpdateInputTime();
    NotifyBatteryCharging();
}

/// While nothing simulates by itself, colliders follow their objects here.
void GameManager::FixedUpdate()
{
    // `||` stops at the first true part, so the counter grows only while automatic simulation is
    // off. Were the limit 3, two calls would return here and the third would go on to sync.
    if (PhysicsSettings::autoSimulation || ++physicsSyncFrameCount < PHYSICS_SYNC_FRAMES) return;
    CollisionScene::SyncPlacements();
    physicsSyncFrameCount = 0;
}

void GameManager::OnApplicationPause(bool paused)
{
    // Set on leaving and again on coming back, so the time in the background does not count as
    // idle.
    lastInputTime = Time::realtimeSinceStartup();
    if (Update::DownloadProxy::HasInstance()) Update::DownloadProxy::Instance().OnAppPause(paused);
    if (paused)
        Guarded("SavePlayerPrefs ", &PrefsUtil::Save);  // the phone may end the game without telling it
    else
        lastResumeTime = lastInputTime;
}

void GameManager::OnDestroy()
{
    BaseMonoManager::OnDestroy();
    // A full disk must not keep the rest from ending.
    Guarded("SavePlayerPrefs ", &PrefsUtil::Save);
    if (LuaUtils::initialized() && AppFacade::luaManager) LuaUtils::LuaScriptDestroyed();
    if (DZBaseCollect::valid) Guarded("DZBaseCollect ", &DZBaseCollect::End);
    if (DzManager::HasInstance()) DzManager::Instance().UnloadAllDzs();
}

// Asks the scripts at the first question for a key and answers from the map after that. False and
// 0 are kept like other answers, so they do not lead to a second question.
template <class T>
static T Ask(std::unordered_map<int, T>& answers, int key)
{
    if (const auto found = answers.find(key); found != answers.end()) return found->second;
    // The right side of the assignment is evaluated first. If the call throws, no entry with a
    // default value stays behind.
    return answers[key] = LuaMessage::InvokeMsg<T>(LuaMsgId::getServerConfig, key);
}

// Changes only what has been asked for before. An unknown key needs no entry, because `Ask`
// fetches its value at the first question.
template <class T>
static void UpdateKnown(std::unordered_map<int, T>& answers, int key, T value)
{
    if (const auto found = answers.find(key); found != answers.end()) found->second = value;
}

bool GameManager::GetGameConfig(int key)
{
    return Ask(serverConfig, key);
}

// Has a map of its own, so the same key may be asked for as a bool and as a float without one
// answer replacing the other.
float GameManager::GetFGameConfig(int key)
{
    return Ask(serverFConfig, key);
}

void GameManager::UpdateGameConfig(int key, bool value)
{
    UpdateKnown(serverConfig, key, value);
}

void GameManager::UpdateFGameConfig(int key, float value)
{
    UpdateKnown(serverFConfig, key, value);
}

void GameManager::ClearGameConfig()
{
    // From here on each key is asked for anew at its next use.
    serverConfig.clear();
    serverFConfig.clear();
}

static bool IsTouchOrKeyHeld()
{
    return !DeviceInput::touches().empty() || DeviceInput::anyKey();
}

void GameManager::UpdateInputTime()
{
    // Mouse buttons are asked for in addition here, which `CheckWhisperAfkState` does not do.
    // Moving the mouse without pressing a button does not count as input.
    if (IsTouchOrKeyHeld() || DeviceInput::mouse(0) || DeviceInput::mouse(1) || DeviceInput::mouse(2))
        ResetInputIdleTime();
    else
        idleTimeInterval = Time::realtimeSinceStartup() - lastInputTime;
}

void GameManager::ResetInputIdleTime()
{
    lastInputTime = Time::realtimeSinceStartup();
    idleTimeInterval = 0;
}

void GameManager::OpenAutoWhisperAFK(float autoAFKTime, Callback<void(bool)> onChangeAfkState)
{
    // `this->` is needed because the parameter hides the field. The routine reads the field in
    // each frame, not a copy of its own.
    this->autoAFKTime = autoAFKTime;
    // Ends a checker that is still running, so that there is one at most. The old callback hears
    // nothing more, even if the last it heard was true.
    CloseAutoWhisperAFk();
    // Begun without an owner, so it is not filed under this object; `Destroy` ends it through
    // `CloseAutoWhisperAFk`.
    whisperAfkChecker = AppFacade::coroutineManager->BeginCoroutine(CheckWhisperAfkState(std::move(onChangeAfkState)));
}

void GameManager::CloseAutoWhisperAFk()
{
    // The field is emptied before the routine is ended, so a second call finds nothing to do.
    if (whisperAfkChecker) AppFacade::coroutineManager->EndCoroutine(std::exchange(whisperAfkChecker, {}));
}

// Reports each change once. With a limit of 300 seconds and the last touch at 100, the first frame
// after 400 reports true, and the next touch reports false. The callback is taken by value, so
// that the routine owns it across its waits.
Routine GameManager::CheckWhisperAfkState(Callback<void(bool)> onChangeAfkState)
{
    bool isAway = false;
    // Separate from `lastInputTime`: idle time from before the start does not count, and a pause
    // of the application does not set it back.
    double since = Time::realtimeSinceStartup();
    for (;;) {
        const double now = Time::realtimeSinceStartup();
        if (IsTouchOrKeyHeld()) {
            since = now;
            if (std::exchange(isAway, false)) onChangeAfkState(false);
        } else if (!isAway && now - since > autoAFKTime) {
            isAway = true;
            onChangeAfkState(true);
        }
        co_await NextFrame{};
    }
}

void GameManager::NotifyBatteryCharging()
{
    const double now = Time::realtimeSinceStartup();
    // The battery is asked at most once per interval, so a change that is undone between two looks
    // goes unreported.
    if (now - lastChargeRefreshTime < CHARGE_REFRESH_INTERVAL) return;
    lastChargeRefreshTime = now;
    const bool isCharging = DeviceInfo::IsBatteryCharging();
    // Stores the new state and compares the old one in a single step, so the scripts hear of a
    // change once.
    if (std::exchange(lastChargeStatus, isCharging) == isCharging) return;
    AppFacade::instance().CallLuaFunc("dz.cmd.onBatteryChargingChange", isCharging);
}

void GameManager::RegisterPlayerInfo(std::string_view rolename, std::string_view username, std::string_view gbId,
                                     std::string_view ezk, std::string_view servername, int serverID)
{
    // With the names A and b, the `ezk` c and the server d this gives `A<-b-c> @server:[d]`.
    KrHubSdk::Warden4CS::playerInfo = Format("{0}<-{1}-{2}> @server:[{3}]", rolename, username, ezk, servername);
    KrHubSdk::CrashWarden::SetUserInfo(servername, ezk, rolename);
    GMBridge::SetRoleId(rolename);

    // Generic, so that it takes uploaders of different types. One that is switched off at this
    // moment is passed over, and switching it on later does not log it in.
    const auto login = [&](auto& uploader) {
        if (uploader.Enable) uploader.Login(HubSdkManager::GetUdid(), username, servername, 0);
    };
    login(DZ::AssetCollect::AssetUploader::Instance());
    login(DZ::AssetCollect::AssetResLevelUploader::Instance());
}

// True lets the program end, false keeps it open. In the first scene only a running
// defragmentation or repair holds it back, with a message. Elsewhere the scripts are called and
// this attempt is refused, so quitting has to be tried again once `isGameShutdown` is set.
bool GameManager::WantsToQuitEvent()
{
    using ActionType = DzManager::ActionType;
    if (currentSceneId == GameConst::SCENE_INIT_ID) {
        const ActionType action = DzManager::HasInstance() ? DzManager::Instance().CurrentActionType : ActionType::None;
        if (action != ActionType::Defragment && action != ActionType::Repair) return true;
        const std::string_view tips = action == ActionType::Defragment ? Language::DEFRAGMENT_TIPS : Language::DZ_REPAIR_TIPS;
        GameState::Root::Instance().StartCoroutineJob(Update::DzUtil::ShowWaitMessage(std::string(tips)));
        return false;
    }
    if (Utility::PUtil::isGameShutdown) return true;
    AppFacade::instance().CallLuaFunc("clientUtils.confirmAppQuit");
    return false;
}

double GameManager::GameTime()
{
    // The server's time is in milliseconds: 1500 gives 1.5 seconds. The cast comes first, as a
    // division of whole numbers would drop the fraction.
    return static_cast<double>(Core::CoreDll::ServerTime()) / 1000;
}

std::string GameManager::ServerDateTime(std::string_view format)
{
    // Eight hours in ticks. The text shows the time at UTC+8 and not that of the device's zone: a
    // server time of 0 gives 08:00 on 1 January 1970.
    constexpr int64_t timeZone = 8 * 3600 * Clock::TicksPerSecond;
    // The cast to 64 bits comes before the multiplication, since a present-day time in ticks is
    // far beyond 32 bits.
    const int64_t time = static_cast<int64_t>(Core::CoreDll::ServerTime()) * (Clock::TicksPerSecond / 1000);
    return FormatDate(Clock::UnixEpoch + timeZone + time, format);
}

bool GameManager::supportsGyroscope() const
{
    return SystemInfo::current().hasGyroscope;
}

bool GameManager::CheckDeviceCompatiblity() const
{
    return Utility::DeviceUtil::SupportASTC(false) && Utility::DeviceUtil::SupportLinearSpace();
}

void GameManager::SetDevelopConsoleVisible(bool visible)
{
    Application::isConsoleVisible = visible;
}

void GameManager::SystemAudioSessionCallBack(std::string_view msg)
{
    const double sinceResume = Time::realtimeSinceStartup() - lastResumeTime;
    if (sinceResume < 1) return;  // the return itself is reported too
    GameLog::Debug("SystemAudioSessionCallBack: {0}, {1}, {2}", msg, static_cast<bool>(AppFacade::audioManager), sinceResume);
    // Anything but exactly `true` is passed on as false.
    if (AppFacade::audioManager) AppFacade::audioManager->SystemAudioSessionCallBack(msg == "true");
}

void GameManager::InitScreenScale()
{
    // The size before scaling, from which `SetScreenScale` starts each time, so that scales do not
    // pile up: 50 after 80 gives 50% of this size, not 40%.
    originScreenWidth = ScreenInfo::width;
    originScreenHeight = ScreenInfo::height;
    // The saved scale, or 100 where there is none, is only noted here; the resolution stays as it
    // is.
    screenScale_ = PrefsUtil::GetInt(PrefsKey::SCREEN_SCALE, 100);
}

void GameManager::SetScreenScale(int scale)
{
    // Thrown before anything is changed, so the resolution and the saved scale stay as they were.
    if (scale < 1) throw std::invalid_argument(Format("the screen can't be scaled to {0}%", scale));
    const auto scaled = [scale](int size) {
        // The product is formed in 64 bits, so that a large scale can't overflow an int. For 75
        // and 1920 it is 144000, which gives 1440.
        return Mathx::RoundToInt(static_cast<float>(static_cast<int64_t>(scale) * size) * 0.01f);
    };
    int width = scaled(originScreenWidth), height = scaled(originScreenHeight);
    // `>` binds tighter than `==`, so this is true when the shape does not fit the orientation. In
    // portrait mode 1920 x 1080 gives true == true and becomes 1080 x 1920. In landscape mode 1080
    // x 1920 gives false == false and is swapped as well.
    if (ScreenOriManager::CheckIsPortraitMode() == width > height) std::swap(width, height);
    ScreenInfo::SetResolution(width, height, ScreenInfo::isFullScreen);
    screenScale_ = scale;
    PrefsUtil::SetInt(PrefsKey::SCREEN_SCALE, scale);
}

void GameManager::SetNoBorderWindow()
{
    // Needed before the lines below: in full screen they would overwrite the saved size of the
    // window with that of the screen.
    if (ScreenInfo::isFullScreen) return;
    PrefsUtil::SetInt(PrefsKey::SCREEN_WIDTH, ScreenInfo::width);
    PrefsUtil::SetInt(PrefsKey::SCREEN_HEIGHT, ScreenInfo::height);
    // Takes the last entry for the largest, so the list must not be empty and has to be in
    // ascending order.
    const auto& largest = ScreenInfo::resolutions.back();
    ScreenInfo::SetResolution(largest.width, largest.height, true);
}

void GameManager::SetBorderWindow()
{
    if (!ScreenInfo::isFullScreen) return;
    // Where no size was saved, the window gets the one recorded at the start.
    ScreenInfo::SetResolution(PrefsUtil::GetInt(PrefsKey::SCREEN_WIDTH, originScreenWidth),
                              PrefsUtil::GetInt(PrefsKey::SCREEN_HEIGHT, originScreenHeight), false);
}

void GameManager::SaveText(const std::string& filePath, std::string_view content)
{
    // Empty content writes nothing, so a file that exists keeps its text and can't be emptied this
    // way.
    if (!content.empty()) FileUtil::WriteFile(filePath, content);
}

std::string GameManager::LoadText(const std::string& filePath)
{
    // A file that can't be read gives the same empty text as an empty file, so callers can't tell
    // the two apart.
    return FileUtil::ReadFile(filePath).value_or("");
}

std::optional<std::vector<std::string>> GameManager::ListAllFiles(const std::string& folderPath)
{
    // A path that is no folder gives no value, whereas an empty folder gives an empty list.
    if (!std::filesystem::is_directory(folderPath)) return std::nullopt;
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(folderPath)) {
        // Sub-folders are neither listed nor entered.
        if (!entry.is_directory()) files.push_back(entry.path().string());
    }
    // The iterator promises no order, so sorting is what makes the result repeatable.
    std::sort(files.begin(), files.end());
    return files;
}

void GameManager::SavePlayerPrefs()
{
    // Not wrapped in `Guarded`, unlike the saves on pause and at the end.
    PrefsUtil::Save();
}

void GameManager::Describe(TypeBuilder<GameManager>& t)
{
    // The strings are the names under which the type and its methods are made known. They are
    // independent of the C++ names, so renaming a method in C++ need not change them.
    t.Name("Draxen.Manager.GameManager").Base<DZ::Core::BaseMonoManager>();
    t.Method("UpdateGameConfig", &GameManager::UpdateGameConfig);
    t.Method("UpdateFGameConfig", &GameManager::UpdateFGameConfig);
    t.Method("ClearGameConfig", &GameManager::ClearGameConfig);
    t.Method("RegisterPlayerInfo", &GameManager::RegisterPlayerInfo);
    t.Method("UpdateLoginQueue", &GameManager::UpdateLoginQueue);
    t.Method("GetIdleTimeInterval", &GameManager::GetIdleTimeInterval);
    t.Method("OpenAutoWhisperAFK", &GameManager::OpenAutoWhisperAFK);
    t.Method("CloseAutoWhisperAFk", &GameManager::CloseAutoWhisperAFk);
    t.Method("CheckDeviceCompatiblity", &GameManager::CheckDeviceCompatiblity);
    t.Method("SetDevelopConsoleVisible", &GameManager::SetDevelopConsoleVisible);
    t.Method("SetScreenScale", &GameManager::SetScreenScale);
    t.Method("SetNoBorderWindow", &GameManager::SetNoBorderWindow);
    t.Method("SetBorderWindow", &GameManager::SetBorderWindow);
    t.Method("SaveText", &GameManager::SaveText);
    t.Method("LoadText", &GameManager::LoadText);
    t.Method("ListAllFiles", &GameManager::ListAllFiles);
    t.Method("UploadAssetCollectFileFromLua", &GameManager::UploadAssetCollectFileFromLua);
    t.Property(
        "isInnerNet", [](const GameManager& manager) { return manager.isInnerNet; },
        [](GameManager& manager, bool value) { manager.isInnerNet = value; });  // it outlasts a restart, unlike a field
    t.Method<Access::None>("SystemAudioSessionCallBack", &GameManager::SystemAudioSessionCallBack);
    t.Method<Access::None>("OtherAppAudioSessionCallBack", &GameManager::OtherAppAudioSessionCallBack);
    DescribeScenes(t);
}

static const Registered<GameManager> registered;

}
