/*
 * Checks that a character dressed from a stored record shows the textures, colours and blend
 * shapes of that record, and gives back what it loaded when it goes. Most tests change a model
 * with ChangeModel, let the loads finish with Settle and Play, and then read the materials of its
 * renderers by property name. A whole model is split by GetPartSkinnedMesh, while one built of
 * parts is reached through its part models. Some tests change loaded assets before they dress a
 * model, and a few call NPCCombineView directly.
 */
#include "character/appearance/npc_combine_view.h"

#include "character/appearance/character_util.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/lod_mesh_info.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/assets/instantiate.h"
#include "host/object/json_fields.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/transform.h"
#include "resources/resources_manager.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;
using NPC::NPCCombineView;

namespace
{

class NpcTest : public ModelTest
{
protected:
    static constexpr int Smith = 20001;

    // Marks an ordinary person as an NPC built of parts, under the ids 20002 and 1. The tests go
    // on to change what they get, as smith and baker are given different ids, so each call has to
    // return a record of its own.
    static Record NpcOfParts()
    {
        const Record record = Person(0, 0);
        record->modelId = 20002;
        record->modelSubId = 1;
        record->hasNpcModelPart = true;
        record->modelInfo->face = 0;
        return record;
    }
    static NPCCombineView::Renderers RenderersOf(const Ref<ModelView>& model) { return model->shaderView->GetRenderer(); }
    static Ref<Material> MaterialOf(const Ref<ModelView>& model, const Ref<SkinnedMeshRenderer>& part, int slot = 0)
    {
        return model->shaderView->GetRuntimeMaterials(part.Get()).at(slot);
    }
    // A texture that isn't set reads as "none", so that its absence can be compared like any name.
    static std::string TextureName(const Ref<Material>& material, PropertyKey property)
    {
        const Ref<Texture> texture = material->GetTexture(property);
        return texture ? texture->name : "none";
    }
};

}

TEST_ALONE(NpcTest, ACombinedModelGetsItsRecordAtOnceOrWhenTheTexturesArrive)
{
    for (const bool sync : {false, true}) {
        const auto model = NewModel(sync);
        model->CreateFacialConstraintView();
        model->shaderView->InitShaderView(model.Get());
        // He is dressed while far away, so the quality and the high level checked further down
        // have to come from the later change to level 0.
        model->lodView->OnLODChanged(LODLevel::LODLevel2, sync);
        model->ChangeModel(Whole(Smith).Get());
        Settle(model);
        Play(1);
        const auto parts = NPCCombineView::GetPartSkinnedMesh(RenderersOf(model));
        ASSERT_TRUE(parts.isComplete());
        model->lodView->OnLODChanged(LODLevel::LODLevel0, sync);
        EXPECT_EQ(parts.body->quality, 4) << "he has come near";
        EXPECT_TRUE(model->shaderView->FindRenderer(parts.hair.Get())->isHighLod());

        const Ref<Material> skin = MaterialOf(model, parts.head);
        EXPECT_EQ(TextureName(skin, "_MainTex"), "weathered");
        EXPECT_EQ(TextureName(skin, "_BumpMap"), "10004_10000_head_n_lod");
        EXPECT_EQ(TextureName(skin, "_EyebrowMask"), "10004_10000_eyebrow_2");
        EXPECT_EQ(skin->GetVector("_EyebrowHSV"), (Vector4{0, 0, 0, 1}));
        EXPECT_EQ(TextureName(skin, "_DecalTex"), "10004_10000_decal_1");
        EXPECT_EQ(skin->GetTextureOffset("_DecalTex"), (Vector2{0.01f, 0.04f}));
        EXPECT_EQ(TextureName(MaterialOf(model, parts.head, 1), "_MainTex"), "10004_10000_eyelash_d_1");
        EXPECT_EQ(MaterialOf(model, parts.body)->GetVector("_DyeColor0"), (Vector4{0.2f, 0.3f, 0.4f, 0.5f}));
        EXPECT_EQ(MaterialOf(model, parts.hair)->GetColor("_DyeColor0"), Color(0.5f, 0, 0));
        EXPECT_EQ(TextureName(MaterialOf(model, parts.hair), "_RotationCubemap"), "Sheen");
        EXPECT_EQ(MaterialOf(model, parts.beard)->GetColor("_SpecularColor"), Color(0.245f, 0.245f, 0.245f));
        EXPECT_EQ(MaterialOf(model, parts.eye)->GetVector("_CombinedProps3"), (Vector4{1.2f, 0.3f, 0, 0}));
        EXPECT_EQ(parts.head->GetBlendShapeWeight(0), 40) << "found by its name, not by the stale index";
        model->CreateFacialAnimationComponent();
        // The clip is laid over the record's 40 and fills only what is left up to 100: 50 gives 40
        // + 0.5 * 60 = 70. The 0 at the end has to lead back to 40, so no round may build on the
        // weight of the one before.
        for (const auto& [clip, shown] : {std::pair{100, 100}, {50, 70}, {0, 40}}) {
            model->facialAnimationComponent->UpdateBlendShape(0, static_cast<float>(clip));
            EXPECT_NEAR(parts.head->GetBlendShapeWeight(0), shown, 1e-3);
        }

        model->SetFacialAnimationConstraintActive(true);
        Play(1.1);
        EXPECT_EQ(model->skeletonView->GetBone("Bn_Cheek_L")->localPosition(), (Vector3{0.08f, -0.06f, 0}));

        // The id is read while the model is still there, because the held paths are looked up by
        // it after the removal.
        const int id = model->instanceId();
        Remove(model);
        EXPECT_TRUE(CharacterUtil::HeldPaths(id).empty());
        // No frame has been played since the removal, so the head's renderer can still be read,
        // and its material must have lost the texture by now.
        EXPECT_EQ(TextureName(parts.head->sharedMaterial(), "_MainTex"), "none");
        Play(1);
    }
}

