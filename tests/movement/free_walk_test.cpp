/*
 * Plays through the free walk as a user would: from the login panel into the meadow, over the
 * HUD's switches, and back to the login or online. Input comes as taps, held keys or handlers
 * called by name, and the outcome is read from labels, from the manager and from the scripts
 * through Lua. Many effects take frames, which is why Play or PlayUntil stands between an action
 * and what depends on it. Tap and Label look up their paths below panel, so it has to point to the
 * open panel first.
 */
#include "app/build_settings.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/button.h"
#include "host/ui/text/text.h"
#include "movement/freewalk/free_walk_login.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/freewalk/free_walk_scene_entity.h"
#include "movement/freewalk/free_walk_timer_counter.h"
#include "movement/freewalk/panel_parts.h"
#include "render/quality/show_quality_info.h"
#include "support/sample_game.h"
#include "update/language.h"
#include "weather/weather_context.h"

using namespace host;
using namespace Draxen::FreeWalk;
using Draxen::AppFacade;
using Draxen::ComponentAt;
using Draxen::Const::Language;
using Draxen::Quality::ShowQualityInfo;

namespace
{

class FreeWalkTest : public SampleGame
{
protected:
    void Tap(std::string_view path)
    {
        InputDriver::Tap(panel->transform().Find(path)->gameObject());
        Play(0.1);
    }
    static void Hold(KeyCode key, double seconds)
    {
        // The release gets frames of its own, so that the key reads as up before the next press.
        InputDriver::Key(key, true);
        Play(seconds);
        InputDriver::Key(key, false);
        Play(0.1);
    }
    std::string Label(std::string_view path) const { return std::string(ComponentAt<Text>(&panel->transform(), path)->text()); }

    // Turns false once the panel is destroyed, which the tests use to see that it closed. It must
    // be set anew for the next panel.
    Ref<GameObject> panel;
};

}

