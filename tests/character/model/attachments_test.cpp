/*
 * Dresses models with weapons, addons, decorations, mounts, instruments and fur, and checks where
 * each piece hangs, how it looks and what stays behind afterwards. A test usually fills a record,
 * hands it to the model, waits for the loads and then reads bones, materials or counts. Pieces
 * come from pools shared by all models, so several tests also check that an instance goes back as
 * it came. Some calls go through Lua, because scripts steer the same models. Expected warnings are
 * counted or taken from the log.
 */
#include "app/const/shader_config_data.h"
#include "character/animation/controller/playable_controller.h"
#include "character/model/attachment_test.h"
#include "character/model/attachments/float_decoration_view.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/bubble/scene_avatar_bubble.h"
#include "character/model/lod_view.h"
#include "character/model/model_view_info.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_utility.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/render_texture.h"
#include "resources/resources_manager.h"

#include <random>

/// No pooled instance holds another or one's bones, and none that was lent since is still out.
static void ExpectPoolsClean(int controllers, int lentInstances)
{
    EXPECT_EQ(Controllers(), controllers);
    for (const Transform* parked : AppFacade::entityCacheManager->entityCacheRoot()->children()) {
        // A piece left hanging on a parked instance would add its renderer to the count. Bodies
        // have two of their own.
        EXPECT_LE(ComponentsBelow<Renderer>(parked->gameObject(), Search::All).size(), parked->NameContains("_body") ? 2u : 1u)
            << Tree(*parked);
        for (const auto& renderer : ComponentsBelow<Renderer>(parked->gameObject(), Search::All)) {
            EXPECT_TRUE(renderer->enabled()) << parked->name();
            if (const auto skin = renderer.As<SkinnedMeshRenderer>()) {
                // A bone outside the parked instance would belong to one that can be lent to
                // somebody else or be destroyed.
                for (const auto& bone : skin->bones) EXPECT_TRUE(bone && bone->IsChildOf(*parked)) << parked->name();
            }
        }
    }
    // Once the parked instances are cleared, the rest are those still lent out, which must be as
    // many as before the test.
    AppFacade::entityCacheManager->ClearUnusedCache(false);
    EXPECT_EQ(AppFacade::entityCacheManager->GetTotalInstanceCount(), lentInstances);
}

TEST_ALONE(AttachmentTest, AFullRecordGivesOneModelAndAChangeOfPhysiqueLeavesNothingBehind)
{
    const int controllers = Controllers(), lent = LentInstances();
    // One model loads its parts over time and the other at once; both must end with the same
    // hierarchy.
    const auto later = NewModel(false), atOnce = NewModel(true);
    Change(later, Everything());
    Change(atOnce, Everything());
    const std::string tree = Tree(*later->modelRoot);
    EXPECT_EQ(Tree(*atOnce->modelRoot), tree);
    EXPECT_EQ(later->shaderView->GetRenderer().size(), 12u);
    EXPECT_EQ(ParentOf(later->skeletonView->skeletonRoot), "HP_ride");
    EXPECT_EQ(ParentOf(later->GetAddonTrans(0)), "HP_saddlebag");
    EXPECT_EQ(later->GetInstrumentTransform()->localPosition(), (Vector3{0, 0, 0.5f}));
    EXPECT_EQ(Controllers(), controllers + 8);

    const int instances = AppFacade::entityCacheManager->GetTotalInstanceCount();
    const auto horse = later->GetFlyRideTransform();
    // An equal record must change nothing: the horse is the very same object and no instance is
    // added.
    Change(later, Everything());
    EXPECT_EQ(later->GetFlyRideTransform(), horse);
    EXPECT_EQ(Tree(*later->modelRoot), tree);
    EXPECT_EQ(AppFacade::entityCacheManager->GetTotalInstanceCount(), instances);

    // The plain record takes everything off, so a single child remains below the root.
    Change(later, Whole());
    EXPECT_EQ(later->modelRoot->childCount(), 1);
    EXPECT_FALSE(later->isInRide || later->horseController || later->HasWeapon());
    Remove(later), Remove(atOnce);
    ExpectPoolsClean(controllers, lent);
}

