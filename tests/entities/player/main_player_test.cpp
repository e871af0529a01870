/*
 * Checks who moves the main player, the logic or the client, and how walks, jumps, falls, moving
 * platforms and water pass him from one to the other. Scripts move the logic's actor 10001, Play
 * lets frames go by, and the checks read where the entity of the same id has got to. The client
 * takes over on a platform and in special jumps near one; NeedUpdateActorPos tells whether the
 * logic's place is to be used. Tests often set both sides, since a later frame may bring the
 * logic's place back.
 */
#include "app/tick_manager.h"
#include "host/physics/primitive_colliders.h"
#include "movement/motor/player_motor_view.h"
#include "script/logic/core_dll.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"
#include "support/entity_test.h"
#include "world/boids/boids_group.h"
#include "world/props/static_vehicle.h"

using namespace host;
using Draxen::Entites::VerticalBtnState;
using Draxen::Game::AnimatorNames;

namespace
{

/// The main player on the sand, as an actor of the logic.
class MainPlayerTest : public EntityTest
{
protected:
    // The members below are set up before this body runs, so the entity exists when its id is
    // passed to the filter. The frames at the end let it settle before a test begins.
    MainPlayerTest()
    {
        lua->DoString("world.SetMainActor(10001)");
        filters->AddFilter(me->id);
        me->actionEndSpecialJump = [this] { ++landings; };
        Play(0.2f);
    }
    // Runs before the members go, so the actor leaves the logic while its entity still exists.
    // Destroying the scenery takes the slabs below it along, so that no collider is left for the
    // next test.
    ~MainPlayerTest() override
    {
        lua->DoString("world.RemoveActor(10001)");
        DestroyNow(scenery.Get());
    }

    Vector3 Position() const { return me->GetPositionVec3(); }

    // The box is 0.2 thick, so its top is 0.1 above the given height and its underside 0.1 below:
    // 0.9 makes a floor at 1, and 3.4 a ceiling at 3.3. The place is relative to the scenery.
    void AddSlab(float centerHeight)
    {
        const auto slab = AddNode("slab", scenery->transform(), {20, centerHeight, 20});
        slab->SetLocalScale({4, 0.2f, 4});
        slab->gameObject().AddComponent<BoxCollider>();
    }

    /// Returns the greatest height of a jump that would reach 1.25.
    float Jump()
    {
        // Outside such an area the client doesn't fly the jump. A speed of 5 against a pull of 10
        // then reaches 5 * 5 / (2 * 10) = 1.25.
        me->SetInMobileArea(true);
        me->SetSpecialJump(5, 10);
        me->PlayJumpAction(false, false);
        float highest = Position().y;
        // The limit keeps a jump that doesn't end from hanging the test.
        for (int frame = 0; frame < 200 && me->isJumping; ++frame) {
            Play();
            highest = std::max(highest, Position().y);
        }
        return highest;
    }

    /// A shared array whose slots hold their own numbers, but for the texts given.
    Held<Draxen::LuaJitArrAccess> Numbered(int size, std::string_view texts = "")
    {
        return lua
            ->DoString(Draxen::Format(
                "local access slots, access = share({0}) for i = 1, {0} do slots[i] = i end {1} return access", size, texts))
            .As<Held<Draxen::LuaJitArrAccess>>();
    }

    // Declared ahead of the player, so it is there when he is spawned and outlives him.
    ScopedManager<Draxen::Manager::TickManager> ticks{AppFacade::tickManager};
    const Ref<GameObject> scenery = GameObject::Create("scenery");
    const Held<EntityMainPlayer> me = Spawn<EntityMainPlayer>(10001);
    int landings = 0;
};

}

