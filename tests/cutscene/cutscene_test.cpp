/*
 * Plays whole cutscenes and checks what surrounds the playback: the manager's lists, the end
 * messages, the quality settings, the rebuilding of the graph and the values written into shared
 * clips. Most tests fill the timeline data, call Prepare or Begin, and then act through Lua or
 * directly on the cutscene, since the scripts and the engine share the same object. Destroy is
 * part of what is tested, because clip assets and settings outlive a playback and have to be found
 * as they were. The last test builds resource bundles from source text and needs no cutscene.
 */
#include "support/cutscene_test.h"

#include "cutscene/environment_handle.h"
#include "host/animation/animator_lod.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/device/whole_file.h"
#include "host/object/member_path.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "resources/pack/bundle_builder.h"
#include "resources/pack/source_text.h"

using namespace Draxen;
using namespace Draxen::Timeline;
using StoryTelling::EnvironmentHandle;

namespace
{

using Cutscenes = CutsceneTest;

// Follows two cutscenes through loading, preloading and destroying, and asks the manager after
// each step what it counts as current and as playing.
TEST_ALONE(Cutscenes, TheManagerKeepsThemInOrderWhateverTheirFlagsBecome)
{
    const auto manager = AppFacade::cutsceneManager;
    EXPECT_EQ(manager->GetRequireSceneName("Arrival"), "meadow");
    // "Lost" has no script resource, which costs one warning. It is still loaded and becomes the
    // current cutscene, but doesn't count among the preset ones.
    Run("first = manager:LoadCutscene('Arrival', commands) first.name = 'first' second = manager:LoadCutscene('Lost', commands)");
    EXPECT_EQ(log.Count(LogType::Warning, "Cutscene/Timeline/Lost 脚本动画资源不存在"), 1);
    log.Take("脚本动画资源不存在");
    EXPECT_TRUE(
        Lua<bool>("manager.currentCutscene == second and manager.currentPresetCutscene == first and "
                  "manager:FindCutscene('first') == first and manager:GetAllCutscene().Count == 2 and "
                  "manager:GetAllPresetCutscene().Count == 1"));
    EXPECT_EQ(Lua<int>("first:GetTick()"), static_cast<int32_t>(Clock::Now()));
    EXPECT_FALSE(manager->CheckPlayingValid());
    Run("manager:DestroyCutscene(second) first:Preload()");
    // Preloading alone makes the remaining cutscene count as playing, although Play has not been
    // called.
    EXPECT_TRUE(manager->CheckPlayingValid());
    // The camera flag is cleared between preloading and destroying, yet the manager must not go on
    // reporting camera control. Destroying twice and playing what is already destroyed must also
    // change nothing.
    Run("first.controlCamera = false manager:DestroyCutscene(first) manager:DestroyCutscene(first) first:Play()");
    EXPECT_FALSE(manager->IsPlaying() || manager->IsControlCamera());
}

// The timeline lasts 4 seconds. Rebuilding, pausing, stepping far ahead and stopping must not send
// the end message; running over the end must send it once, followed by the destroy message.
TEST_ALONE(Cutscenes, TheEndIsReportedOnlyWhenItPlaysThrough)
{
    AddFamily("LuaMessage", 0, 4);
    data->willAnimateCamera = data->isCameraCutscene = true;
    Run("local messages = require 'messages' messages.on('onTimelineEnd', 0, function() commands:ended() end) "
        "messages.on('onTimelineDestroy', 1, function(which) commands:destroyed(which == cut) end) "
        "messages.on('updateDuration', 1, function(f) part = f end)");
    Begin();
    PlayTo(1);
    Run("cut:RebuildPlayer() cut:Pause()");
    Play(0.1);
    // One of 4 seconds has passed, so the reported part is 1 / 4 = 0.25.
    EXPECT_NEAR(Lua<float>("part"), 0.25, 0.01);
    EXPECT_FALSE(cut->IsEnd());
    // The time asked for is capped at 10000, not at the length of the timeline, and the jump alone
    // doesn't count as reaching the end.
    Run("cut:StepTo(20000)");
    EXPECT_EQ(director().time(), 10000);
    // Starting again at 3.5 leaves half a second, so the 0.6 seconds played below run past the end
    // at 4.
    Run("cut:Stop() cut:PlayByTime(3.5)");
    EXPECT_EQ(Heard(), "");
    Play(0.6);
    EXPECT_EQ(Heard(), "ended() destroyed(true)");
    EXPECT_TRUE(cut->IsEnd());
    EXPECT_FALSE(AppFacade::cutsceneManager->CheckPlayingValid());
    EXPECT_EQ(log.Take("Cutscene Director Done ErrorFalseFalse"), 1);
}

// The setting asks for skipped animation frames. While the cutscene runs, applying the settings
// again must leave skipping off, and Destroy must bring it back without a further refresh.
TEST_ALONE(Cutscenes, NewQualitySettingsSkipNoFramesOfItsCharacters)
{
    data->willAnimateCamera = true;
    const auto quality = AppFacade::qualityManager;
    quality->current->charAnim.animatorLodLevel = Quality::AnimatorLodLevel::SkipFrameAndLerp;
    quality->RefreshApplyAnimatorLOD();
    EXPECT_TRUE(AnimatorLod::enabled);
    Begin();
    quality->RefreshApplyAnimatorLOD();
    EXPECT_FALSE(AnimatorLod::enabled);
    Destroy();
    EXPECT_TRUE(AnimatorLod::enabled);
}

// Changes groups and names at three moments: prepared but not played, paused, and stopped but
// evaluated. A graph in use is kept, and the change takes effect when the next graph is built.
TEST_ALONE(Cutscenes, AdjustmentsCountFromTheNextGraphOn)
{
    AddTrack("MultiGameModeCreatTrack");
    const auto logos = Create<TimelineTrack>("InputLogoTrack");
    timeline->CreateTrack<GroupTrack>("names")->children = {logos};
    AddClip(logos, "InputLogoClip", 0, 1);
    AddClip(AddTrack("LuaMessageTrack"), "TeamModeCreatClip", 1, 9);
    // Hides the group and shows it again, so the same tracks play afterwards and what the test
    // sees is just whether a graph was rebuilt. "nobody" names no group and has to be ignored.
    constexpr char adjust[] =
        "cut:HideCutsceneGroups {'nobody', 'names'} cut:SetCutsceneTopLogoName({'Ann', 'Guard'}, {}) "
        "cut:ShowCutsceneGroup('names')";
    Prepare(true);
    EXPECT_EQ(Heard(), "creatTeamModel(0 ? ?)");
    cut->SetSpeed(2);
    Run(adjust);
    cut->Play();
    // The adjustment made after preparing calls for a new graph, so the team is created a second
    // time. The new graph must also take over the speed set before it existed.
    EXPECT_EQ(Heard(), "creatTeamModel(0 ? ?) creatMultiTeamModel()");
    EXPECT_EQ(director().graph().Root(0).speed(), 2);
    PlayTo(0.5);
    cut->Pause();
    PlayableGraph graph = director().graph();
    Run(adjust);
    cut->Play();
    // Resuming from a pause keeps the graph despite the adjustment, so no command is repeated.
    EXPECT_EQ(director().graph(), graph);
    EXPECT_EQ(Heard(), "");

    cut->Stop();
    cut->Evaluate(0.5);
    graph = director().graph();
    Run(adjust);
    // The adjustment alone doesn't touch the graph that Evaluate has built. The next Evaluate
    // replaces it, which makes the old handle invalid.
    EXPECT_TRUE(graph.IsValid());
    cut->Evaluate(0.6);
    EXPECT_FALSE(graph.IsValid());
}

// The progress message fails whenever it is sent, yet the object due at 0.5 must still be created.
// Destroy then has to clean up without any current quality settings to go back to.
TEST_ALONE(Cutscenes, ABrokenProgressBarAndMissingQualitySettingsHoldNothingUp)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    AddBound("RefEmptyTransform", R"({"loadTime": 0.5})");
    Run("require('messages').on('updateDuration', 1, function() error('no bar') end)");
    Begin();
    PlayTo(1);
    EXPECT_TRUE(Created(0));
    EXPECT_GT(log.Take("no bar"), 0);
    AppFacade::qualityManager->current = nullptr;
    Destroy();
    EXPECT_FALSE(GameObject::Find("STORY_CANVAS"));
}

