/*
 * Each test puts the player in a mode, places him, steers him by stick, fly buttons, dive button
 * or a navigation call, lets time pass with Run or Play, and then checks where he got to.
 * Callbacks set on the motor count warnings, arrivals and ended dive moves, while stops holds true
 * for a way that arrived and false for one broken off. With EntityMainPlayer::logicControl on, the
 * motor mostly leaves the position alone and sends calls to the logic, so those tests read
 * joystickCalls and goCalls instead. A mode, limit or speed left over from one step affects the
 * next, so the order of the calls inside a test matters.
 */
#include "motor_test.h"
#include "support/movement_mode.h"

TEST_F(MotorTest, FlightRisesToTheScenesLimitAndWarnsOnceASecond)
{
    int warnings = 0;
    // Adding the bool counts only the calls that pass true.
    motor->actionFlyOverLimit = [&](bool over) { warnings += over; };
    motor->InitFlyLimitY(4, -100);
    SetMode(*me, MovementMode::Fly, true);
    motor->OnFlyUpDown(true, true);
    Run(1);
    // A steady gain of 5 a second gives speed 5 after one second and a height of 5 / 2 = 2.5, so
    // both checks describe the same acceleration.
    EXPECT_NEAR(me->verticalFlySpeed, 5, 0.11f);
    EXPECT_NEAR(Position().y, 2.5f, 0.15f);
    Run(1);
    // At speed 5 the missing 1.5 units take about 0.3 seconds, so he spends the rest of this
    // second pressed against the limit, and that must still give a single warning.
    EXPECT_FLOAT_EQ(Position().y, 4);
    EXPECT_EQ(warnings, 1);

    motor->OnFlyUpDown(false, true);
    Run(3);
    motor->releaseStick = true;
    // Half a second of this updraft alone would add up to 2.5 units and end at 6.5, so the limit
    // has to hold for outside forces as well as for the button.
    motor->EnterEnvMechanism(Vector3::Up, 5, PlayerMotorView::EnviromentMechanismSpeedType::VectorAdd, -1, -1);
    Run(0.5f);
    EXPECT_FLOAT_EQ(Position().y, 4) << "an updraft lifts him no higher";
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, TheLogicIsSentNoFartherThanTheScenesLimitsOfFlight)
{
    EntityMainPlayer::logicControl = true;
    std::vector<bool> warnings;
    motor->actionFlyOverLimit = [&](bool over) { warnings.push_back(over); };
    motor->InitFlyLimitY(8, 4);
    SetMode(*me, MovementMode::Fly, true);
    // Each entry holds the start height, the direction and the height expected in the call. At 5 a
    // second a rise from 5 would aim at 10 and is cut to 8, and a descent from 7 would aim at 2
    // and is raised to 4.
    for (const auto& [height, up, target] : {std::tuple{5.0f, true, 8.0f}, {8.0f, true, 8.0f}, {7.0f, false, 4.0f}}) {
        me->SetAgentPos({20, height, 20});
        motor->OnFlyUpDown(true, up);
        Run(2);
        // In a joystick call the fields 2, 3 and 4 are the x, y and z of the target voxel, so
        // index 3 is the height.
        EXPECT_EQ(joystickCalls.back()[3], voxels->ChangePos2VoxelPos({20, target, 20}).y) << height;
    }
    EXPECT_EQ(warnings, (std::vector{true, true})) << "one a second, at the upper limit";

    motor->InitFlyLimitY(8, -100);
    // InScene brings the far x back to the edge of the scene, and heading 270 then points him
    // outwards, towards smaller x.
    me->SetAgentPos(voxels->InScene({-1000, 7, 20}));
    me->SetAgentEulerAngles(270.0f);
    motor->HandleStickMove({0, 1});
    Run(2);
    EXPECT_EQ(joystickCalls.back()[2], 0);
    // 255 times 0.707 is about 180, so the tolerance accepts roughly 177 to 183.
    EXPECT_NEAR(joystickCalls.back()[5], 255 * std::sqrt(0.5f), 3) << "against the end of the ground he sinks as in the open";

    // The ban at 6 is lower than the scene's limit of 8, so the lower of the two must win: from 5,
    // a second of rising would otherwise aim at 8.
    me->SetForbidHighFly(true, 6, 0.1f);
    me->SetAgentPos({20, 5, 63.95f});
    me->SetAgentEulerAngles(0.0f);
    motor->OnFlyUpDown(true, true);
    Run(2);
    EXPECT_EQ(joystickCalls.back()[3], voxels->ChangePos2VoxelPos({20, 6, 20}).y) << "against its other end he rises no higher";
    // The new limit lies below the height of 5 at which he stands, so he has to be brought down to
    // it even under logic control.
    motor->InitFlyLimitY(4, -100);
    Run(1);
    EXPECT_EQ(Position().y, 4);
    me->SetForbidHighFly(false, 0, 0);
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, ADiveStartsSlowlyAndEndsAtTheShore)
{
    motor->HandleStickMove({0, 1});
    // The dive is made twice because the slow start must begin afresh with each dive and not just
    // with the first.
    for (const char* dive : {"first", "second"}) {
        me->ChangeDivingState(false, false);
        me->SetAgentPos({50, -2.5f, 20});
        SetMode(*me, MovementMode::Dive, true);
        Run(0.5f);
        // The first half second covers only 0.5 units, while the next one covers 2, which is the
        // full 4 a second.
        EXPECT_NEAR(Position().z, 20.5f, 0.06f) << dive;
        Run(0.5f);
        EXPECT_NEAR(Position().z, 22.5f, 0.15f) << dive;
    }

    me->SetAgentEulerAngles(270.0f);
    Run(3);
    // Unhindered, 3 seconds at 4 a second would take him from x 50 to 38, so stopping near 44.3
    // shows that the shore holds him.
    EXPECT_NEAR(Position().x, 44.3f, 0.4f);
    SetMode(*me, MovementMode::Dive, false);
}