TEST_ALONE(AttachmentTest, WeaponSlotsRememberAndOtherIdsReachOneModel)
{
    const Record record = Person();
    record->weaponsInfo = Swords();
    const auto model = Dressed(record);
    EXPECT_EQ(ParentOf(model->GetWeaponTransform(0)), "HP_back");
    model->ChangeWeaponState(0, true);
    // For slot 0 the ids 0 and 100 reach the first sword and 200 the second, so hiding 200 leaves
    // 100 in sight.
    model->SetWeaponVisible(200, false);
    EXPECT_TRUE(IsDrawn(model->GetWeaponTransform(100)));
    EXPECT_FALSE(IsDrawn(model->GetWeaponTransform(200)));
    // None of these reaches a weapon: 2, 102 and 202 would be slot 2, which is past the list, and
    // 201 is slot 1, which is empty. Together they may warn once.
    for (const int id : {-100, -1, 2, 99, 102, 202, 201}) {
        model->ChangeWeaponState(id, false);
        EXPECT_FALSE(model->GetWeaponTransform(id)) << id;
    }

    // The slot remembers that its weapon was drawn, so the new sword goes straight into the hand.
    // That the old second sword was hidden isn't carried over.
    record->weaponsInfo = {Swords(2)[0]};
    Change(model, record);
    EXPECT_EQ(ParentOf(model->GetWeaponTransform(0)), "HP_hand_right");
    EXPECT_EQ(model->GetWeaponTransform(0)->localPosition(), (Vector3{0, 0.14f, 0}));
    EXPECT_TRUE(IsDrawn(model->GetWeaponTransform(200)));
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "Weapon is null!"), 1);

    // The first id stays the same, so the change of the second alone must be noticed, both when it
    // goes and when it comes back.
    for (const int second : {0, Sword}) {
        record->weaponsInfo[0].modelId2 = second;
        Change(model, record);
        EXPECT_EQ(static_cast<bool>(model->GetWeaponTransform(200)), second != 0) << "one of a pair is another weapon";
    }
}

TEST_ALONE(AttachmentTest, AWeaponDoesNotSwingWithTheRibbonItHangsOn)
{
    const Record armed = Person();
    armed->weaponsInfo = {Swords()[0], Swords()[0]};
    const auto model = Dressed();
    // The swinging bone is there before any weapon, so hanging a weapon on it has to enter the
    // exclusion, and taking it off has to remove it.
    const auto ribbon = model->skeletonView->GetBone("HP_back")->gameObject().AddComponent<DynamicBoneBuiltin>();
    Change(model, armed);
    EXPECT_FALSE(ribbon->exclusions.empty());
    // Slot 0 moves to the hand while slot 1 stays on the back. The exclusion may end only with the
    // last weapon on the ribbon.
    model->ActionChangeWeaponNode(0, "HP_hand_left");
    EXPECT_EQ(ParentOf(model->GetWeaponTransform(0)), "HP_hand_left");
    armed->weaponsInfo[0] = {};
    Change(model, armed);
    EXPECT_FALSE(ribbon->exclusions.empty()) << "its twin still hangs there";
    Change(model, Person());
    EXPECT_TRUE(ribbon->exclusions.empty());
}

TEST_ALONE(AttachmentTest, AnEmptySlotRemembersWhereTheNextAddonHangs)
{
    const Record record = Person();
    record->addonInfo = {{}, AnimatedAddon("HP_back")};
    record->addonInfo[1].hangData->attachHp = "HP_hand_left";
    const auto model = Dressed();
    Change(model, record);
    EXPECT_EQ(ParentOf(model->GetAddonTrans(1)), "HP_back");
    Change(model, Person());
    EXPECT_FALSE(model->GetAddonTrans(1));
    // The slot is empty at this moment. The wish is kept and decides the bone when the next addon
    // arrives.
    model->ChangeAddonState(1, true, false);
    Change(model, record);
    EXPECT_EQ(ParentOf(model->GetAddonTrans(1)), "HP_hand_left");

    const Vector3 place = model->GetAddonTrans(1)->position();
    // With the last argument true the addon changes its parent but keeps its place in the world.
    model->ChangeAddonState(1, false, true);
    EXPECT_EQ(ParentOf(model->GetAddonTrans(1)), "HP_back");
    EXPECT_LT(Vector3::Distance(model->GetAddonTrans(1)->position(), place), 1e-4f);
}

