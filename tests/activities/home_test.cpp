/*
 * Runs the home editing features inside a running sample game and checks what comes out: terrain
 * strokes and their saved bytes, occlusion answers, navigation bakes, tile meshes and box
 * collisions. The ground tests share one fixture, which places a ground and leaves its editor and
 * a camera for them. A brush stroke travels from a ground point through the camera to a mouse
 * position, then through the editor's drag calls to the terrain, whose heights are read back.
 * Entering a paint mode comes before setting the brush, and a change has to be applied before
 * leaving the mode or it is lost. The navigation, tile and box tests work without that ground.
 */
#include "activities/home/home_occlusion_manager.h"
#include "activities/home/home_utils.h"
#include "activities/home/obb.h"
#include "activities/home/terrain/home_terrain_manager.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/whole_file.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/navigation/nav_world.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/device/pixel_programs.h"
#include "host/render/device_caps.h"
#include "host/render/light.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "support/loaded_content.h"
#include "support/sample_game.h"

#include <cstring>

using namespace Draxen;
using namespace Draxen::Home;
using namespace Draxen::Home::TerrainEdit;

/// Flat ground of 32 by 32 at the height 0, far from the sample's scene, under a camera that stands still.
class HomeGround : public SampleGame
{
protected:
    // SetUp hands these over in this order, so grass is index 0 and sand index 1, both in
    // GetAllLayers and as the last argument of weights().At.
    static constexpr char Grass[] = "Home/TerrainLayer_jy_01_Edit_Grass.asset",
                          Sand[] = "Home/TerrainLayer_jy_01_Edit_Sand.asset";
    // World x and z of the ground's corner. Stroke and Height add it, so the tests can speak in
    // ground units from 0 to 32.
    static constexpr float Corner = 2000;

    // The ground object sits at y -3 and its heights span 16, so the height 0 after the reset is 3
    // above the base. That leaves room to dig, and the byte and voxel checks count on these
    // numbers.
    void SetUp() override
    {
        SampleGame::SetUp();
        for (const int key : {GameConfig::CONFIG_ENABLE_HOME_OCCLUSION, GameConfig::CONFIG_ENABLE_HOME_HIZ_DEPTH_OCCLUSION}) {
            AppFacade::gameManager->GetGameConfig(key);  // only known switches are updated
            AppFacade::gameManager->UpdateGameConfig(key, true);
        }
        const Ref<GameObject> ground =
            Instantiate(SharedAssets::Load<GameObject>("Home/Ground.prefab").Get(), {Corner, -3, Corner}, {}, nullptr);
        editor = ground->GetComponent<HomeTerrainManager>();
        editor->ResetHeight();
        editor->SetAllLayers(Grass, "", Sand, "");
        editor->ResetTexture();
        camera = GameObject::Create("Eye")->AddComponent<Camera>();
        // Looks straight down on the middle of the ground from 60 above it.
        camera->transform().SetPositionAndRotation({Corner + 16, 60, Corner + 16}, Quaternion::Euler(90, 0, 0));
        Play(1);
    }

    // Drags the brush over one ground point, one OnDrag a frame, and then ends the drag. Repeated
    // drags add up: five with Fill bring the centre to the upper limit. A paint mode must have
    // been entered before.
    void Stroke(float x, float z, int times = 1)
    {
        // The pixel below is computed with this camera, so the same one has to be the world camera
        // while the pointer is used.
        Manager::CameraManager::SetWorldCamera(camera.Get());
        const Vector2 pixel = camera->WorldToViewportPoint({Corner + x, 0, Corner + z}).XY();
        InputDriver::MouseMove(Vector2::Scale(pixel, {1920, 1080}));
        for (int i = 0; i < times; ++i) {
            Play(FRAME);
            editor->OnDrag();
        }
        // During a drag the terrain draws its heightmap alone. OnEndDrag, or leaving the paint
        // mode, ends the stroke.
        EXPECT_TRUE(editor->activeTerrain->drawHeightmapOnly);
        editor->OnEndDrag();
    }

    // The mode comes first, because a brush size set outside a paint mode is refused with a log
    // line. Size 10 is the width of the brush, so it reaches 5 units from its centre.
    void Enter(PaintMode mode)
    {
        editor->EnterPaintMode(static_cast<int>(mode));
        editor->SetBrushSize(10);
    }
    float Height(float x, float z) const { return editor->GetHeight(Corner + x, Corner + z); }
    // 32 cells a side have 33 corners, hence 33 by 33 samples.
    std::vector<float> Heights() const { return editor->activeTerrain->GetHeights(0, 0, 33, 33); }

