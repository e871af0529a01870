/*
 * Runs the voxel manager on a small scene with a lake and a wall. The fixture sets the managers,
 * enters the scene and registers it, yet leaves it in the state of loading: rays work then, while
 * heights, triggers, moves and paths give fallbacks or fail until
 * NotifySceneLoadingStateChange(false). Path searches also need onBornInNewSpace. Some tests
 * replace a function of the runtime through its `function` member to force a result, and set it to
 * null afterwards, since the replacement is shared by the whole program.
 */
#include "script/voxels/voxel_manager.h"

#include "app/app_facade.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/logic/client_world.h"
#include "host/logic/entries.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "movement/checks/move_util.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"
#include "script/voxels/around_voxel_info_handler.h"
#include "script/voxels/scene_table.h"
#include "script/voxels/space_nav_path.h"
#include "script/voxels/voxel_runtime.h"
#include "support/voxel_scene_files.h"

#include "support/script_test.h"

using namespace Draxen;
using Entites::EntityMainPlayer;
using Entites::MovableEntity;
using VoxelRuntime::VoxelLayer;
using VoxelRuntime::VoxelVector3;
using Voxels = VoxelRuntime::VoxelRuntime;

namespace
{

/// A field at height 0 with a lake 20 wide and 5 deep, which has the trigger 9, and a wall.
class VoxelManagerTest : public ScriptTest
{
protected:
    VoxelManagerTest()
    {
        // The land is the box from x 0 to 44 with its top at 0; beyond it the floor at -5 lies
        // under water up to -0.2. The wall covers x 10 to 11 up to height 3.
        files.Add("lake", R"({"regionXCount": 1, "regionZCount": 1, "regionXSize": 128, "regionZSize": 128,
                             "minPosX": 0, "minPosY": -50, "minPosZ": 0})",
                  R"([{"shape": "plane", "y": -5}, {"shape": "box", "at": [22, -5, 32], "size": [44, 5, 64], "material": 4},
                      {"shape": "water", "y": -0.2, "trigger": 9}, {"shape": "box", "at": [10.5, 0, 32], "size": [1, 3, 64]}])");
        AppFacade::voxelManager = voxels;
        AppFacade::entityManager = entities;
        AppFacade::resManager = GameObject::Create("resources")->AddComponent<Manager::ResourcesManager>();
        AppFacade::resManager->sceneName = "lake";
        voxels->Init();
        // The resource manager, the client world and the hash for InitScene have to name the same
        // scene. The corner given in between repeats the minimum of the description, from which
        // heights are counted.
        host::ClientWorld::Get().EnterScene("lake");
        voxels->UpdateSceneSetting(0, -50, 0);
        voxels->InitScene(host::SceneHash("lake"));
        EntityMainPlayer::logicControl = false;
    }
    ~VoxelManagerTest() override
    {
        host::ClientWorld::Get().LeaveScene();
        voxels->Destroy();
        DestroyNow(&AppFacade::resManager->gameObject());
    }

    VoxelSceneFiles files;
    Held<VoxelManager> voxels = Make<VoxelManager>();
    Held<Manager::EntityManager> entities = Make<Manager::EntityManager>();
    Vector3 point;
    float height = 0;
    int data = 0;
};

}

TEST_F(VoxelManagerTest, KnowsNothingWhileASceneLoads)
{
    // The fallback depends on the overload: the given number, or the height of the position itself
    // when there is no entity.
    EXPECT_EQ(voxels->GetVoxelHeight({20, 3, 5}, 77.0f), 77);
    EXPECT_EQ(voxels->GetVoxelHeight({20, 3, 5}, nullptr), 3);
    EXPECT_EQ(voxels->GetVoxelTriggerID({50, 0, 5}), -1);
    EXPECT_FALSE(voxels->VoxelTestMove(Vector3{20, 0, 5}, {22, 0, 5}, point));
    voxels->NotifySceneLoadingStateChange(false);
    EXPECT_NEAR(voxels->GetVoxelHeight({20, 3, 5}, 77.0f), 0, 0.001);
    EXPECT_EQ(voxels->GetVoxelTriggerID({50, 0, 5}), 9);
    EXPECT_TRUE(voxels->VoxelTestMove(Vector3{20, 0, 5}, {22, 0, 5}, point));

    voxels->Destroy();  // as for a restart
    voxels->Init();
    EXPECT_FALSE(voxels->CheckInterfaceValid());
}

