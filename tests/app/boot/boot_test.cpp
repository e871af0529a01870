/*
 * Boots the installed game in this process and follows it through its states until the scripts
 * take over. The Boot fixture prepares an installation with answers for its network calls, and
 * Booted also runs the first start, so that its tests can begin with a restart, a pause or a
 * direct call. Progress is read from outside: from the log's lines about entered states, from the
 * calls that the Java side received, and from expressions evaluated in Lua. Frames are stepped by
 * hand, with a limit in most of the loops.
 */
#include "app/app_facade.h"
#include "app/boot/game_clean.h"
#include "app/boot/game_play.h"
#include "app/boot/game_setup.h"
#include "app/boot/launch.h"
#include "app/boot/manager_init.h"
#include "app/boot/offline_game.h"
#include "app/boot/plugin_init.h"
#include "app/boot/root.h"
#include "app/build_settings.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/assets/installation.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/net/scripted_transport.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/ui/text/text_generator.h"
#include "programs/client/launcher_user.h"
#include "resources/collect/asset_collector.h"
#include "resources/extra_config.h"
#include "script/lua_file_utils.h"
#include "support/captured_log.h"
#include "support/own_process.h"
#include "support/run_folder.h"
#include "update/launcher/message_box_proxy.h"

#include <gtest/gtest.h>

using namespace Draxen;
using GameState::Root;

namespace
{

/// The game, installed and not yet launched.
class Boot : public testing::Test
{
protected:
    // The run folder is a member and so exists before this body installs the game. The settings
    // are changed before ReadFile reads them, and the transport and the clock are in place before
    // a test launches. GAME_APPLICATION has to name the application to install.
    Boot()
    {
        Installation::Install(getenv("GAME_APPLICATION"));
        const std::string settings = HostPaths::streamingAssetsPath() + "/build_settings.json";
        Json json = Json::Parse(*ReadWholeFile(settings));
        // Points the list at an address that the scripted transport below answers with "phone". A
        // later test finds that text in the saved file.
        ReplaceFile(settings, json.Set("VULKAN_WHITELIST_URL", "https://lists/pl/vulkan").Write());
        Const::BuildSetting::ReadFile();
        const auto server = std::make_shared<ScriptedTransport>();
        server->Set("https://lists/pl/vulkan", {.body = "phone"});
        HttpTransport::Use(server);
        LauncherUser::ServeSiteBeside(getenv("GAME_APPLICATION"));
        Preferences::UseMemory();
        TimeSource::UseFrames(Clock::UnixEpoch);
    }

    /// The states entered until the scripts have the game.
    static std::string RunToGamePlay()
    {
        const auto isPlaying = [] { return dynamic_cast<GameState::GamePlay*>(Root::Instance().GetCurrentState().Get()); };
        // At least one frame is always played. When a restart has just been requested, the current
        // state is still the old GamePlay, which would otherwise pass for the new one. 400 frames
        // are about 13 seconds of game time.
        for (int frame = 0; frame < 400 && (frame == 0 || !isPlaying()); ++frame) {
            FrameLoop::Step(1 / 30.0f);
            // A message box of the launcher would hold up the start until somebody answers it.
            LauncherUser::AnswerBox();
        }
        std::string states;
        for (const auto& line : CapturedLog::lines) {
            const std::string_view text = line.text;
            // Keeps what follows the last dot, so "State.Enter Draxen.GameState.GameClean" adds
            // "GameClean ". The caller needs a CapturedLog from before the first state it wants to
            // see.
            if (text.starts_with("State.Enter ")) states.append(text.substr(text.rfind('.') + 1)) += ' ';
        }
        return states;
    }
    /// The types of the records that the platform kit got.
    static std::string Records()
    {
        std::string types;
        for (const auto& call : JavaHost::calls()) {
            if (call.method == "sendAnalyticsRecord") types += Json::Parse(call.args[0].AsText())["type"].AsText() + ' ';
        }
        return types;
    }
    static Value Lua(std::string_view expression)
    {
        return AppFacade::luaManager->DoString<Value>("return " + std::string(expression));
    }

    const RunFolder folder;
};

class Booted : public Boot
{
protected:
    Booted()
    {
        // This log ends with the constructor, so a test that opens its own sees nothing of the
        // first start.
        const CapturedLog log;
        Launch();
        RunToGamePlay();
    }
};

}

