/*
 * Models are dressed from records, driven through frames and compared with what the record asks
 * for: node trees, bones, material values, colliders, controllers and counts of instances. A
 * typical test builds a Record with Person or Whole, hands it to ChangeModel or Dressed, and lets
 * Settle or Play advance the loading before it reads anything. Controllers and pooled bodies pass
 * between models, so several tests take a second model, an untouched copy or an earlier count as
 * their standard. Where scripts use the same methods, ShowToScripts comes first and Run then calls
 * them from Lua.
 */
#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_event_view.h"
#include "character/animation/view/animator_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/facial/facial_animation_manager.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_cloth.h"
#include "character/model/body/part_colors.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/render/effects/change_cloth.h"
#include "character/render/shader_view.h"
#include "entities/managers/entity_cache_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shared_assets.h"
#include "render/utility/dye_color_swift.h"
#include "resources/resources_manager.h"
#include "support/copy_differences.h"
#include "support/model_test.h"

#include <random>

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

// Writes the subtree depth first, with an exclamation mark before the bracket of an inactive node:
// an active a with an inactive child b becomes "a(b!())". Names, activity and the order of
// children all count when two trees are compared.
std::string Tree(const Transform& node)
{
    std::string text = node.name() + (node.gameObject().activeSelf() ? "(" : "!(");
    for (const Transform* child : node.children()) text += Tree(*child);
    return text + ")";
}

// The handlers keep a reference to notes, so the string has to live as long as events can still be
// raised. A part that is loaded twice shows up as a repeated word.
void NoteEvents(ModelView& model, std::string& notes)
{
    model.eventSkeletonLoaded.Add([&] { notes += "skeleton "; });
    model.eventBodyLoaded.Add([&] { notes += "body "; });
    model.eventFaceLoaded.Add([&] { notes += "face "; });
    model.eventHairLoaded.Add([&] { notes += "hair "; });
    model.eventEyeballLoaded.Add([&] { notes += "eyeball "; });
    model.eventFinishTask.Add([&] { notes += "finish "; });
}

Routine BrokenRoutine()
{
    // The wait puts the exception into a later frame, so it comes out of a resumed coroutine and
    // not out of the call that pushed it.
    co_await NextFrame{};
    throw std::runtime_error("broken routine");
}

// A skin that still points at the bones of another copy would follow the wrong body, or nothing
// once that copy is gone. So each bone must exist and lie below the given root, and inactive skins
// are searched too.
void ExpectOwnBones(const GameObject& root)
{
    for (const auto& skin : ComponentsBelow<SkinnedMeshRenderer>(root, Search::All)) {
        for (const auto& bone : skin->bones) EXPECT_TRUE(bone && bone->IsChildOf(root.transform())) << skin->name();
    }
}

}

TEST_ALONE(ModelTest, OneRecordGivesOneModelHoweverItIsLoaded)
{
    // The flag decides whether loading is spread over frames or done inside ChangeModel; that is
    // why atOnce is read below without a Settle.
    const auto later = NewModel(false), atOnce = NewModel(true);
    std::string laterNotes, atOnceNotes;
    NoteEvents(*later, laterNotes);
    NoteEvents(*atOnce, atOnceNotes);
    later->ChangeModel(Person(2, 2).Get());
    EXPECT_FALSE(later->isVisible());
    for (int frame = 0; frame < 60; ++frame) {
        Play(FRAME);
        // The search takes active renderers, so the check bites in exactly those frames in which
        // some part could be drawn. While nothing is active the loop has no rounds and the model
        // may stay hidden.
        for (const auto& part : ComponentsBelow<Renderer>(later->gameObject(), Search::Active))
            EXPECT_TRUE(later->isVisible()) << part->name() << " shows before it has a skeleton";
    }
    Settle(later);
    atOnce->ChangeModel(Person(2, 2).Get());

    EXPECT_EQ(atOnceNotes, "skeleton body face hair eyeball finish ");
    EXPECT_EQ(laterNotes, atOnceNotes);
    EXPECT_EQ(Tree(*later->modelRoot), Tree(*atOnce->modelRoot));
    EXPECT_EQ(later->shaderView->GetRenderer().size(), 4u);
    EXPECT_TRUE(later->isVisible() && later->CheckAniLoaded() && later->skeletonView->GetBone("Bn_Hair_Braid"));
    ExpectOwnBones(later->gameObject());

    const auto hair = atOnce->hairPartModel->modelObj;
    atOnceNotes.clear();
    // The record is a new object with equal contents. Nothing may be loaded again: "finish" is the
    // one event, and the hair is the very same object, not an equal copy.
    atOnce->ChangeModel(Person(2, 2).Get());
    EXPECT_EQ(atOnceNotes, "finish ");
    EXPECT_EQ(atOnce->hairPartModel->modelObj, hair);

    // Parts being replaced must stay on until their successors are loaded. Taking them off when
    // the request arrives would leave the model bald or without a body for some of these frames.
    later->ChangeModel(Person(1, 1).Get());
    for (int frame = 0; frame < 60; ++frame) {
        Play(FRAME);
        EXPECT_TRUE(later->bodyPartModel->modelObj && later->hairPartModel->modelObj) << "until the new ones are there";
    }
    EXPECT_EQ(later->bodyPartModel->ModelID(), 1);

    const auto body = later->bodyPartModel->modelObj;
    // The request for body 2 is withdrawn after 0.1 seconds. The comparison is by object, so it
    // would also fail if body 1 had been taken off and loaded a second time.
    later->ChangeModel(Person(2, 2).Get());
    Play(0.1);
    later->ChangeModel(Person(1, 1).Get());
    Settle(later);
    EXPECT_EQ(later->bodyPartModel->modelObj, body) << "who changes his mind keeps on what he wears";
}