TEST_F(VoxelManagerTest, TellsGroundWaterAndWalls)
{
    voxels->NotifySceneLoadingStateChange(false);
    EXPECT_FALSE(voxels->VoxelTestMove(Vector3{5, 0, 5}, {15, 0, 5}, point));
    // One hundredth before the face of the wall at 10. The flight below passes, as the wall ends
    // at height 3.
    EXPECT_NEAR(point.x, 9.99, 0.001);
    EXPECT_TRUE(voxels->VoxelTestFly(Vector3{5, 4, 5}, {15, 4, 5}, point));

    EXPECT_TRUE(voxels->CheckStandGridIsWater({50, 0, 5}));
    EXPECT_TRUE(voxels->IsInWater({50, -1, 5}, false, true));
    EXPECT_FALSE(voxels->IsInWater({50, 1, 5}, false, true));
    // With the first flag set, a point above the surface counts too.
    EXPECT_TRUE(voxels->IsInWater({50, 1, 5}, true, true));
    EXPECT_TRUE(voxels->GetWaterDepth({50, 0, 5}, height));
    EXPECT_NEAR(height, 4.8, 0.001);
    float bottom = 0;
    EXPECT_TRUE(voxels->GetWaterSurface({50, 9, 5}, height, bottom));
    EXPECT_NEAR(height, -0.2, 0.001);
    // The search for a surface has a limited reach: from height 9 it is found, from 11 it is not.
    EXPECT_FALSE(voxels->GetWaterSurface({50, 11, 5}, height, bottom));
    lua->SetGlobal("voxels", Value::Of(voxels));
    // In a script the values passed by reference come back as further results after the boolean.
    EXPECT_EQ(lua->DoString(R"(
        local free, low, high, word = voxels:VoxelTestDive(Vector3(50, -1, 5), Vector3(50, -9, 5))
        return string.format("%s %.1f %.1f %d", tostring(free), low, high, word))")
                  .AsText(),
              "false -50.0 -5.0 1");  // the bed of the lake
    EXPECT_FALSE(voxels->CheckCanStandAfterDiving({50, -1, 5}, height));
    EXPECT_TRUE(voxels->CheckCanStandAfterDiving({20, 1, 5}, height));
    EXPECT_FALSE(voxels->IsLayerWater(VoxelLayer::LAYER_OCEAN_WATER, true));
    EXPECT_TRUE(voxels->IsLayerWater(VoxelLayer::LAYER_OCEAN_WATER, false));
    // The values are masks of layers: 75 is 64 + 8 + 2 + 1, 138 is 128 + 8 + 2, and 10 is 8 + 2,
    // so bit 1, the ground, is in each.
    EXPECT_EQ(VoxelManager::GetMoveColliderLayer(), 75);
    EXPECT_EQ(VoxelManager::GetCameraColliderLayer(), 138);
    EXPECT_EQ(VoxelManager::GetGroundWaterLayer(), 10);

    // 65535 is the top of the range and counts as no ground, even though the call succeeds; taken
    // as a height it would give -50 + 655.35.
    Voxels::GetVoxelGroundHeight.function = [](int, int, int, int* height, int*) { return *height = 65535; };
    EXPECT_EQ(voxels->GetVoxelHeight({20, 3, 5}, 77.0f), 77);
    Voxels::GetVoxelGroundHeight.function = nullptr;
}

