/*
 * Tests playable graphs that pose an animator: clips feed mixers and layers, an output hands the
 * result to the animator, and the scene's objects show what was written. The fixture's graph runs
 * on manual time, so Evaluate moves it by exactly the given seconds; tests of events, skipped
 * frames and allocations switch to game time and use FrameLoop::Step instead. Several tests depend
 * on what the animator remembers from binding, such as the pose before animation, and so on when
 * Rebind is called. Others check write modes, culling and handles to things already destroyed.
 */
#include "core/engine/pooled_copy.h"
#include "host/animation/animator_lod.h"
#include "host/animation/avatar_mask.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "support/allocations.h"
#include "support/animated_scene.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

// Receives animation events by method name and writes down their arguments, so both the order and
// the values can be compared.
struct Ear : Component {
    inline static std::string heard;
    void OnStep(int foot) { heard += "step" + std::to_string(foot) + ' '; }
    void OnShout(const std::string& text) { heard += text + ' '; }
    static void Describe(TypeBuilder<Ear>& t)
    {
        t.Name("Test.Ear").Base<Component>();
        t.Method<Access::None>("OnStep", &Ear::OnStep);
        t.Method<Access::None>("OnShout", &Ear::OnShout);
    }
};
const Registered<Ear> registered;

struct GraphTest : AnimatedScene {
    Ref<Animator> animator = body->AddComponent<Animator>();
    PlayableGraph graph = PlayableGraph::Create();
    // Uses the animator and the graph, so it has to be declared after both.
    AnimationOutput output = CreateAnimationOutput(graph, "output", animator.Get());

    GraphTest() { graph.SetTimeMode(GraphTime::Manual); }
    // A test may have destroyed the graph already, so a second Destroy has to do nothing.
    ~GraphTest() override { graph.Destroy(); }
};

TEST_F(GraphTest, MixesEachPropertyByTheClipsThatAnimateIt)
{
    hip->transform().SetLocalPosition({100, 0, 0});
    hand->transform().SetLocalPosition({100, 0, 0});
    const Ref<AnimationClip> slow = Move("hip", 0, 10), fast = Move("hip", 20, 40), both = Move("hip/hand", 8, 8);
    Playable mixer = CreateMixer(graph, 3);
    mixer.Connect(0, CreateClip(graph, slow.Get()), 0.25f);
    mixer.Connect(1, CreateClip(graph, fast.Get()), 0.75f);
    mixer.Connect(2, CreateClip(graph, both.Get()), 0.5f);
    output.SetSource(mixer);
    graph.Evaluate(0.5f);
    // At 0.5 the clips give 5 and 30, and their weights add up to 1, so x is 23.75.
    EXPECT_FLOAT_EQ(X(hip), 5 * 0.25f + 30 * 0.75f);
    // The one clip for hand has weight 0.5, and the rest is filled from the pose before: 8 * 0.5 +
    // 100 * 0.5. The weights of clips that don't move hand play no part.
    EXPECT_FLOAT_EQ(X(hand), 54);  // half of it shows the pose from before

    mixer.SetInputWeight(0, 0);
    graph.Evaluate(0.25f);
    EXPECT_FLOAT_EQ(mixer.Input(0).time(), 0.75);  // time goes on without weight
    mixer.SetInputWeight(0, 1);
    mixer.SetInputWeight(1, 1);
    mixer.SetInputWeight(2, 0);
    graph.Evaluate(-0.25f);
    // Both clips are back at 0.5 with weights that add up to 2, which are scaled down to a plain
    // mean, 17.5.
    EXPECT_FLOAT_EQ(X(hip), (5 + 30) / 2.0f);
    EXPECT_FLOAT_EQ(X(hand), 100);  // nothing animates it any more
}

TEST_F(GraphTest, AnAngleThatAPoseHasAlreadyStaysAsAClipFadesIn)
{
    hand->transform().SetLocalEulerAngles({0, -12, 0});
    const auto clip = Asset<AnimationClip>();
    // The pose and the clip hold the same angle. If the pose gave it as 348, an even mix with -12
    // would turn the hand to 168.
    clip->SetCurve("hip/hand", "Transform", "localEulerAngles.y", {{0, -12}});
    Playable mixer = CreateMixer(graph, 1);
    mixer.Connect(0, CreateClip(graph, clip.Get()), 0.5f);
    output.SetSource(mixer);
    graph.Evaluate(0);
    EXPECT_EQ(hand->transform().localRotation(), Quaternion::Euler(0, -12, 0));
}