    Ref<HomeTerrainManager> editor;
    Ref<Camera> camera;
};

// Paints with several modes in turn on one ground, each stroke away from or on top of the earlier
// ones, and reads single heights inside and outside what the brush, the rim and the mask allow.
TEST_ALONE(HomeGround, StrokesKeepToLimitsMaskAndRim)
{
    editor->SetBrushSize(3);
    EXPECT_EQ(log.Take("before set brush size"), 1);
    Enter(PaintMode::Fill);
    // A refused size leaves the 10 from Enter in place, which the distances below rely on.
    editor->SetBrushSize(1e9f);
    EXPECT_EQ(log.Take("too large"), 1);
    // Another ground enters a paint mode and is destroyed before the first stroke. The first
    // editor must still have its brush and preview afterwards.
    const Ref<GameObject> neighbour = Instantiate(SharedAssets::Load<GameObject>("Home/Ground.prefab").Get());
    neighbour->GetComponent<HomeTerrainManager>()->EnterPaintMode(static_cast<int>(PaintMode::Fill));
    DestroyNow(neighbour.Get());
    // The point (23, 16) is 7 from the centre and out of reach. (20, 20) would lie inside a square
    // of 10, but is about 5.66 away, beyond the radius of 5.
    Stroke(16, 16, 5);
    EXPECT_NEAR(Height(16, 16), 2, 0.01);
    EXPECT_NEAR(Height(23, 16), 0, 0.001);
    EXPECT_NEAR(Height(20, 20), 0, 0.001) << "the brush is round";

    const Ref<GameObject> preview = GameObject::Find("TerrainBrush");
    ASSERT_TRUE(preview);
    EXPECT_TRUE(preview->GetComponent<Renderer>()->bounds().Contains({Corner + 16, 2, Corner + 16})) << "seen on the hill";
    const Ref<Mesh> mesh = preview->GetComponent<MeshFilter>()->sharedMesh;
    const std::span<const int> corners = mesh->indices(0);
    // At the middle of a triangle the ground has the mean height of the corners if both split the
    // cell along the same diagonal. Take a cell with one corner at 1 and the others at 0: split
    // one way, the triangle opposite that corner has 0 in its middle; split the other way, the
    // ground there is at 1/3.
    for (size_t i = 0; i < corners.size(); i += 3) {
        Vector3 middle;
        float height = 0;
        for (const int corner : corners.subspan(i, 3)) {
            const Vector3 place = mesh->vertices()[static_cast<size_t>(corner)] + Vector3{10, 0, 10};
            middle += place / 3;
            height += Height(place.x, place.z) / 3;
        }
        ASSERT_NEAR(Height(middle.x, middle.z), height, 1e-3f) << "its triangles are those of the ground";
    }

    Enter(PaintMode::Dig);
    // Both points are 1 from the centre of the stroke, yet the one at x 2 stays at 0, since
    // heights close to the edge of the ground are not painted.
    Stroke(3, 8, 5);
    EXPECT_NEAR(Height(4, 8), -1, 0.01);
    EXPECT_NEAR(Height(2, 8), 0, 0.001) << "the rim";

    editor->SetMask("Home/Plot.png");
    // Turned by 90 degrees, the 8 by 3 mask covers x 23.5 to 26.5 and z 4 to 12. So (25, 10) is
    // inside and (27, 8) outside; without the turn it would be the other way round.
    editor->SetMaskTransform({Corner + 25, 0, Corner + 8}, Quaternion::Euler(0, 90, 0), {8, 1, 3});
    editor->SetTargetHeight(1);
    Enter(PaintMode::SetHeights);
    editor->SetBrushStrength(100);
    Stroke(25, 8, 3);
    EXPECT_NEAR(Height(25, 10), 1, 0.01);
    EXPECT_NEAR(Height(27, 8), 0, 0.001) << "beside the turned mask";

    Run("Draxen.Home.TerrainEdit.HomeTerrainManager.HomeTerrainRoot:GetComponent('HomeTerrainManager'):SetMask(nil)");
    EXPECT_FALSE(editor->mask.texture);
    // The texture doesn't exist yet. Once it is written, the remembered answers about existing
    // bundles have to be dropped before the second attempt can find it.
    editor->SetMask("Home/Late.png");
    LoadedContent::Write("home/late.png", R"("type": "Host.Texture2D")");
    AppFacade::resManager->InvalidateBundleExistCache();
    editor->SetMask("Home/Late.png");
    EXPECT_TRUE(editor->mask.texture) << "it has been downloaded meanwhile";
    editor->SetMask("");
    // With the mask gone, smoothing draws on the raised strip beside it, so the point that stayed
    // at 0 before now rises.
    Enter(PaintMode::Smooth);
    Stroke(25, 8);
    EXPECT_GT(Height(27, 8), 0.05);
}