TEST_F(MotorTest, AFlightGoesOverAnObstacle)
{
    // A box is given by its centre and size: this one reaches from x 21.5 to 22.5 and up to y 3,
    // right across the straight line at height 1.
    AddBox({22, 1, 20}, {1, 4, 6});
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 1, 20});
    me->checkSpaceNaviExtendDirect = [] { return true; };
    ASSERT_TRUE(motor->NaviToPosition({35, 1, 20}, false, true));
    Vector3 corners[4];
    ASSERT_EQ(motor->GetFlyNavPath(corners), 4);
    EXPECT_EQ(corners[1], (Vector3{20, 6, 20}));
    // Up 5, across 15 and down 5 makes 25 units, about 5 seconds at 5 a second, which leaves one
    // second to spare.
    Run(6);
    EXPECT_EQ(Position(), (Vector3{35, 1, 20}));
    EXPECT_FALSE(motor->IsInFlyNaving());
    EXPECT_EQ(stops, std::vector{true}) << "the scripts hear that he has arrived";
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, WhoFliesLowAndLooksDownSlidesAlongAWall)
{
    AddBox({26, -0.5f, 26}, {28, 1, 28});
    // The last argument turns the wall by 30 degrees, so a flight straight along z meets it at a
    // slant and can be led aside.
    AddBox({25, 2, 22}, {20, 4, 1}, {0, 30, 0});
    SetMode(*me, MovementMode::Fly, true);
    const auto view = GameObject::Create("view");
    view->transform().SetEulerAngles({40, 0, 0});
    motor->cameraViewTrans = &view->transform();
    me->SetAgentPos({25, 0, 20});
    motor->HandleStickMove({0, 1});
    Run(2);
    // The stick asks for movement along z only, so a shift in x of more than 2 can only come from
    // sliding along the wall.
    EXPECT_GT(std::abs(Position().x - 25), 2);
    SetMode(*me, MovementMode::Fly, false);
    DestroyNow(view.Get());
}

TEST_F(MotorTest, UnderLogicControlAFlightReportsASecondOfTravelAndItsStop)
{
    EntityMainPlayer::logicControl = true;
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 5, 20});
    motor->HandleStickMove({0, 1});
    Run(1.5f);
    const auto ahead = voxels->ChangePos2VoxelPos({20, 5, 25});
    // The target lies one second ahead, 5 units along z, and the last field says that it is to be
    // used. The -1 stands for no vertical direction.
    EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, ahead.x, ahead.y, ahead.z, 0, 0, 1}));
    EXPECT_EQ(Position(), (Vector3{20, 5, 20}));

    motor->EnterEnvMechanism(Vector3::Right, 5, PlayerMotorView::EnviromentMechanismSpeedType::VectorAdd, 20, -1);
    // After the reset a single frame is enough to bring a fresh report, so the wind shows up in
    // the very next call.
    motor->ResetLogicPosReport();
    Run(FRAME);
    // Flight and wind are both 5 a second and would add up to about 7.07. The sum is cut back to
    // length 5, which puts the target about 3.54 units away on both axes.
    const auto aside = voxels->ChangePos2VoxelPos(Vector3{20, 5, 20} + Vector3{1, 0, 1}.Normalized() * 5);
    EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, aside.x, aside.y, aside.z, 0, 0, 1})) << "a second of the wind, too";
    motor->ExitAllEnvMechanism();

    motor->HandleStickMove({});
    Run(FRAME);
    // A stop is told twice: as a joystick call with no direction and no target, and as a go call
    // that keeps the heading but has speed 0.
    EXPECT_EQ(joystickCalls.back(), (NativeCall{-1, -1, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(goCalls.back(), (NativeCall{me->GetLogicDir(), 0}));
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, UnderLogicControlARideReportsItsHeadingAndADiveItsTargets)
{
    EntityMainPlayer::logicControl = true;
    me->ChangeRideState(true);
    motor->HandleStickMove({1, 0});
    Run(2 * FRAME);
    // The whole list is compared, so two frames must give exactly two reports, one for each frame.
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}, {64, 15}}));
    me->ChangeRideState(false);

    me->SetAgentPos({50, -3, 20});
    me->ChangeDivingState(true, true);
    motor->HandleStickMove({0, 1});
    // Without the delay at the start of a dive, the full speed is already reported within the 0.3
    // seconds that follow.
    motor->diving.divingStartMoveForwardDelay = 0;
    Run(0.3f);
    const auto aSecondAhead = voxels->ChangePos2VoxelPos({50, -3, 24});
    // The speed is sent as a share of 255, and 4 / 5 of 255 is 204.
    EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, aSecondAhead.x, aSecondAhead.y, aSecondAhead.z, 204, 0, 1}))
        << "4 of 5 a second";
    EXPECT_EQ(Position(), (Vector3{50, -3, 20}));
}

