/*
 * Checks how a character's look is put together, from names and configuration tables up to a
 * dressed model. Plain lookups and masks are tested on objects made by hand, the rest in a running
 * world where loads need some time to arrive or to be released. Textures are held under an ID, for
 * a model its instance ID, and live as long as some ID holds them. Removing a model or its ID has
 * to give everything back.
 */
#include "character/appearance/character_util.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_data.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/texture.h"
#include "resources/resources_manager.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

const std::string Decal = "Character/10004/models/face/10000/decal/textures/10004_10000_decal_1.png";
const std::string Sheen = "Character/10004/materials/Sheen.asset";

}

TEST(CharacterUtil, ReadsIdsFromNames)
{
    struct Case {
        const char* name;
        int model, sub;
    };
    // The list of excluded names is shared by all callers, so the test takes its entry out again.
    // While "_night" is listed, it and what follows do not disturb the sub ID. Without it, the
    // same ending makes the sub ID 0.
    CharacterUtil::AddExcludeName("_night");
    for (const auto [name, model, sub] : {Case{"20001_3_lodhd", 20001, 3},
                                          {"20001_3_night_effect", 20001, 3},
                                          {"20001_skeleton_4", 20001, 0},
                                          {"20001", 0, 0},
                                          {"smith_x", 0, 0}}) {
        EXPECT_EQ(CharacterUtil::GetModelID(name), model) << name;
        EXPECT_EQ(CharacterUtil::GetPrefabSubID(name), sub) << name;
    }
    CharacterUtil::RemoveExcludeName("_night");
    EXPECT_EQ(CharacterUtil::GetPrefabSubID("20001_3_night"), 0);
}

TEST(CharacterUtil, MasksOnlyTheFirst32Materials)
{
    const auto object = GameObject::Create("Coat");
    const auto renderer = object->AddComponent<MeshRenderer>();
    const Ref<Material> fur = New<Material>();
    fur->name = "warm fur";
    std::vector<Ref<Material>> materials(40);
    // The same material stands at 1 and 35. The mask has 32 bits, so the second place cannot be
    // excluded, and it must not wrap round to bit 35 - 32 = 3. The other slots are empty and have
    // to be passed over.
    materials[1] = materials[35] = fur;
    renderer->SetSharedMaterials(materials);

    CharacterUtil::DisableRenderByMaterialName(renderer.Get(), "fur");
    EXPECT_EQ(renderer->excludedMaterialMask, 2u);
    CharacterUtil::DisableRenderAllMaterial(renderer.Get());
    EXPECT_EQ(renderer->excludedMaterialMask, 0xffffffffu);
    // Each call writes the mask anew instead of adding to it. No material matches here, so
    // everything is drawn again.
    CharacterUtil::DisableRenderByShaderName(renderer.Get(), std::vector<std::string>{"Hair"});
    EXPECT_EQ(renderer->excludedMaterialMask, 0u);
    DestroyNow(object.Get());
    DestroyNow(fur.Get());
}

