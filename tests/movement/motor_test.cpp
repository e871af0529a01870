#include "app/const/entities.h"
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "movement/checks/move_util.h"
#include "movement/motor/player_motor_view.h"
#include "script/core_dll.h"
#include "support/allocations.h"
#include "support/entity_test.h"

using namespace host;
using Draxen::Core::CoreDll;
using Draxen::Entites::ENTITY_STATE;
using Draxen::Game::PlayerMotorView;
using Draxen::Utility::MoveUtil;

namespace
{

using NativeCall = std::vector<int>;
std::vector<NativeCall> joystickCalls, goCalls, navCalls;

/// The main player on the sand, moved by the client. What it sends to the logic is recorded.
class MotorTest : public EntityTest
{
protected:
    MotorTest()
    {
        joystickCalls = goCalls = navCalls = {};
        CoreDll::setPlayerJoystickDirAndDirectlyMove.function = [](auto... args) { joystickCalls.push_back({args...}); };
        CoreDll::PlayerGoDirection.function = [](auto... args) { goCalls.push_back({args...}); };
        CoreDll::PlayerNavMove.function = [](auto... args) { navCalls.push_back({args...}); };
        me = Spawn<EntityMainPlayer>(1);
        EntityMainPlayer::logicControl = false;
        motor = static_cast<PlayerMotorView*>(me->motorView().Get());
        motor->SetSpeed(5);
        motor->checkStickMove = motor->checkStickFly = motor->checkSprintState = [] { return true; };
        motor->postCheckDiving = [](Vector3) { return true; };
        motor->actionNaviStopped = [this](bool arrived) { stops.push_back(arrived); };
    }
    ~MotorTest() override
    {
        CoreDll::setPlayerJoystickDirAndDirectlyMove.function = nullptr;
        CoreDll::PlayerGoDirection.function = nullptr;
        CoreDll::PlayerNavMove.function = nullptr;
        EntityMainPlayer::logicControl = false;
        NavWorld::RemoveAll();
        DestroyNow(scenery.Get());
    }

    void AddBox(Vector3 center, Vector3 size, Vector3 euler = {})
    {
        const auto node = AddNode("box", scenery->transform(), center);
        node->SetLocalEulerAngles(euler);
        node->SetLocalScale(size);
        node->gameObject().AddComponent<BoxCollider>();
    }

    /// A mesh from 12 to 40 on both axes, with a house between (20, 20) and (30, 20).
    void BuildMesh()
    {
        AddBox({26, -0.5f, 26}, {28, 1, 28});
        AddBox({25, 1.5f, 20}, {2, 3, 6});
        const auto baker = scenery->AddComponent<NavBaker>();
        baker->geometry = NavBaker::Colliders;
        baker->Build();
        NavWorld::Add(baker->data.Get());
        me->positionAgent->gameObject().AddComponent<NavAgent>()->SetEnabled(false);
        motor->InitNaviAgent();
    }

    /// Steps only the motor, so that the logic's positions don't interfere.
    void Run(float seconds)
    {
        for (int frames = Mathx::RoundToInt(seconds / FRAME); frames > 0 && !me->isTornDown(); --frames) {
            FrameLoop::Step(FRAME);
            Draxen::Entites::ActorRenderData& block = me->clientWorldData;  // voxel tests start from here
            voxels->ChangePos2VoxelPos(Position(), block.x, block.y, block.z);
            motor->CommonUpdate();
        }
    }
    Vector3 Position() const { return me->positionAgent->position(); }

    Ref<GameObject> scenery = GameObject::Create("scenery");
    Held<EntityMainPlayer> me;
    Held<PlayerMotorView> motor;
    std::vector<bool> stops;
};

}

TEST_F(MotorTest, TheStickWalksThePlayerUpToAWall)
{
    Run(0.2f);
    motor->HandleStickMove({-1, 0});
    Run(1);
    EXPECT_NEAR(Position().x, 15, 0.15f);
    EXPECT_NEAR(me->positionAgent->eulerAngles().y, 270, 1);
    EXPECT_TRUE(me->StickMoving());

    const Allocations allocations;
    motor->CommonUpdate();
    EXPECT_EQ(allocations.count(), 0u);

    Run(2);
    EXPECT_NEAR(Position().x, 11, 0.6f);
    motor->HandleStickMove({});
    Run(FRAME);
    EXPECT_TRUE(me->Idle());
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
    EXPECT_EQ(joystickCalls, (std::vector<NativeCall>{{64, -1, 0, 0, 0, 0, 0, 0}, {-1, -1, 0, 0, 0, 0, 0, 0}}));
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}, {64, 15}, {me->GetLogicDir(), 0}}));
}

