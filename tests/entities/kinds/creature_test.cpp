/*
 * Checks how pets, sprites and puppets die, fly, run and walk, as seen in their animator and their
 * dissolve routines. A test brings a creature into a state, sometimes before it has a body, and
 * then looks at the clip, its speed or the routine after some time has passed. The order matters
 * where a new body must take up a state that was set earlier.
 */
#include "entities/kinds/creatures/entity_pet.h"
#include "entities/kinds/creatures/entity_puppet.h"
#include "entities/kinds/creatures/entity_sprite.h"
#include "host/animation/name_hash.h"
#include "support/entity_test.h"

using namespace Draxen;
using namespace host;

namespace
{

/// Shows the routines that wait to dissolve it.
template <class Kind>
struct Mortal : Kind {
    using Kind::dissolves;
    using Kind::Kind;
};

}

using CreatureTest = EntityTest;

TEST_F(CreatureTest, TheDissolveBeginsSoThatItEndsAfterTheDelay)
{
    const auto pet = Spawn<Mortal<Entites::EntityPet>>(1);
    GiveModel(*pet);
    // The arguments are a delay of 3 and a dissolve of 1 second, so the waiting routine is done
    // after 3 - 1 = 2: not yet at 1.9, but at 2.1.
    pet->UpdateEntityDeadState(true, 3, 1);
    const RoutineRef dissolve = pet->dissolves.at(0);
    pet->UpdateEntityDeadState(false, 0, 0);  // which doesn't save a pet
    Play(1.9f);
    EXPECT_FALSE(dissolve.finished());
    Play(0.2f);
    EXPECT_TRUE(dissolve.finished());
}

TEST_F(CreatureTest, AFlyingPetStandsAsOnTheGroundInANewBody)
{
    const auto pet = Spawn<Entites::EntityPet>(1);
    // Flight is set before there is a body, and the body given next must still start in idle_p.
    pet->SetFly(true);
    GiveModel(*pet);
    const auto animator = GiveAnimator(*pet, {"idle_p", "fly_idle"});
    Play();
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("idle_p"));
}

TEST_F(CreatureTest, APetThatRunsFastDoesSoAlsoInANewBody)
{
    const auto pet = Spawn<Entites::EntityPet>(1);
    GiveModel(*pet);
    pet->OnNaviStateChanged(true);
    pet->SetMoveSpeed(7);
    const auto animator = GiveAnimator(*pet, {"idle_p", "fast"});
    AnimatorController& controller = *controllers.back();
    // The trigger is the sole way from idle_p to "fast", so reaching that state proves that
    // loading the animator fired it again for a pet already running at 7.
    controller.parameters = {{"boost", ControllerParameter::Kind::Trigger}};
    controller.layers[0].states[0].transitions = {{.to = "fast", .conditions = {{"boost"}}}};
    controller.FindPlaces();
    animator->SetController(&controller);
    pet->OnAnimatorLoaded();
    Play();
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("fast"));
}

TEST_F(CreatureTest, ARevivalCancelsTheDissolveOfEachDeath)
{
    const auto npc = Spawn<Mortal<Entites::EntitySprite>>(1);
    GiveModel(*npc);
    std::vector<RoutineRef> dissolves;
    // The second death comes without a revival in between, so two routines wait at once and one
    // revival has to end both.
    for (int death = 0; death < 2; ++death) {
        npc->UpdateEntityDeadState(true, 3, 1);
        dissolves.push_back(npc->dissolves.back());
    }
    for (const RoutineRef& dissolve : dissolves) EXPECT_FALSE(dissolve.finished());
    npc->UpdateEntityDeadState(false, 0, 0);
    for (const RoutineRef& dissolve : dissolves) EXPECT_TRUE(dissolve.finished());
}

TEST_F(CreatureTest, APuppetMovesOnceItHasTakenOff)
{
    const auto npc = Spawn<Entites::EntityPuppet>(1);
    GiveModel(*npc);
    const auto animator = GiveAnimator(*npc, {"idle_p", "fly_start_ready", "fly_idle"});
    const auto plays = [&](const char* state) { return Play(), animator->CurrentState(0).nameHash == NameHash(state); };

    // Set by hand to show when it is lifted: late in the take-off, between 1.1 and 1.3 seconds
    // after the first step, or at once when the second argument skips the take-off.
    npc->flyForbidMove = true;
    npc->StartFlyAnimImmediately(true, false);
    EXPECT_TRUE(plays("fly_start_ready"));
    Play(1.1f);
    EXPECT_TRUE(npc->flyForbidMove);
    Play(0.2f);
    EXPECT_FALSE(npc->flyForbidMove);

    npc->StartFlyAnimImmediately(false, false);
    EXPECT_TRUE(plays("idle_p"));
    npc->flyForbidMove = true;
    npc->StartFlyAnimImmediately(true, true);
    EXPECT_TRUE(plays("fly_idle"));
    EXPECT_FALSE(npc->flyForbidMove);
}

TEST_F(CreatureTest, ACharacterWalksWhereItsKindDoesAndWhileItIsSlow)
{
    const auto npc = Spawn<Entites::EntitySprite>(1);
    GiveModel(*npc);
    const auto animator = GiveAnimator(*npc, {"idle_p"});
    npc->SetRunAnimSpeed(5, 8, 2, 4, 0.5f);

    struct Case {
        int walkStateType;
        bool combat;
        float speed, clipSpeed;
    };
    // Kind 1 walks out of combat and kind 2 in combat, up to a speed of 4; otherwise the run clip
    // of the stance counts. At 4, kind 1 plays at 4 / (2 * 0.5) = 4, but at 4.1 it runs at 4.1 /
    // (5 * 0.5) = 1.64.
    for (const Case& c :
         {Case{0, false, 4, 5}, {1, false, 4, 2}, {1, false, 4.1f, 5}, {1, true, 4, 8}, {2, false, 4, 5}, {2, true, 4, 4}}) {
        npc->SetWalkStateType(c.walkStateType);
        npc->inCombat = c.combat;
        npc->StartMoveAnim();
        npc->SetMoveSpeed(c.speed);  // also on the way
        EXPECT_FLOAT_EQ(animator->speed, c.speed / (c.clipSpeed * 0.5f)) << c.walkStateType << " " << c.combat << " " << c.speed;
    }
    // With clip speeds of 0 there is nothing to divide by, and the animator has to stay at 1.
    npc->SetRunAnimSpeed(0, 0, 0, 0, 1);
    npc->StartMoveAnim();
    EXPECT_EQ(animator->speed, 1);
}