TEST_F(MainPlayerTest, BulletTimeAndASeatHoldALogicWalkBackAndItResumes)
{
    lua->DoString("world.Walk(10001, {{x = 40, y = 0, z = 20}})");
    Play(0.6f);
    ASSERT_GT(Position().x, 21);

    me->ChangeBulletTime(true, 0.3f);
    // Read before another frame passes, so that even a single step taken in bullet time would
    // show.
    const Vector3 held = Position();
    Play(0.6f);
    EXPECT_EQ(Position(), held);
    me->ChangeBulletTime(false, 0.3f);
    Play(0.4f);
    EXPECT_GT(Position().x, held.x + 3);

    const auto bench = AddNode("bench", scenery->transform(), {30, 1, 30});
    bench->gameObject().AddComponent<Draxen::StaticVehicle>();
    me->ForbidPosSync(true);
    me->LoadStaticVehicle(30, 1, 30, "", "", true);
    Play(0.6f);
    EXPECT_EQ(Position(), bench->position());
    me->UnloadStaticVehicle();
    me->ForbidPosSync(false);
    // The walk given at the start was never called off, so he has to go on to x = 40 without a new
    // order.
    Play(3);
    EXPECT_LT(Vector3::Distance(Position(), {40, 0, 20}), 0.05f);
}

// All zeros is a place like any other. Code that took it for a position not yet known would leave
// a walker standing there.
TEST_F(MainPlayerTest, AWalkFromTheOriginIsDrawnAsAnyOther)
{
    const auto other = Spawn(10002);
    filters->AddFilter(other->id);
    lua->DoString(R"(for id = 10001, 10002 do
        world.Place(id, 0, 0, 0, 0)
        world.Walk(id, {{x = 0, y = 0, z = 30}})
    end)");
    Play(0.6f);
    for (const MovableEntity* walker :
         {static_cast<const MovableEntity*>(me.Get()), static_cast<const MovableEntity*>(other.Get())})
        EXPECT_GT(walker->GetPositionVec3().z, 1);
    // The fixture takes only 10001 out of the logic.
    lua->DoString("world.RemoveActor(10002)");
}

TEST_F(MainPlayerTest, ASkillOfTheWholeBodyKeepsItsPlaceForThatLogicFrame)
{
    me->EnterSkillState(true);
    EXPECT_TRUE(me->NeedUpdateActorPos());
    // With false the logic's place is withheld at once. Within a tenth of a second the next logic
    // frame lets it count again.
    me->EnterSkillState(false);
    EXPECT_FALSE(me->NeedUpdateActorPos());
    Play(0.1f);
    EXPECT_TRUE(me->NeedUpdateActorPos());
}

TEST_F(MainPlayerTest, ASkillOfTheUpperBodyTakesTheLegsTooWhileHeStands)
{
    GiveModel(*me);
    const auto animator = GiveAnimator(*me, {"idle_p", "slash", "empty"});
    AnimatorController& controller = *controllers.back();
    controller.layers.resize(3, controller.layers[0]);  // the skill's layers: of the whole and of the upper body
    controller.layers[1].name = AnimatorNames::SKILL_LAYER;
    // Comes after the layers are added and renamed, and before the animator takes the controller.
    controller.FindPlaces();
    animator->SetController(&controller);
    me->animatorView()->InitAnimatorView(false, true, me->id, animator.Get());

    // Plays a frame first, as the weights follow the stick only then.
    const auto weights = [&] {
        Play();
        return std::pair{animator->LayerWeight(1), animator->LayerWeight(2)};
    };
    const std::pair<float, float> wholeBody{1, 0}, upperBody{0, 1};
    const auto motor = me->playerMotorView;
    motor->HandleStickMove({0, 1});
    me->PlaySkillMaskAnim(NameHash("slash"), 0, 1);
    EXPECT_EQ(weights(), upperBody);
    motor->HandleStickMove({});
    EXPECT_EQ(weights(), wholeBody);
    // The clip runs on both layers, so starting or stopping to walk only shifts the weight and
    // needn't begin the skill anew.
    for (const int layer : {1, 2}) EXPECT_EQ(animator->CurrentState(layer).nameHash, NameHash("slash"));
    motor->HandleStickMove({0, 1});
    EXPECT_EQ(weights(), upperBody);
    // The stick is still pushed here, so it is this call that gives the skill the legs.
    me->StopMaskMove();
    EXPECT_EQ(weights(), wholeBody);
    motor->HandleStickMove({});
}

