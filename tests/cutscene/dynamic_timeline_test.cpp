/*
 * Drives timelines that are put together in code, without a cutscene asset, from Lua and from C++.
 * A test adds movements, animations or timed calls, plays or steps the timeline, and compares
 * positions and the commands heard at chosen moments. The timeline takes hold of an object or a
 * model's animator for as long as it lasts, so much of the checking concerns what is given back at
 * the end, and to whom, when several timelines use the same body.
 */
#include "support/cutscene_test.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "cutscene/dynamic_timeline.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"

using namespace Draxen;
using namespace Draxen::Timeline;

namespace
{

using DynamicTimelines = CutsceneTest;

// First lets a timeline run with no script variable left that refers to it, then adds calls to one
// already running, and finally clears the game while one is waiting.
TEST_ALONE(DynamicTimelines, ADynamicTimelinePlaysToItsEndWithoutTheScriptsAndArrivesAtAnyFrameRate)
{
    Run(R"(
        local stone = require("game.cutscene_commands"):createNpc(1)
        local line = Draxen.Timeline.DynamicTimeline.New("toss")
        line:AddTransform(0, 1, stone, Vector3(0, 0, 0), Vector3(4, 0, 0), false)
        line:AddEventTrack(0.5, function() commands:halfway() end)
        line:RegisterEndAction(function() commands:finished() end)
        line:Play())");
    // Sixteen steps of 0.13 make 2.08 seconds, and no step falls on the end of the movement at 1:
    // the nearest are 0.91 and 1.04. The stone must still stand at exactly 4. Collecting garbage
    // before each step shows that a playing timeline keeps itself alive.
    for (int frame = 0; frame < 16; ++frame) {
        Run("collectgarbage() collectgarbage()");
        FrameLoop::Step(0.13f);
    }
    EXPECT_EQ(GameObject::Find("character 1")->transform().position().x, 4);
    EXPECT_EQ(Heard(), "halfway() finished()");

    Run("line = Draxen.Timeline.DynamicTimeline.New('talk') line:AddEventTrack(1, function() commands:second() end) line:Play()");
    Play(0.1);
    Run("line:AddEventTrack(0.5, function() commands:first() end) line:AddEventTrack(2, function() commands:third() end)");
    Play(2.5);
    // Calls come in the order of their times, 0.5, 1 and 2, though the one at 1 was added first
    // and the others while the timeline was running.
    EXPECT_EQ(Heard(), "first() second() third()");

    Run("line = Draxen.Timeline.DynamicTimeline.New('late') line:AddEventTrack(2, function() commands:late() end) line:Play()");
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(3);
    EXPECT_FALSE(GameObject::Find("toss") || GameObject::Find("late"));
}

// The movements follow one another on a single object: a jump of no duration at 0.1, a short rise
// from 0.6 to 0.7, a call at 0.75 that sets the position itself, and a walk from 1 to 2 that also
// turns the stone. Each check falls between two of these.
TEST_ALONE(DynamicTimelines, ADynamicTimelineMovesCallsAndEnds)
{
    Run(R"(
        stone = require("game.cutscene_commands"):createNpc(1)
        line = Draxen.Timeline.DynamicTimeline.New("toss")
        line:AddTransform(0.1, 0, stone, Vector3(0, 0, 0), Vector3(0, 5, 0), false)
        line:AddTransform(0.6, 0.1, stone, Vector3(0, 5, 0), Vector3(0, 6, 0), false)
        line:AddEventTrack(0.75, function() stone.transform.position = Vector3(0, 9, 0) end)
        line:AddTransform(1, 1, stone, Vector3(0, 0, 0), Vector3(4, 0, 0), true)
        line:AddEventTrack(0.5, function() commands:halfway() end)
        local function finish() commands:finished() line:Dispose() end
        line:RegisterEndAction(function() error("sorry") end)
        line:RegisterEndAction(finish)
        line:RegisterEndAction(finish)
        line:Play())");
    Transform& stone = GameObject::Find("character 1")->transform();
    Play(0.5);
    EXPECT_EQ(stone.position().y, 5);
    Play(0.28f);
    // It is 0.78 now. The rise ended at 0.7, so it must not overwrite the height 9 that the call
    // has set since.
    EXPECT_EQ(stone.position().y, 9);
    Play(0.72f);
    // At 1.5 the walk is half done, so x is about 2, give or take a few frames. The stone faces
    // along x, because the last argument asks it to look where it goes.
    EXPECT_NEAR(stone.position().x, 2, 0.3);
    EXPECT_NEAR(stone.forward().x, 1, 0.001);
    Play(0.7);
    EXPECT_EQ(stone.position().x, 4);
    // The first end action fails and the one after it still runs. It is registered twice and
    // disposes of the timeline while the end is being handled, but is heard once.
    EXPECT_EQ(Heard(), "halfway() finished()");
    EXPECT_EQ(log.Take("sorry"), 1);
    EXPECT_FALSE(GameObject::Find("toss"));
}

// The clip moves the hip bone to 2, bends the spine by 50 degrees and shifts the whole figure to x
// = 3. These three values tell whether the timeline or the character's own animation has hold of
// the model.
TEST_ALONE(DynamicTimelines, ADynamicTimelineTakesOverAModelsAnimator)
{
    const auto view = AppFacade::me()->modelView;
    const auto clip = Create<AnimationClip>("AnimationClip", R"({"curves": [{"path": "Bip001", "member": "localPosition.y",
        "curve": {"keys": [{"time": 0, "value": 2}, {"time": 1, "value": 2}]}},
        {"path": "Bip001/Bip001 Pelvis/Bip001 Spine", "member": "localEulerAngles.x", "curve": {"keys": [{"time": 0, "value": 50}]}},
        {"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 3}, {"time": 1, "value": 3}]}}]})");
    const auto line = Make<DynamicTimeline>("leap");
    line->AddAnimation(0, 0, view.Get(), clip.Get(), 0);
    line->AddAnimation(1, 0.5, view.Get(), clip.Get(), 0);
    // The timeline is stepped without having been played, and the model must take the pose all the
    // same.
    line->StepTo(1.2f);
    FrameLoop::Step(FRAME);
    const auto director = GameObject::Find("leap")->GetComponent<TimelineDirector>();
    EXPECT_EQ(director->asset->rootTracks.size(), 1u);
    // A duration of 0 stands for the length of the clip, here 1 second, as its last keys lie at 1.
    // Both animations of the same model share one track.
    EXPECT_EQ(director->asset->rootTracks[0]->clips[0]->duration, 1);
    EXPECT_EQ(view->animator()->transform().Find("Bip001")->localPosition().y, 2);
    EXPECT_EQ(view->animator()->transform().localPosition().x, 3);
    const auto next = Make<DynamicTimeline>("land");
    // The second timeline takes the animator while the first still has it. After both are disposed
    // of, in the order in which they came, the model must be back with its entity.
    next->AddAnimation(0, 0, view.Get(), clip.Get(), 0);
    line->Dispose();
    next->Dispose();
    EXPECT_EQ(view->animator()->transform().localPosition().x, 0) << "he stands where his entity is";
    EXPECT_TRUE(Game::AnimatorView::IsPresent(view->animatorView().Get())) << "his own states play again";
    // The character's own states don't move this bone, so nothing but the handing back can
    // straighten it. A missing reset would leave him bent.
    const Ref<Transform> spine = view->animator()->transform().Find("Bip001/Bip001 Pelvis/Bip001 Spine");
    FrameLoop::Step(FRAME);
    EXPECT_NEAR(spine->localEulerAngles().x, 0, 0.01) << "he stands upright, though they leave out his spine";

    const auto bow = Make<DynamicTimeline>("bow");
    bow->AddAnimation(0, 0, view.Get(), clip.Get(), 0);
    bow->RegisterEndAction(Call(bow.Get(), &DynamicTimeline::Dispose));
    bow->Play();
    while (view->animator()->transform().localPosition().x != 3) FrameLoop::Step(FRAME);
    while (view->animator()->transform().localPosition().x == 3) FrameLoop::Step(FRAME);
    // The loops above stop at the first frame in which the figure has left x = 3, so a spine
    // straightened one frame later would be caught here.
    EXPECT_NEAR(spine->localEulerAngles().x, 0, 0.01) << "in the same frame in which he returns to his place";

    const auto walk = Make<DynamicTimeline>("walk");
    walk->AddAnimation(0, 0.1f, view.Get(), clip.Get(), 0);
    walk->AddTransform(0.2f, 0.1f, &view->animator()->gameObject(), {}, {4, 0, 0}, false);
    walk->Play();
    Play(0.5);
    // Adds a movement far ahead to the running timeline. What was reached with the one before, x =
    // 4, must hold.
    walk->AddTransform(9, 1, &view->animator()->gameObject(), {}, {}, false);
    EXPECT_NEAR(view->animator()->transform().position().x, 4, 0.3);
    const auto further = Make<DynamicTimeline>("further");
    further->AddTransform(0, 0.1f, &view->animator()->gameObject(), {}, {6, 0, 0}, false);
    further->Play();
    Play(0.3);
    // The older timeline is disposed of after a newer one has moved the same figure to 6. Giving
    // the model back must not undo that.
    walk->Dispose();
    EXPECT_NEAR(view->animator()->transform().position().x, 6, 0.3) << "or where he was sent";
}

// The body is lifted 90 units in 9 seconds, so after one second it is about 10 up. Its owner is
// removed while the timeline still runs, and whoever gets a body next must find it at its own
// origin.
TEST_ALONE(DynamicTimelines, WhoGetsTheBodyOfSomebodyWhoFlewAwayStandsOnTheGround)
{
    const std::string body = "/NpcBody/ModelRoot/10004_skeleton(Clone)";
    Run("function join(name) return require('game.actors').Actor(name, Vector4(3, 0, 2, 0), 1, 'shepherd') end bo = join('Bo')");
    Play(2);
    Run("line = Draxen.Timeline.DynamicTimeline.New('flight') "
        "line:AddTransform(0, 9, Host.GameObject.Find('Bo" +
        body + "'), Vector3(), Vector3(0, 90, 0), false) line:Play()");
    Play(1);
    EXPECT_GT(GameObject::Find("Bo" + body)->transform().position().y, 5);
    Run("bo:remove()");
    Play(0.2);
    Run("join('Jo')");
    Play(2);
    EXPECT_EQ(GameObject::Find("Jo" + body)->transform().localPosition(), Vector3::Zero);
}

}