// A weight set while the coarse mesh is shown has no shape to go to, so it has to be kept and
// written when the fine mesh returns. The test tries this at rest, with a smile that ends far away
// and with an expression that is held.
TEST_ALONE(NpcTest, AFaceWhoseCoarseMeshHasNoShapesShowsNearbyWhatItShould)
{
    struct Case {
        Record record;
        std::string asset, face;
        float own;  // the first shape of his face at rest
    };
    const Record person = Person();
    person->modelInfo->face = 10000;
    for (const auto& [record, asset, face, own] :
         {Case{person, "Character/10004/prefabs/10004_10000_face.prefab", "face", 0},
          {Whole(Smith), "Character/20001/prefabs/20001_skeleton.prefab", "smith_face", 40}}) {
        // The levels are added to the loaded prefab itself, before the model is dressed, so that
        // the face instantiated from it carries both meshes.
        const auto source = AppFacade::resManager->LoadAsset<GameObject>(asset, -1);
        const auto levels = source->transform().Find(face)->gameObject().AddComponent<LODMeshInfo>();
        levels->lodMeshes = {{LODLevel::LODLevel0, "character/10004/meshes/face.asset", ""},
                             {LODLevel::LODLevel1, "character/10004/shapes/head.shape", ""}};
        const auto model = NewModel(false);
        const auto shape = [&] { return model->GetFacePartSkinnedMeshRendererInAllType()->GetBlendShapeWeight(0); };
        const auto look = [&](LODLevel level, double seconds) {
            model->lodView->OnLODChanged(level, true);
            Play(seconds);
        };
        look(LODLevel::LODLevel1, 0);
        model->ChangeModel(record.Get());
        Settle(model);
        Play(1);
        look(LODLevel::LODLevel0, FRAME);
        EXPECT_EQ(shape(), own) << "who was first seen from afar";

        // The smile starts once near and once far. After half a second the model goes far for four
        // seconds, long enough for the smile to end, and then comes back. What shows must be the
        // rest, 0 or 40, and not the weight the fine mesh had when it was left.
        for (const LODLevel begin : {LODLevel::LODLevel0, LODLevel::LODLevel1}) {
            look(begin, FRAME);
            model->PlayGameFacial("smile", false);
            Play(0.5);
            look(LODLevel::LODLevel1, 4);
            look(LODLevel::LODLevel0, FRAME);
            EXPECT_NEAR(shape(), own, 0.01) << "the smile has ended far away";
            model->PlayGameFacial("smile", false);
            Play(0.5);
            EXPECT_GT(shape(), 80);
            Play(4);
            EXPECT_NEAR(shape(), own, 0.01);
        }
        look(LODLevel::LODLevel1, FRAME);
        model->PlayFacialAnimationSpecificFrame("smile", FacialAnimation::Category::GAME_FACIAL, 0.4f);
        look(LODLevel::LODLevel0, FRAME);
        EXPECT_GT(shape(), 80) << "an expression that is held";
        Remove(model);
    }
}

