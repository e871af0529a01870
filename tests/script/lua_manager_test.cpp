/*
 * Takes the script manager through its life: start, calls from both sides, application events, a
 * failing shutdown with a restart, and garbage collection. Each test calls Start() itself, because
 * before that the manager only answers with defaults. Errors surface in two ways here: a failing
 * DoString throws, while a failing CallFunction ends in the log.
 */
#include "app/lua_manager.h"

#include "host/device/screen_info.h"
#include "host/scene/time.h"
#include "script/lua_exception.h"
#include "script/lua_looper.h"
#include "script/lua_table.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"

using namespace Draxen;

struct LuaManagerTest : testing::Test, RunningScripts {};

TEST_F(LuaManagerTest, ScriptsStartOnceAndAnswerCalls)
{
    EXPECT_FALSE(scripts->InvokeFunction<bool>("main"));
    scripts->SetLanguage("en");
    // The ratio 1500 / 1000 lies exactly on 1.5, and ENGINE_PAD is still expected to be false
    // there. Size and language are set before Start().
    ScreenInfo::width = 1500, ScreenInfo::height = 1000;
    Start();
    EXPECT_FALSE(scripts->DoString<bool>("starts = 1 return ENGINE_PAD"));  // exactly 1.5
    EXPECT_TRUE(scripts->DoString<bool>("return DZ_RELEASE and ENGINE_ANDROID and not FREE_WALK"));
    // The global set two lines above is still 1 afterwards, so signing leaves the running virtual
    // machine and its globals in place.
    LuaUtils::SignLuaScriptAsInited();
    EXPECT_EQ(scripts->DoString<int>("return starts"), 1);

    scripts->DoString("dz = {cmd = {}} function dz.cmd.add(a, b) return a + b end function dz.cmd.fail() error('no door') end");
    EXPECT_EQ(scripts->InvokeFunction<int>("dz.cmd.add", 2, 3), 5);
    scripts->DoString("function dz.cmd.changeScene(...) scene = ... end");
    // The client call ends in the script function dz.cmd.changeScene, which stores its argument 5
    // in a global.
    AppFacade::instance().ChangeScene(5);
    EXPECT_EQ(scripts->DoString<int>("return scene"), 5);
    const CapturedLog log;
    EXPECT_FALSE(scripts->InvokeFunction<bool>("dz.cmd.missing"));
    EXPECT_EQ(log.Count(LogType::Warning, "Lua function dz.cmd.missing not exists"), 1);
    scripts->CallFunction("dz.cmd.fail");
    EXPECT_EQ(log.Count(LogType::Exception, "no door"), 1);
    EXPECT_THROW(scripts->DoString("error('thrown')"), LuaException);
    scripts->AddSearchPath("data");
    EXPECT_TRUE(scripts->DoString<bool>("return require('quality_levels').high ~= nil"));
    scripts->OpenLuaSocket();
    EXPECT_EQ(scripts->DoString<std::string>("return require('mime.core').b64('hat')"), "aGF0");
}

TEST_F(LuaManagerTest, ApplicationEventsAreMessages)
{
    Start();
    // One handler per id records which message arrived: pausing gives 16, resuming 15, gaining
    // focus 17, losing it 18 and quitting 19.
    scripts->DoString("log = '' for id = 15, 19 do onMessage(id, 0, function() log = log .. id .. ' ' end) end");
    scripts->OnAppPause(true);
    scripts->OnAppPause(false);
    scripts->OnFocus(true);
    scripts->OnFocus(false);
    scripts->OnQuitGame();
    EXPECT_EQ(scripts->DoString<std::string>("return log"), "16 15 17 18 19 ");
}

TEST_F(LuaManagerTest, ARestartSurvivesAFailingClose)
{
    Start();
    const auto looper = holder->GetComponent<LuaLooper>();
    scripts->DoString("function close() error('still busy') end");
    const CapturedLog log;
    // The error in the script's close() is logged and does not stop the shutdown; a second
    // Destroy() is harmless.
    scripts->Destroy();
    EXPECT_EQ(log.Count(LogType::Exception, "still busy"), 1);
    EXPECT_FALSE(LuaUtils::initialized());
    scripts->Destroy();

    core->Destroy();
    Start();
    EXPECT_TRUE(LuaUtils::initialized());
    // The restart takes over the looper already on the holder instead of adding a second one,
    // which would raise the beats twice.
    EXPECT_EQ(holder->GetComponent<LuaLooper>(), looper);
}

TEST_F(LuaManagerTest, GarbageInSteps)
{
    Start();
    const auto used = [&] { return scripts->LuaGC(3, 0); };
    // The script stops the automatic collector last, so a later drop in memory can only come from
    // the manager.
    const char* litter = "for i = 1, 20000 do local t = {i} end collectgarbage('stop')";
    scripts->DoString(litter);
    scripts->SetGCConfig(true, 0, 2);  // no step, so all at once
    int before = used();
    scripts->DoGC();
    EXPECT_LT(used(), before);

    // With a step size set, DoGC() frees nothing at once. The update at an unchanged time does
    // nothing either; only after the clock has moved 2.5, past the configured 2, does an update
    // collect.
    scripts->SetGCConfig(true, 1000000, 2);
    scripts->DoString(litter);
    before = used();
    scripts->DoGC();
    scripts->CommonUpdate();
    EXPECT_EQ(used(), before);
    Time::time += 2.5f;
    scripts->CommonUpdate();
    EXPECT_LT(used(), before);
}
