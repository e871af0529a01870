/*
 * Drives the one ClientWorld through a Lua state, a clock moved by hand and files kept in memory,
 * and reads the outcome from hooks, Lua globals and actors. Play moves the clock and calls Run,
 * which makes 15 logic frames a second. Scripts give places in units, while blocks, actors and
 * native entries use hundredths counted from the scene's lowest corner: with minPosY -10 a y of 1
 * becomes 1100. Directions divide a turn into 256, so 0 is along z and 64 along x. The world
 * outlives each test, so the fixture resets its hooks and stops it.
 */
#include "host/logic/client_world.h"

#include "host/logic/entries.h"
#include "host/scene/time.h"

#include <gtest/gtest.h>
#include <ctime>
#include <lua.hpp>

using namespace host;

namespace
{

// Both are global because the hooks are plain function pointers and their lambdas can't capture
// the fixture.
std::vector<uint32_t> frames;
std::map<std::string, std::string> files;

/// The library on a Lua state of its own, with the clock in the test's hand.
class LogicLibrary : public testing::Test
{
protected:
    LogicLibrary()
    {
        // The 90 seconds give the clock a start that can be recognised: without a server time set,
        // the world tells 90,000 milliseconds.
        TimeSource::UseFrames(Clock::UnixEpoch + 90 * Clock::TicksPerSecond);
        frames.clear();
        files.clear();
        world.hooks = {};
        // The buffer comes from malloc because freeFile is std::free; the two have to be changed
        // together. An unknown name returns null and leaves the size alone.
        world.hooks.readFile = [](const char* name, int32_t* size) -> void* {
            const auto file = files.find(name);
            if (file == files.end()) return nullptr;
            *size = static_cast<int32_t>(file->second.size());
            return std::memcpy(std::malloc(*size), file->second.data(), *size);
        };
        world.hooks.freeFile = &std::free;
        world.hooks.activate = [](uint32_t frame) { frames.push_back(frame); };
        Restart();
    }
    ~LogicLibrary()
    {
        world.Stop();
        lua_close(lua);
        TimeSource::UseMachine();
    }
    void Restart()
    {
        // The world was started on this state, so it is stopped before the state is closed. On the
        // first call, from the constructor, there is none yet.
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
        // Half a step is taken off the limit so that rounding in the sum can't add a step: 0.1 at
        // 0.02 makes five. A step as long as the whole time makes a single Run, which is how a
        // stall is played.
        for (double t = 0; t < seconds - step / 2; t += step) {
            TimeSource::Advance(step);
            world.Run();
        }
    }

    void Script(const char* text)
    {
        // A script error fails the test but doesn't end it; the lines after the call still run.
        if (luaL_dostring(lua, text)) ADD_FAILURE() << lua_tostring(lua, -1);
    }
    double Global(const char* name)
    {
        lua_getglobal(lua, name);
        // A global that is unset or no number reads as 0, so an expected 0 doesn't prove that the
        // script set it.
        const double value = lua_tonumber(lua, -1);
        lua_pop(lua, 1);
        return value;
    }
    template <class F>
    static F* Entry(const char* name, F*)
    {
        // The second parameter serves only to deduce the type, so callers pass a null pointer cast
        // to the signature. The cast checks nothing: a signature that differs from the real
        // function would corrupt the call.
        return reinterpret_cast<F*>(FindEntry(name));
    }

    ClientWorld& world = ClientWorld::Get();
    lua_State* lua = nullptr;
};

}

