/*
 * Checks how the player's motor and the Lua logic together move one character who dives, flies,
 * walks or rides. A test puts the actor down with world.Place, plays some frames so that the
 * entity follows, then steers through the motor by stick, by single steps or by a route. The mode
 * has to be set on both sides: SetDoing gets 1 on foot, 3 for a flight and 5 for a dive, and
 * ChangeFlyState or ChangeDivingState tells the entity. Speeds are measured after a first stretch
 * in which the movement settles.
 */
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/navigation/nav_world.h"
#include "host/physics/primitive_colliders.h"
#include "movement/motor/player_motor_view.h"
#include "support/entity_test.h"

using namespace host;
using Draxen::Game::PlayerMotorView;

namespace
{

/// The main player in the lake, moved by the logic itself.
class LogicMotorTest : public EntityTest
{
protected:
    LogicMotorTest()
    {
        lua->DoString("world.SetMainActor(10001) world.SetDoing(10001, 5) world.SetSpeed(10001, 4)");
        filters->AddFilter(me->id);
        me->positionAgent->gameObject().AddComponent<NavAgent>()->SetEnabled(false);
        motor->InitNaviAgent();
        motor->SetSpeed(4);
        // Both hooks agree to everything here, so the stick and the dives are let through; a test
        // that wants a refusal replaces one.
        motor->checkStickMove = [] { return true; };
        motor->postCheckDiving = [](Vector3) { return true; };
    }
    ~LogicMotorTest() override { lua->DoString("world.RemoveActor(10001)"); }

    void Dive(float height)
    {
        // The script gets the place first and 0.2 seconds to bring the entity there, so that the
        // dive begins at the right depth.
        lua->DoString(Draxen::Format("world.Place(10001, 50, {0}, 20, 90)", height));
        Play(0.2f);
        me->ChangeDivingState(true, true);
    }
    Vector3 Position() const { return me->GetPositionVec3(); }

    const Held<EntityMainPlayer> me = Spawn<EntityMainPlayer>(10001);
    // Declared after me, since its initialiser reads me and members are built in this order.
    const Held<PlayerMotorView> motor = static_cast<PlayerMotorView*>(me->motorView().Get());
};

}

TEST_F(LogicMotorTest, ADiverRisesToTheSurfaceFromEveryDepthAndKeepsLookingWhereHeDid)
{
    int surfaced = 0;
    motor->actionDivingOutWater = [&] { ++surfaced; };
    for (const float height : {-2.0f, -2.5f, -4.0f}) {
        Dive(height);
        // Cleared only after Dive, so that just the reports of this ascent count.
        surfaced = 0;
        me->diveYBtnValue = 1;
        Play(3);
        me->diveYBtnValue = 0;
        EXPECT_NEAR(Position().y, -0.2f, 0.05f) << height;
        EXPECT_NEAR(me->positionAgent->eulerAngles().y, 90, 2) << height;
        EXPECT_GT(surfaced, 0) << height;
    }
}

TEST_F(LogicMotorTest, ADiverLooksAheadAfterHisSprintAndSinksHeadFirst)
{
    Dive(-2);
    const Transform& body = *me->positionAgent;
    motor->ChangeDivingSpeed(2.5f);  // the sprint ends a little backwards
    motor->StartDivingSprintMove();
    Play(2.2f);
    EXPECT_NEAR(body.eulerAngles().y, 90, 2);
    me->diveYBtnValue = -1;
    const float before = Position().y;
    Play(0.4f);
    EXPECT_LT(Position().y, before - 0.1f);
    EXPECT_NEAR(body.eulerAngles().x, 20, 5);
    me->diveYBtnValue = 0;
    me->ChangeDivingCombatState(true);
    EXPECT_NEAR(body.eulerAngles().x, 0, 1) << "he fights upright";
    me->ChangeDivingCombatState(false);
    // Death comes 0.7 seconds into a new sprint, while it still carries him.
    motor->StartDivingSprintMove();
    Play(0.7f);
    me->UpdateEntityDeadState(true, 0, 0);
    const Vector3 fallen = Position();
    Play(1);
    EXPECT_LT(Vector3::Distance(Position(), fallen), 0.5f) << "a death ends it";
}

