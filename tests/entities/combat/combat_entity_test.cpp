/*
 * Drives a spawned player through combat states and checks what its animator, transforms and
 * callbacks show afterwards. Where a test needs a body, the player gets a model and, for poses, an
 * animator holding the states the test names. That a state holds is mostly shown by asking for an
 * unrelated clip and seeing which one plays once time has moved on. The tests share a fixture
 * whose player stands ready before the test body starts; further players are spawned for riders or
 * overridden methods.
 */
#include "entities/player/entity_player.h"
#include "support/entity_test.h"

using namespace host;
using Draxen::Entites::EntityPlayer;
using Draxen::Game::AnimatorNames;

namespace
{

class CombatEntityTest : public EntityTest
{
protected:
    // Advances the game before it looks, so that a change asked for just before can reach the
    // animator. A call therefore moves time on for everybody in the scene.
    bool Plays(const Ref<Animator>& animator, int state)
    {
        Play();
        return animator->CurrentState(0).nameHash == state;
    }

    // GoogleTest builds the fixture anew for each test, so this player carries no state over from
    // another one.
    const Held<EntityPlayer> fighter = Spawn<EntityPlayer>(1);
};

/// Notes which weapons it is told to hide.
struct Armed : EntityPlayer {
    using EntityPlayer::EntityPlayer;

    // Notes hide calls in the order they come. The base method isn't called, so the weapons
    // themselves stay as they are.
    void SetWeaponVisible(int equipId, bool visible) override
    {
        if (!visible) hidden += equipId == 0 ? "main " : "other ";
    }

    std::string hidden;
};

}

TEST_F(CombatEntityTest, AFloatingOneHoldsStillAndDivesOnAfterwards)
{
    GiveModel(*fighter);
    const auto animator = GiveAnimator(*fighter, {"idle_p", "wave", "dive_idle"});
    fighter->ChangeDivingState(true, true);
    // Idle is forced although he dives, so that the two states can be told apart: floating must
    // keep idle against the wave, and its end must bring dive_idle.
    fighter->ForcePlayAnimation(AnimatorNames::IDLE_HASH, 0, 0);
    fighter->ChangeFloatingState(true);
    fighter->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(Plays(animator, AnimatorNames::IDLE_HASH));
    fighter->ChangeFloatingState(false);
    EXPECT_TRUE(Plays(animator, AnimatorNames::DIVING_IDLE_HASH));

    fighter->ChangeFloatingState(true);
    auto& body = fighter->modelView->physiqueModel->animatorLoader->animatorView;
    // Without the animator view the end of floating has nothing to play on, yet must still clear
    // its flags.
    const auto view = std::exchange(body, nullptr);
    fighter->ChangeFloatingState(false);
    body = view;
    EXPECT_FALSE(fighter->CheckFloatingState() || fighter->inMaskSkillAnim) << "it ends also while there is no body";
}

TEST_F(CombatEntityTest, AFlierShowsItsReadyStanceAndHoldsItsFlightAgain)
{
    GiveModel(*fighter);
    const auto animator = GiveAnimator(*fighter, {"fly_idle", "fly_engage", "wave"});
    fighter->ChangeFlyState(true);
    fighter->EnterEngage(false);
    EXPECT_TRUE(Plays(animator, AnimatorNames::FLY_ENGAGE));
    fighter->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(Plays(animator, AnimatorNames::FLY_ENGAGE));
}

TEST_F(CombatEntityTest, AFlierHoldsHisWeaponAgainOnceHeHasLanded)
{
    GiveModel(*fighter);
    const auto animator = GiveAnimator(*fighter, {"idle_p", "fly_idle"});
    // These layers come after the controller was first set up, so it is set and the view
    // initialised once more below to take them in.
    for (const char* layer : {AnimatorNames::DISENGAGE_IDLE_LAYER, AnimatorNames::DISENGAGE_RUN_LAYER})
        controllers[0]->layers.emplace_back().name = layer;
    animator->SetController(controllers[0].Get());
    fighter->animatorView()->InitAnimatorView(false, false, fighter->id, animator.Get());
    for (const bool flies : {true, false}) {
        fighter->ChangeFlyState(flies);
        EXPECT_EQ(animator->LayerWeight(1), flies ? 0 : 1);
    }
}

