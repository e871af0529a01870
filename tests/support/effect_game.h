/*
 * Readies the sample game's player for effects and counts in Lua each guid that is given back.
 * `SetUp` waits for the player's model before it moves the player and fetches `me` and
 * `generator`; `Start` then plays an effect and returns its data.
 */
#pragma once

#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/game_object.h"
#include "support/effect_description.h"
#include "support/sample_game.h"
#include "support/taken_as_authored.h"

/// The sample game with a player who stands still, far from the others. `reports` counts in Lua how often each guid came back.
class EffectGame : public SampleGame
{
protected:
    using Mount = Draxen::Game::EffectMountType;
    using Slot = EffectDescription::Slot;

    void SetUp() override
    {
        SampleGame::SetUp();
        // The bone is there only once the model is. If it never comes, SetUp stops here and
        // `generator` stays empty.
        ASSERT_TRUE(PlayUntil("dz.me.entity:GetBone('HP_hand_right') ~= nil"));
        // Replaces the function in the module's shared table, so callers that look it up there are
        // counted; the real one still runs, then `onEnd` if a test has set it.
        Run(R"(
            dz.me:standAt(Vector4(0, 0, -18, 90))
            local effects = require "game.effects"
            local giveBack = effects.giveBack
            rawset(_G, "effects", effects)
            rawset(_G, "reports", {})
            function effects.giveBack(guid)
                reports[guid] = (reports[guid] or 0) + 1
                giveBack(guid)
                if effects.onEnd then effects.onEnd(guid) end
            end)");
        Play(0.5);
        me = Draxen::AppFacade::me();
        generator = me->GetEffectGenerator();
    }

    /// Its instance is there at once.
    host::Held<Draxen::Game::EffectData> Start(const EffectDescription& effect, std::string_view key = "effect")
    {
        return generator->GetEffectDataById(generator->PlayEffect(key, effect, true, true));
    }
    static int Reports(int guid) { return Lua<int>("reports[" + std::to_string(guid) + "] or 0"); }

    host::Ref<Draxen::Entites::EntityMainPlayer> me;
    host::Ref<Draxen::Game::EffectGenerator> generator;
};