TEST_F(MotorTest, DirectionCodesWrapAround)
{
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
    EXPECT_NEAR(static_cast<double>(joystickCalls.size()), 9.5, 0.5);

    for (const auto& [distance, factor] : {std::pair{0.0f, 0}, {0.02f, 51}, {0.1f, 0}}) {
        motor->ResetLogicPosReport();
        motor->ReportPos({20, 0, 25}, distance);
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
    EXPECT_NEAR(distance, 1.4f, 1e-3f);

    me->SetAgentPos({20, 0, 21.7f});
    direction = Vector3{1, 0, 1}.Normalized();
    distance = 1;
    ASSERT_TRUE(MoveUtil::CheckCanMoveTo(me.Get(), 1, direction, distance));
    EXPECT_NEAR(direction.x, 1, 1e-3f);
    EXPECT_NEAR(distance, 0.7071f, 1e-3f);
    EXPECT_TRUE(MoveUtil::CheckSprintStop(me.Get()));

    me->SetAgentPos({20, 0, 20});
    Vector3 step;
    EXPECT_FALSE(MoveUtil::CheckCanFlyForward(me.Get(), Vector3::Forward, 1, step));
    AddBox({20, me->flyHeight + 3.5f, 20}, {2, 1, 2});
    ASSERT_TRUE(MoveUtil::CheckCanFlyUpDown(me.Get(), 5, true, distance));
    EXPECT_NEAR(distance, 0.8f, 0.01f);
}

TEST_F(MotorTest, SprintAndRideReachTheirSpeedsAndStop)
{
    me->isInSprint = true;
    motor->HandleStickMove({0, 1});
    Run(0.6f);
    EXPECT_NEAR(motor->GetSpeed(), 8, 0.01f);
    me->isInSprint = false;
    motor->StopSprint();

    me->isInRide = true;
    motor->SetSpeed(6);
    Run(0.26f);
    EXPECT_NEAR(me->rideSpeed.z, 6, 0.01f);
    motor->HandleStickMove({});
    const float released = Position().z;
    Run(0.5f);
    EXPECT_NEAR(Position().z - released, 1.07f, 0.1f);
    EXPECT_EQ(me->rideSpeed, Vector3::Zero);
    me->isInRide = false;
}

TEST_F(MotorTest, FlightRisesToTheScenesLimitAndWarnsOnceASecond)
{
    int warnings = 0;
    motor->actionFlyOverLimit = [&](bool over) { warnings += over; };
    motor->InitFlyLimitY(4, -100);
    me->isFly = true;
    motor->OnFlyUpDown(true, true);
    Run(1);
    EXPECT_NEAR(me->verticalFlySpeed, 5, 0.11f);
    EXPECT_NEAR(Position().y, 2.5f, 0.15f);
    Run(1);
    EXPECT_FLOAT_EQ(Position().y, 4);
    EXPECT_EQ(warnings, 1);
    me->isFly = false;
}

TEST_F(MotorTest, ADiveStartsSlowlyAndEndsAtTheShore)
{
    me->SetAgentPos({50, -2.5f, 20});
    me->isInDiving = true;
    motor->HandleStickMove({0, 1});
    Run(0.5f);
    EXPECT_NEAR(Position().z, 20.5f, 0.06f);
    Run(0.5f);
    EXPECT_NEAR(Position().z, 22.5f, 0.15f);

    me->SetAgentEulerAngles(270.0f);
    Run(3);
    EXPECT_NEAR(Position().x, 44.3f, 0.4f);
    me->isInDiving = false;
}

TEST_F(MotorTest, NavigationGoesRoundTheHouseAndCanBeRestartedOnArrival)
{
    BuildMesh();
    motor->actionNaviStopped = [this](bool arrived) {
        stops.push_back(arrived);
        if (stops.size() == 1) motor->NaviToPosition({30, 0, 35}, false, false);
    };
    ASSERT_TRUE(motor->NaviToPosition({30, 0, 20}, false, false));
    for (int frame = 0; frame < 500 && stops.empty(); ++frame) Run(FRAME);
    EXPECT_NEAR(Position().x, 30, 0.2f);
    EXPECT_GE(navCalls.size(), 3u);
    EXPECT_LE(navCalls.size(), 8u);
    EXPECT_NEAR(motor->navDest.z, 35, 0.2f);

    Run(4);
    EXPECT_NEAR(Position().z, 35, 0.2f);
    EXPECT_EQ(stops, (std::vector{true, true}));
    EXPECT_TRUE(me->Idle());
    EXPECT_FALSE(motor->IsAgentActive());
    EXPECT_EQ(motor->navDest, Vector3::Zero);
}

TEST_F(MotorTest, NavigationFailsOffTheMeshAndYieldsToTheStick)
{
    BuildMesh();
    EXPECT_FALSE(motor->NaviToPosition({60, 0, 60}, false, false));
    EXPECT_TRUE(me->Idle());
    EXPECT_FALSE(motor->IsAgentActive());

    stops.clear();
    motor->actionMoveInputChanged = [this](bool) { me->StopMove(); };  // as the scripts do
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 35}, false, false));
    Run(0.2f);
    motor->HandleStickMove({-1, 0});
    Run(0.2f);
    EXPECT_TRUE(me->StickMoving());
    EXPECT_FALSE(motor->IsAgentActive());
    EXPECT_EQ(stops, std::vector{false});
}

