/*
 * Drives effect generators through Lua scripts and played frames, and checks that the end of an
 * effect is reported once however it comes about. One test changes the list of running effects
 * from script callbacks within a single frame. The other lets seeded random scripts, cache clears,
 * model changes and scene changes work on it for 900 frames, then waits until nothing is
 * outstanding and looks for leftovers.
 */
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "character/animation/footsteps_manager.h"
#include "host/scene/scenes.h"
#include "render/postprocess/post_process_volume.h"
#include "resources/caches/effect_cache.h"
#include "support/effect_game.h"

#include <random>

using namespace Draxen;

namespace
{

// Taken before the random run and again after its clean-up, so that a volume left behind shows as
// a higher count.
size_t VolumeCount()
{
    std::vector<Ref<PostProcessing::PostProcessVolume>> volumes;
    FindAll(volumes, true);
    return volumes.size();
}

}

TEST_ALONE(EffectGame, ScriptsMayChangeTheListWhileItIsWalked)
{
    // The guid serves as the key too, which is how the script below can stop "9002" by name.
    const auto lasting = [&](int guid, double seconds) {
        return Start(EffectDescription("meadow/frost").Set(Slot::effectGuid, guid).Set(Slot::duration, seconds),
                     std::to_string(guid));
    };
    const auto first = lasting(9001, 10);
    // Its handler is set only by the script below, so the callback has to come during the one
    // played frame: nothing else stops 9002.
    Start(EffectDescription("meadow/frost").Set(Slot::delay, -1).Set(Slot::luaCallback, 1));
    const auto stopped = lasting(9002, 10), last = lasting(9003, 10);
    // Both run out within the frame. The end of 9004 also stops 9005, which is due itself, and
    // that must still make one report.
    lasting(9004, 0.001);
    lasting(9005, 0.001);
    Run(R"(
        local player = dz.me.entity
        player.actionEffectLoaded = function()
            player:StopEffect("9002", true)
            effects.play(player, "frost", {duration = 10})
        end
        function effects.onEnd(guid)
            if guid == 9004 then player:StopEffect("9005", true) end
        end)");
    Play(FRAME);
    // The effects around the stopped one lose exactly one frame each, so neither is skipped or
    // counted twice.
    EXPECT_NEAR(first->durationTime, 10 - FRAME, 0.001f);
    EXPECT_EQ(last->durationTime, first->durationTime);
    EXPECT_TRUE(stopped->hasEnded());
    for (const int guid : {9002, 9004, 9005}) EXPECT_EQ(Reports(guid), 1) << guid;
    // Six were started, three ended and the handler added one frost: 6 - 3 + 1 = 4.
    EXPECT_EQ(generator->GetAllEffects().size(), 4u);
}

TEST_ALONE(EffectGame, EveryEffectOfALongRandomRunEndsOnce)
{
    // Seeds both the C++ and the Lua generator, and is printed so that a failing run can be
    // repeated.
    const auto seed = static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed());
    std::cout << "random run with seed " << seed << "\n";
    std::mt19937 random(seed);
    const size_t volumes = VolumeCount();
    // Of 20 choices 11 play, 3 stop by name and 4 by id; 19 adds an actor while there are fewer
    // than 8, and otherwise removes one as 20 does. Loading callbacks and ends call act from
    // within itself, so depth allows at most three nested calls.
    Run("math.randomseed(" + std::to_string(seed) + R"()
        local actors, pick = require "game.actors", math.random
        local names = {"spark", "greeting", "embers", "frost", "eclipse"}
        local function anyone()
            local actor = actors.everyone[pick(math.max(#actors.everyone, 1))]
            return actor and actor.entity and actor
        end
        local depth = 0
        local function act()
            local actor, choice, name = anyone(), pick(20), names[pick(#names)]
            if not actor or not dz.me or depth > 2 or effects.isOver then return end
            depth = depth + 1
            local entity = actor.entity
            if choice <= 11 then
                entity.actionEffectLoaded = effects.act
                effects.play(entity, name, {delay = pick(0, 2) * 0.1, duration = pick(name == "embers" and 1 or 0, 5) * 0.2,
                    skillType = pick(0, 2), luaCallback = pick(4) == 1, createNewInstance = pick(6) == 1,
                    freezeWithAnimator = pick(2) == 1}, anyone() and dz.me.entity.positionAgent)
            elseif choice <= 14 then
                entity:StopEffect(name, pick(2) == 1)
            elseif choice <= 18 then
                entity:StopEffectById(pick(30), pick(2) == 1)
            elseif choice == 19 and #actors.everyone < 8 then
                actors.Actor("Extra", Vector4(pick(-5, 5), 0, -16, 0), 1)
            elseif actor ~= dz.me and not actor.isLeaving then
                actor.isLeaving = true
                actor:remove()
            end
            depth = depth - 1
        end
        effects.act = act
        function effects.onEnd() if pick(3) == 1 then act() end end
        Draxen.AppFacade.effectManager:InitMaxSkillEffect(4, 3, false))");

    for (int frame = 1; frame <= 900; ++frame) {
        Run("for i = 1, 3 do effects.act() end");
        // Either may be missing around a scene change, so the cases below check the owner.
        const auto player = AppFacade::me();
        const auto owner = player ? player->GetEffectGenerator() : nullptr;
        switch (random() % 40) {
            case 0: Load::EffectCache::Instance().Clear(true); break;  // the next loads come late
            case 1: AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_ASYNC_INSTANTIATE, random() % 2); break;
            case 2: Run("if dz.me then dz.me:dress {hair = math.random(2)} end"); break;
            case 3: owner ? void(owner->FrameFreeze(0.2f)) : void(); break;
            case 4: owner ? owner->OnChangeModelBegin() : void(); break;
            case 5: owner ? owner->OnChangeModelEnd() : void(); break;
        }
        // Set before the last scene change, so that ends reported from here on start nothing new
        // and the outstanding count can fall to 0.
        if (frame == 900)
            Run("effects.isOver = true for _, actor in ipairs(require('game.actors').everyone) do actor.greeting = nil end");
        if (frame % 300 == 0) Run("local scene = require 'game.scene' scene.change(scene.id)");
        Play(FRAME);
    }
    ASSERT_TRUE(PlayUntil("dz.me and effects.outstanding == 0")) << Lua<int>("effects.outstanding");

    // Guards against a run that passes because it hardly played anything.
    EXPECT_GT(Lua<int>("#reports"), 500);
    // Gives the first guid whose count isn't 1, so a failure names the effect; 0 stands for none.
    EXPECT_EQ(Lua<int>("(function() for guid, count in pairs(reports) do if count ~= 1 then return guid end end return 0 end)()"),
              0);
    EXPECT_EQ(AppFacade::effectManager->castEffectCount(), 0);
    EXPECT_EQ(AppFacade::effectManager->hitEffectCount(), 0);
    Run("require('game.scene').leave()");
    Play(1);
    EXPECT_EQ(AppFacade::effectManager->GetGeneratorsCount(), 0);
    AppFacade::footstepsManager->StopFootStep(true);
    Load::EffectCache::Instance().Clear(true);
    EXPECT_EQ(Load::EffectCache::Instance().Count(), 0);
    EXPECT_LE(VolumeCount(), volumes);
}
