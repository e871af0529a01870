/*
 * Tests a terrain from its height samples and layer weights to what rays, spheres and cameras make
 * of them. The fixture places one terrain away from the origin, so that mixed-up local and world
 * coordinates show. Painting goes through a context: it lends render targets, a blit or clear
 * fills them, and Close writes them back to the terrain, while the collider waits for
 * FlushPainting. The last tests read terrains from content, with maps left out or a resolution far
 * too large.
 */
#include "host/terrain/terrain.h"
#include "host/assets/asset_bundle.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "host/object/json_fields.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/terrain/paint_context.h"
#include "host/terrain/terrain_collider.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

/// 32 by 32 squares of one unit, 10 high.
class TerrainTest : public testing::Test
{
protected:
    TerrainTest()
    {
        object->transform().SetPosition({100, 5, 200});
        terrain->SetHeightmapResolution(33);
        terrain->SetSize({32, 10, 32});
        // The object was moved outside a frame, so its placement is handed to the collision scene
        // by hand before rays are cast.
        CollisionScene::SyncPlacements();
    }
    ~TerrainTest() override
    {
        DestroyNow(object.Get());
        FreeEnded();
    }
    // Casts down from above the highest possible ground (5 + 10) and gives the height over the
    // terrain's base, or -1 for a miss. The hit stays in the member for further checks.
    float GroundAt(float x, float z)
    {
        return CollisionScene::CastRay(Ray({100 + x, 50, 200 + z}, Vector3::Down), hit) ? hit.point.y - 5 : -1;
    }

    const Ref<GameObject> object = GameObject::Create("ground");
    const Ref<Terrain> terrain = object->AddComponent<Terrain>();
    const Ref<TerrainCollider> collider = object->AddComponent<TerrainCollider>();
    RayHit hit;
};

TEST_F(TerrainTest, RaysMeetTheGroundThatItsHeightsMake)
{
    std::vector<float> slope(33 * 33);
    // Rises from 0 to 1 along x. Sample 40 is row 1, column 7, and its bump of 0.1 makes the
    // squares around it uneven, so that the way they are split into triangles matters.
    for (size_t i = 0; i < slope.size(); ++i) slope[i] = static_cast<float>(i % 33) / 32 + (i == 40 ? 0.1f : 0);
    terrain->SetHeights(0, 0, 33, 33, slope);
    EXPECT_EQ(terrain->GetHeights(8, 3, 1, 1), std::vector<float>{0.25f});
    // Heights are shares of the size: column 8 of 32 is 0.25, times 10 is 2.5.
    EXPECT_FLOAT_EQ(terrain->HeightAt(0.25f, 0.5f), 2.5f);
    // Columns 20 to 39 would pass the last one, 32.
    EXPECT_THROW(terrain->SetHeights(20, 0, 20, 1, slope), std::out_of_range);
    // Steps of 0.75 land between the samples too, where collider and HeightAt must interpolate
    // alike.
    for (float x = 0; x <= 32; x += 0.75f) {
        for (float z = 0; z <= 32; z += 1) ASSERT_NEAR(GroundAt(x, z), terrain->HeightAt(x / 32, z / 32), 1e-3f) << x << " " << z;
    }
    GroundAt(8, 24);
    EXPECT_EQ(hit.collider, collider);
    EXPECT_EQ(hit.uv, (Vector2{0.25f, 0.75f}));
    EXPECT_EQ(GroundAt(33, 5), -1);

    // along the slope from far away, and a ball that rolls into it
    ASSERT_TRUE(collider->CastRay(Ray({-900, 10, 216}, Vector3::Right), hit));
    // The ray runs 5 above the base. The slope gains 10 over 32 units, so it is met at x = 16, in
    // the world 116.
    EXPECT_NEAR(hit.point.x, 116, 0.01f);
    EXPECT_FALSE(CollisionScene::CastRay(Ray({120, 0, 216}, Vector3::Up), hit)) << "from below";
    // The ground is at y = 10 here. Measured square to the slope, 0.4 above it is a distance of
    // about 0.38 and 0.6 is about 0.57, on either side of the radius 0.5.
    EXPECT_TRUE(CollisionScene::TouchesSphere({116, 10.4f, 216}, 0.5f));
    EXPECT_FALSE(CollisionScene::TouchesSphere({116, 10.6f, 216}, 0.5f));
}