TEST_ALONE(ModelTest, DyeAndHatLineOutlastTheHairAndStayOnOneModel)
{
    const Record red = Person();
    red->modelInfo->hairColor.emplace().dye0Color = {1, 0, 0, 1};
    red->modelInfo->hairColor->tiaoRanAreaIndex = 3;
    // The neighbour wears undyed hair, and its _DyeColor0 must still be One at the end; a dye
    // written to a material that both models use would show there.
    const auto model = Dressed(red), neighbour = Dressed();
    // Hat line, transparency and dye are in place before hair 2 is asked for, so the new hair has
    // to receive them from what the model remembers and not from another call.
    model->hairPartModel->SetHairHatLine({{0, 1, 0}, 0.5f});
    model->shaderView->SetTransparentAlpha(0.5f);
    model->hairPartModel->ChangeModel(true, "hair", Physique, 2, "", LODType::NoLod);
    Settle(model);
    const auto hair = model->hairPartModel->skinnedMeshRenderer;
    EXPECT_EQ(hair->sharedMaterial()->GetVector("_DyeColor1"), (Vector4{1, 0, 0, 1})) << "also while it is transparent";
    model->shaderView->SetTransparentAlpha(1);

    // The material is fetched again after the alpha has gone back to 1, since the renderer need
    // not show the same one as before. The dye has to be on both.
    const auto material = hair->sharedMaterial();
    EXPECT_EQ(model->hairPartModel->ModelID(), 2);
    EXPECT_EQ(material->GetVector("_DyeColor1"), (Vector4{1, 0, 0, 1}));
    // Area index 3 arrives as 0.25 and 0.375 in x and y, an eighth apart, with the index itself in
    // w.
    EXPECT_EQ(material->GetVector("_DyeMaskRange"), (Vector4{0.25f, 0.375f, 0, 3}));
    EXPECT_EQ(material->GetVector("_HatLine"), (Vector4{0, 1, 0, 0.5f}));
    EXPECT_EQ(neighbour->hairPartModel->skinnedMeshRenderer->sharedMaterial()->GetVector("_DyeColor0"), Vector4::One);

    red->modelInfo->hairColor->lightDye = Vector4::One;
    // A strength of 0.5 is passed on as it is, while -1 gives 1. The order matters: with 0.5
    // first, a strength that was merely left alone would read 0.5 in the second round and fail.
    for (const auto& [asked, shown] : {std::pair{0.5f, 0.5f}, {-1.0f, 1.0f}}) {
        red->modelInfo->hairColor->flColorStrength = asked;
        model->SetHairColor(red.Get());
        EXPECT_EQ(material->GetVector("_RotationCubemapParams").x, shown) << "not that of the colour before";
    }

    red->modelInfo->hairColor->ornateDye0 = {0, 0, 1, 1};
    red->modelInfo->skinInfo.emplace().skinColor = Color::Green;
    material->SetShader(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get());  // as a hairpin's
    model->SetHairColor(red.Get());
    EXPECT_EQ(material->GetVector("_DyeColor0"), (Vector4{0, 0, 1, 1}));
    model->SetSkinColor(red.Get());
    EXPECT_EQ(model->shaderView->skinColor, Color::Green);
}

TEST_ALONE(ModelTest, AColourThatTheNextRecordLacksComesOffWithThePartThatHasIt)
{
    const Record dyed = Person();
    dyed->modelInfo->hairColor.emplace().dye0Color = {1, 0, 0, 1};
    dyed->modelInfo->hairColorfulColor.emplace();
    dyed->modelInfo->bodyParams.emplace().silkSmoothness = 0.125f;
    const auto model = Dressed(dyed), plain = Dressed();
    // Tells whether the dye of the hair is cycling. The swift is looked up at each call, so the
    // answer belongs to the hair worn at that moment.
    const auto cycles = [&] { return model->hairPartModel->colors->dyeColorSwift()->ColorSwiftEnable; };
    // Reads the parts' own materials and not what their renderers show. That keeps the readings
    // valid further down, where a stone material covers both parts.
    const auto colors = [](const Ref<ModelView>& of) {
        const auto own = [](const AvatarPartModelLoader& part) { return part.RuntimeMaterials().at(0); };
        return std::pair(own(*of->hairPartModel)->GetVector("_DyeColor0"), own(*of->bodyPartModel)->GetVector("_SpecularParam"));
    };
    const auto dyes = colors(model), none = colors(plain);
    // Unless the dyed model differs from the plain one in both values, the later comparisons with
    // none would prove nothing.
    EXPECT_TRUE(dyes.first != none.first && dyes.second != none.second);

    // From here on loading takes frames, so the old parts are still worn right after ChangeModel
    // and their colours can be read in between.
    model->forceSyncLoad = false;
    model->ChangeModel(Person(2, 2).Get());
    EXPECT_EQ(colors(model), dyes) << "until the next clothes and hair have come";
    EXPECT_TRUE(cycles());
    // This goes back to the parts already worn before hair 2 and body 2 have come. The colours
    // must then come off at once, without a Settle; the second reading after Settle shows that the
    // abandoned request brings nothing back.
    model->ChangeModel(Person().Get());
    EXPECT_EQ(colors(model), none) << "they stay on, undyed";
    EXPECT_FALSE(cycles());
    Settle(model);
    EXPECT_EQ(colors(model), none);
    const Record undyed = Person();
    // This record has the cycling colours but no hairColor, and without a dye the cycle must not
    // start.
    undyed->modelInfo->hairColorfulColor.emplace();
    model->ChangeModel(undyed.Get());
    EXPECT_FALSE(cycles()) << "only dyed hair does";

    model->ChangeModel(dyed.Get());
    const Ref<Material> stone = New<Material>(&*Shader::Find("Velmara Shaders/Character/CharacterPBR"));
    // The stone replaces what the renderers show while the record without colours arrives.
    // Undyeing has to work on the materials underneath and leave the stone in place; otherwise
    // RecoverMaterial would bring the old dye back.
    model->shaderView->SetRefMaterial(stone.Get(), true);
    model->ChangeModel(Person().Get());
    EXPECT_EQ(model->hairPartModel->skinnedMeshRenderer->sharedMaterial(), stone);
    EXPECT_EQ(model->bodyPartModel->skinnedMeshRenderer->sharedMaterial(), stone);
    EXPECT_TRUE(model->shaderView->RecoverMaterial());
    EXPECT_EQ(colors(model), none);
}

