/*
 * Builds small scenes out of effect components, lets frames pass with Play, and compares
 * transforms, property blocks, materials and meshes with figures worked out beforehand. A case
 * runs as one story: later checks start from the state that earlier steps left, so steps can't be
 * reordered freely. Play without an argument is one frame, and with one it is a stretch of
 * seconds. Reuse from a pool is acted out by PooledCopy::Note on the fresh object, then Shelve,
 * then SetActive(true) for the next owner.
 */
#include "core/engine/pooled_copy.h"
#include "effects/components/scene/animation_linker.h"
#include "effects/components/scene/bake_grass_shadow.h"
#include "effects/components/scene/fx_lightbeam.h"
#include "effects/components/scene/lighting_records.h"
#include "effects/components/scene/lightmap_loader_no_stream.h"
#include "effects/components/scene/liquid_wobble.h"
#include "effects/components/scene/manual_cross_fade.h"
#include "effects/components/scene/move_physics.h"
#include "effects/components/scene/pelto_uv_animation.h"
#include "effects/components/scene/prop_dressing.h"
#include "effects/components/scene/random_motion.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/object/member_path.h"
#include "host/particles/particle_renderer.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "support/component_test.h"

using namespace Draxen;

TEST_F(ComponentTest, HangingObjectsLagAndSettle)
{
    const auto root = Add("root"), first = Add("first"), second = Add("second");
    Author<MovePhysics>(*root, [&](MovePhysics& physics) {
        physics.mainRoot = root;
        physics.targetobjs = {first, second};
        physics.offsetList = {{0, -1, 0}, {0, -2, 0}};
        physics.inertia = 100;
    });
    root->transform().SetPosition({4, 0, 0});
    Play();
    EXPECT_EQ(first->transform().position(), (Vector3{4, -1, 0}));
    // The root has jumped by 4. The first object is at once at root plus offset, {4, 0, 0} + {0,
    // -1, 0}, while the second has covered half the way, 2 of 4, after one frame.
    EXPECT_NEAR(second->transform().position().x, 2, 0.001f);
    const auto offRoot = [&] {
        return Vector3::Angle(-second->transform().up(), root->transform().position() - second->transform().position());
    };
    EXPECT_NEAR(offRoot(), 0, 0.1f);
    Play(21);
    EXPECT_EQ(second->transform().position(), (Vector3{4, -2, 0}));
    EXPECT_NEAR(offRoot(), 0, 0.1f) << "it doesn't turn over when it hangs still";
    root->transform().SetPosition({400, 0, 0});
    Play();
    EXPECT_EQ(second->transform().position(), (Vector3{400, -2, 0})) << "put elsewhere, it takes them along";
}

