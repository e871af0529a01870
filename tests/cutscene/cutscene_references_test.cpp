/*
 * Checks how the reference records of a cutscene become objects bound to its tracks and to fields
 * of its clips, and how those bindings change while it plays. A test first adds tracks, clips and
 * records to the shared timeline data, then prepares or begins the cutscene, and compares what is
 * bound with the expected object. Commands sent to the scripts gather in a list that Heard returns
 * and empties, so an expectation covers the stretch since the call before it. The last two tests
 * work on branch selection and single records, without a cutscene.
 */
#include "support/cutscene_test.h"

#include "core/engine/transform_ex.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/tracks/track_frame.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/quality/quality_manager.h"

using namespace Draxen;
using namespace Draxen::Timeline;

namespace
{

/// Has a place for each way in which the table can reach into a clip.
struct PropsClip : ClipOf<PlayableBehaviour> {
    // Two empty places, so index 1 is the last valid one and index 2 lies just past the end.
    std::vector<Ref<Object>> props{2};
    Ref<Object> tool;
    int branch = 0;

    // Keeps the branch number the graph was built with, so that a test can read it from the asset
    // afterwards.
    void Fill(PlayableBehaviour&, PlayableGraph) override { branch = trackBranchID; }
    static void Describe(TypeBuilder<PropsClip>& t)
    {
        t.Name("PropsClip").Base<TimelineClipAsset>();
        t.Saved("props", &PropsClip::props);
        t.Saved("tool", &PropsClip::tool);
    }
};
// Registered during static initialization, so that AddClip can create the clip by its name once
// the tests run.
const Registered<PropsClip> registered;

using CutsceneReferences = CutsceneTest;

// Runs the same expectations after an asynchronous and after a synchronous preparation. Destroy
// between the two passes makes the second one bind everything afresh from the same records.
TEST_ALONE(CutsceneReferences, BothPreparationsBindTheSameObjects)
{
    UseSampleActors();
    const auto rock = GameObject::Create("rock");
    // The parent matters at the end: the cutscene borrows this object, so it must still hang under
    // "root" after Destroy.
    rock->transform().SetParent(&GameObject::Create("root")->transform());
    const struct {
        Ref<TimelineTrack> track;
        const char* name;
        // A layer of -1 means that the case doesn't check it.
        int layer;
    } cases[] = {
        {AddBound("ModelAvatar", Figure), "Keeper(Clone)", 12},
        {AddBound("ModelAvatar", R"({"isMain": true, "modelID": "30101", "templateID": "30101_skeleton"})"),
         "30101_skeleton(Clone)", 12},
        {AddBound("ModelAvatar", R"({"isMain": true, "modelID": "20001", "templateID": "20001_skeleton"})"),
         "20001_skeleton(Clone)", 12},
        {AddBound("PlayerAvatar"), "CutsceneMainPlayer", -1},
        {AddBound("NpcAvatar", R"({"id": 4})"), "character 4", -1},
        {AddBound("DynamicNpcAvatar", R"({"isMain": true, "bindName": "guide"})"), "guide", -1},
        {AddBound("RefEmptyTransform"), "", 0},
        {AddBound("CharacterAvatar", R"({"slot": 2})"), "CutscenePlayer2", -1},
    };
    const auto inScene = AddBound("RefSceneObject", R"({"objectPath": "rock"})");
    const auto stored = AddBound("RefTemplate", R"({"templatePath": "Assets/Res/Props/Bubble.prefab"})");
    // This track is bound to the record the first case already uses. Two keys on one record must
    // give one object, not two copies.
    const auto shared = AddFamily("LuaMessage", 0, 5);
    Bind(shared, data->reference[0].refAsset);
    // This record hangs on a key that is no track and no clip field. Nobody could receive its
    // object, so "character 5" must not appear in the scene.
    data->reference.push_back({true, {}, {}, New<NoneRef>(), Create<RefAsset>("NpcAvatar", R"({"id": 5})")});

    for (const bool async : {true, false}) {
        Prepare(async);
        for (const auto& [track, name, layer] : cases) {
            const auto object = Bound(track);
            ASSERT_TRUE(object) << name;
            EXPECT_EQ(object->name, name);
            EXPECT_EQ(object->transform().parent(), cut->cutsceneRoot().Get()) << name;
            EXPECT_TRUE(layer < 0 || object->layer == layer) << name;
        }
        EXPECT_FALSE(Bound(cases[0].track)->GetComponent<Animator>()->controller());
        EXPECT_EQ(Bound(cases[3].track)->InChildren<SkinnedMeshRenderer>()->gameObject().layer, 11);
        const auto face = TransformEx::FindRecursive(&Bound(cases[2].track)->transform(), "smith_face");
        const Color tan = face->gameObject().GetComponent<Renderer>()->sharedMaterial()->GetColor("_MainColor");
        EXPECT_EQ(tan, (Color{0.9f, 0.8f, 0.7f, 1}));
        EXPECT_EQ(Bound(shared), Bound(cases[0].track));
        EXPECT_EQ(Bound(inScene), rock);
        // Belonging to no scene shows that the stored template itself was bound, not an instance
        // of it.
        EXPECT_FALSE(Bound(stored)->scene());
        EXPECT_FALSE(GameObject::Find("character 5"));
        Destroy();
        // Both passes rely on this, since the second one has to find the rock where the first one
        // left it.
        EXPECT_EQ(rock->transform().parent()->name(), "root");
    }
}

// First plays two groups named by number, of which the one named 10004 is chosen at the start,
// then lowers the limit on characters. The commands heard tell which characters were created, so a
// character left out shows as a missing command.
TEST_ALONE(CutsceneReferences, OtherPhysiquesAndLesserCharactersAreLeftOut)
{
    const auto addGroup = [&](const char* name) {
        const auto track = AddFamily("ScreenShot", 0, 1);
        Bind(track, Create<RefAsset>("NpcAvatar", Format(R"({{"id": {0}}})", name)));
        // AddFamily has put the track among the roots. It is taken off there before the group
        // adopts it, or it would be in the timeline twice and play whatever the group does.
        timeline->rootTracks.pop_back();
        timeline->CreateTrack<GroupTrack>(name)->children = {track};
    };
    addGroup("10004"), addGroup("10005");
    Begin();
    EXPECT_EQ(Heard(), "createNpc(10004)");
    // The empty name matches no group and must do no harm. With 10004 hidden and 10005 still left
    // out, the rebuilt player has no screenshot to take.
    Run("cut:HideCutsceneGroups {'', '10004'} cut:RebuildPlayer()");
    Play(0.2);
    EXPECT_EQ(Heard(), "");
    Run("cut:ShowCutsceneGroup('10005') cut:RebuildPlayer()");
    Play(0.2);
    EXPECT_EQ(Heard(), "screenShotEvent()");
    Destroy();
    // Hiding and showing work on the timeline asset, which outlives the playback, so the muting
    // must be undone for the next one.
    for (const auto& group : timeline->rootTracks) EXPECT_FALSE(group->muted);

    AddBound("DynamicNpcAvatar", R"({"bindName": "extra"})");
    AddBound("PlayerAvatar");
    // With a limit of 2 the extra dynamic character is created, with 1 it is left out. The
    // numbered character and the player are created in both cases.
    for (const int limit : {2, 1}) {
        AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
        AppFacade::qualityManager->current->cache.cutsceneCharSize = limit;
        Load();
        // Set between loading and preloading, because preloading already chooses the group. It
        // makes 10005 the one whose character is created, where 10004 was chosen before.
        cut->hightLightTrackID = 10005;
        cut->Preload();
        EXPECT_EQ(Heard(), Format("createNpc(10005) {0}cloneMainPlayer()", limit == 2 ? "createDynamicNpc(extra) " : ""));
        Destroy();
    }
}

// Covers three ways in which an object can come late: by the time window of its record, by a call
// from the scripts, and by a clip that binds again what was not in the scene at the start.
TEST_ALONE(CutsceneReferences, ReferencesComeByTimeFromTheScriptsAndFromANewScene)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    const auto late = AddBound("RefEmptyTransform", R"({"loadTime": 1.5, "unloadTime": 2})");
    const auto guest = AddBound("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    const auto gate = AddBound("RefSceneObject", R"({"objectPath": "gate"})");
    AddFamily("SceneReBind", 1, 2);
    Begin();
    cut->DefineCutsceneLocation({30, 20, 10}, 135);
    // Created after Begin, so the preparation could not find it. The gate stays unbound until the
    // SceneReBind clip starts at 1, which is why it is missing now and present at 1.4.
    const auto built = GameObject::Create("gate");
    built->transform().SetParent(&GameObject::Create("root")->transform());
    // No record has the bind name "host", so the call reports false. "guest" has one and is bound
    // at once, without waiting for a frame.
    EXPECT_FALSE(cut->SetDynamicRef("host", built.Get()));
    EXPECT_TRUE(cut->SetDynamicRef("guest", built.Get()));
    EXPECT_EQ(Bound(guest), built);
    EXPECT_FALSE(Bound(gate));
    PlayTo(1.4);
    EXPECT_EQ(Bound(gate), built);
    EXPECT_FALSE(Bound(late));
    PlayTo(1.6);
    ASSERT_TRUE(Bound(late) && Created(0));
    EXPECT_EQ(Bound(late)->transform().position(), Vector3(30, 20, 10)) << "where the cutscene is";
    PlayTo(2.1);
    // The window from 1.5 to 2 has been played through by now. Stepping back into it, to 1.7, must
    // not bring the object back.
    cut->StepTo(1.7);
    Play(0.1);
    EXPECT_FALSE(Created(0));
}

// Both clips sit on one track whose begin message tells when it restarts. Binding again may
// restart the track only if the bound object differs from the one before.
TEST_ALONE(CutsceneReferences, WhatIsBoundAgainAsItWasRestartsNothing)
{
    const auto gate = GameObject::Create("gate");
    gate->transform().SetParent(&GameObject::Create("root")->transform());
    const auto track = AddFamily("LuaMessage", 0, 9, R"({"template": {"beginMessage": "begin"}})");
    // Each call adds another PropsClip to the track and lets the record fill the "tool" field of
    // that clip.
    const auto bindTool = [&](const Ref<RefAsset>& record) {
        const auto key = New<ClipRef>();
        key->clip = AddClip(track, "PropsClip", 0, 9)->asset;
        key->fieldInfo = key->clip->Class()->FindMember("tool");
        data->reference.push_back({true, {}, {}, key, record});
    };
    bindTool(Create<RefAsset>("RefSceneObject", R"({"objectPath": "gate"})"));
    bindTool(Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})"));
    AddFamily("SceneReBind", 1, 2);
    Begin();
    PlayTo(1.5);
    // The SceneReBind clip has started at 1 and found the same gate as the preparation, so the
    // message was sent just once.
    EXPECT_EQ(Heard(), "begin()");
    // The first call changes the field from nothing to the gate, so the track restarts and sends
    // its message again. The second call sets the same gate and must stay silent.
    for (const char* heard : {"begin()", ""}) {
        cut->SetDynamicRef("guest", gate.Get());
        Play(0.1);
        EXPECT_EQ(Heard(), heard);
    }
}