TEST_F(VoxelManagerTest, TakesTheTerrainOfAHome)
{
    voxels->NotifySceneLoadingStateChange(false);
    // 16-bit heights, the row with the highest z first: half of 8 units there, none at the near edge.
    std::string heights = std::string("\0\x80\0\x80", 4) + std::string(4, '\0');
    // 2 x 2 samples, placed from (20, -2, 10). The 20 x 20 columns of half a unit cover 10 units
    // each way, and 800 is the full height in hundredths. Four samples of two bytes need a size of
    // 8, so 7 is refused.
    const auto change = [&](int size) {
        return Voxels::AddOrChangeVoxelTerrain(1, "home", 20, -2, 10, heights.data(), size, 2, 2, 20, 20, 800, 1);
    };
    EXPECT_EQ(change(7), -1);
    EXPECT_EQ(change(8), 0);
    EXPECT_NEAR(voxels->GetVoxelHeight({25, 5, 10.1f}, 77.0f), -0.2, 0.05) << "the lake fills what was dug";
    EXPECT_TRUE(voxels->GetWaterDepth({25, 5, 10.1f}, height));
    // At z 10.1 the ground has risen only to -1.96, so the water above it is about 1.96 - 0.2 =
    // 1.76 deep.
    EXPECT_NEAR(height, 1.7, 0.05);
    // 9.9 of the 10 units towards the far edge: -2 + 4 x 0.99 = 1.96.
    EXPECT_NEAR(voxels->GetVoxelHeight({25, 5, 19.9f}, 77.0f), 1.96, 0.011) << "even between the steps of its columns";
    EXPECT_NEAR(voxels->GetVoxelHeight({31, 5, 15}, 77.0f), 0, 0.001);

    heights.assign(500, 'h');
    std::string packed(500, '\0');
    // Room in the target on the way in, bytes used on the way out, so it is set again before the
    // second call.
    int32_t length = 10;
    EXPECT_FALSE(Voxels::GetCompressedTerrainData(heights.data(), 500, packed.data(), length));
    length = 500;
    EXPECT_TRUE(Voxels::GetCompressedTerrainData(heights.data(), 500, packed.data(), length));
    EXPECT_LT(length, 50);
    EXPECT_EQ(packed[0], 0x78);  // a zlib stream
}

TEST_F(VoxelManagerTest, RaysHitTheSceneThatIsLoaded)
{
    // The scene still counts as loading here; rays do not wait for that.
    EXPECT_TRUE(voxels->Raycast({5, 1, 5}, {1, 0, 0}, 20.0f, point, data));
    EXPECT_NEAR(point.x, 10, 0.001);
    Vector3 normal;
    EXPECT_TRUE(
        voxels->RaycastWithNormal({20, 5, 5}, {0, -3, 0}, 20.0f, VoxelManager::GetGroundWaterLayer(), point, data, normal));
    EXPECT_NEAR(point.y, 0, 0.01);
    EXPECT_EQ(normal, Vector3::Up);
    EXPECT_TRUE(voxels->CheckDownRayCast({20, 5, 5}, height, 10, data, nullptr));
    EXPECT_NEAR(height, 0, 0.001);
    EXPECT_EQ(voxels->GetHitMaterial(data), 4);

    voxels->NotifySceneLoadingStateChange(false);
    // The obstacle stands around x 7, before the wall, so the ray ends short of 8 instead of at
    // 10.
    ASSERT_TRUE(voxels->currentVoxelScene->CreateCubiodObject(3, {7, 0, 5}, {1, 2, 1, 0}, 1));
    EXPECT_TRUE(voxels->Raycast({5, 1, 5}, {1, 0, 0}, 20.0f, point, data));
    EXPECT_LT(point.x, 8);
    EXPECT_TRUE(voxels->RemoveDynamicObject(3));
    EXPECT_FALSE(voxels->RemoveDynamicObject(3));
    EXPECT_TRUE(voxels->Raycast({5, 1, 5}, {1, 0, 0}, 20.0f, point, data));
    EXPECT_NEAR(point.x, 10, 0.001);

    voxels->InitScene(5);  // some other scene
    // Rays ask the scene of the last InitScene; the lake is still entered in the client world, but
    // it is no longer the one asked.
    EXPECT_FALSE(voxels->Raycast({5, 1, 5}, {1, 0, 0}, 20.0f, point, data));
}

