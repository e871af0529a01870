/*
 * Drives the GameManager behind AppFacade through simulated frames and checks what it tells the
 * scripts, the screen and the preferences, and how it answers input and the phone. Time and input
 * come from the frame loop and InputDriver, not from the machine, so waiting for seconds costs
 * only loop turns. Frames moves both the loop and the manager's CommonUpdate, and many effects
 * show only after it. Much of the state is shared by the whole program, so several tests end by
 * setting values back.
 */
#include "app/game_manager.h"

#include "app/async_request_manager.h"
#include "app/boot/root.h"
#include "app/coroutine_manager.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/device_input.h"
#include "host/device/preferences.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/kits/host_messages.h"
#include "host/physics/collision_scene.h"
#include "host/physics/physics_settings.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "platform/reporting/warden_4cs.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"
#include "support/scoped_manager.h"
#include "update/dz_manager.h"
#include "update/launcher/message_box_proxy.h"

using namespace Draxen;

namespace
{

struct GameManagerTest : testing::Test, RunningScripts {
    Manager::GameManager& game = *AppFacade::gameManager;

    GameManagerTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        InputDriver::Reset();
        AppFacade::coroutineManager = holder->AddComponent<Manager::CoroutineManager>();
    }
    ~GameManagerTest() override
    {
        AppFacade::coroutineManager = nullptr;
        TimeSource::UseMachine();
    }
    int Run(const char* chunk) { return scripts->DoString<int>(chunk); }
    void Frames(float seconds)  // of a tenth
    {
        // Subtracting 0.1f again and again leaves a small rest; stopping at 0.01 keeps that from
        // adding a frame, so 1.5 gives 15 steps.
        for (; seconds > 0.01f; seconds -= 0.1f) {
            FrameLoop::Step(0.1f);
            game.CommonUpdate();
        }
    }
};

}

TEST_F(GameManagerTest, AsksTheScriptsOnceForEachSwitch)
{
    // This false is not remembered: once the scripts run, the same switch is asked for and gives
    // true.
    EXPECT_FALSE(game.GetGameConfig(25001));  // nobody knows yet
    Start();
    scripts->DoString("asked = 0 answer = true onMessage(22, 3, function(key) asked = asked + 1 return answer end)");
    EXPECT_TRUE(game.GetGameConfig(25001));
    EXPECT_TRUE(game.GetGameConfig(25001));
    EXPECT_EQ(Run("return asked"), 1);

    game.UpdateGameConfig(25001, false);
    game.UpdateGameConfig(25014, false);  // never asked for: the first reader still asks
    EXPECT_FALSE(game.GetGameConfig(25001));
    // The update above was dropped because 25014 had no stored value, so this read asks and gets
    // true.
    EXPECT_TRUE(game.GetGameConfig(25014));
    EXPECT_EQ(Run("answer = 0.25 return asked"), 2);
    EXPECT_EQ(game.GetFGameConfig(25048), 0.25f);
    game.UpdateFGameConfig(25048, 0.5f);
    EXPECT_EQ(game.GetFGameConfig(25048), 0.5f);
    // Three questions were asked so far, for 25001, 25014 and 25048; clearing makes the next read
    // ask a fourth time.
    game.ClearGameConfig();
    game.GetFGameConfig(25048);
    EXPECT_EQ(Run("return asked"), 4);
}

TEST_F(GameManagerTest, KnowsWhenThePlayerIsAway)
{
    std::string states;
    game.OpenAutoWhisperAFK(2, [&](bool isAway) { states += isAway ? 'a' : 'p'; });
    Frames(1.5f);
    InputDriver::Key(KeyCode::A, true);
    Frames(0.1f);
    InputDriver::Key(KeyCode::A, false);
    Frames(1.5f);
    EXPECT_EQ(states, "");  // counts from the last key
    EXPECT_NEAR(game.GetIdleTimeInterval(), 1.5, 0.01);
    // Now 2.5 seconds have passed since the key, more than the limit of 2, so the player is
    // reported away.
    Frames(1);
    InputDriver::Mouse(1, true);  // that is no sign of a talker
    Frames(0.1f);
    EXPECT_EQ(states, "a");
    // The two measures differ: the mouse button restarts the idle time but does not bring the
    // player back, while the touch below does.
    EXPECT_EQ(game.GetIdleTimeInterval(), 0);
    InputDriver::TouchDown(0, {5, 5});
    Frames(0.1f);
    EXPECT_EQ(states, "ap");
    InputDriver::TouchUp(0);
    game.CloseAutoWhisperAFk();
    Frames(3);
    EXPECT_EQ(states, "ap");
}