TEST_F(GraphTest, LaysLayersOverOneAnother)
{
    const Ref<AnimationClip> walk = Move("hip", 10, 10), wave = Move("hip/hand", 5, 5), lean = Move("hip", 50, 52);
    Playable layers = CreateLayerMixer(graph, 3), base = CreateMixer(graph, 2), upper = CreateMixer(graph, 2);
    base.Connect(0, CreateClip(graph, walk.Get()), 1);
    base.Connect(1, CreateClip(graph, wave.Get()), 1);
    upper.Connect(0, CreateClip(graph, nullptr), 1);
    layers.Connect(0, base, 1);
    layers.Connect(1, upper, 1);
    output.SetSource(layers);
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 10);  // a layer of clips that are still missing covers nothing

    const Ref<AnimationClip> sit = Move("hip", 30, 30);
    upper.Connect(1, CreateClip(graph, sit.Get()), 1);
    // The missing clip in upper doesn't dilute sit, so the layer shows 30, and at half weight over
    // 10 that gives 20. Hand isn't animated by this layer and keeps 5 from the base.
    layers.SetInputWeight(1, 0.5f);
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 20);
    EXPECT_FLOAT_EQ(X(hand), 5);

    const auto mask = Asset<AvatarMask>();
    // The mask lets the layer touch hand alone, so sit no longer reaches hip.
    mask->paths = {"hip/hand"};
    layers.SetLayerMask(1, mask.Get());
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 10);

    layers.Connect(2, CreateClip(graph, lean.Get()), 1);
    // An additive layer adds the change since the clip's first pose, 52 - 50 = 2, to the 10
    // beneath it; the full value would give 62.
    layers.SetLayerAdditive(2, true);
    graph.Evaluate(1);
    EXPECT_FLOAT_EQ(X(hip), 12);  // as far as it has got since its beginning
}

TEST_F(GraphTest, RaisesTheEventsOfWhatIsSeen)
{
    CapturedLog log;
    Ear::heard.clear();
    body->AddComponent<Ear>();
    const Ref<AnimationClip> left = Move("hip", 0, 1), right = Move("hip", 0, 1);
    left->isLooping = true;
    // The number goes to the OnStep method as its argument, and OnShout below gets the text.
    left->AddEvent({0.25f, "OnStep", 1});
    right->AddEvent({0.25f, "OnStep", 2});
    left->AddEvent({0.5f, "OnShout", 0, 0, "hey"});
    left->AddEvent({0.75f, "OnNobody"});
    Playable layers = CreateLayerMixer(graph, 2), mixer = CreateMixer(graph, 1);
    mixer.Connect(0, CreateClip(graph, right.Get()), 1);
    layers.Connect(0, CreateClip(graph, left.Get()), 0.1f);
    // The mixer gives its clip full weight, but the layer above has none, so the events of right
    // must stay silent. Left is heard even at 0.1.
    layers.Connect(1, mixer, 0);
    output.SetSource(layers);
    graph.SetTimeMode(GraphTime::GameTime);
    graph.Play();
    // Two seconds are two loops, so each event comes twice, yet the missing OnNobody method is
    // reported once.
    for (int i = 0; i < 20; ++i) FrameLoop::Step(0.1f);
    EXPECT_EQ(Ear::heard, "step1 hey step1 hey ");
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "OnNobody"), 1);
}

TEST_F(GraphTest, WritesOnlyWhatTheAnimatorAllows)
{
    const Ref<AnimationClip> walk = Move("hip", 10, 20), wave = Move("hip/hand", 5, 6);
    Playable mixer = CreateMixer(graph, 2);
    mixer.Connect(0, CreateClip(graph, walk.Get()), 1);
    mixer.Connect(1, CreateClip(graph, wave.Get()), 1);
    output.SetSource(mixer);

    animator->SetEnabled(false);
    graph.Evaluate(0.5f);
    // Nothing is written while the animator is disabled, but the graph's time still moves on,
    // which shows as 15 once it is enabled.
    EXPECT_FLOAT_EQ(X(hip), 0);
    animator->SetEnabled(true);
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 15);  // time went on

    animator->SetWriteMode(&hand->transform(), AnimatedPose::WriteMode::Rotation);
    // The hand may now only be turned, so the position put in by hand survives the next pose.
    animator->ApplyWriteModes();
    hand->transform().SetLocalPosition({77, 0, 0});
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hand), 77);

    animator->ClearExclusionsAndWriteModes();
    animator->ExcludeFromBinding(&hip->transform());
    // The exclusion counts from the next binding, so hip has to be bound anew before its position
    // is left alone.
    animator->Rebind();
    hip->transform().SetLocalPosition({66, 0, 0});
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 66);
}

TEST_F(GraphTest, KeepsLockedBonesWhereTheyWerePutWhenItIsBoundAnew)
{
    const Ref<AnimationClip> wave = Move("hip/hand", 5, 5);
    output.SetSource(CreateClip(graph, wave.Get()));
    graph.Evaluate(0);
    // No write mode at all locks the bone. Rebind must neither write the clip's 5 nor bring back
    // an older pose over the 77.
    animator->SetWriteMode(&hand->transform(), 0);
    animator->ApplyWriteModes();
    hand->transform().SetLocalPosition({77, 0, 0});
    animator->Rebind();
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hand), 77);
}

