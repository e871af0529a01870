/*
 * Runs the logic library on a clock that moves only when a test advances it, and checks its frame
 * rate, its answer to a stall and its server time. The activate hook adds each frame's number to
 * frames, and Play alternates a step of the clock with one Run, so the tests can count what a
 * stretch of time produced.
 */
#include "host/logic/client_world.h"

#include "host/logic/entries.h"
#include "host/scene/time.h"

#include <gtest/gtest.h>
#include <lua.hpp>

using namespace host;

namespace
{

std::vector<uint32_t> frames;

/// The library on a Lua state of its own, with the clock in the test's hand.
class LogicLibrary : public testing::Test
{
protected:
    LogicLibrary()
    {
        TimeSource::UseFrames(Clock::UnixEpoch + 90 * Clock::TicksPerSecond);
        frames.clear();
        world.hooks = {};
        world.hooks.activate = [](uint32_t frame) { frames.push_back(frame); };
        Restart();
    }
    ~LogicLibrary()
    {
        // Stop comes before lua_close, as the library runs on that state.
        world.Stop();
        lua_close(lua);
        TimeSource::UseMachine();
    }
    void Restart()
    {
        if (lua) {
            world.Stop();
            lua_close(lua);
        }
        lua = luaL_newstate();
        luaL_openlibs(lua);
        ASSERT_TRUE(world.Start(lua));
    }
    void Play(double seconds, double step = 0.02)
    {
        // Half a step of slack keeps rounding in the summed t from adding a step: Play(1) makes
        // 50.
        for (double t = 0; t < seconds - step / 2; t += step) {
            TimeSource::Advance(step);
            world.Run();
        }
    }

    ClientWorld& world = ClientWorld::Get();
    lua_State* lua = nullptr;
};

}

TEST_F(LogicLibrary, RunsFifteenFramesASecondThroughRestarts)
{
    for (int start = 0; start < 3; ++start) {
        frames.clear();
        Play(10.01);
        EXPECT_EQ(frames.size(), 150u);
        EXPECT_EQ(frames.front(), 1u);
        EXPECT_EQ(frames.back(), 150u);
        Restart();
    }
    world.Stop();
    frames.clear();
    Play(1);
    EXPECT_TRUE(frames.empty());
    EXPECT_FALSE(world.Start(nullptr));
}

TEST_F(LogicLibrary, DropsWhatAStallLeaves)
{
    // One step of 5 seconds is worth 75 frames, but only 3 are made up and the others forgotten,
    // so the next second brings its usual 15.
    Play(5, 5);
    EXPECT_EQ(frames.size(), 3u);
    Play(1.04);
    EXPECT_EQ(frames.size(), 3u + 15);
}

TEST_F(LogicLibrary, TellsTheServerTime)
{
    EXPECT_EQ(world.ServerTime(), 90'000u);
    world.SetServerTime(1'700'000'000'000);
    Play(2, 1);
    EXPECT_EQ(world.ServerTime(), 1'700'000'002'000u);
}
