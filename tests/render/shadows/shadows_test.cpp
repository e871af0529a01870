/*
 * Tests character shadows and the cascaded static shadow map in a small scene built in code: flat
 * ground, one slanting light, a camera 20 away, and cubes for characters. ShadowTest registers
 * models with the sort manager and the shadow manager, steps both after each frame, and reads
 * which kind of shadow every model ended up with. CascadeTest adds named props and reads from the
 * recording device which of them an update drew. The managers live as members of the fixture and
 * depend on one another, so the order of setup, updates and declarations matters.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/const/res_const.h"
#include "character/lighting/light_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/instance_sort_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/colliders_2d.h"
#include "host/physics/collision_scene.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "movement/areas/area_component.h"
#include "render/shadows/cascade_shadow_manager.h"
#include "render/shadows/shadow_manager.h"
#include "support/allocations.h"
#include "support/render_test.h"

using namespace Draxen;
using namespace Draxen::Manager;

class ShadowTest : public RenderTest
{
protected:
    ShadowTest()
    {
        Write(ResShadowConst::CUBE_MESH, R"("type": "Host.Mesh")");
        // The files name just a type, so the shader is set on the loaded material, which the cache
        // is expected to hand out again later.
        for (const char* path : {ResShadowConst::LOW_SHADOW_MATERIAL, ResShadowConst::SHADOW_MAP_MATERIAL}) {
            Write(path, R"("type": "Host.Material")");
            content.res->LoadAsset<Material>(path, -1)->SetShader(Shader::Find("Velmara Shaders/Util/ShadowReceiver").Get());
        }
        // Ids 1 to 9 share the data of id 1. Between camera distances 10 and 30 the shadow's size
        // goes from 1 to 3, so the camera at 20 gives 1 + (20 - 10) / (30 - 10) * 2 = 2.
        Write("Adapter/Prefabs/NPCData.asset",
              R"("type": "Draxen.NPC.NPCData", "physicMapperArray": [{"minPhsyicID": 1, "maxPhsyicID": 9, "realPhysicID": 1}])");
        Write("Adapter/Prefabs/Character/CharacterShadowData.asset",
              R"("type": "Draxen.Game.CharacterShadowData", "shadowDataArray": [
            {"physicId": 1, "farClipPlane": 3, "closetCameraDis": 10, "farCameraDis": 30, "closetSize": 1, "farSize": 3}])");
        lights->target = GameObject::Create("sun")->AddComponent<Light>();
        // Falls at 45 degrees towards +x, so a shadow on flat ground reaches as far as its caster
        // is high.
        lights->target->customShadowDirection = Vector3{1, -1, 0}.Normalized();
        camera->transform().SetPosition({0, 0, -20});
        me->positionAgent = me->transform;
        me->transform->SetPosition({0, 1, 0});
        entities->RegisterMainPlayer(me.Get());

        // A cube 1 high centred at -0.5 has its top at y = 0, the level that the heights in the
        // tests refer to.
        const Ref<Renderer> ground = Cube({0, -0.5f, 0}, "ground");
        ground->transform().SetLocalScale({90, 1, 90});
        ground->gameObject().layer = LayerDefine::LAYER_GROUND;
        CollisionScene::SyncPlacements();
    }

    /// A character of 1 x 2 x 1 m who stands `id` - 1 metres from the first, the main player.
    Ref<Renderer> AddModel(int id, float y = 0)
    {
        // The body is 2 high, so its centre lies 1 above y, which is where the feet are.
        const Ref<Renderer> body = Cube({static_cast<float>(id - 1), y + 1, 0});
        body->transform().SetLocalScale({1, 2, 1});
        // Records the latest answer and how often it came, so a test can also notice repeated
        // calls.
        shadows->RegisteShadowModel(id, &body->transform(), [this, id](bool on) { casts[id] = on, ++calls[id]; });
        shadows->AddModelRenderer(id, body.Get());
        sorter->RegistSortData(id, &body->transform());
        sorter->SetMainPlayerInstanceId(1);
        return body;
    }
    void SetQuality(int limit, bool decals)
    {
        // The manager is told last, after both the config and the settings have their new values.
        content.run.Start();
        AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL);
        AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL, true);
        settings.shadowCastingOnEntityLimit = limit;
        settings.useShadowMapDecalPlane = decals;
        quality->OnShadowQualityChanged();
    }
    void Frames(int count)
    {
        // The sorter goes before the shadows, so the order of distance is that of the same frame.
        for (int i = 0; i < count; ++i) Frame(), sorter.Update(FRAME), shadows.Update(FRAME);
    }
    /// For each model: casts, has a box, has a blob, or none.
    std::string Kinds(int count)
    {
        std::string kinds;
        for (int id = 1; id <= count; ++id) {
            // The first match wins, so a model with both a box and a cast shows as B. Ids 1 to
            // count must be registered, since the result is used without a check.
            const ShadowReceiverData& model = *shadows->FindModel(id);
            kinds += model.box ? 'B' : model.blob ? 'o' : casts[id] ? 'c' : '-';
        }
        return kinds;
    }

    // Refers into the record that was current at construction, so tests change that record in
    // place and then report the change. Replacing the record would leave this reference behind.
    Quality::SetResolutionShadow& settings = quality->current->resolutionShadow;
    // Declared before the shadow manager and so destroyed after it, because the callbacks
    // registered there write into both maps.
    std::map<int, bool> casts;
    std::map<int, int> calls;
    ScopedManager<LightSystem::LightManager> lights{AppFacade::lightManager, false};
    ScopedManager<EntityManager> entities{AppFacade::entityManager, false};
    Held<Entites::EntityMainPlayer> me = Make<Entites::EntityMainPlayer>(GameObject::Create("me").Get());
    ScopedManager<InstanceSortManager> sorter{AppFacade::instanceSortManager};
    ScopedManager<ShadowManager> shadows{AppFacade::shadowManager};
    ScopedManager<CascadeShadowManager> cascades{AppFacade::cascadeShadowManager};
};

TEST_ALONE(ShadowTest, TheNearestCastUpToTheLimit)
{
    SetQuality(2, false);
    // Model 3 stands 1.5 below the others.
    for (int id = 1; id <= 4; ++id) AddModel(id, id == 3 ? -1.5f : 0);
    Frames(20);
    EXPECT_EQ(Kinds(4), "ccoo");
    shadows->SetForceRealTimeShadow(4, true, true);
    std::vector<Ref<Area::AreaComponent>> decks;
    // The models stand at x = 0 to 3, within the first deck's radius of 9; the second deck at 99
    // reaches none of them.
    for (const float x : {0.0f, 99.0f}) {
        const Ref<GameObject> deck = GameObject::Create("deck");
        deck->transform().SetPosition({x, 0, 0});
        deck->AddComponent<CircleCollider2D>()->radius = 9;
        decks.push_back(deck->AddComponent<Area::HorizontalShadowCastArea>());
    }
    for (const auto& deck : decks) deck->CommonUpdate();
    DestroyNow(&decks[1]->gameObject());  // a distant one is unloaded
    Frames(3);
    // 1 and 2 cast as the nearest, 4 because it is forced, and 3 has lost its blob. Unloading the
    // far deck must not undo what the near one does.
    EXPECT_EQ(Kinds(4), "cc-c");

    // With one place left, 2 loses its shadow and gets no blob instead, while the forced 4 casts
    // beyond the limit.
    settings.shadowCastingOnEntityLimit = 1;
    settings.lowShadowQuality = Quality::LowShadowQuality::NO;
    quality->OnShadowQualityChanged();
    calls.clear();
    Frames(9);
    EXPECT_EQ(Kinds(4), "c--c");
    EXPECT_EQ(calls[2], 1) << "told once that it has lost its shadow";
    shadows->ClearAllCache();
    // Clearing must also tell the model that it casts no longer, not merely forget it.
    EXPECT_FALSE(shadows->FindModel(1) || casts[1]);
}

TEST_ALONE(ShadowTest, ReceiversAreMadeFourAFrameAndLieOnTheGround)
{
    SetQuality(4, true);
    std::vector<Ref<Renderer>> bodies;
    for (int id = 1; id <= 5; ++id) bodies.push_back(AddModel(id));
    shadows->SetModelRadius(5, 3);
    // Hidden before any receiver exists, so the test shows that a box is still made for it but not
    // shown.
    bodies[2]->SetEnabled(false);
    AddModel(6, 9);
    while (!shadows->FindModel(1)->box && Time::frameCount < 50) Frames(1);
    // Taken in the first frame that gives model 1 its box. The fifth is over the limit and due a
    // blob, but four receivers have been made already, so it has to wait.
    EXPECT_EQ(Kinds(5), "BBBB-");
    Frames(20);

    EXPECT_FALSE(shadows->FindModel(3)->box.IsActive()) << "nobody sees that model";
    EXPECT_FALSE(shadows->FindModel(6)->blob.IsActive()) << "that one is in the air";

    // This reference and the blob's transform below are used to the end, so the updates must
    // change these objects in place.
    const ShadowReceiverData& player = *shadows->FindModel(1);
    EXPECT_LT(Vector3::Distance(player.box.renderer->transform().position(), {2.5f, 1, 0}), 1e-3f);
    EXPECT_LT(Vector3::Distance(player.box.renderer->transform().localScale(), {std::sqrt(2.0f), 4, 6}), 1e-3f);
    const Transform& blob = shadows->FindModel(5)->blob.renderer->transform();
    // With its thickness of 0.75 it reaches up to -0.15 + 0.375 = 0.225, so it cuts through the
    // ground's surface at 0.
    EXPECT_NEAR(blob.position().y, -0.15f, 1e-3f);
    EXPECT_EQ(blob.localScale(), (Vector3{2, 0.75f, 2}));
    // Radius 5 instead of 3 widens x and z from 2 to 3; the thickness stays.
    shadows->SetModelRadius(5, 5);
    Frames(15);
    EXPECT_EQ(blob.localScale(), (Vector3{3, 0.75f, 3})) << "it has grown where it stands";
    settings.lowShadowQuality = Quality::LowShadowQuality::PLANE;
    quality->OnShadowQualityChanged();
    Frames(15);
    EXPECT_NEAR(blob.position().y, 0.07f, 1e-3f) << "this kind would be hidden below the ground";
    const Vector3 alongSlope = blob.forward();
    // The body stood at x = 4, z = 0 looking along +z, two metres from (4, 2). Now it stands at
    // (6, 2) and looks along -x, again two metres from that point.
    bodies[4]->transform().SetEulerAngles({0, -90, 0});
    bodies[4]->transform().Translate({2, 0, 2}, Space::World);  // around a point two metres ahead of him
    Frames(15);
    EXPECT_LT(Vector3::Distance(blob.forward(), alongSlope), 1e-3f) << "it lies on the ground, whichever way its owner looks";
    shadows->SetShadowStrength(1, 0.4f);
    EXPECT_EQ(player.box.renderer->Block()->GetColor("_MainColor").a, 0.4f);

    // Gives the updates a moved model to follow, so that the count isn't taken from idle frames.
    bodies[1]->transform().Translate({0.2f, 0, 0});
    const Allocations allocations;
    // Advances the frame number by hand, since a whole Frame would add work that is not the shadow
    // manager's to the count.
    for (int i = 0; i < 15; ++i) ++Time::frameCount, shadows.Update(FRAME);
    EXPECT_EQ(allocations.count(), 0u);

    bodies[0]->transform().SetPosition({0, 11.5f, 0});
    Frames(1);
    EXPECT_FALSE(player.box.IsActive() || casts[1]) << "too high above the ground";
}

TEST_ALONE(ShadowTest, OneCharacterGetsAShadowMapOfItsOwn)
{
    settings.characterShadowQuality = Quality::CharacterShadowQualityLevel::EXTRA_MAP;
    settings.extraShadowMapResolution = Quality::ShadowQualityLevel::LEVEL_5_128;
    const Ref<Renderer> body = Cube({});
    // A value in the same property block that doesn't belong to the shadows; it has to outlast
    // everything below.
    body->EditBlock().SetFloat("_Burn", 1);
    // The physics id 5 falls into the range 1 to 9, so the data of id 1 applies.
    ShadowManager::InitCharacterCustomShadow(7, {body}, &body->transform(), 5, true);
    Frames(1);
    const Ref<Camera> caster = GameObject::Find("CharacterShadowCasterGO")->GetComponent<Camera>();
    // Halfway between the distances 10 and 30, and so halfway between the sizes 1 and 3.
    EXPECT_FLOAT_EQ(caster->orthographicSize, 2);
    EXPECT_EQ(ShaderGlobals::GetTexture("_CustomShadowTex")->width(), 128);
    // The body stands at the origin, which must land in the middle of the map.
    EXPECT_LT(Vector2::Distance(ShaderGlobals::GetMatrix("_CustomShadowMatrix").TransformPoint({}).XY(), {0.5f, 0.5f}), 1e-4f);
    EXPECT_EQ(body->Block()->GetInt("_SoftShadowType"), 4);
    EXPECT_EQ(body->Block()->GetInt("_Burn"), 1) << "an effect's own value";

    const Ref<Renderer> hat = Cube({});
    // The same id with a longer list brings the running shadow up to date, so the hat joins
    // without a restart.
    ShadowManager::InitCharacterCustomShadow(7, {body, hat}, &body->transform(), 5, true);
    Frames(1);
    EXPECT_EQ(hat->Block()->GetInt("_SoftShadowType"), 4) << "put on meanwhile";

    // Id 8 names the same target but no renderers. Ending it must not take away the shadow that
    // still belongs to 7.
    ShadowManager::InitCharacterCustomShadow(8, {}, &body->transform(), 5, true);
    ShadowManager::EndCustomShadowOf(8);
    Frames(1);
    EXPECT_TRUE(caster) << "the same target keeps its caster, and its id";
    ShadowManager::EndCustomShadowOf(7);
    Frames(1);
    // The caster is destroyed and the borrowed textures are handed back.
    EXPECT_FALSE(caster || RenderTexture::lentCount());
    // Block can be null, and the fallback of 0 then fails the check instead of crashing the test.
    EXPECT_EQ(body->Block() ? body->Block()->GetInt("_Burn") : 0, 1);
    body->EditBlock().RemoveNumbers("_Burn");
    // With the effect's value removed the block is gone, which proves that the shadow had taken
    // its own numbers out before.
    EXPECT_FALSE(body->Block());
    EXPECT_EQ(ShaderGlobals::GetInt("_SoftShadowType"), -1);
}

TEST_ALONE(ShadowTest, ScriptsForbidShadowsAndTheirSoftness)
{
    SetQuality(2, true);
    for (int id = 1; id <= 3; ++id) AddModel(id);
    Frames(20);
    EXPECT_EQ(Kinds(3), "BBo");
    shadows->SetRealTimeShadowEnable(1, false);
    shadows->SetForbidUseShadowMapPlane(true);
    Frames(20);
    // Model 1 may not cast and falls back to a blob, which frees its place for 3. Without decals
    // the two others cast directly instead of getting boxes.
    EXPECT_EQ(Kinds(3), "occ");

    const Ref<Material> decal = content.res->LoadAsset<Material>(ResShadowConst::SHADOW_MAP_MATERIAL, -1);
    EXPECT_TRUE(decal->IsKeywordEnabled("_NORMALCLIP_ON"));
    shadows->SetShadowMapDecalNormalClip(false);
    EXPECT_FALSE(decal->IsKeywordEnabled("_NORMALCLIP_ON"));
    shadows->DisableSoftShadow(true);
    ShadowManager::SetNotCustomSoftShadowSampleByLevel(false);
    EXPECT_EQ(ShaderGlobals::GetInt("_SoftShadowType"), -3);

    // A restart must forget what scripts forbade. The material is a shared asset that survives it,
    // so its keyword has to be put back explicitly.
    shadows->Destroy();
    shadows->Init();
    quality->OnShadowQualityChanged();
    ShadowManager::SetNotCustomSoftShadowSampleByLevel(false);
    EXPECT_TRUE(decal->IsKeywordEnabled("_NORMALCLIP_ON") && ShadowManager::GetUseShadowMapDecalPlane());
    EXPECT_NE(ShaderGlobals::GetInt("_SoftShadowType"), -3) << "the next session's scripts have forbidden nothing";
}

// Five props stand at the origin and differ by name, so the drawn text shows both the selection
// and the order.
class CascadeTest : public ShadowTest
{
protected:
    CascadeTest()
    {
        cascades->SetShadowDistance(100);
        cascades->UpdateMainLightDir();
        // Asks for 3 cascades of a 64 wide map; the first test finds 2 in use, so the valid levels
        // are 0 and 1.
        cascades->OpenCascadeShadow(3, 64);
        cascades->SetRenderSetting(2, 1, 1);
        // The names are drawn in the order of adding. props keeps the references, so a test can
        // change or destroy one by its index.
        for (const char* name : {"a", "b", "c", "d", "e"}) cascades->AddRenderer(props.emplace_back(Cube({}, name)).Get());
    }
    /// The names of what is drawn meanwhile.
    template <class F>
    std::string DrawnBy(F&& action)
    {
        // Starts the recording anew, so draws from before the action are not included.
        device.Begin();
        action();
        std::string names;
        for (const DrawRecord& draw : device.Draws({.target = "StaticShadowMap"})) names += draw.rendererName;
        return names;
    }
    std::string Drawn()
    {
        // One update, and so one batch at most.
        return DrawnBy([&] { cascades.Update(FRAME); });
    }
    static Vector4 Sphere(int level) { return ShaderGlobals::values().GetVectorArray("_StaticShadowSplitSpheres").at(level); }

    std::vector<Ref<Renderer>> props;
};

TEST_ALONE(CascadeTest, AreDrawnInBatchesAndHiddenWhileHalfDone)
{
    EXPECT_EQ(cascades->GetCurCascadeCount(), 2);
    EXPECT_EQ(props[0]->shadowCastingMode, ShadowCasting::Off);
    cascades->TriggerRenderCascadeShadow({}, 1);
    // Two renderers go into each update: a and b, c and d, then e and the ground. The empty text
    // shows that the work then stops.
    for (const char* batch : {"ab", "cd", "eground", ""}) EXPECT_EQ(Drawn(), batch);
    EXPECT_EQ(ShaderGlobals::GetTexture("_StaticShadowTex")->height(), 32);
    const Matrix4 toAtlas = ShaderGlobals::values().GetMatrixArray("_WorldToStaticShadow")[1];
    // Two tiles of 32 lie side by side in a map of 64 x 32. The centre of the second is at 0.5 +
    // 0.5 / 2 = 0.75 across and 0.5 up.
    EXPECT_LT(Vector2::Distance(toAtlas.TransformPoint({}).XY(), {0.75f, 0.5f}), 1e-4f);

    cascades->TriggerRenderCascadeShadow({1, 0, 0}, 0);
    EXPECT_EQ(Drawn(), "ab");
    // The new centre is set already, but w, the squared radius, stays 0 until the last batch, so
    // nothing samples a half-drawn level.
    EXPECT_EQ(Sphere(0), (Vector4{1, 0, 0, 0}));
    // Removes one that has been drawn already. The next batch must still begin with c, though the
    // list has become shorter.
    cascades->RemoveRenderer(props[0].Get());
    EXPECT_EQ(Drawn(), "cd");
    EXPECT_EQ(Drawn(), "eground");
    // A radius of 10, squared.
    EXPECT_NEAR(Sphere(0).w, 100, 0.01f);
    DestroyNow(&props[3]->gameObject());
    // The object is destroyed, but its entry can still be removed by the pointer, once.
    EXPECT_TRUE(cascades->RemoveRenderer(props[3].Get()));
    EXPECT_FALSE(cascades->RemoveRenderer(props[3].Get()));

    // Without a command buffer the drawing takes another way, on which a disabled renderer is
    // drawn too. Its enabled state and its layer must be as before afterwards.
    cascades->SetIsUseCommandBuffer(false);
    props[1]->SetEnabled(false);
    cascades->TriggerRenderCascadeShadow({}, 0);
    // Both levels are now waiting, and the update serves level 0 first.
    cascades->TriggerRenderCascadeShadow({5, 0, 0}, 1);
    EXPECT_EQ(Drawn(), "bc");
    EXPECT_EQ(Sphere(1).x, 0) << "the larger one shows its old drawing while it waits";
    EXPECT_FALSE(props[1]->enabled() || props[1]->gameObject().layer);

    cascades->ClearAll();
    EXPECT_EQ(props[1]->shadowCastingMode, ShadowCasting::On);
    EXPECT_EQ(Sphere(1), Vector4::Zero);
}

TEST_ALONE(CascadeTest, IgnoreWhatIsOutOfRange)
{
    // A negative count must leave the two cascades as they are, so that 2 and -1 below are both
    // outside the range.
    cascades->SetShadowCascadeCountAndSize(-1, 128);
    cascades->TriggerRenderCascadeShadow({}, 2);
    cascades->TriggerRenderCascadeShadow({}, -1);
    EXPECT_EQ(Drawn(), "");
    cascades->RenderSpecificRender(props[0].Get(), {-1, 1, 4});
    // Of the three levels only 1 exists, so there is one pass and not three.
    EXPECT_EQ(device.lines, Lines{"StaticShadowDepth 0:  > StaticShadowMap 64x32"});

    cascades->SetShadowCascadeCountAndSize(4, 16);
    cascades->SetShadowPercentMeter({5, 10, 20});
    // With a distance of 0 the next call is refused with one message, and the metres 5, 10 and 20
    // stay in force.
    cascades->SetShadowDistance(0);
    cascades->SetShadowPercentMeter({1, 1, 1});
    EXPECT_EQ(log.Take("set it first"), 1);
    cascades->SetShadowDistance(100);
    cascades->TriggerRenderCascadeShadow({}, 2);
    Drawn();
    // The metres add up from level to level: 5 + 10 + 20 = 35, and the sphere holds the square.
    // Had 1, 1, 1 been taken, it would be 9.
    EXPECT_NEAR(Sphere(2).w, 35 * 35, 0.01f);
}

TEST_ALONE(CascadeTest, DrawChosenRenderersAtOnceAndLeaveOthersOut)
{
    cascades->TriggerRenderCascadeShadow({3, 0, 0}, 1);
    // Three updates of two renderers finish the six that are there.
    for (int i = 0; i < 3; ++i) Drawn();
    EXPECT_EQ(cascades->GetShadowCenter(1), (Vector3{3, 0, 0}));

    const Ref<Renderer> tree = Cube({}, "tree");
    EXPECT_EQ(DrawnBy([&] { EXPECT_TRUE(cascades->AddRenderersAndRender(&tree->gameObject(), {1})); }), "tree");
    // Levels 0 and 1 exist and 2 does not, so the prop is drawn twice.
    EXPECT_EQ(DrawnBy([&] { cascades->RendererSpecificGO(&props[0]->gameObject(), {0, 1, 2}); }), "aa");
    cascades->SetEnableRenderCascade(&tree->gameObject(), false);
    for (const bool isShown : {false, true}) {
        props[4]->gameObject().SetActive(isShown);
        cascades->TriggerRenderCascadeShadow({}, 1);
        // A hidden prop is skipped without disturbing the batches before it, and the excluded tree
        // appears in neither round.
        for (const char* batch : {"ab", "cd", isShown ? "eground" : "ground"}) EXPECT_EQ(Drawn(), batch);
    }
    // Excluding the tree did not unregister it, so it can still be removed, and it then gets its
    // own shadow mode back.
    EXPECT_TRUE(cascades->RemoveRenderers(&tree->gameObject()));
    EXPECT_EQ(tree->shadowCastingMode, ShadowCasting::On);

    // Both ways of drawing must clear, and exactly once for each call.
    for (const bool useCommandBuffer : {true, false}) {
        cascades->SetIsUseCommandBuffer(useCommandBuffer);
        const int clears = device.counts.clears;
        cascades->ClearShadow();
        EXPECT_EQ(device.counts.clears, clears + 1);
    }
}

TEST_ALONE(CascadeTest, OpenAnewAfterARestart)
{
    cascades->Destroy();
    // Ending the session gives the props their ordinary shadows back, though nobody removed them
    // one by one.
    EXPECT_EQ(props[0]->shadowCastingMode, ShadowCasting::On);
    cascades->Init();
    cascades->OpenCascadeShadow(4, 64);
    EXPECT_EQ(cascades->GetCurCascadeCount(), 4);
}
