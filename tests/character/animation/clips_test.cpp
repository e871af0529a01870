/*
 * Plays one animation controller frame by frame and checks which clip moves the hip, through
 * replacements, outer clips, pauses, sequences and a long random run. The fixture gives its clips
 * different hip positions: idle 0, walk 1, red 2, blue 3, spin 4 and wave 8. A list of x values
 * therefore tells which clip was shown and, since idle lies at 0, how far it had faded. A frame
 * lasts an eighth of a second, so the wave of 0.5 s takes 4 frames and idle loops after 8. Clips
 * must exist before the controller starts, and tests hold back loads through loadsArrive.
 */
#include "app/const/game_config.h"
#include "render/quality/quality_levels.h"
#include "support/animation_world.h"

#include <random>

using namespace DZ::Animations;
using namespace host;
using Floats = std::vector<float>;

namespace
{

// The clip 10004_gone is named here but not written by the fixture, so its load fails. The second
// layer has weight 0, and smile and grin share one clip.
constexpr char Source[] = R"({"name": "baked_to_10004_ll_ani", "layers": [
    {"states": [{"name": "idle", "motion": "10004_idle", "loop": true}, {"name": "walk", "motion": "10004_walk"},
                {"name": "gone", "motion": "10004_gone"}]},
    {"name": "Expression Layer", "weight": 0, "states": [{"name": "empty"}, {"name": "smile", "motion": "10004_red"},
                                                         {"name": "grin", "motion": "10004_red"}]}]})";

struct ClipsTest : AnimationWorld {
    ClipsTest()
    {
        // The last number is the x at which the clip holds the hip, the one before it is its
        // length in seconds.
        CacheClip("10004_idle", 1, 0, true), CacheClip("10004_wave", 0.5f, 8), CacheClip("10004_spin", 0.25f, 4, true);
        WriteClip("10004_walk", 1, 1), WriteClip("10004_red", 0.25f, 2), WriteClip("10004_blue", 0.25f, 3, true);
        Start(Source);
        // One frame has passed when a test begins, so idle's clip stands at one Frame rather than
        // at 0.
        Frames(1);
    }

    // Runs a frame before each reading, so the first value is the one after the call under test.
    // Rounding to hundredths lets blended positions be compared exactly.
    Floats Xs(int frames)
    {
        Floats seen;
        for (int i = 0; i < frames; ++i) Frames(1), seen.push_back(std::round(X(hip) * 100) / 100);
        return seen;
    }
    void Replace(const ReplaceClipInfo& info) { controller->ResetReplaceInfo(&info, false, false, false); }
    int Referenced() const { return manager->animClipCache().aliveCount(); }
};

}

TEST_F(ClipsTest, AReplacementTakesAStatesClipUntilItIsWithdrawn)
{
    controller->ChangeAnimationClip("idle", "", "10004_wave");
    EXPECT_EQ(Xs(1), Floats{8});
    EXPECT_EQ(controller->GetClipNameByState("idle"), "10004_wave");

    // Both records must be refused before anything changes: idle still names the wave that the
    // earlier call gave it.
    EXPECT_THROW(Replace({"idle", "", "10004_spin", "walk"}), std::invalid_argument);
    EXPECT_THROW(Replace({"idle", "", "abc"}), std::invalid_argument);
    EXPECT_EQ(controller->GetClipNameByState("idle"), "10004_wave");

    const ReplaceClipInfo byPath = {"idle", "10004/ani/10004_red", "10004_red"};
    controller->ResetReplaceInfo(&byPath, false, true, false);
    EXPECT_EQ(Xs(1), Floats{2});
    // Null withdraws the replacement, and idle's own clip is back on the next frame. The count
    // shows that the wave and the red clip are no longer held.
    controller->ResetReplaceInfo(nullptr, false, false, false);
    EXPECT_EQ(Xs(1), Floats{0});
    EXPECT_EQ(Referenced(), 1);
}

TEST_F(ClipsTest, AClipThatArrivesAfterItsReplacementChangedIsNotKept)
{
    // The walk begins while its load is pending, and the replacement comes before that load ends.
    // Not one of the next 20 frames may show x 1, and the late clip must not stay in the cache.
    loadsArrive = false;
    controller->Play("walk", 0, 0);
    Frames(1);
    Replace({"walk", "", "10004_blue"});
    loadsArrive = true;
    EXPECT_EQ(std::ranges::count(Xs(20), 1), 0);
    EXPECT_EQ(X(hip), 3);
    EXPECT_FALSE(manager->GetClipFromCache("10004_walk"));
}

