/*
 * Bakes walkable meshes from boxes, spheres and hand-made triangles and checks what path queries
 * and walking agents make of them. The fixture lays out a small scene, Bake turns it into a mesh
 * and registers it with NavWorld, and the queries then write into the shared path and hit members.
 * NavWorld and the clock are global, so a test that bakes again takes the old mesh out first, and
 * one that switches the clock to frames switches it back. Agents, carving obstacles and background
 * bakes get on with their work as FrameLoop is stepped, while NavWorld queries answer at once.
 */
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_build.h"
#include "host/navigation/nav_link.h"
#include "host/navigation/nav_world.h"
#include "host/object/json_fields.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace host;

namespace
{

/// A floor of 20 by 20 at height 1, with a wall across it that leaves a way round at one end, and an island beside it.
class NavigationTest : public testing::Test
{
protected:
    // Expected numbers in the tests come from these boxes. The floor spans -10 to 10 in x and z
    // with its top at y 1. The wall fills x -10 to 6 and z -0.5 to 0.5, which leaves a gap from x
    // 6 to 10. The island begins at x 17, so 7 units of nothing part it from the floor.
    NavigationTest()
    {
        AddBox({0, 0.5f, 0}, {20, 1, 20});
        AddBox({-2, 2, 0}, {16, 2, 1});
        AddBox({20, 0.5f, 0}, {6, 1, 6});
        // The boxes are bare colliders with nothing to render, so the baker has to collect
        // colliders. The fixed voxel size is what tolerances such as 0.26 in the tests rest on.
        baker->geometry = NavBaker::Colliders;
        baker->overrideVoxelSize = true;
        baker->voxelSize = 0.25f;
    }
    ~NavigationTest() override
    {
        // The world outlives the fixture, so a mesh left in it would answer the next test's
        // queries. It goes before the objects, one of which was named as its owner.
        NavWorld::RemoveAll();
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        FreeEnded();
    }

    Ref<GameObject> Add(Vector3 position)
    {
        objects.push_back(GameObject::Create("object"));
        objects.back()->transform().SetPosition(position);
        return objects.back();
    }
    void AddBox(Vector3 center, Vector3 size) { Add(center)->AddComponent<BoxCollider>()->SetSize(size); }
    // Builds into the baker's data and adds that to the world with the baker's object as owner. It
    // takes no earlier mesh away: call NavWorld::RemoveAll first where only the new one may count.
    NavHandle Bake()
    {
        baker->Build();
        return NavWorld::Add(baker->data.Get(), &baker->gameObject());
    }
    Ref<NavAgent> AddAgent(Vector3 position)
    {
        const Ref<NavAgent> agent = Add(position)->AddComponent<NavAgent>();
        agent->speed = 5;
        return agent;
    }