TEST_ALONE(AttachmentTest, AHatCutsTheHairAndHidesTheEarsUntilItLeaves)
{
    const Record record = Person();
    record->modelInfo->hairColor.emplace().dye0Color = {1, 0, 0, 1};
    record->foxEarInfo = Hung<FoxPartItemInfo>(Fur, "", "Bip001 Head");
    // Two of the same hat model, of which the first alone hides the ears, cuts the hair and has a
    // colour.
    record->decorationInfo = {Decoration(Hat, 1, 11), Decoration(Hat, -1, 12)};
    DecorationItemInfo& hat = record->decorationInfo[0];
    hat.hideFoxEar = true, hat.affectHair = 1, hat.hairHeightCut = 0.5f;
    hat.decorationColor.emplace().color3 = {0, 1, 0, 1};
    const auto model = NewModel();
    Change(model, record);

    const auto ears = model->skeletonView->GetBone("fur")->gameObject().GetComponent<SkinnedMeshRenderer>();
    const auto hair = model->hairPartModel->skinnedMeshRenderer->sharedMaterial();
    // The fur brings its own skin but must follow the wearer's head bone.
    EXPECT_EQ(ears->rootBone, model->skeletonView->GetBoneInMainRoot("Bip001 Head"));
    EXPECT_EQ(ears->sharedMaterial()->GetVector("_DyeColor0"), (Vector4{1, 0, 0, 1}));
    EXPECT_FALSE(ears->enabled());
    EXPECT_EQ(hair->GetVector("_HatLine").w, 0.5f);
    // A negative number finds a decoration by its model: -6001 * 1000 reaches the hat without its
    // appearance id.
    const auto felt = model->GetDecorationTransform(-Hat * 1000)->gameObject().InChildren<Renderer>(true)->sharedMaterial();
    EXPECT_EQ(felt->GetVector("_DyeColor1"), (Vector4{0, 1, 0, 1}));
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "Addons not initialized!"), 1);

    // Every step turns the hat's effect over, starting from shown. Hiding it, giving it no bone,
    // hanging it on the back or culling it each gives the hair and ears back, and the next step
    // undoes that. The last pair shows that a reset also ends the hiding.
    const std::function<void()> hideAndShow[] = {
        [&] { model->ChangeDecorationVisible(11, false); },  [&] { model->ChangeDecorationVisible(11, true); },
        [&] { model->ChangeDecorationHang(11, ""); },        [&] { model->ChangeDecorationHang(11, "Bip001 Head"); },
        [&] { model->ChangeDecorationHang(11, "HP_back"); }, [&] { model->ChangeDecorationHang(11, "Bip001 Head"); },
        [&] { model->SetDecorationCulled(true); },           [&] { model->SetDecorationCulled(false); },
        [&] { model->ChangeDecorationVisible(11, false); },  [&] { model->ResetDecorationSetting(11, hat); }};
    bool isShown = true;
    for (const auto& change : hideAndShow) {
        change();
        isShown = !isShown;
        EXPECT_EQ(hair->IsKeywordEnabled(Const::ShaderConfigData::HAIR_HAT_KEYWORLD), isShown);
        EXPECT_EQ(ears->enabled(), !isShown);
    }

    // Two decorations cut the hair at 0.5 and 0.25. When the first goes, its line must give way to
    // that of the other instead of staying or being switched off.
    std::vector helmet{hat, Decoration(Hat, 3, 14)};
    helmet[1].affectHair = 1, helmet[1].hairHeightCut = 0.25f;
    model->ChangeDecotarion(&helmet);
    Settle(model);
    helmet.erase(helmet.begin());
    model->ChangeDecotarion(&helmet);
    EXPECT_EQ(hair->GetVector("_HatLine").w, 0.25f) << "the other one still cuts it";

    // This one neither cuts hair nor hides ears, so both effects must end with the helmet.
    const std::vector other{Decoration(Hat, 3, 13)};
    model->ChangeDecotarion(&other);
    EXPECT_FALSE(model->GetDecorationTransform(11));
    EXPECT_TRUE(ears->enabled());
    EXPECT_FALSE(hair->IsKeywordEnabled(Const::ShaderConfigData::HAIR_HAT_KEYWORLD));
}

TEST_ALONE(AttachmentTest, WhatAFadingModelPutsOnIsDyedAsLongAsItsRecordSays)
{
    const Record record = Person();
    record->modelInfo->hairColor.emplace().dye0Color = {1, 0, 0, 1};
    record->foxEarInfo = Hung<FoxPartItemInfo>(Fur, "", "Bip001 Head");
    record->rideFlyInfo = Ride(Horse);
    record->decorationInfo = {Decoration(Hat, 1, 11)};
    record->decorationInfo[0].decorationColor.emplace().color3 = {0, 1, 0, 1};
    const auto model = NewModel();
    // The model is half transparent before anything is put on, so each piece arrives while the
    // model shows other materials than usual. The dye must reach the material that is drawn.
    model->shaderView->SetTransparentAlpha(0.5f);
    Change(model, record);
    // Reads the material afresh on each call, because a change may put another one in its place.
    const auto shown = [](const Ref<Transform>& node) { return node->gameObject().InChildren<Renderer>(true)->sharedMaterial(); };
    EXPECT_EQ(shown(model->skeletonView->GetBone("fur"))->GetVector("_DyeColor0"), (Vector4{1, 0, 0, 1}));
    EXPECT_EQ(model->rideFlyModel->renderers[0]->sharedMaterial()->GetVector("_DyeColor0"), (Vector4{1, 0, 0, 1}));
    EXPECT_EQ(shown(model->GetDecorationTransform(-Hat * 1000))->GetVector("_DyeColor1"), (Vector4{0, 1, 0, 1}));

    // Still transparent, but the record no longer has colours. The old dye must not stay on pieces
    // that are kept.
    record->modelInfo->hairColor.reset();
    record->decorationInfo[0].decorationColor.reset();
    Change(model, record);
    EXPECT_NE(shown(model->skeletonView->GetBone("fur"))->GetVector("_DyeColor0"), (Vector4{1, 0, 0, 1}));
    EXPECT_NE(model->rideFlyModel->renderers[0]->sharedMaterial()->GetVector("_DyeColor0"), (Vector4{1, 0, 0, 1}));
    EXPECT_NE(shown(model->GetDecorationTransform(-Hat * 1000))->GetVector("_DyeColor1"), (Vector4{0, 1, 0, 1}));
}