TEST_F(MainPlayerTest, ReportsItsYawIn256thsAndSnapsOnlyToNearGround)
{
    // A full turn has 256 steps: -90 is 270, and 270 * 256 / 360 = 192. For 359.9 the result of
    // 255.9 is cut to 255, as rounding up would give 256, one past the last step.
    for (const auto& [yaw, dir] : {std::pair{-90.0f, 192}, {0.0f, 0}, {359.9f, 255}}) {
        me->SetLogicWorldPos({20, 0, 20}, yaw);
        EXPECT_EQ(me->clientWorldDataPtr->dir, dir);
    }
    // The limit lies between these heights: from 0.4 he is drawn down to the ground, at 0.6 he
    // stays where the logic has him.
    for (const auto& [logicHeight, height] : {std::pair{0.4f, 0.0f}, {0.6f, 0.6f}}) {
        me->clientWorldData.y = voxels->ChangeY2VoxelY(logicHeight);
        me->lastCheckMoveY = 0;
        me->DetectGround();
        EXPECT_NEAR(Position().y, height, 0.02f);
    }
}

TEST_F(MainPlayerTest, AJumpLandsOnVoxelsOrOnAColliderAndEndsBelowACeiling)
{
    GiveModel(*me);
    EXPECT_NEAR(Jump(), 1.25f, 0.06f);
    EXPECT_NEAR(Position().y, 0, 0.01f);
    EXPECT_EQ(me->materialId, 3);

    AddSlab(0.9f);
    me->SetAgentPos({20, 1, 20});
    EXPECT_NEAR(Jump(), 2.25f, 0.06f);
    EXPECT_NEAR(Position().y, 1, 0.01f);

    // The underside is at 3.3. From the floor at 1 a free jump would bring his feet to 2.25;
    // stopping them by 1.5 leaves 1.8 for the body below the slab.
    AddSlab(3.4f);
    EXPECT_LE(Jump(), 1.5f);
    // The jump that the ceiling cuts short counts as a landing, too.
    EXPECT_EQ(landings, 3);
}

TEST_F(MainPlayerTest, TheClientFliesSpecialJumpsNearMovingPlatforms)
{
    const auto jump = [this] {
        me->SetSpecialJump(5, 10);
        me->PlayJumpAction(false, false);
    };
    jump();
    // He is outside the area, so the client leaves the height alone although the jump has begun.
    Play(0.1f);
    EXPECT_EQ(Position().y, 0);
    me->SetInMobileArea(true);
    Time::timeScale = 0;  // a pause doesn't land him
    Play();
    Time::timeScale = 1;
    Play(0.3f);
    const float reached = Position().y;
    // In 0.3 he rises 5 * 0.3 - 10 * 0.3 * 0.3 / 2 = 1.05, so this holds with room to spare.
    ASSERT_GT(reached, 0.5f);
    me->SetInMobileArea(false);
    EXPECT_FALSE(me->isJumping);
    Play(1);
    EXPECT_EQ(Position().y, 0) << "here the logic brings him down";
    EXPECT_EQ(landings, 1);

    jump();
    me->SetInMobileArea(true);
    // The pull of 10 uses up the speed of 5 in 0.5, so this is the top of the jump.
    Play(0.5f);
    EXPECT_NEAR(Position().y, 1.25f, 0.06f);
    me->SetLogicWorldPos(Position(), 0);  // as a step in the air does
    Play(2);
    EXPECT_FALSE(me->isJumping);
    EXPECT_NEAR(Position().y, 0, 0.01f);
    EXPECT_EQ(lua->DoString("return select(2, world.Where(10001))").As<float>(), Position().y) << "the logic goes on from there";
    EXPECT_EQ(landings, 2);
}

TEST_F(MainPlayerTest, AnOrdinaryJumpKeepsItsHeightNearMovingPlatforms)
{
    me->SetAgentPos({20, 3, 20});
    // No special jump has been set so far, so this one has no speed of its own and he stays at 3.
    me->PlayJumpAction(false, false);
    me->SetInMobileArea(true);
    Play(0.1f);
    EXPECT_EQ(Position().y, 3);

    me->SetSpecialJump(20, 4);
    Play(0.1f);
    ASSERT_GT(Position().y, 4);
    me->ForceJumpEnd();
    me->SetAgentPos({20, 3, 20});
    me->PlayJumpAction(false, false);
    Play(0.1f);
    EXPECT_GT(Position().y, 4) << "it goes on with the last one's speed";
    // A speed of 20 against a pull of 4 brings him back to 3 after 2 * 20 / 4 = 10, and the rest
    // of the way down adds little, so 15 is enough.
    Play(15);
    EXPECT_EQ(landings, 1);
    me->SetAgentPos({20, 3, 20});
    me->PlayJumpAction(false, false);
    // From rest a pull of 4 would take him only 2 down in this time. To cover the 3 to the ground
    // he needs the downward speed that the last jump ended with.
    Play(1);
    EXPECT_FALSE(me->isJumping) << "and falls, too";
}