TEST_F(VoxelManagerTest, SmoothsSlopesButNotSteps)
{
    voxels->NotifySceneLoadingStateChange(false);
    voxels->onBornInNewSpace();
    const Ref<GameObject> body = GameObject::Create("walker");
    const Held<MovableEntity> walker = Make<MovableEntity>(body.Get());
    const Ref<GameObject> agent = GameObject::Create("agent");  // only this moves
    agent->transform().SetParent(&body->transform());
    walker->SetPositionAgent(&agent->transform());
    // The walker's height, the height last checked, his speed, and the height expected over ground
    // at 0. At speed 5 a fifth of the gap closes, so 1 becomes 0.8; at speed 12 it is 0.4, which
    // leaves 0.6. For a gap of 0.02 a fifth would be 0.004, but 0.006 is closed.
    struct {
        float y, last, speed, result;
    } const cases[] = {
        {0.005f, 0, 5, 0},      // close enough
        {1, 0, 5, 0.8f},        // no height before: however far
        {1, 0.5f, 5, 0},        // a step
        {1, 0.3f, 5, 0.8f},     // a slope
        {1, 0.3f, 12, 0.6f},    // the faster, the harder
        {0.02f, 0, 5, 0.014f},  // at least a little
        {-0.02f, 0, 60, 0},     // not beyond
        {0.09f, 0.09f, 5, 0},   // on a hill he keeps to the ground as he runs
    };
    // A frame of fixed length passes first, since smoothing is spread over frames and the results
    // above hold for 0.02 seconds.
    FrameLoop::Step(0.02f);
    for (const auto& c : cases) {
        agent->transform().SetPosition({20, c.y, 5});
        walker->lastCheckMoveY = c.last;
        walker->moveSpeed = c.speed;
        EXPECT_NEAR(voxels->GetVoxelHeight({20, 0, 5}, walker.Get()), c.result, 0.0001) << c.y << " " << c.last;
    }
    DestroyNow(body.Get());
    EXPECT_NEAR(voxels->GetVoxelHeight({20, 3, 5}, walker.Get()), 0, 0.0001);  // nothing to smooth from
}