TEST_F(ComponentTest, DressingsCrossFadeInASecond)
{
    Renderer &from = Glowing(), &to = Glowing();
    const auto fade = Add("stage")->AddComponent<ManualCrossFade>();
    fade->prefabRootFrom = &from.gameObject();
    fade->prefabRootTo = &to.gameObject();
    to.EditBlock().SetFloat("_Uoffset", 0.5f);
    fade->StartCrossFade();
    Play(0.24f);
    EXPECT_EQ(from.worldTransformParams.x, 11);
    EXPECT_EQ(to.worldTransformParams.x, 4);
    EXPECT_GT(from.worldTransformParams.z, to.worldTransformParams.z) << "what goes gives way";
    EXPECT_TRUE(to.IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    // 0.24 + 0.8 gives 1.04 seconds, just past the one second that the fade lasts. By then the old
    // dressing is switched off and the keyword is gone from the new one.
    Play(0.8f);
    EXPECT_FALSE(from.gameObject().activeSelf() || to.IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    EXPECT_EQ(from.Block()->GetFloat("_VertexAlpha"), 1) << "its glows are seen when it is shown again";
    EXPECT_EQ(to.Block()->GetFloat("_Uoffset"), 0.5f) << "plants keep their part of the sheet";

    fade->prefabRootFrom = GameObject::Create("nothing to draw");
    fade->StartCrossFade();
    EXPECT_FALSE(to.IsKeywordEnabled("_ALPHATEST_FADE_ON")) << "it would stay invisible";
    DestroyNow(fade->prefabRootFrom.Get());
}

TEST_F(ComponentTest, ALiquidSloshesAndSurvivesAFrameWithoutTime)
{
    Renderer& liquid = Glowing();
    liquid.gameObject().AddComponent<VelmaraLiquidWobble>();
    const auto tank = liquid.gameObject().AddComponent<WaterInTank>();
    tank->upperSurface = liquid.material();
    PooledCopy::Note(liquid.gameObject());
    // Moved before its first frame, so the component has to take 500 as its starting place.
    // Measured from the origin, this would look like a huge push.
    liquid.transform().SetPosition({500, 0, 0});
    Play(0.04f);
    EXPECT_LT(liquid.Block()->GetFloat("_Swing"), 0.1f) << "it has always stood there";
    liquid.transform().SetPosition({501, 0, 0});
    // A frame of zero seconds right after a move of 1 unit: a speed got by dividing by the frame
    // time would be infinite. The bounds below also catch NaN, for which both greater and less are
    // false.
    FrameLoop::Step(0);
    Play(0.2f);
    for (const float wobble : {liquid.Block()->GetFloat("_WobbleX"), liquid.material()->GetFloat("_WobbleX")}) {
        EXPECT_GT(std::abs(wobble), 0.001f);
        EXPECT_LT(std::abs(wobble), 0.03f);
    }
    Play(5);
    EXPECT_NEAR(liquid.Block()->GetFloat("_Wave"), 100, 0.1f);
    // It goes from 501 to 0 while inactive. The remembered position has to be renewed when it is
    // shown, or the wave would leave its resting value of 100.
    liquid.gameObject().SetActive(false);
    liquid.transform().SetPosition({});
    liquid.gameObject().SetActive(true);
    Play(0.04f);
    EXPECT_NEAR(liquid.Block()->GetFloat("_Wave"), 100, 0.1f) << "nor does it feel what moved it while it was hidden";
    liquid.transform().SetPosition({9, 0, 0});
    Play();
    ASSERT_TRUE(PooledCopy::Shelve(liquid.gameObject(), nullptr, true));
    liquid.gameObject().SetActive(true);
    Play();
    EXPECT_GT(liquid.Block()->GetFloat("_Wave"), 150) << "it begins agitated for its next owner, too";
    EXPECT_EQ(liquid.material()->GetFloat("_WobbleX"), 0) << "who hasn't moved it yet";
}

TEST_F(ComponentTest, PropsScrollRockAndTakeTheirValues)
{
    Renderer& prop = Glowing();
    const auto scrolling = prop.gameObject().AddComponent<PeltoUvAnimation>();
    scrolling->fScrollSpeedX = 0.5f;
    prop.SetSharedMaterial(New<Material>(*prop.sharedMaterial()).Get());  // as a model does with what it shows
    prop.gameObject().AddComponent<GrassUVoffset>()->uvOffset = 3;
    prop.gameObject().AddComponent<TreeShadow>()->attachShadowMask = 0.25f;
    prop.gameObject().AddComponent<RandomWaveThings>();
    PooledCopy::Note(prop.gameObject());
    float lowest = 0, highest = 0;
    // An offset of 5 at 0.5 a second takes 10 seconds, so the 500 frames last 0.02 seconds each.
    // The angle goes through DeltaAngle because Euler angles may be given as 350 where -10 is
    // meant.
    for (int i = 0; i < 500; ++i, Play()) {
        const float angle = Mathx::DeltaAngle(0, prop.transform().eulerAngles().x);
        lowest = std::min(lowest, angle), highest = std::max(highest, angle);
    }
    EXPECT_NEAR(lowest, -10, 0.2f);
    EXPECT_NEAR(highest, 10, 0.2f);
    EXPECT_NEAR(prop.sharedMaterial()->GetTextureOffset("_MainTex").x, 5, 0.03f);
    const Ref<Material> content = New<Material>(*prop.sharedMaterial());
    // Marked as an asset, the material may be in use by others. The scroller has to go on with a
    // copy of its own: 0.2 seconds add 0.1, so the shown offset goes to about 5.1 while content
    // stays at 5.
    content->isAsset = true;
    prop.SetSharedMaterial(content.Get());
    Play(0.2);
    EXPECT_GT(prop.sharedMaterial()->GetTextureOffset("_MainTex").x, 5.05f);
    EXPECT_NEAR(content->GetTextureOffset("_MainTex").x, 5, 0.03f) << "others show it, too";
    scrolling->SetIsEnable(false);
    Play();
    EXPECT_FALSE(scrolling->enabled());
    scrolling->SetIsEnable(true);
    EXPECT_TRUE(scrolling->enabled());
    EXPECT_EQ(prop.Block()->GetFloat("_Voffset"), 0.5f);
    EXPECT_EQ(prop.Block()->GetFloat("_Shadow"), 0.25f);
    ASSERT_TRUE(PooledCopy::Shelve(prop.gameObject(), nullptr, true));
    prop.transform().SetEulerAngles({0, 90, 0});
    prop.gameObject().SetActive(true);
    Play();
    EXPECT_EQ(prop.Block()->GetFloat("_Voffset"), 0.5f) << "also for its next owner";
    EXPECT_NEAR(prop.transform().eulerAngles().y, 90, 0.1f) << "who has turned it";

    const auto cloud = Add("cloud");
    cloud->AddComponent<ParticleRenderer>()->SetSharedMaterial(prop.material().Get());
    cloud->AddComponent<CloudDissolve>()->Pos = {-1, 0, 1};
    Play();
    // Pos is mapped from -1..1 to 0..1 by (p + 1) / 2: -1 gives 0, 0 gives 0.5 and 1 gives 1.
    EXPECT_EQ(prop.material()->GetVector("_Target"), (Vector4{0, 0.5f, 1, 0}));

    const auto grass = prop.gameObject().AddComponent<BakeGrassShadow>();
    grass->SetPacked(BakeGrassShadow::Pack(1, -1, 0.5f, 0, Color::White));
    EXPECT_NEAR(grass->attachShadowMaskDay, 0.99f, 1 / 256.0f);
    EXPECT_EQ(grass->attachShadowMaskNight, 0);
    grass->ApplyShadow();
    EXPECT_NEAR(prop.Block()->GetVector("_Shadow").z, 32768.5f, 1);
}

TEST_F(ComponentTest, ALinkerPlaysItsClipsInTurn)
{
    const auto linker = Add("door")->AddComponent<AnimationLinker>();
    const auto player = linker->gameObject().AddComponent<ClipPlayer>();
    for (const char* name : {"open", "close"}) {
        const auto clip = New<AnimationClip>();
        clip->name = name;
        clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1));
        player->AddClip(clip.Get(), name);
    }
    linker->Play();
    Play(1.2f);
    EXPECT_TRUE(player->IsPlaying("close"));
    linker->Stop();
    EXPECT_FALSE(player->IsPlaying());

    linker->autoPlay = true;
    PooledCopy::Note(linker->gameObject());
    for (const char* owner : {"first", "next"}) {
        // Shelving comes first in the loop, so even the first owner gets a copy that was switched
        // back on. autoPlay has to start "open" at that moment, without a frame in between, and
        // then leave the owner's own choice alone.
        PooledCopy::Shelve(linker->gameObject(), nullptr, true);
        linker->gameObject().SetActive(true);
        EXPECT_TRUE(player->IsPlaying("open")) << owner;
        player->Play("close");
        Play(0.5f);
        EXPECT_TRUE(player->IsPlaying("close")) << "as " << owner << " has chosen";
    }
}