TEST_ALONE(FreeWalkTest, LeadsFromTheLoginPanelIntoTheMeadowAndBack)
{
    FreeWalkManager& manager = *AppFacade::freewalkManager;
    panel = manager.OpenLoginPanel();
    Play(0.1);
    EXPECT_TRUE(Lua<bool>("FREE_WALK"));
    EXPECT_EQ(Label("Level/Label"), "meadow");
    // The global before marks the present player, so that the wait below can tell the new one from
    // him. His speed of 9 makes the later 4 a value that the walk has set itself.
    Run("before = dz.me before:set_speed(9)");
    Tap("LoginButton");
    ASSERT_TRUE(PlayUntil("dz.me and dz.me ~= before"));
    EXPECT_EQ(Lua<int>("dz.me.speed"), 4) << "as the client moves him there";
    EXPECT_EQ(Preferences::GetText("freewalk_scene_name"), "meadow");
    EXPECT_EQ(manager.GetLastPosition(), (Vector4{0, 0, -20, 0}));
    ASSERT_TRUE(PlayUntil("Host.GameObject.Find('FreeWalkHUD')"));
    EXPECT_FALSE(panel);
    panel = GameObject::Find("FreeWalkHUD");
    Play(0.2);
    EXPECT_EQ(Label("FunctionArea/TimeButton/Label"), Labelled(Language::FREE_WALK_CUR_TIME, Language::FREE_WALK_TIME_NOON));
    for (int i = 0; i < 3; ++i) Tap("FunctionArea/WeatherButton");
    EXPECT_EQ(Label("FunctionArea/WeatherButton/Label"),
              Labelled(Language::FREE_WALK_CUR_TEMP, Language::FREE_WALK_WEATHER_LIGHT_RAIN));
    EXPECT_TRUE(Draxen::Weather::WeatherContext::isRaining());
    // 0.75 seconds at speed 4 take him 3 along x, which is the x expected in the saved position
    // further down.
    Run("dz.me:holdStick(Vector3(1, 0, 0))");
    Play(0.75);
    Run("dz.me:holdStick(nil)");
    Hold(KeyCode::Space, 0.4);
    EXPECT_NEAR(Lua<float>("dz.me.position.y"), 1.2f, 0.15f);
    Play(1);
    EXPECT_NEAR(Lua<float>("dz.me.position.y"), 0, 0.01f);
    Hold(KeyCode::Space, 0.6);
    Run("here = dz.me.position dz.me:forceSyncPosition(Vector4(here.x, -0.03, here.z, 0))");
    Play(1);
    EXPECT_NEAR(Lua<float>("dz.me.position.y"), 0, 0.05f) << "put elsewhere in a jump, he has landed there";
    EXPECT_NEAR(AppFacade::me()->GetMapHeight(12, 1, -17.2f, 3, false), 0.85f, 0.08f) << "the grass at the hill's side";
    Tap("FunctionArea/DivingButton");
    EXPECT_TRUE(manager.underWaterEffectIsOn());
    // F6 during a dive has to end the dive and start a flight in one go.
    Hold(KeyCode::F6, 0.1);
    EXPECT_FALSE(manager.IsInDiving());
    EXPECT_TRUE(Lua<bool>("dz.me:isFlying()"));
    Hold(KeyCode::Q, 1);
    EXPECT_EQ(Label("HeightArea/FlySpeedText"), Labelled(Language::FREE_WALK_CURRENT_FLY_SPEED, "8.00"));

    Run("dz.global.ui:open(dz.global.ui.CONTROLS)");
    Tap("SwitchArea/HideUIButton");
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isHidden() and dz.global.ui:isShown(dz.global.ui.CONTROLS)")) << "he can walk on";
    Tap("FunctionArea/BackButton");
    Play(1);
    EXPECT_FALSE(panel || Lua<bool>("dz.global.ui:isHidden()"));
    EXPECT_FALSE(manager.underWaterEffectIsOn());
    const Vector4 saved = manager.GetLastPosition("meadow");
    EXPECT_NEAR(saved.x, 3, 0.3f);
    EXPECT_NEAR(saved.y, 5, 0.4f);

    Run("Draxen.CommonInterface.ChangeToGameClean()");
    // The global before vanishes only with the old scripts, so this waits for a player of the
    // freshly started ones.
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    Run("before = dz.me");
    // With the scene set beforehand the login panel leads into it without a tap on LoginButton. He
    // starts where he left, about 5 above the ground.
    FreeWalkLogin::ConfigInitScene("meadow");
    manager.OpenLoginPanel();
    ASSERT_TRUE(PlayUntil("dz.me and dz.me ~= before"));
    EXPECT_LT(Vector3::Distance(Lua<Vector4>("dz.me.position").XYZ(), saved.XYZ()), 0.05f);

    ASSERT_TRUE(PlayUntil("Host.GameObject.Find('FreeWalkHUD')"));
    const auto expectLanding = [](const char* what) {
        Play(2);
        EXPECT_NEAR(Lua<float>("dz.me.position.y"), 0, 0.01f) << what;
    };
    expectLanding("who flew when he left comes down");
    for (const char* how : {"a jump to what the camera looks at", "one in flight"}) {
        GameObject::Find("FreeWalkHUD")->CallByName("OnClickTranfarButton", {});
        expectLanding(how);
        // After the first jump, made from the ground, this puts him in flight for the second.
        manager.ToggleFly();
    }
    // This is inside the hill, whose surface was measured at about 0.85 for the same x and z, so
    // ComeToGround has to lift him by about 3.
    Run("dz.me:forceSyncPosition(Vector4(12, -2.2, -17.2, 0))");
    manager.player->ComeToGround();
    EXPECT_NEAR(AppFacade::me()->GetPositionVec3().y, 0.85f, 0.08f) << "on a hill, not inside it";
    Run("dz.me:forceSyncPosition(Vector4(0, 0, 17, 0))");
    // Q climbs and E sinks. Each round lands him twice, first straight from a flight and then from
    // a dive that began in one. The short Q leaves him just above the ground, while E takes him
    // below the floor.
    for (const auto& [key, seconds] : {std::pair{KeyCode::Q, 0.1}, {KeyCode::Q, 0.5}, {KeyCode::E, 0.5}}) {
        manager.ToggleFly();
        Hold(key, seconds);
        manager.ToggleFly();
        expectLanding("after a flight, also below the floor of a house");
        manager.ToggleFly();
        Hold(key, seconds);
        manager.ToggleDiving();
        Play(2);
        manager.ToggleDiving();
        expectLanding("after a dive");
        const Draxen::Game::CameraView& view = *AppFacade::cameraManager->GetCameraView();
        EXPECT_NEAR(view.targetY, view.luaTargetY, 0.02f) << "the camera looked at his feet from then on";
    }
    manager.ToggleFly();
    Play(0.1);
    Run("startRoutine(function() coroutine.yield() require('game.scene').leave() end)");
    Play(0.1);
}

TEST_ALONE(FreeWalkTest, TheLoginPanelAlsoLeadsOnline)
{
    // Speed 6 is neither the walk's 4 nor the dash's 8, so finding it again at the end shows that
    // it was restored.
    Run("dz.me:set_speed(6)");
    AppFacade::freewalkManager->OpenLoginPanel();
    Play(0.1);
    GameObject::Find("FreeWalkLogin")->CallByName("OnLoginClick", {});
    ASSERT_TRUE(PlayUntil("Host.GameObject.Find('FreeWalkHUD')"));
    panel = GameObject::Find("FreeWalkHUD");
    // The dash and the changed appearance are still on when he goes back to the login, so both
    // have to be undone by the time he is online.
    panel->CallByName("OnClickDush", {});
    Run("dz.me.currentAppearanceId[5] = 50001");  // as a flight does
    panel->CallByName("OnClickBackLogin", {});
    ASSERT_TRUE(PlayUntil("Host.GameObject.Find('FreeWalkLogin')"));
    panel = GameObject::Find("FreeWalkLogin");
    EXPECT_EQ(panel->CallByName("OnOnLineClick", {}), 1);
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    EXPECT_FALSE(panel);
    EXPECT_FALSE(FreeWalkManager::FREE_WALK_MODE || Lua<bool>("FREE_WALK"));
    EXPECT_EQ(Lua<int>("dz.me.speed"), 6) << "as before the walk, also when he had no time to arrive behind the panel";
    EXPECT_EQ(Lua<std::string>("clientUtils.getcurrentAppearanceId()"), "1001");
}