TEST_ALONE(NpcTest, AFaceAtRestShowsItsRecordAndItsSculptingAndNothingElse)
{
    using Shapes = std::map<std::string, float>;
    const auto fine = AppFacade::resManager->LoadAsset<Mesh>("character/10004/meshes/face.asset", -1);
    const auto coarse = AppFacade::resManager->LoadAsset<Mesh>("character/10004/shapes/head.shape", -1);
    // "More" and "Chin" are in none of the expected maps, so they must stay at rest throughout;
    // "Avatar_Remove_Ear" may show only for the last record.
    for (const char* name : {"More", "Chin", "Avatar_Remove_Ear"}) fine->blendShapes.emplace_back().name = name;
    coarse->blendShapes.clear();
    // Inserting at the front reverses the order: a fine list that ends in More, Chin,
    // Avatar_Remove_Ear gives a coarse one that begins with Avatar_Remove_Ear, Chin, More. A
    // weight carried over by index would then turn up under another name.
    for (const BlendShape& shape : fine->blendShapes) coarse->blendShapes.insert(coarse->blendShapes.begin(), {shape.name, {}});
    const auto source = AppFacade::resManager->LoadAsset<GameObject>("Character/10004/prefabs/10004_10000_face.prefab", -1);
    source->InChildren<SkinnedMeshRenderer>(true)->gameObject().AddComponent<LODMeshInfo>()->lodMeshes = {
        {LODLevel::LODLevel0, "character/10004/meshes/face.asset", ""},
        {LODLevel::LODLevel1, "character/10004/shapes/head.shape", ""}};

    const auto model = NewModel();
    const auto expectShapes = [&](const Shapes& expected) {
        for (const LODLevel level : {LODLevel::LODLevel1, LODLevel::LODLevel0}) {
            model->lodView->OnLODChanged(level, true);
            Play(FRAME);
            const auto face = model->GetFacePartSkinnedMeshRenderer();
            Shapes shown;
            for (int shape = 0; shape < std::ssize(face->sharedMesh->blendShapes); ++shape) {
                // Weights up to 0.01 count as rest, which leaves out the remains of a fade.
                if (const float weight = face->GetBlendShapeWeight(shape); weight > 0.01f)
                    shown[face->sharedMesh->blendShapes[shape].name] = weight;
            }
            EXPECT_EQ(shown, expected) << "level " << static_cast<int>(level);
        }
    };
    const Record smith = NpcOfParts(), baker = NpcOfParts(), person = Person();
    smith->modelId = Smith;
    smith->modelSubId = 0;
    for (const Record& record : {smith, baker, person}) record->modelInfo->face = 10000;
    for (const bool smiles : {false, true}) {
        // One model wears both by turns, so the baker's empty map also shows that the smith's 40
        // doesn't stay behind. In the second round a smile is played as well, and the four seconds
        // let it end before the shapes are read.
        for (const auto& [record, shapes] : {std::pair{smith, Shapes{{"Smile", 40}}}, {baker, {}}}) {
            model->ChangeModel(record.Get());
            if (smiles) model->PlayGameFacial("smile", false);
            Play(4);
            expectShapes(shapes);
        }
    }
    model->ChangeModel(person.Get());
    model->InitFacialView(512, false, false);
    // Hidden ears are a shape of their own, at 100. The smile played afterwards must neither reset
    // it nor leave anything behind.
    model->SetHumanEarVisible(false);
    model->PlayGameFacial("smile", false);
    Play(4);
    expectShapes({{"Avatar_Remove_Ear", 100}});
}