TEST_ALONE(ModelTest, HairDyedFromAfarIsLitNearbyAndLosesTheWholeLookWithItsColour)
{
    const Record dyed = Person();
    dyed->modelInfo->hairColor.emplace().lightDye = {1, 0, 0, 1};
    dyed->modelInfo->hairBalayageColor.emplace();
    auto& cycling = dyed->modelInfo->hairColorfulColor.emplace();
    cycling.isEnable[0] = true;
    cycling.allAreaColorfulColor = {{0, 5, 0, {Color::Red, Color::Blue}}};
    const auto model = Dressed();
    HairPartModelLoader& hair = *model->hairPartModel;
    ShaderView& view = *model->shaderView;
    const Ref<Material> own = hair.RuntimeMaterials().at(0);
    hair.SetHairHatLine({{0, 1, 0}, 0.5f});
    // The dye is applied at level 2 and the level goes to 0 afterwards. The light and effect
    // settings must therefore be brought up to date by the change of level, as SetHairColor isn't
    // called again.
    view.SetRendererLod(hair.skinnedMeshRenderer.Get(), LODLevel::LODLevel2);
    model->SetHairColor(dyed.Get());
    view.SetRendererLod(hair.skinnedMeshRenderer.Get(), LODLevel::LODLevel0);
    EXPECT_EQ(own->GetFloat("_RotationCubemapON"), 1);
    EXPECT_TRUE(own->IsKeywordEnabled(Const::ShaderConfigData::HAIR_EFFECT_KEYWORD));

    // From here two materials carry the look: the hair's own and the one that the renderer now
    // shows. Both are kept so that the clean-up can be checked on each.
    view.SetHairUltraMode();
    const Ref<Material> shown = hair.skinnedMeshRenderer->sharedMaterial();
    EXPECT_NE(shown, own);
    Play(0.1);
    // The first cycling area is enabled, so a tenth of a second is enough to move the dye away
    // from One on the new material as well.
    EXPECT_NE(shown->GetVector("_DyeColor0"), Vector4::One);
    model->ChangeModel(Person().Get());
    hair.SetHairHatLine({});
    // Frames pass before the check on purpose. A cycle that was still running would write a colour
    // again, and _DyeColor0 would not stay at One.
    Play(0.1);
    for (const auto& material : {own, shown}) {
        EXPECT_EQ(material->GetVector("_DyeColor0"), Vector4::One);
        EXPECT_EQ(material->GetFloat("_RotationCubemapON"), 0);
        for (const auto keyword : {Const::ShaderConfigData::HAIR_HAT_KEYWORLD, Const::ShaderConfigData::HAIR_EFFECT_KEYWORD})
            EXPECT_FALSE(material->IsKeywordEnabled(keyword));
    }
}

TEST_ALONE(ModelTest, ClothCollidersReturnToTheirFirstValues)
{
    const auto model = Dressed(Person(2));
    const auto cloth = model->bodyPartModel->modelObj->transform().Find("skirt_sim")->gameObject().GetComponent<Cloth>();
    // The flag is false and this model is not the main player's, so the call must leave the
    // collider alone. The calls below pass true and do take effect.
    model->DisableAllCubeColliders(false);
    EXPECT_TRUE(cloth->cubeColliders[0].transform) << "only the main player's is simulated";

    // The radius is changed twice, to 1 and then to 2, with the cubes disabled after each.
    // Recovery must give 0.2, the value from before the first change; a value saved anew at each
    // call would give 1.
    for (const float radius : {1.0f, 2.0f}) {
        model->AdjustSphereColliderParamByBoneName("Bip001 Pelvis", {}, radius, 0, 0, "_sim", true);
        model->DisableAllCubeColliders(true);
    }
    EXPECT_EQ(cloth->sphereColliders[0].radius, 2);
    // A disabled cube collider is recognised by its missing transform, so recovering it means
    // finding the bone again and not just a size.
    EXPECT_FALSE(cloth->cubeColliders[0].transform);
    model->RecoverAllSphereColliders(true);
    model->RecoverAllCubeColliders(true);
    EXPECT_EQ(cloth->sphereColliders[0].radius, 0.2f);
    EXPECT_TRUE(cloth->cubeColliders[0].transform);

    ShowToScripts(model);
    Run(R"(local zero = Vector3(0, 0, 0)
        model:AdjustCubeColliderParamByBoneName("Bip001 Spine1", zero, Vector3(1, 2, 3), zero, 0.5, "_sim", true))");
    EXPECT_EQ(cloth->cubeColliders[0].size, (Vector3{1, 2, 3}));
    const int rebuilds = cloth->rebuilds;
    // Three steps in one script: the cube shrinks to zero size, the cloth is recovered, which must
    // raise its rebuild count without undoing the zero size, and simulation is then switched off
    // for the next check.
    Run(R"(model:DisableColliderByBoneName("Bip001 Spine1", "_sim", true)
        model:RecoverAllSimObjWarpCloth(true)
        model:ForceSetWarpClothEnable(false, false, true))");
    EXPECT_EQ(cloth->cubeColliders[0].size, Vector3::Zero);
    EXPECT_GT(cloth->rebuilds, rebuilds);
    Run("model:DisableColliderByBoneName('Bip001 Pelvis', '_sim', true)");
    EXPECT_GT(cloth->sphereColliders[0].radius, 0) << "no cloth is simulated any more";
    Run("model:ForceSetWarpClothEnable(true, true, true)");

    // The collider is moved to a stray node that bears the name of a real bone. Relocation goes by
    // name, so the check compares the transforms themselves; equal names would prove nothing.
    cloth->sphereColliders[0].transform = &GameObject::Create("Bip001 Head")->transform();
    model->bodyPartModel->cloth->CheckClothSimComponentAndRelocateColliders(*cloth);
    EXPECT_EQ(cloth->sphereColliders[0].transform, model->skeletonView->GetBone("Bip001 Head"));
}