TEST_F(MainPlayerTest, AJumpEndsWhereThePlayerIsPut)
{
    me->SetInMobileArea(true);
    me->SetSpecialJump(5, 10);
    me->PlayJumpAction(false, false);
    Play(0.1f);
    // The logic is told as well, so that the next frame doesn't take him back to where he jumped.
    lua->DoString("world.Place(10001, 25, 6, 25)");
    me->ForceSyncPosition({25, 6, 25, 0});
    Play(0.1f);
    EXPECT_EQ(Position().y, 6);
    EXPECT_FALSE(me->isJumping);
    EXPECT_EQ(landings, 1);
}

TEST_F(MainPlayerTest, WhoIsPutElsewhereLeavesTheMovingPlatform)
{
    const auto platform = Spawn(2, {20, 0, 20});
    platform->CreateMobileTrigger(1, {4, 8, 4}, -3);
    me->SetInMobileArea(true);
    const std::function<void()> placings[] = {[&] { me->ForceSyncPosition({30, 0, 30, 0}); },
                                              [&] { me->ForceSetPos(30, 0, 30); }};
    for (const auto& put : placings) {
        // Puts him on board again, so that the second way of placing him is tried from the
        // platform, too.
        me->SetAgentPos({20, 0, 20});
        Play();
        ASSERT_EQ(me->platformEntId, 2u);
        EXPECT_FALSE(me->NeedUpdateActorPos()) << "the client moves him on it";
        put();
        Play();
        EXPECT_TRUE(me->NeedUpdateActorPos()) << "the logic beside it";
        EXPECT_EQ(Position(), (Vector3{30, 0, 30}));
        EXPECT_EQ(me->platformEntId, 0u);
    }
}

TEST_F(MainPlayerTest, WhoWalksOntoAFerryAndOffItStaysWhereHeIs)
{
    const auto ferry = Spawn(2, {20, 0, 20});
    ferry->CreateMobileTrigger(1, {4, 8, 4}, -3);
    me->SetInMobileArea(true);
    lua->DoString("world.Place(10001, 16, 0, 20, 90)");
    // 64 of 256 steps is a quarter turn, towards greater x. The trigger is 4 wide around x = 20,
    // so he gets on at 18.
    Draxen::Core::CoreDll::PlayerGoDirection(64, 12);
    Play(1.5f);
    ASSERT_EQ(me->platformEntId, 2u);
    // His distance from the middle of the ferry, which has to stay the same when the ferry goes
    // from 20 to 30.
    const float aboard = Position().x - 20;
    ferry->SetAgentPos({30, 0, 20});
    Play(0.5f);
    EXPECT_NEAR(Position().x, 30 + aboard, 0.01f);
    me->positionAgent->SetRotation(Quaternion::Euler(0, 180, 0));  // he looks back
    Play();
    for (const bool swims : {true, false}) me->ChangeSwimState(swims, false, false, 0);
    EXPECT_NEAR(Position().x, 30 + aboard, 0.02f) << "nor does the water take him back to the quay";
    EXPECT_NEAR(me->GetPositionVec4().w, 180, 0.1f) << "or turn him to where he looked there";
    me->SetAgentPos({35, 0, 20});
    // Takes the offset anew from where he stands now. With the old one the ferry would draw him
    // back before he could leave it.
    me->RebasePlatformOffset();
    me->SetLogicWorldPos({35, 0, 20}, 90);
    Play();
    EXPECT_EQ(me->platformEntId, 0u);
    Play(0.5f);
    EXPECT_NEAR(Position().x, 35, 0.01f);

    // In the middle of the ferry, so that a push to the side on the way down would show in x or z.
    me->SetAgentPos(ferry->GetPositionVec3());
    Play();
    ferry->SetAgentPos({30, 3, 20});
    Play(0.5f);
    ASSERT_NEAR(Position().y, 3, 0.01f);
    me->SetInMobileArea(false);
    Play(1.5f);
    EXPECT_EQ(Position(), (Vector3{30, 0, 20})) << "outside the area nothing holds him up, or pushes him";
}

