/*
 * Drives the player's motor frame by frame and checks where he ends up, which way he faces and
 * what the logic is told. A test sets a stick direction or a navigation goal, lets time pass with
 * Run, then reads the position, the recorded calls and stops. While the client has control the
 * motor moves him itself; under logicControl it reports and he stays put, unless a platform or
 * bullet time hands him to the client. BuildMesh must precede navigation, since it also gives him
 * his agent, and must follow the boxes that belong to the mesh.
 */
#include "motor_test.h"
#include "support/movement_mode.h"

TEST_F(MotorTest, TheStickWalksThePlayerUpToAWall)
{
    Run(0.2f);
    motor->HandleStickMove({-1, 0});
    Run(1);
    // He starts at x = 20 and walks at speed 5, so one second to the left ends at 15.
    EXPECT_NEAR(Position().x, 15, 0.15f);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 270, 1);
    EXPECT_TRUE(me->StickMoving());

    // A frame in the middle of a walk must not allocate, so whatever the motor needs for a step
    // has to be reused from the frames before.
    const Allocations allocations;
    motor->CommonUpdate();
    EXPECT_EQ(allocations.count(), 0u);

    Run(2);
    // Two more seconds would take him from 15 to 5; that he is still near 11 shows the wall
    // holding him while the stick stays pushed.
    EXPECT_NEAR(Position().x, 11, 0.6f);
    motor->HandleStickMove({});
    Run(FRAME);
    EXPECT_TRUE(me->Idle());
    // With the client in control, a plain walk sends the logic no go call.
    EXPECT_TRUE(goCalls.empty());
}

TEST_F(MotorTest, UnderLogicControlWalkingIsOnlyReported)
{
    EntityMainPlayer::logicControl = true;
    motor->HandleStickMove({1, 0});
    Run(2 * FRAME);
    motor->HandleStickMove({});
    Run(5 * FRAME);
    EXPECT_EQ(Position(), (Vector3{20, 0, 20}));
    // The joystick call goes out when the stick changes, once for east (64) and once for the
    // release (-1), not once a frame.
    EXPECT_EQ(joystickCalls, (std::vector<NativeCall>{{64, -1, 0, 0, 0, 0, 0, 0}, {-1, -1, 0, 0, 0, 0, 0, 0}}));
    // The go call is repeated in both walking frames, while the five frames after the release send
    // a single stop with speed 0.
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}, {64, 15}, {me->GetLogicDir(), 0}}));

    motor->HandleStickMove({1, 0});
    Run(FRAME);
    // The stick is still held here, so it is his death alone that must turn the next go call into
    // a stop.
    me->UpdateEntityDeadState(true, 0, 0);
    Run(FRAME);
    EXPECT_EQ(goCalls.back(), (NativeCall{me->GetLogicDir(), 0})) << "whoever falls while he runs stays there";
}

TEST_F(MotorTest, DirectionCodesWrapAround)
{
    // A circle has 256 codes: 90 degrees give 90 / 360 * 256 = 64. 359 degrees give 255.3 and
    // round to 255, but 359.5 give 255.6, which rounds to 256 and has to wrap to 0.
    for (const auto& [yaw, code] : {std::pair{0.0f, 0}, {90.0f, 64}, {359.0f, 255}, {359.5f, 0}}) {
        motor->stickPan = (Quaternion::Euler(0, yaw, 0) * Vector3::Forward).XZ();
        EXPECT_EQ(motor->GetDir(), code) << yaw;
    }
}

