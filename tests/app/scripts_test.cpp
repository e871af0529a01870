/*
 * Runs script code in the sample game to check that scripts can register timers and update
 * components, and that wrong arguments reach them as errors they can catch.
 */
#include "support/sample_game.h"

using namespace Draxen;

TEST_ALONE(SampleGame, ScriptsHaveTimersAndTheUpdatesOfTheManagers)
{
    // The loop comes every 50 ms and cancels itself at the third call; without that it would fire
    // about eight times before the 400 ms are over.
    Run(R"(
        ticks, fired = Draxen.Manager.TickManager, 0
        cancel = ticks.Register(function() fired = fired + 1 if fired == 3 then cancel() end end, 50, 0)
        ticks.Register(function() isOver = true end, 400, 1))");
    ASSERT_TRUE(PlayUntil("isOver"));
    EXPECT_EQ(Lua<int>("fired"), 3);
    EXPECT_FALSE(Lua<bool>("(pcall(ticks.Register, print, -1, 0))"));

    // A disabled bone handler follows its target only while it is registered.
    Run(R"(
        target, bone = Host.GameObject.Create("target").transform, Host.GameObject.Create("bone"):AddComponent("Draxen.Timeline.BoneHandler")
        bone.target, bone.enabled = target, false
        updates = Draxen.AppFacade.animationUpdateBehaviourManager
        updates:Register(bone)
        target.position = Vector3(1, 2, 3))");
    EXPECT_TRUE(PlayUntil("bone.transform.position.y == 2"));
    Run("updates:UnRegister(bone)");
    // A transform has no common update, so it is refused.
    EXPECT_FALSE(Lua<bool>("(pcall(updates.Register, updates, target))"));
}