TEST_ALONE(AttachmentTest, AnOrnamentInTheHairStaysSingle)
{
    const Record record = Person(1, 2);
    record->decorationInfo = {Decoration(Hat, 1, 11)};
    // The ornament hangs on a bone of the hair, so exchanging the hair takes away the very node it
    // hangs on.
    record->decorationInfo[0].hangData->hangHp = "HP_Hair_Center";
    const auto model = NewModel();
    Change(model, record);
    const auto ornament = model->GetDecorationTransform(11);
    ASSERT_EQ(ParentOf(ornament), "HP_Hair_Center");
    record->modelInfo->hair = 1;
    Change(model, record);

    const std::string tree = Tree(*model->modelRoot);
    // The first and the last place of the name are the same when it occurs once; a copy left on
    // the old hair would set them apart.
    EXPECT_EQ(tree.find(ornament->name()), tree.rfind(ornament->name())) << tree;
}

TEST_ALONE(AttachmentTest, ScriptsDyeTheFurAndShapeTheEars)
{
    const Record record = Person();
    record->foxEarInfo = Hung<FoxPartItemInfo>(Fur, "", "Bip001 Head");
    record->addonInfo = {Hung<AddonItemInfo>(Fur, "", "HP_back")};
    const auto model = NewModel();
    Change(model, record);
    const auto skinOf = [](const Ref<Transform>& node) { return node->gameObject().InChildren<SkinnedMeshRenderer>(true); };
    const auto ears = skinOf(model->foxEarModel->GetAddonTrans(0)), collar = skinOf(model->GetAddonTrans(0));
    // The shape is added by hand so that the script's call has one to find by name.
    ears->sharedMesh->blendShapes.emplace_back().name = "Fox_Ear";

    ShowToScripts(model);
    // Entries 7 to 10 of the shared array are the first colour and 11 to 14 the second, so the fur
    // gets (0.5, 0.25, 0, 1).
    Run(R"(local slots = require("arrays").foxPartAcc
        for i, value in ipairs {0.5, 0.25, 0, 1, 0, 0, 0, 1} do slots[6 + i] = value end
        model:ChangeFoxColor()
        model:ChangeAddonFoxColor()
        model:SetFoxEarBlendShapeParam(60))");
    ears->sharedMaterial()->EnableKeyword(Const::ShaderConfigData::FOX_DYE_KEYWORLD);
    Run("model:SetFoxAnimation(0.5)");
    EXPECT_EQ(ears->sharedMaterial()->GetFloat("_GlowValue"), 0.5f);
    EXPECT_EQ(ears->sharedMaterial()->GetVector("_DyeColor0"), (Vector4{0.5f, 0.25f, 0, 1}));
    EXPECT_EQ(collar->sharedMaterial()->GetVector("_DyeColor0"), (Vector4{0.5f, 0.25f, 0, 1}));
    EXPECT_EQ(ears->GetBlendShapeWeight(0), 60);

    model->shaderView->SetTransparentAlpha(0.5f);
    // Each round halves the red in the array, from 0.5 to 0.25 and then 0.125, and both are read
    // at the collar.
    for (const char* change : {"ChangeFoxColor", "ChangeAddonFoxColor"}) {
        Run(Format("local slots = require('arrays').foxPartAcc slots[7] = slots[7] / 2 model:{0}()", change));
        const float red = change == std::string_view("ChangeFoxColor") ? 0.25f : 0.125f;
        EXPECT_EQ(collar->sharedMaterial()->GetVector("_DyeColor0").x, red) << "also while it is transparent";
    }
}