// The branch track is the witness here: it asks the scripts once when it starts, so a second
// chooseBranch would show that the late effect had restarted more than its own track.
TEST_ALONE(CutsceneReferences, WhatComesIntoAClipRestartsOnlyItsTrack)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    const auto effect = AddFamily("ScreenEffect", 0, 9)->clips[0]->asset;
    const auto record = Create<RefAsset>("RefEmptyTransform", R"({"loadTime": 1})");
    record->name = "spark";
    const auto key = New<ClipRef>();
    key->clip = effect;
    key->fieldInfo = effect->Class()->FindMember("templateObject");
    data->reference.push_back({true, {}, {}, key, record});
    AddFamily("StoryBranch", 0, 9, R"({"template": {"jumpArray": [5, 6]}})");
    Run("function answers.chooseBranch() return true end");
    Begin();
    PlayTo(0.9);
    EXPECT_FALSE(GameObject::Find("spark(Clone)"));
    PlayTo(1.2);
    ASSERT_TRUE(GameObject::Find("spark(Clone)"));
    EXPECT_EQ(GameObject::Find("spark(Clone)")->transform().parent(), &Camera::Main()->transform());
    EXPECT_EQ(Heard(), "chooseBranch(? 0)");

    // The copy has to be made before the original is destroyed. After one short stretch of
    // playing, the effect must hang under the new camera.
    const Ref<GameObject> lost = &Camera::Main()->gameObject(), next = Instantiate(lost.Get());  // as a new scene does
    DestroyNow(lost.Get());
    Play(0.1);
    ASSERT_TRUE(GameObject::Find("spark(Clone)"));
    EXPECT_EQ(GameObject::Find("spark(Clone)")->transform().parent(), &next->transform());
}