    // Must be declared before baker, whose initializer already pushes into it through Add. That
    // makes the baker's own object index 0, the floor 1, the wall 2 and the island 3; tests reach
    // the wall as objects[2].
    std::vector<Ref<GameObject>> objects;
    const Ref<NavBaker> baker = Add({})->AddComponent<NavBaker>();
    NavPath path;
    NavHit hit;
};

// Two points that face each other across the wall, 10 units apart in a straight line but about 25
// by way of the gap.
const Vector3 South{-5, 1, -5}, North{-5, 1, 5};

TEST_F(NavigationTest, WaysLeadRoundWhatStandsInThem)
{
    EXPECT_FALSE(NavWorld::FindNearest(South, 5, hit)) << "an empty world answers quietly";
    EXPECT_FALSE(NavWorld::FindPath(South, North, path));
    EXPECT_FALSE(NavWorld::WalkStraight(South, North, hit));
    Bake();

    ASSERT_TRUE(NavWorld::FindPath(South, North, path));
    EXPECT_EQ(path.status, NavPathStatus::Complete);
    // Start and end plus at least two bends, since the end of the wall has two edges to get round.
    ASSERT_GE(path.corners.size(), 4u);
    EXPECT_LT(Vector3::Distance(path.corners.front(), South), 0.3f);
    EXPECT_LT(Vector3::Distance(path.corners.back(), North), 0.3f);
    // Leaves out the first and last corner, which lie at x -5. The bends between them must be past
    // x 6, where the wall ends.
    for (size_t i = 1; i + 1 < path.corners.size(); ++i) EXPECT_GT(path.corners[i].x, 6) << "round the open end";
    Vector3 few[2];
    // The path has four corners or more, so the result is the number that fitted into the array
    // and not the number there are.
    EXPECT_EQ(path.CopyCorners(few), 2);

    // True means that something stopped the walk. The hit lies on the near side of the wall, whose
    // face is at z -0.5, at a little distance from it.
    EXPECT_TRUE(NavWorld::WalkStraight(South, North, hit));
    EXPECT_LT(hit.position.z, -0.5f);
    EXPECT_GT(hit.position.z, -2);
    EXPECT_FALSE(NavWorld::WalkStraight(South, {5, 1, -5}, hit));
    // Starts exactly on a bend of the path, at the border of the mesh, where a walk could wrongly
    // count as blocked before it has begun.
    for (const Vector3 open : {Vector3{5, 1, -5}, {9, 1, -8}, {9, 1, 5}})
        EXPECT_FALSE(NavWorld::WalkStraight(path.corners[1], open, hit)) << "from the corner of the wall to " << open.x;

    // No way leads over the gap to the island, so the path ends at the floor's edge near x 10 and
    // says so by its status.
    ASSERT_TRUE(NavWorld::FindPath(South, {20, 1, 0}, path)) << "as near as possible";
    EXPECT_EQ(path.status, NavPathStatus::Partial);
    EXPECT_GT(path.corners.back().x, 8);
    // A start 5 units above the floor finds no mesh. The corners of the call before must be gone
    // from the reused path, or a caller would follow them.
    EXPECT_FALSE(NavWorld::FindPath({-5, 6, -5}, North, path)) << "it begins above the mesh";
    EXPECT_EQ(path.status, NavPathStatus::Invalid);
    EXPECT_TRUE(path.corners.empty());
    ASSERT_TRUE(NavWorld::FindPath(South, South, path));
    EXPECT_EQ(path.corners.size(), 2u);

    const Ref<NavLink> ladder = Add({})->AddComponent<NavLink>();
    ladder->startPoint = {-5, 1, -2};
    ladder->endPoint = {-5, 1, 2};
    // Over the ladder the way is 3 + 4 + 3 = 10 units against about 25 round the wall, so at cost
    // 1 it is taken. At cost 9 the 4 units of the link weigh too much and the path has no
    // crossing.
    for (const auto& [cost, crossings] : {std::pair{1, 1u}, {9, 0u}}) {
        ladder->costModifier = cost;
        ASSERT_TRUE(NavWorld::FindPath(South, North, path));
        EXPECT_EQ(path.crossings.size(), crossings) << "the shorter way counts";
    }
}

// A mesh is made of polygons, and a path across their borders must not pick up needless bends. All
// these lines meet at x 0, z -30. The most slanted one, with aside 17, is at x -0.94 when it comes
// level with the box at z -31, well clear of the box's side at x -2.5.
TEST_F(NavigationTest, WaysOnOpenGroundAreStraight)
{
    AddBox({0, 0.5f, -30}, {40, 1, 40});
    AddBox({-3, 2, -30}, {1, 2, 2});
    Bake();
    for (float aside = 0; aside < 18; ++aside) {
        ASSERT_TRUE(NavWorld::FindPath({-aside, 1, -48}, {aside, 1, -12}, path));
        EXPECT_EQ(path.corners.size(), 2u) << "past the box, not round it: " << aside;
    }
}

TEST_F(NavigationTest, TheNearestPointIsLimitedInAllDimensions)
{
    Bake();
    // The comma runs the query first and then reads the height it found. Baked height may be off
    // by a voxel, so the limits below are measured from this value instead of from 1.
    const float ground = (NavWorld::FindNearest({-5, 5, -5}, 5, hit), hit.position.y);
    EXPECT_NEAR(ground, 1, 0.26f);
    EXPECT_TRUE(NavWorld::FindNearest({-5, ground + 4, -5}, 5, hit));
    EXPECT_EQ(hit.position, (Vector3{-5, ground, -5}));
    EXPECT_FALSE(NavWorld::FindNearest({-5, ground + 6, -5}, 5, hit));
    // The nearest mesh is some 3 to 3.5 units away in x and in z and 3 in height. Each is less
    // than 5, but together they make more than 5, so the limit has to be a sphere's radius.
    EXPECT_FALSE(NavWorld::FindNearest({-13, ground + 3, -13}, 5, hit)) << "inside the box, but farther";
    EXPECT_TRUE(NavWorld::FindNearest({-12, ground, -5}, 5, hit));
    // The mesh stops about half a unit short of the floor's edge at x -10.
    EXPECT_NEAR(hit.position.x, -9.5f, 0.3f);
    EXPECT_TRUE(NavWorld::FindNearest({-500, ground, -5}, Mathx::Infinity, hit));
    // Even with no limit on the distance, a position that is no number or absurdly large must be
    // turned down.
    for (const float wrong : {std::nanf(""), 1e30f})
        EXPECT_FALSE(NavWorld::FindNearest({-5, wrong, -5}, Mathx::Infinity, hit)) << wrong;
    NavWorld::RemoveAll();
    NavWorld::Add(New<NavData>().Get());
    EXPECT_FALSE(NavWorld::FindNearest({}, Mathx::Infinity, hit)) << "nobody can stand on an empty mesh";
}

TEST_F(NavigationTest, MeshesComeAndGo)
{
    EXPECT_EQ(NavWorld::Add(nullptr).id, 0);
    EXPECT_FALSE(NavHandle().IsValid());
    // Declarators are evaluated in order, so the data is built before it is added a second time.
    // The same data in the world twice gives two handles that live and end on their own.
    const NavHandle first = Bake(), second = NavWorld::Add(baker->data.Get());
    first.Remove();
    EXPECT_FALSE(first.IsValid());
    EXPECT_TRUE(second.IsValid());
    EXPECT_TRUE(NavWorld::IsOnMesh(South));
    NavWorld::RemoveAll();
    EXPECT_FALSE(second.IsValid());
    EXPECT_FALSE(NavWorld::IsOnMesh(South));

    CapturedLog log;
    // A copy is cut in half, so the baker's own data stays whole. Adding it has to fail with id 0
    // and one line in the log.
    const Ref<NavData> broken = New<NavData>(*baker->data);
    broken->mesh.resize(broken->mesh.size() / 2);
    EXPECT_EQ(NavWorld::Add(broken.Get()).id, 0);
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST_F(NavigationTest, MeshesComeWithContent)
{
    const Ref<NavData> ground = New<NavData>(), built = New<NavData>();
    const Json content = Json::Parse(R"({"vertices": [[-5, 2, -5], [-5, 2, 5], [5, 2, 5], [5, 2, -5]],
        "triangles": [0, 1, 2, 0, 2, 3]})");
    JsonFields::Read(content, TypeOf<NavData>(), ground.Get());
    // Build has to come before the next line, which takes the bytes it puts into mesh. One data
    // object thus gets its mesh from triangles and the other from finished bytes, and both must
    // serve the same queries.
    ground->Build();
    built->SetBlob({nullptr, ground->mesh});
    for (const Ref<NavData>& data : {ground, built}) {
        NavWorld::Add(data.Get());
        // The walk runs along the diagonal from (-5, -5) to (5, 5), the very edge that the two
        // triangles share.
        EXPECT_FALSE(NavWorld::WalkStraight({-4, 2, -4}, {4, 2, 4}, hit));
        EXPECT_TRUE(NavWorld::IsOnMesh({4, 2, 4}));
        NavWorld::RemoveAll();
    }
}

TEST_F(NavigationTest, AgentsWalkTheirPathAndWaitAtItsEnd)
{
    Bake();
    const Ref<NavAgent> agent = AddAgent({-5, 2.2f, -5});
    // The agent then walks in nextPosition alone, and the object stays at its start 1.2 above the
    // floor, which is checked after the walk.
    agent->movesTransform = false;
    EXPECT_TRUE(agent->onMesh());
    EXPECT_EQ(agent->meshOwner().Get(), &baker->gameObject());
    EXPECT_FALSE(agent->hasPath());
    agent->ComputePath(North, path);
    agent->SetDestination(North);
    // ComputePath only fills the given path, so the agent takes it up here, in place of the one
    // from SetDestination. It has no velocity until a frame has passed.
    ASSERT_TRUE(agent->SetPath(path));
    EXPECT_TRUE(agent->hasPath());
    EXPECT_EQ(agent->velocity(), Vector3::Zero);

    Vector3 target = agent->steeringTarget();
    int turns = 0;
    float walked = 0;
    const float length = agent->remainingDistance();
    // At speed 5 a frame covers 0.1 units, so about 25 units need some 250 frames. The limit of
    // 1000 ends the loop if the agent gets stuck.
    for (int frame = 0; frame < 1000 && agent->remainingDistance() > 0; ++frame) {
        const Vector3 before = agent->nextPosition();
        FrameLoop::Step(0.02f);
        walked += Vector3::Distance(before, agent->nextPosition());
        // The last step may be shorter than 0.1, so the speed isn't checked there.
        if (agent->remainingDistance() > 0.1f) EXPECT_NEAR(agent->velocity().Length(), 5, 0.5f) << frame;
        turns += !(agent->steeringTarget() == target);
        target = agent->steeringTarget();
        EXPECT_TRUE(agent->onMesh()) << frame;
    }
    EXPECT_NEAR(walked, length, 0.3f);
    // The first target is the second corner, and each corner reached moves it on by one up to the
    // last: four corners give two changes.
    EXPECT_EQ(turns, static_cast<int>(path.corners.size()) - 2) << "one for each corner between the ends";
    FrameLoop::Step(0.02f);
    EXPECT_EQ(agent->velocity().SquaredLength(), 0);
    EXPECT_TRUE(agent->hasPath()) << "the walker has yet to see that it arrived";
    EXPECT_EQ(agent->transform().position(), (Vector3{-5, 2.2f, -5}));

    agent->SetEnabled(false);
    EXPECT_FALSE(agent->hasPath());
    agent->transform().SetPosition({40, 0, 0});
    EXPECT_FALSE(agent->onMesh()) << "a disabled one answers for its object";
    agent->transform().SetPosition(North);
    EXPECT_TRUE(agent->onMesh());
    agent->SetEnabled(true);
    // From x -5 to the goal at x 5 are 10 units, so the agent halts after 7. The remaining
    // distance is still counted to the goal and stays at 3.
    agent->stopDistance = 3;
    agent->SetDestination({5, 1, 5});
    FrameLoop::RunFor(5);
    EXPECT_NEAR(agent->remainingDistance(), 3, 0.01f);
    EXPECT_EQ(agent->velocity().SquaredLength(), 0);
}

TEST_F(NavigationTest, AgentsGoRoundWhatIsPutInTheirWay)
{
    Bake();
    // One unit off the floor's edge. nextPosition already lies on the border of the mesh, some 1.5
    // units away, and at speed 5 that takes about 0.3 seconds. So nothing moves after 0.2 seconds,
    // and after 0.5 it has gone on.
    const Ref<NavAgent> agent = AddAgent({-11, 1, -5});
    const Vector3 border = agent->nextPosition();
    agent->SetDestination({-5, 1, -5});
    FrameLoop::RunFor(0.2f);
    EXPECT_EQ(agent->nextPosition(), border) << "the way onto the mesh takes its time";
    FrameLoop::RunFor(0.3f);
    EXPECT_GT(agent->nextPosition().x, border.x);

    const struct {
        Vector3 center, size;
        float rest;  // how far from the goal he stops
    } things[] = {
        {{2, 1.5f, -5}, {1, 1, 7}, 0.3f},  // in the way
        {{8, 1.5f, -5}, {3, 1, 3}, 2.6f}   // on the goal
    };
    for (const auto& thing : things) {
        // Switching the agent off drops its path, and switching it on makes it start from where
        // its object was put meanwhile.
        agent->SetEnabled(false);
        agent->transform().SetPosition({-5, 1, -5});
        agent->SetEnabled(true);
        agent->SetDestination({8, 1, -5});
        // He is already under way when the box appears and the mesh is exchanged, and no new
        // destination is set, so he must find the new way himself. The first box is still there in
        // the second round.
        FrameLoop::RunFor(0.3f);
        AddBox(thing.center, thing.size);
        NavWorld::RemoveAll();
        Bake();
        FrameLoop::RunFor(6);
        EXPECT_LT((agent->nextPosition() - Vector3{8, 1, -5}).XZ().Length(), thing.rest);
        // Counts to the end of the path he could get, which in the second round lies beside the
        // box and not on the goal.
        EXPECT_LT(agent->remainingDistance(), 0.1f);
    }
}

TEST_F(NavigationTest, AgentsStandAtLinksUntilTheyMayCross)
{
    Bake();
    const Ref<NavLink> link = Add({})->AddComponent<NavLink>();
    link->startPoint = {9, 1, 0};
    link->endPoint = {18, 1, 0};
    link->bidirectional = false;
    const Ref<NavAgent> agent = AddAgent({5, 1, -5});
    // The link still counts when the path is planned, so the path is complete. The agent merely
    // stops at the link's start until this is set to true.
    agent->crossesLinks = false;
    agent->SetDestination({21, 1, 1});
    ASSERT_EQ(agent->path().status, NavPathStatus::Complete);
    FrameLoop::RunFor(4);
    EXPECT_TRUE(agent->onLink());
    EXPECT_EQ(agent->currentLink().link, link);
    EXPECT_NEAR(agent->nextPosition().x, 9, 0.1f);
    agent->crossesLinks = true;
    FrameLoop::RunFor(4);
    EXPECT_FALSE(agent->onLink());
    EXPECT_NEAR(agent->nextPosition().x, 21, 0.1f);
    agent->SetDestination({5, 1, -5});
    EXPECT_EQ(agent->path().status, NavPathStatus::Partial) << "it leads one way only";
}

TEST_F(NavigationTest, PathsCrossAsManyLinksAsItTakes)
{
    const Vector3 islands[] = {{40, 0.5f, 0}, {60, 0.5f, 0}, {40, 0.5f, 20}};
    for (const Vector3 island : islands) AddBox(island, {6, 1, 6});
    Bake();
    const auto addLink = [&](Vector3 start, Vector3 end) {
        const Ref<NavLink> link = Add({})->AddComponent<NavLink>();
        link->startPoint = start;
        link->endPoint = end;
        return link;
    };
    const Ref<NavLink> first = addLink({9, 1, 0}, {18, 1, 0}), back = addLink({38, 1, 0}, {22, 1, 0});
    const Ref<NavLink> last = addLink({42, 1, 0}, {58, 1, 0}), round = addLink({20, 1, 2}, {40, 1, 18});
    // The cheapest way is first, back and last, with back taken against its direction, since it
    // was laid from the far island to the near one.
    addLink({40, 1, 22}, {60, 1, 2});  // two links as well, but a longer way
    const Vector3 start{5, 1, 5}, end{61, 1, 1};
    ASSERT_TRUE(NavWorld::FindPath(start, end, path));
    EXPECT_EQ(path.status, NavPathStatus::Complete);
    ASSERT_EQ(path.crossings.size(), 3u);
    EXPECT_EQ(path.crossings[1].link, back);
    // A crossing holds its points in the direction of travel, so it starts where the link ends.
    // Its corner is the index of the landing point in the path's corners.
    EXPECT_LT(Vector3::Distance(path.crossings[1].startPoint, back->endPoint), 0.3f) << "crossed backwards";
    EXPECT_EQ(path.corners[path.crossings[2].corner], path.crossings[2].endPoint);

    // Makes last dearer than the detour, so the path now turns off over round and the island at z
    // 20.
    last->costModifier = 3;
    ASSERT_TRUE(NavWorld::FindPath(start, end, path));
    EXPECT_EQ(path.crossings[1].link, round);

    const Ref<NavAgent> agent = AddAgent(start);
    agent->speed = 20;
    agent->SetDestination(end);
    // One frame with round still in the path, then it is destroyed. The next frame must already
    // show the path over back, dear as last is.
    FrameLoop::Step(0.02f);
    DestroyNow(round.Get());
    FrameLoop::Step(0.02f);
    EXPECT_EQ(agent->path().crossings[1].link, back);
    FrameLoop::RunFor(5);
    EXPECT_EQ(agent->remainingDistance(), 0);
    EXPECT_NEAR(agent->nextPosition().x, 61, 0.1f) << "over the links that are left";
    agent->SetDestination(start);
    // Takes away the one link between the floor and the islands before the agent has set out, so
    // he can only come as near as possible and stop.
    DestroyNow(first.Get());
    FrameLoop::RunFor(5);
    EXPECT_EQ(agent->path().status, NavPathStatus::Partial);
    EXPECT_EQ(agent->velocity().SquaredLength(), 0);
}

/// Far from the origin, on slopes and in small steps, nothing may keep a walker from its end.
TEST_F(NavigationTest, SlowWalkersArriveOnUnevenGround)
{
    const Vector3 middle{3000, 40, 3000};
    const Ref<GameObject> ramp = Add(middle);
    ramp->transform().SetEulerAngles({20, 30, 0});
    ramp->AddComponent<BoxCollider>()->SetSize({12, 1, 12});
    // A pillar in the middle of the ramp, so no trip is a straight line; the check for more than
    // two corners relies on it.
    AddBox(middle, {1, 9, 5});
    AddBox(middle - Vector3::Up * 2, {20, 1, 20});
    // The fixture's boxes lie at the origin, so a bake of the whole scene would span 3000 units
    // each way. The volume keeps it to 20 around the ramp.
    baker->collect = NavBaker::Volume;
    baker->center = middle;
    baker->size = {20, 20, 20};
    Bake();
    const Ref<NavAgent> agent = AddAgent(middle + Vector3{-3, 0.5f, 0});
    ASSERT_TRUE(agent->onMesh());
    for (int i = 0; i < 16; ++i) {
        NavHit end;
        ASSERT_TRUE(NavWorld::FindNearest(middle + Vector3{i % 2 ? -3.0f : 3.0f, 0.5f, 0}, 2, end));
        // Trips alternate between the two sides of the pillar. The integer division gives both
        // directions the same distance: 0, 0, 0.13, 0.13 and so on up to 0.91.
        agent->stopDistance = static_cast<float>(i / 2) * 0.13f;
        agent->SetDestination(end.position);
        ASSERT_EQ(agent->path().status, NavPathStatus::Complete);
        ASSERT_GT(agent->path().corners.size(), 2u);
        for (int frame = 0; frame < 400; ++frame) {
            // The first frame of each trip runs with a speed that is no number. It must not stick
            // in position or velocity, or the 400 frames that follow would bring him nowhere.
            agent->speed = frame > 0 ? 3 : NAN;  // a script's mistake is no lasting harm
            FrameLoop::Step(1 / 60.0f);
        }
        EXPECT_LE(agent->remainingDistance(), agent->stopDistance) << i;
        EXPECT_EQ(agent->velocity().SquaredLength(), 0) << i;
    }
}

TEST_F(NavigationTest, WaysLeadUpStairs)
{
    baker->overrideVoxelSize = false;
    for (const auto& [rise, run] : {std::pair{0.15f, 0.3f}, {0.17f, 0.29f}, {0.18f, 0.3f}, {0.2f, 0.3f}, {0.25f, 0.5f}}) {
        // Shifts the stairs against the voxel grid, so the result can't hang on how the edges of
        // the steps happen to fall.
        for (const float offset : {0.0f, 0.05f, 0.1f}) {
            NavWorld::RemoveAll();
            const size_t before = objects.size();
            const Vector3 foot{0, 1, -9 + offset};
            // Step i stands on the floor, rises to rise * i and fills the depth from run * (i + 3)
            // to run * (i + 4), so the steps touch. The twelfth ends at run * 16, where the
            // landing begins.
            for (int i = 1; i <= 12; ++i) AddBox(foot + Vector3{0, rise * i / 2, run * (i + 3.5f)}, {2, rise * i, run});
            AddBox(foot + Vector3{0, rise * 6, run * 16 + 1}, {2, rise * 12, 2});
            Bake();
            NavWorld::FindPath(foot, foot + Vector3{0, rise * 12, run * 16 + 1}, path);
            EXPECT_EQ(path.status, NavPathStatus::Complete) << rise << " / " << run << " at " << offset;
            // Only the boxes of this round go. The fixture's own objects are at the front of the
            // list and stay.
            for (; objects.size() > before; objects.pop_back()) DestroyNow(objects.back().Get());
        }
    }
}

TEST_F(NavigationTest, WaysLeadUpSlopesHoweverCoarseTheMeshIs)
{
    const float heights[] = {0, 0, 10, 10};  // every 20 units
    for (const float voxelSize : {0.25f, 0.5f, 1.0f}) {
        NavWorld::RemoveAll();
        NavInput input{.voxelSize = voxelSize};
        for (int i = 0; i < 3; ++i) {
            // A strip of ground between two heights: flat, then 10 up over 20 units, about 27
            // degrees, then flat again. Both triangles are wound so that (b - a) x (c - a) points
            // up.
            const Vector3 left{0, heights[i], 20.0f * i}, farLeft{0, heights[i + 1], 20.0f * (i + 1)}, across{20, 0, 0};
            input.triangles.push_back({left, farLeft, farLeft + across});
            input.triangles.push_back({left, farLeft + across, left + across});
        }
        const Ref<NavData> data = New<NavData>();
        data->mesh = BuildNavMesh(input);
        NavWorld::Add(data.Get());
        NavWorld::FindPath({10, 0, 5}, {10, 10, 55}, path);
        EXPECT_EQ(path.status, NavPathStatus::Complete) << voxelSize;
    }
}

/// What is shown counts, or what is solid: here round things on the floor, of which only one kind is there for each.
TEST_F(NavigationTest, BakingTakesWhatIsShownOrWhatIsSolid)
{
    const Vector3 shown{5, 1, 5}, solid{5, 1, -5};
    // The fixture's floor can't be seen by a bake of render meshes, so a primitive cube is laid in
    // the same place.
    const Ref<GameObject> floor = GameObject::CreatePrimitive(Primitive::Cube),
                          pillar = GameObject::CreatePrimitive(Primitive::Cylinder);
    objects.insert(objects.end(), {floor, pillar});
    floor->transform().SetPosition({0, 0.5f, 0});
    floor->transform().SetLocalScale({20, 1, 20});
    pillar->transform().SetPosition(shown);
    pillar->transform().SetLocalScale({3, 1, 3});
    // The pillar stays visible without being solid, the sphere below is solid without being
    // visible. With Colliders the pillar's place is therefore walkable and the sphere's is not,
    // and with RenderMeshes it is the other way round.
    DestroyNow(pillar->GetComponent<Collider>().Get());
    Add(solid)->AddComponent<SphereCollider>()->SetRadius(2);

    for (const NavBaker::Geometry geometry : {NavBaker::RenderMeshes, NavBaker::Colliders}) {
        baker->geometry = geometry;
        Bake();
        EXPECT_EQ(NavWorld::IsOnMesh(shown), geometry == NavBaker::Colliders);
        EXPECT_EQ(NavWorld::IsOnMesh(solid), geometry == NavBaker::RenderMeshes);
        EXPECT_TRUE(NavWorld::IsOnMesh({8, 1, 0}));
        NavWorld::RemoveAll();
    }
}

/// What carves counts as long as it stands there, also after the mesh was built and used. So does what is baked later.
TEST_F(NavigationTest, TheMeshThatIsInUseIsCarvedAndBakedAnew)
{
    DestroyNow(objects[2].Get());  // the wall
    TimeSource::UseFrames(Clock::UnixEpoch);
    // Carving and background bakes take effect during frames, so each change is followed by a few
    // of them before the mesh is asked.
    const auto frames = [] {
        for (int i = 0; i < 3; ++i) FrameLoop::Step(0.02f);
    };
    const NavHandle handle = Bake();
    const Ref<NavObstacle> chest = Add({-5, 1, 0})->AddComponent<NavObstacle>();
    chest->size = {2, 2, 2};
    frames();
    EXPECT_FALSE(NavWorld::WalkStraight(South, North, hit)) << "it doesn't carve";
    chest->carve = true;
    frames();
    EXPECT_TRUE(NavWorld::WalkStraight(South, North, hit));
    // Moving it must close the old hole as well as cut the new one.
    chest->transform().SetPosition({5, 1, 0});
    frames();
    EXPECT_FALSE(NavWorld::WalkStraight(South, North, hit));
    EXPECT_FALSE(NavWorld::IsOnMesh({5, 1, 0}));
    DestroyNow(&chest->gameObject());
    frames();
    EXPECT_TRUE(NavWorld::IsOnMesh({5, 1, 0}));

    AddBox({5, 2, 0}, {2, 2, 2});
    // Bakes into the data that the world already uses. The mesh in use has to follow without
    // another Add, and the handle stays valid.
    baker->BuildAsync(*baker->data);
    frames();
    EXPECT_FALSE(NavWorld::IsOnMesh({5, 1, 0})) << "it was baked anew";
    // This bake starts while the box still stands, and Build runs after the box is gone. The
    // frames then give the older result its chance to arrive, and it must not replace the newer
    // one.
    baker->BuildAsync(*baker->data);
    DestroyNow(objects.back().Get());
    baker->Build();
    frames();
    EXPECT_TRUE(NavWorld::IsOnMesh({5, 1, 0})) << "the last bake counts";
    EXPECT_TRUE(handle.IsValid());
    TimeSource::UseMachine();
}

TEST_F(NavigationTest, BakingHonoursLayersVolumesAndObstacles)
{
    objects[2]->layer = 7;  // the wall
    // All bits but the seventh, so the wall is left out of this bake and the one after it. Only
    // the obstacle can block the way below, and it does so without carve being set.
    baker->layerMask = ~(1 << 7);
    Bake();
    EXPECT_FALSE(NavWorld::WalkStraight(South, North, hit));
    NavWorld::RemoveAll();

    const Ref<NavObstacle> obstacle = Add({-5, 1, 0})->AddComponent<NavObstacle>();
    obstacle->size = {2, 2, 2};
    baker->collect = NavBaker::Volume;
    baker->center = {};
    baker->size = {16, 10, 16};
    TimeSource::UseFrames(Clock::UnixEpoch);
    // Fresh data, so an empty mesh shows that nothing is written before a frame has passed.
    const Held<AsyncOperation> operation = baker->BuildAsync(*(baker->data = New<NavData>()));
    EXPECT_TRUE(baker->data->mesh.empty());
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(operation->isDone());
    TimeSource::UseMachine();
    NavWorld::Add(baker->data.Get());
    EXPECT_TRUE(NavWorld::WalkStraight(South, North, hit));
    // The volume reaches 8 units from the origin in x and z, so 7 is inside and 9 is not, though
    // the floor goes on to 10.
    EXPECT_TRUE(NavWorld::IsOnMesh({7, 1, 7}));
    EXPECT_FALSE(NavWorld::IsOnMesh({9, 1, 7})) << "outside the volume";

    const Ref<NavData> unused = New<NavData>();
    baker->BuildAsync(*unused);
    NavBaker::Cancel(*unused);
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(unused->mesh.empty());

    CapturedLog log;
    baker->size = {1e5f, 10, 1e5f};
    baker->Build();
    EXPECT_TRUE(baker->data->mesh.empty());
    EXPECT_EQ(log.lines.size(), 1u) << "an area too large is refused before it takes all memory";
}

}