TEST_F(MotorTest, TargetsAreReportedTenTimesASecondWithTheirSpeedFactor)
{
    EntityMainPlayer::logicControl = true;
    motor->stickPan = {0, 1};
    for (int frame = 0; frame < 50; ++frame) {
        FrameLoop::Step(FRAME);
        motor->ReportPos({20 + 0.01f * static_cast<float>(frame), 0, 25}, 5);
    }
    // The 50 frames make one second. Depending on where the interval falls, 9 or 10 reports fit
    // in, hence 9.5 with a tolerance of 0.5.
    EXPECT_NEAR(static_cast<double>(joystickCalls.size()), 9.5, 0.5);

    // A full step in one frame is 5 * 0.02 = 0.1. A step of 0.02 is a fifth of that and is sent as
    // 0.2 * 255 = 51, while a full step and no step at all are both sent as 0.
    for (const auto& [distance, factor] : {std::pair{0.0f, 0}, {0.02f, 51}, {0.1f, 0}}) {
        // Without the reset the interval since the last report would swallow this one, and back()
        // would still show the old call.
        motor->ResetLogicPosReport();
        motor->ReportPos({20, 0, 25}, distance);
        // The voxel expected is the one at the given distance from him, not the one of the target
        // at z = 25.
        const auto voxel = voxels->ChangePos2VoxelPos({20, 0, 20 + distance});
        EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, voxel.x, voxel.y, voxel.z, factor, 0, 1}));
    }
}

TEST_F(MotorTest, CollidersShortenTurnOrRefuseAStep)
{
    AddBox({20, 1, 22.5f}, {10, 4, 1});
    Vector3 direction = Vector3::Forward;
    float distance = 3;
    ASSERT_TRUE(MoveUtil::CheckCanMoveTo(me.Get(), 3, direction, distance));
    // The near face of the box is at 22.5 - 0.5 = 22, two units ahead. The step of 3 is cut to
    // 1.4, so he stops 0.6 short of the face.
    EXPECT_NEAR(distance, 1.4f, 1e-3f);

    // Now he stands 0.3 from the face and walks into it at 45 degrees. The step turns along the
    // wall and keeps only its share in that direction, 1 * cos 45 = 0.7071.
    me->SetAgentPos({20, 0, 21.7f});
    direction = Vector3{1, 0, 1}.Normalized();
    distance = 1;
    ASSERT_TRUE(MoveUtil::CheckCanMoveTo(me.Get(), 1, direction, distance));
    EXPECT_NEAR(direction.x, 1, 1e-3f);
    EXPECT_NEAR(distance, 0.7071f, 1e-3f);
    EXPECT_TRUE(MoveUtil::CheckSprintStop(me.Get()));

    me->SetAgentPos({20, 0, 20});
    Vector3 step;
    // A flight is refused outright towards the same wall at which the walk above was merely
    // shortened.
    EXPECT_FALSE(MoveUtil::CheckCanFlyForward(me.Get(), Vector3::Forward, 1, step));
    AddBox({20, me->flyHeight + 3.5f, 20}, {2, 1, 2});
    ASSERT_TRUE(MoveUtil::CheckCanFlyUpDown(me.Get(), 5, true, distance));
    // The underside of the box is 3 above flyHeight. Of the 5 units asked for, 0.8 remain, so 2.2
    // are kept free below it.
    EXPECT_NEAR(distance, 0.8f, 0.01f);

    AddBox({35, 0.5f, 33}, {4, 1, 4});
    // The platform's top ends at this edge. Each ramp piece is laid with the start of its top face
    // on the edge and then moves the edge 2 units up its slope, so the pieces join without a step.
    Vector3 edge{35, 1, 35};
    for (const float steepness : {12.0f, 12.9f}) {
        const Quaternion tilt = Quaternion::Euler(-steepness, 0, 0);
        AddBox(edge + tilt * Vector3{0, -0.5f, 1}, {4, 1, 2}, tilt.EulerAngles());
        edge += tilt * Vector3{0, 0, 2};
    }
    // The first place is on the flat top, 2.7 before the slope. The second is on the 12 degree
    // piece, where the height is 1 + tan 12 * 1 = 1.213, shortly before the steeper one.
    for (const Vector3 place : {Vector3{35, 1, 32.3f}, {35, 1.213f, 36}}) {
        me->SetAgentPos(place);
        // The direction asked for points slightly down, so a rising step can only come from
        // following the slope.
        EXPECT_TRUE(MoveUtil::CheckCanFlyForward(me.Get(), Vector3{0, -0.2f, 1}.Normalized(), 0.3f, step)) << place.z;
        EXPECT_GT(step.y, 0) << "up a slope that lies ahead or grows steeper";
    }
}

