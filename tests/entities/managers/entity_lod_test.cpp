/*
 * Checks how models get their levels of detail from their distance to the camera, and how modes,
 * quality and settings alter them. The camera sits on the scene object at the origin and models
 * are placed along z, so z is the distance and a negative one lies behind. A test adds models,
 * moves them, lets the manager run through its updates and reads the levels from the views. Full
 * fur is shared out separately, as a place the models compete for.
 */
#include "camera/camera_manager.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/managers/entity_lod_manager.h"
#include "host/render/camera.h"
#include "render/quality/quality_manager.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"

#include <gtest/gtest.h>

using namespace Draxen;
using Game::ModelView;

namespace
{

struct EntityLodTest : testing::Test {
    Ref<GameObject> scene = GameObject::Create("scene");
    ScopedManager<Manager::CameraManager> cameras{AppFacade::cameraManager, false};
    ScopedManager<Quality::QualityManager> quality{AppFacade::qualityManager};
    ScopedManager<Manager::EntityLodManager> lods{AppFacade::entityLodMgr};

    EntityLodTest() { Manager::CameraManager::SetWorldCamera(scene->AddComponent<Camera>().Get()); }
    // The models are children of the scene and go with it here, while the managers, being members,
    // still exist.
    ~EntityLodTest() override { DestroyNow(scene.Get()); }

    Ref<ModelView> Add(LODType type, float distance, bool hasFur = false)
    {
        const Ref<ModelView> model = GameObject::Create("model")->AddComponent<ModelView>();
        model->transform().SetParent(&scene->transform());
        model->modelRoot = &model->transform();
        model->lodView = Make<Game::LODView>();
        model->shaderView = Make<Game::ShaderView>();
        model->shaderView->furRenderers.resize(hasFur);
        // The position is set before registering, because registration already ranks the fur: one
        // test reads the fur levels without any update between.
        model->transform().SetPosition({0, 0, distance});
        lods->RegisterEntity(model.Get(), type);
        return model;
    }
    void Cycle()
    {
        // An update may visit just a share of the models, so several long ones make sure that the
        // moved model has had its turn.
        for (int i = 0; i < 5; ++i) lods.Update(1);
    }
    /// Body, mount, weapon and decoration, with "c" when the decorations are culled.
    std::string LevelsAt(const Ref<ModelView>& model, float distance)
    {
        model->transform().SetPosition({0, 0, distance});
        Cycle();
        const Game::LODView& view = *model->lodView;
        std::string text;
        for (LODLevel level : {view.lodLevel, view.rideFlyLodLevel, view.weaponLodLevel, view.decorationLodLevel})
            text += std::to_string(int(level));
        return text + (view.decorationCulled ? "c" : "");
    }
};

}

TEST_F(EntityLodTest, LevelsFollowTheDistanceWithHysteresis)
{
    const auto me = Add(LODType::MainPlayer, 1);
    // The steps build on one another, as a level depends on the one before. Near 6 the body stays
    // at 0 at 6.05, turns to 1 at 6.2 and keeps 1 at 5.95. Near 20 it likewise stays at 1 at
    // 20.05, turns to 2 at 21 and keeps 2 at 19.95.
    const std::pair<float, const char*> walk[] = {{6.05f, "0000"},  {6.2f, "1100"}, {5.95f, "1100"},  {10.2f, "1101"},
                                                  {20.05f, "1111"}, {21, "2211"},   {19.95f, "2211"}, {5, "0000"}};
    for (const auto& [distance, levels] : walk) EXPECT_EQ(LevelsAt(me, distance), levels) << distance;

    const auto npc = Add(LODType::Npc, 1);
    EXPECT_EQ(LevelsAt(npc, 16), "2211c");
    lods->SetModelRadius(npc.Get(), 3);
    // At the same distance the larger radius lowers the body from 2 to 1 and brings the
    // decorations back.
    EXPECT_EQ(LevelsAt(npc, 16), "1211");
}

TEST_F(EntityLodTest, ModesAndQualityChangeTheDistances)
{
    const auto me = Add(LODType::MainPlayer, 1), npc = Add(LODType::Npc, 1);
    lods->EnterHighLODMode();
    EXPECT_EQ(LevelsAt(npc, 7), "0000");
    EXPECT_EQ(LevelsAt(npc, 22), "1111c");
    lods->ExitHighLODMode();

    lods->SetNearMode(me.Get(), true);
    EXPECT_EQ(LevelsAt(me, 50), "0000");
    lods->EnterLodActive(false);
    EXPECT_EQ(LevelsAt(npc, 50), "0000");
    lods->ExitLodActive();

    quality->current = Make<Quality::CustomDetailQuality>();
    quality->current->charMeshTex.specialNpcLod2Distance = 60;
    // The body stays at 1 at distance 50 because level 2 now begins at 60; the decorations are
    // still culled.
    quality->OnApplyCharacterLodDistance();
    EXPECT_EQ(LevelsAt(npc, 50), "1211c");
}

TEST_F(EntityLodTest, ARestartEndsTheModes)
{
    const auto me = Add(LODType::MainPlayer, 1), npc = Add(LODType::Npc, 1);
    lods->EnterHighLODMode();
    lods->EnterLodActive(false);
    lods->SetNearMode(me.Get(), true);
    // The models are not registered again afterwards, yet both still get levels: the restart ends
    // the modes but keeps the models.
    lods->Destroy();
    lods->Init();
    EXPECT_EQ(LevelsAt(npc, 16), "2211c");
    EXPECT_EQ(LevelsAt(me, 21), "2211");
}