// Clips are assets shared by later playbacks. Location and names are written into them for this
// one and must be gone after Destroy.
TEST_ALONE(Cutscenes, WhatTheScriptsWriteIntoClipsIsTakenBack)
{
    const auto camera = AddClip(AddTrack("CameraAnimTrack"), "CameraAnimClip", 0, 1)->asset;
    const auto logos = Create<TimelineTrack>("InputLogoTrack");
    timeline->CreateTrack<GroupTrack>("names")->children = {logos};
    const auto logo = AddClip(logos, "InputLogoClip", 0, 1, R"({"topLogoIndex": 1, "template": {"titleStr": "kept"}})")->asset;
    const auto read = [](const Ref<ClipAsset>& clip, std::string_view path) { return clip->Class()->Path(path).Get(clip.Get()); };
    data->updateCameraPosUseRolePos = true;
    Prepare(false);
    cut->DefineCutsceneLocation({1, 2, 3}, 90);
    // Names and titles alternate in the list, so logo 1 takes its name from 2 * 1 = 2, which is
    // "C", and its title from 3. The list ends before that, so the stored title "kept" stays. The
    // colours are read by the same places, and the one at 3 becomes the title colour.
    cut->SetCutsceneTopLogoName({"A", "B", "C"}, {{}, {}, {}, {1, 0, 0, 1}});
    EXPECT_EQ(read(camera, "template.offset").As<Vector3>(), (Vector3{1, 2, 3}));
    EXPECT_EQ(read(camera, "template.rotation").As<Quaternion>(), Quaternion::Euler({0, 90, 0}));
    EXPECT_EQ(read(logo, "template.nameStr").As<std::string>(), "C");
    EXPECT_EQ(read(logo, "template.titleStr").As<std::string>(), "kept");
    EXPECT_EQ(read(logo, "template.titleColor").As<Color>(), (Color{1, 0, 0, 1}));
    Destroy();
    EXPECT_EQ(read(camera, "template.offset").As<Vector3>(), Vector3());
    EXPECT_EQ(read(logo, "template.nameStr").As<std::string>(), "");
}