TEST_F(MotorTest, FlightCombatAsksForASecondOfTravel)
{
    EntityMainPlayer::logicControl = true;
    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 5, 20});
    me->ChangeFlyCombatState(true);
    // The reset makes the motor report again even if nothing has changed, so the result belongs to
    // the current input and is not left over from an earlier step.
    const auto lastCall = [this] {
        motor->ResetLogicPosReport();
        Run(2 * FRAME);
        return joystickCalls.back();
    };
    // With useDestination 0 the expected voxel is all zeros and the target passed in is ignored.
    const auto ask = [this](int dir, int yDir, Vector3 target, int useDestination = 1) {
        const auto voxel = useDestination ? voxels->ChangePos2VoxelPos(target) : VoxelRuntime::VoxelVector3{};
        return NativeCall{dir, yDir, voxel.x, voxel.y, voxel.z, 0, 0, useDestination};
    };

    motor->HandleStickMove({0, 1});
    EXPECT_EQ(lastCall(), ask(0, -1, {20, 5, 25}));
    motor->HandleStickMove({});
    motor->OnFlyUpDown(true, true);
    EXPECT_EQ(lastCall(), ask(-1, 127, {20, 10, 20}));
    // The underside of this box is at 7.5, below the height of 10 that a second of rising would
    // reach. The call then carries neither a direction nor a target, the same as after the button
    // is released.
    AddBox({20, 8, 20}, Vector3::One);
    EXPECT_EQ(lastCall(), ask(-1, -1, {}, 0)) << "close below a roof";
    motor->OnFlyUpDown(false, true);
    EXPECT_EQ(lastCall(), ask(-1, -1, {}, 0));

    me->ChangeBulletTime(true, 1);  // now the client moves him
    motor->HandleStickMove({0, 1});
    Run(0.5f);
    // Half a second at 5 a second is 2.5 units, moved by the client itself although logicControl
    // is still on.
    EXPECT_NEAR(Position().z, 22.5f, 0.3f);
    motor->HandleStickMove({});
    me->ChangeBulletTime(false, 1);
    me->SetAgentPos({20, 5, 20});
    EntityMainPlayer::logicControl = false;  // the logic's own player stands elsewhere
    motor->DirectFlyTo({30, 5, 20});
    // A flight to a point sends neither direction and a target only 1 unit ahead, not the full
    // second of travel that the stick asks for.
    EXPECT_EQ(lastCall(), ask(-1, -1, {21, 5, 20}));
    // Half a unit from the goal counts as arrival, so one frame is enough to end the flight.
    me->SetAgentPos({29.5f, 5, 20});
    Run(FRAME);
    EXPECT_FALSE(motor->IsInFlyNaving());
    EXPECT_EQ(stops, std::vector{true}) << "the scripts hear that he has arrived";

    motor->DirectFlyTo({20, 5, 20});
    // The stick takes over from the flight to a point, which is reported as broken off and adds
    // false to stops.
    motor->HandleStickMove({0, 1});
    Run(FRAME);
    EXPECT_FALSE(motor->IsInFlyNaving()) << "he doesn't fly back when the stick is released";
    EXPECT_EQ(stops, (std::vector{true, false}));
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, ADiverKeepsOffTheGroundFindsARoomBehindAWallAndSwimsOnAlongTheSurface)
{
    // The trigger box covers x 54 to 58 and y -7 to -3, and the water's surface lies at -0.2. The
    // numbers checked below depend on these.
    files.Add("grotto", R"({"regionXCount": 1, "regionZCount": 1, "minPosX": 0, "minPosY": -50, "minPosZ": 0})",
              R"([{"shape": "plane", "y": -5}, {"shape": "box", "at": [56, -5, 32], "size": [4, 4, 64], "trigger": 7},
                  {"shape": "water", "y": -0.2}])");
    lua->DoString("world.EnterScene('grotto')");
    voxels->InitScene(SceneHash("grotto"));
    EntityMainPlayer::logicControl = false;
    std::vector<Vector3> rooms;
    int surfaced = 0;
    motor->checkInDivingRoom = [](int trigger) { return trigger == 7; };
    motor->actionEnterDivingRoom = [&](Vector3 place) { rooms.push_back(place); };
    motor->actionDivingOutWater = [&] { ++surfaced; };

    AddBox({50, -4, 20}, {10, 1, 10});
    me->SetAgentPos({50, -2.9f, 20});
    me->SetAgentEulerAngles(90.0f);
    SetMode(*me, MovementMode::Dive, true);
    motor->HandleStickMove({0, 1});
    Run(FRAME);
    // The box below him ends at -3.5, so he is lifted from -2.9 to keep 1 unit above it.
    EXPECT_NEAR(Position().y, -2.5f, 0.01f);
    Run(3);
    ASSERT_FALSE(rooms.empty());
    EXPECT_NEAR(Position().x, 54, 0.2f);
    // The place handed over lies just inside the near face of the trigger at x 54 and 2 units
    // above its top at -3.
    EXPECT_LT(Vector3::Distance(rooms.front(), {54.1f, -1, 20}), 0.3f);
    EXPECT_EQ(surfaced, 0);

    motor->HandleStickMove({});
    me->diveYBtnValue = 1;
    Run(2);
    EXPECT_GT(surfaced, 0);

    me->diveYBtnValue = 0;
    me->SetAgentEulerAngles(Vector3{-30, 270, 0});  // he looks up
    motor->HandleStickMove({0, 1});
    Run(1);
    EXPECT_LT(Position().x, 52);
    // Looking up by 30 degrees would carry him out of the water, but he stays at the surface and
    // all that is left is the way along it.
    EXPECT_NEAR(Position().y, -0.2f, 0.05f);
    motor->HandleStickMove({});
    SetMode(*me, MovementMode::Dive, false);
}

