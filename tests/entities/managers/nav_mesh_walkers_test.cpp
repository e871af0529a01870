/*
 * Bakes a small navigation mesh from box colliders and checks path finding on it, first through
 * the manager's queries and then through entities that walk. The fixture registers the mesh in its
 * constructor and removes it in its destructor, so it is there for the whole of a test. A walking
 * test puts a walker west of the wall, gives it an order, lets time pass with Play and then looks
 * at positions or callbacks.
 */
#include "entities/kinds/creatures/entity_sprite.h"
#include "entities/kinds/entity_mini_game_object.h"
#include "entities/managers/nav_manager.h"
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_world.h"
#include "host/physics/primitive_colliders.h"
#include "movement/motor/motor_view.h"
#include "support/entity_test.h"

using namespace Draxen;
using namespace host;

namespace
{

/// A mesh at height 0 from x and z 14 to 34, with a wall at x 24 that leaves a way round beyond z 28.
class NavMeshTest : public EntityTest
{
protected:
    NavMeshTest()
    {
        // The box is 2 high around y -1, so its top is the ground at height 0.
        AddBox({24, -1, 24}, {20, 2, 20});
        // The wall covers z 21 - 7 = 14 to 21 + 7 = 28 while the floor goes on to z 34, which
        // leaves the gap to walk through.
        AddBox({24, 4, 21}, {0.5f, 8, 14});
        const auto baker = ground->AddComponent<NavBaker>();
        baker->geometry = NavBaker::Colliders;
        baker->overrideVoxelSize = true;
        baker->voxelSize = 0.25f;
        // The boxes must stand before this, since the bake takes its geometry from colliders.
        baker->Build();
        mesh = NavWorld::Add(baker->data.Get());
    }
    ~NavMeshTest() override
    {
        mesh.Remove();
        DestroyLater(ground.Get());
    }

    void AddBox(Vector3 centre, Vector3 size)
    {
        AddNode("box", ground->transform(), centre)->gameObject().AddComponent<BoxCollider>()->SetSize(size);
    }

    template <class T>
    Held<T> SpawnWalker()
    {
        const Held<T> walker = Spawn<T>(1, WEST);
        walker->positionAgent->gameObject().template AddComponent<NavAgent>();
        return walker;
    }

    static constexpr Vector3 WEST{20, 0, 20}, EAST{28, 0, 20};

    const Ref<GameObject> ground = GameObject::Create("ground");
    NavHandle mesh;
};

}

TEST_F(NavMeshTest, AnswersTheQuestionsOfScripts)
{
    Expose("nav", Make<Manager::NavManager>());
    // The wall's face is at x 23.75, and the ray is expected to end half a unit before it, at
    // about 23.25. A ray that meets nothing and a point too high above the mesh both give nil.
    for (const char* truth : {
             "Vector3.Distance(nav:ClosestPoint(18, 4, 20), Vector3(18, 0, 20)) < 0.3",
             "nav:ClosestPoint(16, 6, 20) == nil",
             "nav:Raycast(16, 0, 20, 22, 0, 20) == nil",
             "math.abs(nav:Raycast(20, 0, 20, 28, 0, 20).x - 23.25) < 0.5",
             "Vector3.Distance(nav:FindRandomPointInCircleRange(18, 0, 20, 2), Vector3(18, 0, 20)) <= 3",
             "nav:FindRandomPointInCircleRange(18, 2, 20, 0) == nil",
         })
        EXPECT_TRUE(lua->DoString(Format("return {0}", truth)).As<bool>()) << truth;

    const auto nav = Make<Manager::NavManager>();
    const std::vector<Vector3> corners = nav->FindPath(20, 0, 20, 28, 0, 20);
    // Start, end and at least one turn between them; a straight line through the wall would have
    // two corners.
    ASSERT_GE(corners.size(), 3u);
    EXPECT_GT(corners[1].z, 27.5f);
    EXPECT_LT(Vector3::Distance(corners.back(), EAST), 0.3f);
    EXPECT_TRUE(nav->FindPath(90, 0, 90, 95, 0, 95).empty());
}

TEST_F(NavMeshTest, AFollowerWalksRoundTheWallAndStaysWhereItIsStopped)
{
    const auto npc = SpawnWalker<Entites::EntitySprite>();
    npc->NpcFollow(6, EAST, false);
    EXPECT_EQ(npc->entityState(), Entites::ENTITY_STATE::NAVI_MOVE);
    Play(1);
    // The straight way east would keep z at 20, so this shows that it heads for the gap.
    EXPECT_GT(npc->GetPositionVec3().z, 23);

    npc->StopNpcFollow();
    const Vector3 stop = npc->GetPositionVec3();
    Play(0.5f);
    EXPECT_LT(Vector3::Distance(npc->GetPositionVec3(), stop), 0.3f);

    npc->NpcFollow(6, EAST, false);
    Play(5);
    EXPECT_LT(Vector3::Distance(npc->GetPositionVec3(), EAST), 0.6f);
}

TEST_F(NavMeshTest, AChaserIsPutOnTheMeshAndRunsRoundTheWall)
{
    const auto npc = SpawnWalker<Entites::EntitySprite>();
    EXPECT_TRUE(npc->CheckTargetCanNaviTo(EAST));
    EXPECT_FALSE(npc->CheckTargetCanNaviTo({90, 0, 90}));
    EXPECT_LT(Vector3::Distance(npc->GetClosetPointOnNavMesh({18, 1, 20}, 5), {18, 0, 20}), 0.3f);
    npc->SetAgentPos({20, 0.8f, 20});
    npc->AdsorbToNavMesh();
    EXPECT_NEAR(npc->GetPositionVec3().y, 0, 0.2f);

    npc->motorView()->InitNaviAgent();
    npc->SetMoveSpeed(6);
    npc->ChaseTo({EAST.x, EAST.y, EAST.z, 0});
    EXPECT_EQ(npc->entityState(), Entites::ENTITY_STATE::CHASE);
    Play(5);
    EXPECT_LT(Vector3::Distance(npc->GetPositionVec3(), EAST), 0.6f);
}

TEST_F(NavMeshTest, AMiniGamePieceReportsEachWalkOnce)
{
    const auto piece = SpawnWalker<Entites::EntityMiniGameObject>();
    std::string heard;
    piece->actionNaviFailed = [&] { heard += "failed "; };
    piece->actionNaviStopped = [&] { heard += "stopped "; };

    piece->NaviToPosition({90, 0, 90}, 6);
    Play(0.2f);
    // One string takes both callbacks, so it would also show a repeated report or a wrong order.
    EXPECT_EQ(heard, "failed ");
    piece->NaviToPosition({17, 0, 20}, 6);
    Play(3);
    EXPECT_EQ(heard, "failed stopped ");
    piece->OnDestroyEntity();
}