TEST_F(MotorTest, AFlightGoesOverAnObstacle)
{
    AddBox({22, 1, 20}, {1, 4, 6});
    me->isFly = true;
    me->SetAgentPos({20, 1, 20});
    me->checkSpaceNaviExtendDirect = [] { return true; };
    ASSERT_TRUE(motor->NaviToPosition({35, 1, 20}, false, true));
    Vector3 corners[4];
    ASSERT_EQ(motor->GetFlyNavPath(corners), 4);
    EXPECT_EQ(corners[1], (Vector3{20, 6, 20}));
    Run(6);
    EXPECT_EQ(Position(), (Vector3{35, 1, 20}));
    EXPECT_FALSE(motor->IsInFlyNaving());
    me->isFly = false;
}

TEST_F(MotorTest, ACallbackMayTearThePlayerDown)
{
    BuildMesh();
    motor->actionNaviStopped = [this](bool) { me->OnDestroyEntity(); };
    ASSERT_TRUE(motor->NaviToPosition({20, 0, 22}, false, false));
    Run(1);
    EXPECT_TRUE(me->isTornDown());
    EXPECT_FALSE(motor->checkStickMove);
}

TEST_F(MotorTest, UnderLogicControlAFlightReportsASecondOfTravelAndItsStop)
{
    EntityMainPlayer::logicControl = true;
    me->isFly = true;
    me->SetAgentPos({20, 5, 20});
    motor->HandleStickMove({0, 1});
    Run(1.5f);
    const auto ahead = voxels->ChangePos2VoxelPos({20, 5, 25});
    EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, ahead.x, ahead.y, ahead.z, 0, 0, 1}));
    EXPECT_EQ(Position(), (Vector3{20, 5, 20}));

    motor->HandleStickMove({});
    Run(FRAME);
    EXPECT_EQ(joystickCalls.back(), (NativeCall{-1, -1, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(goCalls.back(), (NativeCall{me->GetLogicDir(), 0}));
    me->isFly = false;
}

TEST_F(MotorTest, UnderLogicControlARideReportsItsHeadingAndADiveItsTargets)
{
    EntityMainPlayer::logicControl = true;
    me->ChangeRideState(true);
    motor->HandleStickMove({1, 0});
    Run(2 * FRAME);
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}, {64, 15}}));
    me->ChangeRideState(false);

    me->SetAgentPos({50, -3, 20});
    me->ChangeDivingState(true, true);
    motor->HandleStickMove({0, 1});
    motor->diving.divingStartMoveForwardDelay = 0;
    Run(0.3f);
    const auto aSecondAhead = voxels->ChangePos2VoxelPos({50, -3, 24});
    EXPECT_EQ(joystickCalls.back(), (NativeCall{0, -1, aSecondAhead.x, aSecondAhead.y, aSecondAhead.z, 0, 0, 1}));
    EXPECT_EQ(Position(), (Vector3{50, -3, 20}));
}

TEST_F(MotorTest, ARampIsClimbedAndASteepOneIsAWall)
{
    AddBox({23, 0, 20}, {6, 0.1f, 4}, {0, 0, 30});
    AddBox({23, 0, 30}, {6, 0.1f, 4}, {0, 0, 70});
    motor->HandleStickMove({1, 0});
    Run(1);
    EXPECT_GT(Position().y, 0.5f);
    EXPECT_NEAR(Position().y, (Position().x - 23) * std::tan(30 * Mathx::DegreesToRadians), 0.25f);

    me->SetAgentPos({20, 0, 30});
    Run(1);
    EXPECT_LT(Position().x, 23);
    EXPECT_NEAR(Position().y, 0, 0.02f);
}

TEST_F(MotorTest, ANavigationWaitsAtTheLinkThatItMeets)
{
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
    ASSERT_TRUE(motor->navAgent->onLink());
    EXPECT_NEAR(motor->navAgent->currentLink().endPoint.x, island.x, 0.1f);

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
    EXPECT_EQ(goCalls, (std::vector<NativeCall>{{64, 15}}));
    me->OnDodgeEnd(false);
    me->StopDodge();
    EXPECT_FALSE(me->isInDodge || me->isInSprint || motor->dodgeCurve != Draxen::Game::DODGE_CURVE::NONE);

    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    motor->HandleStickMove({});
    me->SetAgentPos({20, 5, 20});
    me->ChangeFloatingState(true);
    me->OnFloatUpDown(true, true);
    Run(FRAME);
    const auto above = voxels->ChangePos2VoxelPos({20, 6, 20});
    EXPECT_EQ(joystickCalls.back(), (NativeCall{-1, 127, above.x, above.y, above.z, 0, 0, 1}));
}