TEST_ALONE(FreeWalkTest, EachSwitchOfTheHudDoesItsPart)
{
    panel = AppFacade::freewalkManager->OpenHudPanel();
    Play(0.1);
    EXPECT_FALSE(Lua<bool>("dz.global.ui:closeLast()")) << "Escape would do nothing that one sees";
    const auto press = [this](std::string_view action) {
        EXPECT_EQ(panel->CallByName(action, {}), 1) << action;
        Play(0.05);
    };
    // The rows build on each other, so their order matters. The dash gives 8, a step is worth 5
    // and leads to 13 and back, and the second dash returns to 4. From there a step down stops at
    // 0 instead of reaching -1.
    for (const auto& [action, value, expected] : {std::tuple{"OnClickDush", "dz.me.speed", 8},
                                                  {"OnClickAddSpeed", "dz.me.speed", 13},
                                                  {"OnClickReduceSpeed", "dz.me.speed", 8},
                                                  {"OnClickDush", "dz.me.speed", 4},
                                                  {"OnClickReduceSpeed", "dz.me.speed", 0},
                                                  {"OnClickFlyAddSpeed", "dz.me.flySpeed", 13},
                                                  {"OnClickFlyReduceSpeed", "dz.me.flySpeed", 8}}) {
        press(action);
        EXPECT_EQ(Lua<int>(value), expected) << action;
    }
    for (const char* action :
         {"OnClickFullShadow", "OnClickNoCollider", "OnClickPanelShowSwitch", "OnClickSharpen", "OnClickAA", "OnClickDPIUp",
          "OnClickDPIDown", "OnClickFPSUp", "OnClickFPSDown", "OnClickHighFps", "OnClickHighFps", "OnClickProfiler"})
        press(action);
    EXPECT_TRUE(FreeWalkManager::fullShadow && FreeWalkManager::NO_COLLIDER);
    // The buttons in this area are hidden from here on, but press calls the panel's methods by
    // name and needs none of them.
    EXPECT_FALSE(panel->transform().Find("FunctionArea")->gameObject().activeSelf());
    EXPECT_TRUE(panel->GetComponent<ShowQualityInfo>()->openQualityInfo);

    const Vector3 before = AppFacade::me()->GetPositionVec3();
    press("OnClickTranfarButton");
    EXPECT_GT(Vector3::Distance(AppFacade::me()->GetPositionVec3(), before), 1);

    press("OnClickPhysiqueButton");
    EXPECT_EQ(Lua<int>("notedCalls['clientEntityUtils.genFreeWalkEntity'].times"), 1);
    // The last round leaves the effect on. Switching it off through cameraEffectManager below then
    // shows whether the free walk manager asks for the effect's real state or remembers its own
    // last switch.
    for (const bool isOn : {true, false, true}) {
        press("OnClickUnserWaterEffect");
        EXPECT_EQ(AppFacade::freewalkManager->underWaterEffectIsOn(), isOn);
    }
    AppFacade::cameraEffectManager->SetUnderWater(false);  // as when he goes online
    EXPECT_FALSE(AppFacade::freewalkManager->underWaterEffectIsOn()) << "the next dive would lack it";
    // The quote inside the address is escaped in the JSON. It has to arrive in the script as a
    // plain quote, after both the parsing and the handover to Lua.
    ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json", R"({"freeWalkTestVideoUrl": "https://site/a\"b"})");
    Draxen::Const::BuildSetting::ReadFile();
    press("OnClickOpenVideoPlayerPanel");
    Play(3);
    EXPECT_EQ(Lua<std::string>("notedCalls['dz.global.ui.video_player:onPlayVideo'].video.videoPath"), "https://site/a\"b");
}

TEST_ALONE(FreeWalkTest, TheStopwatchPausesAndResets)
{
    panel = AppFacade::freewalkManager->OpenHudPanel();
    Play(0.1);
    Tap("Timer/ButtonList/BeginButton");
    // 3725.1 is 3600 + 2 * 60 + 5.1, shown as 01:02:05. The 2 seconds of the pause don't count,
    // but the one after RecoverButton does and leads to 01:02:06.
    ComponentAt<FreeWalkTimerCounter>(&panel->transform(), "Timer")->passTime = 3725.1f;
    Play(0.1);
    Tap("Timer/ButtonList/PauseButton");
    Play(2);
    EXPECT_EQ(Label("Timer/Time"), "01:02:05");
    EXPECT_FALSE(ComponentAt<Button>(&panel->transform(), "Timer/ButtonList/BeginButton")->interactable());
    Tap("Timer/ButtonList/RecoverButton");
    Play(1);
    EXPECT_EQ(Label("Timer/Time"), "01:02:06");
    Tap("Timer/ButtonList/ResetButton");
    EXPECT_EQ(Label("Timer/Time"), "00:00:00");
}