TEST(CharacterData, LooksUpHeadsAndExtraBones)
{
    const auto source = New<CharacterData>();
    source->heightIndexArray = {{0, 1, 0}, {0, 2, 0}};
    // Two entries share the name "a" and the first one wins: index 1 leads to the second height.
    // Indices outside the height list, above or below, give no offset.
    source->headDataArray = {{"a", 1}, {"a", 0}, {"beyond", 2}, {"negative", -1}};
    source->facialTexConfig.facialDiffuseTex = {"1_2_hair_AO.tga"};
    auto& lists = source->additionBoneConfig.emplace_back();
    const auto bones = [](int model, bool isHd, std::string name) {
        CharacterData::PrefabSkeletonData data;
        data.modelId = model, data.isLodHD = isHd, data.tranName = {name};
        return data;
    };
    lists.hairConfigList = {bones(1, false, "first"), bones(1, false, "later"), bones(2, true, "hd")};
    lists.bodyConfigList = {bones(3, true, "tail")};
    const auto data = Instantiate(source.Get());

    EXPECT_EQ(data->GetHeadOffset("a"), (Vector3{0, 2, 0}));
    for (const char* key : {"beyond", "negative", "unknown", ""}) EXPECT_EQ(data->GetHeadOffset(key), Vector3::Zero) << key;
    const auto& config = data->additionBoneConfig.at(0);
    // Two entries have the same key and here the later one wins. Asking for HD falls back to an
    // entry without it, but not the other way round. Bones of the body are found without regard to
    // HD.
    EXPECT_EQ(config.GetHairSkeletonData(1, true)->tranName[0], "later");
    EXPECT_TRUE(config.GetHairSkeletonData(2, true));
    EXPECT_FALSE(config.GetHairSkeletonData(2, false));
    EXPECT_TRUE(config.GetBodySkeletonData(3));
    std::string asset;
    EXPECT_EQ(data->facialTexConfig.GetTexPath(1, 2, asset), "character/1/models/hair/2/textures.nm");
    // The path stays empty for a texture that is not listed, while the asset's name is filled in
    // nevertheless. The returned path is what tells whether there is one.
    EXPECT_EQ(data->facialTexConfig.GetTexPath(1, 3, asset), "");
    EXPECT_EQ(asset, "1_3_hair_AO.tga");
    DestroyNow(source.Get());
    DestroyNow(data.Get());
}

// An ID holds a path once, however often it asks: three requests are undone by the removals, and
// the second removal does not touch the hold of the other ID. A Ref does not keep the texture
// alive but turns empty when it is unloaded. The same has to work for the invalid key.
TEST_ALONE(ModelTest, ATextureLivesUntilItsLastHolderLetsGo)
{
    constexpr int First = 900001, Second = 900002;
    for (const int first : {First, Manager::LoadSessionKey::InvalidKey}) {
        int arrivals = 0;
        // A missing texture would add 100, so the sum of 2 proves two good arrivals. The empty
        // path below must not call back at all.
        for (int request = 0; request < 2; ++request)
            CharacterUtil::GetTextureByIDAsync(first, Decal, [&](Ref<Object> texture) { arrivals += texture ? 1 : 100; });
        CharacterUtil::GetTextureByIDAsync(first, "", [&](Ref<Object>) { arrivals += 100; });
        Play(1);
        EXPECT_EQ(arrivals, 2);

        const Ref<Texture2D> texture = CharacterUtil::GetTextureByID(Second, Decal);
        EXPECT_EQ(CharacterUtil::GetTextureByID(first, Decal), texture);
        CharacterUtil::RemoveAssetByID(first, Decal);
        CharacterUtil::RemoveAssetByID(first, Decal);
        Play(1);
        EXPECT_TRUE(texture);
        CharacterUtil::RemoveAllCharacterAssetByID(Second);
        Play(1);
        EXPECT_FALSE(texture) << first;
    }

    CharacterUtil::GetTextureByIDAsync(First, Decal, [](Ref<Object>) { ADD_FAILURE() << "a cancelled load arrived"; });
    // Comes before any frame has run, so the load is still on its way. Letting go of the ID has to
    // cancel the callback too.
    CharacterUtil::RemoveAllCharacterAssetByID(First);
    Play(1);
    EXPECT_TRUE(CharacterUtil::HeldPaths(First).empty());
}