TEST_F(LogicLibrary, RunsFifteenFramesASecondThroughRestarts)
{
    for (int start = 0; start < 3; ++start) {
        frames.clear();
        // 10 seconds at 15 frames are 150, and the next is due only at 10.07, so one clock step
        // more or less doesn't matter. Numbering starts at 1 again after each restart.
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
    // One Run after 5 seconds has 75 frames due but makes 15, a second's worth. The next 1.04
    // seconds add 15 and no more, so the other 60 are dropped, not postponed.
    Play(5, 5);
    EXPECT_EQ(frames.size(), 15u);
    Play(1.04);
    EXPECT_EQ(frames.size(), 15u + 15);
}

TEST_F(LogicLibrary, TellsTheServerTime)
{
    EXPECT_EQ(world.ServerTime(), 90'000u);
    world.SetServerTime(1'700'000'000'000);
    Play(2, 1);
    EXPECT_EQ(world.ServerTime(), 1'700'000'002'000u);
}

TEST_F(LogicLibrary, ActorsWalkTheirWayAndArrive)
{
    // Static, since the hooks and Lua functions below reach them without a capture.
    static ActorBlock block;
    static std::vector<int> flags;
    flags.clear();
    world.hooks.activate = [](uint32_t) { flags.push_back(block.set_pos_flag); };
    Script(R"(
        id, x, y, z = world.EnterScene("field")
        world.CreateActor(10000, 0, 0, 0, 90)
        world.SetSpeed(10000, 3)
        arrived = 0
        function world.onArrive(id) arrived, doingThen = arrived + id, doing() end)");
    lua_register(lua, "doing", [](lua_State* L) {
        lua_pushinteger(L, block.doing_type);
        return 1;
    });
    EXPECT_EQ(Global("id"), SceneHash("field"));
    EXPECT_EQ(Global("y"), -50);

    // Fills the block with a value that no field is expected to have, so that the checks below
    // show what Attach itself writes.
    std::memset(&block, 255, sizeof block);
    EXPECT_FALSE(world.Find(10001));
    world.Find(10000)->Attach(&block);
    // No file describes this scene, so it gets default bounds: x 0 lies 32 units from the corner
    // and y 0 lies 50 above it, hence 3200 and 5000. The yaw of 90 degrees is 90 / 360 * 256 = 64.
    EXPECT_EQ(block.x, 3200);
    EXPECT_EQ(block.y, 5000);
    EXPECT_EQ(block.dir, 64);
    EXPECT_EQ(block.doing_type, DoingStand);
    EXPECT_EQ(block.set_pos_flag, 2);
    Play(0.23);
    // Attach leaves the flag at 2, but by the time the activate hook runs it is 0 again; 0.23
    // seconds hold three frames.
    EXPECT_EQ(flags, (std::vector<int>{0, 0, 0}));  // placed, and left alone
    lua_register(lua, "attach", [](lua_State*) {
        ClientWorld::Get().Find(10000)->Attach(&block);
        return 0;
    });
    Script("function world.onFrame() attach() world.onFrame = nil end");
    Play(0.1);
    EXPECT_EQ(std::ranges::max(flags), 0) << "also by a script of the frame";

    flags.clear();
    // Two legs of 3 units at speed 3 take 2 seconds, or 30 frames. After 1.5 seconds he is on the
    // second leg, heading along z with direction 0; after 2.1 he has arrived.
    Script("world.Walk(10000, {{x = 3, y = 0, z = 0}, {x = 3, y = 0, z = 3}})");
    Play(1.5);
    EXPECT_EQ(block.doing_type, DoingRun);
    EXPECT_EQ(block.dir, 0);
    EXPECT_EQ(Global("arrived"), 0);
    Play(0.6);
    EXPECT_EQ(Global("arrived"), 10000);
    EXPECT_EQ(Global("doingThen"), DoingStand) << "or who mounts on arrival would ride on the spot";
    Script("x, y, z, yaw = world.Where(10000)");
    EXPECT_EQ(Vector3(Global("x"), Global("y"), Global("z")), Vector3(3, 0, 3));
    EXPECT_EQ(Global("yaw"), 0);
    EXPECT_EQ(block.x, 3500);
    EXPECT_EQ(block.z, 3500);
    EXPECT_EQ(block.doing_type, DoingStand);
    EXPECT_EQ(std::count(flags.begin(), flags.end(), 1), 30);  // the frames of the way; he stands at its end

    Script("world.Walk(10000, {{x = 9, y = 0, z = 3}})");
    Play(0.2);
    Script("world.Place(10000, 3, 0, 3, 0)");
    EXPECT_EQ(block.doing_type, DoingStand) << "at once, as scripts may seat him in the same frame";

    world.Find(10000)->Detach();
    Script("world.Place(10000, 1, 0, 1, 0)");
    Play(0.1);
    // x 1 would be 3300 in the block, so the old 3500 shows that a detached block is no longer
    // written.
    EXPECT_EQ(block.x, 3500);
}

TEST_F(LogicLibrary, ThePlayerFollowsTheStickUpToAWall)
{
    static int control = 0;
    world.hooks.logicControl = [](int32_t on) { control = on; };
    // Numbers are accepted as text too, as in the first count and minPosY. The first box spans x
    // 19 to 21 and z 6 to 14, the second x 15 to 45 and z 39 to 41.
    files["/walled/info.json"] = R"({"regionXCount": "1", "regionZCount": 1, "regionXSize": 64, "regionZSize": 64,
                                    "minPosX": 0, "minPosY": "-10", "minPosZ": 0})";
    files["/walled/scene.json"] = R"([{"shape": "plane", "y": 1}, {"shape": "box", "at": [20, 1, 10], "size": [2, 3, 8]},
                                    {"shape": "box", "at": [30, 1, 40], "size": [30, 3, 2]}])";
    Script(R"(
        world.EnterScene("walled")
        world.CreateActor(10000, 10, 3, 10, 0)  -- falls onto its feet
        world.SetMainActor(10000)
        blocked = 0
        function world.onBlocked(id) blocked = blocked + 1 end)");
    EXPECT_EQ(control, 1);
    const auto move = Entry("setPlayerJoystickDirAndDirectlyMove", (void (*)(int, int, int, int, int, int, int, int)) nullptr);
    const auto hold = Entry("playerGoDirection", (void (*)(int, int)) nullptr);
    const Actor& player = *world.MainActor();

    // The second number is a length in frames: 15 make one second, so he gets from 1000 to 1500
    // and then stands for the rest of the two seconds.
    hold(64, 15);  // along x at 5 units a second
    Play(2);
    EXPECT_NEAR(player.position.x, 1500, 1);
    // This order has no length of its own. Three frames of a third of a unit bring him to 1600,
    // then a hold of 0 frames ends it.
    move(64, -1, 2500, 1100, 1000, 0, 0, 1);
    Play(0.2);
    hold(64, 0);
    Play(1);
    EXPECT_NEAR(player.position.x, 1600, 1);
    move(64, -1, 2500, 1100, 1000, 0, 0, 1);
    Play(3);
    // The target lies behind the wall, whose near side is at 1900. Steered by a direction he stops
    // in front of it, and pressing on for ten half seconds must not push him in.
    EXPECT_EQ(player.place().x, 1899);
    for (int i = 0; i < 10; ++i) {
        hold(64, 15);
        Play(0.5);
    }
    EXPECT_EQ(player.place().x, 1899);
    EXPECT_EQ(player.place().y, 1100);
    EXPECT_EQ(player.position.z, 1000);

    // 128 of 256 halves the speed of 5 units, so one second covers 250 of the 1000 hundredths to
    // the target.
    move(0, -1, 1899, 1100, 2000, 128, 0, 1);  // half the speed, on to the target
    Play(1.01);
    EXPECT_NEAR(player.position.z, 1250, 20);
    move(-1, -1, 0, 0, 0, 0, 0, 0);
    const float z = player.position.z;
    Play(0.5);
    EXPECT_EQ(player.position.z, z);
    hold(0, 15);
    move(-1, -1, 0, 0, 0, 0, 0, 0);
    Play(0.1);
    EXPECT_GT(player.position.z, z) << "the stick was let go before the next frame";
    hold(0, 0);
    for (const char* up : {"world.SetDoing(10000, 3)", "world.SetDoing(10000, 5)"}) {
        Script(up);
        const int before = player.dir;
        // The target is 4 units up but just hundredths away to the side, too little to turn him.
        // Back in state 1 he is part of the way down after half a second and on the ground at 1100
        // after a whole one.
        move(-1, -1, 1897, 1500, player.place().z + 1, 0, 0, 1);
        Play(1);
        EXPECT_EQ(player.place().y, 1500);
        EXPECT_EQ(player.dir, before) << "straight up he looks where he did";
        Script("world.SetDoing(10000, 1)");
        Play(0.5);
        EXPECT_NEAR(player.place().y, 1360, 40) << "whoever stops flying or swimming falls";
        Play(0.5);
        EXPECT_EQ(player.place().y, 1100);
    }
    EXPECT_EQ(Global("blocked"), 0);  // the stick is no concern of the scripts
    // A scripted walk into the wall, unlike the stick, is reported to onBlocked, and once rather
    // than in each frame.
    Script("world.Place(10000, 15, 1, 10) world.Walk(10000, {{x = 25, y = 1, z = 10}})");
    Play(2);
    EXPECT_EQ(Global("blocked"), 1);

    Script(R"(
        local way = {}
        for i = 1, 200000 do way[i] = {x = 15, y = 1, z = 11} end
        world.Place(10000, 15, 1, 10)
        world.Walk(10000, way))");
    const std::clock_t start = std::clock();
    Play(1);
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
    EXPECT_EQ(player.place().z, 1100);

    Script("world.Place(10000, 15, 1, 10, 0)");
    // With -1 as first direction he heads for the target itself and finds a way round, whereas
    // with 64 the wall held him.
    move(-1, -1, 2500, 1100, 1500, 0, 0, 1);  // past the wall's end, which he has to go round
    Play(4);
    EXPECT_EQ(player.place().x, 2500);
    EXPECT_EQ(player.place().z, 1500);
    Script("world.Place(10000, 17, 1, 37, 0)");
    move(-1, -1, 4550, 1100, 4300, 0, 0, 1);  // along a whole wall
    Play(9);
    EXPECT_EQ(player.place().x, 4550);
    EXPECT_EQ(player.place().z, 4300);
    Script("world.Place(10000, 30, 1, 37, 0)");
    move(-1, -1, 3040, 1100, 4300, 0, 0, 1);  // straight behind it
    Play(1.5);
    const Vector3 place = player.position;
    Play(0.5);
    EXPECT_EQ(player.position, place) << "he doesn't run on the spot";
    Script("world.Place(10000, 15, 1, 10, 0)");
    // 32 is halfway between z and x, and 60 frames are the full 4 seconds. The wall stops him in x
    // until he is past its end at z 14, so an x beyond 2100 means that he slid along it.
    hold(32, 60);
    Play(4);
    EXPECT_GT(player.place().x, 2100) << "slips along by the stick, too";
    Script("world.LeaveScene()");
    EXPECT_EQ(control, 0);
}