TEST_ALONE(ModelTest, WhatHasNoCoarserMeshesIsSimulatedOnlyWhileThePlayerIsNear)
{
    const auto model = Dressed();
    model->isMainPlayer = true;
    // Starting at level 1 makes the step to level 0 a real change, and the last round covers the
    // way back. The flag read from the hair material is 1 at level 0 and 0 at level 1.
    for (const LODLevel level : {LODLevel::LODLevel1, LODLevel::LODLevel0, LODLevel::LODLevel1}) {
        model->lodView->OnLODChanged(level, true);
        Play(0.1);
        const Ref<Material> hair = model->hairPartModel->RuntimeMaterials().at(0);
        EXPECT_EQ(hair->GetFloat("_IsUsedNormalMapForNormal"), level == LODLevel::LODLevel0);
    }
}

TEST_ALONE(ModelTest, ScriptsDyeTheGlowOfClothesAndGrowABeard)
{
    const auto model = Dressed();
    const auto materialOf = [&](const Held<AvatarPartModelLoader>& part) { return part->RuntimeMaterials().at(0); };
    const Ref<Material> cloth = materialOf(model->bodyPartModel);
    const Ref<Shader> ordinary = cloth->shader();
    ShowToScripts(model);
    // Each slot holds its own number, so a colour tells which slots it was read from: 1 to 4 must
    // reach the main colour and 9 to 12 the rim colour.
    Run(R"(local arrays = require "arrays"
        for slot = 1, 12 do arrays.effectColorAcc[slot] = slot end
        arrays.effectParticleNamesAcc[1] = 0
        model:ChangeBeardModel(10004, 1, Vector4(0.25, 0.5, 0.75, 1)))");
    EXPECT_EQ(materialOf(model->beardPartModel)->GetVector("_DyeHSV"), (Vector4{0.25f, 0.5f, 0.75f, 1}));

    constexpr Vector4 Main{1, 2, 3, 4}, Fresnel{9, 10, 11, 12};
    // The first shader has a single property for both colours. There the main colour must win, so
    // the second check expects Main again and not Fresnel.
    for (const auto& [shader, mainColor, rimColor] : {std::tuple{"Effect/ParticleAddHDR", "_TintColor", "_TintColor"},
                                                      {"Effect/ParticleComBlendCutoff", "_Color", "_LineColor"},
                                                      {"Effect/Universal Effect", "_MainColor", "_fnl_color"}}) {
        const Ref<Shader> glowing = Shader::Find(shader);
        ASSERT_TRUE(glowing) << shader;
        cloth->SetShader(glowing.Get());
        Run("model:ChangeBodyEffectColor()");
        EXPECT_EQ(cloth->GetVector(mainColor), Main) << shader;
        EXPECT_EQ(cloth->GetVector(rimColor), mainColor == rimColor ? Main : Fresnel) << shader;
    }
    // The glowing shaders were put on the same material that the next part reads _DyeColor0 from,
    // so the ordinary one has to return first.
    cloth->SetShader(ordinary.Get());

    Run("model:SetBodyColorSwift(true) model:ApplyBodySwift(0, true, 5, {Color(1, 0, 0, 1), Color(0, 0, 1, 1)}, 0, 0)");
    // An equal record must not end the cycling that a script began. The colour is therefore first
    // read after this change and must differ 0.3 seconds later.
    model->ChangeModel(Person().Get());
    Play(0.1);
    const Vector4 before = cloth->GetVector("_DyeColor0");
    Play(0.3);
    EXPECT_NE(cloth->GetVector("_DyeColor0"), before);
    // Sub id 0 takes the beard off and 1 puts one on. Both are checked straight after the script,
    // with no frames in between.
    Run("model:ChangeBeardModel(10004, 0, Vector4(0, 0, 0, 0))");
    EXPECT_FALSE(model->beardPartModel->modelObj);
    Run("model:ChangeBeardModel(10004, 1, Vector4(1, 1, 1, 1))");
    EXPECT_TRUE(model->beardPartModel->modelObj);
}