TEST_F(ComponentTest, LightmapsFollowTheModeThatWasSetWhileDisabled)
{
    Renderer &lit = Glowing(), &unlit = Glowing();
    const auto loader = Add("light")->AddComponent<Utility::LightmapLoaderNoStream>();
    loader->SetLightmapMode(LightmapMode::Night);
    EXPECT_EQ(log.Take("only allowed to change lightmap mode"), 1);
    loader->SetEnabled(false);
    loader->SetLightmapMode(LightmapMode::Night);
    loader->lightmapsSecondary = {"night"};
    loader->renderers = {&lit, &unlit};
    // The first entry points at index 0, which exists. The second points at index 1 while
    // lightmapsSecondary holds one name, so its renderer ends up with -1. The third has no
    // renderer to go with and must be passed over.
    loader->parameters = {{0, {}, {1, 2, 3, 4}}, {1, {}, {}}, {}};
    loader->SetLightMap();
    EXPECT_EQ(lit.lightmapColorDir, (Vector4{2, 2, 0, 4}));
    EXPECT_EQ(unlit.lightmapIndex, -1);

    const auto night = Add("night");
    Author<Utility::SceneKeywordEnabler>(*night, [](auto& enabler) { enabler.keyword = "_NIGHT_ON"; });
    const auto nextNight = Add("next night");
    Author<Utility::SceneKeywordEnabler>(*nextNight, [](auto& enabler) { enabler.keyword = "_NIGHT_ON"; });
    // Two objects ask for the same keyword. It must stay on until the last of them is switched
    // off, so one leaving can't simply clear it.
    nextNight->SetActive(false);
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_NIGHT_ON"));
    night->SetActive(false);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_NIGHT_ON"));
}