TEST_F(MotorTest, SprintAndRideReachTheirSpeedsAndStop)
{
    me->isInSprint = true;
    motor->HandleStickMove({0, 1});
    Run(0.6f);
    EXPECT_NEAR(motor->GetSpeed(), 8, 0.01f);
    me->isInSprint = false;
    motor->StopSprint();

    SetMode(*me, MovementMode::Ride, true);
    motor->SetSpeed(6);
    Run(0.26f);
    EXPECT_NEAR(me->rideSpeed.z, 6, 0.01f);
    motor->HandleStickMove({});
    const float released = Position().z;
    Run(0.5f);
    // A walker is idle one frame after the release, but a rider rolls on for about a unit before
    // his speed reaches zero.
    EXPECT_NEAR(Position().z - released, 1.07f, 0.1f);
    EXPECT_EQ(me->rideSpeed, Vector3::Zero);
    SetMode(*me, MovementMode::Ride, false);
}

TEST_F(MotorTest, NavigationGoesRoundTheHouseAndCanBeRestartedOnArrival)
{
    BuildMesh();
    // Replaces the fixture's callback. The second navigation is started from inside the first
    // one's end, so the motor must have finished with the old way before it calls out.
    motor->actionNaviStopped = [this](bool arrived) {
        stops.push_back(arrived);
        if (stops.size() == 1) motor->NaviToPosition({30, 0, 35}, false, false);
    };
    ASSERT_TRUE(motor->NaviToPosition({30, 0, 20}, false, false));
    for (int frame = 0; frame < 500 && stops.empty(); ++frame) Run(FRAME);
    EXPECT_NEAR(Position().x, 30, 0.2f);
    // The way takes well over a hundred frames, so at most 8 calls mean that the logic isn't told
    // of the way frame by frame.
    EXPECT_GE(navCalls.size(), 3u);
    EXPECT_LE(navCalls.size(), 8u);
    // The new goal is already set: clearing up after the first way must not wipe what the callback
    // has just started.
    EXPECT_NEAR(motor->navDest.z, 35, 0.2f);

    Run(4);
    EXPECT_NEAR(Position().z, 35, 0.2f);
    EXPECT_EQ(stops, (std::vector{true, true}));
    EXPECT_TRUE(me->Idle());
    EXPECT_FALSE(motor->IsAgentActive());
    EXPECT_EQ(motor->navDest, Vector3::Zero);
}

TEST_F(MotorTest, WhoIsLedLooksWhereHeGoes)
{
    BuildMesh();
    const auto dog = Spawn(3, {14, 0, 35});
    // BuildMesh gives an agent to the player only, so the dog needs his own. It is disabled until
    // a navigation starts.
    dog->positionAgent->gameObject().AddComponent<NavAgent>()->SetEnabled(false);
    dog->InitNaviAgent();
    // Each goal gets one second, whether he arrives or not, because only the heading counts: east,
    // back west, then south.
    for (const auto& [goal, yaw] : {std::pair{Vector3{30, 0, 35}, 90.0f}, {{14, 0, 35}, 270.0f}, {{14, 0, 14}, 180.0f}}) {
        dog->NaviTo(goal, false);
        for (int frame = 0; frame < 50; ++frame) {
            FrameLoop::Step(FRAME);
            // Run steps the player's motor alone, so the dog's is stepped here by hand.
            dog->motorView()->CommonUpdate();
        }
        EXPECT_NEAR(dog->positionAgent->eulerAngles().y, yaw, 2);
    }
}