TEST_F(ClipsTest, AStateThatIsBeingEnteredKeepsTheClipItBeganWith)
{
    // The walk plays first so that its clip is loaded. The later fade into it takes 0.5 s, which
    // is 4 frames, so after 2 frames the state is still being entered when its clip is replaced.
    controller->Play("walk", 0, 0);
    Frames(10);
    controller->Play("idle", 0, 0);
    Frames(1);
    controller->CrossFadeInFixedTime("walk", 0.5f, 0);
    Frames(2);
    loadsArrive = false;
    const ReplaceClipInfo info = {"walk", "", "10004_blue"};
    controller->ResetReplaceInfo(&info, false, true, false);
    // Swapping the clip in the middle of a fade would make the body jump, so x stays at 1 even
    // after the fade. Reset enters the states anew and shows the replacement, though loadsArrive
    // is still false.
    EXPECT_EQ(Xs(10).back(), 1);
    EXPECT_TRUE(controller->GetCurrentAnimatorStateInfo(0).IsName("walk"));
    controller->Reset();
    EXPECT_EQ(Xs(2).back(), 3);
}

TEST_F(ClipsTest, AFailedLoadAndLowQualityLeaveAStateWithoutItsClip)
{
    manager->OnApplyAnimationQuality(Draxen::Quality::QualityLevel::LEVEL_2);
    // Layer -1 finds a state by its name wherever it is: gone lies in the first layer, smile in
    // the second. Both become current although neither gets a clip.
    controller->Play("gone", -1, 0), controller->Play("smile", -1, 0);
    Frames(10);
    EXPECT_TRUE(controller->GetCurrentAnimatorStateInfo(0).IsName("gone"));
    EXPECT_TRUE(controller->GetCurrentAnimatorStateInfo(1).IsName("smile"));
    EXPECT_EQ(controller->GetCurStateAnimationName(1), "");
    log.Take("10004_gone");
}

TEST_F(ClipsTest, AnOuterClipFadesInHoldsTheLayersAndFadesOut)
{
    int changes = 0;
    controller->OnChangeClipCallBack.Add([&] { ++changes; });
    // The time of the state is compared again after four frames of the outer clip: equal values
    // mean that the layers stood still beneath it.
    const float stateTime = controller->GetCurrentAnimatorStateInfo(0).normalizedTime;
    controller->PlayOuterClip("", "10004_wave", false, false, 0.25f);
    controller->SetOuterClipFade(0.5f);
    EXPECT_EQ(controller->GetOutClipStatus(), 0);
    // Fading in takes 0.25 s, or 2 frames: half of 8 is 4, then the full 8.
    EXPECT_EQ(Xs(4), (Floats{4, 8, 8, 8}));
    EXPECT_EQ(controller->GetCurrentAnimatorStateInfo(0).normalizedTime, stateTime);
    EXPECT_EQ(controller->GetOutClipFrame(), 15);
    EXPECT_EQ(controller->GetOutClipStatus(), 2);
    // The clip's 4 frames are over and the fade out of 0.5 s takes 4 more, so x reaches 0 on the
    // eighth frame. The status stays 2 meanwhile.
    EXPECT_EQ(Xs(2), (Floats{8, 4}));
    EXPECT_EQ(controller->GetOutClipStatus(), 2);
    controller->SetSpeed(0.5);  // he begins to walk: the fade goes on
    EXPECT_EQ(Xs(2), (Floats{2, 0}));
    EXPECT_FALSE(controller->outerClipPlaying());
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Referenced(), 1);
}