TEST_F(MotorTest, ADivingVehicleGlidesOnAndStaysInTheWater)
{
    int refusals = 0;
    motor->actionVehicleForbidOutWater = [&] { ++refusals; };
    me->SetAgentPos({50, -2.5f, 20});
    SetMode(*me, MovementMode::Dive, true);
    me->SetVehicleStatus(true, Draxen::GameConst::VEHICLE_CONTROL_DIVING, 0);
    motor->HandleStickMove({0, 1});
    Run(1);
    // The vehicle gains about 2 a second each second: it covers 1 unit in the first second and,
    // once the stick is let go, glides about 1 more while it slows down.
    EXPECT_NEAR(Position().z, 21, 0.1f);
    motor->HandleStickMove({});
    Run(1.1f);
    EXPECT_NEAR(Position().z, 22, 0.15f);

    me->diveYBtnValue = 1;
    Run(1);
    // The vehicle is held about half a unit below the surface, and the attempts to rise farther
    // are what the callback counts.
    EXPECT_NEAR(Position().y, -0.7f, 0.07f);
    EXPECT_GT(refusals, 0);

    me->diveYBtnValue = 0;
    // The first pass leaves the vehicle and enters it again, the second ends the dive while he
    // stays inside. Either way the speed built up before must be gone, or he would glide on from z
    // 20.
    for (const bool surfaces : {false, true}) {
        motor->HandleStickMove({0, 1});
        Run(1);
        motor->HandleStickMove({});
        if (surfaces) me->ChangeDivingState(false, false);
        for (const bool inside : {surfaces, true}) me->SetVehicleStatus(inside, Draxen::GameConst::VEHICLE_CONTROL_DIVING, 0);
        me->SetAgentPos({50, -2.5f, 20});
        SetMode(*me, MovementMode::Dive, true);
        Run(1);
        EXPECT_NEAR(Position().z, 20, 0.01f) << (surfaces ? "the next dive" : "the next vehicle") << " begins at rest";
    }
    SetMode(*me, MovementMode::Dive, false);
}