// Leaving the paint mode brings back the state of the last Apply call, for heights as well as for
// layer weights and the list of layers.
TEST_ALONE(HomeGround, GivesUpToTheLastCommitAndKeepsCommittedLayers)
{
    Enter(PaintMode::Fill);
    Stroke(16, 16);
    editor->ApplyHeightmapChange();
    const std::vector<float> committed = Heights();
    Stroke(10, 10);
    ASSERT_NE(Heights(), committed);
    // Opens another drag without OnEndDrag, so that ExitPaintMode has to close the stroke as well
    // as undo it.
    editor->OnDrag();
    editor->ExitPaintMode();
    EXPECT_FALSE(editor->activeTerrain->drawHeightmapOnly) << "the finger is still down";
    EXPECT_EQ(Heights(), committed);

    const Terrain& terrain = *editor->activeTerrain;
    Enter(PaintMode::Texture);
    editor->SetLayer(Sand);
    Stroke(16, 16);
    // There are two weights to a unit, so index 32 is the ground's middle at 16, and index 4 lies
    // at 2, far outside the brush.
    EXPECT_NEAR(terrain.weights().At(32, 32, 1), 1, 0.01);
    EXPECT_EQ(terrain.weights().At(4, 4, 1), 0);
    editor->ApplyAlphamapChange();
    const std::vector<float> painted = terrain.weights().values;
    // Sand already has a layer, so it can't take the place of grass too. Removing it gives its
    // weight to grass, but this isn't applied and the exit below undoes it.
    EXPECT_FALSE(editor->ReplaceLayer(Grass, Sand));
    EXPECT_TRUE(editor->RemoveLayer(Sand));
    EXPECT_EQ(terrain.weights().At(32, 32, 0), 1);
    editor->ExitPaintMode();
    // Enter asks for a size of 10 on the shared default brush, which must not outlast the mode.
    Enter(PaintMode::None);
    editor->ExitPaintMode();
    EXPECT_EQ(TerrainBrush::GetDefaultBrush()->size, HomeTerrainConst::DEFAULT_BRUSH_SIZE) << "the next one is as at first";

    // The layer that came back must keep its texture through a clean-up of unused assets and the
    // time after it.
    AppFacade::resManager->ClearUnusedAssets();
    Play(70);
    EXPECT_EQ(terrain.weights().values, painted);
    EXPECT_EQ(editor->GetAllLayers()[1], "TerrainLayer_jy_01_Edit_Sand");
    EXPECT_TRUE(terrain.layers()[1]->diffuseTexture);
    EXPECT_FALSE(GameObject::Find("TerrainBrush"));
}