TEST_F(ClipsTest, AnOuterClipOfAGivenBundleShowsAtOnce)
{
    controller->PlayOuterAnimationClip("Character/10004/ani/10004_blue.FBX", "10004_blue", true, false, 0);
    EXPECT_EQ(controller->getCurOuterAnimationClip(), "10004_blue");
    EXPECT_EQ(Xs(1), Floats{3});
    // The blue clip was written as a looping one, but this call plays it once: its 2 frames and
    // the fade are over well within 8.
    EXPECT_EQ(Xs(8).back(), 0) << "it doesn't loop";
    controller->PlayOuterAnimationClip("", "10004_blue", false, false, 0);
    EXPECT_FALSE(controller->outerClipPlaying());
    // NaN compares false with everything, so a fade time taken as it is could keep the clip from
    // ever ending. It must be gone after 9 frames all the same.
    controller->PlayOuterClip("", "10004_wave", false, false, NAN);
    Frames(9);
    EXPECT_FALSE(controller->outerClipPlaying());
}

TEST_F(ClipsTest, PausesJumpsAndSpeedMoveAnOuterClipsEnd)
{
    // Counts the frames until the outer clip ends after the given change. The fade is set after
    // the clip was started, because starting one sets the fade anew. The limit of 50 stops the
    // loop if the clip doesn't end.
    const auto framesLeftAfter = [this](const auto& change) {
        controller->PlayOuterClip("", "10004_wave", false, false, 0);
        change();
        controller->SetOuterClipFade(0);
        int frames = 0;
        for (; controller->outerClipPlaying() && frames < 50; ++frames) Frames(1);
        return frames;
    };
    // Resuming what isn't paused changes nothing: 4 frames of the clip and one more in which its
    // end is noticed.
    EXPECT_EQ(framesLeftAfter([&] { controller->Resume(); }), 5);
    // The second Pause must not start the pause anew, or the 9 frames before it would count as
    // played.
    EXPECT_EQ(framesLeftAfter([&] { controller->Pause(), Frames(9), controller->Pause(), controller->Resume(); }), 5);
    // The jump takes a share of the clip: half of it leaves 2 frames, and one more notices the
    // end.
    EXPECT_EQ(framesLeftAfter([&] { controller->JumpOuterClipTime(0.5f); }), 3);
    // Frame 1000 lies far beyond the last one, 15, and is taken as the end.
    EXPECT_EQ(framesLeftAfter([&] { controller->JumpOuterCipFrame(1000); }), 1);
    // At half speed the 4 frames take 8, plus the one that notices the end.
    EXPECT_EQ(framesLeftAfter([&] { controller->SetSpeed(0.5); }), 9);
    controller->SetSpeed(1);
    // Two frames at full speed leave 0.25 s, which takes 4 frames at half speed, plus one. A speed
    // that also counted for the time already played would give another number.
    EXPECT_EQ(framesLeftAfter([&] { Frames(2), controller->SetSpeed(0.5); }), 5);
    controller->SetSpeed(1);

    controller->PlayOuterClip("", "10004_wave", false, false, 0.25f);
    controller->JumpOuterClipTime(0.5f);
    // Clip frames are counted at 30 a second: half of 0.5 s is 7.5, cut to 7. Two frames later the
    // clip is at 0.5 s, which is 15.
    EXPECT_EQ(controller->GetOutClipFrame(), 7);
    Frames(2);  // it has faded in
    EXPECT_EQ(controller->GetOutClipFrame(), 15);

    // A fade of 2 s takes 16 frames, so after 4 the clip is still fading out. Jumping to its start
    // must bring back the full weight as well as the time.
    controller->SetOuterClipFade(2);
    Frames(4);
    EXPECT_LT(X(hip), 8);
    controller->JumpOuterClipTime(0);
    EXPECT_EQ(Xs(4), (Floats{8, 8, 8, 8})) << "it goes on from there";
}

TEST_F(ClipsTest, AnOuterClipPlaysInFullAroundAndAfterAPause)
{
    controller->PlayOuterClip("", "10004_wave", false, false, 0.25f);
    controller->SetOuterClipFade(0.5f);
    EXPECT_EQ(Xs(1), Floats{4});
    controller->Pause();
    Frames(20);
    controller->Resume();
    controller->SetSpeed(1);
    // Together with the 4 before the pause these are the same eight values as without one, so the
    // 20 paused frames used up neither the clip nor its fades.
    EXPECT_EQ(Xs(7), (Floats{8, 8, 8, 8, 4, 2, 0}));

    // A clip started during a pause waits: its fade in begins only after Resume.
    controller->Pause();
    controller->PlayOuterClip("", "10004_wave", false, false, 0.25f);
    Frames(20);
    controller->Resume();
    EXPECT_EQ(Xs(4), (Floats{4, 8, 8, 8}));
    // Six frames are the clip's 4 and a fade out of 2. The 0.5 s set for the clip before doesn't
    // carry over, or it would take 8.
    Frames(2);
    EXPECT_FALSE(controller->outerClipPlaying());
    EXPECT_EQ(controller->speed(), 1);
}