TEST_ALONE(Boot, RunsThroughItsStatesToTheScripts)
{
    const CapturedLog log;
    // The records are compared from their beginning, so calls from before the launch have to go.
    JavaHost::Reset();
    Launch();
    EXPECT_EQ(RunToGamePlay(), "PluginInit ManagerInit ResUpdate GameSetup GamePlay ");
    EXPECT_TRUE(Records().starts_with("Install device_compatiblity Activation ")) << Records();  // the login's follow
    EXPECT_FALSE(TextGenerator::trimVertices);
    EXPECT_EQ(Lua("require('game.scene').id").As<int>(), 101);
    EXPECT_EQ(ReadWholeFile(HostPaths::persistentDataPath() + "/vulkan_whitelist.txt"), "phone");
    EXPECT_EQ(log.Count(LogType::Exception), 0);
    EXPECT_EQ(log.Count(LogType::Error), 0);

    // Written only after the errors were counted, as it would be counted itself.
    Log::Write(LogType::Error, "broken");  // the crash reporter hears of it
    EXPECT_EQ(JavaHost::Count("com.kerrow.androidcrashhandler.KRCrashWardenKit", "postFile"), 1);
}

TEST_ALONE(Booted, StartsAgainInTheSameProcess)
{
    const std::string list = HostPaths::persistentDataPath() + "/vulkan_whitelist.txt";
    std::filesystem::remove(list);
    // A folder with something in it now stands where the list is to be saved. The restart has to
    // get through its states without that file.
    std::filesystem::create_directories(list + "/in the way");  // it can't be written
    // The old scripts are asked to close. The second round has them fail at it, which must not
    // stop the restart.
    for (const char* close : {"function close() end", "function close() error('no') end"}) {
        const CapturedLog log;
        // The length of the text so far. The search below starts there and finds only records of
        // the restart, which must not report an installation or activation again.
        const size_t earlier = Records().size();
        const bool answer = AppFacade::gameManager->GetGameConfig(1);
        AppFacade::gameManager->UpdateGameConfig(1, !answer);
        AppFacade::luaManager->DoString(close);
        // A global of the old scripts. It is gone afterwards only if the restart made a new Lua
        // state.
        AppFacade::luaManager->DoString("before = true");
        Root::Instance().ChangeStateAsync<GameState::GameClean>();
        EXPECT_EQ(RunToGamePlay(), "GameClean ManagerInit ResUpdate GameSetup GamePlay ");
        for (const char* ofTheFirstStart : {"Install", "Activation"})
            EXPECT_EQ(Records().find(ofTheFirstStart, earlier), std::string::npos);
        EXPECT_EQ(Lua("before").kind, Kind::None);
        EXPECT_EQ(AppFacade::gameManager->GetGameConfig(1), answer) << "the new scripts answer";
        EXPECT_EQ(Lua("require('game.scene').id").As<int>(), 101);
    }
}

TEST_ALONE(Booted, PausingReachesEveryManager)
{
    const CapturedLog log;
    // One receiver of the pause fails on purpose. The failure is logged once and doesn't escape as
    // an exception.
    JavaHost::Define("com.draxen.qz31.krpush.KrPushManager").Method("CleanNotification", [] { throw std::runtime_error("no"); });
    for (const bool pause : {true, false}) {
        Application::SetPaused(pause);
        Application::SetFocused(!pause);
        FrameLoop::Step(1 / 30.0f);
    }
    EXPECT_EQ(log.Count(LogType::Warning, "OnApplicationPause Error "), 1);
    EXPECT_EQ(log.Count(LogType::Exception), 0);
}

TEST_ALONE(Boot, NamesEventLogsByTheirTime)
{
    // The clock counts in ticks, so the seconds are multiplied. They lie 25689 seconds after
    // midnight, which is 7 hours, 8 minutes and 9 seconds and gives the ending 070809.
    const int64_t time = Clock::UnixEpoch + 1709622489 * Clock::TicksPerSecond;
    EXPECT_EQ(Root::GetEventLogFilePath("x", time), HostPaths::persistentDataPath() + "/event_logs/x20240305070809.csv");
}

TEST_ALONE(Booted, ARestartDuringTheSetupStopsIt)
{
    const CapturedLog log;
    Manager::GameManager::currentSceneId = 101;
    Root::Instance().ChangeStateAsync<GameState::GameClean>();
    // Returns how often a state was entered, so it serves both as a condition for the loop and as
    // a count at the end.
    const auto entered = [&](const char* state) {
        return log.Count(LogType::Message, std::string("State.Enter Draxen.GameState.") + state);
    };
    while (!entered("GameSetup")) FrameLoop::Step(1 / 30.0f);
    EXPECT_TRUE(Manager::GameManager::WantsToQuitEvent()) << "the launcher waits for scripts that have ended";
    // The second restart comes while the setup is still at work. GameSetup is entered twice but
    // GamePlay once, so the interrupted setup didn't go on to start the game.
    Root::Instance().ChangeStateAsync<GameState::GameClean>();
    RunToGamePlay();
    EXPECT_EQ(entered("GameSetup"), 2);
    EXPECT_EQ(entered("GamePlay"), 1);
}