// Saves painted heights and weights, feeds in four damaged inputs that must change nothing, then
// resets the ground and loads the good streams.
TEST_ALONE(HomeGround, ComesBackFromItsBytesAndNotFromDamagedOnes)
{
    Enter(PaintMode::Fill);
    // Paint takes its place as fractions of the ground, without pointer or camera: 0.3 and 0.6 of
    // 32 are 9.6 and 19.2.
    editor->Paint(PaintMode::Fill, {0.3f, 0.6f});
    editor->SetLayer(Sand);
    editor->SetBrushStrength(0.3f);
    editor->Paint(PaintMode::Texture, {0.3f, 0.6f});
    const std::vector<float> heights = Heights(), weights = editor->activeTerrain->weights().values;
    const std::string heightStream = editor->GetHeightmapBytesWithCompress(),
                      weightStream = *editor->GetAlphamapBytesWithCompress();
    const std::string plain = *editor->GetHeightmapBytes();
    // The first sample is an unpainted corner, 3 above the base: 3 / 16 of 65536 is 12288, or
    // 0x3000, stored as 00 and then 30.
    EXPECT_EQ(plain.substr(0, 2), std::string("\0\x30", 2)) << "3 of 16, the low byte first";

    // One byte missing, a text of the wrong length, a stream cut off and something that is no
    // stream: each logs one line and leaves the terrain as it was.
    editor->SetHeightmapBytes(plain.substr(1));
    editor->SetAlphamapBytes("short");
    editor->SetHeightmapBytesWithCompress(heightStream.substr(0, 20));
    editor->SetAlphamapBytesWithCompress("no stream");
    EXPECT_EQ(log.Take("Import terrain"), 4);
    EXPECT_EQ(Heights(), heights);
    EXPECT_EQ(editor->activeTerrain->weights().values, weights);

    // The reset makes sure that what is compared below comes from the streams.
    editor->ResetHeight();
    editor->ResetTexture();
    editor->SetHeightmapBytesWithCompress(heightStream);
    editor->SetAlphamapBytesWithCompress(weightStream);
    const std::vector<float> restored = Heights();
    // Rounding may cost a height one step of 16 bits and a weight one and a half steps of 8 bits.
    // Saving the loaded weights again gives the same bytes, so the loss doesn't grow.
    for (size_t i = 0; i < heights.size(); ++i) ASSERT_NEAR(restored[i], heights[i], 1 / 65536.0);
    for (size_t i = 0; i < weights.size(); ++i) ASSERT_NEAR(editor->activeTerrain->weights().values[i], weights[i], 1.5 / 255);
    EXPECT_EQ(*editor->GetAlphamapBytesWithCompress(), weightStream) << "however often it is saved";

    // The size is a count of bytes, two for each of the 33 by 33 samples: 2178 is taken, 2179 is
    // refused with -1. The -3 and 13 are the ground's base and top.
    const auto addVoxels = [&](int size) {
        return HomeUtils::AddOrChangeVoxelTerrain(1, "home", {}, plain, size, 33, 33, 32, 32, -3, 13, 1);
    };
    EXPECT_EQ(addVoxels(33 * 33 * 2), 0);
    EXPECT_EQ(addVoxels(33 * 33 * 2 + 1), -1);
}