TEST_F(ClipsTest, APauseIsSpeed0AndResumingIsSpeed1)
{
    // Goes through the mixers of the layer and the state down to the clip that idle plays.
    const Playable clip = controller->layerMixer.Input(0).Input(0).Input(0);
    const double start = clip.time();
    controller->SetSpeed(0);
    controller->Pause();
    // A speed set during a pause must not end it. Resume then moves the clip by exactly one Frame,
    // so it restores neither the 0 nor the 2.
    controller->SetSpeed(2);
    Frames(3);
    EXPECT_EQ(clip.time(), start);
    controller->Resume();
    Frames(1);
    EXPECT_EQ(clip.time(), start + Frame);

    controller->SetSpeed(0.5);
    controller->Pause();
    controller->PlayOuterClip("", "10004_wave", false, false, 0);
    Frames(20);
    EXPECT_EQ(controller->GetOutClipStatus(), 0);
    controller->Resume();
    // The outer clip runs at 1 after the pause, while the 0.5 set before it is kept.
    EXPECT_EQ(controller->GetOuterAnimSpeed(), 1);
    EXPECT_EQ(controller->speed(), 0.5) << "that of the layers";
}

TEST_F(ClipsTest, ResumeAndJumpMovesTheStatesClipByThePause)
{
    const Playable clip = controller->layerMixer.Input(0).Input(0).Input(0);
    controller->Pause();
    Frames(10);
    // The one frame is that of the constructor; the ten paused ones moved nothing.
    EXPECT_EQ(clip.time(), Frame);
    controller->ResumeAndJump();
    EXPECT_EQ(clip.time(), 3 * Frame);  // 11 frames into a loop of 8
}

TEST_F(ClipsTest, ASequenceWaitsForItsClipsAndAStoppedOneLeavesNothingBehind)
{
    // Two clips need two paths. The lists are refused before the first clip starts.
    EXPECT_THROW(controller->PlayOuterClips({""}, {"10004_wave", "10004_spin"}, false, 0), std::invalid_argument);
    EXPECT_FALSE(controller->outerClipPlaying());

    // Runs of equal values are collapsed, so the result doesn't depend on how long each clip is
    // shown. A 0 between two clips would mean that the layers showed through while a clip was
    // loading.
    const auto shown = [this](bool keepLastLoop) {
        controller->PlayOuterClips({"", "", ""}, {"10004_spin", "10004_red", "10004_blue"}, keepLastLoop, 0);
        Floats xs = Xs(40);
        xs.erase(std::unique(xs.begin(), xs.end()), xs.end());
        return xs;
    };
    EXPECT_EQ(shown(false), (Floats{4, 2, 3, 0}));
    // The last clip goes on looping, so the 0 of the layers doesn't come back.
    EXPECT_EQ(shown(true), (Floats{4, 2, 3}));

    // The looping blue clip is still on when the wave starts. If something of the sequence were
    // left, it would take over again once the wave has ended.
    controller->PlayOuterClip("", "10004_wave", false, false, 0);
    Frames(5);
    EXPECT_TRUE(controller->outerClipPlaying());  // it fades out
    Frames(1);
    EXPECT_FALSE(controller->outerClipPlaying());
}

TEST_F(ClipsTest, BakedBindingsStepAsideForForeignClips)
{
    // The file is named after the end of the controller's name, baked_to_10004_ll_ani. The
    // bindings are looked for when a controller starts, hence the second Start after the switch.
    LoadedContent::Write("adapter/bakedanimbindings/10004_ll_ani.animationsetdat", R"("type": "Host.AnimationSetBindings")");
    EXPECT_FALSE(animator->bakedBindings);
    SwitchOn(Draxen::GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING);
    Start(Source);
    std::string loaded;
    const auto note = [&] { loaded += animator->bakedBindings ? '1' : '0'; };
    note();
    controller->PlayOuterClip("", "10004_wave", false, false, 0), note();
    controller->StopOuterClip(true), note();
    controller->OnStartTimelineAnimation(), note();
    controller->OnStopTimelineAnimation(), note();
    Replace({"idle", "", "10004_wave"}), note();
    controller->OnStopTimelineAnimation(), note();
    Replace({}), note();
    Start(R"({"name": "short"})"), note();
    // In order: started 1, outer clip 0, stopped 1, timeline 0, ended 1, replacement 0, timeline
    // ended again 0 because the replacement is still there, withdrawn 1, other controller 0.
    EXPECT_EQ(loaded, "101010010");
}