TEST_F(LogicLibrary, TheGroundHoldsWhoWalksFliesAndStandsOnIt)
{
    // The land is x and z from 0 to 40 with its top at 0; around it the sea bed is at -3 and the
    // water at 0. On it stand hills 2 high at x 6 to 8 and 26 to 38, a thin wall at x 12.2 to
    // 12.4, and a block with its roof at 4.
    files["/island/info.json"] = R"({"regionXCount": 1, "regionZCount": 1, "minPosX": 0, "minPosY": -10, "minPosZ": 0})";
    files["/island/scene.json"] = R"([{"shape": "plane", "y": -3}, {"shape": "water", "y": 0},
        {"shape": "box", "at": [20, -3, 20], "size": [40, 3, 40]},
        {"shape": "heightmap", "at": [7, 0, 20], "size": [2, 2, 8], "across": 1, "heights": [1]},
        {"shape": "heightmap", "at": [32, 0, 20], "size": [12, 2, 8], "across": 1, "heights": [1]},
        {"shape": "box", "at": [12.3, -2.5, 20], "size": [0.2, 5.5, 20]},
        {"shape": "box", "at": [5, 0, 5], "size": [4, 4, 4]}])";
    Script(R"(
        world.EnterScene("island")
        world.CreateActor(10000, 10, 0, 20, 0)
        world.SetMainActor(10000)
        function at() x, y, z = world.Where(10000) end)");
    const auto move = Entry("setPlayerJoystickDirAndDirectlyMove", (void (*)(int, int, int, int, int, int, int, int)) nullptr);
    const auto hold = Entry("playerGoDirection", (void (*)(int, int)) nullptr);
    const auto set =
        Entry("addOrChangeVoxelTerrain",
              (int (*)(int, const char*, float, float, float, const uint8_t*, int, int, int, int, int, int, int)) nullptr);
    const auto shape = [&](float height) {  // a garden of 20 by 20 about the thin wall, from 2 below the ground to 6 above it
        // Maps -2 to 6 onto 16 bits, low byte first: height 0 gives 2 / 8 * 65536 = 16384, the
        // bytes 0x00 and 0x40. The height has to stay below 6, where the value would no longer
        // fit.
        const auto level = static_cast<uint16_t>((height + 2) / 8 * 65536);
        const uint8_t heights[] = {uint8_t(level), uint8_t(level >> 8)};
        EXPECT_EQ(set(1, "home", 5, -2, 10, heights, 2, 1, 1, 40, 40, 800, 1), 0);
        Play(1);
        Script("at()");
    };

    for (const float height : {0.0f, 3.0f, -1.0f, 0.0f}) {
        shape(height);
        EXPECT_NEAR(Global("y"), std::max(height, 0.0f), 0.02) << "he stands on it, or on the pond that fills it";
    }
    // 30 frames would carry him 10 units, from 10 to 20, if the wall at 12.2 let him through.
    hold(64, 30);
    Play(2);
    Script("at()");
    EXPECT_NEAR(Global("x"), 12, 0.3) << "walls stay where the ground is a garden's, also thin ones with a foundation";
    Script("world.Place(10000, 10, 0, 20)");
    // 192 is the way back along x. He has to pass the place of the hill at 6 to 8, which the
    // garden's ground has replaced.
    hold(192, 45);
    Play(3);
    Script("at()");
    EXPECT_LT(Global("x"), 5) << "a hill doesn't";
    shape(3);
    for (const char* doing : {"1", "3", "5"}) {
        for (const float x : {10.0f, 30.0f}) {  // in the garden, and in a hill that stands on an island
            const float top = x == 10 ? 3 : 2;
            Script(("x = " + std::to_string(x) + " doing = " + doing).c_str());
            // Creating an id that exists puts the actor at the new place, and 10000 stays the main
            // actor through the rounds. Both begin at y -1, below the ground's top of 3 or 2.
            Script("for id = 10000, 10001 do world.CreateActor(id, x, -1, 20, 0) world.SetDoing(id, doing) end");
            Play(1);
            // at() overwrites x with the player's own, which is still the same because he was only
            // lifted. The walk below relies on that when it adds 2.
            Script("at() _, hidden = world.Where(10001)");
            EXPECT_NEAR(Global("y"), top, 0.02) << "the player is never left in the ground";
            EXPECT_NEAR(Global("hidden"), -1, 0.01) << "others may be hidden there";
            Script("world.Walk(10001, {{x = x + 2, y = 3, z = 20}})");
            Play(1);
            Script("x, y = world.Where(10001)");
            EXPECT_NEAR(Global("x"), x + 2, 0.01) << "until they set out";
            EXPECT_GT(Global("y"), top - 0.02);
        }
    }
    shape(0);
    Script("world.SetDoing(10000, 1)");

    Script("world.Place(10000, 5, 4, 5)");
    // 128 points against z. The roof ends 2 units away, which takes 0.4 seconds, so after 0.8 he
    // is in the air, still above 2, and a second later on the ground.
    hold(128, 15);  // off a roof
    Play(0.8);
    Script("at()");
    EXPECT_GT(Global("y"), 2);
    Play(1);
    Script("at()");
    EXPECT_NEAR(Global("y"), 0, 0.01);

    Script("world.Place(10000, 50, 0, 50) world.SetDoing(10000, 3)");
    // 900 is y -1, below the water at 0; the next target, at 500, is y -5 and also lies outside
    // the scene. In neither case may he go below the surface.
    move(64, -1, 5300, 900, 5000, 0, 0, 1);
    Play(1);
    Script("at()");
    EXPECT_NEAR(Global("y"), 0, 0.01) << "he takes off from the water's surface";
    Script("world.Place(10000, 2, 0, 20)");
    move(192, -1, -500, 500, 2000, 0, 0, 1);
    Play(2);
    Script("at()");
    EXPECT_GT(Global("y"), -0.01) << "nor does he sink at the edge of the scene";
    Script("world.Place(10000, 53, 0, 50)");
    // The scene is 64 wide. A target at 90 ends at 63.99, a hundredth inside it, and one at -20
    // ends at 0.
    for (const auto& [x, end] : {std::pair{9000, 63.99}, {-2000, 0.0}}) {
        move(64, -1, x, 1500, 5000, 0, 0, 1);
        Play(20);
        Script("at()");
        EXPECT_NEAR(Global("x"), end, 0.01);
    }
    Script("world.Walk(10000, {{x = 20, y = 5, z = 50}})");
    // 250 steps of 0.02 are 5 seconds, and the 20 units take 4. A release of the stick in each
    // step must not cancel the walk that the script began.
    for (int frame = 0; frame < 250; ++frame) {
        move(-1, -1, 0, 0, 0, 0, 0, 0);  // as the client does at rest
        Play(0.02);
    }
    Script("at()");
    EXPECT_NEAR(Global("x"), 20, 0.01);
}