TEST_F(MotorTest, WhoHasLeftASinkingVehicleHoversOnHisOwnWings)
{
    me->SetVehicleStatus(true, Draxen::GameConst::VEHICLE_CONTROL_FLY, 0);
    me->SetAgentPos({20, 12, 20});
    motor->OnFlyUpDown(true, false);
    Run(1);
    EXPECT_LT(Position().y, 10);
    // The button is released before he leaves the vehicle, so any sinking that remained afterwards
    // would come from a speed left over and not from input.
    motor->OnFlyUpDown(false, false);
    me->SetVehicleStatus(false, 0, 0);

    me->SetAgentPos({20, 12, 20});
    SetMode(*me, MovementMode::Fly, true);
    Run(1);
    EXPECT_EQ(Position().y, 12);
    me->verticalFlySpeed = 3;
    // He is in no vehicle at this point, so repeating the same status must not reset the speed of
    // his own flight.
    me->SetVehicleStatus(false, 0, 0);
    EXPECT_EQ(me->verticalFlySpeed, 3) << "his own flight goes on";
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, ScriptedDivesSinkAndFloatUp)
{
    std::vector<int> ended;
    motor->actionDivingMoveEnd = [&](int kind) { ended.push_back(kind); };
    me->SetAgentPos({50, -0.4f, 20});
    SetMode(*me, MovementMode::Dive, true);
    me->diveYOffset = 0;
    motor->diving.prepareDivingDistance = 2;
    motor->StartDivingPrepareMove();
    Run(2.2f);
    // The sinking covers prepareDivingDistance, from -0.4 down by 2 to -2.4.
    EXPECT_NEAR(Position().y, -2.4f, 0.1f);

    motor->StartDivingChockFloatMove(-1, -0.5f);
    Run(4.5f);
    EXPECT_NEAR(Position().y, -0.5f, 0.01f);
    // Each scripted move reports its own kind when it ends: 1 for the sinking and 3 for the float,
    // which stops at the height given as its second argument.
    EXPECT_EQ(ended, (std::vector{1, 3}));
    SetMode(*me, MovementMode::Dive, false);
}

TEST_F(MotorTest, HeIsIdleAgainAfterAFlightHoweverItEnds)
{
    SetMode(*me, MovementMode::Fly, true);
    const std::function<void()> arrives = [this] { Run(4); }, isStopped = [this] { motor->StopNavigation(false, false, false); };
    const std::function<void()> lands = [this] {
        SetMode(*me, MovementMode::Fly, false);
        motor->OnFlyStateChanged();
    };
    // Landing has to come last, because it switches off the flight mode that the other two endings
    // need and that is set only once, before the loop.
    for (const auto& end : {arrives, isStopped, lands}) {
        me->SetAgentPos({20, 12, 20});
        ASSERT_TRUE(motor->NaviToPosition({25, 12, 20}, false, false));
        // The second order comes while the first flight is still going on. Replacing it must not
        // leave him idle or without an active agent.
        ASSERT_TRUE(motor->NaviToPosition({20, 12, 25}, false, false));
        Run(FRAME);
        EXPECT_TRUE(motor->IsInFlyNaving() && me->NaviAgentActive()) << "he flies to the new target";
        end();
        EXPECT_TRUE(me->Idle() && !motor->IsInFlyNaving());
    }
}

TEST_F(MotorTest, AChaseFliesAlsoWithALockedStateAndEndsWithAClickOnTheGround)
{
    using enum Draxen::Entites::ENTITY_STATE;
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 12, 20});
    me->ChaseTo({25, 12, 20, 0});
    EXPECT_TRUE(me->Chasing() && motor->CanStateNaviState());
    EXPECT_EQ(me->entityState(), NAVI_MOVE);

    me->LockMove(true);
    me->ChaseTo({25, 12, 20, 0});
    // The locked state must not hold back the chase, and the chase must not undo the lock either.
    Run(4);
    EXPECT_NEAR(Position().x, 25, 0.1f);
    EXPECT_TRUE(me->MoveLocked());
    me->LockMove(false);
}