// Eye turns are added to a rest pose, and a change of face mustn't take the turned pose as the new
// rest. If it did, the second face would show 40 degrees from the first rest instead of 20.
TEST_ALONE(NpcTest, AnotherFaceDoesNotTakeTurnedEyesForItsRest)
{
    for (const Record& record : {Person(), NpcOfParts()}) {
        const auto model = Dressed(record);
        const Ref<Transform> eye = model->skeletonView->GetEyeBallBone(true);
        const Quaternion rest = eye->localRotation(), turn = Quaternion::AngleAxis(20, Vector3::Up);
        model->CreateFacialAnimationComponent();
        for (const int face : {1, 10000, 1}) {
            record->modelInfo->face = face;
            model->ChangeModel(record.Get());
            // Nine calls with the same turn must still give 20 degrees and not 180, because each
            // is added to the rest and not to the last result.
            for (int frame = 0; frame < 9; ++frame) model->facialAnimationComponent->RotateEyesAdditively(turn, turn);
            EXPECT_NEAR(Quaternion::Angle(eye->localRotation(), rest), 20, 0.1);
        }
        model->facialAnimationComponent->FadeoutEyes(1);
        EXPECT_NEAR(Quaternion::Angle(eye->localRotation(), rest), 0, 0.1);
    }
}

// With an alpha of 0.5 set first, the renderer shows other materials than the runtime ones, so
// sharedMaterial is read here. Textures that arrive late must reach what is drawn.
TEST_ALONE(NpcTest, ATransparentNpcShowsTheTexturesThatArrive)
{
    const auto whole = NewModel(false), parted = NewModel(false);
    const Record record = NpcOfParts();
    record->modelInfo->npcMakeUp = Entites::NpcMakeUp{1, 2, {0.1f, 0.2f, 0.3f, 1}};
    whole->shaderView->SetTransparentAlpha(0.5f);
    parted->shaderView->SetTransparentAlpha(0.5f);
    whole->ChangeModel(Whole(Smith).Get());
    parted->ChangeModel(record.Get());
    Settle(whole);
    Settle(parted);
    Play(1);
    const auto parts = NPCCombineView::GetPartSkinnedMesh(RenderersOf(whole));
    EXPECT_EQ(TextureName(parts.head->sharedMaterial(), "_MainTex"), "weathered");
    EXPECT_EQ(parts.eye->sharedMaterial()->GetVector("_CombinedProps3"), (Vector4{1.2f, 0.3f, 0, 0}));
    EXPECT_EQ(TextureName(parted->GetFacePartSkinnedMeshRenderer()->sharedMaterial(), "_MainTex"), "10004_10000_npcmakeup_1");
    EXPECT_EQ(TextureName(parted->GetFacePartSkinnedMeshRenderer()->sharedMaterial(), "_BumpMap"), "10004_10000_head_n_lod");
    EXPECT_EQ(parted->eyeballPartModel->skinnedMeshRenderer->sharedMaterial()->GetVector("_CombinedProps0").x, 0.8f);

    parted->forceSyncLoad = true;
    parted->ChangeModel(record.Get());
    // No frame is played after ChangeModel, so the colour has to be written within the call.
    const Vector4 dye = parted->hairPartModel->skinnedMeshRenderer->sharedMaterial()->GetVector("_DyeColor0");
    EXPECT_EQ(dye.XYZ(), (Vector3{0, 1, 1})) << "also in the call that dresses him again";
}

TEST_ALONE(NpcTest, ScriptsReadTheColorsOfARecord)
{
    ShowToScripts(Dressed(Whole(Smith)));
    // The colours are compared with a tolerance because a script's 0.9 is a double and the
    // colour's a float. The pair 20002 and 9 gives an alpha of 0 and a message, which is taken
    // from the log below.
    Run(R"(local skin = model:GetNPCSkinColor(20001, 0)
        assert(math.abs(skin.r - 0.9) < 1e-6 and math.abs(skin.b - 0.7) < 1e-6)
        assert(model:GetNPCSkinColor(20002, 9).a == 0)
        model:GetNpcDefaultHairColor(20001, 0))");
    EXPECT_EQ(Lua<float>("require('arrays').hairColorAcc[1]"), 0.5f);
    log.Take("20002_9");
}