TEST_ALONE(ModelTest, ScriptsSwitchTheShowModeAndMapPhysiques)
{
    Run("Draxen.Game.CharacterUtil.EnableShowMode()");
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_SHOW_MODE"));
    EXPECT_EQ(ShaderGlobals::GetFloat("CharacterShadowAdd"), -0.5f);
    Run("Draxen.Game.CharacterUtil.DisableShowMode()");
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_SHOW_MODE"));
    Run("Draxen.Game.CharacterUtil.EnableEyeballSpecialShowMode(true)"
        "Draxen.Game.CharacterUtil.SetGlobalLightingParams(Vector4(1, 2, 3, 4))");
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled(Const::ShaderConfigData::EYEBALL_SPECIAL_SHOW_MODE_KEYWORD));
    EXPECT_EQ(ShaderGlobals::GetVector("_NewLightGlobalParams"), (Vector4{1, 2, 3, 4}));
    EXPECT_EQ(Lua<int>("Draxen.Game.CharacterUtil.GetPhsyicMapID(20999)"), Physique);
    // 20999 still belongs to a physique and 21000 lies beyond the mapped IDs, for which the answer
    // is -1.
    EXPECT_EQ(Lua<int>("Draxen.Game.CharacterUtil.GetPhsyicMapID(21000)"), -1);
}

TEST_ALONE(ModelTest, ABodyHoldsItsDecalAndCubeMapAndCyclesItsDye)
{
    const Record record = Person();
    Entites::BodyDecal::DecalInfo& decal = record->modelInfo->bodyDecal.emplace().bodyDecalInfo;
    decal.path = Decal;
    decal.scale = Vector2::One;
    record->modelInfo->bodyColor.emplace();
    record->modelInfo->bodyParams.emplace().flTexPath = Sheen;
    Entites::ColorfulColor& cycle = record->modelInfo->bodyColorfulColor.emplace();
    cycle.isEnable[0] = true;
    cycle.allAreaColorfulColor = {{0, 1, 0, {Color::Red, Color::Blue}}};
    const auto model = Dressed(record);
    // Read now, because the holds are looked up by this ID after the model has been removed.
    const int id = model->instanceId();
    const Ref<Material> cloth = model->shaderView->GetRuntimeMaterials(model->bodyPartModel->skinnedMeshRenderer.Get()).at(0);

    EXPECT_TRUE(cloth->GetTexture("_DecalTex"));
    EXPECT_TRUE(cloth->GetTexture("_RotationCubemap"));
    EXPECT_EQ(CharacterUtil::HeldPaths(id), (std::vector{Sheen, Decal}));
    Play(0.1);
    // The colour is compared with itself 0.3 seconds later. That shows that the cycle keeps
    // running, whereas a dye applied once would stay as it is.
    const Vector4 before = cloth->GetVector("_DyeColor0");
    Play(0.3);
    EXPECT_NE(cloth->GetVector("_DyeColor0"), before);

    Remove(model);
    EXPECT_TRUE(CharacterUtil::HeldPaths(id).empty());
}

TEST_ALONE(ModelTest, APartBringsItsConfiguredBonesAsFarAsAllTheirListsReach)
{
    auto& config = CharacterUtil::GetCharacterData()->additionBoneConfig.emplace_back();
    config.physiqueId = Physique;
    // The lists belong together by index. Two names but one position, scale and rotation make one
    // bone: Bn_Pouch is added and the second entry is left out.
    config.bodyConfigList = {{.modelId = 1,
                              .parentName = {"Bip001 Spine", "Bip001 Spine"},
                              .tranName = {"Bn_Pouch", "Bip001 Head"},
                              .localPos = {{0.1f, 0, 0}},
                              .localScale = {Vector3::One},
                              .localRotate = {Quaternion::Identity}}};
    // The entry was added by hand to data that is already loaded, so its lookups have to be built
    // before a model asks for them.
    config.Initialize();

    const auto model = Dressed();
    const Ref<Transform> spine = model->skeletonView->GetBone("Bip001 Spine");
    ASSERT_TRUE(spine->Find("Bn_Pouch"));
    EXPECT_EQ(spine->Find("Bn_Pouch")->localPosition(), (Vector3{0.1f, 0, 0}));
    EXPECT_FALSE(spine->Find("Bip001 Head"));

    // Nothing is configured for the other body, so the bone leaves together with the part that
    // brought it, while the spine itself stays.
    model->ChangeModel(Person(2).Get());
    EXPECT_FALSE(spine->Find("Bn_Pouch"));
}