TEST_ALONE(ModelTest, SilkShowsADecalAndLosesIt)
{
    const auto model = Dressed();
    PartColors& colors = *model->bodyPartModel->colors;
    const Ref<Material> cloth = model->bodyPartModel->RuntimeMaterials().at(0);
    cloth->SetShader(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get());
    // The keyword is set on the asset behind the cloth and not on the runtime material itself. The
    // asset is what tells that the cloth is silk at heart, even while a decal has switched the
    // keyword off on the copy.
    model->shaderView->AssetOf(cloth)->EnableKeyword("_SILK_ON");
    // Gives one digit for each keyword in the order listed, so "010" means that the silk variant
    // of the decal is on while plain silk and the plain decal are off.
    const auto keywords = [&] {
        std::string on;
        for (const char* keyword : {"_SILK_ON", "_DECAL_SILK_ON", "_DECAL_ON"})
            on += cloth->IsKeywordEnabled(keyword) ? '1' : '0';
        return on;
    };
    std::optional<Entites::BodyDecal> decal(std::in_place);
    decal->bodyDecalInfo.path = "character/10004/models/face/10000/textures.nm/10004_10000_facial_mask.tga";
    colors.SetBodyDecalColor(decal, {}, {}, {});
    colors.ApplyBodyDecalColor();
    EXPECT_EQ(keywords(), "010");
    // The decal object still exists, but an empty path counts as no decal. Silk then returns,
    // already through SetBodyDecalColor.
    decal->bodyDecalInfo.path.clear();
    colors.SetBodyDecalColor(decal, {}, {}, {});
    EXPECT_EQ(keywords(), "100");
}

TEST_ALONE(ModelTest, ScriptsChooseTheDetailOfHairAndCloth)
{
    const auto model = Dressed(Person(2));
    const auto skirt = model->bodyPartModel->modelObj->transform().Find("skirt_sim")->gameObject().GetComponent<Cloth>();
    skirt->physics = Make<ClothPhysics>();
    ShowToScripts(model);
    // The asserts stand inside the script because the flag is set and cleared again within the
    // same run; afterwards the first state could no longer be seen.
    Run(R"(model:SetHairForceLodHD(true)
        assert(model:IsHairLodHD())
        model:SetHairForceLodHD(false)
        assert(not model:IsHairLodHD())
        model:SetWarpClothStableLevel(2, true)
        model:SetEntityUpdateWhenOffscreen())");
    EXPECT_EQ(skirt->physics->stabilityLevel, 2);
    EXPECT_TRUE(model->facePartModel->skinnedMeshRenderer->updateWhenOffscreen);
}

TEST_ALONE(ModelTest, ModelsShareAControllerOfTheHostUntilTheLastLeavesIt)
{
    const Record record = Person();
    // These two fields choose a controller of the host. A plain Person has none, which is why
    // controller() is empty once the second model goes back to it.
    record->animatorName = "10004_simple";
    record->playableMode = 1;
    const auto first = Dressed(record), second = Dressed(Person());
    second->ChangeModel(record.Get());  // from an animator of the client's
    Settle(second);
    const auto controllerOf = [](const Ref<ModelView>& model) { return model->animator()->controller(); };
    // The pelvis is looked up at each call, since a change of record can bring another body. A
    // height that differs after 0.3 seconds shows that the clip is really playing and not merely
    // assigned.
    const auto moves = [](const Ref<ModelView>& model) {
        const auto pelvis = model->skeletonView->GetBone("Bip001 Pelvis");
        const float before = pelvis->localPosition().y;
        Play(0.3);
        return pelvis->localPosition().y != before;
    };
    const auto shared = controllerOf(first);
    ASSERT_TRUE(shared);
    EXPECT_EQ(controllerOf(second), shared);
    EXPECT_TRUE(moves(first) && moves(second));
    // The freeze of 0.2 seconds is still running when the model is removed and its body becomes
    // free for the next one. The 0.3 seconds inside moves() reach past its end, so a freeze that
    // outlived its wearer would break the pause here.
    first->animatorView()->FrameFreeze(0.2f);
    Remove(first);
    const auto next = Dressed(record);
    next->animatorView()->PauseAnim();
    EXPECT_FALSE(moves(next)) << "the end of a freeze that the body's former wearer began";
    Remove(next);
    EXPECT_TRUE(moves(second));
    second->ChangeModel(Person().Get());
    EXPECT_FALSE(controllerOf(second));
    EXPECT_TRUE(moves(second));
    Play(1);
    // Holding a Ref doesn't keep the controller alive: it turns empty once the last model has left
    // and a second has passed.
    EXPECT_FALSE(shared);
}

TEST_ALONE(ModelTest, APauseThatEndsUnderAnotherControllerHasEndedForAll)
{
    const Record record = Person();
    record->animatorName = "10004_simple";
    record->playableMode = 1;
    const auto model = Dressed(record);
    // The pause begins under the host's controller and ends under the client's animator. Were it
    // remembered with the controller, the return to the first record would find the animation
    // still standing.
    model->animatorView()->PauseAnim();
    model->ChangeModel(Person().Get());
    model->animatorView()->ResumeAnim();
    model->ChangeModel(record.Get());
    const float before = model->animator()->CurrentState(0).normalizedTime;
    Play(0.3);
    EXPECT_GT(model->animator()->CurrentState(0).normalizedTime, before);
}

TEST_ALONE(ModelTest, APreloadedControllerOfTheHostOutlivesItsModels)
{
    const char* path = "character/10004/ani/10004_simple.controller";
    const Manager::ClipRefCache& clips = AppFacade::playableManager->animClipCache();
    const int before = clips.aliveCount();
    AppFacade::resManager->PreloadAnim(path);
    // Three counts are compared: before the preload, during it, and after a model has come and
    // gone. The model may release what it took itself, but not the clips held by the preload.
    const int held = clips.aliveCount();
    EXPECT_GT(held, before);

    const Record record = Person();
    record->animatorName = "10004_simple";
    record->playableMode = 1;
    const auto model = Dressed(record);
    const auto controller = model->animator()->controller();
    Remove(model);
    Play(1);
    EXPECT_TRUE(controller);
    EXPECT_EQ(clips.aliveCount(), held);
    // Ending the preload is the last release, so the cache entry and the clips must be gone
    // immediately, without another frame.
    AppFacade::resManager->RemovePreloadAnim(path);
    EXPECT_FALSE(AppFacade::playableManager->HasAnimatorControllerCache(path));
    EXPECT_EQ(clips.aliveCount(), before);
}