TEST_F(ComponentTest, ABeamHasTwoSidesAndRefusesNoSubdivisions)
{
    const auto filter = Add("beam")->AddComponent<MeshFilter>();
    const auto beam = filter->gameObject().AddComponent<VELMARA::FXLightbeam>();
    beam->Settings = New<VELMARA::FXLightbeamSettings>();
    beam->GenerateBeam();
    beam->Settings->Subdivisions = 0;
    EXPECT_THROW(beam->GenerateBeam(), std::out_of_range);

    const Ref<Mesh> mesh = filter->sharedMesh;
    // Two sides of 182 vertices: 26 columns, one more than 25 subdivisions, of 7 vertices each. A
    // side has 25 * 6 quads of 6 indices, 900, so both have 1800. The refused call above must have
    // left this mesh in place.
    ASSERT_EQ(mesh->vertexCount(), 364);
    EXPECT_EQ(mesh->AllTriangles().size(), 1800u);
    EXPECT_EQ(mesh->vertices()[6], (Vector3{5, -10, 0}));
    // From vertex 0 to vertex 6 the wall drops by 10 and widens by 4, from radius 1 to 5. {10, 4}
    // is at right angles to {4, -10}, since 40 - 40 is 0.
    EXPECT_EQ(mesh->normals()[0], (Vector3{10, 4, 0}.Normalized()));
    EXPECT_EQ(mesh->normals()[182], -mesh->normals()[0]);
    EXPECT_GT(mesh->tangents()[1].z, 0.98f);
    beam->Settings->Subdivisions = 25;
    TypeOf<VELMARA::FXLightbeam>().Path("RadiusTop").Set(beam.Get(), Value::Of(2.0f));
    const Ref<Mesh> inner = beam->GenerateMesh(true);
    EXPECT_EQ(inner->vertexCount(), 182);
    EXPECT_EQ(inner->vertices()[0], (Vector3{2, 0, 0}));
    DestroyNow(inner.Get());
    const Ref<GameObject> copy = Instantiate(&filter->gameObject());
    // The copy shares the mesh with the first beam. It is looked at before each of the two is
    // destroyed, and may go only after the second.
    for (const auto& shown : {Ref(&filter->gameObject()), copy}) {
        EXPECT_TRUE(mesh) << "a copied beam stays when the first one ends";
        DestroyNow(shown.Get());
        Play();
    }
    EXPECT_FALSE(mesh);
}

TEST_F(ComponentTest, ARendererIsNeverCulledAndTakesItsOrderAndBakedLightIsCopied)
{
    Renderer& prop = Glowing();
    const Ref<Mesh> mesh = prop.gameObject().GetComponent<MeshFilter>()->sharedMesh = New<Mesh>();
    prop.gameObject().AddComponent<BoundingBoxChange>();
    const auto sorting = Author<PeltoSortingSceneObject>(prop.gameObject(), [](auto& order) { order.sortIndex = 7; });
    EXPECT_TRUE(mesh->bounds.Contains({4e6f, 0, 0}));
    EXPECT_EQ(prop.sortingOrder, 7);
    sorting->SetSortingOrder(3);
    EXPECT_EQ(prop.sortingOrder, 3);

    const auto light = New<PortableLightingData>();
    light->data.emplace_back().lightmapColorName = "hall";
    EXPECT_EQ(Instantiate(light.Get())->data.at(0).lightmapColorName, "hall");
}