TEST_F(GraphTest, StandsStillWhileNobodySeesIt)
{
    hand->AddComponent<MeshRenderer>();
    const Ref<AnimationClip> walk = Move("hip", 10, 20);
    output.SetSource(CreateClip(graph, walk.Get()));
    EXPECT_FALSE(animator->WillAnimate());  // nothing has come yet
    animator->culling = AnimatorCulling::CullUpdateTransforms;
    graph.Evaluate(0);  // a new model is posed once in any case
    EXPECT_FLOAT_EQ(X(hip), 10);
    for (int frame = 0; frame < 2; ++frame) FrameLoop::Step(0.1f);  // no camera has seen it
    EXPECT_TRUE(animator->IsCulled());
    EXPECT_FALSE(animator->WillAnimate());
    // The pose stays at 10 while culled, but the graph's time goes on to 0.5, which the last
    // evaluation shows as 15.
    graph.Evaluate(0.5f);
    EXPECT_FLOAT_EQ(X(hip), 10);

    animator->culling = AnimatorCulling::NeverCull;
    EXPECT_TRUE(animator->WillAnimate());
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(hip), 15);
}

TEST_F(GraphTest, LeavesAloneWhatAnotherGraphAnimates)
{
    const Ref<AnimationClip> walk = Move("hip", 10, 10), wave = Move("hip/hand", 5, 5);
    output.SetSource(CreateClip(graph, walk.Get()));
    PlayableGraph second = PlayableGraph::Create();
    const Ref<AnimationClip> nod = Move("hip", 3, 3);
    Playable mixer = CreateMixer(second, 2);
    mixer.Connect(0, CreateClip(second, wave.Get()), 1);
    mixer.Connect(1, CreateClip(second, nod.Get()), 1);
    CreateAnimationOutput(second, "", animator.Get()).SetSource(mixer);
    // Evaluated once with nod at full weight, so this graph has already written to hip before it
    // lets go of it.
    second.Evaluate();
    // Without weight, nod no longer animates hip, and the second graph must not put the old pose
    // back over the first graph's 10, although it runs last.
    mixer.SetInputWeight(1, 0);
    for (int i = 0; i < 2; ++i) {
        graph.Evaluate();
        second.Evaluate();
        EXPECT_FLOAT_EQ(X(hip), 10);
        EXPECT_FLOAT_EQ(X(hand), 5);
    }
    second.Destroy();
}

TEST_F(GraphTest, FindsNewBonesOnceItIsBoundAnew)
{
    const Ref<AnimationClip> swing = Move("tail", 3, 3);
    output.SetSource(CreateClip(graph, swing.Get()));
    graph.Evaluate(0);
    const Ref<GameObject> tail = Add("tail", body);
    // The path tail was looked up when there was no such object, and evaluating alone doesn't look
    // again.
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(tail), 0);
    animator->Rebind();
    graph.Evaluate(0);
    EXPECT_FLOAT_EQ(X(tail), 3);
}

TEST_F(GraphTest, APooledBodyForgetsHowItsLastOwnerStood)
{
    // Notes the pose before anything moves. The reset must come back to this 0, not to the 7 set
    // afterwards or the 10 the clip wrote.
    Draxen::PooledCopy::Note(*body);
    hip->transform().SetLocalPosition({7, 0, 0});
    const Ref<AnimationClip> walk = Move("hip", 10, 20);
    output.SetSource(CreateClip(graph, walk.Get()));
    graph.Evaluate(0);
    // Shelving comes before Rebind, so the animator binds to the restored pose and takes that as
    // its starting point.
    ASSERT_TRUE(Draxen::PooledCopy::Shelve(*body, nullptr, true));
    body->SetActive(true);
    animator->Rebind();
    EXPECT_FLOAT_EQ(X(hip), 0);
}