// Pieces stand 30 in front of the world camera and are hidden through leftOut by answers that
// arrive some frames after the query. Size decides the answer here, so scaling a piece and calling
// UpdateObject changes whether it counts as covered.
TEST_ALONE(HomeGround, HidesWhatTheDeviceSaysIsCovered)
{
    DeviceCaps::current() = DeviceCaps::Full();
    Run("dz.me:standAt(dz.me.position)");
    Play(1);
    GameObject& eye = Manager::CameraManager::worldCamera()->gameObject();
    if (!HizDepthDrawer::main) eye.AddComponent<HizDepthDrawer>();
    HizDepthDrawer::enableDepthSampling = true;
    // Answers the query on the CPU, one number per box and in the order of the boxes. Extents are
    // half sizes: a cube of 1 has 0.5 and is seen, a cube of 0.1 has 0.05 and is covered.
    PixelPrograms::Add(HizDepthDrawer::gpuCullingCS()->name, "VisibilityQueryAABB", [](const ResolvedDispatch& dispatch) {
        std::vector<float> answers;  // small things are covered
        for (const Bounds& box : dispatch.values.BufferOf("_AABBQueryDataBuffer")->GetData<Bounds>())
            answers.push_back(box.extents.y > 0.1f);
        dispatch.values.BufferOf("_VisibilityBuffer")->SetData(answers);
    });
    const auto add = [&](int id, float size) {
        const Ref<GameObject> piece = GameObject::CreatePrimitive(Primitive::Cube);
        piece->transform().SetPosition(eye.transform().TransformPoint({0, 0, 30}));
        piece->transform().SetLocalScale(Vector3::One * size);
        HomeOcclusionManager::AddObject(id, piece.Get());
        return piece->GetComponent<Renderer>();
    };
    const Ref<Renderer> covered = add(0, 0.1f);
    HomeOcclusionManager::StartRecord();
    for (int id = 1; id < 7; ++id) add(id, 1);
    Play(0.5);
    EXPECT_FALSE(covered->leftOut()) << "seven aren't worth it";

    // The eighth piece starts the queries.
    const Ref<Renderer> standing = add(7, 1);
    Play(0.5);
    EXPECT_EQ(editor->gameObject().GetComponent<HomeOcclusionManager>()->state, OcclusionState::HizDepthOcclusionRunning);
    EXPECT_TRUE(covered->leftOut());
    EXPECT_FALSE(standing->leftOut());

    // Its own answer would be "seen", so it could be hidden here just by an answer that belongs to
    // another piece, such as the covered one.
    const Ref<Renderer> added = add(8, 1);  // while answers for the others are on their way
    for (int frame = 0; frame < 4; ++frame) {
        Play(FRAME);
        EXPECT_FALSE(added->leftOut());
    }
    HomeOcclusionManager::EndRecord();
    const std::string record = ReadWholeFile(HostPaths::persistentDataPath() + "/_hiz_occlusion_debug.log").value();
    EXPECT_TRUE(record.starts_with("RequestAsyncReadback 1, ") && record.find("OnQueryRequestDone 1, ") != record.npos) << record;

    // A new scale counts after UpdateObject, which returns false for an id that was never added.
    covered->transform().SetLocalScale(Vector3::One);
    EXPECT_TRUE(HomeOcclusionManager::UpdateObject(0, true));
    EXPECT_FALSE(HomeOcclusionManager::UpdateObject(99, true));
    Play(0.5);
    EXPECT_FALSE(covered->leftOut()) << "it has grown";
    covered->transform().SetLocalScale(Vector3::One * 0.1f);
    HomeOcclusionManager::UpdateObject(0, true);
    Play(0.5);
    EXPECT_TRUE(covered->leftOut());
    const Ref<GameObject> copy = Instantiate(&covered->gameObject());
    EXPECT_FALSE(copy->GetComponent<Renderer>()->leftOut()) << "nothing covers the copy yet";
    DestroyNow(copy.Get());

    // A child joins its piece's renderers at the next UpdateObject. Once it is detached, the same
    // call has to show it again at once, as no later answer will concern it.
    const Ref<GameObject> plate = GameObject::CreatePrimitive(Primitive::Cube);
    plate->transform().SetParent(&covered->transform(), false);
    HomeOcclusionManager::UpdateObject(0, false);
    Play(0.5);
    EXPECT_TRUE(plate->GetComponent<Renderer>()->leftOut());
    plate->transform().SetParent(nullptr);
    HomeOcclusionManager::UpdateObject(0, false);
    EXPECT_FALSE(plate->GetComponent<Renderer>()->leftOut()) << "it has been taken off";
    // Covered first, then switched off, then large enough to be seen: becoming visible clears
    // leftOut but must not touch enabled.
    standing->transform().SetLocalScale(Vector3::One * 0.1f);
    HomeOcclusionManager::UpdateObject(7, true);
    Play(0.5);
    standing->SetEnabled(false);
    standing->transform().SetLocalScale(Vector3::One);
    HomeOcclusionManager::UpdateObject(7, true);
    Play(0.5);
    EXPECT_FALSE(standing->enabled()) << "the scripts have switched it off meanwhile";

    Play(0.5);
    DestroyNow(HizDepthDrawer::main.Get());
    eye.AddComponent<HizDepthDrawer>();
    Play(0.5);
    EXPECT_TRUE(HizDepthDrawer::main->hizDepthActive()) << "a new camera has a pyramid of its own";
    // In the first round the newer manager is destroyed before the check, in the second it stays.
    // The pieces registered earlier must remain hidden in both.
    for (int home = 0; home < 2; ++home) {
        const Ref<GameObject> next = GameObject::Create("Next home");
        next->AddComponent<HomeOcclusionManager>();
        Play(0.5);
        if (home == 0) DestroyNow(next.Get());
        Play(0.5);
        EXPECT_TRUE(covered->leftOut()) << "also when the home that came last has gone";
    }
    // The manager from the second round is still there, so the pyramid and the hidden pieces
    // outlive the ground's own manager. Switching the queries off is what shows the pieces again.
    DestroyNow(editor->gameObject().GetComponent<HomeOcclusionManager>().Get());
    EXPECT_TRUE(HizDepthDrawer::main->hizDepthActive());
    EXPECT_TRUE(covered->leftOut());
    HomeOcclusionManager::SetOcclusionQueryActive(false);
    Play(0.2);
    EXPECT_FALSE(covered->leftOut());

    // An id whose piece has been destroyed must be refused, also after a new manager has started.
    DestroyNow(&covered->gameObject());
    GameObject::Create("Home after a restart")->AddComponent<HomeOcclusionManager>();
    EXPECT_FALSE(HomeOcclusionManager::UpdateObject(0, true));
}

