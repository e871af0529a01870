/*
 * Sends entities through space navigation and map lookups, then checks what they report and where
 * they end up. SpaceNavigationTest joins a bird, a motor that records each stop and a Lua script;
 * a test starts a flight at once or through a background search, lets frames pass with Play and
 * reads the position, the arrivals and the failure count. The Lua globals verdict, onStep and
 * onFailure are shared switches that steer the bird's callbacks in flight. The last test uses a
 * plain EntityTest and bakes its own mesh.
 */
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/physics/primitive_colliders.h"
#include "movement/motor/motor_view.h"
#include "support/entity_test.h"

using namespace Draxen;
using Entites::ENTITY_STATE;

namespace
{

/// Notes how each navigation ended.
class ReportingMotor : public Game::MotorView
{
public:
    void StopNavigation(bool naviEnd, bool, bool) override
    {
        arrivals.push_back(naviEnd);
        entity->StopSpaceNavi();
        // Emptied before it is called, so a callback that starts another flight isn't run again
        // when that flight stops.
        if (next) std::exchange(next, nullptr)();
    }

    std::vector<bool> arrivals;
    std::function<void()> next;  // what the scripts do when it stops
};

/// A bird before the wall, whose script allows each step unless told otherwise.
class SpaceNavigationTest : public EntityTest
{
protected:
    // Ten units apart in a straight line, so a limit of 9 or less can't be met, whatever the way.
    static constexpr Vector3 START{5, 1, 5}, BEHIND_WALL{15, 1, 5};

    SpaceNavigationTest()
    {
        bird->SetMotorView(motor.Get());
        motor->Init(bird.Get());
        Expose("bird", bird);
        // A verdict of 1 lets a step happen, 0 holds the bird in place with the flight still on,
        // and -1 ends it. The hooks are looked up at each call, so a test may set them at any
        // time.
        lua->DoString(R"(
            verdict, failures = 1, 0
            bird.canSpaceNavMove = function(from, to) if onStep then onStep() end return verdict end
            bird.actionSpaceNaviFailed = function(target) 
                failures = failures + 1
                if onFailure then onFailure() end
            end)");
    }
    bool Fly(float maxDistance = 50) { return bird->SpaceNaviToPosition(BEHIND_WALL, 0, true, maxDistance, true); }
    float Remaining() const { return Vector3::Distance(bird->GetPositionVec3(), BEHIND_WALL); }
    int Failures() { return lua->DoString("return failures").As<int>(); }

    const Held<MovableEntity> bird = Spawn(1, START);
    const Held<ReportingMotor> motor = Make<ReportingMotor>();
};

}

TEST_F(SpaceNavigationTest, ArrivesOverTheWall)
{
    EXPECT_TRUE(bird->CheckSpaceNaviHasPath(START, BEHIND_WALL, 50, true));
    EXPECT_FALSE(bird->CheckSpaceNaviHasPath(START, BEHIND_WALL, 1, true));
    ASSERT_TRUE(Fly());
    EXPECT_EQ(bird->entityState(), ENTITY_STATE::NAVI_MOVE);
    EXPECT_TRUE(Fly(1)) << "the same target needs no search";

    float highest = 0;
    for (int frame = 0; frame < 300 && bird->isSpaceNav; ++frame) {
        Play();
        highest = std::max(highest, bird->GetPositionVec3().y);
    }
    EXPECT_GT(highest, 2.7f);
    EXPECT_LT(Remaining(), 0.4f);
    EXPECT_EQ(motor->arrivals, std::vector{true});
    EXPECT_TRUE(bird->Idle());
    Play(2);
    // The y of the up vector is the cosine of the tilt: 0.999 leaves about 2.6 degrees.
    EXPECT_GT(bird->positionAgent->up().y, 0.999f);

    bird->SetMoveSpeed(12);
    ASSERT_TRUE(bird->SpaceNaviToPosition(START, 0, true, 50, true));
    // Speed 12 over 0.2 seconds makes steps of up to 2.4 units, six times the arrival tolerance
    // used above, so a step could leap past the target.
    for (int frame = 0; frame < 40; ++frame) {
        FrameLoop::Step(0.2f);
        entities.Update(0.2f);
    }
    EXPECT_EQ(motor->arrivals, (std::vector{true, true})) << "also in long frames";
}

TEST_F(SpaceNavigationTest, StartsOnceABackgroundSearchHasEnded)
{
    ASSERT_TRUE(bird->AsyncSpaceNaviToPosition(BEHIND_WALL, 0, true, 50, false));
    EXPECT_FALSE(bird->isSpaceNav);
    Play(6);
    EXPECT_LT(Remaining(), 0.4f);
    EXPECT_EQ(bird->positionAgent->rotation(), Quaternion::Identity);

    ASSERT_TRUE(bird->AsyncSpaceNaviToPosition(START, 0, true, 50, false));
    // Stopping must also drop the search under way, or its result would set him off for START
    // afterwards.
    bird->StopSpaceNavi();
    Play(1);
    EXPECT_LT(Remaining(), 0.4f);
}