TEST_F(GraphTest, AnswersNothingForWhatHasEnded)
{
    const Ref<AnimationClip> walk = Move("hip", 10, 20);
    Playable mixer = CreateMixer(graph, 2), clip = CreateClip(graph, walk.Get());
    EXPECT_TRUE(mixer.Connect(0, clip, 1));
    output.SetSource(mixer);
    EXPECT_EQ(graph.Output(0).source(), mixer);
    EXPECT_FALSE(graph.Output(1).source().IsValid());
    {
        CapturedLog log;
        // A playable can feed just one input, so the second connection is refused and logged.
        EXPECT_FALSE(mixer.Connect(1, clip));  // it has its place
        EXPECT_EQ(CapturedLog::Count(LogType::Error), 1);
    }
    DestroyNow(walk.Get());  // unloaded while it plays
    graph.Evaluate(1);
    EXPECT_FLOAT_EQ(X(hip), 0);
    // Destroying a mixer leaves its inputs alive but takes it away from the output.
    mixer.Destroy();
    EXPECT_TRUE(clip.IsValid());
    EXPECT_FALSE(output.source().IsValid());

    Playable other = CreateMixer(graph, 1);  // takes the place of the old one
    other.SetDuration(0);
    // The old handle must not come alive again through the new playable in its place. That one has
    // no duration, but it is no output's source, and the graph isn't done.
    EXPECT_FALSE(mixer.IsValid() || graph.IsDone());
    EXPECT_NE(mixer, other);
    graph.Destroy();
    EXPECT_FALSE(graph.IsValid() || graph.IsPlaying() || graph.IsDone() || clip.IsValid());
    // Handles whose graph is gone answer with zeros instead of failing.
    EXPECT_EQ(clip.time() + clip.inputCount() + clip.speed(), 0);
    EXPECT_NE(graph, PlayableGraph());  // gone, not never there
    graph.Evaluate(1);
}

TEST_F(GraphTest, MovesTheAnimatorByRootMotionOnlyWhenAsked)
{
    const auto run = Asset<AnimationClip>();
    run->isLooping = true;
    run->SetCurve("", "Animator", "rootPosition.x", {{0, 0}, {1, 0}});
    run->SetCurve("", "Animator", "rootPosition.y", {{0, 0}, {1, 0}});
    run->SetCurve("", "Animator", "rootPosition.z", AnimationCurve::Linear(0, 0, 1, 4));
    output.SetSource(CreateClip(graph, run.Get()));
    graph.Evaluate(0.5f);
    EXPECT_EQ(body->transform().localPosition(), Vector3::Zero);

    animator->applyRootMotion = true;
    body->transform().SetLocalEulerAngles({0, 90, 0});
    // Facing 90 degrees round y turns the clip's forward z into x. Two seconds at 4 a second make
    // 8; the time runs from 0.5 to 2.5 and passes two loop ends, where the jump from 4 back to 0
    // must not pull the body back.
    for (int i = 0; i < 4; ++i) graph.Evaluate(0.5f);
    EXPECT_NEAR(X(body), 8, 1e-4f);
}

TEST_F(GraphTest, SkipsPosesFarFromTheCentre)
{
    const Ref<AnimationClip> walk = Move("hip", 0, 100);
    output.SetSource(CreateClip(graph, walk.Get()));
    const Ref<GameObject> player = GameObject::Create("player");
    AnimatorLod::center = &player->transform();
    AnimatorLod::enabled = true;
    body->transform().SetPosition({0, 0, 15});
    graph.SetTimeMode(GraphTime::GameTime);
    graph.Play();
    const auto poses = [&] {
        int count = 0;
        for (int i = 0; i < 12; ++i) {
            // The clip moves hip by 1 each 0.01 s, so an unchanged x means that the frame's pose
            // was skipped.
            const float before = X(hip);
            FrameLoop::Step(0.01f);
            count += X(hip) != before;
        }
        return count;
    };
    // At a distance of 15 every second frame is posed.
    EXPECT_EQ(poses(), 6);
    for (int i = 0; i < 3; ++i) {
        FrameLoop::Step(0.01f);
        const float before = X(hip);
        // An explicit evaluation isn't skipped, whichever frame it falls on.
        graph.Evaluate(0.01f);  // counts at once
        EXPECT_GT(X(hip), before);
    }
    animator->skipFrame = SkipFrameMode::ForceNotSkip;
    EXPECT_EQ(poses(), 12);
    // Static, so it would go on skipping poses in later tests.
    AnimatorLod::enabled = false;
}

TEST_F(GraphTest, AllocatesNothingWhilePosesMove)
{
    const Ref<AnimationClip> walk = Move("hip", 0, 100), wave = Move("hip/hand", 0, 100);
    Playable layers = CreateLayerMixer(graph, 2);
    layers.Connect(0, CreateClip(graph, walk.Get()), 1);
    layers.Connect(1, CreateClip(graph, wave.Get()), 1);
    output.SetSource(layers);
    graph.SetTimeMode(GraphTime::GameTime);
    graph.Play();
    // The first frames may still bind and fill buffers; counting starts after them.
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.01f);

    const Allocations allocations;
    for (int i = 0; i < 10; ++i) FrameLoop::Step(0.01f);
    EXPECT_EQ(allocations.count(), 0u);
    // Making a clip must show up in the count, which proves that the zero above was really
    // measured.
    Move("hip", 0, 1);
    EXPECT_GT(allocations.count(), 0u);
}

}