TEST_F(MotorTest, OnAMovingPlatformTheClientMovesHimThoughTheLogicHasControl)
{
    BuildMesh();
    EntityMainPlayer::logicControl = true;
    me->SetInMobileArea(true);
    const auto platform = Spawn(2, Position());
    me->EnterMobilePlatform(platform.Get());
    // Under logicControl a navigation would leave him where he is in this test, as Run doesn't
    // play the logic's part. On the platform he has to walk.
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 30}, false, false));
    Run(4);
    EXPECT_NEAR(Position().z, 30, 0.2f);

    platform->SetAgentPos({20, 0.3f, 20});
    // He is put at height 0 and sent to a goal at height 0, so the 0.3 he ends at can only come
    // from the platform.
    me->SetAgentPos({20, 0, 30});
    me->EnterMobilePlatform(platform.Get());
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 22}, false, false));
    Run(4);
    EXPECT_NEAR(Position().y, 0.3f, 0.01f) << "on its deck";

    me->ChangeRideState(true);
    motor->HandleStickMove({1, 0});
    Run(1);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 90, 2) << "a rider looks where he rides";
    motor->HandleStickMove({});
    Run(1);
    const Vector3 before = Position();
    // The platform jumps by (0, 2, 1) while the stick is at rest, so his whole movement in the
    // next five frames must be the platform's.
    platform->SetAgentPos(platform->GetPositionVec3() + Vector3{0, 2, 1});
    Run(0.1f);
    EXPECT_LT(Vector3::Distance(Position(), before + Vector3{0, 2, 1}), 0.05f) << "it takes him along on his horse, too";
    me->ChangeRideState(false);

    SetMode(*me, MovementMode::Fly, true);
    me->SetAgentPos({20, 12, 20});
    // Answers that each stretch through the air is free, so that no voxels have to be set up for
    // the flight.
    me->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    ASSERT_TRUE(me->SpaceNaviToPosition({20, 12, 40}, 5, true, 100, true));
    // Static, so that the lambda below can write to it without a capture.
    static int logicZ = 0;
    CoreDll::SetPlayerWorldPos.function = [](int, int, int z, int) { logicZ = z; };
    Play(2);
    EXPECT_GT(Position().z, 25) << "a way through the air";
    EXPECT_EQ(logicZ, voxels->ChangePos2VoxelPos(Position()).z) << "the logic goes on from there";
    // The fixture's destructor resets only the three hooks it has set itself, so this one must be
    // cleared here or it would last into later tests.
    CoreDll::SetPlayerWorldPos.function = nullptr;
    SetMode(*me, MovementMode::Fly, false);
}

TEST_F(MotorTest, AStorysStopDistanceEndsANavigation)
{
    BuildMesh();
    me->SetStoryModeStopDistance(3);
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 36}, false, false));
    Run(5);
    // The goal is at z = 36 and the stop distance 3, so he halts at 33, and this counts as an
    // arrival.
    EXPECT_NEAR(Position().z, 33, 0.15f);
    EXPECT_EQ(stops, std::vector{true});
}

TEST_F(MotorTest, APlayerWhoIsPutElsewhereGoesOnFromThereIfThereIsAMesh)
{
    BuildMesh();
    // The mesh spans 12 to 40 on both axes: (35, 25) lies on it and the way goes on, while (5, 20)
    // lies off it, so the navigation ends and he stays at x = 5.
    for (const auto& [place, goesOn] : {std::pair{Vector4{35, 0, 25, 0}, true}, {{5, 0, 20, 0}, false}}) {
        me->SetAgentPos({20, 0, 20});
        ASSERT_TRUE(motor->NaviToPosition({30, 0, 35}, false, false));
        Run(0.2f);
        me->ForceSyncPosition(place);
        EXPECT_EQ(motor->IsAgentActive(), goesOn);
        Run(4);
        EXPECT_NEAR(Position().x, goesOn ? 30 : 5, 0.2f);
    }
}