TEST_F(SpaceNavigationTest, GoesOnWhenItIsSentOnAtItsArrival)
{
    // Runs inside StopNavigation, so the new flight starts while the old one is still being ended,
    // and that ending must not cancel it.
    motor->next = [&] { EXPECT_TRUE(bird->SpaceNaviToPosition(START, 0, true, 50, false)); };
    ASSERT_TRUE(Fly());
    Play(12);
    EXPECT_LT(Vector3::Distance(bird->GetPositionVec3(), START), 0.4f);
    EXPECT_EQ(motor->arrivals.size(), 2u);
}

TEST_F(SpaceNavigationTest, EntitiesThatSearchTogetherEachGoTheirOwnWay)
{
    const Vector3 elsewhere{15, 1, 30};
    const auto other = Spawn(2, {5, 1, 30}), third = Spawn(3, {5, 1, 40});
    // The fixture's script serves the bird alone; without this hook the flight would end, as a
    // later test shows.
    other->canSpaceNavMove = [](Vector3, Vector3) { return 1; };
    ASSERT_TRUE(bird->AsyncSpaceNaviToPosition(BEHIND_WALL, 0, true, 50, false));
    ASSERT_TRUE(other->AsyncSpaceNaviToPosition(elsewhere, 0, true, 50, false));
    // It has no search of its own, and stopping it must leave the other two searches alone.
    third->StopSpaceNavi();
    Play(8);
    EXPECT_LT(Remaining(), 0.4f);
    EXPECT_LT(Vector3::Distance(other->GetPositionVec3(), elsewhere), 0.4f);
    EXPECT_EQ(Failures(), 0);
}

TEST_F(SpaceNavigationTest, EndsWithASkillALockOrDeathAndLeavesThoseAlone)
{
    for (const ENTITY_STATE state : {ENTITY_STATE::SKILL, ENTITY_STATE::LOCKED, ENTITY_STATE::DEAD}) {
        ASSERT_TRUE(Fly());
        bird->ChangeState(state);
        bird->StopSpaceNavi();
        EXPECT_EQ(bird->entityState(), state);
        bird->ChangeState(ENTITY_STATE::IDLE);
    }
}

TEST_F(SpaceNavigationTest, FailsWithoutAWayAndWhileLocked)
{
    EXPECT_FALSE(Fly(9));
    EXPECT_EQ(Failures(), 1);
    bird->AsyncSpaceNaviToPosition({20, -3, 5}, 0, true, 50, false);  // inside the ground
    Play(1);
    EXPECT_EQ(Failures(), 2);

    // The new flight starts from within the failure callback, and the clean-up after the failure
    // must not end it.
    lua->DoString("onFailure = function() bird:SpaceNaviToPosition(Vector3(5, 2, 9), 0, true, 50, true) end");
    bird->AsyncSpaceNaviToPosition({20, -3, 5}, 0, true, 50, false);
    Play(0.2f);
    EXPECT_TRUE(bird->isSpaceNav);
    // The failure above raised the count to 3; back at 2, it shows below that a refusal while
    // locked isn't reported to the script.
    lua->DoString("onFailure, failures = nil, 2");
    bird->StopSpaceNavi();
    Play(2);
    bird->SetAgentPos(START);

    bird->ChangeState(ENTITY_STATE::LOCKED);
    EXPECT_FALSE(Fly());
    Play(0.1f);
    EXPECT_EQ(Failures(), 2);
    EXPECT_EQ(bird->GetPositionVec3(), START);
}

TEST_F(SpaceNavigationTest, AnUnreachableTargetEndsTheFormerWay)
{
    const Vector3 inTheGround{20, -3, 5};
    ASSERT_TRUE(Fly());
    EXPECT_FALSE(bird->SpaceNaviToPosition(inTheGround, 0, true, 50, true));
    EXPECT_FALSE(bird->isSpaceNav);
    EXPECT_TRUE(bird->Idle());
    EXPECT_EQ(Failures(), 1);
}

TEST_F(SpaceNavigationTest, EndsWhenTheMotorFliesElsewhereDuringASearch)
{
    ASSERT_TRUE(Fly());
    motor->DirectFlyTo({15, 4, 5});
    ASSERT_TRUE(bird->AsyncSpaceNaviToPosition({15, 1, 9}, 0, true, 50, true));
    // Comes while the search is pending, so its result must not start a flight any more.
    motor->DirectFlyTo({5, 4, 5});
    Play(0.1f);
    EXPECT_FALSE(bird->isSpaceNav) << "the player's stick wouldn't steer him";
}

