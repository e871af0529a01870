/*
 * Checks the seas, the diving state, caustics and reflections of the meadow by playing frames and
 * reading materials, draws and lent textures. Many of these components share a material or a
 * global shader value, so the tests mostly add several users, let them go in different orders and
 * look whether the rest keep their look. Quality switches are flipped midway, which has to end
 * mirrors and oceans and bring them back. The tile layout is tested by itself, without a scene, by
 * building the tiles, placing the window and culling, in that order.
 */
#include "character/model/model_view.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/assets/instantiate.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "meadow.h"
#include "render/environment/ocean/fft_focean_lod.h"
#include "render/environment/ocean/fft_ocean.h"
#include "render/environment/ocean/fft_ocean_area.h"
#include "render/environment/ocean/focean_culling.h"
#include "render/environment/ocean/focean_grid.h"
#include "render/environment/ocean/focean_lod.h"
#include "render/environment/ocean/focean_render.h"
#include "render/environment/reflection/mirror_render.h"
#include "render/environment/reflection/mirror_render_manager.h"
#include "render/environment/reflection/screen_space_reflection_manager.h"
#include "render/environment/reflection/sspr_lut_compute.h"
#include "render/environment/reflection/water_reflection.h"
#include "render/environment/water/caustics.h"
#include "render/environment/water/caustics_manager.h"
#include "render/environment/water/under_water_set.h"
#include "render/environment/water/wate_range_for_rend_fix.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/framework/ui_manager.h"
#include "weather/weather_context.h"

#include <set>

using namespace Draxen;
using namespace FastOcean;

namespace
{

TEST(OceanTiles, TheWindowReplacesTheLowTilesUnderTheCamera)
{
    // With the normal pointing up, a distance of 1000 keeps whatever lies above -1000, and -1000
    // keeps just what lies above 1000. One plane used six times therefore shows everything or
    // nothing near the sea.
    const Plane all{Vector3::Up, 1000}, nothing{Vector3::Up, -1000};
    const auto cull = [](OceanTiles& tiles, Plane plane, Vector3 camera) {
        tiles.Cull({plane, plane, plane, plane, plane, plane}, camera);
    };
    // The odd origin shows whether tiles are counted from the sea's own origin or from the
    // world's.
    const Vector3 origin{1000.1f, 0, 0}, eye = origin + Vector3{100.5f, 5, -0.5f};

    OceanLayout layout{.highTileSize = 25};
    OceanTiles tiles(FFTFoceanLod::Scheme);
    tiles.Build(layout, origin);
    tiles.PlaceWindow(layout, origin, eye, eye);
    cull(tiles, all, eye);
    // The window's centre moves in steps of 100 from the origin. The eye's 100.5 lies between 100
    // and 200, which gives 150, and -0.5 lies between -100 and 0, which gives -50. The window is
    // 300 wide.
    EXPECT_EQ(tiles.highLodCenterRange(), (Vector4{1150.1f, -50, 300, 300}));
    EXPECT_EQ(tiles.lowTiles().size(), 1015u);
    EXPECT_EQ(tiles.lowTiles()[0].position().y, -0.01f);
    // A width of 300 holds 12 by 12 tiles of 25, so 144. Four of them are listed apart because
    // they don't write depth.
    EXPECT_EQ(tiles.highTiles().size(), 140u);
    EXPECT_EQ(tiles.noZWriteTiles().size(), 4u);
    tiles.PlaceWindow(layout, origin, eye, eye + Vector3::Forward * 30);  // too far apart for four tiles to join them
    cull(tiles, all, eye);
    EXPECT_EQ(tiles.highTiles().size() + tiles.noZWriteTiles().size(), 144u);
    cull(tiles, nothing, eye);
    // Even planes that shut everything out leave 256 low tiles, so that many are exempt from
    // culling.
    EXPECT_EQ(tiles.lowTiles().size(), 256u);

    OceanLayout calm{.highTileSize = 25, .noHighLod = true, .noHighLodCenterOffset = {1150.1f, -50}, .noHighLodScale = {60, 60}};
    tiles.PlaceWindow(calm, origin, eye, {});
    cull(tiles, all, eye);
    EXPECT_EQ(tiles.highTiles().size() + tiles.noZWriteTiles().size(), 140u);
    EXPECT_EQ(tiles.lowTiles().size(), 1016u) << "no hole";

    layout.highTileSize = 50;
    // Tiles of 50 fill the same 300 with 6 by 6 = 36. The window stays whole though the camera is
    // 5000 away, and each scheme leaves its own number of low tiles.
    for (const auto& [scheme, shown] : {std::pair{FFTFoceanLod::Scheme, 1022u}, {FoceanLod::Scheme, 256u}}) {
        OceanTiles offshore(scheme);
        offshore.Build(layout, {});
        offshore.PlaceWindow(layout, {}, {5000, 0, 0}, {});
        cull(offshore, all, {});
        EXPECT_EQ(offshore.lowTiles().size(), shown);
        EXPECT_EQ(offshore.highTiles().size(), 36u);
    }

    // Sizes of zero, almost zero or below zero could divide by zero or ask for countless tiles.
    // Building has to end and stay within the scheme's 256 low tiles.
    for (const OceanLayout& broken :
         {OceanLayout{.lowTileSize = 0}, {.lowTileSize = 1e-6f}, {.highTileSize = -1, .lowLodBoundsMinSize = 0}}) {
        OceanTiles none(FoceanLod::Scheme);
        none.Build(broken, {});
        none.PlaceWindow(broken, {}, {}, {});
        cull(none, all, {});
        EXPECT_LE(none.lowTiles().size(), 256u);
    }
}

class Water : public Meadow
{
protected:
    // Fetched anew at each call, so a test sees the material that the sea holds now.
    static Ref<Material> sea() { return Scenery("Sea").GetComponent<FFTFoceanLod>()->frontMaterial; }
    static std::string NameOf(const Ref<Texture>& texture) { return texture ? texture->name : "none"; }