// Two cutscenes play the same timeline asset, so their clips are the same objects. What one of
// them writes, restarts or destroys must not reach the other.
TEST_ALONE(Cutscenes, TwoPlaybacksOfOneTimelineLeaveEachOtherAlone)
{
    const auto camera = AddClip(AddTrack("CameraAnimTrack"), "CameraAnimClip", 0, 1)->asset;
    const auto offset = [&] { return camera->Class()->Path("template.offset").Get(camera.Get()).As<Vector3>(); };
    const auto messages = AddFamily("LuaMessage", 0, 5, R"({"template": {"beginMessage": "begin"}})");
    AddFamily("CameraControl", 0, 5, R"({"template": {"isShowMainpanel": true}})");
    AddFamily("PostProcess", 0, 5, R"({"profile": {"colorFilter": {"enabled": true}}})");
    Bind(AddFamily("Bind", 0, 5, R"({"isNoneParent": true})"), Create<RefAsset>("RefEmptyTransform"));
    data->updateCameraPosUseRolePos = true;
    Prepare(false);
    const auto first = cut;
    const auto firstAnchor = Created(0).As<GameObject>();
    first->DefineCutsceneLocation({1, 0, 0}, 0);
    // The second cutscene gets a command table of its own. Its begin command sets a flag instead
    // of adding to the list Heard reads, so the messages of the two can be told apart.
    Run("later = manager:LoadCutscene('DefaultSplash', {begin = function() hasBegun = true end}) later:Preload()");
    // From here on the helpers of the test class refer to the second cutscene, and the first is
    // reached through its own variable.
    cut = AppFacade::cutsceneManager->currentCutscene();
    cut->DefineCutsceneLocation({2, 0, 0}, 0);
    const Ref<Object> anchor = Created(0);

    first->Play();
    Play(0.1);
    EXPECT_EQ(Heard(), "begin() exitCameraControlMast()");
    cut->RebuildPlayer();
    first->player->director->RenewTrack(*messages);  // as when what a clip shows comes late
    Play(0.1);
    // Only the renewed track of the first cutscene has spoken. Rebuilding the player of the
    // second, which has not been played yet, sends nothing.
    EXPECT_EQ(Heard(), "begin()");
    EXPECT_EQ(firstAnchor->transform().parent(), first->cutsceneRoot().Get());
    EXPECT_TRUE(!first->initializer->isInTimelineCamera && cut->initializer->isInTimelineCamera);
    EXPECT_FALSE(EnvironmentHandle::GetPPS(cut->initializer->env)->ppv);
    AppFacade::cutsceneManager->DestroyCutscene(first);
    Play(0.1);
    EXPECT_TRUE(anchor && Created(0) == anchor);
    // The first cutscene is gone, but the value in the shared clip must still be the one the
    // second has set. It returns to zero when the second is destroyed too.
    EXPECT_EQ(offset(), Vector3(2, 0, 0));
    cut->Play();
    Play(0.1);
    EXPECT_TRUE(Lua<bool>("hasBegun"));
    AppFacade::cutsceneManager->DestroyCutscene(cut);
    EXPECT_EQ(offset(), Vector3::Zero);
}