TEST_F(LogicMotorTest, AScriptsStepHasItsLengthAndARefusedDiveEndsAtOnce)
{
    lua->DoString("world.SetDoing(10001, 1) world.Place(10001, 20, 0, 20, 0)");
    Play(0.2f);
    motor->DoMove(Vector3::Right, 1);
    Play(1);
    EXPECT_NEAR(Position().x, 21, 0.05f);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 90, 2) << "he looks where he goes";
    // A new step can come before the logic has taken the last, so pending steps must be summed: 60
    // of 4 * FRAME make 240 * FRAME. Replacing the pending one would fall short.
    for (int frame = 0; frame < 60; ++frame) {
        motor->DoMove(Vector3::Forward, 4 * FRAME);
        Play();
    }
    Play(0.3f);
    EXPECT_NEAR(Position().z, 20 + 4 * 60 * FRAME, 0.05f) << "steps in every frame add up";
    lua->DoString("world.Place(10001, 13, 0, 20, 270)");
    Play(0.5f);
    // This step is the older target, and the stick then takes him past it along the wall. The
    // steps to the left only push against the wall, so a return to that target would show as a
    // smaller z.
    motor->DoMove(Vector3::Forward, 0.1f);
    motor->HandleStickMove({-1, 1});
    Play(1);
    const float atWall = Position().z;
    motor->UpdateLuaStateActived(true);
    for (int frame = 0; frame < 30; ++frame) {
        motor->DoMove(Vector3::Left, 4 * FRAME);
        Play();
    }
    EXPECT_GT(Position().z, atWall) << "he doesn't go back to an older step";
    motor->UpdateLuaStateActived(false);
    motor->HandleStickMove({});
    me->ChangeRideState(true);
    // He is lifted 3 above the ground while riding, so that the dismount happens in the air.
    me->SetAgentPosition({21, 3, 20}, false);
    motor->DoMove(Vector3::Right, 1);
    me->ChangeRideState(false);
    EXPECT_FALSE(me->isFreeFall()) << "the logic brings him down";

    lua->DoString("world.SetDoing(10001, 5)");
    Dive(-2.5f);
    motor->HandleStickMove({0, 1});
    Play(1);
    // The refusal comes in mid-swim. At speed 4 he would go on by 4 in the second measured, and no
    // more than 0.8 is allowed.
    motor->postCheckDiving = [](Vector3) { return false; };
    const float before = Position().z;
    Play(1);
    EXPECT_NEAR(Position().z, before, 0.8f);
}

TEST_F(LogicMotorTest, WhoStopsDivingOnHisWayComesUp)
{
    Dive(-2);
    motor->HandleStickMove({0, 1});
    Play(0.7f);
    // The stick is still pushed here, yet he has to come up to the surface height of -0.2.
    me->ChangeDivingState(false, false);
    Play(1);
    EXPECT_NEAR(Position().y, -0.2f, 0.05f);
    motor->HandleStickMove({});
    Dive(-0.6f);
    motor->StartDivingSprintMove();
    Play(0.7f);
    me->ChangeDivingState(false, false);
    Play(1);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 90, 2);
}

TEST_F(LogicMotorTest, ACurrentCarriesAndBrakesWithItsSpeed)
{
    Dive(-2.5f);
    motor->EnterEnvMechanism(Vector3::Back, 2, PlayerMotorView::EnviromentMechanismSpeedType::VectorAdd, -1, -1);
    // Without the stick the current of 2 carries him backwards; with it, his own 4 less 2 leaves 2
    // forwards. The second Play lasts one second, so the distance covered in it equals the speed.
    for (const auto& [stick, speed] : {std::pair{0.0f, -2.0f}, {1.0f, 2.0f}}) {
        motor->HandleStickMove({0, stick});
        Play(1);
        const float before = Position().z;
        Play(1);
        EXPECT_NEAR(Position().z - before, speed, 0.3f) << stick;
    }
}

