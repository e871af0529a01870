/*
 * Checks which sounds the player, his mount and his wings start, and when they stop. The fixture
 * builds on the sounding game and keeps the player for both the scripts and the C++ side. Mount
 * steps and jump sounds are set off by calling the clip events by name on the animated object, so
 * no clip has to reach the right frame; wing sounds follow from changes of the flight state.
 * Results are read as the number of instances of an event, or from the samples that were heard.
 */
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/scene/game_object.h"
#include "support/sounding_game.h"

using Draxen::AppFacade;
using Draxen::Format;
using host::Value;

namespace
{

constexpr char Chatter[] = "event:/People/chatter", Warning[] = "event:/People/warning";

class PlayerSounds : public SoundingGame
{
protected:
    void SetUp() override
    {
        SoundingGame::SetUp();
        Run("me = dz.me.entity");
        me = AppFacade::me().Get();
    }
    // The difference before and after the cause, with 0.1 seconds for the sound to start.
    // Instances that already play don't count, but one that ends in that time would lower the
    // result.
    int Started(std::string_view event, auto cause)
    {
        const int before = InstancesOf(event);
        cause();
        Play(0.1);
        return InstancesOf(event) - before;
    }

    host::Held<Draxen::Entites::EntityMainPlayer> me;
};

}

TEST_ALONE(PlayerSounds, AMountIsHeardByItsOwnSounds)
{
    Run("dz.me:setRide(true)");
    Play(1);
    // The first table gives the sounds by id, the second replaces ids for this mount. Step 1
    // becomes 2 and so plays Warning. Step 2 becomes 7, which has no sound, so it keeps its own,
    // again Warning. Step 3 is in neither table and stays silent. Chatter is therefore never
    // heard.
    Run(Format("me:InitAnimAudio({{[1] = '{0}', [2] = '{1}'}}, {{['{2}'] = {{[1] = 2, [2] = 7}}}})", Chatter, Warning,
               me->modelView->mountAssetName));
    host::GameObject& horse = me->modelView->horseAnim->gameObject();
    const auto step = [&](int audioId) { return [&horse, audioId] { horse.CallByName("PlayMountAudio", Value::Of(audioId)); }; };
    EXPECT_EQ(Started(Warning, step(1)), 1) << "its own in place of the common one";
    EXPECT_EQ(Started(Warning, step(2)), 1) << "an unknown replacement";
    EXPECT_EQ(Started("event:/", step(3)), 0);
    EXPECT_EQ(InstancesOf(Chatter), 0);
}

TEST_ALONE(PlayerSounds, JumpsAndFallsAreHeardFromTheirClips)
{
    me->InitWeightLevel(2);
    host::GameObject& body = me->modelView->animator()->gameObject();
    for (const char* clipEvent : {"PlayJumpSound", "PlayFallSound"}) {
        Play(0.5);
        // Emptied right before the event, so that what is heard afterwards can't come from the
        // clip before it.
        heard.samples.clear();
        body.CallByName(clipEvent, {});
        Play(0.2);
        EXPECT_GT(heard.Onset(0), 0) << clipEvent;
    }
}

// Hovering is silent, moving up or down plays the first sound, and boosting plays the second in
// its place. Both end when he stops moving, although he is still flying.
TEST_ALONE(PlayerSounds, WingsAreHeardWhileTheyCarryHimSomewhere)
{
    Run(Format("me:SetFlySound('{0}', '{1}', '')  dz.me:onSetFlyState(true)", Chatter, Warning));
    Play(1.5);
    EXPECT_EQ(InstancesOf(Chatter), 0);
    Run("me:OnFlyUpDown(true, true)");
    Play(0.2);
    EXPECT_EQ(InstancesOf(Chatter), 1);
    Run("me:ChangeBoostState(true)");
    Play(0.2);
    EXPECT_EQ(InstancesOf(Warning), 1);
    EXPECT_EQ(InstancesOf(Chatter), 0);
    Run("me:OnFlyUpDown(false, true)");
    Play(1.5);
    EXPECT_EQ(InstancesOf(Warning), 0);

    Run("me:ChangeBoostState(false) me:OnFlyUpDown(true, true)");
    Play(0.2);
    EXPECT_EQ(InstancesOf(Chatter), 1);
    // He dies while he is still moving upwards, and nobody reports the end of that movement. Death
    // itself has to silence the wings.
    Run("me:UpdateEntityDeadState(true, 0, 0)");
    Play(0.2);
    EXPECT_EQ(InstancesOf(Chatter), 0) << "he hangs there";
}