TEST_F(CombatEntityTest, BlowsAreMeasuredFromItsBonesAndItsFacing)
{
    Expose("fighter", fighter);
    // This has to come before GiveModel: 1 is the answer while there are no bones to measure.
    EXPECT_EQ(fighter->GetHitHeight(true), 1) << "without a model";
    GiveModel(*fighter);
    AddNode("HP_head1", *fighter->skeletonView()->skeletonRoot, {0, 2, 0});
    AddNode("HP_head_hit", *fighter->skeletonView()->skeletonRoot, {0, 1.5f, 0});
    // A turn of 90 degrees about Y points forward along +X and right along -Z. The local offset
    // (1, 2, 3) thus becomes (3, 2, -1), without the position added, while the cast point 5 ahead
    // includes it: 20 + 5 = 25.
    fighter->SetAgentPositionAndRotation({20, 0, 20}, Quaternion::Euler(0, 90, 0));
    lua->DoString(R"(
        local function near(a, b) assert(Vector3.Distance(a, b) < 0.001, tostring(a) .. " is not " .. tostring(b)) end
        assert(fighter:GetHitHeight(true) == 2 and fighter:GetHitHeight(false) == 1.5)
        near(fighter:GetBonePos("HP_head1"), Vector3(20, 2, 20))
        near(fighter:GetLocalToWorldOffset(1, 2, 3), Vector3(3, 2, -1))
        near(fighter:GetClientForward(), Vector3(1, 0, 0))
        near(fighter:GetEmptyCastPos(5), Vector3(25, 0, 20)))");
}

TEST_F(CombatEntityTest, ALeapAndAThrowStopAtTheWall)
{
    // The fourth component carries the heading: a free leap reaches x = 30 and takes over the 45
    // of its target.
    const Vector4 clear = fighter->GetInstantMoveSkillPos({20, 0, 20, 0}, {30, 0, 20, 45}, 1);
    EXPECT_NEAR(clear.x, 30, 0.01);
    EXPECT_EQ(clear.w, 45);
    const float blocked = fighter->GetInstantMoveSkillPos({20, 0, 20, 0}, {5, 0, 20, 0}, 1).x;
    EXPECT_GT(blocked, 11);
    EXPECT_LT(blocked, 12.5f);

    // Speeds of 5 and 5 against a pull of 10 give a flight of 2 * 5 / 10 = 1 second, so the
    // landing lies 5 beyond the start at x = 20, and w returns the time. With 0 as the first speed
    // the result is the start itself with a time of 0.
    const Vector4 landing = fighter->CalculateParabola(Vector3::Right, {5, 5}, 10);
    EXPECT_NEAR(landing.x, 25, 0.2);
    EXPECT_NEAR(landing.y, 0, 0.01);
    EXPECT_NEAR(landing.w, 1, 0.05);
    EXPECT_EQ(fighter->CalculateParabola(Vector3::Right, {0, 5}, 10), Vector4(20, 0, 20, 0));
}

TEST_F(CombatEntityTest, TheMaskOfItsStanceDecidesWhichWeaponsItHides)
{
    const auto armed = Spawn<Armed>(2);
    constexpr int All = 3;
    // A set bit keeps a weapon in sight, bit 0 for weapon 0 and bit 1 for weapon 1. Mask 1
    // therefore hides just the other one.
    for (const auto& [mask, hidden] : {std::pair{0, "main other "}, {1, "other "}, {2, "main "}, {All, ""}}) {
        for (const bool inCombat : {false, true}) {
            // The opposite stance gets All, which hides nothing. Were the wrong mask consulted,
            // the first three cases would fail.
            armed->SetWeaponMask(inCombat ? mask : All, inCombat ? All : mask);
            inCombat ? armed->OnEnterCombat() : armed->OnLeaveCombat();
            armed->hidden.clear();
            for (const int weapon : {0, 1}) armed->HideWeaponVisibleByMask(weapon);
            EXPECT_EQ(armed->hidden, hidden) << mask << inCombat;
        }
    }
}