TEST_ALONE(ModelTest, ModelsThatWaitForOneControllerShareItsData)
{
    const Record record = Whole();
    record->animFolder = 40001;
    record->animatorName = "40001_ani";
    const char* path = "character/40001/ani/40001_ani.bytes";
    // If the data were cached already, neither model would have to wait and the test would say
    // nothing about shared loading.
    ASSERT_FALSE(AppFacade::playableManager->HasCtrlCache(path));
    const Ref<ModelView> models[] = {NewModel(false), NewModel(false)};
    // Both models are asked before either is settled, so the second request arrives while the
    // first is still open. Two separate loads would leave one model with data of its own, and the
    // count would be 3.
    for (const auto& model : models) model->ChangeModel(record.Get());
    for (const auto& model : models) Settle(model);
    EXPECT_EQ(AppFacade::playableManager->GetCtrlCache(path).use_count(), 4);  // with the cache and this call
}

TEST_ALONE(ModelTest, AModelGoesOnWhenThePreloadOfItsControllerEndsAndThePreloadWhenAModelLeaves)
{
    constexpr char Controller[] = "character/10004/ani/10004_simple.controller";
    const Record record = Person();
    record->animatorName = "10004_simple";
    record->playableMode = 1;
    // A minute of play gives the unloading of unused clips time to act before the pelvis is
    // watched. A model that relied on someone else's hold would have stopped moving by then.
    const auto lastsForMinutes = [](const Ref<ModelView>& model) {
        Play(60);
        const auto pelvis = model->skeletonView->GetBone("Bip001 Pelvis");
        const float before = pelvis->localPosition().y;
        Play(0.3);
        return pelvis->localPosition().y != before;
    };
    Manager::PlayableManager::CACHE_FREE_SIZE = 0;
    const auto me = Make<Entites::EntityMainPlayer>(GameObject::Create("shell").Get());
    AppFacade::entityManager->RegisterMainPlayer(me.Get());  // clips are unloaded only while there is one
    AppFacade::resManager->PreloadAnim(Controller);
    const auto model = Dressed(record);
    // First direction: the model was dressed while the preload held the controller, and must go on
    // when that hold ends. Below it is the reverse, where the model leaves and the preload stays.
    AppFacade::resManager->RemovePreloadAnim(Controller);
    EXPECT_TRUE(lastsForMinutes(model));

    AppFacade::resManager->PreloadAnim(Controller);
    Remove(model);
    Play(1);
    EXPECT_TRUE(AppFacade::playableManager->HasPreloadAnimator(Controller));
}

TEST_ALONE(ModelTest, ABodyForgetsItsWearer)
{
    constexpr int Smith = 20001;
    const std::string name = PrefabLoadTask::GetAssetName(Smith, 0, PrefabLoadTask::CharacterFolder);
    // A second copy of the same prefab that no model ever wears. It is the standard against which
    // the returned body is compared, so it has to be made before anything is changed.
    Ref<GameObject> fresh;
    AppFacade::entityCacheManager->SpawnInstance(
        PrefabLoadTask::GetBundlePath(Smith, name, PrefabLoadTask::CharacterFolder), name,
        [&](Ref<GameObject> made) { fresh = made; }, true);
    fresh->transform().SetParent(nullptr);
    fresh->SetActive(true);

    const Record smith = Whole(Smith);
    smith->animFolder = Physique;
    smith->animatorName = "10004_ani";
    const auto model = Dressed(smith);
    const auto body = model->skeletonView->skeletonRoot;
    const Ref<Transform> cheek = model->skeletonView->GetBone("Bn_Cheek_L");
    const auto face = model->physiqueModel->faceSkinMesh;
    Play(1);

    // From here to the removal, different kinds of traces are left on the body: a moved bone, an
    // added component, a foreign child, face shapes and render settings, a changed parent,
    // activity, layer and animator settings. Anything that the return to the pool forgets to undo
    // shows up in the comparison. The result of materials() is dropped; the call is made for its
    // effect on the renderer.
    cheek->SetLocalPosition(cheek->localPosition() * 2);
    cheek->gameObject().AddComponent<DynamicBoneCollider>();
    const Ref<GameObject> plate = GameObject::Create("Plate");
    plate->transform().SetParent(cheek.Get());
    for (size_t shape = 0; shape < face->sharedMesh->blendShapes.size(); ++shape)
        face->SetBlendShapeWeight(static_cast<int>(shape), 50);
    face->materials();
    face->excludedMaterialMask = 1;
    face->SetSortCenter(true, Vector3::One, 3);
    face->transform().SetParent(body.Get());
    face->gameObject().SetActive(false);
    body->gameObject().layer = LayerDefine::LAYER_HIDE_ENTITY;
    model->animator()->speed = 0;
    model->animator()->culling = AnimatorCulling::NeverCull;
    model->animator()->skipFrame = SkipFrameMode::ForceNotSkip;
    AnimatorLod::center = &model->animator()->transform();

    model->DestroyAllModel(true);
    EXPECT_FALSE(AnimatorLod::center) << "people are drawn finely about the player, not about whoever wears his former body";
    // The plate hangs on a bone but isn't part of the body. It must be handed to the model's root,
    // or it would go into the pool and turn up on the next wearer.
    EXPECT_EQ(plate->transform().parent(), model->modelRoot.Get());
    // Comparing with an empty list, and not just asking whether there are differences, makes a
    // failure print what was left over.
    EXPECT_EQ(CopyDifferences::Of(body->gameObject(), *fresh), std::vector<std::string>{});
    model->ChangeModel(smith.Get());
    // The same object has to come back, which shows that the cleaned body really went through the
    // pool and wasn't replaced by a new copy.
    EXPECT_EQ(model->skeletonView->skeletonRoot, body);

    // A missing bone can't be put back as a changed value can, so this body must be destroyed and
    // not parked. The frame after the removal lets the destruction happen.
    DestroyNow(&cheek->gameObject());
    model->DestroyAllModel(true);
    Play(FRAME);
    EXPECT_FALSE(body) << "it has lost a part, so nobody else gets it";
}