// Both callbacks are registered while loading is still going on. The first one raises an error
// after counting, and the second must be called nevertheless.
TEST_ALONE(Cutscenes, EachWhoWaitsForThePreparationIsTold)
{
    AddBound("ModelAvatar", Figure);
    Load();
    Run("told = 0 for i = 1, 2 do cut:AsyncPreload(function() told = told + 1 if i == 1 then error('not ready') end end) end");
    ASSERT_TRUE(PlayUntil("told == 2"));
    EXPECT_EQ(log.Take("not ready"), 1);
    Run("cut:AsyncPreload(function() told = told + 1 end)");
    // Once everything is ready, a further callback is run within the call itself, so no frame has
    // to pass before the count reads 3.
    EXPECT_EQ(Lua<int>("told"), 3);
}

// Builds a correct bundle first, so that the refusals below can be put down to the spelling. The
// three wrong ones differ in the class name, in a field of the template, and in the case of a
// single letter.
TEST(CutsceneSources, AMisspeltClassOrFieldIsRefused)
{
    const RunFolder folder;
    const std::string sources = folder.path + "/sources";
    std::filesystem::create_directories(sources + "/Scene");
    const auto pack = [&](const std::string& clip) {
        ReplaceFile(sources + "/Scene/bundle.json", R"({"assets": [{"id": 1, )" + clip + "}]}");
        Pack::BundleBuilder::Build(sources, sources + "-packed");
    };
    pack(R"("type": "OpenUIPanelClip", "fields": {"id": 3})");
    for (const char* clip : {R"("type": "SubtitelClip")", R"("type": "SubtitleClip", "template": {"txet": ""})",
                             R"("type": "OpenUIPanelClip", "fields": {"Id": 3})"})
        EXPECT_THROW(pack(clip), Pack::SourceError) << clip;
}

}