TEST_F(CombatEntityTest, ASkillEndsInIdleAndTellsTheScripts)
{
    int ends = 0;
    fighter->actionSkillAnimEnd = [&] { ++ends; };
    // No skill has begun yet, so its end must not reach the callback.
    fighter->OnSkillAnimEnd();
    EXPECT_EQ(ends, 0);
    fighter->EnterSkillState(false);
    fighter->OnSkillAnimEnd();
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(fighter->Idle());
    fighter->EnterSkillState(false);
    fighter->OnAnimatorLoaded();  // he has another body
    EXPECT_EQ(ends, 2);
}

TEST_F(CombatEntityTest, AFrozenBlowTakesNoOtherSpeedAndNobodyAnEndlessOne)
{
    GiveModel(*fighter);
    const auto animator = GiveAnimator(*fighter, {"idle_p"});
    fighter->ChangeSkillSpeed(2);
    EXPECT_EQ(animator->speed, 2);
    fighter->StartFrameFreeze();
    // A frozen animator stays at 0 whatever speed is asked for meanwhile.
    fighter->ChangeSkillSpeed(3);
    EXPECT_EQ(animator->speed, 0);
    fighter->StopFrameFreeze();
    fighter->RestoreSkillSpeed();
    fighter->animatorView()->SetAnimSpeed(Mathx::Infinity);  // a script's speed divided by nothing
    EXPECT_EQ(animator->speed, 1);

    // The freeze of 0.1 seconds outlasts one step and is over after a further 0.15.
    fighter->FrameFreeze(0.1f);
    Play();
    EXPECT_EQ(animator->speed, 0);
    Play(0.15f);
    EXPECT_EQ(animator->speed, 1);
}

TEST_F(CombatEntityTest, ARidersLeapIsThatOfAllOnTheMount)
{
    const auto passenger = Spawn<EntityPlayer>(2), left = Spawn<EntityPlayer>(3);
    std::vector<Ref<Animator>> animators;
    for (const auto& player : {fighter, passenger, left}) {
        GiveModel(*player);
        animators.push_back(GiveAnimator(*player, {"idle_p", "leap", "leap_h"}));
        if (player != fighter) fighter->SetMultiplayerHorse(player->id, "head", 0, 0);
    }
    // Taken off before the leap, this player must stay in idle while the remaining passenger leaps
    // with the rider, in the clip whose name has "_h" added.
    fighter->DeleteMultiplayerHorse(left->id);
    EXPECT_FALSE(left->onMultiplayerHorse);

    fighter->ChangeRideState(true);
    fighter->SetRideJumpAnim("leap", true);
    fighter->PlayJumpAction(false, false);
    EXPECT_TRUE(Plays(animators[0], NameHash("leap")));
    EXPECT_EQ(animators[1]->CurrentState(0).nameHash, NameHash("leap_h"));
    EXPECT_EQ(animators[2]->CurrentState(0).nameHash, AnimatorNames::IDLE_HASH);
    fighter->OnJumpEnd();
    EXPECT_FALSE(fighter->IsJumping());
}

TEST_F(CombatEntityTest, AFallenPlayerLiesStillUntilHeRises)
{
    GiveModel(*fighter);
    const auto animator = GiveAnimator(*fighter, {"idle_p", "die", "reborn", "wave"});
    fighter->UpdateEntityDeadState(true, 0, 0);
    fighter->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(Plays(animator, AnimatorNames::DIE_HASH));
    EXPECT_TRUE(fighter->InDeadState());

    fighter->UpdateEntityDeadState(false, 0, 0);
    fighter->PlayReborn();
    // The rise is still playing after 0.3 seconds, and yet the wave may replace it: clips are
    // refused while he is dead, not until the rise is over.
    Play(0.3f);
    EXPECT_TRUE(Plays(animator, AnimatorNames::STATE_REBORN_HASH));
    fighter->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(Plays(animator, NameHash("wave")));
}