TEST_ALONE(ModelTest, APersonDoesNotKeepTheSkinOfAnNPC)
{
    const auto model = Dressed(Whole(20001));
    // This checks the starting point: if the first body left the skin white, the last line would
    // hold even when nothing was reset.
    EXPECT_NE(model->shaderView->skinColor, Color::White);
    model->ChangeModel(Person().Get());
    Settle(model);
    EXPECT_EQ(model->shaderView->skinColor, Color::White);
}

TEST_ALONE(ModelTest, WhatIsTakenOffAfterItsPoolWasClearedGoes)
{
    const auto model = Dressed(Whole());
    const auto body = model->skeletonView->skeletonRoot;
    // The body is being worn while the unused cache is cleared, so it survives the clearing but
    // has no pool to return to. Taking it off must then destroy it.
    AppFacade::entityCacheManager->ClearUnusedCache(true);
    model->DestroyAllModel(true);
    Play(FRAME);
    EXPECT_FALSE(body);
}

TEST_ALONE(ModelTest, AHandReachesForItsTarget)
{
    const auto model = Dressed();
    const auto hand = model->skeletonView->GetBone("Bip001 L Hand"), shoulder = model->skeletonView->GetBone("Bip001 L UpperArm");
    const Quaternion lowered = shoulder->localRotation();
    Transform& cup = GameObject::Create("cup")->transform();
    // The cup lies 30 percent of the way from hand to shoulder and 0.1 higher, so the arm has to
    // bend to touch it.
    cup.SetPosition(Vector3::Lerp(hand->position(), shoulder->position(), 0.3f) + Vector3::Up * 0.1f);
    model->SetHandIKTarget(&cup, true);  // without its bones nothing happens
    model->InitHandIK("Bip001 L Hand", "Bip001 L Forearm", "Bip001 L UpperArm", true);
    model->SetHandIKBendMode(0, true);
    model->SetHandIKWeight(1, 0, true);
    // The target is set a second time because the first call came before InitHandIK had named the
    // bones.
    model->SetHandIKTarget(&cup, true);
    // The first round leaves the cup where it is and the second lifts it by 0.1. The hand must
    // follow within a single frame, to a thousandth of a unit.
    for (const float height : {0.0f, 0.1f}) {
        cup.SetPosition(cup.position() + Vector3::Up * height);
        Play(FRAME);
        EXPECT_LT(Vector3::Distance(hand->position(), cup.position()), 1e-3f);
    }
    model->SetHandIKWeight(0, 0, true);
    Play(FRAME);
    EXPECT_LT(Quaternion::Angle(shoulder->localRotation(), lowered), 1) << "also where no clip moves it back";
}

TEST_ALONE(ModelTest, AnOutfitChangesItsVariant)
{
    const auto model = Dressed();
    model->ChangeFashionColor(true, 0);  // an ordinary one stays as it is
    const auto outfit = model->bodyPartModel->skinnedMeshRenderer->gameObject().AddComponent<ChangeCloth>();
    constexpr std::string_view Pattern = "character/10004/models/face/10000/textures.nm/10004_10000_facial_mask.tga";
    model->SetClothTexture(Pattern, Pattern, Pattern, true);
    model->SetClothTexture(Pattern, Pattern, Pattern, false);
    ShowToScripts(model);
    Run("model:ChangeFashionColor(true, 0)");
    EXPECT_TRUE(outfit->current);
    // Turning the change off doesn't clear the chosen variant: current is still set, also after a
    // further call with false.
    model->TurnOffChangeCloth();
    Run("model:ChangeFashionColor(false, 0)");
    EXPECT_TRUE(outfit->current);
}

TEST_ALONE(ModelTest, APooledOutfitStartsWithItsFirstVariant)
{
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    // The component goes onto the loaded prefab and not onto a copy, so instances made from it
    // afterwards carry it. This has to happen before the first model is dressed.
    SharedAssets::Load<GameObject>("Character/30101/prefabs/30101_skeleton.prefab")->Collect(skins, true);
    skins.at(0)->gameObject().AddComponent<ChangeCloth>();
    Dressed(Whole());  // the pool lives as long as one of its copies is worn
    Ref<ChangeCloth> last;
    // The first round leaves a chosen variant and the turned-off state behind. The second must
    // receive the same object from the pool and find both cleared.
    for (int wearer = 0; wearer < 2; ++wearer) {
        const auto model = Dressed(Whole());
        const auto outfit = model->gameObject().InChildren<ChangeCloth>(true);
        if (wearer > 0) EXPECT_EQ(outfit, last);
        EXPECT_FALSE(outfit->current || outfit->turnOff);
        model->ChangeFashionColor(true, 0);
        EXPECT_TRUE(outfit->current);
        model->TurnOffChangeCloth();
        last = outfit;
        Remove(model);
        Play(0.2);
    }
}