TEST_F(MotorTest, AFlightWithoutAStraightWayWalksAndEndsInTheAir)
{
    using enum Draxen::Game::FLY_NAVI_STATE;
    AddBox({50, -0.5f, 20}, {6, 1, 6});
    BuildMesh();
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({30, 3, 25});
    ASSERT_TRUE(motor->NaviToPosition({51, 0, 20}, false, false));
    // The way has three parts: he flies down to the mesh, walks along it and flies the rest to the
    // goal.
    EXPECT_EQ(motor->flyNaviState, TO_NAVI_START_DOWN);
    Run(1);
    EXPECT_EQ(motor->flyNaviState, NAVI);
    // The cap of 300 frames makes a walk that never ends fail in the next check instead of hanging
    // the test.
    for (int frame = 0; frame < 300 && motor->flyNaviState == NAVI; ++frame) Run(FRAME);
    EXPECT_EQ(motor->flyNaviState, NAVI_END_FLY);
    EXPECT_NEAR(Position().x, 39.5f, 0.6f);
    Run(3);
    EXPECT_LT(Vector3::Distance(Position(), {51, 0, 20}), 0.6f);
    EXPECT_FALSE(motor->IsInFlyNaving());
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, AFlightLandsOnTheMeshThatLiesTowardsItsGoal)
{
    AddBox({30, -1.5f, 25}, {5, 1, 5});  // nearer, but under the ground
    AddBox({36, -0.5f, 25}, {6, 1, 5});
    BakeMesh();
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({30, 2.5f, 25});
    // A goal left from an earlier flight points along z. If it were used to choose the landing
    // place, the result would not lie towards the new goal at x 38.
    motor->navDest = {30, 0, 60};  // of a former flight
    ASSERT_TRUE(motor->NaviToPosition({38, 0, 25}, false, false));
    Vector3 corners[4];
    ASSERT_EQ(motor->GetFlyNavPath(corners), 2);
    EXPECT_EQ(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::TO_NAVI_START_DOWN);
    // The second box begins at x 33, so he lands just inside its near edge, although the first box
    // lies directly below him.
    EXPECT_NEAR(corners[1].x, 33.5f, 0.3f);
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, HighFlightCanBeForbidden)
{
    AddBox({26, -0.5f, 26}, {28, 1, 28});
    SetMode(*me, MovementMode::Fly, true);
    me->SetForbidHighFly(true, 10, 0.1f);
    for (const float x : {20, 8}) {  // over the box and over bare voxels
        me->SetAgentPos({x, 12, 20});
        motor->HandleStickMove({0, 1});
        Run(1.5f);
        EXPECT_NEAR(Position().y, 10, 0.1f) << x;
    }
    me->SetForbidHighFly(true, 1, 0.1f);
    // The limit of 1 must bring him down about 2 units while the stick, still held from the loop,
    // keeps pushing him forward at heading 90.
    me->SetAgentPos({10.3f, 3.05f, 20});
    me->SetAgentEulerAngles(90.0f);
    Run(2);
    EXPECT_NEAR(Position().y, 1, 0.1f) << "he gets off a wall";
    motor->HandleStickMove({});
    Run(FRAME);

    me->getSpaceNaviMaxDistance = [] { return 100.0f; };
    ASSERT_TRUE(motor->NaviToPosition({30, 15, 30}, false, true));
    // The goal at 15 lies above the limit of 10. The order is still accepted, only not as a
    // straight flight.
    EXPECT_NE(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::DIRECT_FLY) << "it would lead too high";
    motor->StopNavigation(false, true, false);
    me->SetForbidHighFly(false, 0, 0);
    ASSERT_TRUE(motor->NaviToPosition({30, 15, 30}, false, true));
    EXPECT_EQ(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::DIRECT_FLY);
    // The goal at 15 lies below the new limit of 20, so setting a limit must not break off a
    // flight that keeps to it.
    me->SetForbidHighFly(true, 20, 0.1f);
    EXPECT_EQ(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::DIRECT_FLY) << "it stays below the new limit";
    me->SetForbidHighFly(false, 0, 0);
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, AFlightThatEndsWhileItsWayIsSoughtDoesNotGoOn)
{
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 12, 20});
    me->getSpaceNaviMaxDistance = [] { return 100.0f; };
    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    me->SetForbidHighFly(true, 14, 0.1f);
    ASSERT_TRUE(motor->NaviToPosition({30, 12, 20}, false, true));
    EXPECT_EQ(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::DIRECT_FLY);
    ASSERT_TRUE(motor->NaviToPosition({30, 18, 30}, false, true));  // too high for a straight flight
    // The new order ends the straight flight at once, while its own way is still being sought, so
    // no flight state is set in between.
    EXPECT_EQ(motor->flyNaviState, Draxen::Game::FLY_NAVI_STATE::NONE);

    motor->StopNavigation(false, true, false);
    const Vector3 stopped = Position();
    // This leaves time for the search to deliver its way, which must no longer set him moving
    // after the stop.
    Play(1);
    EXPECT_FALSE(me->isSpaceNav);
    EXPECT_LT(Vector3::Distance(Position(), stopped), 0.1f);
    me->SetForbidHighFly(false, 0, 0);
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, AFlightLeavesItsWayForANewTarget)
{
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 12, 20});
    me->getSpaceNaviMaxDistance = [] { return 100.0f; };
    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    me->SetForbidHighFly(true, 14, 0.1f);
    // The goal at 18 is above the limit of 14 and needs a searched way, while the next one at 12
    // can be reached directly. The second order therefore has to end the space navigation as well
    // as change the target.
    ASSERT_TRUE(motor->NaviToPosition({20, 18, 40}, false, true));
    Play(1);
    EXPECT_TRUE(me->isSpaceNav);
    ASSERT_TRUE(motor->NaviToPosition({30, 12, 20}, false, true));
    Play(4);
    EXPECT_LT(Vector3::Distance(Position(), {30, 12, 20}), 0.1f);
    me->SetForbidHighFly(false, 0, 0);
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, FlightIsDampedBoostedAndShown)
{
    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 5, 20});
    motor->SetDamplingFlyMode(true, 1);
    motor->HandleStickMove({1, 0});
    Run(0.5f);
    // The stick is pushed sideways, yet he goes on along z and x stays at 20.
    EXPECT_NEAR(Position().x, 20, 0.01f) << "it keeps its heading";
    EXPECT_GT(Position().z, 20.5f);
    motor->SetDamplingFlyMode(false, 0);

    int ended = 0;
    motor->actionStopFlyShow = [&] { ++ended; };
    me->flyShow = true;
    for (const Vector2 pan : {Vector2{1, 0}, {0, -1}}) {
        // The heading is set back before each push so that both start alike. Together the two
        // pushes may end the show only once.
        me->SetAgentEulerAngles(0.0f);
        motor->HandleStickMove(pan);
        Run(FRAME);
    }
    EXPECT_EQ(ended, 1);
    me->flyShow = false;
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, OthersFlyStraightByFixedSteps)
{
    EntityMainPlayer::logicControl = true;  // of the player, who stands behind a wall
    me->SetAgentPos({5, 0, 20});
    const auto bird = Spawn<MovableEntity>(2, {20, 1, 20});
    SetMode(*bird, MovementMode::Fly, true);
    bird->DirectFlyTo({26, 1, 20});
    for (int frame = 0; frame < 15; ++frame) {
        FrameLoop::Step(FRAME);
        // The bird's view is updated by hand after each frame.
        bird->motorView()->CommonUpdate();
    }
    // 15 steps cover 2.5 units, a sixth of a unit each, which is 5 a second at 30 steps a second.
    EXPECT_NEAR(bird->GetPositionVec3().x, 22.5f, 0.01f);
    EXPECT_NEAR(bird->positionAgent->eulerAngles().y, 90, 1);
    SetMode(*bird, MovementMode::Fly, false);
}