TEST_F(MotorTest, FlightCombatAsksForASecondOfTravel)
{
    EntityMainPlayer::logicControl = true;
    GiveModel(*me);
    GiveAnimator(*me, {"idle"});
    me->isFly = true;
    me->SetAgentPos({20, 5, 20});
    me->ChangeFlyCombatState(true);
    const auto lastCall = [this] {
        motor->ResetLogicPosReport();
        Run(2 * FRAME);
        return joystickCalls.back();
    };
    const auto ask = [this](int dir, int yDir, Vector3 target, int useDestination = 1) {
        const auto voxel = useDestination ? voxels->ChangePos2VoxelPos(target) : VoxelRuntime::VoxelVector3{};
        return NativeCall{dir, yDir, voxel.x, voxel.y, voxel.z, 0, 0, useDestination};
    };

    motor->HandleStickMove({0, 1});
    EXPECT_EQ(lastCall(), ask(0, -1, {20, 5, 25}));
    motor->HandleStickMove({});
    motor->OnFlyUpDown(true, true);
    EXPECT_EQ(lastCall(), ask(-1, 127, {20, 10, 20}));
    motor->OnFlyUpDown(false, true);
    EXPECT_EQ(lastCall(), ask(-1, -1, {}, 0));
    EntityMainPlayer::logicControl = false;  // the logic's own player stands elsewhere
    motor->DirectFlyTo({30, 5, 20});
    EXPECT_EQ(lastCall(), ask(-1, -1, {21, 5, 20}));
    me->isFly = false;
}

TEST_F(MotorTest, ADivingVehicleGlidesOnAndStaysInTheWater)
{
    int refusals = 0;
    motor->actionVehicleForbidOutWater = [&] { ++refusals; };
    me->SetAgentPos({50, -2.5f, 20});
    me->isInDiving = true;
    me->SetVehicleStatus(true, Draxen::GameConst::VEHICLE_CONTROL_DIVING, 0);
    motor->HandleStickMove({0, 1});
    Run(1);
    EXPECT_NEAR(Position().z, 21, 0.1f);
    motor->HandleStickMove({});
    Run(1.1f);
    EXPECT_NEAR(Position().z, 22, 0.15f);

    me->diveYBtnValue = 1;
    Run(1);
    EXPECT_NEAR(Position().y, -0.7f, 0.07f);
    EXPECT_GT(refusals, 0);
    me->isInDiving = false;
}

TEST_F(MotorTest, TheCamelWalksByItselfAndChangesItsPace)
{
    motor->SetVehicleCamel(6, 2, 90, 90);
    Run(FRAME);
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
    for (const auto& [type, limit, expected] : {std::tuple{VectorAdd, -1.0f, Vector3{0.1f, 0, 0.1f}},
                                                {ScalarAdd, -1.0f, {0.2f, 0, 0}},
                                                {EnvOnly, -1.0f, {0, 0, 0.1f}},
                                                {ScalarAdd, 1.0f, {0.05f, 0, 0}}}) {
        motor->EnterEnvMechanism({0, 0, 3}, 2, type, limit, -1);
        Vector3 step{0.1f, 0, 0};
        float length = 0;
        ASSERT_TRUE(motor->GetEnvMechanismProcessedSpeed(step, length));
        EXPECT_EQ(step, expected);
    }
}

TEST_F(MotorTest, ScriptedDivesSinkAndFloatUp)
{
    std::vector<int> ended;
    motor->actionDivingMoveEnd = [&](int kind) { ended.push_back(kind); };
    me->SetAgentPos({50, -0.4f, 20});
    me->isInDiving = true;
    me->diveYOffset = 0;
    motor->diving.prepareDivingDistance = 2;
    motor->StartDivingPrepareMove();
    Run(2.2f);
    EXPECT_NEAR(Position().y, -2.4f, 0.1f);

    motor->StartDivingChockFloatMove(-1, -0.5f);
    Run(4.5f);
    EXPECT_NEAR(Position().y, -0.5f, 0.01f);
    EXPECT_EQ(ended, (std::vector{1, 3}));
    me->isInDiving = false;
}

TEST_F(MotorTest, APlatformCarriesThePlayerAndKeepsWhatWasWalked)
{
    const auto platform = Spawn<Entity>(2, {25, 0, 25});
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
    EXPECT_NEAR(Position().x, 31, 0.01f);
    EXPECT_NEAR(Position().z, 27, 0.15f);
}