TEST_F(LogicLibrary, WhoIsPutBeforeThinWallsStaysThereUntilHeComesAway)
{
    files["/room/info.json"] = R"({"regionXCount": 1, "regionZCount": 1, "minPosX": 0, "minPosY": -10, "minPosZ": 0})";
    // Two walls 0.2 thick meet in a corner whose inner sides are at x 20 and z 20. The gaps are
    // distances from both, small enough for him to touch the walls where he is put.
    files["/room/scene.json"] = R"([{"shape": "box", "at": [32, -3, 32], "size": [64, 3, 64]},
        {"shape": "box", "at": [19.9, -3, 23], "size": [0.2, 6, 6.4]}, {"shape": "box", "at": [23, -3, 19.9], "size": [6.4, 6, 0.2]}])";
    Script("world.EnterScene('room') function at() x, y, z = world.Where(10000) end");
    const auto hold = Entry("playerGoDirection", (void (*)(int, int)) nullptr);
    for (const float gap : {0.2f, 0.3f, 0.35f}) {
        Script(("gap = " + std::to_string(gap)).c_str());
        Script("world.CreateActor(10000, 20 + gap, 0, 20 + gap, 0) world.SetMainActor(10000)");
        Play(0.5);
        Script("at()");
        EXPECT_NEAR(Global("x"), 20 + gap, 0.01);
        EXPECT_NEAR(Global("y"), 0, 0.01) << "not on top of the wall";
        hold(32, 15);
        Play(1);
        Script("at()");
        EXPECT_GT(Global("x"), 22) << "out of the corner";
        Script("world.Place(10000, 20 + gap, 0, 23)");
        hold(192, 15);
        Play(1);
        Script("at()");
        EXPECT_GE(Global("x"), 20) << "not through the wall";
    }
    Script("world.EnterScene('room') world.Walk(10000, {{x = 1, y = 0, z = 1}})");
    // The extreme coordinates arrive during a walk. Nothing is compared afterwards; the frames
    // just have to run to their end.
    Entry("setPlayerWorldPos", (void (*)(int, int, int, int)) nullptr)(INT_MAX, 0, INT_MIN, 0);
    Play(0.5);
}