TEST(NpcRecordTest, OnlyARecordWithoutHairDataLeavesTheHairAlone)
{
    // The isFashionOn of the record comes out as isOpenTiaoRan in the colour; a record that has no
    // hairData must not produce it.
    for (const auto& [fields, colorsHair] : {std::pair{R"({"skinSpecIntensity": 1})", false},
                                             {R"({"hairData": {"isFashionOn": true, "dyeMaskColor": [0, 0, 0.5, 1]}})", true}}) {
        const Ref<NPC::NPCRenderData> record = New<NPC::NPCRenderData>();
        JsonFields::Read(Json::Parse(fields), TypeOf<NPC::NPCRenderData>(), record.Get());
        const std::optional<Entites::HairColor> color = NPCCombineView::GetHairColorByCurNPCData(record.Get());
        EXPECT_EQ(color && color->isOpenTiaoRan, colorsHair);
        DestroyNow(record.Get());
    }
}

TEST_ALONE(NpcTest, ACutsceneDressesAndReleasesAModelWithoutAView)
{
    constexpr int Holder = 900001;
    // The prefab is loaded for another holder, 900002, so that the list of Holder shows only what
    // SetNPCRender took and can be expected to be empty at the end.
    const auto source = CharacterUtil::LoadAsset<GameObject>(Holder + 1, "Character/20001/prefabs/20001_skeleton.prefab", false);
    NPCCombineView::Renderers renderers;
    Instantiate(source.Get())->Collect(renderers);

    // The id 30001 is refused, and so is the smith's when only the first three renderers are
    // given, as the parts have to be complete.
    EXPECT_FALSE(NPCCombineView::SetNPCRender(Holder, 30001, 0, renderers, nullptr, true, nullptr));
    EXPECT_FALSE(
        NPCCombineView::SetNPCRender(Holder, Smith, 0, {renderers.begin(), renderers.begin() + 3}, nullptr, true, nullptr));
    ASSERT_TRUE(NPCCombineView::SetNPCRender(Holder, Smith, 0, renderers, nullptr, true, nullptr));
    const Ref<Material> skin = renderers[0]->sharedMaterial();
    EXPECT_EQ(TextureName(skin, "_MainTex"), "weathered");
    // The renderer must have a copy of its own, since writing the record into an asset would
    // change each model that uses it.
    EXPECT_FALSE(skin->isAsset);

    NPCCombineView::UnloadNPCRender(Holder, Smith, 0, renderers, true);
    Play(FRAME);
    EXPECT_FALSE(skin);
    EXPECT_TRUE(CharacterUtil::HeldPaths(Holder).empty());
}