TEST_F(ClipsTest, ALongRandomRunLeavesNothingBehind)
{
    const unsigned seed = static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed());
    // Printed so that a failing run can be repeated with the same seed.
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(seed);
    const auto any = [&](const std::vector<std::string>& choices) { return choices[random() % choices.size()]; };
    const auto flip = [&] { return random() % 2 == 0; };
    std::vector<std::string> clips = {"10004_gone", "10004_idle", "10004_wave"};
    const std::vector<std::string> states = {"idle", "walk", "gone", "smile", "grin", "empty"}, paths = {"a.bytes", "b.bytes"};
    for (const std::string& path : paths) WriteController(path, Source);
    // The fixture's own controller would otherwise keep a clip alive and spoil the counts of 0 at
    // the end.
    ControllerUtil::DestroyPlayable(controller);

    struct Model {
        PlayableGraph graph;
        Held<PlayableController> controller;
    } models[3];
    // Keeps a handle to the graph of each controller made, also of those destroyed on the way, to
    // check at the end that none is still valid.
    std::vector<PlayableGraph> graphs;
    for (int step = 0; step < 4000; ++step) {
        if (step % 20 == 0) {  // there is always a clip that no cache has yet
            // The first three names stay. Of the generated ones the oldest goes, so at most the
            // three newest can be chosen.
            if (clips.size() > 5) clips.erase(clips.begin() + 3);
            WriteClip(clips.emplace_back(Format("10004_{0}", step)), 0.25f, 1, flip());
        }
        auto& [itsGraph, it] = models[random() % std::size(models)];
        // The comma makes both parts depend on the condition: a graph is noted only when a
        // controller was made.
        if (!it) it = ControllerUtil::InitPlayableByPath(any(paths), animator.Get(), itsGraph), graphs.push_back(itsGraph);
        const ReplaceClipInfo info = {any(states), "", any(clips)};
        switch (random() % 16) {
            case 0: it->Play(any(states), -1, 0); break;
            case 1: it->CrossFade(any(states), 0.5f, -1); break;
            case 2: it->ResetReplaceInfo(flip() ? &info : nullptr, flip(), flip(), flip()); break;
            case 3: it->ChangeAnimationClip(any(states), "", any(clips)); break;
            case 4: it->PlayOuterClip("", any(clips), flip(), flip(), flip() ? 0.3f : 0); break;
            case 5: it->PlayOuterClips({"", "", ""}, {any(clips), any(clips), any(clips)}, flip(), 0); break;
            case 6: it->StopOuterClip(flip()); break;
            case 7: flip() && flip() ? it->Pause() : it->ResumeAndJump(); break;
            case 8: flip() ? manager->PreloadCtrl(any(paths)) : manager->PreloadCtrlSkills(any(paths)); break;
            case 9: flip() ? manager->RemovePreloadCtrl(any(paths)) : manager->RemovePreloadCtrlSkills(any(paths)); break;
            case 10:
                if (flip()) ControllerUtil::DestroyPlayable(it);
                break;
            // Five of the sixteen numbers end up here, so other calls often follow each other
            // without a frame between them and while loads are pending.
            default: loadsArrive = flip(), Frames(1);
        }
    }
    for (Model& model : models) ControllerUtil::DestroyPlayable(model.controller);
    for (const std::string& path : paths) manager->RemovePreloadCtrl(path);
    // Loads still under way now arrive for controllers that are gone, and their clips must be
    // released too.
    loadsArrive = true;
    Frames(20);
    EXPECT_EQ(Referenced(), 0);
    EXPECT_EQ(manager->controllerCount(), 0);
    EXPECT_EQ(std::ranges::count_if(graphs, &PlayableGraph::IsValid), 0);
    log.Take("10004_gone");
}