    // Switches the effect directly, without moving the player, and plays a second for the look to
    // follow.
    static void Dive(bool under)
    {
        AppFacade::cameraManager->forceUnderWaterEffect = under;  // else the camera's next move surfaces
        AppFacade::cameraEffectManager->SetUnderWater(under);
        Play(1);
    }
};

TEST_ALONE(Water, TheSeaPlaysItsFramesInOrderAndFallsBackWithTheQuality)
{
    std::string shown;
    for (int frame = 0; frame < 200; ++frame) {
        Record();
        // The sea blends two pictures. Below 0.5 the first slot weighs more, otherwise the second;
        // the last character of the name is the picture's number.
        const char number = NameOf(sea()->GetTexture(sea()->GetFloat("_ShapeLerp") < 0.5f ? "_FoamTex0" : "_FoamTex1")).back();
        // A number is added when the dominant picture changes, so the string tells the order and
        // not how long each one lasted.
        if (!shown.ends_with(number)) shown += number;
    }
    EXPECT_GE(shown.size(), 6u);
    // The start may be any of the four pictures, hence the search within a repeated row. Six
    // numbers or more are sure to include the step from 4 back to 1.
    EXPECT_NE(std::string("123412341234").find(shown), std::string::npos) << shown;

    // Without the tiled sea a single stretched quad has to stand in, with waves off in its shader
    // and the tiled sea's depth flag withdrawn.
    quality().lodOceanOn = false;
    const auto flat = Record({.camera = camera.Get(), .material = "Sea"});
    ASSERT_EQ(flat.size(), 1u);
    EXPECT_TRUE(flat[0].values.Keyword("_NOWAVEOCEAN"));
    EXPECT_EQ(flat[0].model.scale(), (Vector3{128, 1, 128}));
    EXPECT_EQ(sceneTarget().fallbackDepthResolveForced() & 2, 0u);

    quality().lodOceanOn = true;
    for (int frame = 0; frame < 60; ++frame) {
        for (const DrawRecord& tiles : Record({.camera = camera.Get(), .material = "Sea"})) {
            // The tiles have to be drawn with the pictures the material holds in that frame. A
            // stale pair after the switch back would make the foam jump.
            for (const char* slot : {"_FoamTex0", "_FoamTex1"})
                ASSERT_EQ(tiles.values.Texture(slot), sea()->GetTexture(slot)) << "in frame " << frame;
        }
    }
}

TEST_ALONE(Water, ADiveThatEndsOnTheSpotTakesItsLookAlong)
{
    // The modes change without a step being taken, so the look can't rely on the camera's movement
    // to end. Just the middle one is under water.
    for (const std::string mode : {"fly", "dive", "walk"}) {
        Run("dz.me:setMode('" + mode + "')");
        Play(3);
        EXPECT_EQ(Weather::WeatherContext::underWater, mode == "dive") << mode;
    }
}

TEST_ALONE(Water, ARestartDuringADiveBeginsAboveTheSurface)
{
    Dive(true);
    ASSERT_TRUE(Weather::WeatherContext::underWater && UnderWaterSpace::UnderWaterSet::isUnderWater);
    // The state is static and outlives the scene, so each way out of the game has to reset it.
    AppFacade::resManager->OnBackToLogin();  // and so does a logout
    EXPECT_FALSE(Weather::WeatherContext::underWater || UnderWaterSpace::UnderWaterSet::isUnderWater);
    Dive(true);
    // The script's global marks the old script state. A restart begins a new one without it, so
    // the condition becomes true when the new scripts run.
    Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not before"));
    // No player exists yet, so the reset can't have come from his camera finding itself above the
    // surface.
    ASSERT_FALSE(AppFacade::me()) << "whose camera would look";
    EXPECT_FALSE(Weather::WeatherContext::underWater || UnderWaterSpace::UnderWaterSet::isUnderWater);
}

TEST_ALONE(Water, AHeadIsUnderWaterWithinARangeAndBelowItsSurface)
{
    const auto isUnder = [] { return AppFacade::me()->modelView->CheckHeadUnderWater(); };
    isUnder();  // finds the head
    GameObject& pools = *GameObject::Create("Pools");
    // The head lies between heights 1 and 3. The first pool stays when the second is added, so one
    // surface above the head is enough, even with a lower one at the same place.
    for (const auto& [height, under] : {std::pair{1.0f, false}, {3.0f, true}}) {
        GameObject& pool = Cube({1, 0, -18});
        pool.transform().SetParent(&pools.transform());
        const auto range = pool.AddComponent<UnderWaterSpace::WateRangeForRendFix>();
        // The negative size counts as 4. Around the pool at (1, -18) the range covers x from -1 to
        // 3 and z from -19 to -17, so the places tried below lie 0.5 too far in z and 1 too far in
        // x.
        range->size = {-4, 2}, range->offset = {0, height, 0};
        pool.SetActive(true);
        Play(0.1);
        EXPECT_EQ(isUnder(), under);
    }
    for (const auto& [x, z] : {std::pair{0.0f, -16.5f}, {4.0f, -18.0f}}) {
        StandAt(x, z);
        EXPECT_FALSE(isUnder());
    }
    // Hiding the parent has to take out each range below it, or a head could still count as under
    // water that is gone.
    pools.SetActive(false);
    EXPECT_TRUE(UnderWaterSpace::WaterRangeManager::waterRangeDataList.empty());
}

TEST_ALONE(Water, ADiveSwitchesTheOceansAndTheCausticsAndBack)
{
    GameObject &baked = Cube({}, "FastOcean/Standard"), &waves = Cube({}, "FastOcean/Standard");
    GameObject& secondBaked = Cube({}, "FastOcean/Standard");
    for (GameObject* ocean : {&baked, &secondBaked}) ocean->AddComponent<FoceanCulling>();
    GameObject& bay = Cube();
    // Both wave seas use one material, as do the two baked ones called earlier and baked. Such
    // pairs show whether a leaving sea spoils the material for the one that remains.
    for (GameObject* ocean : {&waves, &bay}) ocean->AddComponent<FoceanLod>()->frontMaterial = MaterialOf(waves);
    GameObject& earlier = Cube();
    earlier.GetComponent<Renderer>()->SetSharedMaterial(MaterialOf(baked).Get());
    earlier.AddComponent<FoceanCulling>();
    earlier.SetActive(true);
    baked.SetActive(true);
    secondBaked.SetActive(true);
    // The earlier sea ends after the others have begun. Its end mustn't restore a pass on the
    // material that baked still uses.
    DestroyNow(&earlier);
    EXPECT_FALSE(MaterialOf(baked)->IsShaderPassEnabled("ForwardBase"));
    waves.SetActive(true);
    bay.SetActive(true);
    // Starts above, dives and comes up again. Seen from below the seas draw with ForwardBase, from
    // above with Always, one of the two at a time.
    for (const bool under : {false, true, false}) {
        Dive(under);
        for (const Ref<Material>& material : {sea(), MaterialOf(baked), MaterialOf(secondBaked), MaterialOf(waves)}) {
            EXPECT_EQ(material->IsShaderPassEnabled("ForwardBase"), under);
            EXPECT_EQ(material->IsShaderPassEnabled("Always"), !under);
        }
        EXPECT_EQ(NameOf(ShaderGlobals::GetTexture("_CausticsTex")).starts_with("caustics_"), under);
        // The shore lies in shallow water seen from above too, so its caustics stay on whether or
        // not the camera dives.
        EXPECT_TRUE(NameOf(MaterialOf(Scenery("Shore"))->GetTexture("_Splat0")).starts_with("caustics_"));
    }
    // A count of 1 pins the animation to its first picture, so the name can be compared exactly.
    CausticsManager::instance().SetGlobalFrameCount(1);
    Dive(true);
    EXPECT_EQ(NameOf(ShaderGlobals::GetTexture("_CausticsTex")), "caustics_light_001");
    DestroyNow(&bay);
    Play(0.1);
    EXPECT_TRUE(MaterialOf(waves)->IsShaderPassEnabled("ForwardBase")) << "the other sea is still seen from below";
    // A new scene's component starts with the surface state and has to bring along the seas that
    // are already there.
    GameObject::Create("The next scene's")->AddComponent<UnderWaterSpace::UnderWaterSet>();
    Play(0.1);
    EXPECT_FALSE(MaterialOf(baked)->IsShaderPassEnabled("ForwardBase")) << "it begins above the water";
    quality().causticsEnabled = false;
    Dive(false);
    // The shore gets its own texture back, so the caustics must have kept it while they replaced
    // it.
    EXPECT_EQ(NameOf(MaterialOf(Scenery("Shore"))->GetTexture("_Splat0")), "sand");
}

TEST_ALONE(Water, ARefusedUserOfCausticsDoesNotEndTheCopyOfTheOthers)
{
    const auto source = New<Material>();
    // All cubes begin with the same source material. The layer names the texture slot to replace,
    // and 1 is refused, which leaves that cube without a material.
    const auto user = [&](int layer) {
        GameObject& cube = Cube();
        cube.GetComponent<Renderer>()->SetSharedMaterial(source.Get());
        const auto caustics = cube.AddComponent<Caustics>();
        caustics->mainTexIndex = layer, caustics->frameCount = 2;
        cube.SetActive(true);
        return &cube;
    };
    GameObject *first = user(7), *second = user(7), *refused = user(1);
    const Ref<Material> copy = MaterialOf(*first);
    // The clone is made from an object that already shows the copy, so it has to be counted as
    // another user and must not make a copy of the copy.
    GameObject* const cloned = Instantiate(first).Get();
    for (const GameObject* user : {second, cloned}) EXPECT_EQ(MaterialOf(*user), copy);
    EXPECT_FALSE(MaterialOf(*refused));
    // The refused one goes first and mustn't lower the count. The copy is looked at before each
    // removal, so it has to live until the clone, its last user, is destroyed.
    for (GameObject* object : {refused, first, second, cloned}) {
        Dive(false);
        EXPECT_TRUE(copy);
        DestroyNow(object);
    }
    // The copy's end takes effect with the next frame, so one is played before the last look.
    Record();
    EXPECT_FALSE(copy);
}

TEST_ALONE(Water, ABakedSeaStopsReflectingInTheBoxOfAnyOfItsPieces)
{
    GameObject &here = Cube(camera->transform().position(), "FastOcean/Standard"), &there = Cube();
    const Ref<Material> material = MaterialOf(here);
    there.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    // The second piece is 50 away with a box of 4, so the camera is in the first box alone. If
    // each piece wrote its own answer to the shared material, this one would turn the reflection
    // on again.
    there.transform().SetPosition(here.transform().position() + Vector3{50, 0, 0});
    const auto reflection = [&] { return material->GetVector("_ReflectionDataSet").x; };
    for (GameObject* piece : {&here, &there}) {
        piece->AddComponent<FoceanRender>()->rangeBoxSize = {4, 4, 4};
        piece->SetActive(true);
        // The pieces start 1.3 seconds apart and are watched over several tenths afterwards, so
        // checks made at intervals by either of them fall into the watched time.
        Play(1.3);
    }
    for (int i = 0; i < 6; ++i) {
        EXPECT_EQ(reflection(), 0);
        Play(0.1);
    }
    // The piece outside leaves without effect, while the end of the last one restores the
    // reflection.
    DestroyNow(&there);
    EXPECT_EQ(reflection(), 0);
    DestroyNow(&here);
    EXPECT_EQ(reflection(), 1);
}

TEST_ALONE(Water, TheWavedSeaBlendsItsWavesAndStopsReflectingInItsBox)
{
    GameObject& cube = Cube({}, "FastOcean/Standard");
    const auto ocean = cube.AddComponent<FoceanLod>();
    const Ref<Material> material = ocean->frontMaterial = MaterialOf(cube);
    ocean->defaultData = New<FoceanWaveData>(), ocean->fierceData = New<FoceanWaveData>();
    // The two data sets differ in this height alone, so the change in the material comes from it.
    // An amount of 0.5 stands half way between them.
    ocean->fierceData->height4 = 1.2f;
    // The sea lies at the origin, so this offset puts the box around the camera and the reflection
    // has to stop.
    ocean->oceanNoReflectBoxOffset = camera->transform().position();
    FoceanLod::weatherWaveDataChangeAmount = 0.5f;
    cube.SetActive(true);
    Play(1);
    EXPECT_EQ(material->GetVector("_WaveHeightStepness2"), (Vector4{0.4f, 0.3f, 0.7f, 0.02f}));
    EXPECT_EQ(material->GetVector("_ReflectionDataSet").x, 0);
    GameObject& bay = Cube();
    bay.AddComponent<FoceanLod>()->frontMaterial = material;
    bay.SetActive(true);
    // The sea whose box held the camera goes first, then the other user. With neither left, the
    // material has to reflect again.
    ocean->SetEnabled(false);
    DestroyNow(&bay);
    EXPECT_EQ(material->GetVector("_ReflectionDataSet").x, 1);
    // The sea mustn't trust what it wrote before it was disabled: after its return the waves are
    // expected again although its own data hasn't changed.
    material->SetVector("_WaveHeightStepness2", Vector4::Zero);  // by the sea that showed meanwhile
    ocean->SetEnabled(true);
    Play(1);
    EXPECT_EQ(material->GetVector("_WaveHeightStepness2"), (Vector4{0.4f, 0.3f, 0.7f, 0.02f}));

    material->SetVector("_Foam", Vector4::One);
    const float now = Time::time;
    // Dividing by the current time makes time times speed exactly 0.25, whatever the clock says.
    material->SetFloat("_FoamBSpeed", 0.25f / now);
    const auto grid = cube.AddComponent<FOceanGrid>();
    grid->DetermineFoam(*material);
    // The four phases lie a quarter apart and wrap at 1. From 0.25 they are 0.25, 0.5, 0.75 and 1,
    // which becomes 0.
    EXPECT_EQ(material->GetVector("_FoamTime"), (Vector4{0, 0.5f, 0.75f, 0.25f}));
    grid->waterMotion = {1 / now, -2 / now};
    material->SetVector("_FoamTiling", {0, 0, 3, 5});
    grid->DetermineWavesDir(*material);
    // The motion over the time played is (1, -2). It is negated and scaled by each tiling: by 3 to
    // (-3, 6) and by 5 to (-5, 10).
    EXPECT_EQ(material->GetVector("_FoamDirection"), (Vector4{-3, 6, -5, 10}));
}

TEST_ALONE(Water, AnAreaSwapsItsBakedWaterForTheProjectedGrid)
{
    GameObject &place = Cube({0, -2, 0}), &baked = Cube();
    baked.transform().SetParent(&place.transform());
    const auto area = place.AddComponent<FFTOceanArea>();
    area->noLod = true;
    place.SetActive(true);
    // Leaves time for the ocean to load and fade in. The baked water is hidden once the projected
    // one is there.
    Play(3);
    ASSERT_EQ(area->lodStatus(), FFTOceanArea::FftLodStatus::on);
    EXPECT_FALSE(baked.GetComponent<Renderer>()->enabled());
    EXPECT_TRUE(sceneTarget().fallbackDepthResolveForced() & 4);

    const auto ocean = place.InChildren<FFTOcean>();
    const auto material = SharedAssets::Load<Material>("Scene/water/Swell.mat");  // to outlive the template
    const Ref<Mesh> grid = ocean->gameObject().GetComponent<MeshFilter>()->sharedMesh;
    std::set<std::string> frames;
    for (int frame = 0; frame < 40; ++frame) {
        Record();
        frames.insert(NameOf(material->GetTexture("_Anim1")) + NameOf(material->GetTexture("_Anim2")));
    }
    // Each slot holds every other picture: the first 0 and 2, the second 1 and 3. They switch in
    // turn, so neighbours are blended and all four pairs occur within 40 frames.
    EXPECT_EQ(frames, (std::set<std::string>{"swell0swell1", "swell0swell3", "swell2swell1", "swell2swell3"}));
    // 6400 vertices are 80 by 80, with 79 gaps between them, hence the 79 / 80 below.
    EXPECT_EQ(grid->vertexCount(), 6400);
    // The width seen at one unit beyond the near plane: twice the distance times the tangent of
    // half the angle, times the aspect. The grid has to exceed it by 15 percent, so that its edges
    // don't show when waves shift them.
    const float viewWidth =
        2 * (camera->nearClip + 1) * std::tan(camera->fieldOfView / 2 * Mathx::DegreesToRadians) * camera->aspect();
    EXPECT_GT(grid->bounds.size().x, viewWidth * 1.15f * 79 / 80 - 1e-4f);
    EXPECT_EQ(material->GetColor("_EmissionColor").a, 1);
    // Switches the ocean's object and not its area. The fade kept in the material's alpha has to
    // return to 1.
    for (const bool shown : {false, true}) ocean->gameObject().SetActive(shown), Play(3);
    EXPECT_EQ(material->GetColor("_EmissionColor").a, 1) << "hidden and shown by itself";

    GameObject& otherPlace = Cube({0, -2, 0});
    const auto otherArea = otherPlace.AddComponent<FFTOceanArea>();
    otherArea->noLod = true;
    otherPlace.SetActive(true);
    // Looks at every frame of the second load, since a dip of the shared material's alpha could
    // last just a few.
    for (int frame = 0; frame < 90; ++frame) {
        Record();
        ASSERT_EQ(material->GetColor("_EmissionColor").a, 1) << "the first sea stays while the second one loads";
    }
    ASSERT_EQ(otherArea->lodStatus(), FFTOceanArea::FftLodStatus::on);
    otherPlace.InChildren<FFTOcean>()->fftMat = New<Material>(*material);  // so it doesn't keep the first one's shown

    quality().fftOceanOn = false;
    Play(1);
    EXPECT_TRUE(baked.GetComponent<Renderer>()->enabled());
    // The ocean and its mesh have to be destroyed and not just hidden, and the flag 4 withdrawn.
    // The baked water is visible again by then.
    EXPECT_FALSE(ocean || grid || sceneTarget().fallbackDepthResolveForced() & 4);
    EXPECT_EQ(material->GetColor("_EmissionColor").a, 0);
}

TEST_ALONE(Water, AReflectionIsRenderedOnceForEachHeightAndClipsWhatIsBelow)
{
    const auto water = GameObject::Create("Water")->AddComponent<WaterReflection>();
    const int lent = RenderTexture::lentCount();
    // Three tiles ask, two of them at the same height. They share a picture, so two textures are
    // lent and not three.
    for (const float height : {0.5f, 0.0f, 0.5f}) water->WaterTileBeingRendered(*camera, height);
    EXPECT_EQ(RenderTexture::lentCount(), lent + 2);

    const Camera& mirrored = *water->gameObject().InChildren<Camera>();
    // Projects a point at the given height with the mirrored camera. A depth below -1 lies before
    // the near plane and is clipped.
    const auto depthOf = [&](float y) {
        return (mirrored.projectionMatrix() * mirrored.worldToCamera()).ProjectPoint({0, y, 0}).z;
    };
    // The near plane is laid along the water's height, so a point at 0 sits right on it and one
    // beneath is cut off. Otherwise the bottom would show in the reflection.
    EXPECT_NEAR(depthOf(0), -1, 1e-3f);
    EXPECT_LT(depthOf(-1), -1);
    // Mirroring about a height h turns y into 2h - y, so 0.14 means a plane 0.07 above the height
    // of 0 that was rendered last.
    EXPECT_NEAR(mirrored.transform().position().y, 0.14f - camera->transform().position().y, 1e-4f);
    water->WaterTileClear();
    Record();
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

TEST_ALONE(Water, ThePlanarReflectionClearsItsMapOnceIn128Frames)
{
    using ScreenSpacePlanarReflection::SSPRLutCompute;
    const auto sspr = Scenery("Sea").GetComponent<SSPRLutCompute>();
    SSPRLutCompute::EnableSSPR(true);
    sspr->qualitySizeRatio = 0.5f;
    sspr->FillHoles3x3 = false;
    Play(0.2);
    // Setting the mode begins the count of frames anew, so frame 0 of the loop is a clearing one.
    sspr->SetOnePassMode(true);
    device.level = RecordingDevice::Level::Draws;
    std::vector<int> clears;
    for (int frame = 0; frame < 130; ++frame) {
        Record();
        if (device.Dump().find("ClearHashMap 120 67 1") != std::string::npos) clears.push_back(frame);
    }
    // Within 130 frames there is room for the first clearing and the one 128 frames later. In
    // between, old entries have to be told apart without a clearing.
    EXPECT_EQ(clears, (std::vector{0, 128}));
    EXPECT_NE(device.Dump().find("FillHoles 60 33 1"), std::string::npos);
    const auto camera = Manager::CameraManager::worldCamera();
    camera->gameObject().SetActive(false);
    // The count begins while no camera draws. The first clearing mustn't be used up by these
    // frames, or the map would hold leftovers when the camera returns.
    sspr->SetOnePassMode(true);
    Play(0.2);
    camera->gameObject().SetActive(true);
    Record();
    EXPECT_NE(device.Dump().find("ClearHashMap"), std::string::npos) << "nothing was drawn meanwhile";
    // Without the rolling flag nothing tells old entries from new ones, so each frame has to
    // clear.
    sspr->SetUseRollFlagClear(false);
    for (int frame = 0; frame < 2; ++frame) {
        Record();
        EXPECT_NE(device.Dump().find("ClearHashMap"), std::string::npos);
    }
}

TEST_ALONE(Water, FloorReflectionsFollowTheQuality)
{
    GameObject& floor = Cube();
    floor.AddComponent<ScreenSpaceReflection::ScreenSpaceReflectionObject>();
    // The level is set before the floor starts, so the floor has to ask for it and hide itself.
    AppFacade::qualityManager->OnApplyScreenSpaceReflectionLevel(false);
    floor.SetActive(true);
    Record();
    EXPECT_FALSE(floor.activeSelf());
    quality().waterSSROn = true;
    // The floor is inactive by now and gets no updates, so the change has to reach it from
    // outside.
    AppFacade::qualityManager->OnApplyScreenSpaceReflectionLevel(true);
    EXPECT_TRUE(floor.activeSelf() && ShaderGlobals::IsKeywordEnabled("_SSRFLOOR") && ShaderGlobals::IsKeywordEnabled("_SSR"));
}

TEST_ALONE(Water, TheMirrorRendersWhileTheCameraIsNear)
{
    const auto mirror = Scenery("Mirror").GetComponent<Mirror::MirrorRender>();
    EXPECT_FALSE(Mirror::MirrorRenderManager::LoadPath("Scene/meadow/Nothing.prefab"));
    log.Take("");
    mirror->rtHackIncrease = false;
    StandAt(0, 11);
    const Ref<Camera> mirrored = mirror->GetMirrorCamera();
    ASSERT_TRUE(mirrored);
    const Vector3 eye = camera->transform().position();
    // The glass stands at z = 13.95, so the mirrored eye is at 2 * 13.95 - z, with x and y kept.
    EXPECT_LT(Vector3::Distance(mirrored->transform().position(), {eye.x, eye.y, 2 * 13.95f - eye.z}), 0.01f);
    EXPECT_FALSE(Record({.target = "_MirrorRenderer"}).empty());
    EXPECT_LT(mirrored->depth, camera->depth) << "it draws before whoever looks into the glass";
    // The hook moves the camera late in a frame, in the animation step. The mirror has to copy the
    // camera after that, or its picture would trail by a frame.
    const int cutscene = FrameLoop::AddHook(FramePoint::Animation, 0, [&] { camera->transform().Translate({0.1f, 0, 0}); });
    Play(0.1);
    EXPECT_NEAR(mirrored->transform().position().x, camera->transform().position().x, 0.01f)
        << "it follows him in the same frame";
    FrameLoop::RemoveHook(cutscene);
    const auto depthAt = [&](Vector3 beyondGlass) {  // from -1 on it is seen
        // The point is given in the mirror's own space, where the viewer's side has a negative z.
        // The near plane has to lie between the two sides.
        const Vector3 place = mirror->transform().TransformPoint(beyondGlass);
        const Vector4 seen = mirrored->projectionMatrix() * mirrored->worldToCamera() * Vector4{place.x, place.y, place.z, 1};
        return seen.z / seen.w;
    };
    EXPECT_GT(depthAt({0.4f, 0.4f, -0.1f}), -1) << "who touches the glass is whole in it";
    EXPECT_LT(depthAt({0, 0, 0.1f}), -1) << "what stands behind it isn't seen";
    const Ref<GameObject> lowHouse = GameObject::Find("LowHouse(Clone)");
    EXPECT_EQ(lowHouse->layer, 14);

    AppFacade::uiManager->OpenFullScreen();
    // Behind a full-screen panel the mirror would render unseen, so its camera is switched off but
    // kept for later.
    EXPECT_FALSE(mirrored->enabled());
    const auto twin = Cube({0, 1, 14}).AddComponent<Mirror::MirrorRender>();
    // Both mirrors share one material while each has its own picture, so the picture has to reach
    // the draw by way of the renderer.
    twin->gameObject().GetComponent<Renderer>()->SetSharedMaterial(MaterialOf(mirror->gameObject()).Get());
    twin->gameObject().SetActive(true);
    Play(0.2);
    EXPECT_FALSE(twin->GetMirrorCamera()->enabled()) << "it has begun behind the panel";
    AppFacade::uiManager->CloseFullScreen();
    Record();
    for (const Ref<Mirror::MirrorRender>& each : {mirror, twin}) {
        const auto draws = device.Draws({.renderer = each->gameObject().GetComponent<Renderer>().Get()});
        ASSERT_FALSE(draws.empty());
        EXPECT_EQ(draws[0].values.Texture("_MainTex"), each->GetMirrorCamera()->targetTexture()) << "each shows its own picture";
    }
    EXPECT_EQ(MaterialOf(twin->gameObject()), MaterialOf(mirror->gameObject())) << "so tiles reflect with either";
    twin->gameObject().SetActive(false);
    Play(0.2);
    EXPECT_FALSE(twin->GetMirrorCamera()) << "a hidden one reflects nothing";
    // The hidden twin may have been the last to set the shared texture. The one that stays has to
    // own it again, since the twin's texture is gone.
    EXPECT_EQ(MaterialOf(mirror->gameObject())->GetTexture("_MainTex"), mirrored->targetTexture())
        << "one that shares the glass does";
    twin->Init();
    quality().mirrorReflectionOn = false;
    Record();
    // The house was loaded for the reflection, so it is destroyed together with the camera, and
    // the material changes to the shader without a reflection.
    EXPECT_FALSE(mirrored || lowHouse);
    EXPECT_TRUE(MaterialOf(mirror->gameObject())->shader()->NameEndsWith("SceneMirror"));

    // The kind is changed while no camera exists, so the next one is set up for water. It sees the
    // layers 14 and 20, and 14 is the one the low house was on.
    mirror->theType = Mirror::MirrorRender::reflType::waterRefl;
    quality().mirrorReflectionOn = true;
    Play(0.2);
    EXPECT_EQ(mirror->GetMirrorCamera()->cullingMask.value, 1 << 14 | 1 << 20);
    const Ref<Material> pool = MaterialOf(mirror->gameObject());
    EXPECT_EQ(NameOf(pool->GetTexture("_MainTex")), "_MirrorRenderer");
    mirror->RefreshRender();
    EXPECT_FALSE(mirror->isRendering() || pool->GetTexture("_MainTex"));
}

TEST_ALONE(Water, FloorsOfOneMaterialReflectEachAboutItsOwnHeight)
{
    quality().mirrorReflectionOn = true;
    const Vector3 eye = camera->transform().position();
    std::vector<Ref<Renderer>> floors;
    // Places are relative to the eye: two storeys 1 and 5 below it, a floor 60 away, and a tile at
    // the first one's height that gets no mirror component.
    for (const Vector3 place : {Vector3{0, -1, 3}, Vector3{0, -5, 15}, Vector3{0, -1, 60}, Vector3{2, -1, 3}}) {
        GameObject& cube = Cube(eye + place);
        floors.push_back(cube.GetComponent<Renderer>());
        // The first cube is given its own material again, and the later ones share it.
        floors.back()->SetSharedMaterial(floors.front()->sharedMaterial().Get());
        if (floors.size() < 4) cube.AddComponent<Mirror::MirrorRender>()->theType = Mirror::MirrorRender::reflType::mirrorFloor;
        cube.SetActive(true);
        Play(0.2);
    }
    // Reads the frame that is already recorded, without playing another, so all floors are
    // compared within the same frame.
    const auto pictureOf = [&](size_t floor) {
        const auto draws = device.Draws({.renderer = floors[floor].Get()});
        return draws.empty() ? nullptr : draws[0].values.Texture("_MainTex");
    };
    Record();
    for (const size_t storey : {0, 1})
        EXPECT_EQ(pictureOf(storey),
                  floors[storey]->gameObject().GetComponent<Mirror::MirrorRender>()->GetMirrorCamera()->targetTexture());
    for (const size_t tile : {2, 3})
        EXPECT_EQ(NameOf(pictureOf(tile)), "_MirrorRenderer") << "far ones and plain tiles reflect too";
    quality().mirrorReflectionOn = false;
    Play(0.1);
    Record();
    // The far floor and the plain tile have no camera of their own, so they too have to lose the
    // borrowed picture.
    for (size_t floor = 0; floor < floors.size(); ++floor) EXPECT_FALSE(pictureOf(floor)) << floor;
}

TEST_ALONE(Water, AMirrorInTheInterfaceShowsItsOwnViewOnDemand)
{
    GameObject& floor = Cube({0, 500, 0});
    floor.layer = 9;
    const auto mirror = floor.AddComponent<Mirror::MirrorRender>();
    mirror->theType = Mirror::MirrorRender::reflType::UImirror;
    mirror->theDirection = Mirror::MirrorRender::reflDirection::positiveY;
    const Ref<Camera> viewer = GameObject::Create("Viewer")->AddComponent<Camera>();
    // The viewer doesn't render here; the mirror takes its place and projection from it.
    viewer->SetEnabled(false);
    viewer->transform().SetPosition({0, 502, -3});
    mirror->SetMirrorCamera(viewer.Get());
    mirror->SetUIMirrorResolution(1024, 768);
    floor.SetActive(true);
    // Switching the quality off destroys the mirrored camera. The viewer and the resolution set
    // before have to serve again when a new one is made.
    for (const bool on : {true, false, true}) {
        quality().mirrorReflectionOn = on;
        Play(0.2);
        ASSERT_EQ(static_cast<bool>(mirror->GetMirrorCamera()), on);
    }
    const Camera& mirrored = *mirror->GetMirrorCamera();
    // The plane lies at the floor's own height of 500, so a viewer 2 above it gives a camera 2
    // below. The picture is half as wide as the 1024 asked for.
    EXPECT_EQ(mirrored.transform().position(), (Vector3{0, 498, -3}));
    EXPECT_EQ(mirrored.targetTexture()->width(), 512);
    EXPECT_TRUE(Record({.target = "_MirrorRenderer"}).empty());
    // Draws outside the frame loop. The record isn't cleared in between, so it held no mirror draw
    // before this call.
    mirror->UIMirrorCameraRender();
    EXPECT_FALSE(device.Draws({.target = "_MirrorRenderer"}).empty());

    // Looking straight down, the view runs along the plane's normal, so the forward direction
    // alone can't tell how the picture is turned. A level right axis is unchanged by the mirroring
    // and has to match the viewer's.
    viewer->transform().SetRotation(Quaternion::Euler(90, 30, 0));
    viewer->SetAspect(0.5f);
    Play(0.2);
    EXPECT_EQ(mirrored.aspect(), 0.5f) << "as after a turn of the phone";
    EXPECT_LT(Vector3::Distance(mirrored.transform().right(), viewer->transform().right()), 0.01f) << "from straight above, too";
}

}
