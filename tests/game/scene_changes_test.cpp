/*
 * Plays random mixtures of scene changes, cutscenes, timelines, guests and teleports in a booted
 * game and checks that they leave nothing behind. The fixture loads a Lua driver into the global
 * game, which makes the moves and gathers faults. The C++ side first records how an undisturbed
 * visit to each scene looks, then for each seed makes moves with random frames between them, stops
 * everything and compares. A second test removes a person after his scene has been left.
 */
#include "cutscene/cutscene_manager.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "support/sample_game.h"

#include <random>

using namespace Draxen;

namespace
{

/// Scenes change, cutscenes and small timelines play, and people come and go in any order, also from each other's callbacks.
class SceneChanges : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run("tour.takeOrder() scene = require 'game.scene'");
        // The script below takes scene.name as the scene both subjects are already in, so it may
        // only run once a scene is shown; otherwise the first leaveScene would count as a fault.
        ASSERT_TRUE(PlayUntil("scene.isShown()"));
        // The weights of the moves add up to 19, the range of pick, and must go on doing so: a 5
        // loses 4 to the first move, and the 1 that is left drops below zero at the second, which
        // is made. With surprise at 2, two callbacks count it down to 1 and 0, and the third
        // clears it and makes a move. It is cleared first, so callbacks within that move start no
        // other unless surprise is set anew. Each subject remembers its scene, so entering twice
        // or leaving the wrong one is a fault.
        Run(R"lua(
            local actors, subjects, messages = require "game.actors", require "subjects", require "messages"
            local manager, pick = Draxen.AppFacade.cutsceneManager, math.random
            local cutscenes, timelines, surprise, wanted = {}, {}, nil, "meadow"
            game = {faults = {}}
            local function check(isFine, fault) if not isFine then game.faults[#game.faults + 1] = fault end end

            local moves  -- each with how often it is made
            function game.move()
                local chosen = pick(19)
                for _, move in ipairs(moves) do
                    chosen = chosen - move[1]
                    if chosen <= 0 then return move[2]() end
                end
            end
            --- One of the next callbacks makes a move.
            local function heard()
                if not surprise then return end
                surprise = surprise > 0 and surprise - 1 or nil
                if not surprise then game.move() end
            end
            local commands = {__index = function(_, name)
                local command = require("game.cutscene_commands")[name]
                return command and function(...)
                    local answer = command(...)
                    if name ~= "createEntityAndToplogo" then heard() end  -- its answer is awaited
                    return answer
                end
            end}
            messages.on("onTimelineEnd", 0, heard)
            messages.on("onTimelineDestroy", 1, heard)
            for _, name in ipairs {"first", "last"} do
                local inside = scene.name
                subjects.add(name, {
                    enterScene = function(data)
                        check(dz.me and not inside, name .. " enters " .. data.name .. " from " .. tostring(inside))
                        inside = data.name
                        heard()
                    end,
                    leaveScene = function(data)
                        check(dz.me and inside == data.name, name .. " leaves " .. data.name .. ", but is in " .. tostring(inside))
                        inside = nil
                        heard()
                    end})
            end

            local function latest(list) return list[math.max(#list - pick(0, 1), 1)] end
            moves = {
                {4, function()
                    for _ = 1, pick(3) do  -- who changes his mind
                        wanted = wanted == "meadow" and "valley" or "meadow"
                        scene.change(scene.find(wanted))
                    end
                end},
                {3, function()
                    if not (dz.me and dz.me.isDressed) or manager.playingCount > 2 then return end
                    local cutscene = manager:LoadCutscene(pick(2) == 1 and "Showcase" or "Arrival", setmetatable({}, commands))
                    cutscenes[#cutscenes + 1] = cutscene
                    cutscene:AsyncPreload(function() cutscene:Play() heard() end)
                end},
                {2, function() if #cutscenes > 0 then manager:DestroyCutscene(latest(cutscenes)) end end},
                {1, function() if #cutscenes > 0 then latest(cutscenes):SetSpeed(pick(0, 4)) end end},
                {2, function()
                    local timeline, actor = Draxen.Timeline.DynamicTimeline.New("walk"), dz.me
                    timelines[#timelines + 1] = timeline
                    if actor and actor.isDressed then timeline:AddAnimation(0, 1, actor.entity.modelView, game.wave, 0) end
                    timeline:AddEventTrack(0.2, heard)
                    timeline:RegisterEndAction(heard)
                    timeline:Play()
                end},
                {1, function() if dz.me then actors.Actor("Guest", Vector4(pick(9), 0, -12, 0), 1) end end},
                {3, function() if scene.isShown() then startRoutine(scene.teleport, Vector4(pick(9), 0, -9, 0)) end end},
                {3, function() surprise = pick(0, 12) end},
            }
            game.wave = Draxen.CommonInterface.LoadAsset("Character/10004/ani/10004_wave.FBX", Host.AnimationClip, "")

            --- Ends all that plays, and changes the scene.
            function game.stop()
                surprise = nil
                while manager.playingCount > 0 do manager:DestroyCutscene(manager.currentCutscene) end
                for _, timeline in ipairs(timelines) do timeline:Dispose() end
                for i = #actors.everyone, 1, -1 do
                    if actors.everyone[i].name == "Guest" then actors.everyone[i]:remove() end
                end
                cutscenes, timelines = {}, {}
                moves[1][2]()
            end
            --- What is like this in each of its visits.
            function game.state()
                local lines = {wanted, scene.name, #actors.everyone .. " people"}
                for _, actor in ipairs(actors.everyone) do
                    local body = actor.entity.modelView.skeletonView.skeletonRoot
                    lines[#lines + 1] = actor.name .. (body.gameObject.activeInHierarchy and " shows" or " is hidden")
                end
                lines[#lines + 1] = "fov " .. math.floor(Draxen.Manager.CameraManager.worldCamera.fieldOfView + 0.5)
                return table.concat(lines, ", ")
            end)lua");
    }
};

TEST_ALONE(SceneChanges, TheLastOneComesWhateverPlaysAndAllIsAsBefore)
{
    // Counted with no scene entered, and after some time for routines that are still ending, so
    // that the numbers at the start and at the end can be compared.
    const auto routinesBetweenScenes = [] {
        Run("scene.leave()");
        Play(5);
        return Lua<int>("countRoutines()");
    };
    const int routines = routinesBetweenScenes();
    std::map<std::string, std::string> states;
    // The meadow comes last because the driver starts with wanted at "meadow": its first change of
    // mind then really leads to another scene.
    for (const char* name : {"valley", "meadow"}) {
        Run(std::string("scene.change(scene.find '") + name + "')");
        ASSERT_TRUE(PlayUntil("scene.isShown()"));
        Play(1);
        // The state begins with wanted, which no move has touched yet, so it reads "meadow, " in
        // the valley too. The literal has 9 bytes with its terminator, so 8 characters are cut off
        // and the scene's own name comes first.
        states[name] = Lua<std::string>("game.state()").substr(sizeof("meadow, ") - 1);
    }
    for (unsigned seed = 4; seed <= 7; ++seed) {  // the first two bring levels that overtake each other
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        // The Lua side picks the moves and the C++ side the frames, each with its own generator;
        // both start from the seed, so a failing one can be tried again.
        Run("math.randomseed(" + std::to_string(seed) + ")");
        for (int step = 0; step < 15; ++step) {
            Run("game.move()");
            // Between two moves pass 0 to 7 frames, and about one in eight of them is a long one
            // of 0.4. With 0 frames the next move meets the last one before anything could go on.
            for (size_t frames = random() % 8; frames > 0; --frames) FrameLoop::Step(random() % 8 ? FRAME : 0.4f);
        }
        // This clears surprise before it destroys anything, since the callbacks of the destruction
        // would otherwise make new moves. Its last act is one more scene change, which has to
        // succeed with nothing else playing.
        Run("game.stop()");
        ASSERT_TRUE(PlayUntil("scene.isShown()")) << "the curtain stays closed";
        Play(0.3);
        const auto name = Lua<std::string>("scene.name");
        EXPECT_EQ(Scenes::active().name, name);
        // The name stands where the state has wanted, so this also proves that the scene asked for
        // last is the one that came.
        EXPECT_EQ(Lua<std::string>("game.state()"), name + ", " + states[name]);
        ASSERT_EQ(Lua<std::string>("table.concat(game.faults, '; ')"), "");
        // The EXPECTs above let the test run on; this ends it, so that the next seed doesn't start
        // from a state that is already wrong.
        ASSERT_FALSE(HasFailure());
    }
    EXPECT_EQ(routinesBetweenScenes(), routines);
}

TEST_ALONE(SampleGame, WhoeverLeftWithHisSceneTakesNobodyOfTheNextOneWithHim)
{
    // The global keeps hold of the actor beyond the change, so that his removal can come after the
    // next scene is shown.
    Run("mira = require('game.actors').everyone[2] require('game.scene').change(101)");
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    Run("mira:remove()");
    // Where is called through pcall, which turns an error into false. The id must still lead to
    // somebody after the late removal, namely to the one who got it in the new scene.
    EXPECT_TRUE(Lua<bool>("pcall(world.Where, mira.id)")) << "another has his id now";
}

}