TEST_F(GameManagerTest, TellsTheScriptsOfTheBatteryEveryThreeSeconds)
{
    Start();
    scripts->DoString("dz = {cmd = {}} told = '' function dz.cmd.onBatteryChargingChange(on) told = told .. tostring(on) end");
    Frames(3);
    BatteryStatus& status = SystemInfo::current().batteryStatus;
    status = BatteryStatus::Charging;
    Frames(1);
    status = BatteryStatus::Discharging;
    Frames(1);
    status = BatteryStatus::Full;
    Frames(1.1f);
    status = BatteryStatus::Unknown;
    // A look during the discharging second would have added false; the single true shows that it
    // fell between two looks.
    EXPECT_EQ(scripts->DoString<std::string>("return told"), "true");
}

TEST_F(GameManagerTest, ScalesTheScreen)
{
    struct Case {
        int origin, scale, width;
    };
    // Halves round to the even number: 682.5 becomes 682 and 683.5 becomes 684. Truncation would
    // give 683 for the last case, and rounding up 683 for the one before it.
    for (const Case& c : {Case{1920, 75, 1440}, {1366, 50, 683}, {1365, 50, 682}, {1367, 50, 684}}) {
        game.originScreenWidth = c.origin;
        game.SetScreenScale(c.scale);
        Frames(0.1f);
        EXPECT_EQ(ScreenInfo::width, c.width) << c.origin;
    }
    EXPECT_THROW(game.SetScreenScale(0), std::invalid_argument);
    EXPECT_EQ(Utility::PrefsUtil::GetInt("ScreenScale", 100), 50) << "the last good one is kept for the next start";

    ScreenInfo::SetResolution(800, 600, false);
    Frames(0.1f);
    // Going borderless fills the 1920 wide screen but remembers the window, so the border brings
    // the 800 back.
    game.SetNoBorderWindow();
    Frames(0.1f);
    EXPECT_TRUE(ScreenInfo::isFullScreen);
    EXPECT_EQ(ScreenInfo::width, 1920);
    game.SetBorderWindow();
    Frames(0.1f);
    EXPECT_FALSE(ScreenInfo::isFullScreen);
    EXPECT_EQ(ScreenInfo::width, 800);
    ScreenInfo::SetResolution(1920, 1080, true);
    Frames(0.1f);
}

TEST_F(GameManagerTest, QuittingAsksThePlayerAndWaitsForRepairs)
{
    Start();
    scripts->DoString("asked = 0 clientUtils = {confirmAppQuit = function() asked = asked + 1 end}");
    EXPECT_TRUE(game.WantsToQuitEvent());  // the start-up scene

    using Update::DzManager;
    const ScopedManager<Manager::AsyncRequestManager> requests{AppFacade::asyncManager};
    // A running repair refuses the quit and explains itself in a message box, which the click
    // below answers.
    DzManager::Instance().CurrentActionType = DzManager::ActionType::Repair;
    EXPECT_FALSE(game.WantsToQuitEvent());
    auto& boxes = InitScene::MessageBoxProxy::Instance();
    ASSERT_TRUE(boxes.CheckShow());
    EXPECT_NE(boxes.CurrentContext()->content.find("修復"), std::string::npos);
    boxes.OnButtonEvent(InitScene::ButtonEvent::RightBtnClick);
    DzManager::Instance().CurrentActionType = DzManager::ActionType::None;

    // In this scene the scripts are asked and the quit is refused for now; once isGameShutdown is
    // set, the next attempt passes.
    game.currentSceneId = 20;
    Utility::PUtil::isGameShutdown = false;  // other tests quit
    EXPECT_FALSE(game.WantsToQuitEvent());
    EXPECT_EQ(Run("return asked"), 1);
    Utility::PUtil::isGameShutdown = true;
    EXPECT_TRUE(game.WantsToQuitEvent());
    Utility::PUtil::isGameShutdown = false;
    game.currentSceneId = 1;
    DestroyNow(&GameState::Root::Instance().gameObject());
}

