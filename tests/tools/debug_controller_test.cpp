#include "tools/qa/debug_controller.h"

#include "core/game_log.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/object/event.h"
#include "host/object/json.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;
using Draxen::Utility::DebugController;
using DZ::Utils::GameLog;

TEST(DebugController, KeepsTheLogForAShareOfThePlayers)
{
    const CapturedLog log;
    EXPECT_FALSE(DebugController::SetDebugLevelGlobal(0));
    GameLog::Error("unheard");
    EXPECT_TRUE(DebugController::SetDebugLevelGlobal(100));
    GameLog::Error("heard");
    EXPECT_EQ(log.Count(LogType::Error), 1);

    std::string lastStack;
    const int listener = Log::received().Add([&](std::string_view, std::string_view stack, LogType) { lastStack = stack; });
    DebugController::SetDebugLevelGlobal(0);
    DebugController::SetDebugLevel(2);  // brings the log back
    GameLog::Error("traced");
    EXPECT_NE(lastStack, "");
    DebugController::SetDebugLevel(0);
    GameLog::Error("plain");
    EXPECT_EQ(lastStack, "");
    Log::received().Remove(listener);
}

TEST(DebugController, SwitchesTheReporters)
{
    const RunFolder folder;
    const std::string config = HostPaths::persistentDataPath() + "/cwConfig.json";  // for the next start
    DebugController::SetCrashWardenConfig(true, 20);
    EXPECT_EQ(Json::Parse(*ReadWholeFile(config)).Int("numLimit"), 20);
    DebugController::SetCrashWardenActive(false);
    EXPECT_TRUE(Json::Parse(*ReadWholeFile(config))["disabled"].AsBool());

    const char* const helper = "com.kerrow.qz31.LagWardenHelper";
    const int before = JavaHost::Count(helper, "stopLagWarden");
    for (const bool active : {true, true, false, false}) DebugController::SetLagWardenActive(active);
    EXPECT_EQ(JavaHost::Count(helper, "stopLagWarden"), before + 1);
}