TEST_F(MainPlayerTest, WhoComesFromAboveLandsOnTheDeck)
{
    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    // Brings the slab from x = 20 to 13, right under the ferry, with its top at the ferry's own
    // height of 1.
    scenery->transform().SetPosition({-7, 0, 0});
    AddSlab(0.9f);
    const auto ferry = Spawn(2, {13, 1, 20});
    ferry->CreateMobileTrigger(1, {4, 2, 4}, 0);
    me->SetInMobileArea(true);
    // This is 2 above the deck and half a unit short of its edge at 11, so he comes in from the
    // side while falling.
    lua->DoString("world.Place(10001, 10.5, 3, 20, 90)");  // on a quay
    Draxen::Core::CoreDll::PlayerGoDirection(64, 6);
    Play(2);
    EXPECT_EQ(me->platformEntId, 2u);
    EXPECT_NEAR(Position().y, 1, 0.01f);

    me->ChangeFlyState(true);
    me->SetAgentPos({13, 1.8f, 20});
    Play(0.1f);
    ASSERT_NEAR(Position().y, 1.8f, 0.01f);
    me->ChangeFlyState(false);
    Play(1);
    EXPECT_NEAR(Position().y, 1, 0.01f) << "also at the end of a flight";
}

// The lift's trigger reaches from x = 19 to 21, within the ship's from 16 to 24. Stepping off the
// lift doesn't enter the ship again, so the ship has to be remembered while the lift carries him.
TEST_F(MainPlayerTest, WhoLeavesALiftStillStandsOnTheShip)
{
    const auto ship = Spawn(2, {20, 0, 20}), lift = Spawn(3, {20, 0, 20});
    ship->CreateMobileTrigger(1, {8, 8, 8}, 0);
    lift->CreateMobileTrigger(1, {2, 8, 2}, 0);
    me->SetAgentPos({20, 0, 20});
    Play();
    EXPECT_EQ(me->platformEntId, 3u);
    me->SetAgentPos({22, 0, 20});
    Play();
    EXPECT_EQ(me->platformEntId, 2u);
    me->SetAgentPos({30, 0, 20});
    Play();
    EXPECT_EQ(me->platformEntId, 0u);
}

TEST_F(MainPlayerTest, AJumpCatchesAMovingPlatformWhichThenCarriesThePlayer)
{
    const auto platform = Spawn(2, {20, 2, 20});
    platform->CreateMobileTrigger(1, {4, 8, 4}, -3);
    std::vector<uint32_t> exits;
    me->actionExitMobilePlatform = [&](uint32_t id) { exits.push_back(id); };
    Play();
    ASSERT_EQ(me->platformEntId, 2u);
    // He is inside the trigger but on the ground, 2 below the platform, and this difference must
    // not be kept as an offset.
    EXPECT_EQ(me->platformOffset, Vector3::Zero);

    // By itself the jump would end its rise at 1.25, short of 2. The platform catches him and sets
    // him 0.01 above itself.
    Jump();
    EXPECT_NEAR(Position().y, 2.01f, 0.001f);
    EXPECT_EQ(landings, 1);
    platform->SetAgentPos({21, 2.5f, 20});
    Play();
    EXPECT_EQ(Position(), (Vector3{21, 2.5f, 20}));

    // He isn't on this one, so leaving it must not be reported.
    me->ExitMobilePlatform(Spawn(3).Get());
    EXPECT_TRUE(exits.empty());
    DestroyNow(platform->gameObject.Get());  // its scene may go first
    platform->OnDestroyEntity();
    EXPECT_EQ(exits, std::vector<uint32_t>{2});
}