TEST_F(MotorTest, NobodyLeapsWhenTheClientTakesOverOnHisWay)
{
    BuildMesh();
    EntityMainPlayer::logicControl = true;
    me->SetInMobileArea(true);
    const auto platform = Spawn(2, {20, 0, 20});
    // Two ways in which the client takes over from the logic. The lambdas have different types, so
    // both are wrapped in std::function to share one list.
    for (const std::function<void(bool)>& takeOver :
         {std::function([&](bool on) { me->ChangeBulletTime(on, 0.3f); }), std::function([&](bool on) {
              on ? me->EnterMobilePlatform(platform.Get()) : me->ExitMobilePlatform(platform.Get());
          })}) {
        me->SetAgentPos({20, 0, 20});
        ASSERT_TRUE(motor->NaviToPosition({20, 0, 30}, false, false));
        Run(0.2f);  // the logic brings him there later
        takeOver(true);
        Run(FRAME);
        // In the 0.2 seconds before, an agent at speed 5 could have got a unit ahead. The client
        // must start from where he really stands, at 20, and not from there.
        EXPECT_NEAR(Position().z, 20, 0.2f);
        Run(3);
        EXPECT_NEAR(Position().z, 30, 0.2f);
        // Gives control back, so that the next round starts under the logic again.
        takeOver(false);
    }
}

TEST_F(MotorTest, AWayEndsUnfinishedWhereTheLogicKeepsThePlayerBehindAWall)
{
    AddBox({11.5f, -0.5f, 20}, {2, 1, 10});  // up to the wall in the sand
    BuildMesh();
    ASSERT_TRUE(motor->NaviToPosition({35, 0, 35}, false, false));
    // At 11.5 he is still before the wall and the way goes on; at 9.4 he is behind it and the way
    // ends.
    for (const auto& [x, ends] : {std::pair{11.5f, false}, {9.4f, true}}) {
        Run(0.1f);
        Draxen::Entites::ActorRenderData& block = me->clientWorldData;
        // The block has to match the new position before he is set there, because voxel tests
        // start from it.
        voxels->ChangePos2VoxelPos({x, 0, 20}, block.x, block.y, block.z);
        me->ForceSetPos(x, 0, 20);
        // The bool serves as the length: no entry while the way goes on, one false once it has
        // ended unfinished.
        EXPECT_EQ(stops, std::vector<bool>(ends, false)) << x;
    }

    EntityMainPlayer::logicControl = true;  // here it doesn't let him pass
    me->SetAgentPos({20, 0, 20});
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 30}, false, false));
    // The 10 units would take 2 seconds, but nothing moves him here. After 4 the navigation must
    // have given up and reported a second false.
    Run(4);
    EXPECT_EQ(stops, (std::vector{false, false}));
}

TEST_F(MotorTest, NavigationFailsOffTheMeshAndYieldsToTheStick)
{
    BuildMesh();
    EXPECT_FALSE(motor->NaviToPosition({60, 0, 60}, false, false));
    EXPECT_TRUE(me->Idle());
    EXPECT_FALSE(motor->IsAgentActive());
    const Vector3 start = me->GetPositionVec3();
    // Now the goal is on the mesh and the start isn't, the reverse of the failure above.
    me->SetAgentPosition({90, 0, 90}, false);
    EXPECT_FALSE(motor->NaviToPosition({20, 0, 35}, false, false)) << "he stands far from the mesh";
    EXPECT_TRUE(me->Idle());
    me->SetAgentPosition(start, false);

    // Drops whatever the failed attempts may have reported, so that the check at the end counts
    // only the way that follows.
    stops.clear();
    // StopMove runs while the stick input is being handled. It may end the navigation, but must
    // neither stop the stick's own walk nor cause a second report.
    motor->actionMoveInputChanged = [this](bool) { me->StopMove(); };  // as the scripts do
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 35}, false, false));
    Run(0.2f);
    motor->HandleStickMove({-1, 0});
    Run(0.2f);
    EXPECT_TRUE(me->StickMoving());
    EXPECT_FALSE(motor->IsAgentActive());
    EXPECT_EQ(stops, std::vector{false});
}

TEST_F(MotorTest, ACallbackMayTearThePlayerDown)
{
    BuildMesh();
    // The entity goes away in the middle of its motor's update, so the motor must not go on with
    // the step after the callback. Run ends its loop by itself once he is torn down.
    motor->actionNaviStopped = [this](bool) { me->OnDestroyEntity(); };
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 22}, false, false));
    Run(1);
    EXPECT_TRUE(me->isTornDown());
    // The callbacks are emptied too, so that nothing the scripts have registered is held after the
    // end.
    EXPECT_FALSE(motor->checkStickMove);
}