TEST_ALONE(AttachmentTest, DecorationsObeyByTheirAppearanceId)
{
    const Record record = Person();
    record->decorationInfo = {Decoration(Hat, 1, 11), Decoration(Hat, 3, 12)};
    const auto model = NewModel();
    Change(model, record);
    const auto hat = model->GetDecorationTransform(11), mask = model->GetDecorationTransform(12);
    const auto player = hat->gameObject().AddComponent<ClipPlayer>();
    // Each clip lasts half a second, so playing 0.7 seconds takes it past its end. The loop leaves
    // "rest" as the default, to which a clip played once returns.
    for (const char* name : {"spin", "rest"}) {
        const auto clip = New<AnimationClip>();
        clip->name = name;
        clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 0.5f, 1));
        player->AddClip(clip.Get(), name);
        player->defaultClip = clip;
    }

    ShowToScripts(model);
    Run(R"(model:PlayDecorationAnims(11, "spin", "rest")
        model:ChangeDecorationHang(11, "HP_back")
        model:ChangeDecorationVisible(12, false))");
    EXPECT_EQ(ParentOf(hat), "HP_back");
    EXPECT_EQ(ParentOf(mask), "Bip001 Head");
    EXPECT_TRUE(hat->gameObject().activeSelf() && !mask->gameObject().activeSelf());
    EXPECT_TRUE(player->IsPlaying("spin"));
    Play(0.7);
    EXPECT_TRUE(player->IsPlaying("rest"));
    Run("model:PlayDecorationAnimOnce(11, 'spin')");
    EXPECT_TRUE(player->IsPlaying("spin"));
    Play(0.7);
    EXPECT_TRUE(player->IsPlaying("rest"));

    // The hat comes off in the middle of the clip and is lent out again. It is the same instance,
    // but the player that was added above must be gone, or the next wearer would inherit it.
    Run("model:PlayDecorationAnimOnce(11, 'spin')");
    const std::vector onlyMask{record->decorationInfo[1]};
    model->ChangeDecotarion(&onlyMask);
    Change(model, record);
    EXPECT_EQ(model->GetDecorationTransform(11), hat);
    EXPECT_FALSE(player) << "it wasn't the hat's own";

    DecorationItemInfo moved = record->decorationInfo[0];
    moved.hangData->hangHp = "HP_back";
    moved.hangData->offset = {0, 1, 0};
    // First it floats behind the wearer, then it hangs on a bone again. The end must be a plain
    // child of the bone at the given offset, with nothing left of the floating.
    for (const int floats : {1, 0}) {
        moved.hangData->hangOnRoot = floats;
        model->ResetDecorationSetting(11, moved);
        Play(0.5);
    }
    EXPECT_EQ(ParentOf(hat), "HP_back");
    EXPECT_EQ(hat->localPosition(), (Vector3{0, 1, 0}));
}

TEST_ALONE(AttachmentTest, TheScriptsNameTheEffectsOfWhatIsWorn)
{
    // Every question about an effect gets the same described one as its answer, so what counts
    // below is the name under which the generator keeps it.
    Run(R"(local effects = require "game.effects"
        local function answer() return {(effects.describe("spark"))} end
        require("messages").answer("getAppearanceEffectInfo", 4, answer)
        clientUtils.getAppearanceEffectInfo, clientUtils.getWeaponEffectInfo = answer, answer)");
    const auto model = NewModel();
    Utility::EntityUtility::CreateEffectGenerator(model.Get(), -1)->Setup(model->modelRoot.Get(), model->modelRoot.Get());
    const auto generator = model->GetEffectGenerator();
    const Record record = Person();
    record->modelInfo->bodyEffect = "sheen";
    record->modelInfo->hairEffect = "gleam";
    record->weaponsInfo = Swords();
    record->weaponsInfo[0].baseEffectId = 7;
    record->decorationInfo = {Decoration(Hat, 1, 11)};
    record->decorationInfo[0].baseEffect = "halo";
    Change(model, record);
    // The weapon's effect has a number in the record and is found under its text, "7".
    for (const char* effect : {"sheen", "gleam", "7", "halo"}) EXPECT_TRUE(generator->HasEffect(effect)) << effect;

    // The new record names no effects, and two seconds let the old ones die away.
    Change(model, Person(2, 2));
    Play(2);
    EXPECT_TRUE(generator->IsEmpty());
    // The hair is destroyed and loaded again on its own. It must not bring back the effect that an
    // earlier record gave it.
    model->hairPartModel->Destroy();
    model->hairPartModel->SetForceLodHD(true, true, "hair");
    Settle(model);
    EXPECT_TRUE(model->hairPartModel->modelObj);
    EXPECT_TRUE(generator->IsEmpty());
}

TEST_ALONE(AttachmentTest, AHiddenModelStaysHiddenWhateverItPutsOnOrOff)
{
    const Record record = Person();
    record->instrumentInfo = Instrument(1);
    const auto model = NewModel();
    Change(model, record);
    const auto instrument = model->GetInstrumentTransform();
    model->SetModelVisible(false);
    EXPECT_FALSE(IsDrawn(instrument));

    // Dropping the addons keeps the instrument, so the reference from above is still the one worn.
    InstrumentInfo other = Instrument(0);
    model->ChangeInstrument(&other);
    Settle(model);
    EXPECT_FALSE(IsDrawn(instrument));
    // The new instance comes from the pool or a load after the model was hidden, so it has to be
    // hidden on arrival. Showing the model then brings it back.
    other.moveWithPlayer = !other.moveWithPlayer;  // loads it anew
    model->ChangeInstrument(&other);
    Settle(model);
    EXPECT_FALSE(IsDrawn(model->GetInstrumentTransform()));
    model->SetModelVisible(true);
    EXPECT_TRUE(IsDrawn(model->GetInstrumentTransform()));
}