TEST_F(LogicMotorTest, AFlightHaltsBeforeAWall)
{
    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    const auto view = GameObject::Create("view");
    motor->cameraViewTrans = &view->transform();
    motor->checkStickFly = [] { return true; };
    me->ChangeFlyState(true);
    me->flyForbidMove = false;
    // From x 18 he would get 32 further in 4 seconds at speed 8, but must halt at about 12.4. With
    // the camera pitched down by 50 he must not sink below the ground either.
    for (const auto& [fights, pitch] : {std::pair{false, 0.0f}, {false, 50.0f}, {true, 0.0f}}) {
        lua->DoString("world.SetDoing(10001, 3) world.SetSpeed(10001, 8) world.Place(10001, 18, 1, 20, 270)");
        Play(0.2f);
        me->ChangeFlyCombatState(fights);
        view->transform().SetEulerAngles({pitch, 270, 0});
        motor->HandleStickMove({0, 1});
        Play(4);
        EXPECT_NEAR(Position().x, 12.4f, 0.5f) << fights << pitch;
        EXPECT_GE(Position().y, 0) << fights << pitch;
        motor->HandleStickMove({});
    }
    me->ChangeFlyCombatState(false);
    me->ChangeFlyState(false);
    DestroyLater(view.Get());
}

TEST_F(LogicMotorTest, ADampedFlightTurnsAndClimbsLessThanTheCameraLooks)
{
    const auto view = GameObject::Create("view");
    view->transform().SetEulerAngles({-20, 90, 0});
    motor->cameraViewTrans = &view->transform();
    motor->checkStickFly = [] { return true; };
    me->ChangeFlyState(true);
    me->flyForbidMove = false;
    lua->DoString("world.SetDoing(10001, 3) world.SetSpeed(10001, 8) world.Place(10001, 26, 12, 26, 90)");
    motor->HandleStickMove({0, 1});
    // Strength 1 keeps him level and 0 gives the steepest climb. The climb is 90 less the angle to
    // straight up, so 58 from up is a climb of 32.
    for (const auto& [strength, climb] : {std::pair{0.0f, 32.0f}, {0.8f, 12.8f}, {1.0f, 0.0f}}) {
        motor->SetDamplingFlyMode(true, strength);
        Play(1);
        const Vector3 before = Position();
        Play(0.5f);
        EXPECT_NEAR(90 - Vector3::Angle(Position() - before, Vector3::Up), climb, 1) << strength;
        EXPECT_NEAR(90 - Vector3::Angle(me->positionAgent->forward(), Vector3::Up), climb, 1) << "his body leans along";
    }
    view->transform().SetEulerAngles({});
    for (const auto& [strength, yaw] : {std::pair{0.0f, 90.0f}, {0.8f, 60.0f}, {1.0f, 0.0f}}) {
        motor->SetDamplingFlyMode(true, strength);
        // The press is moved by 0 to 3 frames, as the yaw must not depend on where it falls. The
        // rest without a stick and the new Place start each try from yaw 0.
        for (int press = 0; press < 4; ++press) {  // before each of the frames between two of the logic
            motor->HandleStickMove({});
            Play(3);
            lua->DoString("world.Place(10001, 26, 12, 26, 0)");
            Play(0.2f + FRAME * static_cast<float>(press));
            motor->HandleStickMove({1, 0});
            Play(0.2f);
            EXPECT_NEAR(me->positionAgent->eulerAngles().y, yaw, 6) << strength;
        }
    }
    me->ChangeFlyState(false);
    DestroyLater(view.Get());
}

TEST_F(LogicMotorTest, TheCamelTurnsAsFastAsItIsToldAndKeepsItsWay)
{
    // The stick points to 180, but within one second he may turn by the rate alone: from 34 to 64
    // at 30, and to 94 at 60. Before that, 3 seconds without a stick must leave him at 34.
    for (const float rate : {30.0f, 60.0f}) {
        lua->DoString("world.SetDoing(10001, 1) world.Place(10001, 20, 0, 20, 34)");
        Play(0.2f);
        motor->SetVehicleCamel(0.5f, 0.5f, rate, rate);
        Play(3);
        EXPECT_NEAR(me->positionAgent->eulerAngles().y, 34, 1.5f);
        motor->HandleStickMove({0, -1});
        Play(1);
        EXPECT_NEAR(me->positionAgent->eulerAngles().y, 34 + rate, rate / 6);
        motor->HandleStickMove({});
        motor->OnRemoveVehicle();
    }
}