TEST_F(MotorTest, ARampIsClimbedAndASteepOneIsAWall)
{
    // A thin plate turned about its middle: it comes out of the sand at x = 23, its lower half is
    // buried, and its height is (x - 23) * tan 30.
    AddBox({23, 0, 20}, {6, 0.1f, 4}, {0, 0, 30});
    AddBox({23, 0, 30}, {6, 0.1f, 4}, {0, 0, 70});
    motor->HandleStickMove({1, 0});
    Run(1);
    EXPECT_GT(Position().y, 0.5f);
    EXPECT_NEAR(Position().y, (Position().x - 23) * std::tan(30 * Mathx::DegreesToRadians), 0.25f);

    me->SetAgentPos({20, 0, 30});
    // The stick is still pushed to the right. He meets the 70 degree plate and must stay before
    // it, on the ground.
    Run(1);
    EXPECT_LT(Position().x, 23);
    EXPECT_NEAR(Position().y, 0, 0.02f);
}

TEST_F(MotorTest, ANavigationWaitsAtTheLinkThatItMeets)
{
    // The island spans x from 47 to 53 and the mainland ends at 40, so only a link can join them.
    AddBox({50, -0.5f, 20}, {6, 1, 6});
    BuildMesh();
    const Vector3 shore{39, 0, 20}, island{48, 0, 20}, goal{51, 0, 20};
    EXPECT_FALSE(me->HasPathTo(goal));
    me->AddNavLink(shore, island);
    EXPECT_TRUE(me->HasPathTo(goal));
    EXPECT_EQ(me->GetNaviDist(goal, Position()), EntityMainPlayer::NOT_FOUND);  // it leads one way

    me->NaviTo(goal, false);
    Run(8);
    EXPECT_NEAR(Position().x, shore.x, 0.6f);
    // Eight seconds would do for the whole way, yet he stays on the link at the shore: the agent
    // does not cross by itself.
    ASSERT_TRUE(motor->navAgent->onLink());
    EXPECT_NEAR(motor->navAgent->currentLink().endPoint.x, island.x, 0.1f);

    // The link is removed while the agent still stands on it, and the next update has to cope with
    // that.
    me->RemoveAllNavLink();
    Run(FRAME);
    EXPECT_FALSE(me->HasPathTo(goal));
}

TEST_F(MotorTest, AWayThatEndsShortIsReportedAndWalkedAsFarAsItGoes)
{
    AddBox({50, -0.5f, 20}, {6, 1, 6});
    BuildMesh();
    int shortWays = 0;
    motor->actionNaviNotArrived = [&] { ++shortWays; };
    me->NaviTo({51, 0, 20}, false);
    Run(8);
    // Reported once for the whole way, not in each frame that he walks it.
    EXPECT_EQ(shortWays, 1);
    EXPECT_NEAR(Position().x, 39.5f, 0.6f);
    EXPECT_EQ(stops.size(), 1u);
    EXPECT_TRUE(me->Idle() && !me->NavAgentActive());
}

TEST_F(MotorTest, ADodgeKeepsItsHeadingAndAFloaterAsksForOneStep)
{
    motor->HandleStickMove({1, 0});
    me->StartSprint();
    me->DodgeJump();
    Run(FRAME);
    // A plain walk under client control sends no go call, but a dodge does, and only one with the
    // heading it began with.
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}}));
    me->OnDodgeEnd(false);
    me->StopDodge();
    EXPECT_FALSE(me->isInDodge || me->isInSprint || motor->dodgeCurve != Draxen::Game::DODGE_CURVE::NONE);

    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    motor->HandleStickMove({});
    me->SetAgentPos({20, 5, 20});
    me->ChangeFloatingState(true);
    me->playerMotorView->OnFloatUpDown(true, true);
    Run(FRAME);
    // He floats at height 5 and asks to go up, so the target is the voxel one unit above, at 6,
    // with -1 in place of a heading.
    const auto above = voxels->ChangePos2VoxelPos({20, 6, 20});
    EXPECT_EQ(joystickCalls.back(), (NativeCall{-1, 127, above.x, above.y, above.z, 0, 0, 1}));
}