TEST_F(MotorTest, AWayThatIsLeftOrNotFoundIsOver)
{
    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    // This handler ends the space navigation but records nothing itself, so it adds no entry to
    // stops.
    me->actionStopSpaceNavi = [this](bool) { me->StopSpaceNavi(); };
    me->getSpaceNaviMaxDistance = [] { return 100.0f; };
    const Vector3 start{50, -1.5f, 10};
    me->SetAgentPos(start);
    SetMode(*me, MovementMode::Dive, true);
    ASSERT_TRUE(motor->NaviToPosition({60, -4, 30}, false, false));
    Play(1);
    ASSERT_TRUE(me->isSpaceNav);
    motor->HandleStickMove({0, 1});
    Run(FRAME);
    EXPECT_EQ(stops, std::vector{false});
    const Vector3 taken = Position();
    Run(1.5f);
    // The stick must really move him after it has taken over. At 4 a second, 1.5 seconds allow at
    // most 6 units, and the slow start takes some of that away.
    EXPECT_GT(Vector3::Distance(Position(), taken), 3);
    motor->HandleStickMove({});

    // With a search count of 1 no way can be found. The old value is kept because this is a static
    // member that would otherwise carry over into other tests.
    const int limit = std::exchange(PlayerMotorView::MAIN_PLAYER_SPACE_SEARCH_COUNT, 1);
    ASSERT_TRUE(motor->NaviToPosition({60, -4, 30}, false, false));
    Play(1);
    EXPECT_EQ(stops, (std::vector{false, false}));
    EXPECT_EQ(motor->naviWay, Draxen::Game::NAVI_WAY::None);
    PlayerMotorView::MAIN_PLAYER_SPACE_SEARCH_COUNT = limit;
    SetMode(*me, MovementMode::Dive, false);

    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 12, 20});
    me->SetForbidHighFly(true, 14, 0.1f);
    ASSERT_TRUE(motor->NaviToPosition({30, 18, 30}, false, true));  // too high for a straight flight
    ASSERT_TRUE(motor->IsInFlyNaving());
    Play(1);
    EXPECT_EQ(stops, (std::vector{false, false, false}));
    EXPECT_FALSE(motor->IsInFlyNaving() || me->flyMoving);
    me->SetForbidHighFly(false, 0, 0);
    SetMode(*me, MovementMode::Fly, false);
    // The voxels have a limit of their own, which putting the static member back does not reset.
    voxels->SetSpaceNavMaxSearchCount(limit);
}

