/*
 * Brings the client to its first scene and steps it frame by frame. The constructor either takes
 * over a game that is already booted or prepares a new installation; `SetUp` then launches only in
 * the second case.
 */
#include "support/sample_game.h"

#include "app/boot/launch.h"
#include "host/assets/installation.h"
#include "host/device/preferences.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "programs/client/launcher_user.h"
#include "script/lua_utils.h"
#include "support/booted_game.h"

using namespace Draxen;

SampleGame::SampleGame()
{
    if (!OwnProcess::IsAlone()) throw std::logic_error("a test that boots the game is written with TEST_ALONE");
    std::filesystem::current_path(folder.path);
    HostPaths::Use("/proc/self/cwd");  // so a copy of the process can have the same paths, but files of its own
    if (BootedGame::isHere()) {
        BootedGame::TakeOver(folder.path);
        return;
    }
    Installation::Install(getenv("GAME_APPLICATION"));
    Preferences::UseMemory();
    TimeSource::UseFrames(Clock::UnixEpoch);
}

void SampleGame::SetUp()
{
    // Comes before the early return, so a game taken over has its site served too.
    LauncherUser::ServeSiteBeside(getenv("GAME_APPLICATION"));
    if (BootedGame::isHere()) return;
    Launch();
    ASSERT_TRUE(PlayUntil("dz and dz.me")) << "the game didn't reach its first scene";
}

void SampleGame::Play(double seconds)
{
    // A started frame counts in full: 0.05 seconds are two steps of 1/30.
    for (double time = 0; time < seconds; time += FRAME) FrameLoop::Step(FRAME);
}

bool SampleGame::PlayUntil(std::string_view condition)
{
    // The double `not` turns any Lua value into a boolean, and the parentheses keep an `and` or
    // `or` together.
    const std::string test = "not not (" + std::string(condition) + ")";
    for (double time = 0; time < 60; time += FRAME) {
        FrameLoop::Step(FRAME);
        LauncherUser::AnswerBox();
        // The first check keeps the expression from running before the scripts are ready.
        if (LuaUtils::initialized() && Lua<bool>(test)) return true;
    }
    return false;
}