TEST_F(MainPlayerTest, AFallKeepsToItsTopSpeedAndItsEndMayDestroyThePlayer)
{
    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    me->SetInMobileArea(true);
    std::vector<bool> heard;
    me->actionSpecialFreeFall = [&](bool falls) {
        heard.push_back(falls);
        // Destroys him from within his own callback, so whatever follows the end of the fall has
        // to cope with an entity that is gone.
        if (!falls) me->OnDestroyEntity();
    };
    me->CheckMobileFreeFall();
    EXPECT_FALSE(me->isFreeFall());

    // With a top speed of 4 he falls 2 in 0.5. From 8 he needs at least 2 to come down, so both
    // readings, at 1 and 1.5, are taken in the air.
    me->SetMobileAreaFreeFallParam(0, 4);
    me->SetAgentPos({20, 8, 20});
    me->CheckMobileFreeFall();
    Play(1);
    const float before = Position().y;
    Play(0.5f);
    EXPECT_NEAR(before - Position().y, 2, 0.1f);
    Play(1);
    EXPECT_EQ(heard, (std::vector{true, false}));
    EXPECT_NEAR(Position().y, 0, 0.01f);
}

TEST_F(MainPlayerTest, EachReaderGetsItsSlotsOfTheTuning)
{
    const auto& motor = *me->playerMotorView;
    // As each slot holds its own number, a field's value tells which slot it came from: 21 in
    // flyForwardShift means slot 21. The player and his motor both read from the one array.
    me->InitFlyParams(Numbered(40, "slots[19], slots[20] = 'a', 'b'").Get());
    EXPECT_EQ((std::vector{motor.flyForwardShift, me->flyHeight, me->gyroY, me->flyUpDownWeightLimit}),
              (std::vector<float>{21, 33, 39, 40}));

    me->rideSound = "hooves";
    me->SetRideProperty(Numbered(19, "slots[9], slots[10], slots[11] = '', 'gallop', 'neigh'").Get());
    EXPECT_EQ((std::vector{me->rideBoostMaxSpeed, me->nearRideCameraOffset, motor.ride.rideSpeed, motor.ride.rideBoostAngular}),
              (std::vector<float>{5, 6, 12, 19}));
    EXPECT_EQ(me->rideSound + me->boostRideSound + me->startRideSound, "hoovesgallopneigh");

    me->InitDodgeParams(Numbered(11, "slots[8] = 150").Get());
    EXPECT_EQ((std::vector{motor.sprint.sprintStopAnimLimit, me->dodgeTargetY, me->dodgeJumpCameraTime}),
              (std::vector<float>{7, 9, 11}));
}

TEST_F(MainPlayerTest, AButtonWinsOverTheKeyboardUntilTheLanding)
{
    using enum VerticalBtnState;
    // A key counts only beyond 0.5 either way, and 0.5 itself is still None. The last round leaves
    // the key at Up, so that the button below has something to win over.
    for (const auto& [key, state] : {std::pair{0.5f, None}, {-0.51f, Down}, {0.51f, Up}}) {
        me->flyVertKeyValue = key;
        EXPECT_EQ(me->flyVertSt(), state);
    }
    me->ChangeFlyState(true);
    EXPECT_TRUE(me->flyForbidMove);
    me->playerMotorView->OnFlyUpDown(true, false);
    EXPECT_EQ(me->flyVertSt(), Down);
    // The end of the flight drops the button, and the key that is still up decides again.
    me->ChangeFlyState(false);
    EXPECT_EQ(me->flyVertSt(), Up);

    me->inputDiveVertValue = -3;
    EXPECT_EQ(me->divingVertSt(), Down);
    me->diveYBtnValue = 1;
    EXPECT_EQ(me->divingVertSt(), Up);
}