TEST_ALONE(Booted, ScriptsThatDontStartEndTheGameAndItsEndReachesEveryone)
{
    const std::string scripts = folder.path + "/scripts/";
    std::filesystem::copy(std::string(getenv("GAME_SOURCES")) + "/lua", scripts, std::filesystem::copy_options::recursive);
    // Both functions fail: main so that the start breaks off, and close so that ending the scripts
    // fails as well. The copy lies in the run folder, which leaves the sources as they are.
    ReplaceFile(scripts + "main.lua", "function close() error('no') end function main() error('broken') end");
    // The folder and the debug mode have to be set before the restart, as the new scripts are
    // loaded during it.
    Load::ExtraConfigLoader::config().luaScriptFolder = scripts;
    LuaFileUtils::Instance().IsDebugMode = true;

    const CapturedLog log;
    JavaHost::Reset();
    JavaHost::Define("com.draxen.qz31.krpush.KrPushManager").Method("CleanNotification", [] { throw std::runtime_error("no"); });
    Utility::PrefsUtil::SetInt("level", 3);
    // Asks for the program to be started again once it has quit, which shows below as one call of
    // RebootWithName.
    Utility::PUtil::RebootFlag = true;
    Root::Instance().ChangeStateAsync<GameState::GameClean>();
    for (int frame = 0; frame < 400 && !Application::hasQuit(); ++frame) {
        FrameLoop::Step(1 / 30.0f);
        auto& boxes = InitScene::MessageBoxProxy::Instance();
        // The failed start is reported in a box, and the game goes on to quit only when its button
        // is pressed.
        if (boxes.CheckShow()) boxes.OnButtonEvent(InitScene::ButtonEvent::LeftBtnClick);
    }

    EXPECT_TRUE(Application::hasQuit());
    EXPECT_EQ(log.Count(LogType::Exception, "broken\nstack traceback:"), 1);
    // Leaves a mark in the preferences that the failed start has set.
    EXPECT_TRUE(Utility::PrefsUtil::GetBool("REPAIR_CLIENT_FAST", false));
    EXPECT_EQ(log.Count(LogType::Warning, "OnQuit Error "), 1);
    EXPECT_FALSE(AppFacade::instance().IsInited());
    EXPECT_TRUE(AppFacade::luaManager);  // the slots stay set
    // Reads the store directly, to show that the value set through PrefsUtil has reached it
    // although parts of the shutdown failed.
    EXPECT_EQ(Preferences::GetInt("level"), 3);
    EXPECT_EQ(JavaHost::Count("com.draxen.RebootUtil", "RebootWithName"), 1);
}

TEST_ALONE(Boot, AnOfflineGameStopsBeforeItsPlugins)
{
    Root::Instance().StartGame(Root::GameMode::Offline);
    for (int frame = 0; frame < 30; ++frame) FrameLoop::Step(1 / 30.0f);
    EXPECT_TRUE(dynamic_cast<GameState::OfflineGame*>(Root::Instance().GetCurrentState().Get()));
    // Tells that no managers were made. It holds only if nothing was started earlier in this
    // process, because the slots stay set after an end.
    EXPECT_FALSE(AppFacade::luaManager);
}

TEST_ALONE(Booted, StepsThatTheStartLeavesOut)
{
    const std::string library = HostPaths::dataPath() + "/Plugins/KrHubSdkBase.dll";
    std::filesystem::create_directories(HostPaths::dataPath() + "/Plugins");
    ReplaceFile(library, "");
    // An empty file stands in for the library and has to be gone afterwards. The state is made
    // just for this call and never entered.
    Make<GameState::PluginInit>()->TryRemoveInvalidDlls();
    EXPECT_FALSE(std::filesystem::exists(library));

    Make<GameState::ManagerInit>()->InitAssetCollect();
    EXPECT_NE(DZ::AssetCollect::AssetCollector::Instance().Session, "");
    DZ::AssetCollect::AssetCollector::Instance().Stop();

    const CapturedLog log;
    // The coroutine needs frames to advance and reports its end only in the log, which therefore
    // has to be open before it starts.
    Root::Instance().StartCoroutineJob(Make<GameState::GameSetup>()->WarmupAllShaders());
    for (int frame = 0; frame < 100 && !log.Count(LogType::Message, "WarmupAllShaders end at "); ++frame)
        FrameLoop::Step(1 / 30.0f);
    EXPECT_EQ(log.Count(LogType::Message, "WarmupAllShaders end at "), 1);
}