TEST_F(VoxelManagerTest, FindsWaysAndKeepsThem)
{
    SpaceNavPath path;
    const Vector3 from{5, 1, 5}, to{15, 1, 5};
    EXPECT_FALSE(voxels->GetSpaceNavPath(from, to, 50, true, &path));
    voxels->NotifySceneLoadingStateChange(false);
    EXPECT_FALSE(voxels->GetSpaceNavPath(from, to, 50, true, &path));  // no space entered
    voxels->onBornInNewSpace();
    // The straight distance is 10 already, so a limit of 9 rules a path out.
    EXPECT_FALSE(voxels->GetSpaceNavPath(from, to, 9, true, &path));
    ASSERT_TRUE(voxels->GetSpaceNavPath(from, to, 50, true, &path));
    ASSERT_GE(path.spaceNavPath.size(), 3u);  // over the wall
    EXPECT_EQ(path.GetNextPathPos({}), from);
    EXPECT_EQ(path.spaceNavPath.back(), to);
    // MoveNextIndex returns true once the last point has been passed: with three points it is
    // false twice, then true. After that GetNextPathPos gives back its argument.
    for (size_t i = 1; i < path.spaceNavPath.size(); ++i) EXPECT_FALSE(path.MoveNextIndex());
    EXPECT_TRUE(path.MoveNextIndex());
    EXPECT_EQ(path.GetNextPathPos({9, 9, 9}), Vector3(9, 9, 9));

    // The move test now refuses everything, so a true result can only come from the path already
    // held, and that one serves only the same end.
    Voxels::TestSpaceNavMove.function = [](int, int, int, int, int, int, int) { return 0; };
    EXPECT_TRUE(voxels->GetSpaceNavPath(from, to, 50, true, &path));  // it leads there already
    EXPECT_FALSE(voxels->GetSpaceNavPath(from, {16, 1, 5}, 50, true, &path));
    Voxels::TestSpaceNavMove.function = [](int, int, int, int, int, int, int) { return 1; };
    // The query succeeds but delivers a single point, which is not accepted as a path.
    Voxels::QuerySpaceNavPos.function = [](int, int* size, int*, int*, int*) { return *size = 1; };
    EXPECT_FALSE(voxels->GetSpaceNavPath(from, {16, 1, 5}, 50, true, &path));
    Voxels::TestSpaceNavMove.function = nullptr;
    Voxels::QuerySpaceNavPos.function = nullptr;

    bool success = false;
    ASSERT_TRUE(voxels->AsyncGetSpaceNavPath(from, {30, 2, 30}, 50, true));
    EXPECT_FALSE(voxels->HasSpaceNaviEnd(success));
    // The search advances in turns of the client world; without these calls the result would stay
    // pending.
    for (int i = 0; i < 50; ++i) host::ClientWorld::Get().voxels.Search();
    EXPECT_TRUE(voxels->HasSpaceNaviEnd(success));
    EXPECT_TRUE(success);
    EXPECT_TRUE(voxels->QueryAsyncSpaceNavPath(&path));
    EXPECT_EQ(path.spaceNavPath.back(), Vector3(30, 2, 30));

    const Ref<GameObject> node = GameObject::Create("Node");
    // Called twice to show that nodes do not pile up: afterwards there is still one child for each
    // node searched.
    for (int i = 0; i < 2; ++i) voxels->ShowAllNodes();
    const Ref<GameObject> shown = GameObject::Find("NodeRoot");
    EXPECT_EQ(shown->transform().childCount(), static_cast<int>(host::ClientWorld::Get().voxels.searched.size()));
    EXPECT_EQ(shown->transform().children()[0]->position(), from);
    DestroyNow(shown.Get());
    DestroyNow(node.Get());
}