// Mixes two broken field paths, two sound references and a failing script command. The sound ones
// must still arrive, in both ways of preparing.
TEST_ALONE(CutsceneReferences, BrokenFieldPathsAndCommandsEndOnlyTheirOwnStep)
{
    const auto clip = AddClip(AddTrack("LuaMessageTrack"), "PropsClip", 0, 1)->asset.As<PropsClip>();
    const auto hop =
        Create<RefAsset>("RefProjectAsset", R"({"assetPath": "Assets/Res/Character/Figure", "subAssetName": "Hop"})");
    SerializableType damaged(&TypeOf<PropsClip>());
    // Spoils the last letter of the stored type name, so that "PropsClip" becomes "PropsCli?" and
    // the lookup fails with one message.
    damaged.data.back() = '?';
    damaged.OnAfterDeserialize();
    EXPECT_EQ(log.Take("Can't find type; 'PropsCli?'"), 1);
    const auto element = [&](int index) {
        FieldInfoAndIndex step{.index = index};
        step.SetFieldInfo(*clip->Class()->FindMember("props"));
        return step;
    };
    // In order: a type that can't be found, an index past the two places of the list, and a valid
    // index. The valid one comes last, so it is reached only if the broken ones don't end the
    // work.
    const FieldInfoAndIndex steps[] = {{damaged, "props", 0}, element(2), element(1)};
    for (const FieldInfoAndIndex& step : steps) {
        const auto key = New<ClipFieldInfoRef>();
        key->clip = clip;
        key->fieldInfos = {step};
        data->reference.push_back({false, {}, {}, key, hop});
    }
    const auto chosen = New<ClipRef>();
    chosen->clip = clip;
    chosen->fieldInfo = clip->Class()->FindMember("tool");
    data->reference.push_back({false, {}, {}, chosen, hop});
    AddFamily("LuaMessage", 0, 1, R"({"template": {"beginMessage": "fail", "endMessage": "goOn"}})");
    // The begin command raises an error, and the end command must be sent all the same. The branch
    // number 3 in extraInfo is what the clip is expected to have received when it was filled.
    Run("function answers.fail() error('out of lines') end rawset(commands, 'extraInfo', {branchID = 3})");
    for (const bool async : {false, true}) {
        Prepare(async);
        cut->Play();
        PlayTo(2);
        EXPECT_EQ(log.Take("Cutscene Ref Error, "), 1);
        EXPECT_EQ(log.Take("out of lines"), 1);
        EXPECT_EQ(Heard(), "fail() goOn()");
        EXPECT_FALSE(clip->props[0]);
        // The fields are emptied while they are checked. The clip asset is used in both passes,
        // and a leftover from the first would hide a failure in the second.
        EXPECT_TRUE(std::exchange(clip->props[1], nullptr).As<AnimationClip>());
        EXPECT_TRUE(std::exchange(clip->tool, nullptr).As<AnimationClip>());
        EXPECT_EQ(clip->branch, 3);
        Destroy();
    }
    // Once the cutscene is destroyed, the clip must hold neither its environment nor a way to its
    // commands.
    EXPECT_FALSE(clip->cmdLua("goOn").kind != Kind::None || clip->env);
}