TEST_ALONE(AttachmentTest, ADecorationThatIsNeverCulledStaysInSight)
{
    const Record record = Person();
    record->decorationInfo = {Decoration(Hat, 1, 11), Decoration(Hat, 3, 12)};
    record->decorationInfo[0].ignoreCull = true;
    const auto model = NewModel();
    Change(model, record);
    const auto hat = model->GetDecorationTransform(11), mask = model->GetDecorationTransform(12);
    model->SetDecorationCulled(true);
    // Two reasons to hide act together: the model's own visibility covers both pieces, culling
    // just the mask. Showing the model again must not lift the culling.
    for (const bool visible : {true, false, true}) {
        model->SetModelVisible(visible);
        EXPECT_EQ(IsDrawn(hat), visible);
        EXPECT_FALSE(IsDrawn(mask));
    }
}

TEST_ALONE(AttachmentTest, AMissingBoneOrControllerCostsOnlyItsOwnPiece)
{
    // Four pieces have one fault each: a mount without its saddle bone, an addon for a bone that
    // isn't there, an addon without its controller, and a vehicle with an unknown bone.
    const Record record = Person();
    record->rideFlyInfo = Ride(Horse);
    record->rideFlyInfo->hangData->attachHp = "HP_none";
    record->addonInfo = {Hung<AddonItemInfo>(Sword, "", "sword"), AnimatedAddon("HP_back")};
    record->addonInfo[1].aniPath = "missing";
    record->vehicleInfo = Hung<VehicleInfo>(Zither, "HP_back", "HP_none");
    record->vehicleInfo->reverse = true;
    const auto model = NewModel();
    // The finish event must still come, and once, however many pieces fail; whoever waits for the
    // model would wait on otherwise.
    int finished = 0;
    model->eventFinishTask.Add([&] { ++finished; });
    Change(model, record);
    Play(0.2f);

    EXPECT_EQ(finished, 1);
    EXPECT_EQ(log.Take("找不到对应的坐骑挂点 40001_skeleton HP_none"), 1);
    log.Take("missing_ani");
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "Bone sword not found!"), 1);
    // The addon without a bone isn't shown, while the one without a controller is just not
    // animated. The rider stays at the model's root as the saddle is not found.
    EXPECT_FALSE(IsDrawn(model->GetAddonTrans(0)));
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(1)));
    EXPECT_EQ(ParentOf(model->skeletonView->skeletonRoot), "ModelRoot");
}

TEST_ALONE(AttachmentTest, ABodyThatComesLateWearsWhatWaitedForIt)
{
    const Record record = Everything();
    for (const bool isSettled : {true, false}) {
        const auto model = NewModel(isSettled);
        int mounts = 0;
        model->eventRideFlyModelLoaded = [&] { ++mounts; };
        // The first two bodies can't be loaded, so the pieces have no skeleton to hang on until
        // the third one arrives. Without settling, each change overtakes loads that are still
        // running.
        for (const int physique : {10099, 10099, Physique}) {
            record->modelInfo->physique = physique;
            model->ChangeModel(record.Get());
            isSettled ? Settle(model) : Play(FRAME * 4);  // some of it still loads then
        }
        Settle(model);
        EXPECT_EQ(ParentOf(model->GetWeaponTransform(0)), "HP_back");
        EXPECT_EQ(ParentOf(model->GetDecorationTransform(11)), "Bip001 Head");
        EXPECT_EQ(ParentOf(model->skeletonView->skeletonRoot), "HP_ride");
        EXPECT_EQ(model->skeletonView->GetBone("HP_hand_left")->childCount(), 2) << "a sword, and a part of the instrument";
        if (isSettled) EXPECT_EQ(mounts, 1) << "the same one stays";
    }
    log.Take("10099");
}