TEST_F(MotorTest, TheCamelWalksByItselfAndChangesItsPace)
{
    motor->SetVehicleCamel(6, 2, 90, 90);
    Run(FRAME);
    // Slowing from 6 to 2 over one second averages 4, so he covers 4 units. With a change time of
    // 0 he is back at 6 at once and covers 6.
    for (const auto& [slow, changeTime, distance] : {std::tuple{true, 1.0f, 4.0f}, {false, 0.0f, 6.0f}}) {
        const float start = Position().z;
        motor->SetCamelSlowDown(slow, changeTime);
        Run(1);
        EXPECT_NEAR(Position().z - start, distance, 0.1f);
    }
}

TEST_F(MotorTest, AMechanismCombinesWithTheStep)
{
    using enum PlayerMotorView::EnviromentMechanismSpeedType;
    FrameLoop::Step(0.05f);
    // The frame lasts 0.05 s, so a speed of 2 adds 0.1. VectorAdd adds it along the mechanism's
    // direction, ScalarAdd lengthens the step itself from 0.1 to 0.2, and EnvOnly drops the step.
    // A limit of -1 is none; otherwise it caps the result, as in 1 * 0.05 = 0.05.
    for (const auto& [type, speed, limit, expected] : {std::tuple{VectorAdd, 2.0f, -1.0f, Vector3{0.1f, 0, 0.1f}},
                                                       {ScalarAdd, 2.0f, -1.0f, {0.2f, 0, 0}},
                                                       {EnvOnly, 2.0f, -1.0f, {0, 0, 0.1f}},
                                                       {EnvOnly, 1e30f, 2.0f, {0, 0, 0.1f}},
                                                       {ScalarAdd, 2.0f, 1.0f, {0.05f, 0, 0}}}) {
        // The direction has length 3 and the results show none of it, so only where it points
        // matters.
        motor->EnterEnvMechanism({0, 0, 3}, speed, type, limit, -1);
        Vector3 step{0.1f, 0, 0};
        float length = 0;
        ASSERT_TRUE(motor->GetEnvMechanismProcessedSpeed(step, length));
        EXPECT_EQ(step, expected);
    }
}

TEST_F(MotorTest, APlatformCarriesThePlayerAndKeepsWhatWasWalked)
{
    const auto platform = Spawn<Entity>(2, {25, 0, 25});
    // The fields are set directly instead of through EnterMobilePlatform, so that the test can
    // choose the offset: 25 + 1 = 26.
    me->inMobileArea = true;
    me->platformEntId = 2;
    me->platformOffset = {1, 0, 0};
    Run(FRAME);
    EXPECT_EQ(Position(), (Vector3{26, 0, 25}));
    motor->HandleStickMove({0, 1});
    Run(0.4f);
    motor->HandleStickMove({});
    platform->SetAgentPos({30, 0, 25});
    Run(FRAME);
    // The platform moved from 25 to 30 and took him from 26 to 31. The two units walked before,
    // from z = 25 to 27, must survive as part of the offset.
    EXPECT_NEAR(Position().x, 31, 0.01f);
    EXPECT_NEAR(Position().z, 27, 0.15f);

    me->isInDodge = true;
    Run(0.4f);
    EXPECT_NEAR(Position().z, 29, 0.3f) << "the logic, which dodges elsewhere, doesn't move him here";
    me->SetAgentEulerAngles(Vector3{0, 90, 6});
    me->StopDodge();
    Run(FRAME);
    EXPECT_NEAR(me->positionAgent->eulerAngles().z, 0, 0.01f) << "he leans no longer";
}