// An index inside the list picks that entry, so 1 gives "b". Outside the list, as with -1 or 2,
// the single value is taken, unless it is blank: then the first entry, "a", steps in.
TEST(CutsceneRecords, BranchesAndTimeWindows)
{
    const std::vector<std::string> list{"a", "b"};
    const std::string single = "s", blank = " ";
    EXPECT_EQ(SelectBranch(single, {}, 0) + SelectBranch(single, list, -1) + SelectBranch(blank, list, -1) +
                  SelectBranch(single, list, 1) + SelectBranch(single, list, 2),
              "ssabs");

    // Each row holds the stored load time, the two times passed in and the two expected. In the
    // first, a load time of 0.5 ends as 0 and the unload time 3 stays. In the second, the unload
    // time 4 lies before the load time 5 and becomes 0.
    for (const auto [stored, load, unload, newLoad, newUnload] : {std::array{2.f, .5f, 3.f, 0.f, 3.f}, {6, 5, 4, 5, 0}}) {
        const auto record = New<RefAsset>();
        record->loadTime = stored;
        record->UpdateAssetTime(load, unload);
        EXPECT_EQ(std::pair(record->loadTime, record->unloadTime), std::pair(newLoad, newUnload));
        record->Dispose();
    }
}

// Asking for a class the record can't provide gives null and creates nothing. Once an object is
// stored with SetAsset, a later request returns that object, and disposing of the record destroys
// it.
TEST(CutsceneRecords, AnObjectIsCreatedOnlyForCallersOfItsClass)
{
    const auto record = New<RefEmptyTransform>();
    record->name = "post";
    const Ref<RefAsset> copy = record->Clone();
    const auto factory = Make<AssetFactory>();
    EXPECT_FALSE(factory->CreateAsset<AnimationClip>(copy.Get(), nullptr));
    const auto post = factory->CreateAsset<GameObject>(copy.Get(), nullptr);
    EXPECT_EQ(post->name, "post");
    copy->SetAsset(post);
    EXPECT_EQ(factory->CreateAsset<Object>(copy.Get(), nullptr), post);
    copy->Dispose();
    EXPECT_FALSE(post);
    record->Dispose();
}

}