TEST_ALONE(AttachmentTest, AFloatingDecorationWaitsThenTrailsAndIsNeverLeftFarBehind)
{
    const Record record = Person();
    record->decorationInfo = {Decoration(Hat, 5, 15)};
    record->decorationInfo[0].hangData->hangOnRoot = 1;
    record->decorationInfo[0].hangData->offset = {0.5f, 1, 0};
    const auto model = NewModel();
    model->modelRoot->SetPosition({20, 0, 0});
    Change(model, record);
    const Transform& node = model->GetAllFloatDecoration().at(0)->transform();
    EXPECT_EQ(node.position(), (Vector3{20.5f, 1, 0})) << "at once";
    // Moves the owner at once, lets time pass and returns how far the decoration is from the place
    // beside the owner where it belongs.
    const auto lagAfter = [&](Vector3 ownerPos, float seconds) {
        model->modelRoot->SetPosition(ownerPos);
        Play(seconds);
        return Vector3::Distance(node.position(), ownerPos + Vector3{0.5f, 1, 0});
    };
    // A jump of 20 units is too far to trail, so the decoration is set in place. After the short
    // moves it waits: 1.3 seconds in all leave it where it was, first 1 and then 2 units behind.
    // Two seconds later it has caught up.
    EXPECT_NEAR(lagAfter({0, 0, 0}, 0.1f), 0, 1e-4);
    EXPECT_NEAR(lagAfter({0, 0, 1}, 1), 1, 1e-4);
    EXPECT_NEAR(lagAfter({0, 0, 2}, 0.3f), 2, 1e-4);
    EXPECT_LT(lagAfter({0, 1, 2}, 2), 0.15f);
    EXPECT_NEAR(lagAfter({30, 1, 2}, FRAME), 0, 1e-4);

    float lag = 0;
    // The owner rises by 4 units a second for two seconds. A decoration that waited anew on every
    // move would end 8 units behind.
    for (float height = 1; height < 9; height += 4 * FRAME) lag = lagAfter({30, height, 2}, FRAME);
    EXPECT_LT(lag, 1.5f) << "it climbs as fast as its owner flies";

    model->modelRoot->SetLocalScale(Vector3::One * 0.5f);
    model->GetAllFloatDecoration().at(0)->ForceUpdatePosition();
    // The offset has to be taken at the same scale in the forced update and in the trailing, or
    // the decoration would drift within these two seconds.
    const Vector3 besideAChild = node.position();
    Play(2);
    EXPECT_EQ(node.position(), besideAChild) << "it stays where it belongs beside a small wearer, too";
}

TEST_ALONE(AttachmentTest, RandomChangesEndInWhatWasAskedAndLeaveNothingBehind)
{
    const unsigned seed = testing::UnitTest::GetInstance()->random_seed();
    // Printed so that a failing run can be repeated with the same choices.
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(seed);
    const auto below = [&](int count) { return static_cast<int>(random() % count); };
    const int controllers = Controllers(), lent = LentInstances();
    constexpr int Missing = 6099;

    const auto randomRecord = [&] {
        const Record record = Person(1, 1 + below(2));
        // Of five draws 0 is a stack, 1 a horse, 2 wings, and 3 and 4 are no mount.
        if (const int ride = below(5); ride < 3) record->rideFlyInfo = ride == 0 ? Stack() : Ride(ride == 1 ? Horse : Wings);
        if (below(2)) record->weaponsInfo = Swords(static_cast<float>(1 + below(2)));
        if (below(2)) record->addonInfo = {AnimatedAddon(below(2) ? "HP_saddlebag" : "HP_back")};
        // A hat of 2 asks for a model that doesn't exist, so failed loads are part of the mix.
        if (const int hat = below(3)) record->decorationInfo = {Decoration(hat == 1 ? Hat : Missing, 1 + below(2), hat)};
        if (below(2)) record->instrumentInfo = Instrument(below(3));
        if (below(2)) record->foxTailInfo = Hung<FoxPartItemInfo>(Fur, "", "HP_back");
        if (below(4) == 0) (record->vehicleInfo = Hung<VehicleInfo>(Zither, "HP_back", "HP_player"))->reverse = below(2);
        return record;
    };
    const auto expectWorn = [](const ModelView& model, const ViewInfoEntity& asked) {
        const auto& ride = asked.rideFlyInfo;
        // The instrument's parts use the wings' model, so they count as wings too.
        const int mallets = asked.instrumentInfo ? static_cast<int>(asked.instrumentInfo->addonModelList.size()) : 0;
        EXPECT_EQ(CountNamed(model, "horse"), !ride || ride->isWing ? 0 : ride->isStackRide() ? 2 : 1);
        EXPECT_EQ(CountNamed(model, "wings"), (ride && ride->isWing) + mallets);
        // The list has two slots, a pair and an empty one, so its size happens to equal the number
        // of swords.
        EXPECT_EQ(CountNamed(model, "sword"), std::ssize(asked.weaponsInfo));
        // Addon, instrument and vehicle all use the zither's model, and each adds one.
        EXPECT_EQ(CountNamed(model, "zither"), std::ssize(asked.addonInfo) + !!asked.instrumentInfo + !!asked.vehicleInfo);
        EXPECT_EQ(CountNamed(model, "hat"), std::ranges::count(asked.decorationInfo, Hat, &AddonItemInfo::modelId));
        EXPECT_EQ(CountNamed(model, "fur"), asked.foxTailInfo.has_value());
        EXPECT_TRUE(model.skeletonView->skeletonRoot->IsChildOf(*model.modelRoot));
    };

    std::vector<Ref<ModelView>> models{NewModel(true), NewModel(false), NewModel(false)};
    for (int step = 0; step < 400; ++step) {
        Ref<ModelView>& model = models[below(3)];
        // Of twelve actions 0 undresses, 1 to 7 dress at random, 8 and 9 change the detail level,
        // 10 shows or hides, and 11 replaces the whole model. After action 1 alone the loads are
        // awaited and checked; the others leave them running for the next step to overtake.
        if (const int action = below(12); action < 8) {
            const Record record = action == 0 ? Whole() : randomRecord();
            model->ChangeModel(record.Get());
            if (action == 1) Settle(model), expectWorn(*model, *record);
        } else if (action < 10) {
            model->lodView->OnDecorationLODChanged(static_cast<LODLevel>(below(2)), below(2));
        } else if (action == 10) {
            model->SetModelVisible(below(2));
        } else {
            Remove(std::exchange(model, NewModel(below(3) == 0)));
        }
        // At most five frames pass, so changes often meet loads that are half done.
        for (int frames = below(6); frames > 0; --frames) Play(FRAME);
    }
    std::ranges::for_each(models, Remove);
    // Loads begun for models that are gone need time to end and hand back their instances before
    // the pools are counted.
    Play(0.5f);
    log.Take("6099");
    ExpectPoolsClean(controllers, lent);
}