TEST_F(LogicLibrary, TheLowestHeightOfASceneIsGround)
{
    // The first scene has no scene.json at all, the second a plane at exactly its lowest height.
    // The distance is taken in both axes, and of the 5 units he could walk one is enough.
    files["/bare/info.json"] = R"({"regionXCount": 1, "regionZCount": 1, "minPosX": 0, "minPosY": 0, "minPosZ": 0})";
    files["/plane/info.json"] = files["/bare/info.json"];
    files["/plane/scene.json"] = R"([{"shape": "plane", "y": 0}])";
    for (const char* scene : {"bare", "plane"}) {
        Script(("world.EnterScene('" + std::string(scene) + "')").c_str());
        Script("world.CreateActor(10000, 20, 0, 20, 0) world.SetMainActor(10000)");
        Entry("playerGoDirection", (void (*)(int, int)) nullptr)(64, 15);
        Play(1);
        Script("x, y, z = world.Where(10000)");
        EXPECT_GT(std::hypot(Global("x") - 20, Global("z") - 20), 1) << scene;
    }
}

TEST_F(LogicLibrary, SurvivesFaultyScriptsAndScenes)
{
    std::vector<std::string> lines;
    world.recordedLines = &lines;
    // The first scene's text lacks its closing brace, and the second asks for a billion regions.
    // Each adds a line to the record, but neither raises an error in the script that enters it.
    files["/broken/info.json"] = R"({"regionXCount": 1)";
    files["/endless/info.json"] = R"({"regionXCount": 1e9, "regionZCount": 1, "minPosX": 0, "minPosY": 0, "minPosZ": 0})";
    Script(R"(
        function world.onFrame(n) if n == 2 then error("lost") end count = n end
        world.EnterScene("broken")
        world.EnterScene("endless")
        known = pcall(world.Walk, 5, {}) and 1 or 0)");
    EXPECT_EQ(lines.size(), 2u);
    EXPECT_EQ(Global("known"), 0);
    Play(0.3);
    // Frame 2 raises its error before it sets count, yet frames 3 and 4 still call the function.
    // 0.3 seconds hold four frames, and the error is the third line.
    EXPECT_EQ(Global("count"), 4);
    EXPECT_EQ(lines.size(), 3u);
    // The list is local and the world lives on, so the pointer has to be taken back before the
    // test ends.
    world.recordedLines = nullptr;
}

TEST_F(LogicLibrary, RefusesNumbersThatAreNoPlaceOrSpeed)
{
    // Actor 1 has to exist, or the calls below could fail for an unknown id instead of for their
    // numbers. They use luaL_dostring directly because Script would count the expected error as a
    // failure.
    ASSERT_EQ(luaL_dostring(lua, "world.CreateActor(1, 0, 0, 0)"), 0);
    for (const char* script : {"world.CreateActor(0 / 0, 0, 0, 0)", "world.Place(1, 2^31 - 1, 0, 0)", "world.SetSpeed(1, 1 / 0)",
                               "world.Walk(1, {{x = 0 / 0, y = 0, z = 0}})", "world.SetServerTime(-1)"}) {
        ASSERT_NE(luaL_dostring(lua, script), 0) << script;
        EXPECT_NE(std::string_view(lua_tostring(lua, -1)).find("is not between"), std::string_view::npos) << script;
    }
}