TEST_F(TerrainTest, StrokesShapeTheGroundAndTheColliderFollowsTheirEnd)
{
    const Ref<Material> paint = New<Material>(Shader::Find("Hidden/Home/Terrain/PaintHeight").Get());
    paint->SetTexture("_BrushTex", Texture2D::white().Get());
    paint->SetTexture("_MaskTex", Texture2D::white().Get());
    paint->SetVector("_PCUVToBrushUVScales", {1, 0, 0, 1});
    paint->SetVector("_PCUVToMaskUVScales", {1, 0, 0, 1});
    paint->SetVector("_TerrainBorderPCUV", {-10, -10, 10, 10});
    paint->SetVector("_BrushParams", {0.1f, 0, 0, 0});
    paint->SetVector("_HeightLimit", {0, 0.5f, 0, 0});

    const int lent = RenderTexture::lentCount();
    Held<PaintContext> context = PaintContext::OpenHeights(*terrain, {8, 12, 4, 4}, 0);
    ASSERT_TRUE(context);
    EXPECT_EQ(context->xMin, 8);
    // Four units with a sample at both ends make five samples.
    EXPECT_EQ(context->width, 5);
    EXPECT_EQ(context->pixelSize, Vector2::One);
    Graphics::Blit(context->source.Get(), context->destination.Get(), paint.Get(), 0);
    context->Close("raise");
    EXPECT_EQ(RenderTexture::lentCount(), lent);
    // The brush adds 0.1 to the target, which stands for a height of 0.2, times 10 is 2.
    EXPECT_FLOAT_EQ(terrain->HeightAt(10 / 32.0f, 14 / 32.0f), 2) << "targets hold half of the heights";
    EXPECT_EQ(terrain->HeightAt(7 / 32.0f, 14 / 32.0f), 0);
    // Close has changed the heights, but the collider keeps the old ground until the painting is
    // flushed.
    EXPECT_EQ(GroundAt(10, 14), 0);
    Terrain::FlushPainting();
    EXPECT_NEAR(GroundAt(10, 14), 2, 1e-4f);

    context = PaintContext::OpenHeights(*terrain, {-6, -6, 16, 16}, 0);
    ASSERT_TRUE(context) << "over the edge";
    // Samples lie at pixel centres, so the target's corner is half a sample before its first one.
    // The terrain's edges, 0 and 32, are then turned into shares of the target's width and height.
    const Vector2 corner{static_cast<float>(context->xMin) - 0.5f, static_cast<float>(context->yMin) - 0.5f};
    const float width = static_cast<float>(context->width), height = static_cast<float>(context->height);
    paint->SetVector("_TerrainBorderPCUV",
                     {-corner.x / width, -corner.y / height, (32 - corner.x) / width, (32 - corner.y) / height});
    paint->SetInt("_PaintHeightBorder", 3);
    Graphics::Blit(context->source.Get(), context->destination.Get(), paint.Get(), 0);
    context->Close("raise");
    // Columns 0 to 2 are the rim, so column 2 keeps 0 and column 3 gets the stroke's 0.2.
    EXPECT_EQ(terrain->GetHeights(2, 5, 2, 1), (std::vector<float>{0, 0.2f})) << "the rim of three stays";
    // Beside the terrain there is nothing to paint and no context; an area too large for a target
    // throws. Neither may keep a lent texture, which the count after them checks.
    EXPECT_FALSE(PaintContext::OpenHeights(*terrain, {40, 0, 4, 4}, 0));
    EXPECT_THROW(PaintContext::OpenHeights(*terrain, {-1e30f, -1e30f, 2e30f, 2e30f}, 1), std::invalid_argument);
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

TEST_F(TerrainTest, LayersShareTheWeight)
{
    const Ref<TerrainLayer> grass = New<TerrainLayer>(), sand = New<TerrainLayer>(), stone = New<TerrainLayer>();
    const Ref<TerrainLayer> two[] = {grass, sand};
    terrain->SetLayers(two);
    EXPECT_EQ(terrain->weights().At(7, 15, 0), 1) << "the first layers on bare ground";
    terrain->SetAlphamapResolution(16, 8);
    // The weights were made at another resolution. Row 7, column 15 is now the last of 8 by 16 and
    // must still be covered.
    EXPECT_EQ(terrain->weights().At(7, 15, 0), 1);

    const Held<PaintContext> context = PaintContext::OpenLayer(*terrain, {0, 0, 32, 32}, 0, *stone);
    // Stone wasn't among the layers, so opening it for painting appends it as the third.
    EXPECT_EQ(terrain->layers().size(), 3u);
    RenderTexture::SetActive(context->destination.Get());
    Graphics::Clear(false, true, {0.25f, 0, 0});
    RenderTexture::SetActive(nullptr);
    context->Close("paint");
    EXPECT_EQ(terrain->weights().At(7, 15, 2), 0.25f);
    // Stone takes 0.25 and the others shrink to the remaining 0.75, so the sum stays 1.
    EXPECT_EQ(terrain->weights().At(7, 15, 0), 0.75f);

    terrain->SetLayers({&sand, 1});
    // Grass had 0.75 and stone 0.25 here, sand nothing. As the only layer left it must still cover
    // in full.
    EXPECT_EQ(terrain->weights().At(7, 15, 0), 1) << "what stays covers the ground";
    terrain->SetLayers(two);
    EXPECT_EQ(terrain->weights().At(7, 15, 1), 0);
    // Fewer layers than the terrain has: the weights are taken and the terrain keeps its two.
    TerrainWeights one(16, 8, 1);
    std::fill(one.values.begin(), one.values.end(), 1.0f);
    terrain->SetWeights(0, 0, one);
    EXPECT_EQ(terrain->weights().At(3, 3, 0), 1);
    EXPECT_EQ(terrain->weights().layers, 2);
}

TEST_F(TerrainTest, CamerasSeeItsLayers)
{
    const Ref<TerrainLayer> grass = New<TerrainLayer>(), sand = New<TerrainLayer>();
    terrain->SetLayers(std::array{grass, sand});
    terrain->SetAlphamapResolution(2, 2);
    // One column, two rows, two layers, with At taking row, column, layer. Written at x = 1 it
    // turns the right half to sand and leaves the left half to grass.
    TerrainWeights shore(1, 2, 2);
    shore.At(0, 0, 1) = shore.At(1, 0, 1) = 1;
    terrain->SetWeights(1, 0, shore);
    const Ref<Camera> camera = object->AddComponent<Camera>();
    // The camera stands at the terrain's corner, so it is turned by 45 degrees to look across it.
    camera->transform().SetRotation(Quaternion::Euler(0, 45, 0));

    RecordingDevice& device = RecordingDevice::Get();
    device.level = RecordingDevice::Level::Values;
    FrameLoop::Step(0.02f);
    // Back to counting before the assertions, since a failed ASSERT leaves the test at once. The
    // draws are copied out before Forget for the checks below.
    device.level = RecordingDevice::Level::Counts;
    const std::vector<DrawRecord> draws = device.Draws({.mesh = "Terrain"});
    device.Forget();
    ASSERT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].model.position(), Vector3(100, 5, 200));
    const PixelImage& shares = *draws[0].values.Texture("_Weights0")->Pixels();
    // Layer 0 is kept in red and layer 1 in green.
    EXPECT_EQ(shares.Get(0, 1), Color(1, 0, 0, 0));
    EXPECT_EQ(shares.Get(1, 1), Color(0, 1, 0, 0));
}