TEST_ALONE(AttachmentTest, BubblesTakeAStageEachAndGiveItBack)
{
    const auto prefab = AppFacade::resManager->LoadAsset<GameObject>("Props/Bubble.prefab", Manager::LoadSessionKey::InvalidKey);
    // Stages lie 50 units apart in x, so the position tells which one a bubble has.
    const auto stageOf = [](const Ref<SceneAvatarBubble>& bubble) {
        return bubble->GetModelView()->modelRoot->root()->position().x;
    };
    const auto show = [&] {
        const auto bubble = Manager::ResourcesManager::ResInstantiate(prefab)->GetComponent<SceneAvatarBubble>();
        bubble->InitAvatar(Person().Get(), 512, 256, {});
        return bubble;
    };
    const auto first = show(), second = show();
    const auto surface = second->gameObject().GetComponent<Renderer>()->sharedMaterial();
    const auto model = second->GetModelView();
    // A second call on the same bubble keeps its model, its stage and the picture with its first
    // size of 512 by 256.
    second->InitAvatar(Whole().Get(), 64, 64, {});
    Settle(model);
    EXPECT_EQ(second->GetModelView(), model);
    EXPECT_EQ(CountNamed(*model, "villager"), 1);
    EXPECT_EQ(surface->GetTexture("_MainTex")->name, "SceneAvatar 512x256");
    EXPECT_EQ(stageOf(second), 50);
    second->transform().SetLocalScale({1, 1, 1});
    // A square bubble shows a picture twice as wide as high: half of its width fits, and (1 - 0.5)
    // / 2 = 0.25 centres it.
    second->UpdateUV(*surface->GetTexture("_MainTex").As<RenderTexture>());
    EXPECT_EQ(surface->GetTextureScale("_MainTex"), (Vector2{0.5f, 1}));
    EXPECT_EQ(surface->GetTextureOffset("_MainTex"), (Vector2{0.25f, 0}));

    first->gameObject().SetActive(false);
    EXPECT_FALSE(first->GetModelView());
    EXPECT_TRUE(surface->GetTexture("_MainTex")) << "the other bubble's picture";
    first->gameObject().SetActive(true);
    // The refused size must leave no stage taken, so the next bubble gets the first stage again.
    EXPECT_THROW(first->InitAvatar(Person().Get(), -1, 5, {}), std::out_of_range);
    EXPECT_EQ(stageOf(show()), 0);

    first->gameObject().SetActive(false);
    // The bubble is switched off, so this call must not keep a stage. Stages 0 and 50 are in use,
    // and the next bubble gets 100.
    first->InitAvatar(Person().Get(), 64, 64, {});  // the scripts' answer comes too late
    DestroyNow(&first->gameObject());
    EXPECT_EQ(stageOf(show()), 100);
}

TEST_ALONE(AttachmentTest, StatisticsCountThePassesOfHairAndASharedMeshOnce)
{
    const auto one = Dressed(), other = Dressed();
    // Meshes already counted are remembered between calls, so the count has to start afresh.
    ModelViewInfo::Clear();
    ModelViewInfo::DebugInfo total;
    ModelViewInfo::CollectInfos(*one, total);
    const int64_t memory = total.memory;
    ModelViewInfo::CollectInfos(*other, total);
    EXPECT_GT(memory, 0);
    // Both models share their meshes, so the second adds nothing to the total, though its own
    // entry still has the full amount.
    EXPECT_EQ(total.memory, memory);
    EXPECT_GE(total.entities[1].totalMemory, memory);
    for (const auto& part : total.entities[0].models) {
        EXPECT_GT(part.triangles, 0) << part.name;
        // Hair is drawn in two passes, so its drawn triangles are double those of its mesh.
        EXPECT_EQ(part.drawTriangles, part.triangles * (part.modelPart == ModelPart::Hair ? 2 : 1)) << part.name;
    }
}