TEST_F(VoxelManagerTest, TellsThePlayerOfWaterNearby)
{
    voxels->NotifySceneLoadingStateChange(false);
    voxels->onBornInNewSpace();
    // Static, as the callback captures nothing, and cleared because it outlives a run of the test.
    static std::vector<bool> calls;
    calls.clear();
    const Held<EntityMainPlayer> player = Make<EntityMainPlayer>(GameObject::Create("player").Get());
    player->actionNearWaterArea = [](bool near) { calls.push_back(near); };
    entities->RegisterMainPlayer(player.Get());

    voxels->NotifyMainPlayerMove({30, 0, 30});
    voxels->NotifyMainPlayerMove({32, 0, 30});
    EXPECT_EQ(calls, std::vector<bool>{false});  // the first time only
    voxels->NotifyMainPlayerMove({42, 0, 30});   // the shore is at 44
    EXPECT_EQ(calls, (std::vector<bool>{false, true}));

    voxels->onBornInNewSpace();
    voxels->NotifyMainPlayerMove({42, 0, 30});
    // The last answer is kept when a new space begins, so the same player is not told twice that
    // water is near.
    EXPECT_EQ(calls.size(), 2u);  // nothing has changed

    const Held<EntityMainPlayer> next = Make<EntityMainPlayer>(GameObject::Create("next").Get());
    next->actionNearWaterArea = player->actionNearWaterArea;
    entities->RegisterMainPlayer(next.Get());  // born where the last one stood
    voxels->NotifyMainPlayerMove({42, 0, 30});
    EXPECT_EQ(calls, (std::vector<bool>{false, true, true}));

    lua->SetGlobal("around", Value::Of(voxels->aroundVoxelHandler));
    // Only every second entry gets a table; the query fills those and passes over the gaps.
    EXPECT_EQ(lua->DoString(R"(
        local ring, found = {}, 0
        for i = 1, around.TotalSpanCount, 2 do ring[i] = {} end
        around:QueryAroundFishVoxelInfo(ring)
        for _, entry in pairs(ring) do found = found + (entry.triggerID or 0) end
        return string.format("%d %.1f %.1f", found, ring[17].pos.x, ring[17].pos.y))")
                  .AsText(),
              "63 44.5 -0.2");  // 7 columns of water with the trigger 9

    static int asked;
    asked = 0;
    Voxels::GetAroundSpanInfoAtPoint.function = [](int, int, int, VoxelRuntime::VoxelSpan*, int) { return ++asked, 0; };
    // 42.3 and 30.2 fall into the columns that start at 42 and 30, each half a unit wide.
    voxels->NotifyMainPlayerMove({42.3f, 0, 30.2f});  // the same column
    EXPECT_EQ(asked, 0);
    voxels->NotifyMainPlayerMove({43, 0, 30});
    voxels->NotifyMainPlayerMove({43, 0, 30});  // failed, but not asked again
    EXPECT_EQ(asked, 1);
    Voxels::GetAroundSpanInfoAtPoint.function = nullptr;
}

TEST_F(VoxelManagerTest, AnswersTheScriptsAndWhoeverPlansAWay)
{
    lua->SetGlobal("voxels", Value::Of(voxels));
    // Read before the script changes it, as Destroy has to bring this value back at the end. The
    // script gives hundredths: 80 becomes 0.8.
    const int climb = Utility::MoveUtil::actorRayHeightCm;
    lua->DoString("voxels:SetClimbHeight(80)");
    EXPECT_FLOAT_EQ(Utility::MoveUtil::actorRayHeight, 0.8f);

    Vector3 normal;
    EXPECT_TRUE(voxels->Raycast({5, 1, 5}, {15, 1, 5}, point, data));
    EXPECT_NEAR(point.x, 10, 0.001);
    EXPECT_TRUE(voxels->RaycastWithNormal({5, 1, 5}, {1, 0, 0}, 20, VoxelManager::GetMoveColliderLayer(), point, data, normal));
    EXPECT_EQ(normal, -Vector3::Right);

    int low = 0, high = 0;
    EXPECT_FALSE(voxels->CheckVoxelExistAtPoint({20, -1, 5}, low, high, data));
    EXPECT_FALSE(voxels->SetSpaceNavMaxSearchCount(500));
    voxels->NotifySceneLoadingStateChange(false);
    voxels->onBornInNewSpace();
    EXPECT_TRUE(voxels->CheckVoxelExistAtPoint({20, -1, 5}, low, high, data));
    // Spans are counted in hundredths from the bottom of the scene at -50, so a top at 0 is 5000.
    EXPECT_EQ(high, 5000);  // the ground's height
    EXPECT_TRUE(voxels->SetSpaceNavMaxSearchCount(500));
    EXPECT_TRUE(voxels->CheckSpaceNavHasPath({5, 1, 5}, {15, 1, 5}, 50, true));
    EXPECT_FALSE(voxels->CheckSpaceNavHasPath({5, 1, 5}, {15, 1, 5}, 9, true));
    EXPECT_TRUE(voxels->GetVoxelAvoidColliderPos({20, 1, 5}, 0.5f, 2, true, point));
    EXPECT_LT(Vector3::Distance(point, {20, 1, 5}), 1);

    voxels->Destroy();  // as a restart does
    EXPECT_EQ(Utility::MoveUtil::actorRayHeightCm, climb);
}