TEST_F(MotorTest, AWayEndsWithARefusedTargetAndWithItsVehicle)
{
    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    me->SetAgentPos({50, -1.5f, 10});
    SetMode(*me, MovementMode::Dive, true);
    ASSERT_TRUE(motor->NaviToPosition({60, -4, 30}, false, false));
    Play(1);
    ASSERT_TRUE(me->isSpaceNav);
    // The order is refused, but it still ends the way he was following, which is reported as
    // broken off.
    EXPECT_FALSE(me->SpaceNaviToPosition({20, -3, 5}, 0, true, 50, true));  // inside the ground
    Run(FRAME);
    EXPECT_EQ(stops, std::vector{false});
    EXPECT_EQ(motor->naviWay, Draxen::Game::NAVI_WAY::None);
    EXPECT_TRUE(me->Idle());

    ASSERT_TRUE(motor->NaviToPosition({60, -4, 30}, false, false));
    Play(1);
    ASSERT_TRUE(me->isSpaceNav);
    EXPECT_FALSE(motor->NaviToPosition({20, 0, 5}, false, false)) << "no diver swims ashore";
    Run(FRAME);
    // The exchange empties the list while checking it, so the part with the vehicle below starts
    // counting from nothing.
    EXPECT_EQ(std::exchange(stops, {}), (std::vector{false, false}));
    EXPECT_TRUE(me->Idle() && !me->isSpaceNav);
    SetMode(*me, MovementMode::Dive, false);

    me->SetAgentPos({20, 12, 20});
    me->SetVehicleStatus(true, Draxen::GameConst::VEHICLE_CONTROL_FLY, 0);
    me->DirectFlyTo({40, 12, 20});
    Run(1);
    ASSERT_GT(Position().x, 24);
    // Leaving the vehicle must end its flight to a point, with a report of false because the goal
    // at x 40 is still far off.
    me->SetVehicleStatus(false, 0, 0);
    Run(FRAME);
    EXPECT_EQ(stops, std::vector{false});
    EXPECT_EQ(motor->naviWay, Draxen::Game::NAVI_WAY::None);
}

TEST_F(MotorTest, SurfacingEndsWhatADiveBegan)
{
    std::vector<int> ended;
    motor->actionDivingMoveEnd = [&](int kind) { ended.push_back(kind); };
    // The numbers are the kinds that actionDivingMoveEnd reports, so the same value chooses the
    // move and serves as the expected result. 0 starts no move and expects no report.
    for (const int move : {2, 0, 1, 3}) {  // a sprint, none, sinking in, choking
        ended.clear();
        me->SetAgentPos({50, -2.5f, 20});
        SetMode(*me, MovementMode::Dive, true);
        if (move == 1) motor->StartDivingPrepareMove();
        if (move == 2) motor->StartDivingSprintMove();
        if (move == 3) motor->StartDivingChockFloatMove(-1, -0.5f);
        Run(0.2f);
        EXPECT_NEAR(Position().z, move == 2 ? 20.8f : 20, 0.1f);
        me->ChangeDivingState(false, false);
        me->SetAgentPos({20, 0, 20});
        // The 5 seconds are longer than the scripted moves need, so a move that outlived the dive
        // would show up as a change of height or a second report.
        Run(5);
        EXPECT_EQ(Position().y, 0) << move;
        EXPECT_EQ(ended, move ? std::vector{move} : std::vector<int>{});
    }
}

TEST_F(MotorTest, ADiverSinksSprintsAndFindsItsWay)
{
    std::vector<int> ended;
    motor->actionDivingMoveEnd = [&](int kind) { ended.push_back(kind); };
    me->SetAgentPos({50, -1.5f, 10});
    SetMode(*me, MovementMode::Dive, true);
    me->diveYOffset = 0;
    me->diveYBtnValue = -1;
    Run(0.7f);
    EXPECT_NEAR(Position().y, -2.8f, 0.15f);
    me->diveYBtnValue = 0;

    me->SetAgentEulerAngles(0.0f);
    motor->StartDivingSprintMove();
    Run(2.1f);
    // The sprint covers about 15.8 units in 2.1 seconds, some 7.5 a second, well above the normal
    // 4.
    EXPECT_NEAR(Position().z, 25.8f, 0.6f);
    EXPECT_EQ(ended, std::vector{2});

    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    // This handler both records the result and stops the space navigation, so the first entry in
    // stops tells whether the way ended by arriving.
    me->actionStopSpaceNavi = [this](bool arrived) {
        stops.push_back(arrived);
        me->StopSpaceNavi();
    };
    ASSERT_TRUE(motor->NaviToPosition({60, -4, 30}, false, false));
    Play(8);
    // He ends about 1.5 units above the height asked for. With a tolerance of 1, reaching -4
    // itself would fail the check.
    EXPECT_LT(Vector3::Distance(Position(), {60, -2.5f, 30}), 1);
    EXPECT_FALSE(me->isSpaceNav || motor->naviWay != Draxen::Game::NAVI_WAY::None);
    EXPECT_TRUE(!stops.empty() && stops.front());
    SetMode(*me, MovementMode::Dive, false);
}