TEST(TerrainContent, MayLeaveItsMapsOut)
{
    const RunFolder folder;
    AssetBundle::SetAssetBundleRootPath("bundles/", folder.path + "/");
    ReplaceFile(folder.path + "/home",
                R"({"name": "home", "assets": [{"id": 1, "type": "Template", "names": ["home"], "objects": [
        {"id": 2, "name": "home", "components": [{"id": 3, "type": "Terrain", "fields": {"resolution": 129, "size": [64, 20, 64],
            "weights": {"width": 32, "height": 32}, "layers": [4]}}, {"id": 5, "type": "TerrainCollider"}]}]},
        {"id": 4, "type": "TerrainLayer", "names": ["grass"], "tileSize": [4, 4]}]})");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("home");
    ASSERT_TRUE(bundle);
    const Ref<GameObject> home = Instantiate(bundle->LoadAsset("home", TypeOf<GameObject>()).As<GameObject>().Get());
    const Ref<Terrain> ground = home->GetComponent<Terrain>();
    EXPECT_EQ(ground->HeightAt(1, 1), 0);
    EXPECT_EQ(ground->weights().At(31, 31, 0), 1);
    EXPECT_EQ(ground->layers().at(0)->tileSize, (Vector2{4, 4}));
    RayHit hit;
    EXPECT_TRUE(home->GetComponent<TerrainCollider>()->CastRay(Ray({60, 9, 60}, Vector3::Down), hit));
    DestroyNow(home.Get());
    // Bundles are shared by the whole process, so they are unloaded for the tests that follow.
    AssetBundle::UnloadAllAssetBundles(true);
}

TEST(TerrainContent, CantAskForMoreThanMemoryHolds)
{
    const CapturedLog log;
    const Ref<GameObject> object = GameObject::Create("home");
    // Kept inactive, so that the fields are read before the terrain starts up.
    object->SetActive(false);
    const Ref<Terrain> ground = object->AddComponent<Terrain>();
    // 60000 squared is 3.6 billion samples, and two are given.
    JsonFields::Read(Json::Parse(R"({"resolution": 60000, "heights": [1, 1]})"), TypeOf<Terrain>(), ground.Get());
    EXPECT_THROW(ground->GetHeights(0, 0, 9, 9), std::out_of_range);
    EXPECT_THROW(ground->SetHeights(0, 0, 9, 9, std::vector<float>(81)), std::out_of_range);
    object->SetActive(true);
    // Activation reports the terrain once and goes on with flat ground, where an exception would
    // end the loading.
    EXPECT_EQ(log.Count(LogType::Error), 1);
    EXPECT_EQ(ground->HeightAt(0, 0), 0);
    DestroyNow(object.Get());
}

}
