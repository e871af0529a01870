/*
 * Plays the meadow frame by frame and checks what was drawn, which shared shader values were set
 * and which textures stay lent, for grass, trees, trails, clouds and extra render passes. Each
 * fixture adds helpers that turn a played frame into a count or a name, so a test can change a
 * setting and ask again. Much of the state is global, such as cuts, the hour, the trail switch and
 * the cloud pipeline, and later steps of a test build on what earlier ones left. Fields are filled
 * before an object is activated, since activation runs its hooks.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "app/game_manager.h"
#include "core/text.h"
#include "host/assets/instantiate.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/particles/wind.h"
#include "host/physics/colliders_2d.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/textures/texture_3d.h"
#include "host/ui/controls/button.h"
#include "meadow.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/environment/clouds/cloud_sea_vision_area.h"
#include "render/environment/clouds/ray_marching_cloud.h"
#include "render/environment/clouds/vol_decal_update.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/passes/offscreen_object.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/environment/trails/flowmap_recorder.h"
#include "render/environment/trees/leaf_drop.h"
#include "render/environment/trees/speed_tree_wind_manager.h"
#include "render/environment/trees/tree_billboard_render.h"
#include "render/pipeline/mow_manager.h"
#include "render/utility/add_post_part.h"
#include "weather/effects/weather_object.h"
#include "weather/weather_lua.h"

using namespace Draxen;

namespace
{

class Plants : public Meadow
{
protected:
    // One instanced draw covers many tufts, so the instances are summed and not the draws. Each
    // call plays a frame of its own.
    int DrawnTufts()
    {
        int tufts = 0;
        for (const DrawRecord& draw : Record({.camera = camera.Get(), .material = "Grass"})) tufts += draw.instances;
        return tufts;
    }
    // Counts by the tufts' authored places in the active grass data, whether drawn or not, as a
    // measure independent of the renderer.
    static int TuftsWithin(float distance, Vector3 place)
    {
        return static_cast<int>(std::ranges::count_if(
            Gazon::GrassManagerData::active->grasses,
            [&](const Gazon::GrassInfo& tuft) { return Vector3::Distance(tuft.position(), place) < distance; }));
    }
};

TEST_ALONE(Meadow, TheFrameHoldsAllTheScenery)
{
    StandAt(0, 4);
    StandAt(0, -18);
    Record();
    for (const char* material : {"Grass", "Sea", "Shore", "Cloud", "Leaves", "Mirror"})
        EXPECT_FALSE(device.Draws({.camera = camera.Get(), .material = material}).empty()) << material;
    EXPECT_EQ(device.Draws({.target = "ConeTracingTexture"}).size(), 3u);
    EXPECT_TRUE(device.Draws({.material = "Grass"}).at(0).values.Vector("_ST_WindGlobal").x > 0);
    // The mask is compared as a whole. The value 2 belongs to the tiled sea and goes with
    // lodOceanOn; 4 comes with the projected ocean, so it has to be absent here.
    EXPECT_EQ(sceneTarget().fallbackDepthResolveForced(), 2u | 8u);

    // The z of the force is the player's own, -18, which shows that the leaves' material follows
    // him after his walk to z = 4 and back.
    const Vector4 force = MaterialOf(Scenery("Leaves"))->GetVector("_ForceFieldPositionForceOnLeaf");
    EXPECT_NEAR(force.z, -18, 0.01f);
    EXPECT_EQ(force.w, 2);
    const auto leaves = Scenery("Leaves").GetComponent<LeafDrop>();
    // Calls the method by its name on the leaves' object, the way a control's action does, so the
    // names have to stay as they are.
    const auto press = [&](const char* method) { ControlAction::RunAll({{&leaves->gameObject(), method}}, {}); };
    for (const char* start : {"DoEmit", "PlayButtonOn"}) {  // as the buttons of a template do
        // Each round stops the leaves first. Otherwise the second start would pass merely because
        // the first one still plays.
        press("StopButtonOn");
        EXPECT_NE(leaves->leafPar->state(), ParticleState::Playing);
        press(start);
        EXPECT_EQ(leaves->leafPar->state(), ParticleState::Playing);
    }
}

TEST_ALONE(Plants, MownTuftsAreNotDrawnUntilTheCutsAreCleared)
{
    ASSERT_EQ(DrawnTufts(), 256);
    Gazon::GrassManager::instance->meshBoundsExtentScale = 0;
    const Vector3 cut{4, 0.5f, -8};
    AppFacade::mowManager->AddCutInfo(1, cut, 0.8f);
    Play(0.2);
    // The cut reaches 0.8 around its place. A tuft's middle may lie up to about 0.2 aside, so the
    // count is held between the tufts within 0.6 and those within 1.
    const int fallen = 256 - DrawnTufts();  // their middles are a little beside their places
    EXPECT_GE(fallen, TuftsWithin(0.6f, cut));
    EXPECT_LE(fallen, TuftsWithin(1, cut));
    // Keeps the two bounds from being met by a cut that fells next to nothing.
    EXPECT_GT(fallen, 3);
    AppFacade::mowManager->RemoveCutInfo(1);
    Play(0.2);
    EXPECT_EQ(DrawnTufts(), 256);
    AppFacade::mowManager->AddCutInfo(1, cut, 0.8f);
    Play(0.2);
    AppFacade::mowManager->ClearCutsInfo();
    // No time is played after the clearing: the one frame that DrawnTufts steps has to be enough
    // for the tufts to return.
    EXPECT_EQ(DrawnTufts(), 256);

    AppFacade::mowManager->AddCutInfo(1, cut, 0.8f);
    Play(0.2);
    const Ref<Gazon::GrassManager> meadow = Gazon::GrassManager::instance;
    // Enabling the manager again rebuilds what it draws while the cut still exists. The cut has to
    // be applied in the very first frame, or the mown tufts would flash up.
    meadow->SetEnabled(false);
    meadow->SetEnabled(true);
    EXPECT_EQ(DrawnTufts(), 256 - fallen) << "in its first frame";
    // The object is inactive while the data is assigned, so the manager already has its data when
    // it is enabled.
    const auto addScene = [](const Ref<Gazon::GrassManagerData>& data) {
        const Ref<GameObject> object = GameObject::Create("Another scene's grass");
        object->SetActive(false);
        object->AddComponent<Gazon::GrassManager>()->data = data;
        object->SetActive(true);
        return object;
    };
    // A second manager with empty grass is there while the cuts are cleared, and is destroyed at
    // once. The meadow's manager has to notice the clearing all the same, even if it wasn't the
    // current instance at that moment.
    const Ref<GameObject> besideIt = addScene(New<Gazon::GrassManagerData>());
    AppFacade::mowManager->ClearCutsInfo();
    DestroyNow(besideIt.Get());
    Play(0.2);
    EXPECT_EQ(DrawnTufts(), 256) << "the cuts were taken back meanwhile";

    // Both managers now share one data object. Disabling the earlier one mustn't take the tufts
    // away from the later one, as happens when two scenes overlap during a change.
    addScene(meadow->data);
    meadow->SetEnabled(false);
    EXPECT_EQ(DrawnTufts(), 256) << "the earlier scene goes first";
}

TEST_ALONE(Plants, TheDepthPyramidLivesFromItsFirstUserToItsLast)
{
    // The capabilities and the config switch are set first, but they have no effect by themselves:
    // the pyramid opens when ApplyRuntimeQualityParameters chooses indirect drawing.
    DeviceCaps::current() = DeviceCaps::Full();
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_GRASS_OCCLUSION, true);
    const auto drawer = camera->gameObject().GetComponent<HizDepthDrawer>();
    const Ref<Gazon::GrassManager> grass = Gazon::GrassManager::instance;
    // Plays one frame and keeps the dispatch lines of culling and of the depth pyramid in their
    // order, so an empty result means that neither ran.
    const auto dispatches = [&] {
        Record();
        std::vector<std::string> lines = Split(device.Dump(), '\n');
        std::erase_if(lines, [](const std::string& line) {
            return line.find("dispatch GpuCulling") == line.npos && line.find("dispatch Hiz") == line.npos;
        });
        return Join(lines, "\n");
    };
    // Lent textures are compared with this count: one more while the pyramid is open, and the same
    // again once its last user has gone.
    const int lent = RenderTexture::lentCount();
    EXPECT_EQ(dispatches(), "");

    grass->ApplyRuntimeQualityParameters();
    ASSERT_EQ(grass->gfxMode, Gazon::InstancedDrawMode::DrawIndirect);
    // The first frame has no finished pyramid to test against, so the grass is culled from the
    // second frame on.
    EXPECT_EQ(dispatches().find("GrassCulling"), std::string::npos);
    EXPECT_EQ(RenderTexture::lentCount(), lent + 1);
    const std::string frame = dispatches();
    // Each search goes on from the former match, so the order counts too. Culling comes before the
    // reductions and thus reads the pyramid that the frame before has built.
    size_t at = 0;
    for (const char* expected : {"GrassCulling 256 1 1", "Reduce 64 32 1", "Reduce 32 16 1", "Reduce 2 1 1", "Reduce 1 1 1"})
        EXPECT_NE(at = frame.find(expected, at), std::string::npos) << expected << " in\n" << frame;
    // Breaks stand between the lines, so ten of them mean eleven dispatches in the frame.
    EXPECT_EQ(std::ranges::count(frame, '\n'), 10);

    const PropertyValues& kernel = HizDepthDrawer::gpuCullingCS()->numbers;
    camera->nearClip = 0.5f, camera->farClip = 200;  // as a cutscene may
    const auto blits = Record({.shader = "HizDepthBlit"});
    ASSERT_EQ(blits.size(), 1u);
    // With near 0.5 and far 200 these are 200 / 0.5 - 1 = 399, then 1, 399 / 200 = 1.995 and 1 /
    // 200 = 0.005, the terms that turn a stored depth into a distance.
    EXPECT_EQ(blits[0].values.Vector("_HizDepthParams"), Vector4(399, 1, 1.995f, 0.005f)) << "the depth drawn in this frame";
    // The kernel is looked at one frame later than the blit, because it tests against the depth of
    // the former frame and needs the planes that this depth was drawn with.
    Record();
    EXPECT_EQ(kernel.GetVector("_HizDepthParams"), Vector4(399, 1, 1.995f, 0.005f));

    // A second user joins before the grass leaves, so the pyramid stays open. It is given up when
    // this one closes too.
    drawer->OpenHizDepth(HizDepthDrawer::HizDepthBoids);
    grass->SetEnabled(false);
    EXPECT_TRUE(drawer->hizDepthActive());
    drawer->CloseHizDepth(HizDepthDrawer::HizDepthBoids);
    EXPECT_EQ(dispatches(), "");
    EXPECT_EQ(RenderTexture::lentCount(), lent);

    // The camera turns while the pyramid is closed. Of the frames after the reopening, the first
    // builds the depth and the second culls with it; as the camera stands still then, both
    // matrices have to agree instead of the last one dating from before the turn.
    camera->transform().Rotate({0, 1, 0}, 90);
    Record();
    grass->SetEnabled(true);
    Record();
    Record();
    EXPECT_EQ(kernel.GetMatrix("_LastCameraVP"), kernel.GetMatrix("_CurrentCameraVP")) << "the view from before the closing";
    grass->SetEnabled(false);

    const auto next = GameObject::Create("The next camera")->AddComponent<HizDepthDrawer>();
    // The shared drawer has to pass on to the one that is still enabled, or users would go on
    // talking to a disabled camera.
    drawer->SetEnabled(false);
    EXPECT_EQ(HizDepthDrawer::main, next);
}

TEST_ALONE(Plants, TreesSwayWhileTheirGroupHasUsersAndBillboardsFaceTheCamera)
{
    using Gazon::SpeedTreeWindManager;
    // The material group makes variants for shaders on these lists, so the plain shader of the
    // cube is entered before the group is asked for.
    ShaderConfigData::instance()->lodShaders = ShaderConfigData::instance()->crossfadeShaders = {"Standard"};
    GameObject& tree = Cube({0, 1, 0});
    const Ref<Material> bark = MaterialOf(tree);
    const auto group = Stream::MaterialGroup::Get(bark.Get());
    // The first argument is the level of detail and the second the crossfade. A variant leads back
    // to the same group, so the group can be found from whichever material a renderer shows.
    const Ref<Material> fading = group->GetMaterial(0, true);
    EXPECT_TRUE(fading->IsKeywordEnabled("_ALPHATEST_FADE_ON") && group->GetMaterial(2, false)->IsKeywordEnabled("_LOD2"));
    EXPECT_EQ(Stream::MaterialGroup::Get(fading.Get()), group);

    const auto wind = New<WindAsset>();
    // Tells whether the wind moved the bark within a tenth of a second. The variant has to carry
    // the same value, or a tree would jump while it fades between levels.
    const auto sways = [&] {
        const Vector4 before = bark->GetVector("_ST_WindBranch");
        Play(0.1);
        EXPECT_EQ(fading->GetVector("_ST_WindBranch"), bark->GetVector("_ST_WindBranch"));
        return bark->GetVector("_ST_WindBranch") != before;
    };
    // The same pair is registered twice. Users are counted, so the sway goes on after the first
    // removal and ends after the second.
    for (int user = 0; user < 2; ++user) SpeedTreeWindManager::RegisterAutoUpdate(wind.Get(), group.Get());
    Scenery("Grass").SetActive(false);  // trees sway without grass, too
    for (const bool hasUsers : {true, false}) {
        SpeedTreeWindManager::UnregisterAutoUpdate(wind.Get(), group.Get());
        EXPECT_EQ(sways(), hasUsers);
    }

    const auto atlas = New<TreeBillboardScriptableObject>();
    // The 4 by 2 atlas holds eight views, one for each 45 degrees. A turn of 100 degrees is 2.2
    // steps and so falls to entry 2, which is tile 12.
    atlas->xCeilCount = 4, atlas->yCeilCount = 2, atlas->version = 2, atlas->tileIndex = {10, 11, 12, 13, 14, 15, 16, 17};
    const auto billboard = tree.AddComponent<TreeBillboard::TreeBillboardRender>();
    billboard->settings = atlas;
    tree.transform().SetEulerAngles({0, -100, 0});
    tree.SetActive(true);
    Record();
    EXPECT_EQ(tree.GetComponent<Renderer>()->worldTransformParams.y, 12);
    // An atlas without columns has no views to divide the circle into. Nothing is expected of the
    // result except that the call returns.
    atlas->xCeilCount = 0;
    billboard->RefreshLightmapScaleOffset();
}

TEST_ALONE(Plants, ThePlayerLeavesATrailInsideItsArea)
{
    FlowmapComponent::flowmapOn = true;
    StandAt(4, -4);
    // The player is replaced while the trail is on. What follows holds only if the trail goes
    // after the new player and not after the removed one.
    Run("local former = dz.me former:remove() dz.me = require('game.player')(Vector4(4, 0, -4, 0), former)");
    Play(1.5);
    const auto flowmap = FlowmapComponent::TryGetInstance();
    ASSERT_EQ(ShaderGlobals::GetFloat("_InFlowmapArea"), 1);
    std::vector<std::string> drawn, shown;
    for (int frame = 0; frame < 3; ++frame) {
        drawn.emplace_back(Record({.shader = "Util/Flowmap"}).at(0).target);
        shown.push_back(ShaderGlobals::GetTexture("_FlowMapTex")->name);
    }
    // Three pictures take turns. Frame 0 shows the one that frame 1 will draw, frame 1 that of
    // frame 2, and frame 2 that of frame 0, so the picture shown is not the one being written.
    EXPECT_EQ(shown, (std::vector{drawn[1], drawn[2], drawn[0]}));
    // A texel is 20 / 128 = 0.15625 wide, which puts the player's 4 at 25.6 texels. The centre is
    // held at 25.5, the middle of that texel, so the trail doesn't swim as he moves by less than
    // one.
    EXPECT_EQ(ShaderGlobals::GetVector("_FlowmapCoverArea"), (Vector4{25.5f * 20 / 128, 0, -25.5f * 20 / 128, 20}));
    EXPECT_EQ(flowmap->flowmapMaterial->GetVector("_FlowmapParams1").x, 64);

    StandAt(0, -18);
    // Outside the area nothing is drawn and black takes the picture's place, so no old trail stays
    // visible in the grass.
    EXPECT_TRUE(Record({.shader = "Util/Flowmap"}).empty());
    EXPECT_EQ(ShaderGlobals::GetTexture("_FlowMapTex"), Ref<Texture>(Texture2D::black()));
}

TEST_ALONE(Plants, AtNightSparksRiseFromTheGrassBehindARunner)
{
    FlowmapComponent::flowmapOn = true;
    const auto flowmap = FlowmapComponent::TryGetInstance();
    flowmap->effectOn = flowmap->effectDependOnTerrainEnabled = true;
    const Ref<GameObject> effect = GameObject::Find("ef_flower_trail(Clone)");
    ASSERT_TRUE(effect);
    // Both are captured by reference: x goes on from where the last run ended, and a changed
    // height applies from the next run on.
    float x = 2, height = 0;
    // Moves the player by one step in each of nine frames and tells whether the effect emits in
    // the end. A step of 0 repeats the same place, so he counts as standing.
    const auto sparksAfter = [&](float step) {
        for (int frame = 0; frame < 9; ++frame) {
            Run(Format("dz.me:standAt(Vector4({0}, 0, -4, 0)) dz.me.entity:SetAgentPos(Vector3({0}, {1}, -4))", x += step,
                       height));
            Play(FRAME);
        }
        return effect->GetComponent<ParticleSystem>()->emission.rateOverTime.constant > 0;
    };
    EXPECT_FALSE(sparksAfter(0.1f));
    Weather::WeatherLua::SetHour(3, 0);
    // Sparks need night and movement together: the same run gave none by day, and the next one
    // stands still at night and gives none either.
    EXPECT_TRUE(sparksAfter(0.1f));
    EXPECT_FALSE(sparksAfter(0));
    height = -0.02f;  // as on a slope
    EXPECT_TRUE(sparksAfter(0.1f));
    // The switch goes off while he still runs at night, so the emission has to be ended actively
    // and not just left as it was.
    FlowmapComponent::flowmapOn = false;
    EXPECT_FALSE(sparksAfter(0.1f)) << "the quality has no trail any more";
}

TEST(FlowmapRecorder, TellsTheTexelsThatOnlyOneOfTwoPicturesHas)
{
    FlowmapRecorder recorder(10);
    for (const int first : {1, 2}) {
        // Begins a new picture and keeps the former one to compare with, so it has to come before
        // the texels are set.
        recorder.FreshFlowMapRecorder();
        for (const int x : {first, first + 1}) recorder.SetNewFlowMapPixelValue(x, 5, 1);
        recorder.CalculateDifferentNewAndOld();
    }
    // The pictures hold x = 1, 2 and then x = 2, 3, all at y = 5. A texel's index is x * 10 + y,
    // so 1 and 3 differ as 15 and 35, while the common 25 is left out.
    EXPECT_EQ(recorder.differentNewAndOld, (std::unordered_set{15, 35}));
    EXPECT_EQ(recorder.GetNewPixelValue(1, 5), 0);
}

TEST_ALONE(Plants, LeavesFallAlsoWhereTheyWereHiddenAtOnce)
{
    GameObject& tree = Cube();
    const auto system = tree.AddComponent<ParticleSystem>();
    // The system doesn't start by itself, so if it plays, LeafDrop has started it.
    system->main.autoPlay = false;
    tree.AddComponent<ParticleRenderer>()->SetSharedMaterial(New<Material>().Get());
    const auto leaves = tree.AddComponent<LeafDrop>();
    // Half a second is too short for the delayed start, and hiding the tree interrupts the wait.
    // The second showing has to begin a new wait.
    for (const bool shown : {true, false, true}) {
        tree.SetActive(shown);
        Play(0.5);
    }
    EXPECT_FALSE(leaves->leafPar);
    // Now 1.1 seconds have passed since the last showing, so the wait is over.
    Play(0.6);
    EXPECT_TRUE(leaves->leafPar && system->state() == ParticleState::Playing);
    // Off and on again within one frame: the system has stopped, and the start has to be scheduled
    // anew although no frame saw the tree hidden.
    tree.SetActive(false);
    tree.SetActive(true);
    Play(1.1);
    EXPECT_TRUE(system->state() == ParticleState::Playing);
}

class Clouds : public Meadow
{
protected:
    // Mode and material are set before the activation, at which the controller begins to take
    // part. Each such cloud is named Cube, so names tell them from DayCloud but not from each
    // other.
    static Ref<CloudController> AddCloud(CloudController::ActivateMode mode)
    {
        GameObject& cube = Cube({0, 100, 200}, "Velmara Shaders/Cloudscape/Cloudscape");
        const auto cloud = cube.AddComponent<CloudController>();
        cloud->activateMode = mode;
        cloud->cloudMaterial = MaterialOf(cube);
        cube.SetActive(true);
        return cloud;
    }

    // Plays half a second for a handover, then records. A drawn cloud takes four draws in the
    // pipeline's buffer, the last of which is taken by the cloud's own renderer; with another
    // count the result is empty.
    std::string Rendered()
    {
        Play(0.5);
        const auto draws = Record({.buffer = "Cloud Render Pipeline"});
        return draws.size() == 4 ? std::string(draws[3].rendererName) : "";
    }
};

TEST_ALONE(Clouds, DayAndNightHandOverAndComeBackAfterTheQualityHidThem)
{
    // The scene's own cloud is bound to the day, so that it gives way to the other one at night.
    Scenery("DayCloud").GetComponent<CloudController>()->activateMode = CloudController::ActivateMode::Day;
    const auto night = AddCloud(CloudController::ActivateMode::Night);
    EXPECT_EQ(Rendered(), "DayCloud");
    Weather::WeatherLua::SetHour(3, 0);
    EXPECT_EQ(Rendered(), "Cube");
    EXPECT_FALSE(Scenery("DayCloud").GetComponent<Renderer>()->enabled());
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("CLOUD_SEA_ON"));

    // The quality's switch has to take the keyword away as well, since other shaders read it and
    // would expect a cloud texture.
    CloudRenderPipeline::disableDraw = true;
    EXPECT_EQ(Rendered(), "");
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("CLOUD_SEA_ON"));
    CloudRenderPipeline::disableDraw = false;
    CloudRenderPipeline::overrideDownScale = 0.25f;
    EXPECT_EQ(Rendered(), "Cube");
    // The override is a factor of the camera's size: 0.25 leaves a quarter of its width.
    EXPECT_EQ(ShaderGlobals::GetTexture("_CloudRenderTarget")->width(), camera->pixelWidth() / 4);

    // Of the values used here, 1 counts as day and 3 as night.
    Weather::WeatherLua::SetHour(1, 0);
    EXPECT_EQ(Rendered(), "DayCloud");
    EXPECT_FALSE(night->isShown());

    // A view of a character in the interface brings its own cloud and camera.
    const auto backdrop = AddCloud(CloudController::ActivateMode::Always);
    backdrop->isUIAvatar = true;
    const Ref<Camera> stage = GameObject::Create("Stage")->AddComponent<Camera>();
    for (const bool on : {true, false}) {
        // A camera moves the pipeline over to the interface and null gives it back to the world's
        // camera.
        CloudRenderPipeline::ShowUIAvatarCloud(on ? stage.Get() : nullptr);
        Play(0.5);
        EXPECT_EQ(CloudRenderPipeline::instance()->targetCamera(), on ? stage : camera);
        EXPECT_EQ(backdrop->isShown(), on);
        if (!on) continue;
        // The pipeline hangs on its target camera at this time, so disabling the world's one
        // mustn't stop the interface's cloud.
        camera->SetEnabled(false);  // a panel covers the world
        EXPECT_EQ(Rendered(), "Cube");
        camera->SetEnabled(true);
    }
    EXPECT_EQ(Rendered(), "DayCloud");

    // A scene without clouds of its own has no pipeline yet.
    DestroyNow(&Scenery("DayCloud"));
    DestroyNow(&night->gameObject());
    DestroyNow(&backdrop->gameObject());
    // With the world's clouds gone and its camera off, showing the interface's cloud has to bring
    // up the pipeline by itself.
    camera->SetEnabled(false);
    AddCloud(CloudController::ActivateMode::Always)->isUIAvatar = true;
    CloudRenderPipeline::ShowUIAvatarCloud(stage.Get());
    EXPECT_EQ(Rendered(), "Cube");
    CloudRenderPipeline::ShowUIAvatarCloud(nullptr);
    camera->SetEnabled(true);
    EXPECT_EQ(Rendered(), "") << "the world has none";
}

TEST_ALONE(Clouds, AnAreasVolumeFadesWithItsProfileAndKnowsWhatIsInside)
{
    DestroyNow(&Scenery("DayCloud"));
    const auto cloud = AddCloud(CloudController::ActivateMode::Area);
    const Ref<Material> authored = cloud->cloudMaterial;
    cloud->fadeTime = 2;
    Play(1);
    // One of the two seconds of the fade has passed, so the density is caught on its way. The
    // tolerance allows for the length of a frame.
    EXPECT_NEAR(cloud->cloudMaterial->GetFloat("_Density"), 1 / 8.0f, 0.02f);

    authored->SetTexture("_ShapeTex", New<Texture3D>(4, 2, 2, TextureFormat::R8).Get());
    Play(1.2);
    // Once the fade is over the controller holds the authored material itself, including the
    // texture that was set on it during the fade.
    ASSERT_EQ(cloud->cloudMaterial, authored);
    // The 4 by 2 by 2 texels need 16 bits, so two bytes. Bit 7 of the second byte is number 15,
    // the last texel, and the points beside and above it have to miss.
    cloud->volumeBitArray = {0, 1 << 7};  // the last texel
    const auto pipeline = CloudRenderPipeline::instance();
    EXPECT_TRUE(pipeline->PointInCloud({-0.1f, 100.25f, 0.9f}));
    EXPECT_FALSE(pipeline->PointInCloud({0.1f, 100.25f, 0.9f}) || pipeline->PointInCloud({-0.1f, 101, 0.9f}));

    cloud->activateArea = "elsewhere";
    // Leaving fades as long as coming: after 1 of 2 seconds the cloud is still shown, after 2.2 it
    // is gone.
    Play(1);
    EXPECT_TRUE(cloud->isShown());
    Play(1.2);
    EXPECT_FALSE(cloud->isShown());
    EXPECT_EQ(cloud->cloudMaterial, authored);

    const auto next = AddCloud(CloudController::ActivateMode::Area);
    next->fadeTime = 2;
    next->activateArea = "";
    Play(2.2);
    for (int visit = 0; visit < 4; ++visit) {
        // The two clouds trade areas, so one comes while the other goes: cloud on even visits,
        // next on odd ones. Unlike a cloud that leaves alone, the going one is already hidden
        // after a second.
        std::swap(cloud->activateArea, next->activateArea);
        Play(1);
        const auto& [come, gone] = visit % 2 ? std::pair(next, cloud) : std::pair(cloud, next);
        EXPECT_TRUE(come->isShown() && !gone->isShown()) << visit;
        EXPECT_NEAR(come->cloudMaterial->GetFloat("_Density"), 1 / 8.0f, 0.02f) << "it fades in at each visit, " << visit;
        // Takes the visit to 2.2 seconds, past the end of the fade, so the next swap starts from a
        // finished state.
        Play(1.2);
    }
}

TEST_ALONE(Clouds, AVolumeDecalFollowsItsObject)
{
    const Ref<GameObject> decal = GameObject::Create("Decal");
    decal->AddComponent<ParticleSystem>();
    const auto renderer = decal->AddComponent<ParticleRenderer>();
    renderer->SetSharedMaterial(New<Material>().Get());
    decal->AddComponent<VolDecalUpdate>();
    for (const float x : {1, 2}) {
        decal->transform().SetPosition({x, 0, 0});
        Play(0.1);
        // The matrix leads from the world into the object's space, the inverse of its placement,
        // so an object at x gives a shift by -x.
        EXPECT_EQ(renderer->sharedMaterial()->GetMatrix("_W2O"), Matrix4::Translate({-x, 0, 0}));
    }
}

class Passes : public Meadow
{
protected:
    // Time is played first so that the lists of the passes settle; then one frame is recorded for
    // the checks.
    void Tick()
    {
        Play(0.1);
        Record();
    }

    // State and queue are set while the cube is inactive, because the object joins its pass when
    // it is activated.
    static Ref<Renderer> Offscreen(float z, OffscreenObject::OffscreenState state, int queue = 10)
    {
        GameObject& cube = Cube({0, 1, z});
        const auto object = cube.AddComponent<OffscreenObject>();
        object->offScreenState = state;
        object->offscreenRenderQueue = queue;
        cube.SetActive(true);
        return cube.GetComponent<Renderer>();
    }
};

TEST_ALONE(Passes, RenderersAreListedInOrderAndAlwaysGivenBack)
{
    using State = OffscreenObject::OffscreenState;
    OffscreenRenderManager& manager = OffscreenRenderManager::GetInstance();
    const auto joiner = Offscreen(-12, State::OFFSCREEN, 5), early = Offscreen(-5, State::PRE_OFFSCREEN);
    Tick();
    EXPECT_FALSE(joiner->leftOut() || early->leftOut());

    const auto near = Offscreen(-10, State::OFFSCREEN), far = Offscreen(10, State::OFFSCREEN);
    Tick();
    std::vector<int> drawn;
    for (const DrawRecord& draw :
         device.Draws({.buffer = "Grab and Off-screen Command Buffer", .mesh = "Cube", .pass = "FORWARD"}))
        drawn.push_back(draw.renderer);
    // The queue comes first: joiner has 5 and leads, though it isn't the farthest. Within queue 10
    // the order runs from far to near, seen from the camera south of the grass.
    EXPECT_EQ(drawn, (std::vector{joiner.Id(), far.Id(), near.Id()}));
    EXPECT_EQ(device.Draws({.renderer = early.Get()}).at(0).buffer, "Pre Off-screen Command Buffer");

    // The copy is made of a renderer that a pass manages. It mustn't inherit being left out, as
    // nothing would draw it then.
    const auto copy = Instantiate(early.Get(), {0, 1, -500}, {});
    EXPECT_FALSE(copy->leftOut()) << "no pass has taken the copy";

    // Out of view, a renderer stays left out when the frame ends. Disabling its component has to
    // give it back at once, and destroying the manager has to do so for the others.
    for (const auto& unseen : {near, joiner}) unseen->transform().SetPosition({0, 0, -500});
    Tick();
    EXPECT_TRUE(near->leftOut());
    near->gameObject().GetComponent<OffscreenObject>()->SetEnabled(false);
    EXPECT_FALSE(near->leftOut());
    manager.Destroy();
    EXPECT_FALSE(joiner->leftOut() || far->leftOut() || early->leftOut());
}

TEST_ALONE(Passes, DrawOnlyWhatIsWantedAndOnTheirCamerasLayers)
{
    const auto glow = Offscreen(-12, OffscreenObject::OffscreenState::OFFSCREEN);
    const auto trigger = glow->gameObject().AddComponent<Weather::WeatherTrigger>();
    // Lists the buffer of each draw of the glow, so a second draw or one in the wrong pass shows
    // as well.
    const auto drawnBy = [&] {
        Tick();
        std::vector<std::string> buffers;
        for (const DrawRecord& draw : device.Draws({.renderer = glow.Get()})) buffers.emplace_back(draw.buffer);
        return buffers;
    };
    const std::vector<std::string> nobody, pass{"Grab and Off-screen Command Buffer"}, camerasOwnPass{""};
    const std::function<void(bool)> switches[] = {
        [&](bool on) { glow->SetEnabled(on); },
        [&](bool on) { glow->LeaveOut(Renderer::Covered, !on); },
        [&](bool on) { glow->LeaveOut(Renderer::OutOfRange, !on); },
        [&](bool on) { trigger->PullTrigger(on); },
    };
    // Each switch is turned off and then on again, so the next one starts with nothing else hiding
    // the glow.
    for (const auto& turn : switches) {
        for (const bool on : {false, true}) {
            turn(on);
            EXPECT_EQ(drawnBy(), on ? pass : nobody);
        }
    }

    const auto portrait = GameObject::Create("portrait")->AddComponent<Camera>();
    portrait->transform().SetPosition({0, 1, -17});
    // The portrait camera sees this one layer. Once the glow moves there, the world's pass has to
    // drop it and the portrait draws it a single time.
    portrait->cullingMask = LayerDefine::MaskOf(LayerDefine::LAYER_UI_3D_MODEL);
    glow->gameObject().layer = LayerDefine::LAYER_UI_3D_MODEL;
    EXPECT_EQ(drawnBy(), camerasOwnPass);
}

TEST_ALONE(Passes, AnAreaShowsItsSeaOfCloudsWhileThePlayerIsInside)
{
    const auto clouds = camera->gameObject().GetComponent<RayMarchingCloud>();
    GameObject& place = Cube({0, 0, 0});
    place.AddComponent<CircleCollider2D>()->radius = 3;
    place.AddComponent<CloudSeaVisionArea>()->cloudData = New<RayMarchingCloudData>();
    place.SetActive(true);

    StandAt(0, 0);
    Tick();
    // Throws if no clouds were drawn, which ends the test before the values are read.
    const DrawRecord quad = device.Draws({.shader = "RayMarchingClouds"}).at(0);
    EXPECT_EQ(quad.values.Float("_SampleTime"), 13);
    EXPECT_FLOAT_EQ(quad.values.Float("_Brightness"), 1.1f);
    // The component is switched while the player stays inside, so its return can't wait for a new
    // entering.
    for (const bool on : {false, true}) {
        clouds->SetEnabled(on);
        Tick();
        EXPECT_EQ(device.Draws({.shader = "RayMarchingClouds"}).empty(), !on);
    }
    // Both circles share a centre, with radii 3 and 8. At a distance of 5 the player has left the
    // smaller and is still in the wider one, and the clouds go.
    GameObject& wider = Cube({0, 0, 0});
    wider.AddComponent<CircleCollider2D>()->radius = 8;
    wider.AddComponent<CloudSeaVisionArea>()->cloudData = New<RayMarchingCloudData>();
    wider.SetActive(true);
    for (const bool enters : {true, false}) {
        StandAt(0, enters ? 0 : -5);
        Tick();
        EXPECT_EQ(device.Draws({.shader = "RayMarchingClouds"}).empty(), !enters) << "leaving one of them is enough";
    }
    // The small circle now covers x from 9 to 15 and the wide one -8 to 8, so they don't touch.
    // The player jumps between them, and the leaving of one mustn't switch off what the other has
    // just switched on.
    place.transform().SetPosition({12, 0, 0});
    for (const float x : {12.0f, 0.0f}) {
        StandAt(x, 0);
        Tick();
        EXPECT_FALSE(device.Draws({.shader = "RayMarchingClouds"}).empty()) << "from one into its neighbour, at " << x;
    }
}

TEST_ALONE(Passes, ClearColourPartsAreSortedAndFollowTheLevel)
{
    std::vector<Ref<Renderer>> parts;
    for (const float z : {10.0f, 4.0f, 7.0f}) {
        GameObject& cube = Cube({0, 1, z}, "Effect/DepthEdgeFresnel");
        cube.AddComponent<GraphicUtility::AddPostPart>()->postType = GraphicUtility::AddPostPart::POST_TYPE::CLEAR_COLOR;
        cube.SetActive(true);
        parts.push_back(cube.GetComponent<Renderer>());
    }
    UVnoiseManager& masks = UVnoiseManager::GetInstance();
    // The first call sorts and reports a change; the second finds the order kept and reports none.
    EXPECT_TRUE(masks.UpdateDistance());
    EXPECT_FALSE(masks.UpdateDistance());
    // Distances of 10, 4 and 7 were added in this order, so the third part belongs in the middle.
    EXPECT_EQ(masks.clearColorRenderPartsList[1].renderer, parts[2]);
    for (const bool high : {true, false}) {
        masks.UpdateClearColorLOD(high);
        // On the high level the manager draws the parts, so their renderers are left out; on the
        // low one they draw themselves. The shader table has the high variant at 0 and the low one
        // at 1.
        EXPECT_EQ(parts[0]->leftOut() != 0, high);
        EXPECT_EQ(parts[0]->sharedMaterial()->shader(), UVnoiseManager::DepthEdgeFresnelLOD[!high]);
    }
    masks.ChangeClearColorQualityToLow();
    EXPECT_TRUE(masks.clearColorRenderPartsList.empty());
}

}