// Sets limits from Lua and checks that painting from C++ obeys them, then moves the two layers
// about.
TEST_ALONE(HomeGround, TheScriptsWidenTheLimitsAndChangeTheLayers)
{
    Run(R"(local editor = Draxen.Home.TerrainEdit.HomeTerrainManager.HomeTerrainRoot:GetComponent("HomeTerrainManager")
           editor:SetCastShadow(false)
           editor:SetPaintHeightBorder(-1)
           editor:SetTerrainHeightRange(Vector2(-2, 14)))");
    EXPECT_FALSE(editor->activeTerrain->castShadows);
    // Limits are measured from the base the scripts named, -2. The upper limit 2 is 4 above that,
    // and 4 above the real base at -3 is 1, the height expected below.
    editor->SetHeightRange(-1, 2);
    Enter(PaintMode::Fill);
    editor->SetMask(Texture2D::white().Get(), {Corner + 1, 0, Corner + 1}, {}, {2, 1, 2});
    // 0.03 of 32 is 0.96, almost the centre of the 2 by 2 mask. This close to the edge, painting
    // works because the scripts set the border to -1.
    for (int i = 0; i < 20; ++i) editor->Paint(PaintMode::Fill, {0.03f, 0.03f});
    EXPECT_NEAR(Height(1, 1), 1, 0.01) << "the base is lower than that range says";
    EXPECT_NEAR(Height(5, 5), 0, 0.001) << "beside the mask";

    EXPECT_FALSE(editor->AddLayer(Sand));
    EXPECT_TRUE(editor->RemoveLayer(Sand));
    // Allowed now that sand has no layer. Sand takes index 0 and grass is added behind it, the
    // reverse of the order in SetUp.
    EXPECT_TRUE(editor->ReplaceLayer(Grass, Sand));
    EXPECT_TRUE(editor->AddLayer(Grass));
    EXPECT_EQ(editor->GetAllLayers()[0], "TerrainLayer_jy_01_Edit_Sand");
    EXPECT_EQ(editor->activeTerrain->layers().size(), 2u);
}

/// A floor with a lamp post in the middle.
TEST(HomeNavigation, FurnitureStandsInTheWayUntilItIsSwitchedOff)
{
    // The floor is 1 thick and centred on 0, so its top is at 0.5, the height of the walk below.
    const auto floor = GameObject::Create("Floor"), post = GameObject::Create("Post");
    floor->AddComponent<BoxCollider>()->SetSize({20, 1, 20});
    HomeUtils::SetNavMeshSurfaceConfig(NavBaker::Colliders, 0.25f, -1);
    HomeUtils::SetBakeVolume({}, {20, 10, 20});
    HomeUtils::AddOrUpdateCapsuleNavMeshObstacle(post.Get(), {0, 1, 0}, 1, 2, true);
    for (const bool stands : {true, false}) {
        HomeUtils::SetNavmeshObstacleEnable(post.Get(), stands);
        const NavHandle mesh = NavWorld::Add(HomeUtils::BuildNavMeshData().Get());
        NavHit hit;
        // WalkStraight returns true when something stops it. The way from x -5 to 5 leads through
        // the post at 0. Each mesh is removed before the next bake, or the second walk could meet
        // the first one.
        EXPECT_EQ(NavWorld::WalkStraight({-5, 0.5f, 0}, {5, 0.5f, 0}, hit), stands);
        HomeUtils::RemoveHomeNavMesh(mesh);
        EXPECT_FALSE(mesh.IsValid());
    }
    const Ref<NavData> unused = HomeUtils::CreateEmptyNavMeshData();
    const auto baking = HomeUtils::BuildNavMeshDataAsync(unused.Get());
    // Stopped before a frame has passed, the bake must leave its data empty.
    EXPECT_TRUE(HomeUtils::StopBuildNavMeshDataAsync(unused.Get()));
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(unused->mesh.empty());
    // A volume with no width gives empty data, not null.
    HomeUtils::SetBakeVolume({}, {0, 10, 20});
    EXPECT_TRUE(HomeUtils::BuildNavMeshData()->mesh.empty()) << "nothing has room there";

    const Ref<Light> lamp = post->AddComponent<Light>();
    HomeUtils::SetLightEnable(post.Get(), false);
    EXPECT_FALSE(lamp->enabled());
    // The helper object that HomeUtils keeps in the scene has to go too, or it would stay behind
    // for other tests.
    for (const Ref<GameObject>& object : {floor, post, HomeUtils::NavMeshHelperGO()}) DestroyNow(object.Get());
    FreeEnded();
}