TEST_ALONE(NpcTest, AnNpcOfPartsGetsFaceEyesHairAndMakeup)
{
    for (const bool sync : {false, true}) {
        const auto model = NewModel(sync);
        model->ChangeModel(Person().Get());
        Settle(model);
        const Record record = NpcOfParts();
        model->ChangeModel(record.Get());
        Settle(model);
        Play(1);
        const Ref<Material> body = MaterialOf(model, model->bodyPartModel->skinnedMeshRenderer, 1);
        EXPECT_EQ(TextureName(body, "_MainTex"), "none") << "it was also that of the face before";
        // This material is kept through the next changes: while the face stays the same, the
        // record is written into the same one.
        const Ref<Material> skin = MaterialOf(model, model->GetFacePartSkinnedMeshRenderer());
        EXPECT_EQ(TextureName(skin, "_MainTex"), "weathered");
        EXPECT_EQ(TextureName(skin, "_EyebrowMask"), "10004_10000_eyebrow_1");
        EXPECT_EQ(MaterialOf(model, model->eyeballPartModel->skinnedMeshRenderer)->GetVector("_CombinedProps0").x, 0.8f);
        const Ref<Material> hair = MaterialOf(model, model->hairPartModel->skinnedMeshRenderer);
        EXPECT_EQ(hair->GetVector("_DyeColor0").XYZ(), (Vector3{0, 1, 1}));
        EXPECT_TRUE(hair->IsKeywordEnabled("_FASHION_ON"));
        EXPECT_EQ(hair->GetVector("_DyeColor1"), (Vector4{1, 0, 0, 0.4f}));
        EXPECT_EQ(hair->GetColor("_DyeMaskColor"), Color(0.5f, 0.5f, 0.5f));
        EXPECT_EQ(hair->GetVector("_LengthAndPermParams"), (Vector4{0.9f, 0, 2, 0.3f}));

        record->modelInfo->npcMakeUp = Entites::NpcMakeUp{1, 2, {0.1f, 0.2f, 0.3f, 1}};
        model->ChangeModel(record.Get());
        Settle(model);
        Play(1);
        EXPECT_EQ(TextureName(skin, "_MainTex"), "10004_10000_npcmakeup_1");
        EXPECT_EQ(TextureName(skin, "_EyebrowMask"), "10004_10000_eyebrow_2");
        EXPECT_EQ(skin->GetVector("_EyebrowHSV"), (Vector4{0.1f, 0.2f, 0.3f, 1}));

        record->modelInfo->npcMakeUp->albedoTexId = 99;
        model->ChangeModel(record.Get());
        Settle(model);
        Play(1);
        EXPECT_EQ(TextureName(skin, "_MainTex"), "10004_10000_npcmakeup_1") << "a number without a picture changes nothing";

        // Face and eyebrows change together. While the new face loads, the old one is still shown
        // and must keep eyebrows 2, so the new ones have to wait for it.
        record->modelInfo->face = 1;
        record->modelInfo->hair = 2;
        record->modelInfo->hairColor.emplace().dye0Color = {1, 0, 1, 1};
        record->modelInfo->npcMakeUp->eyebrowId = 1;
        model->ChangeModel(record.Get());
        if (!sync) EXPECT_EQ(TextureName(skin, "_EyebrowMask"), "10004_10000_eyebrow_2") << "until the next face comes";
        Settle(model);
        Play(1);
        EXPECT_EQ(TextureName(MaterialOf(model, model->GetFacePartSkinnedMeshRenderer()), "_EyebrowMask"),
                  "10004_10000_eyebrow_1");
        EXPECT_EQ(MaterialOf(model, model->hairPartModel->skinnedMeshRenderer)->GetVector("_DyeColor0"), (Vector4{1, 0, 1, 1}));
        // The eyebrows of the old face are no longer shown on this model, so their path mustn't be
        // held for it.
        const std::string left = NPCCombineView::GetEyeBrowTexPathById(2, 10004, 10000);
        if (!sync) EXPECT_EQ(std::ranges::count(CharacterUtil::HeldPaths(model->instanceId()), left), 0);
        Remove(model);
        Play(1);
    }
}

// The requests are made through a second view, and the renderers are unregistered before a frame
// has passed. Their materials go back to a pool and another model takes them, so a late arrival
// that was written without a check would paint the wrong face.
TEST_ALONE(NpcTest, TexturesThatArriveAfterTheirPartHasGoneAreNotWritten)
{
    const auto model = Dressed();
    const auto face = model->GetFacePartSkinnedMeshRenderer();
    const auto eyes = model->eyeballPartModel->skinnedMeshRenderer;
    const auto view = Make<NPCCombineView>(model->instanceId());
    view->SetPartCombineNPCProperty(NPCCombineView::KeyOf(20002, 1), true);
    view->SetNPCFaceMaterialAsync(model->instanceId(), model->shaderView.Get(), face.Get(), true);
    view->SetNPCEyeballMaterialAsync(model->instanceId(), model->shaderView.Get(), eyes.Get(), true);
    model->shaderView->UnregisterRenderer(face.Get());
    model->shaderView->UnregisterRenderer(eyes.Get());

    const auto other = Dressed();  // takes the pooled materials
    Play(1);
    EXPECT_EQ(TextureName(MaterialOf(other, other->GetFacePartSkinnedMeshRenderer()), "_MainTex"), "none");
    EXPECT_EQ(TextureName(MaterialOf(other, other->eyeballPartModel->skinnedMeshRenderer), "_MainTex"), "none");
    EXPECT_EQ(TextureName(face->sharedMaterial(), "_MainTex"), "none");

    // Setting other ids has to replace the current record: that of 20002 and 1 has eyebrows 1,
    // that of the smith eyebrows 2.
    view->SetPartCombineNPCProperty(NPCCombineView::KeyOf(Smith, 0), true);
    EXPECT_EQ(view->GetCurNPCData()->eyebrowIndex, 2) << "the record of the new ids";
}
