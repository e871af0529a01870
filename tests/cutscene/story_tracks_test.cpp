/*
 * Plays small timelines frame by frame and checks what their clips do to the scripts, the scene
 * and the clock. A test adds tracks whose clips take their fields from JSON, begins the cutscene
 * and plays, steps or evaluates to a time. The commands sent to the scripts are gathered as text,
 * and Heard() hands over those since its last call, so each expectation covers just the stretch
 * before it. Functions put into answers decide what the scripts return. Long LuaMessage clips
 * without fields keep a timeline going beyond the clips under test.
 */
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/device/video_clip.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "platform/videoplayer/video_player_controller.h"
#include "support/allocations.h"
#include "support/cutscene_test.h"
#include "ui/text/ui_dialogue_text.h"
#include "ui/widgets/labels/text_pro.h"

using namespace Draxen;
using namespace Draxen::Timeline;

namespace
{

class StoryTracks : public CutsceneTest
{
protected:
    static void Press()
    {
        // The key is down for one frame and up for the next, and a third one follows, so a press
        // also moves a running timeline on by three frames.
        for (const bool isDown : {true, false}) {
            InputDriver::Key(KeyCode::Space, isDown);
            FrameLoop::Step(FRAME);
        }
        FrameLoop::Step(FRAME);
    }
    /// Of the label made last.
    static std::string Typed()
    {
        std::vector<Ref<UIDialogueText>> labels;
        GameObject::Find("STORY_CANVAS")->Collect(labels);
        // Letters still to be typed are in the text already, behind a tag that makes them
        // transparent. Once the tag is gone, find gives npos and substr returns the whole text.
        return labels.empty() ? "(hidden)" : labels.back()->text().substr(0, labels.back()->text().find("<color=#00000000>"));
    }
    double time() const { return director().time(); }
};

TEST_ALONE(StoryTracks, ClipsSendTheirCommandsAtTheirStartAndEnd)
{
    // Each clip runs from 0.5 to 1. That is why NpcDialog reports 0.5, the length of its clip, and
    // not the duration of 9 in its template.
    const struct {
        const char *family, *fields, *atStart, *atEnd;
    } cases[] = {
        {"CharacterAppearUI", R"({"id": 7})", "showCharacterAppear(7)", "hideCharacterAppear(7)"},
        {"LandscapeNotice", R"({"template": {"mark": 2, "text": "Lake"}})", "showLandscapeNotice(? primaryfirstItem Lake)", ""},
        {"LandscapeNotice", "{}", "", ""},
        {"NpcDialog", R"({"template": {"text": "Hi", "duration": 9}})", "showNpcDialog(10000 Hi 0.5)", ""},
        {"OpenUIPanel", R"({"id": 3, "openParam": 1, "endClose": true})", "openUIPanel(3 1)", "closeUIPanel(3)"},
        {"OpenUIPanel", R"({"id": 3})", "openUIPanel(3 0)", ""},
        {"PlayChat", R"({"template": {"ChatID": 5}})", "playChat(5)", ""},
        {"ShowChapter", "{}", "event_showChapter()", ""},
        {"ScreenShot", "{}", "screenShotEvent()", ""},
        {"HideNpc", R"({"template": {"all": true}})", "hideAllEntity(true {npc,monster} 2)",
         "hideAllEntity(false {npc,monster} 2)"},
        {"HideNpc", R"({"template": {"idMap": [4]}})", "hideNpc(true {4} 1)", "hideNpc(false {4} 1)"},
        {"HideNpc", "{}", "", ""},
        {"HidePlayer", "{}", "hidePlayer(true ? 0)", "hidePlayer(false ? 0)"},
        {"LuaMessage", R"({"template": {"endMessage": "bow"}})", "", "bow()"},
        {"CallLuaEvent", R"({"template": {"entID": 8, "eventID": 2}})", "event_execEvent(8 2)", ""},
        {"CallLuaEvent", R"({"template": {"entID": -1, "eventID": 2}})", "", ""},
        {"CallLuaFunc", R"({"template": {"beginFunc": "wave", "beginArgStrs": ["a", "b"]}})", "wave({a,b} 2)", ""},
        {"EmotionToplogo", R"({"template": {"socialName": "joy"}})", "playSocialTopLogo(10000 joy)", "stopSocialTopLogo(10000)"},
    };
    for (const auto& each : cases) {
        // Otherwise the clips of the cases before would play along and mix their commands in.
        timeline->rootTracks.clear();
        AddFamily(each.family, 0.5, 1, each.fields);
        Begin();
        PlayTo(0.7);
        EXPECT_EQ(Heard(), each.atStart) << each.family;
        // The time is about 0.7 here, so the commands for the end come from destroying the
        // cutscene in the middle of the clip, not from reaching 1.
        Destroy();
        EXPECT_EQ(Heard(), each.atEnd) << each.family;
    }
}

TEST_ALONE(StoryTracks, BoundObjectsGetAPlateAndAreHidden)
{
    const auto anchor = Create<RefAsset>("RefEmptyTransform");
    anchor->name = "stone";
    Bind(AddFamily("ToplogoDialog", 0.5, 1, R"({"template": {"text": "Hm"}})"), anchor, "Transform");
    Bind(AddFamily("HideModel", 0.5, 1), anchor);
    // What the scripts return here is kept and handed back to them when the plate is destroyed, as
    // the last check shows.
    Run("function answers.createEntityAndToplogo() return {'plate'} end");
    Begin();
    const auto stone = Created(0).As<GameObject>();
    const int id = Ref<Transform>(&stone->transform()).Id();
    PlayTo(0.7);
    EXPECT_EQ(Heard(), Format("createEntityAndToplogo({0} stone ?) addSingleDialog({0} Hm 0.5)", id));
    EXPECT_FALSE(stone->activeSelf());
    // A pause gives the stone back at once, though 0.7 is inside the clip. The evaluation at 0.8
    // is inside it too, and stopping must again leave the stone visible.
    cut->Pause();
    EXPECT_TRUE(stone->activeSelf());
    cut->Evaluate(0.8);
    cut->Stop();
    EXPECT_TRUE(stone->activeSelf());
    EXPECT_EQ(Heard(), "destroyEntityAndToplogo({plate})");
}

TEST_ALONE(StoryTracks, TheNextCutsceneHidesTheSameThing)
{
    // Two nested objects share the name root, and the barrel under the inner one has to be found
    // by its bare name.
    const auto scene = GameObject::Create("root"), root = GameObject::Create("root"), barrel = GameObject::Create("barrel");
    root->transform().SetParent(&scene->transform());
    barrel->transform().SetParent(&root->transform());
    Bind(AddFamily("HideModel", 0.5, 1), Create<RefAsset>("RefSceneObject", R"({"objectPath": "barrel"})"));
    Begin();
    PlayTo(0.7);
    const auto first = cut;
    // The second cutscene is prepared while the first still hides the barrel. It mustn't take that
    // for the barrel's usual state, nor keep it from coming back when the first one goes.
    Prepare(false);
    AppFacade::cutsceneManager->DestroyCutscene(first);
    EXPECT_TRUE(barrel->activeSelf());
    cut->Play();
    PlayTo(0.7);
    EXPECT_FALSE(barrel->activeSelf());
    Destroy();

    barrel->SetActive(false);  // by the scripts
    Begin();
    PlayTo(0.7);
    // The end restores the state found at the beginning. Simply activating the barrel would undo
    // what the scripts did.
    Destroy();
    EXPECT_FALSE(barrel->activeSelf());
}

TEST_ALONE(StoryTracks, AGuestWhoComesLateGetsHisPlate)
{
    const auto guest = Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    Bind(AddFamily("ToplogoDialog", 0.5, 1, R"({"template": {"text": "Hm"}})"), guest, "Transform");
    Begin();
    PlayTo(0.2);
    const auto late = GameObject::Create("late");
    // At 0.2 the clip hasn't begun, so a guest bound now must still be there for it at 0.5.
    cut->SetDynamicRef("guest", late.Get());
    PlayTo(0.7);
    const int id = Ref<Transform>(&late->transform()).Id();
    EXPECT_EQ(Heard(), Format("createEntityAndToplogo({0} late ?) addSingleDialog({0} Hm 0.5)", id));
    const auto next = GameObject::Create("next");
    // The old guest is gone before the new one is bound, all inside the clip. The plate is
    // replaced, but the line isn't sent a second time.
    DestroyNow(late.Get());
    cut->SetDynamicRef("guest", next.Get());
    Play(0.1);
    // No answer is given for createEntityAndToplogo in this test, so there is nil to hand back.
    EXPECT_EQ(Heard(), Format("destroyEntityAndToplogo(nil) createEntityAndToplogo({0} next ?)", Ref(&next->transform()).Id()));
    Destroy();
    EXPECT_EQ(Heard(), "destroyEntityAndToplogo(nil)");
}

TEST_ALONE(StoryTracks, AVideoPlaysFromTheVeryBeginningAndGoesOnAfterAPause)
{
    const auto track = AddTrack("VideoScriptPlayableTrack");
    AddClip(track, "VideoScriptPlayableAsset", 0, 2, R"({"videoClip": "sea"})");
    // With a preload time of 1 this one is prepared at 1, while the first is still playing. So its
    // command is already among those heard by 1.5.
    AddClip(track, "VideoScriptPlayableAsset", 2, 2.5, R"({"videoClip": "lake", "preloadTime": 1})");
    AddFamily("LuaMessage", 0, 9);
    // Takes its own entry off the list again, since the number of syncs depends on the frames and
    // would spoil the comparison.
    Run("function answers.syncVideo() table.remove(heard) end");
    Begin();
    PlayTo(1.5);
    EXPECT_EQ(Heard(), "prepareVideo(sea) playVideo(0) prepareVideo(lake)");
    cut->Pause();
    cut->PlayByTime(1.5);
    PlayTo(1.7);
    EXPECT_EQ(Heard(), "stopVideo() prepareVideo(sea) playVideo(0)");
    PlayTo(3);
    EXPECT_EQ(Heard(), "stopVideo() prepareVideo(lake) playVideo(0) stopVideo()") << "the scripts have the other one since";
}

TEST_ALONE(StoryTracks, AFilmIsUnseenUntilItIsAtItsPlace)
{
    VideoClip::Add("sea.mp4", {});
    AddClip(AddTrack("VideoScriptPlayableTrack"), "VideoScriptPlayableAsset", 1, 9,
            R"({"videoClip": "https://films.example/sea.mp4", "preloadTime": 0.5, "clipInTime": 5})");
    // The real commands take the place of the recording ones, because only they make the film
    // object looked for below.
    Run("commands = require('game.cutscene_commands')");
    Begin();
    bool isSeen = false;
    for (int frame = 0; frame < 60; ++frame) {
        Play(FRAME);
        const auto film = GameObject::Find("Film");
        // A film scaled to nothing counts as unseen, which is how it may exist while it is still
        // seeking.
        if (!film || film->transform().localScale() == Vector3::Zero) continue;
        isSeen = true;
        // The clip starts 5 seconds into the film, so 5000 ms is its place and 100 ms are allowed
        // for an inexact seek.
        EXPECT_GT(film->InChildren<Draxen::VideoPlayerController>()->GetCurrentTimeMs(), 4900) << time();
    }
    // Without this the test would pass if the film never appeared.
    EXPECT_TRUE(isSeen);
}

TEST_ALONE(StoryTracks, VideoIsPreparedAheadAndTeamModelsAtOnce)
{
    const auto video = AddClip(AddTrack("VideoScriptPlayableTrack"), "VideoScriptPlayableAsset", 10, 12,
                               R"({"videoClip": "sea", "preloadTime": 2, "clipInTime": 5})")
                           ->asset;
    const std::string installed = HostPaths::streamingAssetsPath() + "/sea";
    // A bare name becomes a path in the streaming assets. The member is read by its name, as
    // scripts would find it.
    EXPECT_EQ(video->Class()->FindMember("VideoFile")->Get(video.Get()).As<std::string>(), installed);
    AddClip(AddTrack("LuaMessageTrack"), "TeamModeCreatClip", 1, 20, R"({"posIndex": 2})");
    Load();
    cut->Preload();
    // Preparing is due at 10 - 2 = 8, so it is seen at 8.5 and not repeated at 9. At 10.5 the
    // video starts from its clip-in time of 5 and is synced to 5 + 0.5 = 5.5. The model's clip has
    // begun at 1, so the first evaluation at 7 already creates it.
    const std::pair<double, const char*> steps[] = {{7, "creatTeamModel(2 ? ?)"},
                                                    {8.5, "prepareVideo(sea)"},
                                                    {9, ""},
                                                    {10.5, "playVideo(5) syncVideo(5.5)"},
                                                    {13, "stopVideo()"}};
    for (const auto& [time, commands] : steps) {
        cut->Evaluate(time);
        EXPECT_EQ(Heard(), commands) << time;
    }
}

TEST_ALONE(StoryTracks, SoundsFollowTheirClips)
{
    const auto track = AddTrack("FmodTrack");
    AddClip(track, "FmodClip", 0, 4, R"({"template": {"Event": "a", "paramArray": [{"name": "rain", "value": 2}]}})")->easeOut =
        1;
    AddClip(track, "FmodClip", 5, 10, R"({"template": {"Event": "b", "isCanMiddlePlay": true, "middlePlayTime": 1.5}})");
    // The key is 40.7 + 2 = 42.7, and the commands get it cut to 42. The other answer isn't a
    // number, and its key becomes 0.
    Run("function answers.playFmod(event, target, parameters) return 40.7 + parameters.rain end "
        "function answers.playFmodByTime() return 'no key' end");
    Load();
    cut->Preload();
    // At 3.5 the fade over the last second is half done, so the volume is 0.5. The sound b is
    // entered 3 seconds after its start at 5, which with its middlePlayTime of 1.5 gives 4.5. The
    // small step to 0.4 needs no correction of the sound's position, the jump to 3.5 does.
    const std::pair<double, const char*> steps[] = {{0.1, "playFmod(a nil ?) setAudioVolume(42 1)"},
                                                    {0.4, ""},
                                                    {3.5, "setAudioTimeline(42 3.5) setAudioVolume(42 0.5)"},
                                                    {8, "stopFmod(42 a) playFmodByTime(b 4.5 nil nil) setAudioVolume(0 1)"}};
    for (const auto& [time, commands] : steps) {
        cut->Evaluate(time);
        EXPECT_EQ(Heard(), commands) << time;
    }
    cut->Play();
    cut->Pause();
    // The position sent is counted from the clip's start, 9 - 5 = 4. The step to 11 is behind the
    // clip and sends nothing more.
    cut->StepTo(9);
    Play(0.1);
    cut->StepTo(11);
    Play(0.1);
    EXPECT_EQ(Heard(), "stopFmod(0 b) setAudioTimeline(0 4)");  // a step in a pause begins nothing
    Run("cut:PlayByTime(3.5)");
    FrameLoop::Step(FRAME);
    EXPECT_EQ(Heard(), "playFmod(a nil ?) setAudioTimeline(42 3.5) setAudioVolume(42 0.5)");
    // Going on after a pause starts the sound anew, even in the same clip. One that can't be
    // entered in the middle is started and then moved to 3.5, the other is started at 4.5 right
    // away.
    const std::pair<float, const char*> resumed[] = {
        {3.5f, "stopFmod(42 a) playFmod(a nil ?) setAudioTimeline(42 3.5) setAudioVolume(42 0.5)"},
        {8, "stopFmod(42 a) playFmodByTime(b 4.5 nil nil) setAudioVolume(0 1)"}};
    for (const auto& [time, commands] : resumed) {
        cut->Pause();
        cut->PlayByTime(time);
        FrameLoop::Step(FRAME);
        EXPECT_EQ(Heard(), commands);
    }
}

TEST_ALONE(StoryTracks, WhatBeginsWithAHeldPictureWaitsForItAndEndsBehindIt)
{
    // The picture holds the timeline at 1, where the panel's clip begins as well. The panel
    // mustn't open while the picture is held.
    AddFamily("LoadScenePicture", 1, 2, R"({"template": {"isPause": true}})");
    AddFamily("OpenUIPanel", 1, 2, R"({"id": 3, "endClose": true})");
    AddFamily("LuaMessage", 0, 9);
    Begin();
    Play(1.5);
    EXPECT_EQ(Heard(), "closeBGDialog() emptyTable()");
    EXPECT_NEAR(time(), 1, 0.05);
    Run("cut:PlayByTime(2.5)");
    Play(0.5);
    EXPECT_NEAR(time(), 3, 0.05);
    // The jump to 2.5 passes the end of both clips. The panel was never opened, so no closeUIPanel
    // may come.
    EXPECT_EQ(Heard(), "closeBGDialog()");
}

TEST_ALONE(StoryTracks, SpeedStaysAndAPressSkipsABlock)
{
    const auto speeds = AddFamily("GlobalEvaluateSpeed", 0, 1, R"({"speedUp": 2})");
    AddClip(speeds, "GlobalEvaluateSpeedClip", 5, 6, R"({"speedUp": 0.5})");
    AddClip(speeds, "GlobalEvaluateSpeedClip", 4, 5, R"({"speedUp": 3})");  // stored behind a later one
    AddFamily("SkipBlock", 2, 8);
    AddFamily("LuaMessage", 0, 20);
    Begin();
    PlayTo(1.5);
    // The clip ended at 1, but its speed stays until something else sets one.
    EXPECT_EQ(director().graph().Root(0).speed(), 2);
    // 0 / 0 is NaN, which is refused with a message and leaves the speed at 1.
    Run("cut:SetSpeed(1) cut:SetSpeed(0 / 0)");
    EXPECT_EQ(log.Take("can't play at the speed"), 1);
    EXPECT_EQ(director().graph().Root(0).speed(), 1);
    Press();  // outside the block, and used up
    PlayTo(2);
    EXPECT_LT(time(), 2.2);
    PlayTo(3.5);
    Press();
    EXPECT_NEAR(time(), 8, 0.1);
    // The jump to 8 passes the clips at 4 and 5, and the one that starts later decides, although
    // it is stored first. Going by the stored order would give 3.
    EXPECT_EQ(director().graph().Root(0).speed(), 0.5) << "as if it had played";
    cut->PlayByTime(3.6f);  // and again after the way back
    Press();
    EXPECT_NEAR(time(), 8, 0.1);

    cut->Pause();
    InputDriver::Key(KeyCode::Space, true);
    FrameLoop::Step(FRAME);
    InputDriver::Key(KeyCode::Space, false);
    cut->PlayByTime(3.6f);
    Play(0.1);
    EXPECT_LT(time(), 4) << "the press has only ended the pause";
    // Frames still run and see the key while the game's time stands still. The scale is put back
    // before playing on, or nothing would move.
    Time::timeScale = 0;
    Press();
    Time::timeScale = 1;
    Play(0.1);
    EXPECT_LT(time(), 4) << "nor does one in a pause of the whole game skip it";
}

TEST_ALONE(StoryTracks, ASpeedThatFadesOutEndsAtTheUsualOne)
{
    // Over its last second the speed goes from 2 back to 1. Without the fade it would stay at 2,
    // as in the test before.
    AddFamily("GlobalEvaluateSpeed", 0, 2, R"({"speedUp": 2})")->clips[0]->easeOut = 1;
    AddFamily("LuaMessage", 0, 20);
    Begin();
    PlayTo(2.5);
    EXPECT_NEAR(director().graph().Root(0).speed(), 1, 0.1);
}

TEST_ALONE(StoryTracks, APressThatSkipsALineAndItsBlockGoesNoFarther)
{
    // At 2.5 a press meets both the line, which ends at 4, and the block, which ends at 8. It has
    // to reach 8 and stop there, without also skipping the dialogue that starts at 8.
    AddFamily("Subtitle", 0, 4, R"({"skip": true, "template": {"text": "ab"}})");
    AddFamily("SkipBlock", 2, 8);
    AddClip(AddFamily("NpcDialog", 0, 8), "NpcDialogClip", 8, 20);
    // Passes the call on to the real commands, so that the lines counted below are really made.
    Run("function answers.showNpcDialog(...) require('game.cutscene_commands'):showNpcDialog(...) end");
    Begin();
    PlayTo(2.5);
    Press();
    EXPECT_NEAR(time(), 8, 0.1);
    EXPECT_EQ(SceneObjects().count("Line"), 1u) << "what the next one says isn't written over the rest of this one";
    timeline->rootTracks.clear();
    AddFamily("NpcDialog", 0, 8);
    // The old canvas goes and a new cutscene begins right after it, so a line written to the old
    // canvas would be lost and the count would be 0.
    Run("manager:DestroyCutscene(cut)");
    Begin();
    Play(0.1);
    EXPECT_EQ(SceneObjects().count("Line"), 1u) << "the first line of the next cutscene doesn't go with the last one's canvas";
}

TEST_ALONE(StoryTracks, APauseWritesNoLineTwice)
{
    AddFamily("NpcDialog", 0, 8);
    AddFamily("LandscapeNotice", 0, 8, R"({"template": {"text": "Lake"}})");
    AddFamily("LandscapeNotice", 0, 8, R"({"template": {"text": "Mill"}})");
    // An empty table that looks up whatever it lacks in the real commands, so the lines really
    // appear in the scene.
    Run("commands = setmetatable({}, {__index = require('game.cutscene_commands')})");
    Begin();
    Play(0.1);
    Run("cut:Pause() cut:PlayByTime(0.1)");
    Play(0.1);
    // One line for the dialogue and one for each of the two notices. All three clips are entered
    // again after the pause and would double them.
    EXPECT_EQ(SceneObjects().count("Line"), 3u);
}

TEST_ALONE(StoryTracks, ThePressThatChoosesABranchDoesntSkipIt)
{
    AddFamily("Subtitle", 1, 4, R"({"skip": true, "template": {"text": "?"}})");
    AddFamily("StoryBranch", 1, 4, R"({"template": {"jumpArray": [6, 9]}})");
    AddFamily("LuaMessage", 0, 20);
    // Keeps the handler for a later choice. Returning true tells the timeline that the scripts
    // will choose, so it has to wait.
    Run("function answers.chooseBranch(handler) choice = handler return true end");
    Begin();
    PlayTo(1.5);
    Press();
    Play(1);
    // A second of play from 1.5 would give about 2.5, so the press did skip the line. The open
    // choice still keeps the time short of the clip's end at 4.
    EXPECT_NEAR(time(), 3.4, 0.25);
    Run(R"(local canvas = Host.GameObject.Find("STORY_CANVAS").transform
        local panel = Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/Answers.prefab", canvas, true)
        local button = panel.transform:Find("Leave").gameObject:GetComponent("Host.UI.UIButton")
        function button.actionClick() choice:SetBranch(1) end)");
    cut->Pause();
    cut->PlayByTime(1.5);
    Play(1);
    // The tap is a press as well and could skip the line to 4. The button's choice must win, and
    // branch 1 of [6, 9], counted from 0, leads to 9.
    InputDriver::Tap(*GameObject::Find("Answers/Leave"));
    EXPECT_NEAR(time(), 9, 0.1);
}

TEST_ALONE(StoryTracks, ABranchIsTakenAtALowFrameRate)
{
    // The last 0.05 seconds reach from 1.92 to 1.97, while frames of 0.1 come at about 1.9 and
    // 2.0. No frame falls between them, and the branch must be taken all the same.
    AddFamily("StoryBranch", 1, 1.97, R"({"template": {"jumpArray": [9], "backInterval": 0.05}})");
    AddFamily("LuaMessage", 0, 20);
    Begin();
    for (int frame = 0; frame < 22; ++frame) FrameLoop::Step(0.1f);
    EXPECT_GT(time(), 9);
}

TEST_ALONE(StoryTracks, AFrameThatTookLongPassesNoBranch)
{
    AddFamily("StoryBranch", 1, 2, R"({"template": {"jumpArray": [5, 9]}})");
    AddFamily("LuaMessage", 0, 20);
    Run("answers.chooseBranch = always(true)");
    for (const double speed : {1, 2}) {
        Begin();
        cut->SetSpeed(speed);
        PlayTo(1.5);
        // One frame of a second would end at 2.5, or at 3.5 with double speed, both behind the
        // clip. It has to be held before 2, as nothing has been chosen.
        FrameLoop::Step(1);
        EXPECT_LT(time(), 2) << speed;
        Destroy();
    }
}

TEST_ALONE(StoryTracks, ABranchHoldsUntilItIsChosen)
{
    AddFamily("LuaMessage", 0, 20);
    const auto track = AddTrack("StoryBranchTrack");
    for (const int stayType : {0, 1}) {
        track->clips.clear();
        AddClip(track, "StoryBranchClip", 1, 2,
                Format(R"({{"template": {{"stayType": {0}, "jumpArray": [5, 9], "multipleBranchIndex": 3}}}})", stayType));
        Run("function answers.chooseBranch(handler) choice = handler return true end");
        Begin();
        Play(3);
        // The scripts are asked once, however many frames the hold lasts.
        EXPECT_EQ(Heard(), "chooseBranch(? 3)");
        EXPECT_NEAR(time(), stayType == 0 ? 1.23 : 1.16, 0.04);
        // There are just the branches 0 and 1, so 2 is ignored and the hold goes on for a valid
        // choice.
        Run("choice:SetBranch(2)");
        Play(0.2);
        EXPECT_LT(time(), 2);
        Run("choice:SetBranch(1)");
        FrameLoop::Step(FRAME);
        EXPECT_EQ(time(), 9);
        EXPECT_EQ(director().graph().Root(0).speed(), 1);
        Destroy();
        // The handler outlives its cutscene, and a choice made through it now must do nothing.
        Run("choice:SetBranch(0)");
    }
    Begin();
    Play(3);
    // Leaving the held branch by a step has to end the hold too, or the timeline would stand still
    // at 12.
    cut->StepTo(12);
    Play(0.1);
    EXPECT_EQ(director().graph().Root(0).speed(), 1);
    Run("choice:SetBranch(0)");  // too late
    Play(0.1);
    EXPECT_GE(time(), 12);
    Destroy();
    Begin();
    Play(3);
    // A new player in the middle of the hold must still take the choice and go on at the usual
    // speed.
    cut->RebuildPlayer();
    Play(1);
    Run("choice:SetBranch(1)");
    FrameLoop::Step(FRAME);
    EXPECT_EQ(time(), 9);
    EXPECT_EQ(director().graph().Root(0).speed(), 1);
    Destroy();
    Begin();
    Play(3);
    // A speed set during the hold is kept for later and applies once the branch is left.
    cut->SetSpeed(2);
    cut->StepTo(12);
    Play(0.1);
    EXPECT_EQ(director().graph().Root(0).speed(), 2);
    Destroy();
    // Drops the commands of the parts above, so that the next check sees only its own.
    Heard();

    const auto usual = std::exchange(track->clips, {});  // this one is shorter than the step back
    AddClip(track, "StoryBranchClip", 1, 1.3, R"({"template": {"stayType": 1, "jumpArray": [5, 9]}})");
    Begin();
    Play(4);
    EXPECT_NEAR(time(), 1.15, 0.15);
    Run("choice:SetBranch(1)");
    FrameLoop::Step(FRAME);
    EXPECT_EQ(time(), 9);
    EXPECT_EQ(Heard(), "chooseBranch(? 0)");
    Destroy();
    track->clips = usual;

    // Only a plain true makes the timeline wait. With another answer, or an error, it takes the
    // first branch to 5 by itself.
    for (const char* answer : {"always('perhaps')", "function() error('no buttons') end"}) {
        Run(std::string("answers.chooseBranch = ") + answer);
        Begin();
        Play(1.8);
        EXPECT_NEAR(time(), 5.1, 0.2) << answer;
        Destroy();
    }
    EXPECT_EQ(log.Take("no buttons"), 1);
}

TEST_ALONE(StoryTracks, APressCompletesASubtitleAndTheNextSkipsIt)
{
    AddFamily("Subtitle", 0, 10, R"({"skip": true, "template": {"text": "abcdefghijklmnopqrst"}})");
    AddFamily("LuaMessage", 0, 20);
    // The text goes through the scripts before it is typed, hence the capitals below.
    Run("answers.dialogueTextParse = string.upper answers.getSubtitleRuntimeScale = always(2)");
    Begin();
    PlayTo(0.3);
    Run("cut:Pause() cut:PlayByTime(0)");  // it is typed anew
    PlayTo(0.55);
    // Typing counts from the resumption at 0. Letters kept from before the pause would put it
    // ahead of these six.
    EXPECT_EQ(Typed(), "ABCDEF");
    const auto band = GameObject::Find("STORY_CANVAS")->transform().children().back()->gameObject().GetComponent<Text>();
    EXPECT_EQ(band->fontSize(), 60);
    EXPECT_EQ(band->rectTransform().sizeDelta(), (Vector2{-240, 720}));

    // The first press only completes the line. The second comes too soon after it to skip, and the
    // one at 1.5 goes to the clip's end at 10.
    Press();
    EXPECT_EQ(Typed(), "ABCDEFGHIJKLMNOPQRST");
    Press();  // too soon
    EXPECT_LT(time(), 1);
    PlayTo(1.5);
    Press();
    EXPECT_NEAR(time(), 10, 0.1);
    EXPECT_FALSE(band->enabled());
}

TEST_ALONE(StoryTracks, APressCountsOnceHoweverLongItsFrameTook)
{
    AddFamily("Subtitle", 0, 10, R"({"skip": true, "template": {"text": "abcdefghijklmnopqrst"}})");
    AddFamily("LuaMessage", 0, 20);
    Begin();
    PlayTo(0.5);
    InputDriver::Key(KeyCode::Space, true);
    FrameLoop::Step(FRAME);
    InputDriver::Key(KeyCode::Space, false);
    // The release falls into a frame of a whole second. That is long enough to pass for a second
    // press's waiting time, yet the line may only be completed, not skipped to 10.
    FrameLoop::Step(1);
    FrameLoop::Step(FRAME);
    EXPECT_EQ(Typed(), "abcdefghijklmnopqrst");
    EXPECT_LT(time(), 2);
}

TEST_ALONE(StoryTracks, AnInputSubtitleIsFramedWithTheScriptsText)
{
    const auto track =
        AddTrack("InputSubtitleTrack", R"({"template": {"typeEffect": false, "backgroundColor": [0, 0, 1, 0.5]}})");
    AddClip(track, "InputSubtitleClip", 0, 1,
            R"({"template": {"titleIndex": 1, "text": "x", "rect": [5, 6, 70, 80], "anchor": 2}})");
    AddClip(track, "InputSubtitleClip", 1, 2, R"({"template": {"titleIndex": 2, "text": "kept", "vertical": true}})");
    // For index 1 the scripts' text replaces the clip's own. For index 2 they return a number,
    // which isn't a text, so the clip keeps "kept".
    Run("function answers.getExtraInfoInputSubtitleText(index) return index == 1 and 'Ann' or 5 end");
    ScreenInfo::width = 1920, ScreenInfo::height = 1080;
    Begin();
    PlayTo(0.5);
    const auto canvas = GameObject::Find("STORY_CANVAS/CutsceneText");
    const auto label = canvas->InChildren<TextPro>();
    EXPECT_EQ(label->text(), "Ann");
    EXPECT_EQ(label->rectTransform().pivot(), (Vector2{1, 1}));
    EXPECT_EQ(label->rectTransform().sizeDelta(), (Vector2{70, 80}));
    EXPECT_EQ(canvas->InChildren<Image>()->color(), (Color{0, 0, 1, 0.5f}));
    EXPECT_EQ(canvas->InChildren<Image>()->transform().localScale(), Vector3::One) << "it covers the whole canvas";
    PlayTo(1.5);
    EXPECT_EQ(label->text(), "kept");
    EXPECT_TRUE(label->m_Virtical);
    // Advances just the director, so that only the timeline's own work is counted. A frame in
    // which the line stays the same may allocate nothing.
    const Allocations allocations;
    director().Advance(FRAME);
    EXPECT_EQ(allocations.count(), 0u);
}

TEST_ALONE(StoryTracks, ALineInAFrameReplacesTheBandAndABandFollowsAPause)
{
    const auto track = AddTrack("SubtitleTrack", R"({"template": {"typeEffect": false}})");
    AddClip(track, "SubtitleClip", 0, 1, R"({"template": {"text": "band"}})");
    AddClip(track, "SubtitleClip", 1, 2, R"({"template": {"text": "frame", "rect": [5, 6, 70, 80]}})");
    // Longer than its end suggests: it runs from 2 to 5, around the clip from 3 to 4. Once that
    // one is over, this line has to return at 4.5.
    AddClip(track, "SubtitleClip", 2, 3, R"({"template": {"text": "band again"}})")->duration = 3;
    AddClip(track, "SubtitleClip", 3, 4, R"({"template": {"text": "aside"}})");
    const auto shown = [] {
        std::vector<Ref<TextPro>> labels;
        GameObject::Find("STORY_CANVAS")->Collect(labels);
        std::string lines;
        for (const auto& label : labels) {
            // Collects each label a player could see, so a band left behind a frame would show up
            // as a second entry.
            if (label->enabled() && label->color().a > 0 && !label->text().empty()) lines += label->text() + ";";
        }
        return lines;
    };
    Load();
    cut->Preload();
    const auto first = cut;
    Load();
    cut->Preload();  // a way that isn't taken
    first->Play();
    Play(0.1);
    // This destroys the second cutscene, which is still in cut. The one already playing must keep
    // its labels.
    Destroy();
    cut = first;
    PlayTo(0.5);
    EXPECT_EQ(shown(), "band;");
    PlayTo(1.5);
    EXPECT_EQ(shown(), "frame;");
    Run("cut:Pause() cut:PlayByTime(1.5)");
    for (const auto& [time, line] : {std::pair{2.5, "band again;"}, {3.5, "aside;"}, {4.5, "band again;"}}) {
        PlayTo(time);
        EXPECT_EQ(shown(), line);
    }
}

TEST_ALONE(StoryTracks, AnExchangeMovesOnByTimeAndByPresses)
{
    AddFamily("MultSubtitle", 0, 10, R"({"subtitleList": [{"text": "one", "duration": 1, "fmod": "a"},
        {"text": "the second line of all", "duration": 9, "fmod": "b"}]})");
    AddFamily("LuaMessage", 0, 20);
    // Each sound gets the next number as its key, so the stops below tell which one was meant.
    Run("local key = 0 function answers.playFmod() key = key + 1 return key end");
    Begin();
    PlayTo(0.2);
    Run("cut:Pause() cut:PlayByTime(0.1)");
    PlayTo(0.9);
    EXPECT_EQ(Typed(), "one");
    PlayTo(1.3);
    // The pause at 0.2 ends sound 1, and the resumption at 0.1 starts the line again as sound 2.
    // It lasts a second, so the next line comes at about 1.1.
    EXPECT_EQ(Heard(), "playFmod(a) stopFmod(1) playFmod(a) stopFmod(2) playFmod(b)");
    Run("cut:Pause() cut:PlayByTime(1.3)");
    PlayTo(1.4);
    EXPECT_EQ(Heard(), "stopFmod(3) playFmod(a)");  // from the first line
    // The exchange began again at 1.3, so its first line is over at about 2.3.
    PlayTo(2.4);
    EXPECT_EQ(Heard(), "stopFmod(4) playFmod(b)");
    // Three presses are needed: one completes the last line, one hides it and one skips to the
    // clip's end. The waits between them keep a press from coming too soon.
    Press();
    EXPECT_EQ(Typed(), "the second line of all");
    Play(0.6);
    Press();
    EXPECT_EQ(Typed(), "(hidden)");
    Play(0.6);
    Press();
    EXPECT_NEAR(time(), 10, 0.1);
    EXPECT_EQ(Heard(), "stopFmod(5)");
}

}