TEST_F(MainPlayerTest, AfterAJumpIntoTheWaterTheNamePlateSinksLate)
{
    GiveModel(*me);
    me->modelView->physiqueId = 10004;
    me->InitDefaultHeadHeight();
    me->ChangeSwimState(true, false, true, 0.3f);
    // Moves only the ticks on. After 0.3 the change of height is still under way, and after 0.5 in
    // all it is done.
    ticks.Update(0.3f);
    EXPECT_TRUE(me->updateToplogoHeight);
    ticks.Update(0.2f);
    EXPECT_FALSE(me->updateToplogoHeight);
    EXPECT_NEAR(me->headNode()->localPosition().y, 1.5f, 0.001f);

    me->ChangeSwimState(false, false, false, 0);
    EXPECT_NEAR(me->headNode()->localPosition().y, 1.8f, 0.001f);

    me->ChangeSwimState(true, false, false, 0.3f);
    me->isInSurfing = true;
    me->PlayJumpAction(false, false);
    // He leaves the water in mid-jump, so the end of the jump must go by his state then and not
    // lower the plate for a swimmer.
    me->ChangeSwimState(false, false, false, 0);
    me->OnJumpEnd();
    EXPECT_NEAR(me->headNode()->localPosition().y, 1.8f, 0.001f) << "also that of a surfer who has jumped out";
}

TEST_F(MainPlayerTest, TakesTheFollowedEntitysPlaceAsLongAsThatExists)
{
    const auto leader = Spawn(2, {25, 0, 25});
    leader->FaceTo(90);
    me->StartFollowEntity(2);
    Play();
    leader->OnDestroyEntity();
    // Without the leader he keeps the place and the yaw he took last.
    Play();
    EXPECT_EQ(Position(), (Vector3{25, 0, 25}));
    EXPECT_NEAR(me->GetFaceTo(), 90, 0.01f);
}

TEST_F(MainPlayerTest, AFlockIsCulledAtTheNearerOfTheTwoLimits)
{
    const auto flock = scenery->AddComponent<Draxen::Boids::BoidsGroup>();
    flock->boidsPosition = {20, 0, 30};
    const auto info = Numbered(3);
    // Player and flock are 10 apart: two limits of 20 keep it, and a 5 on either side culls it.
    for (const auto& [own, asked, culled] : {std::tuple{20.0f, 20.0f, false}, {5.0f, 20.0f, true}, {20.0f, 5.0f, true}}) {
        flock->cullDistance = own;
        ASSERT_TRUE(me->OnCheckBoidsCullingInfoNew(flock.Get(), info.Get(), asked));
        EXPECT_EQ(info->GetBool(2), culled);
        // The distance is given squared, 10 * 10 = 100.
        EXPECT_NEAR(info->GetDouble(3), 100, 0.3);
        const auto table = lua->DoString("return {}").As<Held<Draxen::LuaTable>>();
        ASSERT_TRUE(me->OnCheckBoidsCullingInfo(flock.Get(), table.Get(), asked));
        // The fallback is the wrong answer, so a key that is not set fails the check.
        EXPECT_EQ(table->Get("isCulled", !culled), culled);
    }
}

TEST_F(MainPlayerTest, ADiverLearnsWhereHeCanSurface)
{
    Expose("me", me);
    // Returns 99 when there is no result, a height no water surface here comes near.
    lua->DoString(R"(
        function surfaceFrom(start, way)
            local answer = {startPos = start, dir = way}
            me:CheckExitDivingRoomPos(answer)
            return answer.hasResult and answer.waterSurface or 99
        end)");
    const auto surfaceFrom = [&](const char* way) {
        return lua->DoString(Draxen::Format("return surfaceFrom({0})", way)).As<float>();
    };
    EXPECT_NEAR(surfaceFrom("Vector3(50, -1, 20), Vector3(0, -1, 0)"), -0.2f, 0.3f);
    EXPECT_EQ(surfaceFrom("Vector3(50, -1, 20), Vector3(0, 1, 0)"), 99) << "too shallow to stand up in";
    EXPECT_EQ(surfaceFrom("Vector3(20, 1, 20), Vector3(-1, 0, 0)"), 99) << "on land";

    // A step of 1e-5 would take 100000 checks for each unit, and one of zero or less would never
    // arrive. Such an interval has to give one message and no result.
    for (const float interval : {1e-5f, 0.0f, -1.0f}) {
        me->playerMotorView->diving.divingRoomCheckInterval = interval;
        EXPECT_EQ(surfaceFrom("Vector3(50, -1, 20), Vector3(0, -1, 0)"), 99);
        EXPECT_EQ(log.Take("check interval"), 1) << interval;
    }
}