TEST_F(GameManagerTest, CollidersFollowEverySecondStepWhileNothingSimulates)
{
    std::vector<Ref<Manager::GameManager>> all;  // the registry's tests leave one
    FindAll(all);
    int before = CollisionScene::syncs;
    FrameLoop::Step(0.1f);  // five fixed steps
    EXPECT_EQ(CollisionScene::syncs, before + 5) << "those of the simulation";
    PhysicsSettings::autoSimulation = false;
    before = CollisionScene::syncs;
    // Two frames give ten fixed steps, and every second one syncs: five per manager, wherever its
    // count stood. A single frame has five steps, so the result would be two or three depending on
    // that.
    FrameLoop::Step(0.1f);
    FrameLoop::Step(0.1f);
    PhysicsSettings::autoSimulation = true;
    EXPECT_EQ(CollisionScene::syncs, before + 5 * static_cast<int>(all.size()));
}

TEST_F(GameManagerTest, ThePhoneTellsWhoHasTheSound)
{
    const CapturedLog log;
    const auto tell = [] { HostMessages::Post("GameManager", "SystemAudioSessionCallBack", "true"); };
    Application::SetPaused(true);
    Application::SetPaused(false);
    Frames(0.1f);
    tell();
    Frames(0.1f);
    EXPECT_EQ(log.Count(LogType::Message, "SystemAudioSessionCallBack"), 0);  // the return itself
    // A second later the message no longer counts as part of the return and is logged.
    Frames(1);
    tell();
    Frames(0.1f);
    EXPECT_EQ(log.Count(LogType::Message, "SystemAudioSessionCallBack: true"), 1);
}

TEST_F(GameManagerTest, APausedGameHasSavedItsPreferences)
{
    Preferences::UseFile(folder.path + "/preferences.json");
    Utility::PrefsUtil::SetInt("volume", 7);
    // The pause must write the file: opening it again below reads from disk, so an unsaved 7 would
    // be lost.
    Application::SetPaused(true);
    Application::SetPaused(false);
    Frames(0.1f);
    Preferences::UseFile(folder.path + "/preferences.json");  // as after its end in the background
    EXPECT_EQ(Preferences::GetInt("volume"), 7);
    Preferences::UseMemory();
}

TEST_F(GameManagerTest, FilesOfTheScripts)
{
    const std::string path = folder.path + "/notes/a.txt";
    // Saving empty text leaves nothing to list, and loading that path still gives an empty string.
    game.SaveText(path, "");
    EXPECT_EQ(game.LoadText(path), "");
    EXPECT_FALSE(game.ListAllFiles(folder.path + "/notes"));
    game.SaveText(path, "星");
    EXPECT_EQ(game.LoadText(path), "星");
    EXPECT_EQ(game.ListAllFiles(folder.path + "/notes"), std::vector{path});

    Start();
    const std::string list = "local files = Draxen.AppFacade.gameManager:ListAllFiles('" + folder.path;
    // Scripts see the list with a Count and an index from 0, so one file gives 1 followed by its
    // path.
    EXPECT_EQ(scripts->DoString<std::string>(list + "/notes') return files.Count .. files[0]"), "1" + path);
    EXPECT_TRUE(scripts->DoString<bool>(list + "/none') return files == nil"));
}

TEST_F(GameManagerTest, ReportsNameThePlayer)
{
    using KrHubSdk::Warden4CS;
    const std::string before = Warden4CS::playerInfo;
    game.RegisterPlayerInfo("Ada", "ada", "g7", "e1", "North", 3);
    // The arguments g7 and 3 do not appear in the text. The exchange also puts the former value
    // back for other tests.
    EXPECT_EQ(std::exchange(Warden4CS::playerInfo, before), "Ada<-ada-e1> @server:[North]");
}