TEST_F(LogicMotorTest, WhoLandsLeavesTheTargetOfHisFlight)
{
    lua->DoString("world.SetDoing(10001, 3) world.SetSpeed(10001, 4) world.Place(10001, 20, 0, 20, 0)");
    Play(0.2f);
    me->ChangeFlyState(true);
    // This wind moves him by 3 a second along z, so a flight target that survived the landing
    // would exceed the 0.5 allowed below.
    motor->EnterEnvMechanism(Vector3::Forward, 3, PlayerMotorView::EnviromentMechanismSpeedType::VectorAdd, -1, -1);
    Play(1);
    me->ChangeFlyState(false);
    lua->DoString("world.SetDoing(10001, 1)");
    const float before = Position().z;
    motor->DoMove(Vector3::Right, 0.1f);
    Play(1);
    EXPECT_NEAR(Position().z, before, 0.5f) << "a push doesn't go on with the wind";
}

TEST_F(LogicMotorTest, AStickAtRestEndsNoFlight)
{
    lua->DoString("world.SetDoing(10001, 3) world.SetSpeed(10001, 8) world.Place(10001, 18, 12, 20, 0)");
    Play(0.2f);
    me->ChangeFlyState(true);
    ASSERT_TRUE(motor->NaviToPosition({18, 12, 30}, false, true));
    // A centred stick is reported frame after frame, which must not cancel the route as a real
    // push might.
    for (int zeros = 0; zeros < 10; ++zeros) {
        Play();
        motor->HandleStickMove({});
    }
    Play(3);
    EXPECT_NEAR(Position().z, 30, 0.6f);
    EXPECT_FALSE(motor->IsInFlyNaving());

    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    ASSERT_TRUE(motor->NaviToPosition({18, 12, 20}, false, true));
    Play(0.2f);
    // Both changes, into the fight and out of it, meet a route that is still under way.
    for (const bool fights : {true, false}) {
        me->ChangeFlyCombatState(fights);
        Play(0.3f);
    }
    Play(3);
    EXPECT_NEAR(Position().z, 20, 0.6f) << "nor does a fight";
    me->ChangeFlyState(false);
}

TEST_F(LogicMotorTest, WhoStandsAtAWallSetsOutOnHisSideOfIt)
{
    const auto floors = GameObject::Create("floors");
    // The floors reach from 0 to 10.6 and from 12 to 28, with their tops at height 0. From 11.1
    // the first is 0.5 away and the second 0.9, so simply taking the nearest would start him on
    // the wrong side.
    for (const auto& [middle, length] : {std::pair{5.3f, 10.6f}, {20.0f, 16.0f}}) {
        const auto floor = floors->AddComponent<BoxCollider>();
        floor->SetCenter({middle, -0.5f, 20});
        floor->SetSize({length, 1, 10});
    }
    const auto baker = floors->AddComponent<NavBaker>();
    baker->geometry = NavBaker::Colliders;
    baker->Build();
    NavWorld::Add(baker->data.Get());

    lua->DoString("world.SetDoing(10001, 1) world.Place(10001, 11.1, 0, 20, 0)");  // nearer to the mesh behind the wall
    Play(0.2f);
    EXPECT_TRUE(motor->NaviToPosition({20, 0, 20}, false, false));
    Play(3);
    EXPECT_NEAR(Position().x, 20, 0.5f);

    lua->DoString("world.SetDoing(10001, 3)");
    motor->SetSpeed(8);  // his agent is there long before him
    me->ChangeFlyState(true);
    EXPECT_TRUE(motor->NaviToPosition({13.5f, 0, 20}, false, false));
    Play(4);
    EXPECT_NEAR(Position().x, 13.5f, 0.6f);
    EXPECT_FALSE(motor->IsInFlyNaving()) << "a flight along the mesh ends at its goal";
    me->ChangeFlyState(false);
    lua->DoString("world.SetDoing(10001, 1)");
    motor->SetSpeed(4);

    std::vector<bool> ends;
    motor->actionNaviStopped = [&](bool isThere) { ends.push_back(isThere); };
    EXPECT_TRUE(motor->NaviToPosition({26, 0, 20}, false, false));
    Play(0.5f);
    // He is still on his way to 26 when the mesh goes, so actionNaviStopped has to come exactly
    // once, with false.
    NavWorld::RemoveAll();
    Play(0.5f);
    EXPECT_EQ(ends, std::vector{false}) << "a way that can't go on is no arrival";
    DestroyLater(floors.Get());
}