TEST_F(EntityLodTest, EachModelIsVisitedOnceInACycleWhileOthersGo)
{
    std::vector<Ref<ModelView>> models;
    int switched = 0;
    for (int i = 0; i < 200; ++i) models.push_back(Add(LODType::Npc, 1));
    for (const auto& model : models) {
        model->transform().SetPosition({0, 0, 30});
        model->lodView->lodSwitchAction = [&, model](bool) {
            // Models leave from within their own visit, by turns unregistered first or simply
            // destroyed, so the manager has to cope with both while it walks its buckets.
            if (++switched % 2) lods->UnregisterEntity(model.Get());
            DestroyNow(&model->gameObject());
        };
    }
    lods.Update(1 / 30.0f);  // 7 of 100 buckets
    EXPECT_LT(switched, 40);
    // Fifteen frames of 7 buckets make 105, enough for all 100. A total of exactly 200 means that
    // no model was skipped or visited twice.
    for (int frame = 1; frame < 15; ++frame) lods.Update(1 / 30.0f);
    EXPECT_EQ(switched, 200);
    Cycle();
}

TEST_F(EntityLodTest, ACameraJumpRefreshesWhatIsNearAndInFront)
{
    std::vector<float> refreshed;
    for (const float distance : {8.0f, -8.0f, 12.0f}) {
        const auto model = Add(LODType::MainPlayer, 1);
        model->transform().SetPosition({0, 0, distance});
        // No update runs after the models are moved, so only the jump can call this. A refresh
        // without synchronous loading would show up as 0 instead of its distance.
        model->lodView->lodSwitchAction = [&, distance](bool syncLoad) { refreshed.push_back(syncLoad ? distance : 0); };
    }
    cameras->InvokeCameraJumpEvent();
    EXPECT_EQ(refreshed, std::vector<float>{8});
}

TEST_F(EntityLodTest, FullFurGoesToTheClearlyNearest)
{
    const auto first = Add(LODType::Npc, 5, true), second = Add(LODType::Npc, 4.6f, true);
    const auto fur = [&] { return std::pair(int(first->shaderView->furMaterialLod), int(second->shaderView->furMaterialLod)); };
    EXPECT_EQ(fur(), std::pair(0, 1));
    // A lead of 0.4, at 4.6 against 5, was not enough to take the full fur over; 0.6 is. The
    // margin keeps two models at like distances from swapping it back and forth.
    LevelsAt(second, 4.4f);
    EXPECT_EQ(fur(), std::pair(1, 0));
    LevelsAt(second, 16);
    Cycle();
    EXPECT_EQ(fur(), std::pair(0, 2));

    // It comes near without its fur, and puts it on again.
    DestroyNow(&first->gameObject());
    const auto worn = std::exchange(second->shaderView->furRenderers, {});
    LevelsAt(second, 4);
    second->shaderView->furRenderers = worn;
    Cycle();
    EXPECT_EQ(int(second->shaderView->furMaterialLod), 0);
}

TEST_F(EntityLodTest, FullFurStaysWithinItsBudget)
{
    const auto first = Add(LODType::Npc, 5, true), second = Add(LODType::Npc, 5, true);
    const auto fur = [&] { return std::pair(int(first->shaderView->furMaterialLod), int(second->shaderView->furMaterialLod)); };
    lods->EnterLodActive(false);
    Cycle();
    EXPECT_EQ(fur(), std::pair(0, 0));
    lods->ExitLodActive();
    Cycle();
    // Both stand at 5, so it is left open which one gets level 0 and which level 1; the sum holds
    // either way.
    EXPECT_EQ(fur().first + fur().second, 1);

    const auto before = fur();
    const auto bald = Add(LODType::Npc, 20);
    // The bald model is now by far the nearest, but without fur it must not take the place from
    // the other two.
    bald->transform().SetPosition({0, 0, 1});
    lods->RefreshEntityLod(bald.Get(), false);
    EXPECT_EQ(fur(), before);
}

TEST_F(EntityLodTest, SettingsNameTheVariants)
{
    LoadedContent content;
    EXPECT_EQ(lods->GetLODAssetName(LODType::Npc, "body"), "body");
    content.Write("adapter/prefabs/lodsettings.asset", R"("type": "Draxen.Manager.LODSettings",
        "lodList": ["body"], "lodHDList": ["hair"], "itemLodList": [{"accessory": 2, "key": "hat"}],
        "colliders": [{"key": "body", "mesh": "box"}],
        "bodyRadiusList": [{"key": "whale", "radius": 2}, {"key": "whale", "radius": 9}])");
    lods->LoadLodSettings();

    EXPECT_EQ(lods->GetLODAssetName(LODType::Npc, "body"), "body_lod");
    EXPECT_EQ(lods->GetLODAssetName(LODType::NoLod, "body"), "body");
    EXPECT_EQ(lods->GetLODAssetName(LODType::HDLod, "hair"), "hair_lodhd");
    EXPECT_EQ(lods->GetLODAssetName(LODType::Npc, true, 0, "body"), "body_lod");
    EXPECT_EQ(lods->GetLODAssetName(LODType::Npc, true, 2, "hat"), "hat_lod");
    EXPECT_EQ(lods->GetLODAssetName(LODType::Npc, true, 3, "hat"), "hat");
    // The key is listed twice, and the later entry counts.
    EXPECT_EQ(lods->GetBodyRadius("whale"), 9);
    EXPECT_TRUE(lods->GetColliderMesh("body") && !lods->GetColliderMesh("hat"));
}