TEST_F(MotorTest, ASprintSlowsDownByItsCurveOrStopsAtItsGoal)
{
    me->config = scenery->AddComponent<Draxen::Entites::MainPlayerConfig>();
    // The curve falls from 1 to 0. After 0.26 s the speed has halved from 8 to 4, and he still
    // counts as moving by stick although it was released.
    me->config->sprintSpeedDownCurve = AnimationCurve::Linear(0, 1, 1, 0);
    me->isInSprint = true;
    motor->HandleStickMove({0, 1});
    Run(0.6f);
    motor->HandleStickMove({});
    Run(0.26f);
    EXPECT_NEAR(motor->GetSpeed(), 4, 0.4f);
    EXPECT_TRUE(me->StickMoving());
    Run(0.3f);
    EXPECT_TRUE(me->Idle());

    BuildMesh();
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 36}, false, false));
    Run(1);
    EXPECT_FLOAT_EQ(motor->navAgent->speed, 8);
    Run(3);
    EXPECT_EQ(stops, std::vector{true});
    // A sprinting agent runs at 8; at the goal it must fall back to the motor's own speed.
    EXPECT_EQ(motor->navAgent->speed, motor->speed());
    me->isInSprint = false;
    // The config is a component of the scenery, which the fixture destroys while the player still
    // exists.
    me->config = nullptr;
}

TEST_F(MotorTest, AForceFieldPushesAndScriptsMayDrive)
{
    // The offset works as a speed: 1 along x moves him one unit in a second without any stick.
    motor->SetForceFieldOffset(1, 0);
    Run(1);
    EXPECT_NEAR(Position().x, 21, 0.05f);
    motor->SetForceFieldOffset(0, 0);

    int driven = 0, asked = 0;
    motor->actionStickMove = [&] { ++driven, motor->LerpRotationByStickPan(); };
    motor->actionGetTurnSpeed = [] { return 90.0f; };
    motor->UpdateLuaStateActived(true);
    motor->HandleStickMove({1, 0});
    Run(0.5f);
    // Half a second is 25 frames, with one call each. At 90 degrees a second he has turned by 45,
    // half way to the stick.
    EXPECT_EQ(driven, 25);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 45, 1);
    EXPECT_NEAR(me->GetJoyStickRotation(), 90, 0.01f);
    me->SetRotateBeforeRoll();
    // Before a roll he is turned to the stick's direction at once, without the turn speed.
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 90, 0.01f);

    motor->UpdateLuaStateActived(false);
    motor->UpdateLuaHasRegisterCommonMotor(true);
    // Counts the calls and returns true, which tells the motor that the step is taken care of. His
    // x stays at 21 through both script phases, though the stick is pushed.
    motor->actionCommonStickMove = [&] { return ++asked > 0; };
    Run(0.5f);
    EXPECT_EQ(asked, 25);
    EXPECT_NEAR(Position().x, 21, 0.05f);
}

TEST_F(MotorTest, GroundIsFoundAndWallsBlockTheStraightLine)
{
    BuildMesh();
    float height = 0;
    EXPECT_TRUE(MoveUtil::ActorGetMapHeight(20, 3, 30, 5, height) && std::abs(height) < 1e-3f);
    // From height 3 a reach of 2 ends at 1, above the ground, while the reach of 5 finds it.
    EXPECT_FALSE(MoveUtil::ActorGetMapHeight(20, 3, 30, 2, height));
    EXPECT_TRUE(MoveUtil::CheckGetRideTransHeight({20, 0.2f, 30}));
    EXPECT_FALSE(MoveUtil::CheckGetRideTransHeight({20, 0.4f, 30}));
    // The house covers x from 24 to 26 on the straight line, and the answer is still yes, so it
    // isn't that line which decides.
    EXPECT_TRUE(MoveUtil::ActorCanMoveTo(20, 1, 20, 30, 1, 20)) << "round the house";
    EXPECT_FALSE(MoveUtil::ActorCanMoveTo(20, 1, 20, 20, -90, 20));
    // A rise of 1.7 on 1 is 59.5 degrees and passes, 1.8 is 60.9 and doesn't. Straight up, which
    // has no horizontal part, is let through.
    EXPECT_TRUE(MoveUtil::CheckDirSlope({1, 1.7f, 0}) && MoveUtil::CheckDirSlope(Vector3::Up));
    EXPECT_FALSE(MoveUtil::CheckDirSlope({1, 1.8f, 0}));
}