TEST_F(SpaceNavigationTest, TheScriptHoldsBackOrEndsIt)
{
    lua->DoString("verdict = 0");
    Fly();
    Play(0.2f);
    EXPECT_TRUE(bird->isSpaceNav);
    lua->DoString("verdict = -1");
    Play();
    EXPECT_EQ(motor->arrivals, std::vector{false});

    lua->DoString("verdict, onStep = 1, function() bird:StopSpaceNavi() end");
    Fly();
    Play(0.1f);
    EXPECT_FALSE(bird->isSpaceNav);

    lua->DoString("bird.canSpaceNavMove = nil");
    Fly();
    Play(0.1f);
    EXPECT_FALSE(bird->isSpaceNav);
    EXPECT_EQ(bird->GetPositionVec3(), START);
}

TEST_F(SpaceNavigationTest, AStepMayDestroyItsOwnEntity)
{
    const auto leader = Spawn(2, {20, 0, 30}), follower = Spawn(3, {20, 0, 20});
    leader->SetMoveSpeed(1);
    follower->SetAttachActor(true, 2, 1);
    // The bird goes while its own step is still running, in the middle of the update; the follower
    // must still be moved, here 0.2 beyond its start.
    lua->DoString("onStep = function() bird:OnDestroyEntity() end");
    Fly();
    Play(0.1f);
    EXPECT_FALSE(bird->IsLive());
    EXPECT_NEAR(follower->GetPositionVec3().z, 20.2, 0.001) << "it has lost a frame";
}

TEST_F(SpaceNavigationTest, TurnsUprightForTwoSecondsAtMost)
{
    bird->SetAgentEulerAngles(Vector3{0, 0, 150});
    Play();
    bird->StopSpaceNavi();
    Play(3);
    // He turns back at 50 degrees a second, so two seconds take 100 off the 150 and the third
    // changes nothing.
    EXPECT_NEAR(bird->positionAgent->eulerAngles().z, 50, 1.5);
}

TEST_F(SpaceNavigationTest, TellsGroundWaterAndSky)
{
    using enum MovableEntity::SpaceFollowRoutePointType;
    const std::pair<Vector3, MovableEntity::SpaceFollowRoutePointType> cases[] = {
        {{20, 1, 5}, Ground}, {{50, 3, 5}, Sky}, {{50, -1, 5}, Water}, {{50, -3.2f, 5}, DeepWater}, {{900, 0, 5}, Invalid},
    };
    for (const auto& [point, type] : cases) EXPECT_EQ(bird->GetSpaceFollowRouteType(point, 2, 2), int(type)) << int(type);
}

TEST_F(EntityTest, MapPointsPreferWhatCanBeReached)
{
    const auto walker = Spawn(1, {12, 0, 20});
    // The box is 2 high and centred one below top, so its upper face lies at top. A size of 20
    // around x 20 spans 10 to 30.
    const auto addFloor = [&](Vector3 top, float size) {
        AddNode("floor", *walker->transform, top + Vector3::Down)
            ->gameObject()
            .AddComponent<BoxCollider>()
            ->SetSize({size, 2, size});
    };
    addFloor({20, 0, 20}, 20);
    addFloor({26, 60, 20}, 6);  // a roof that no way leads to
    const auto baker = walker->gameObject->AddComponent<NavBaker>();
    baker->geometry = NavBaker::Colliders;
    baker->overrideVoxelSize = true;
    baker->voxelSize = 0.25f;
    baker->Build();
    NavWorld::Add(baker->data.Get());

    EXPECT_NEAR(walker->GetMapNavPos(26, 20).y, 60, 0.5);
    EXPECT_NEAR(walker->GetValidMapNavPos(26, 20, nullptr).y, 0, 0.5);
    EXPECT_NEAR(walker->GetValidMapNavPosWithRemainDis(26, 20, 3).x, 12, 0.5);
    // Each lookup fills x, y and z differently on a miss; the mark they share is -9999 in the
    // fourth component.
    EXPECT_EQ(walker->GetMapNavPos(90, 90), Vector4(90, -40, 90, -9999));
    EXPECT_EQ(walker->GetValidMapNavPos(90, 90, nullptr), Vector4(90, 500, 90, -9999));
    EXPECT_EQ(walker->GetValidMapNavPosWithRemainDis(90, 90, 3), Vector4(0, 0, 0, -9999));

    const auto agent = walker->positionAgent->gameObject().AddComponent<NavAgent>();
    walker->InitNaviAgent();
    // Reachable must answer for a disabled agent too, and leave it disabled.
    agent->SetEnabled(false);
    EXPECT_TRUE(walker->Reachable({26, 0, 20}));
    EXPECT_FALSE(walker->Reachable({90, 0, 90}));
    EXPECT_FALSE(agent->enabled());

    agent->SetEnabled(true);
    agent->SetDestination({26, 0, 20});
    // Height doesn't count: half a unit aside and 20 up is still the same target, one whole unit
    // aside is not.
    EXPECT_TRUE(walker->SameNavTarget({26.5f, 20, 20}));
    EXPECT_FALSE(walker->SameNavTarget({27, 0, 20}));
    NavWorld::RemoveAll();
}