// Applies an empty mesh, so the player's place drops off the navigation mesh if the scene's own
// mesh has really been put aside. The reset ends the home's handle and brings the scene's mesh
// back.
TEST_ALONE(HomeGround, TheHomesNavigationMeshTakesThePlaceOfTheScenes)
{
    const Vector3 here = Lua<Vector3>("dz.me.position");
    ASSERT_TRUE(NavWorld::IsOnMesh(here));
    const Ref<NavData> bare = HomeUtils::CreateEmptyNavMeshData();
    const NavHandle home = HomeUtils::ApplyHomeNavMesh(bare.Get());
    EXPECT_TRUE(home.IsValid());
    EXPECT_FALSE(NavWorld::IsOnMesh(here)) << "what the scene bakes at its start is the world's, too";
    HomeUtils::ResetNaviMesh2Static();
    EXPECT_FALSE(home.IsValid());
    EXPECT_TRUE(NavWorld::IsOnMesh(here));
}

TEST(HomeTile, HasAStripForEachWholeUnitOfItsHeight)
{
    const Ref<GameObject> tile = GameObject::CreatePrimitive(Primitive::Cube);
    // The sign of the scale doesn't matter. A height of 3.7 has three whole units and gives 7
    // times the 8 vertices and 12 indices of a tile with none. The mesh bounds stay the same for
    // both.
    for (const auto& [scale, vertices, indices] : {std::tuple(-3.7f, 56, 84), {0.5f, 8, 12}}) {
        tile->transform().SetLocalScale({1, scale, 1});
        HomeUtils::CreateMultilayerTile(tile.Get());
        const Mesh& mesh = *tile->GetComponent<MeshFilter>()->sharedMesh;
        EXPECT_EQ(mesh.vertexCount(), vertices);
        EXPECT_EQ(mesh.GetIndexCount(0), indices);
        EXPECT_EQ(mesh.bounds.size(), (Vector3{1, 0.1f, 1}));
    }
    // The copy shares the tile's mesh. Rebuilding the tile must leave that mesh alone, and it has
    // to live until the copy, its last user, is destroyed.
    const Ref<GameObject> copy = Instantiate(tile.Get());
    const Ref<Mesh> shown = copy->GetComponent<MeshFilter>()->sharedMesh;
    tile->transform().SetLocalScale({1, 5, 1});
    HomeUtils::CreateMultilayerTile(tile.Get());
    DestroyNow(tile.Get());
    FreeEnded();
    EXPECT_EQ(shown->vertexCount(), 8) << "the copy isn't stretched";
    DestroyNow(copy.Get());
    FreeEnded();
    EXPECT_FALSE(shown);
}

TEST(OBB, TouchingSidesAreApartAndTouchingHeightsAreNot)
{
    OBB box(0, 0, 2, 2, 0, 1);
    EXPECT_FALSE(box.isCollision({2, 0, 2, 2, 0, 1}));
    // Rounding of x + 0.7f differs along the row, and no neighbours may collide because of it.
    for (float x = -50; x < 50; x += 0.7f)
        EXPECT_FALSE(OBB(x, 0, 0.7f, 1, 0, 1).isCollision({x + 0.7f, 0, 0.7f, 1, 0, 1})) << "a row of tiles from " << x;
    EXPECT_TRUE(box.isCollision({1.9f, 0, 2, 2, 1, 2}));
    EXPECT_FALSE(box.isCollision({1.9f, 0, 2, 2, 1.01f, 2}));
    // Turned by 45 degrees, the corner reaches 1.41 along x and passes the other box's side at
    // 1.3; unturned it would end at 1.
    EXPECT_TRUE(box.setRotation(Mathx::Pi / 4).isCollision({2.3f, 0, 2, 2, 0, 1}));
    // The box is still turned. The nearest corner of the other one, (0.9, 0.9), is 1.27 away along
    // the diagonal, where the turned side lies at 1.
    EXPECT_FALSE(box.isCollision({1.9f, 1.9f, 2, 2, 0, 1}));
    // UpdateOBB also sets the rotation back to 0.
    box.UpdateOBB(0, 0, 3, 5, 0, 1);
    EXPECT_EQ((Vector3{box.getWidth(), box.getLength(), box.getRotation()}), (Vector3{3, 5, 0}));
}