TEST_ALONE(ModelTest, EyesTurnWithoutAFaceAndOnePutOnLaterSpeaksToo)
{
    const Record record = Person();
    // Face 0 means that none is worn. The facial component is thus created with no face to hold on
    // to, yet it must already turn the eyes, whose bones belong to the skeleton.
    record->modelInfo->face = 0;
    const auto model = Dressed(record);
    model->CreateFacialAnimationComponent();
    const Quaternion turned{0, 1, 0, 0};
    model->facialAnimationComponent->RotateEyes(turned, turned);
    EXPECT_EQ(model->skeletonView->GetEyeBallBone(true)->localRotation(), turned);

    // The face changes twice, so the component has to move on to a new mesh each time and not stay
    // with the first one it found. The weight is read from the face worn last.
    for (const int face : {1, 10000}) {
        record->modelInfo->face = face;
        model->ChangeModel(record.Get());
        Settle(model);
        AppFacade::facialAnimationManager->PlayAdditiveAnimation(model.Get(), FacialAnimation::MaskType::All, "smile",
                                                                 FacialAnimation::Category::GAME_FACIAL);
        Play(10 * FRAME);
    }
    EXPECT_GT(model->GetFacePartSkinnedMeshRenderer()->GetBlendShapeWeight(0), 10);
}

TEST_ALONE(ModelTest, AFailureCostsOnlyItsOwnRecord)
{
    const auto model = NewModel();
    std::string notes;
    NoteEvents(*model, notes);
    // Three failures follow each other in one queue: a throwing action, a throwing coroutine and a
    // hair that can't be loaded. In the expected notes just "hair" is missing, and the model still
    // becomes visible.
    model->queue->PushAction([] { throw std::runtime_error("broken handler"); });
    model->queue->PushAsyncAction(BrokenRoutine());
    model->ChangeModel(Person(1, 77).Get());
    Settle(model);

    EXPECT_EQ(notes, "skeleton body face eyeball finish ");
    EXPECT_TRUE(model->isVisible());
    // The count of 1 shows that each exception was reported, and reported once.
    EXPECT_EQ(log.Take("broken handler"), 1);
    EXPECT_EQ(log.Take("broken routine"), 1);
    log.Take("10004_77_hair");
}

TEST_ALONE(ModelTest, RandomChangesEndInTheLastRequestAndLeaveNothingBehind)
{
    // The seed is printed so that a failing run can be repeated by giving the same one to the test
    // program.
    const unsigned seed = testing::UnitTest::GetInstance()->random_seed();
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(seed);
    const auto below = [&](int count) { return static_cast<int>(random() % count); };
    const int controllers = AppFacade::playableManager->controllerCount(), lent = LentInstances();

    struct Wearer {
        Ref<ModelView> model;
        Record record;
    };
    std::vector<Wearer> wearers;
    // The first wearer loads at once and the other three over frames, so both ways are mixed in
    // the same run.
    for (int i = 0; i < 4; ++i) wearers.push_back({NewModel(i == 0), nullptr});
    for (int step = 0; step < 300; ++step) {
        auto& [model, record] = wearers[below(4)];
        // Of ten equally likely actions, six change the record, one of them to a Whole; two change
        // the level of detail, one the visibility, and one replaces the model.
        const int action = below(10);
        if (action < 6) {
            record = action == 0 ? Whole() : Person(below(3), below(3));
            model->ChangeModel(record.Get());
        } else if (action < 8) {
            model->lodView->OnLODChanged(static_cast<LODLevel>(below(3)), below(2));
        } else if (action == 8) {
            model->SetModelVisible(below(2));
        } else {
            // The new model takes its place before the old one is removed, possibly in the middle
            // of loading. The record is cleared because the newcomer has not been asked for
            // anything yet.
            Remove(std::exchange(model, NewModel(below(4) == 0)));
            record = nullptr;
        }
        // With 0 to 3 frames between steps, many requests meet a model that is still busy with an
        // earlier one.
        for (int frames = below(4); frames > 0; --frames) Play(FRAME);
    }

    for (const auto& [model, record] : wearers) {
        Settle(model);
        // Part ids can be compared only where the record has a modelInfo.
        if (record && record->modelInfo) {
            EXPECT_EQ(model->bodyPartModel->ModelID(), record->modelInfo->body);
            EXPECT_EQ(model->hairPartModel->ModelID(), record->modelInfo->hair);
        }
        for (const auto& renderer : model->shaderView->GetRenderer()) {
            EXPECT_TRUE(renderer->mesh()) << renderer->name();
            // Loading must not override the visibility last asked for: parts that arrive while the
            // model is hidden stay inactive.
            EXPECT_EQ(renderer->gameObject().activeInHierarchy(), model->isCustomVisible);
        }
        // One child is the skeleton of the last request. A second one would be left over from a
        // request that was overtaken.
        EXPECT_EQ(model->modelRoot->childCount(), record ? 1 : 0);
        ExpectOwnBones(model->gameObject());
        Remove(model);
    }
    EXPECT_EQ(AppFacade::playableManager->controllerCount(), controllers);
    // Parked bodies are inspected as well. A skin bound to another body's bones would do harm only
    // for the next wearer, and a 10004 skeleton must have given up its body, face and hair before
    // it is parked.
    for (const Transform* parked : AppFacade::entityCacheManager->entityCacheRoot()->children()) {
        ExpectOwnBones(parked->gameObject());
        if (parked->NameContains("10004_skeleton")) EXPECT_FALSE(parked->gameObject().InChildren<Renderer>(true));
    }
    // The number taken before the first model is reached again only if every copy lent out in the
    // run has been given back, including those for requests dropped midway.
    EXPECT_EQ(LentInstances(), lent);
}
